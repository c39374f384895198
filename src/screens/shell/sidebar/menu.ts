/** What stands in the sidebar: one list for restaurants, one for all other shops, less what the person may not open. */
import {
  Boxes,
  CalendarCheck,
  ChartLine,
  ChartNoAxesColumn,
  CircleHelp,
  ClipboardList,
  DatabaseBackup,
  FileClock,
  Grid2x2,
  History,
  LayoutDashboard,
  LockKeyhole,
  type LucideIcon,
  MessageCircle,
  Package,
  PartyPopper,
  Printer,
  ReceiptText,
  Settings,
  ShieldCheck,
  ShoppingCart,
  Store,
  Tags,
  Truck,
  UserCog,
  Users,
  UtensilsCrossed,
  Wallet,
} from "lucide-react";
import { canAccessView, type StaffModuleKey } from "../../../shared/staffModules.ts";
import { splitTarget } from "../navigation.ts";

export interface SidebarItem {
  /** A view, with a tab behind ":" where one is meant. */
  target: string;
  label: string;
  icon: LucideIcon;
  badge?: string;
}

export interface SidebarEntry {
  key: string;
  label: string;
  subLabel?: string;
  icon: LucideIcon;
  /** Opens a view itself ... */
  target?: string;
  /** ... and is lit on these views too; */
  litOn?: readonly string[];
  /** or opens a list of items. */
  items?: readonly SidebarItem[];
}

export interface MenuFor {
  isRestaurant: boolean;
  /** Sells phones or cars, and so in instalments. */
  sellsInInstalments: boolean;
  person: { mode: string; allowedModules: readonly StaffModuleKey[]; staffRoleKind?: string };
  t(key: string, fallback?: string): string;
}

export function buildSidebarMenu(menuFor: MenuFor): SidebarEntry[] {
  const { person, isRestaurant } = menuFor;
  const isAdmin = person.mode === "OWNER";
  const mayOpen = (target: string) =>
    target === "help-support" || canAccessView(splitTarget(target)[0], person.allowedModules, isAdmin, target);

  return [
    ...(isAdmin ? [] : staffEntries(menuFor)),
    ...(isRestaurant ? restaurantEntries(menuFor) : retailEntries(menuFor)),
  ]
    .map((entry) => (entry.items ? { ...entry, items: entry.items.filter((item) => mayOpen(item.target)) } : entry))
    .filter((entry) => (entry.items ? entry.items.length > 0 : mayOpen(entry.target ?? entry.key)));
}

/** Lit when its view is open; the settings share one view, so there the tab decides. */
export const isItemLit = ({ target }: SidebarItem, activeTarget: string): boolean =>
  target === activeTarget || splitTarget(target)[0] === activeTarget;

export const isEntryLit = (entry: SidebarEntry, activeView: string): boolean =>
  entry.items
    ? entry.items.some((item) => splitTarget(item.target)[0] === activeView)
    : splitTarget(entry.target ?? "")[0] === activeView || !!entry.litOn?.includes(activeView);

function staffEntries({ isRestaurant, person }: MenuFor): SidebarEntry[] {
  const ledger: SidebarEntry = {
    key: "staff-my-ledger",
    label: "Meri Haziri & Hisab",
    subLabel: "My Attendance & Advance",
    icon: CalendarCheck,
    target: "staff-my-ledger",
  };
  const takesOrders =
    person.staffRoleKind === "WAITER" || person.allowedModules.some((key) => key === "TABLES" || key === "POS_BILLING");
  return isRestaurant && takesOrders
    ? [ledger, { key: "waiter-app", label: "Waiter Table & Order", icon: ClipboardList, target: "waiter-app" }]
    : [ledger];
}

function restaurantEntries(menuFor: MenuFor): SidebarEntry[] {
  const { t } = menuFor;
  return [
    dashboard(menuFor),
    {
      key: "touch-pos",
      label: "Touch POS Table",
      icon: Grid2x2,
      target: "sales-pos",
      litOn: ["sales-invoices", "restaurant-tables"],
    },
    {
      key: "shaadi-party-orders",
      label: t("nav.shaadiPartyOrders", "Shaadi & Party Orders"),
      icon: PartyPopper,
      target: "event-catering",
    },
    {
      key: "menu-items",
      label: "Menu & Items",
      subLabel: "Manage Dishes, Upload Photos",
      icon: UtensilsCrossed,
      target: "restaurant-menu:READY_MENU",
    },
    {
      key: "inventory-raw-materials",
      label: "Inventory & Raw Materials",
      subLabel: "Supplier Purchase vs Stock",
      icon: Boxes,
      target: "raw-materials",
      litOn: ["inventory"],
    },
    customers(menuFor, "Khata, Regulars & New Customers"),
    accounts(menuFor),
    whatsApp("WhatsApp QR & Automation"),
    settings(menuFor),
  ];
}

