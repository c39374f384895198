/** What a member of staff may be allowed to do, in the words in which the owner ticks it. */

export interface PermissionDefinition {
  /**
   * The dotted key by which roles refer to a permission. It is stored without the "!" of the
   * source lines, and the two sets at the end of the file are built from it.
   */
  id: string;
  /**
   * Taken from the group and not from the id, so the two can differ: "printer.print" belongs to
   * module "hardware", and "role.view" to module "staff".
   */
  module: string;
  /**
   * For an id of three parts this is the middle one, as "invoice" in "sales.invoice.view". For a
   * shorter id it comes from the part before the slash in the line's fourth entry.
   */
  resource: string;
  /**
   * The last part of a three-part id, or what follows the slash in the fourth entry:
   * "employee/manage" gives "manage".
   */
  action: string;
  name: string;
  description: string;
  /** Set on what can cost the shop money or its records. */
  isDangerous?: true;
  /**
   * The heading of the group. It is not unique to a module: "customer" and "supplier" both stand
   * under "Contacts", so 14 groups make 13 categories.
   */
  category: string;
}

/** `id`, name, description; a "!" marks a dangerous one. `resource/action` only where the id does not say them. */
type Line = [id: string, name: string, description: string, about?: string];

/**
 * Category and module are written once per group and copied to each of its lines below. An id of
 * two parts, such as "customer.view", needs the fourth entry: without it the resource would come
 * out as "view" and the action as an empty string. An id of three parts needs it only if its own
 * words should not be used. Roles store these ids, and knownPermissions drops an id that is not
 * listed here, so renaming one takes it away from roles that are saved again with the old
 * spelling.
 */
