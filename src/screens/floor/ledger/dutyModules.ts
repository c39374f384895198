/** The shortcuts from a staff member's own page to the work that the owner has allowed. */
import type { StaffModuleKey } from "../../../shared/staffModules.ts";

export interface DutyModule {
  key: StaffModuleKey;
  view: string;
  label: string;
  subtitle: string;
}

const duty = (key: StaffModuleKey, view: string, label: string, subtitle: string): DutyModule => ({
  key,
  view,
  label,
  subtitle,
});

export const STAFF_DUTY_MODULES: readonly DutyModule[] = [
  duty("POS_BILLING", "sales-pos", "Touch POS & Billing", "Create customer bills & receipts"),
  duty("TABLES", "restaurant-tables", "Tables & Order Taking", "Tap table, browse menu & send KOT"),
  duty("MENU_CATEGORIES", "restaurant-menu:READY_MENU", "Menu & Categories", "Browse dishes, pricing & availability"),
  duty("KDS_KITCHEN", "restaurant-kot", "Live Kitchen KDS", "Active KOT queue & order bump"),
  duty("DASHBOARD", "dashboard", "Live Shop Overview", "Orders, queue & daily activity"),
  duty("CUSTOMERS_KHATA", "customers", "Customers & Udhaar", "Customer records & khata entry"),
  duty("INVENTORY_STOCK", "inventory", "Inventory & Stock", "Check stock & item availability"),
  duty("PAYMENTS_EXPENSES", "finance-expenses", "Payments & Expenses", "Record daily expenses"),
];

/** A waiter takes orders in an app of his own. */
export const dutiesOf = (allowed: readonly StaffModuleKey[], staffRoleKind: string): DutyModule[] =>
  STAFF_DUTY_MODULES.filter(({ key }) => allowed.includes(key)).map((module) =>
    module.key === "TABLES" && staffRoleKind === "WAITER" ? { ...module, view: "waiter-app" } : module,
  );