function retailEntries(menuFor: MenuFor): SidebarEntry[] {
  const { t, sellsInInstalments } = menuFor;
  return [
    dashboard(menuFor),
    {
      key: "pos-orders",
      label: "POS & Billing",
      icon: ReceiptText,
      items: [
        { target: "sales-pos", label: t("nav.touchPos", "Touch POS & Billing"), icon: ShoppingCart },
        { target: "sales-invoices", label: t("nav.billsHistory", "Bills History & Recycle Bin"), icon: History },
        { target: "purchases", label: "Purchases & Stock Inward", icon: Truck },
        { target: "event-catering", label: "Bulk / Party Orders", icon: PartyPopper },
        ...(sellsInInstalments
          ? [{ target: "emi-device-lock", label: "EMI & Device Lock", icon: LockKeyhole, badge: "KIOSK" }]
          : []),
      ],
    },
    {
      key: "menu-stock",
      label: "Catalog & Stock",
      icon: Package,
      items: [
        { target: "products", label: "Products & Categories", icon: Tags },
        { target: "inventory", label: t("nav.inventoryStock", "Inventory & Stock"), icon: Boxes },
        { target: "suppliers", label: "Suppliers & Vendors", icon: Truck },
      ],
    },
    customers(menuFor, "Khata + Loyalty + Record"),
    accounts(menuFor),
    whatsApp("WhatsApp QR + Google Reviews"),
    settings(menuFor),
  ];
}

const dashboard = ({ t }: MenuFor): SidebarEntry => ({
  key: "dashboard",
  label: t("nav.dashboard", "Dashboard"),
  icon: LayoutDashboard,
  target: "dashboard",
  litOn: ["cashier-dashboard"],
});

const customers = ({ t }: MenuFor, subLabel: string): SidebarEntry => ({
  key: "customers-crm",
  label: t("nav.customersCrm", "Customers & CRM"),
  subLabel,
  icon: Users,
  target: "customers",
  litOn: ["customer-detailed-khata"],
});

const accounts = ({ t, isRestaurant }: MenuFor): SidebarEntry => ({
  key: "accounts-reports",
  label: "Accounts & Reports",
  icon: ChartNoAxesColumn,
  items: [
    { target: "finance-expenses", label: t("nav.paymentsExpenses", "Payment & Expenses"), icon: Wallet },
    {
      target: isRestaurant ? "monthly-profit-margin" : "reports",
      label: t("nav.reportsAnalytics", "Reports & Analytics"),
      icon: ChartLine,
    },
    { target: "daily-closing", label: t("nav.dailyClosing", "Daily Closing Report (11:59 PM)"), icon: FileClock },
  ],
});

const whatsApp = (label: string): SidebarEntry => ({
  key: "whatsapp-gbp",
  label,
  subLabel: "Auto Bill, GBP Link & Reply Hub",
  icon: MessageCircle,
  target: "whatsapp-connect",
  litOn: ["whatsapp"],
});

const settings = ({ t, isRestaurant }: MenuFor): SidebarEntry => ({
  key: "settings-staff",
  label: "Settings & Staff",
  icon: Settings,
  items: [
    { target: "staff", label: t("nav.staffPayroll", "Staff & Payroll"), icon: UserCog },
    { target: "settings:security-pin", label: "Admin Security PIN (Galla & Bills)", icon: ShieldCheck },
    { target: "settings:thermal-printer", label: t("nav.printerDevices", "Printer & Devices"), icon: Printer },
    { target: "backup-data", label: "Backup & Data (.xlsx)", icon: DatabaseBackup },
    {
      target: "settings:general",
      label: isRestaurant ? t("nav.restaurantSettings", "Restaurant Settings") : "Shop Settings",
      icon: Store,
    },
    { target: "help-support", label: t("nav.helpSupport", "Help & Support"), icon: CircleHelp },
  ],
});
