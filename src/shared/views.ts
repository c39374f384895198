/**
 * Every place that the app's shell can open, once: its name, who may open it, where the menu and the search offer it,
 * and what it can be told. Its screen comes from the area that owns it (`src/screens/<area>/views.ts`).
 */
import type { StaffModuleKey } from "./staffModules.ts";

/** A module that the owner opens to staff; `PUBLIC` is open to all of them, and without a right only admins may look. */
export type ViewGuard = StaffModuleKey | "PUBLIC" | "OWNER_ONLY";

interface View {
  /** What a person reads: in the search, in the activity log, above the screen. */
  name: string;
  /** Where the name alone would not tell two of them apart. */
  fullName?: string;
  right?: ViewGuard;
  /** A second module that opens it as well. */
  alsoFor?: StaffModuleKey;
  /** Its entry in the menu of a restaurant and of any other shop. The menu keeps the order of this table. */
  menu?: { restaurant?: MenuPlace; shop?: MenuPlace };
  search?: Shortcut;
  /** What shopkeepers call it or want there, for the search: lower-case Hindi in Latin letters. */
  said?: string;
  /** The tab on which menu and search open it. */
  startTab?: string;
}

export interface MenuPlace {
  /** What the menu calls it: a key of the language table, or a text of its own. Without either it is the name. */
  text?: string;
  label?: string;
  line?: string;
  under?: MenuGroup;
  badge?: string;
  /** Views that light this entry too. */
  litBy?: readonly string[];
  /** Only for staff: an admin has the whole floor and nobody's attendance of his own. */
  forStaff?: true;
  /** Only where goods are sold in instalments. */
  forInstalments?: true;
}

export const MENU_GROUPS = {
  "pos-orders": "POS & Billing",
  "menu-stock": "Catalog & Stock",
  "accounts-reports": "Accounts & Reports",
  "settings-staff": "Settings & Staff",
} as const;

export type MenuGroup = keyof typeof MENU_GROUPS;

/** One of the lines that the search offers before anybody has typed, in the order of `at`. */
export interface Shortcut {
  at: number;
  title: string;
  line: string;
  /** Lower-case words, English and Hindi in Latin letters. */
  words: string;
  tag: string;
  forOwner?: true;
}

const inBoth = (place: MenuPlace) => ({ restaurant: place, shop: place });

