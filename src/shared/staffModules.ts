/** The twelve areas of the app that an owner can open to staff, and what follows from them. */

export interface StaffModule {
  key: StaffModuleKey;
  label: string;
  hindiHint: string;
  /** Where a member lands; a settings tab may follow a ":". */
  defaultView: string;
}

/**
 * The order is part of the behaviour: STAFF_MODULES keeps it, and the landing view falls to the
 * first allowed module in it. Stored lists are matched against these exact texts, so a renamed key
 * drops out of the lists that members already have.
 */
export const ALL_STAFF_MODULE_KEYS = [
  "DASHBOARD",
  "POS_BILLING",
  "KDS_KITCHEN",
  "TABLES",
  "MENU_CATEGORIES",
  "INVENTORY_STOCK",
  "RAW_MATERIALS",
  "CUSTOMERS_KHATA",
  "PAYMENTS_EXPENSES",
  "REPORTS_CLOSING",
  "WHATSAPP",
  "PRINTER_DEVICES",
] as const;

/**
 * Derived from the list, so a key added there becomes a compile error in moduleTexts until it has
 * its texts.
 */
export type StaffModuleKey = (typeof ALL_STAFF_MODULE_KEYS)[number];

/**
 * All three places are plain strings, so the compiler does not notice a hint and a view that have
 * changed places.
 */
const moduleTexts: Record<StaffModuleKey, [label: string, hindiHint: string, defaultView: string]> = {
  DASHBOARD: ["Dashboard Overview", "Aaj ki bikri aur live summary", "dashboard"],
  POS_BILLING: ["Touch POS & Billing", "Bill banana aur payment lena", "sales-pos"],
  KDS_KITCHEN: ["Live Kitchen Display (KDS)", "Kitchen KOT queue & status", "restaurant-kot"],
  TABLES: ["Table Management", "Table floor & Waiter order app", "waiter-app"],
  MENU_CATEGORIES: ["Menu & Categories", "Dishes, prices & availability", "restaurant-menu"],
  INVENTORY_STOCK: ["Inventory & Stock", "Kachha maal & product stock", "inventory"],
  RAW_MATERIALS: ["Raw Material & Suppliers", "Vendor udhaar & kist payment", "raw-materials"],
  CUSTOMERS_KHATA: ["Customers & Udhaar Khata", "Customer credit & vasooli", "customer-detailed-khata"],
  PAYMENTS_EXPENSES: ["Payments & Expenses", "Daily kharcha & payouts", "finance-expenses"],
  REPORTS_CLOSING: ["Reports & Daily Closing", "Profit, analytics & 11:59 PM closing", "daily-closing"],
  WHATSAPP: ["WhatsApp Connect", "QR link, send bills & udhaar reminders", "whatsapp-connect"],
  PRINTER_DEVICES: ["Printer & Devices", "Bluetooth / USB / Wi-Fi thermal printer", "settings:thermal-printer"],
};

export const STAFF_MODULES: readonly StaffModule[] = ALL_STAFF_MODULE_KEYS.map((key) => {
  const [label, hindiHint, defaultView] = moduleTexts[key];
  return { key, label, hindiHint, defaultView };
});

/**
 * Counts the owner, too: one beside two co-admins. The two limits belong together and change
 * together.
 */
export const MAX_TOTAL_ADMINS_PER_SHOP = 3;
export const MAX_CO_ADMINS_PER_SHOP = 2;

/**
 * The functions below take any value and mostly look for a word within it, so a code outside this
 * union, such as "STAFF_KOT_BOY", still gets modules.
 */
export type RoleCode =
  "OWNER" | "CO_ADMIN" | "STAFF_CASHIER" | "STAFF_WAITER" | "STAFF_CHEF_KITCHEN" | "STAFF_MANAGER" | "STAFF_HELPER";