const catalogue: readonly [category: string, module: string, lines: readonly Line[]][] = [
  [
    "Sales & POS",
    "sales",
    [
      ["sales.pos.access", "Open POS Billing", "Open the billing counter and ring up sales"],
      ["sales.invoice.view", "View Invoices", "See sales invoices and bill history"],
      ["sales.invoice.create", "Create Invoice", "Create new sales invoices"],
      ["sales.invoice.edit", "Edit Invoice", "Correct existing sales invoices"],
      ["!sales.invoice.cancel", "Cancel Invoice", "Cancel existing sales invoice"],
      ["!sales.invoice.delete", "Delete Invoice", "Permanently delete sales invoices"],
      ["sales.quotation.create", "Create Quotation", "Prepare quotations for customers"],
      ["!sales.return.process", "Process Sales Return", "Process customer returns and credit notes"],
    ],
  ],
  [
    "Purchases",
    "purchase",
    [
      ["purchase.bill.view", "View Purchase Bills", "See vendor purchase bills"],
      ["purchase.bill.create", "Create Purchase Bill", "Record bills from vendors"],
      ["purchase.bill.edit", "Edit Purchase Bill", "Correct vendor purchase bills"],
      ["!purchase.bill.delete", "Delete Purchase Bill", "Remove vendor purchase records"],
      ["purchase.order.create", "Create Purchase Order", "Order goods from vendors"],
    ],
  ],
  [
    "Inventory",
    "inventory",
    [
      ["inventory.product.view", "View Products", "See items and prices of the catalog"],
      ["inventory.product.create", "Create Products", "Add items to the catalog"],
      ["inventory.product.edit", "Edit Products", "Change items, prices and tax rates"],
      ["!inventory.product.delete", "Delete Products", "Delete items from product catalog"],
      ["inventory.stock.view", "View Stock", "See stock levels and movements"],
      ["!inventory.stock.adjust", "Adjust Stock", "Perform manual stock adjustments and write-offs"],
    ],
  ],
  [
    "Contacts",
    "customer",
    [
      ["customer.view", "View Customers", "See customers and their khata", "customer/view"],
      ["customer.create", "Create Customer", "Add customer accounts", "customer/create"],
      ["customer.edit", "Edit Customer", "Change customer details and limits", "customer/edit"],
      ["!customer.delete", "Delete Customer", "Remove customer accounts", "customer/delete"],
    ],
  ],
  [
    "Contacts",
    "supplier",
    [
      ["supplier.view", "View Suppliers", "See vendors and what is owed to them", "supplier/view"],
      ["supplier.create", "Create Supplier", "Add vendor profiles", "supplier/create"],
      ["supplier.edit", "Edit Supplier", "Change vendor details", "supplier/edit"],
      ["!supplier.delete", "Delete Supplier", "Remove vendor profiles", "supplier/delete"],
    ],
  ],
  [
    "Expenses",
    "expense",
    [
      ["expense.view", "View Expenses", "See expense vouchers", "expense/view"],
      ["expense.create", "Create Expense", "Record shop expenses", "expense/create"],
      ["expense.edit", "Edit Expense", "Correct expense vouchers", "expense/edit"],
      ["!expense.delete", "Delete Expense", "Delete expense vouchers", "expense/delete"],
    ],
  ],
  [
    "Finance & Accounts",
    "finance",
    [
      ["finance.ledger.view", "View Ledgers", "See the account ledgers"],
      ["!finance.ledger.adjust", "Manual Ledger Adjustments", "Create manual journal adjustment vouchers"],
      ["finance.payment.create", "Record Payment", "Record payments received and made"],
      ["!finance.payment.reverse", "Reverse Payment", "Void or reverse recorded payments"],
      ["finance.cash.view", "View Cash Register", "See the cash drawer's balance"],
      ["!finance.cash.close", "Close Cash Register", "Finalize register shifts and perform day-end tally"],
      ["finance.bank.view", "View Bank Accounts", "See bank accounts and UPI balances"],
      ["finance.bank.transfer", "Bank Transfer", "Move money between cash and bank"],
      ["finance.receivable.view", "View Receivables", "See what customers owe"],
      ["finance.receivable.collect", "Collect Receivables", "Collect udhaar from customers"],
      ["finance.payable.view", "View Payables", "See what the shop owes"],
      ["finance.payable.pay", "Pay Payables", "Pay vendors their dues"],
    ],
  ],
  [
    "Reports & Analytics",
    "reports",
    [
      ["reports.view", "View Reports", "Open the business reports", "report/view"],
      ["reports.financial.view", "View Financial Reports", "See profit, loss and cash flow"],
      ["reports.export", "Export Reports", "Download reports as files", "export/export"],
      ["analytics.view", "View Analytics", "See trends and comparisons", "analytics/view"],
    ],
  ],
  [
    "Hardware & Printers",
    "hardware",
    [
      ["hardware.view", "View Hardware", "See printers and devices", "device/view"],
      ["!hardware.manage", "Manage Hardware Config", "Register, edit, and configure hardware devices", "device/manage"],
      ["printer.print", "Print Bills", "Print bills and kitchen tickets", "printer/print"],
      ["printer.test", "Test Print", "Send a test slip to a printer", "printer/test"],
      ["cash_drawer.open", "Open Cash Drawer", "Open the drawer from the counter", "drawer/open"],
      ["scanner.manage", "Manage Scanners", "Set up barcode scanners", "scanner/manage"],
    ],
  ],
  [
    "Staff & Security",
    "staff",
    [
      ["staff.view", "View Employees", "See the staff directory", "employee/view"],
      [
        "!staff.manage",
        "Manage Employees",
        "Create, update, activate, and deactivate staff profiles",
        "employee/manage",
      ],
      ["staff.invite", "Invite Staff", "Record invitations for new staff", "invitation/invite"],
      ["role.view", "View Roles", "See roles and what they allow", "role/view"],
      ["!role.manage", "Manage Custom Roles", "Create custom roles and modify permission mappings", "role/manage"],
      ["audit.view", "View Audit Log", "See who changed what", "audit/view"],
    ],
  ],
  [
    "Restaurant Modules",
    "restaurant",
    [
      ["restaurant.partner.manage", "Manage Online Partners", "Set up delivery platforms and their payouts"],
      ["restaurant.menu.manage", "Manage Menu", "Change dishes, prices and availability"],
      ["restaurant.order.manage", "Manage Orders", "Take and change table and parcel orders"],
      ["restaurant.kitchen.view", "View Kitchen Display", "See the kitchen's tickets"],
    ],
  ],
  [
    "System & Backup",
    "backup",
    [
      ["backup.view", "View Backups", "See the list of backups", "backup/view"],
      ["backup.create", "Create Backup", "Save a backup of the business", "backup/create"],
      ["!backup.restore", "Restore From Backup", "Restore business database from snapshot", "backup/restore"],
    ],
  ],
  [
    "WhatsApp & Communication",
    "whatsapp",
    [
      ["whatsapp.view", "View WhatsApp", "See the shop's WhatsApp link", "whatsapp/view"],
      [
        "!whatsapp.manage",
        "Manage WhatsApp Accounts",
        "Configure WhatsApp Business accounts and credentials",
        "whatsapp/manage",
      ],
      ["whatsapp.send", "Send WhatsApp Message", "Send bills and reminders to customers", "message/send"],
      ["whatsapp.template.view", "View Templates", "See message templates"],
      ["whatsapp.template.manage", "Manage Templates", "Write and change message templates"],
      ["whatsapp.message.view", "View Messages", "See messages that were sent and received"],
      ["!whatsapp.webhook.manage", "Manage Webhooks", "Configure provider webhook endpoints and signatures"],
      [
        "!whatsapp.bulk_send",
        "Bulk WhatsApp Send",
        "Trigger bulk notification campaigns to opted-in customers",
        "bulk/send",
      ],
    ],
  ],
  [
    "Security & Governance",
    "governance",
    [
      ["data_governance.view", "View Data Governance", "See how the shop's data is classified and kept", "data/view"],
      [
        "!data_governance.manage",
        "Manage Data Governance & Keys",
        "Configure classification tags, key rotation and encryption settings",
        "data/manage",
      ],
      [
        "!retention.manage",
        "Manage Statutory Retention & Legal Holds",
        "Apply or release legal holds and manage statutory retention schedules",
        "retention/manage",
      ],
      [
        "!erasure.approve",
        "Approve & Execute Cryptographic Erasure",
        "Authorize and execute verifiable PII erasure or cryptographic shredding",
        "erasure/approve",
      ],
    ],
  ],
];

