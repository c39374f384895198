/** The roles that every business has, and what each allows. */
import { PERMISSION_CATALOGUE } from "./permissions.ts";

/**
 * Kept as const so that SeededRoleType can be read off the list as literal names. Adding a name
 * here stops the compiler at SYSTEM_ROLE_PERMISSIONS until the new role has an entry there.
 */
export const SYSTEM_ROLE_TYPES = [
  "OWNER",
  "MANAGER",
  "ACCOUNTANT",
  "CASHIER",
  "SALES_STAFF",
  "PURCHASE_STAFF",
  "INVENTORY_STAFF",
  "HR",
  "VIEWER",
  "RESTAURANT_OWNER",
  "RESTAURANT_MANAGER",
  "RESTAURANT_STAFF",
] as const;
export type SeededRoleType = (typeof SYSTEM_ROLE_TYPES)[number];

/**
 * Worked out once at load from the catalogue, so a permission added there reaches both owner roles
 * with no change here.
 */
const everything = PERMISSION_CATALOGUE.map(({ id }) => id);
/**
 * An id that the catalogue lacks takes nothing away and raises no error, so a misspelt exclusion
 * leaves the permission granted.
 */
const without = (...ids: string[]) => everything.filter((id) => !ids.includes(id));
/** Whoever only looks: everything that a name ending in "view" opens, the shop's secrets apart. */
const toLookAt = everything.filter((id) => id.endsWith(".view") && !id.startsWith("data_governance"));

/**
 * Spread into both CASHIER and SALES_STAFF, so an id added here widens both roles.
 */
const counterSales = [
  "sales.pos.access",
  "sales.invoice.view",
  "sales.invoice.create",
  "customer.view",
  "customer.create",
  "inventory.product.view",
  "inventory.stock.view",
  "printer.print",
  "whatsapp.send",
];
/**
 * Built by taking away, not by listing: a new catalogue permission goes to both manager roles
 * unless it is named here.
 */
const management = without(
  "backup.restore",
  "data_governance.manage",
  "retention.manage",
  "erasure.approve",
  "whatsapp.webhook.manage",
);

/**
 * The ids written out here are plain strings that the compiler does not check against the
 * catalogue. VIEWER narrows toLookAt once more: an id such as customer.view stays, while
 * audit.view and ids beginning with whatsapp drop out.
 */
export const SYSTEM_ROLE_PERMISSIONS: Readonly<Record<SeededRoleType, readonly string[]>> = {
  OWNER: everything,
  MANAGER: management,
  ACCOUNTANT: [
    "sales.invoice.view",
    "purchase.bill.view",
    "purchase.bill.create",
    "purchase.bill.edit",
    "customer.view",
    "supplier.view",
    "expense.view",
    "expense.create",
    "expense.edit",
    ...everything.filter((id) => id.startsWith("finance.")),
    "reports.view",
    "reports.financial.view",
    "reports.export",
    "analytics.view",
    "audit.view",
  ],
  CASHIER: [
    ...counterSales,
    "finance.cash.view",
    "finance.payment.create",
    "finance.receivable.view",
    "finance.receivable.collect",
    "expense.create",
    "cash_drawer.open",
  ],
  SALES_STAFF: [...counterSales, "sales.quotation.create", "customer.edit", "finance.receivable.view"],
  PURCHASE_STAFF: [
    "purchase.bill.view",
    "purchase.bill.create",
    "purchase.bill.edit",
    "purchase.order.create",
    "supplier.view",
    "supplier.create",
    "supplier.edit",
    "inventory.product.view",
    "inventory.stock.view",
    "finance.payable.view",
  ],
  INVENTORY_STAFF: [
    "inventory.product.view",
    "inventory.product.create",
    "inventory.product.edit",
    "inventory.stock.view",
    "inventory.stock.adjust",
    "purchase.bill.view",
    "scanner.manage",
    "printer.print",
  ],
  HR: ["staff.view", "staff.manage", "staff.invite", "role.view", "audit.view", "reports.view"],
  VIEWER: toLookAt.filter((id) => !id.startsWith("whatsapp") && id !== "audit.view"),
  RESTAURANT_OWNER: everything,
  RESTAURANT_MANAGER: management,
  RESTAURANT_STAFF: ["sales.pos.access", "restaurant.order.manage", "restaurant.kitchen.view", "printer.print"],
};