/**
 * The kinds that getDefaultViewForModules compares with. They carry no "STAFF_" in front: a role
 * code such as "STAFF_WAITER" passed there would miss the waiter's branch.
 */
export type StaffAccessLevel = "CO_ADMIN" | "WAITER" | "CHEF_KITCHEN" | "CASHIER" | "MANAGER" | "HELPER";

export interface StaffRolePreset {
  key: StaffAccessLevel;
  label: string;
  roleTitle: string;
  /**
   * This code, not the key, is what the admin and manager checks below understand.
   */
  roleCode: RoleCode;
  description: string;
  /**
   * Differs from getDefaultModulesForRoleCode for some roles: the cashier's preset includes
   * WHATSAPP and the manager's leaves it out, while the defaults by role code do the reverse.
   */
  defaultModules: readonly StaffModuleKey[];
}

/** What the owner picks from when making a staff login; fills the title and the ticks. */
export const STAFF_ROLE_PRESETS: readonly StaffRolePreset[] = [
  {
    key: "CO_ADMIN",
    label: "Co-Admin (Partner / Shift Admin · Max 2)",
    roleTitle: "Co-Admin",
    roleCode: "CO_ADMIN",
    description:
      "Full Partner Admin sharing live shop Bills, Tables, Galla Cash, Kharcha, Reports & Actor Audit (max 3 total Admins)",
    defaultModules: ALL_STAFF_MODULE_KEYS,
  },
  {
    key: "WAITER",
    label: "Waiter / Captain",
    roleTitle: "Waiter",
    roleCode: "STAFF_WAITER",
    description: "Table order taking & live kitchen status",
    defaultModules: ["TABLES", "KDS_KITCHEN"],
  },
  {
    key: "CHEF_KITCHEN",
    label: "Kitchen Chef",
    roleTitle: "Kitchen Chef",
    roleCode: "STAFF_CHEF_KITCHEN",
    description: "Live Kitchen Display (KDS) & KOT preparation",
    defaultModules: ["KDS_KITCHEN"],
  },
  {
    key: "CASHIER",
    label: "Cashier",
    roleTitle: "Cashier",
    roleCode: "STAFF_CASHIER",
    description: "POS billing, Udhaar Khata, WhatsApp bills & daily expenses",
    defaultModules: ["DASHBOARD", "POS_BILLING", "CUSTOMERS_KHATA", "PAYMENTS_EXPENSES", "WHATSAPP", "PRINTER_DEVICES"],
  },
  {
    key: "MANAGER",
    label: "Manager",
    roleTitle: "Manager",
    roleCode: "STAFF_MANAGER",
    description: "Full floor, kitchen, inventory, suppliers & closing",
    defaultModules: ALL_STAFF_MODULE_KEYS.filter((key) => key !== "WHATSAPP"),
  },
  {
    key: "HELPER",
    label: "Helper",
    roleTitle: "Helper",
    roleCode: "STAFF_HELPER",
    description: "Basic floor/kitchen helper access (customizable)",
    defaultModules: ["KDS_KITCHEN"],
  },
];

/**
 * The one form in which role codes are compared: " co_admin " becomes "CO_ADMIN". Anything but a
 * string becomes "", which matches no role and so gives no admin rights.
 */
const plainCode = (roleCode: unknown): string => (typeof roleCode === "string" ? roleCode.trim().toUpperCase() : "");

/** Only these two are admins; an unknown or missing role never is. */
export const isAdminRoleCode = (roleCode: unknown): boolean => ["OWNER", "CO_ADMIN"].includes(plainCode(roleCode));

