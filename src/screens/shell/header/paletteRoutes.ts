/** The shortcuts that the search knows by heart. */
import { canAccessView } from "../../../shared/staffModules.ts";
import { VIEW_NAMES } from "../../../ui/page/viewNames.ts";
import type { ActiveStaffSession } from "../../../utils/counterStaffEngineSession.ts";
import { splitTarget } from "../navigation.ts";

export interface PaletteRoute {
  id: string;
  title: string;
  subtitle: string;
  /** Lower-case words, English and Hindi in Latin letters. */
  keywords: string;
  target: string;
  tag: string;
}

type Line = [id: string, title: string, subtitle: string, keywords: string, target: string, tag: string];

const lines: Line[] = [
  [
    "nav_dash",
    "Dashboard & Dukan Overview",
    "Summary, KPIs, Action Shortcuts",
    "home dashboard overview main",
    "dashboard",
    "Page",
  ],
  [
    "nav_cashier",
    "Cashier Operations Dashboard",
    "Bills, Udhaar Recovery & Daily Kharcha",
    "cashier counter billing khata kharcha",
    "cashier-dashboard",
    "Cashier",
  ],
  [
    "nav_waiter",
    "Waiter Table & Order App",
    "Tap Table, Select Dishes & Send KOT",
    "waiter captain order kot table",
    "waiter-app",
    "Waiter",
  ],
  [
    "nav_pos",
    "POS Billing & New Bill (Naya Bill)",
    "Fast billing, Tables, Split Cash/UPI/Udhaar",
    "touch pos billing bill invoice order new sale counter",
    "sales-pos",
    "Billing",
  ],
  [
    "nav_tables",
    "Table Management & Reservations",
    "Vacant, Busy, Booked tables & waiter assignment",
    "table floor vacant busy booked reservation waiter dine in",
    "restaurant-tables",
    "Tables",
  ],
  [
    "nav_menu",
    "Menu & Items (Upload Photos)",
    "Ready Dishes, Categories, Making Cost & Stock Qty",
    "stock menu dishes inventory thali category item photo",
    "restaurant-menu:READY_MENU",
    "Menu",
  ],
  [
    "nav_sup",
    "Inventory & Raw Materials (Supplier Purchase vs Stock)",
    "Chicken, Mutton, Kirana Suppliers, Purchases & Stock",
    "supplier vendor payment khata denadari purchase inventory raw material",
    "raw-materials",
    "Inventory",
  ],
  [
    "nav_khata",
    "Customer Udhaar Khata (2-Panel)",
    "Diye Hain vs Pataye Hain & Passbook",
    "khata udhaar customer grahak credit payment jama",
    "customer-detailed-khata",
    "Khata",
  ],
  [
    "nav_exp",
    "Daily Kitchen / Shop Kharcha",
    "Record Daily Expenses & Supplies",
    "expense kharcha sabzi ration gas",
    "finance-expenses",
    "Expense",
  ],
  [
    "nav_bills",
    "Bills History & Recycle Bin",
    "View past bills, edit or restore",
    "bills history sales invoices recycle bin",
    "sales-invoices",
    "History",
  ],
  [
    "nav_closing",
    "Daily Closing Report (11:59 PM)",
    "Cash, UPI, Udhaar, Vendor Payouts & Auto-Send Test",
    "daily closing report 1159 night summary profit reconciliation",
    "daily-closing",
    "Report",
  ],
  [
    "nav_wa_qr",
    "WhatsApp QR Connect & Bill Buttons",
    "Link Shop WhatsApp QR + Call/Link CTA buttons",
    "whatsapp qr code web bill interactive button",
    "settings:whatsapp-connect",
    "WhatsApp",
  ],
  [
    "nav_printer",
    "Thermal Printer Setup (Wi-Fi / BT / USB)",
    "58mm & 80mm receipt printer & Test Print",
    "printer thermal bluetooth wifi usb esc pos print",
    "settings:thermal-printer",
    "Setting",
  ],
  [
    "nav_logo",
    "Business Logo & Invoice Branding",
    "Upload custom shop logo on bills & thermal receipts",
    "logo branding shop business photo receipt header",
    "settings:branding",
    "Setting",
  ],
  [
    "nav_settings",
    "Shop Profile & Business Settings",
    "Shop Name, Address, Tax & Preferences",
    "settings config business profile address gst",
    "settings:general",
    "Setting",
  ],
  [
    "nav_staff",
    "Team & Staff Access Permissions",
    "Staff Logins, Module Permissions & Activity Log",
    "staff team access permission email mobile password invite",
    "staff",
    "Team",
  ],
  [
    "nav_help",
    "Help & Technical Support",
    "WhatsApp Desk, Phone Helpline & Shortcuts",
    "help support whatsapp helpline shortcut vornaxa",
    "help-support",
    "Support",
  ],
];

const shortcuts: PaletteRoute[] = lines.map(([id, title, subtitle, keywords, target, tag]) => ({
  id,
  title,
  subtitle,
  keywords,
  target,
  tag,
}));

const otherViews: PaletteRoute[] = Object.entries(VIEW_NAMES)
  .filter(([view]) => !shortcuts.some(({ target }) => splitTarget(target)[0] === view))
  .map(([view, title]) => ({
    id: `view_${view}`,
    title,
    subtitle: "",
    keywords: view.replaceAll("-", " "),
    target: view,
    tag: "Page",
  }));

const mostRoutes = 6;

/** Staff find what they may open; an owner who types also finds every view that no menu lists. */
export function searchRoutes(
  query: string,
  person: Pick<ActiveStaffSession, "mode" | "allowedModules">,
): PaletteRoute[] {
  const isStaff = person.mode === "STAFF";
  const maySee = ({ id, target }: PaletteRoute) =>
    !isStaff || (id !== "nav_wa_qr" && canAccessView(splitTarget(target)[0], person.allowedModules, false, target));
  const words = query.split(/\s+/);
  const fits = ({ title, subtitle, keywords }: PaletteRoute) => {
    const known = `${title} ${subtitle} ${keywords}`.toLowerCase();
    return words.every((word) => known.includes(word));
  };
  // A number is a bill, a phone or an amount, and no page.
  const known = /\D/.test(query) && !isStaff ? [...shortcuts, ...otherViews] : shortcuts;
  return known.filter((route) => maySee(route) && (!query || fits(route))).slice(0, mostRoutes);
}