const table = {
  "staff-my-ledger": {
    name: "Meri Haziri & Hisab",
    right: "PUBLIC",
    menu: inBoth({ line: "My Attendance & Advance", forStaff: true }),
  },
  "waiter-app": {
    name: "Waiter Table & Order",
    right: "TABLES",
    alsoFor: "POS_BILLING",
    menu: { restaurant: { forStaff: true } },
    search: {
      at: 3,
      title: "Waiter Table & Order App",
      line: "Tap Table, Select Dishes & Send KOT",
      words: "waiter captain order kot table",
      tag: "Waiter",
    },
  },
  dashboard: {
    name: "Dashboard Overview",
    said: "galla khulle paise aaj ki bikri",
    right: "DASHBOARD",
    menu: inBoth({ text: "nav.dashboard", litBy: ["cashier-dashboard"] }),
    search: {
      at: 1,
      title: "Dashboard & Dukan Overview",
      line: "Summary, KPIs, Action Shortcuts",
      words: "home dashboard overview main",
      tag: "Page",
    },
  },
  "cashier-dashboard": {
    name: "Cashier Dashboard",
    right: "DASHBOARD",
    search: {
      at: 2,
      title: "Cashier Operations Dashboard",
      line: "Bills, Udhaar Recovery & Daily Kharcha",
      words: "cashier counter billing khata kharcha",
      tag: "Cashier",
    },
  },
  "sales-pos": {
    name: "Touch POS & Billing",
    said: "becho banao saman item jodo",
    right: "POS_BILLING",
    menu: {
      restaurant: { label: "Touch POS Table", litBy: ["restaurant-tables"] },
      shop: { under: "pos-orders", text: "nav.touchPos" },
    },
    search: {
      at: 4,
      title: "POS Billing & New Bill (Naya Bill)",
      line: "Fast billing, Tables, Split Cash/UPI/Udhaar",
      words: "touch pos billing bill invoice order new sale counter",
      tag: "Billing",
    },
  },
  "sales-invoices": {
    name: "Bills History",
    said: "purana bill dhundo galat wapas return cancel",
    right: "POS_BILLING",
    menu: { restaurant: { text: "nav.billsHistory" }, shop: { under: "pos-orders", text: "nav.billsHistory" } },
    search: {
      at: 10,
      title: "Bills History & Recycle Bin",
      line: "View past bills, edit or restore",
      words: "bills history sales invoices recycle bin",
      tag: "History",
    },
  },
  "recycle-bin": { name: "Recycle Bin" },
  "sales-returns": { name: "Sales Returns & Credit Notes", said: "wapas wapsi lautaya maal", right: "POS_BILLING" },
  purchases: {
    name: "Purchases & Stock Inward",
    said: "kharid kharida maal aaya",
    right: "RAW_MATERIALS",
    menu: { shop: { under: "pos-orders" } },
  },
  "event-catering": {
    name: "Shaadi, Party & Bulk Orders",
    right: "POS_BILLING",
    menu: {
      restaurant: { text: "nav.shaadiPartyOrders" },
      shop: { under: "pos-orders", label: "Bulk / Party Orders" },
    },
  },
  "emi-device-lock": {
    name: "EMI & Device Lock",
    said: "kisht kist",
    menu: { shop: { under: "pos-orders", badge: "KIOSK", forInstalments: true } },
  },
  "emi-manager": { name: "EMI Manager", said: "kisht kist" },
  "restaurant-kot": { name: "Live Kitchen Display (KDS)", right: "KDS_KITCHEN", alsoFor: "POS_BILLING" },
  "restaurant-tables": {
    name: "Table Management",
    right: "TABLES",
    search: {
      at: 5,
      title: "Table Management & Reservations",
      line: "Vacant, Busy, Booked tables & waiter assignment",
      words: "table floor vacant busy booked reservation waiter dine in",
      tag: "Tables",
    },
  },
  "restaurant-menu": {
    name: "Menu & Categories",
    right: "MENU_CATEGORIES",
    startTab: "READY_MENU",
    menu: { restaurant: { label: "Menu & Items", line: "Manage Dishes, Upload Photos" } },
    search: {
      at: 6,
      title: "Menu & Items (Upload Photos)",
      line: "Ready Dishes, Categories, Making Cost & Stock Qty",
      words: "stock menu dishes inventory thali category item photo",
      tag: "Menu",
    },
  },
  "restaurant-partner": { name: "Restaurant Partner Portal" },
  products: {
    name: "Products & Categories",
    said: "naya item saman maal daam rate",
    right: "MENU_CATEGORIES",
    menu: { shop: { under: "menu-stock" } },
  },
  inventory: {
    name: "Inventory & Stock",
    said: "saman maal kitna bacha gina daam rate price badlo",
    right: "INVENTORY_STOCK",
    menu: { shop: { under: "menu-stock", text: "nav.inventoryStock" } },
  },
  suppliers: {
    name: "Suppliers & Vendors",
    said: "maal wala dena baaki",
    right: "RAW_MATERIALS",
    menu: { shop: { under: "menu-stock" } },
  },
  "raw-materials": {
    name: "Raw Material & Suppliers",
    right: "RAW_MATERIALS",
    menu: {
      restaurant: { label: "Inventory & Raw Materials", line: "Supplier Purchase vs Stock", litBy: ["inventory"] },
    },
    search: {
      at: 7,
      title: "Inventory & Raw Materials (Supplier Purchase vs Stock)",
      line: "Chicken, Mutton, Kirana Suppliers, Purchases & Stock",
      words: "supplier vendor payment khata denadari purchase inventory raw material",
      tag: "Inventory",
    },
  },
  customers: {
    name: "Customers & CRM",
    said: "grahak",
    right: "CUSTOMERS_KHATA",
    menu: {
      restaurant: {
        text: "nav.customersCrm",
        line: "Khata, Regulars & New Customers",
        litBy: ["customer-detailed-khata"],
      },
      shop: { text: "nav.customersCrm", line: "Khata + Loyalty + Record", litBy: ["customer-detailed-khata"] },
    },
  },
  "customer-detailed-khata": {
    name: "Udhaar Khata",
    said: "baaki vasooli paisa lena",
    right: "CUSTOMERS_KHATA",
    search: {
      at: 8,
      title: "Customer Udhaar Khata (2-Panel)",
      line: "Diye Hain vs Pataye Hain & Passbook",
      words: "khata udhaar customer grahak credit payment jama",
      tag: "Khata",
    },
  },
  ledger: { name: "Party Ledger Accounts", right: "CUSTOMERS_KHATA" },
  receivables: { name: "Customer Receivables", right: "CUSTOMERS_KHATA" },
  "receivables-analytics": { name: "Receivables Analytics", right: "CUSTOMERS_KHATA" },
  "finance-expenses": {
    name: "Payments & Expenses",
    right: "PAYMENTS_EXPENSES",
    menu: inBoth({ under: "accounts-reports", text: "nav.paymentsExpenses" }),
    search: {
      at: 9,
      title: "Daily Kitchen / Shop Kharcha",
      line: "Record Daily Expenses & Supplies",
      words: "expense kharcha sabzi ration gas",
      tag: "Expense",
    },
  },
  "finance-payments": { name: "Payments & Receipts", right: "PAYMENTS_EXPENSES" },
  "finance-pnl": { name: "Profit & Loss", said: "munafa fayda nuksan", right: "REPORTS_CLOSING" },
  reports: {
    name: "Reports & Analytics",
    said: "bikri hisab",
    right: "REPORTS_CLOSING",
    menu: { shop: { under: "accounts-reports", text: "nav.reportsAnalytics" } },
  },
  "monthly-profit-margin": {
    name: "Reports & Analytics",
    said: "munafa fayda mahina",
    fullName: "Monthly Profit Margin",
    right: "REPORTS_CLOSING",
    menu: { restaurant: { under: "accounts-reports", text: "nav.reportsAnalytics" } },
  },
  "daily-closing": {
    name: "Daily Closing Report",
    said: "galla band karo hisab din raat aaj ki bikri munafa",
    right: "REPORTS_CLOSING",
    menu: inBoth({ under: "accounts-reports", text: "nav.dailyClosing" }),
    search: {
      at: 11,
      title: "Daily Closing Report (11:59 PM)",
      line: "Cash, UPI, Udhaar, Vendor Payouts & Auto-Send Test",
      words: "daily closing report 1159 night summary profit reconciliation",
      tag: "Report",
    },
  },
  "whatsapp-connect": {
    name: "WhatsApp QR & Google Reviews",
    right: "WHATSAPP",
    menu: {
      restaurant: { label: "WhatsApp QR & Automation", line: "Auto Bill, GBP Link & Reply Hub", litBy: ["whatsapp"] },
      shop: { label: "WhatsApp QR + Google Reviews", line: "Auto Bill, GBP Link & Reply Hub", litBy: ["whatsapp"] },
    },
    search: {
      at: 12,
      title: "WhatsApp QR Connect & Bill Buttons",
      line: "Link Shop WhatsApp QR + Call/Link CTA buttons",
      words: "whatsapp qr code web bill interactive button",
      tag: "WhatsApp",
      forOwner: true,
    },
  },
  whatsapp: { name: "WhatsApp Messages & Campaigns" },
  staff: {
    name: "Staff & Permissions",
    said: "naukar karmchari tankhwah",
    menu: inBoth({ under: "settings-staff", text: "nav.staffPayroll" }),
    search: {
      at: 16,
      title: "Team & Staff Access Permissions",
      line: "Staff Logins, Module Permissions & Activity Log",
      words: "staff team access permission email mobile password invite",
      tag: "Team",
    },
  },
  hardware: { name: "Hardware & Devices", right: "PRINTER_DEVICES" },
  settings: { name: "Settings & Printer" },
  "settings:security-pin": {
    name: "Admin Security PIN (Galla & Bills)",
    menu: inBoth({ under: "settings-staff" }),
  },
  "settings:thermal-printer": {
    name: "Printer & Devices",
    said: "parchi rasid",
    right: "PRINTER_DEVICES",
    menu: inBoth({ under: "settings-staff", text: "nav.printerDevices" }),
    search: {
      at: 13,
      title: "Thermal Printer Setup (Wi-Fi / BT / USB)",
      line: "58mm & 80mm receipt printer & Test Print",
      words: "printer thermal bluetooth wifi usb esc pos print",
      tag: "Setting",
    },
  },
  "settings:branding": {
    name: "Business Logo & Invoice Branding",
    search: {
      at: 14,
      title: "Business Logo & Invoice Branding",
      line: "Upload custom shop logo on bills & thermal receipts",
      words: "logo branding shop business photo receipt header",
      tag: "Setting",
    },
  },
  "backup-data": {
    name: "Backup & Data",
    said: "excel copy file naya computer restore",
    menu: inBoth({ under: "settings-staff", label: "Backup & Data (.xlsx)" }),
  },
  "settings:general": {
    name: "Shop Settings",
    said: "dukan naam pata",
    menu: {
      restaurant: { under: "settings-staff", text: "nav.restaurantSettings" },
      shop: { under: "settings-staff" },
    },
    search: {
      at: 15,
      title: "Shop Profile & Business Settings",
      line: "Shop Name, Address, Tax & Preferences",
      words: "settings config business profile address gst",
      tag: "Setting",
    },
  },
  "help-support": {
    name: "Help & Support",
    said: "madad",
    right: "PUBLIC",
    menu: inBoth({ under: "settings-staff", text: "nav.helpSupport" }),
    search: {
      at: 17,
      title: "Help & Technical Support",
      line: "WhatsApp Desk, Phone Helpline & Shortcuts",
      words: "help support whatsapp helpline shortcut vornaxa",
      tag: "Support",
    },
  },
  "user-profile": { name: "My Profile", said: "password badlo", right: "PUBLIC" },
  "industry-manager": { name: "Industry Modules" },
  "onboarding-wizard": { name: "Business Onboarding" },
  "ai-assistant": { name: "Business Assistant" },
  integrations: { name: "Integrations" },
  "android-mobile": { name: "Android Mobile App" },
  "online-store-admin": { name: "Online Store" },
  "online-storefront": { name: "Online Storefront" },
  "custom-domain-branding": { name: "Custom Domain & Branding" },
  "public-website": { name: "Public Website & Pricing" },
  "customer-legal-center": { name: "Customer Legal Center" },
  "customer-privacy-center": { name: "Customer Privacy Center" },
  "admin-legal-management": { name: "Legal Management" },
  "admin-trust-console": { name: "Trust Console" },
  "admin-analytics-measurement": { name: "Analytics & Measurement" },
  "master-super-admin": { name: "Master Super Admin" },
  "super-admin": { name: "Super Admin" },
  "admin-control-center": { name: "Admin Control Center" },
  "operational-governance-center": { name: "Operational Governance Center" },
  "operational-alerting-center": { name: "Operational Alerting Center" },
  "durable-jobs-scheduler-center": { name: "Durable Jobs & Scheduler Center" },
  "platform-observability-center": { name: "Platform Observability Center" },
  "resilience-disaster-recovery-center": { name: "Resilience & Disaster Recovery Center" },
  "security-operations-center": { name: "Security Operations Center" },
  "data-governance-center": { name: "Data Governance Center" },
  "phase4b-tester": { name: "Phase 4B Tests" },
  "phase5a-tester": { name: "Phase 5A Tests" },
  "phase5b-tester": { name: "Phase 5B Tests" },
  "phase6a-tester": { name: "Phase 6A Tests" },
  "phase6b-tester": { name: "Phase 6B Tests" },
  "phase7a-tester": { name: "Phase 7A Tests" },
  "phase8a-tester": { name: "Phase 8A Tests" },
  "phase9a-tester": { name: "Phase 9A Tests" },
  "phase9c3-tester": { name: "Phase 9C3 Tests" },
  "phase10a-tester": { name: "Phase 10A Tests" },
  "phase10b-tester": { name: "Phase 10B Tests" },
  "phase11a-tester": { name: "Phase 11A Tests" },
  "phase12-tester": { name: "Phase 12 Tests" },
  "phase13a-tester": { name: "Phase 13A Tests" },
  "phase14-tester": { name: "Phase 14 Tests" },
  "phase15-tester": { name: "Phase 15 Tests" },
  "phase16-tester": { name: "Phase 16 Tests" },
  "phase18-tester": { name: "Phase 18 Tests" },
  "phase19-tester": { name: "Phase 19 Tests" },
  "phase20-tester": { name: "Phase 20 Tests" },
  "phase21-tester": { name: "Phase 21 Tests" },
  "integration-tester": { name: "Integration Tests" },
  "phase24-commerce-tester": { name: "Phase 24 Commerce Tests" },
  "phase25-legal-tester": { name: "Phase 25 Legal Tests" },
  "phase26-trust-tester": { name: "Phase 26 Trust Tests" },
  "phase27-seo-tester": { name: "Phase 27 SEO Tests" },
  "phase28-analytics-tester": { name: "Phase 28 Analytics Tests" },
  "phase29-control-center-tester": { name: "Phase 29 Control Center Tests" },
  "phase30-governance-tester": { name: "Phase 30 Governance Tests" },
  "phase31-alerting-tester": { name: "Phase 31 Alerting Tests" },
  "phase32-scheduler-tester": { name: "Phase 32 Scheduler Tests" },
  "phase33-observability-tester": { name: "Phase 33 Observability Tests" },
  "phase34-resilience-tester": { name: "Phase 34 Resilience Tests" },
  "phase35-security-tester": { name: "Phase 35 Security Tests" },
  "phase36-security-audit": { name: "Phase 36 Security Audit" },
  "phase37-governance-tester": { name: "Phase 37 Governance Tests" },
} as const satisfies Record<string, View>;