/** For a member without any stored module list; a preset's own list is something else. */
export function getDefaultModulesForRoleCode(roleCode: unknown): StaffModuleKey[] {
  const code = plainCode(roleCode);
  // A copy, because the shared list is an ordinary array at run time and a caller that changed it
  // would change it for everybody.
  if (isAdminRoleCode(code)) return [...ALL_STAFF_MODULE_KEYS];
  // The first word found decides, so the order of these tests matters: a code with both "KOT" and
  // "WAITER" in it gets the kitchen only.
  if (code.includes("CHEF") || code.includes("KOT")) return ["KDS_KITCHEN"];
  if (code.includes("WAITER")) return ["TABLES", "KDS_KITCHEN"];
  if (code.includes("MANAGER")) return [...ALL_STAFF_MODULE_KEYS];
  if (code.includes("HELPER")) return ["KDS_KITCHEN"];
  // Cashiers end here, and so does every unknown or missing role.
  return ["DASHBOARD", "POS_BILLING", "CUSTOMERS_KHATA", "PAYMENTS_EXPENSES", "PRINTER_DEVICES"];
}

/**
 * Admins have to match exactly, but "MANAGER" may stand anywhere in the code. Whoever passes may
 * also read the payroll, whatever modules he has.
 */
export const isManagerRoleCode = (roleCode: unknown): boolean =>
  isAdminRoleCode(roleCode) || /MANAGER/.test(plainCode(roleCode));

/** Whether he may read everybody's pay and phone number. */
export const mayReadPayroll = (roleCode: unknown, allowedModules: readonly StaffModuleKey[]): boolean =>
  isManagerRoleCode(roleCode) || allowedModules.includes("REPORTS_CLOSING");

/**
 * The list is widened to strings because includes on the literal keys would accept nothing but a
 * key. As a type guard it lets filter return StaffModuleKey[] without a cast.
 */
const isModuleKey = (key: string): key is StaffModuleKey => (ALL_STAFF_MODULE_KEYS as readonly string[]).includes(key);

/** A stored module list, cleaned. An empty list means no modules; only a missing one gets the role's defaults. */
export function sanitizeAllowedModules(stored: unknown, roleCode: unknown): StaffModuleKey[] {
  // Comes before the stored list is looked at, so no stored list, not even an empty one, can
  // narrow an admin.
  if (isAdminRoleCode(roleCode)) return [...ALL_STAFF_MODULE_KEYS];
  // Anything but an array counts as missing, null and a text included.
  if (!Array.isArray(stored)) return getDefaultModulesForRoleCode(roleCode);
  // Trimming and upper case come first, so that " Tables " passes the filter and "pos_billing" and
  // "POS_BILLING" fall together in the Set, at the place of the first. A list of nothing but
  // unknown names ends as [], which means no modules and not the role's defaults.
  return [...new Set(stored.map((entry) => String(entry).trim().toUpperCase()).filter(isModuleKey))];
}

/** The view a member lands on after signing in. */
export function getDefaultViewForModules(
  allowedModules: readonly StaffModuleKey[] | undefined,
  roleKind?: StaffAccessLevel | string,
): string {
  // A missing list counts as no modules here; the role's defaults are not filled in.
  const has = (key: StaffModuleKey) => allowedModules?.includes(key) ?? false;
  // Stands before the dashboard test, so a waiter with both DASHBOARD and TABLES still lands on
  // his order app. Without either module he is treated like anybody else below.
  if (roleKind === "WAITER" && (has("TABLES") || has("POS_BILLING"))) return "waiter-app";
  if (roleKind === "CHEF_KITCHEN" && has("KDS_KITCHEN")) return "restaurant-kot";
  // A cashier who may also see the closing reports gets the full dashboard, and one who may not
  // gets the cashier's own.
  if (has("DASHBOARD")) return roleKind === "CASHIER" && !has("REPORTS_CLOSING") ? "cashier-dashboard" : "dashboard";
  // Goes by the order of STAFF_MODULES and not by the member's list: ["PRINTER_DEVICES",
  // "INVENTORY_STOCK"] lands on "inventory". With no module at all the member's own ledger
  // remains.
  return STAFF_MODULES.find((module) => has(module.key))?.defaultView ?? "staff-my-ledger";
}