/**
 * Flattens the groups into one list in the order written above, group by group and line by line.
 * The inner map reaches the category and module of its group through the closure. This runs once,
 * when the module loads.
 */
export const PERMISSION_CATALOGUE: readonly PermissionDefinition[] = catalogue.flatMap(([category, module, lines]) =>
  lines.map(([marked, name, description, about]): PermissionDefinition => {
    // With a string as its pattern, replace takes away the first "!" only, which is enough for a
    // mark at the front: "!sales.invoice.cancel" becomes "sales.invoice.cancel". An unmarked id
    // passes unchanged.
    const id = marked.replace("!", "");
    // The fourth entry wins where there is one: "report/view" gives resource "report" and action
    // "view", although the id is "reports.view". Otherwise the id is split at its dots and the
    // module part dropped: "sales.pos.access" leaves "pos" and "access". The defaults satisfy the
    // string type when a part is absent.
    const [resource = "", action = ""] = about?.split("/") ?? id.split(".").slice(1);
    // Either false or an object with the one property. Spreading false adds nothing, so an
    // ordinary permission has no isDangerous key at all instead of one set to false, as the
    // optional `true` type demands. `as const` keeps the value from widening to boolean.
    const isDangerous = marked.startsWith("!") && ({ isDangerous: true } as const);
    return { id, module, resource, action, name, description, ...isDangerous, category };
  }),
);

/**
 * Built after the catalogue, whose constant must already be filled when this line runs. It holds
 * the ids without their mark, so "!role.manage" is not a known permission while "role.manage" is.
 */
const known = new Set(PERMISSION_CATALOGUE.map(({ id }) => id));
/**
 * Drawn from the same catalogue, so each id in here is also in `known`.
 */
const dangerous = new Set(PERMISSION_CATALOGUE.filter(({ isDangerous }) => isDangerous).map(({ id }) => id));

/** Leaves out what is no permission. */
export const knownPermissions = (ids: readonly string[]): string[] => ids.filter((id) => known.has(id));
/**
 * Returns a new list in the caller's order, with repeated ids left in. An id outside the catalogue
 * is dropped as well: ["sales.pos.access", "role.manage", "no.such"] gives ["role.manage"].
 */
export const dangerousPermissions = (ids: readonly string[]): string[] => ids.filter((id) => dangerous.has(id));