export type Place = keyof typeof table;
/** A tab that is a place of its own stands in the table as "settings:thermal-printer"; the view is what is before it. */
export type ViewId = Exclude<Place, `${string}:${string}`>;

export const VIEWS: Readonly<Record<Place, View>> = table;
export const PLACES = Object.keys(table) as readonly Place[];

const rowOf = (place: string): View | undefined => (Object.hasOwn(table, place) ? VIEWS[place as Place] : undefined);

export const isViewId = (id: string): id is ViewId => !id.includes(":") && !!rowOf(id);

/** What a view can be told when it is opened; one that is not named here takes nothing. */
export interface ViewParameters {
  "sales-pos": { tab?: "fast-touch" | "detailed"; tableId?: string };
  "waiter-app": { tableId?: string };
  /** `search` finds the bill; `editBillId` opens it for a change whose PIN has just been given. */
  "sales-invoices": { search?: string; editBillId?: string };
  "restaurant-menu": { tab?: "READY_MENU" | "KACHHA_MAAL" | "SUPPLIER_KHATA" };
  "customer-detailed-khata": { customerId?: string };
  /** By the id of any of his khatas. */
  suppliers: { supplierId?: string };
  settings: { tab?: string };
  /** One of the reports, such as "SALES", and its days, such as "LAST_MONTH". */
  reports: { report?: string; period?: string };
  "admin-trust-console": { tab?: "tickets" | "requests" | "grievance" };
  /** A further business is described beside the open one. */
  "onboarding-wizard": { isNewBusiness?: boolean };
}

export type OpenedWith<View extends ViewId> = View extends keyof ViewParameters
  ? ViewParameters[View]
  : Record<string, never>;

/** A place as menus and stored choices write it: a view, and a tab behind ":" where one is meant. */
export function splitPlace(place: string): [view: string, tab: string | undefined] {
  const text = place === "settings:whatsapp-connect" ? "whatsapp-connect" : place || "dashboard";
  const colon = text.indexOf(":");
  return colon < 0 ? [text, undefined] : [text.slice(0, colon) || "dashboard", text.slice(colon + 1) || undefined];
}

/** Which module opens a view; `target` is the view with its tab, such as "settings:thermal-printer". */
export function getModuleForView(viewId: string, target: string = viewId): ViewGuard {
  const own = rowOf(viewId)?.right;
  if (own === "PUBLIC") return own;
  const asked = target === "settings:whatsapp-connect" ? "whatsapp-connect" : target;
  return rowOf(asked)?.right ?? own ?? "OWNER_ONLY";
}

export function canAccessView(
  viewId: string,
  allowedModules: readonly StaffModuleKey[],
  isAdmin: boolean,
  target?: string,
): boolean {
  if (isAdmin) return true;
  const guard = getModuleForView(viewId, target);
  const second = rowOf(viewId)?.alsoFor;
  return (
    guard === "PUBLIC" ||
    (guard !== "OWNER_ONLY" && allowedModules.includes(guard)) ||
    (!!second && allowedModules.includes(second))
  );
}
