/** The sidebar as the table of views lays it out for this kind of shop, less what the person may not open. */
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
  Square,
  Store,
  Tags,
  Truck,
  UserCog,
  Users,
  UtensilsCrossed,
  Wallet,
} from "lucide-react";
import type { StaffModuleKey } from "../../../shared/staffModules.ts";
import {
  canAccessView,
  MENU_GROUPS,
  type MenuGroup,
  PLACES,
  type Place,
  splitPlace,
  VIEWS,
} from "../../../shared/views.ts";

const icons: { readonly [Name in Place | MenuGroup]?: LucideIcon } = {
  "staff-my-ledger": CalendarCheck,
  "waiter-app": ClipboardList,
  dashboard: LayoutDashboard,
  "pos-orders": ReceiptText,
  "sales-pos": Grid2x2,
  "sales-invoices": History,
  purchases: Truck,
  "event-catering": PartyPopper,
  "emi-device-lock": LockKeyhole,
  "restaurant-menu": UtensilsCrossed,
  "menu-stock": Package,
  products: Tags,
  inventory: Boxes,
  suppliers: Truck,
  "raw-materials": Boxes,
  customers: Users,
  "accounts-reports": ChartNoAxesColumn,
  "finance-expenses": Wallet,
  reports: ChartLine,
  "monthly-profit-margin": ChartLine,
  "daily-closing": FileClock,
  "whatsapp-connect": MessageCircle,
  "settings-staff": Settings,
  staff: UserCog,
  "settings:security-pin": ShieldCheck,
  "settings:thermal-printer": Printer,
  "backup-data": DatabaseBackup,
  "settings:general": Store,
  "help-support": CircleHelp,
};

export interface SidebarItem {
  /** A view, with a tab behind ":" where one is meant. */
  target: string;
  label: string;
  icon: LucideIcon;
  subLabel?: string | undefined;
  badge?: string | undefined;
  /** Lit on these views too. */
  litBy?: readonly string[] | undefined;
}

export interface SidebarGroup {
  group: MenuGroup;
  label: string;
  icon: LucideIcon;
  items: SidebarItem[];
}

export type SidebarEntry = SidebarItem | SidebarGroup;

export interface MenuFor {
  isRestaurant: boolean;
  /** Sells phones or cars, and so in instalments. */
  sellsInInstalments: boolean;
  person: { mode: string; allowedModules: readonly StaffModuleKey[] };
  t(key: string, fallback?: string): string;
}

export function buildSidebarMenu({ isRestaurant, sellsInInstalments, person, t }: MenuFor): SidebarEntry[] {
  const isAdmin = person.mode === "OWNER";
  const entries: SidebarEntry[] = [];
  for (const place of PLACES) {
    const { name, menu, startTab } = VIEWS[place];
    const entry = menu?.[isRestaurant ? "restaurant" : "shop"];
    if (!entry || (entry.forStaff && isAdmin) || (entry.forInstalments && !sellsInInstalments)) continue;
    if (!canAccessView(splitPlace(place)[0], person.allowedModules, isAdmin, place)) continue;
    const { text, label = name, line, under, badge, litBy } = entry;
    const item: SidebarItem = {
      target: startTab ? `${place}:${startTab}` : place,
      label: text ? t(text, label) : label,
      icon: icons[place] ?? Square,
      subLabel: line,
      badge,
      litBy,
    };
    if (under) groupOf(entries, under).items.push(item);
    else entries.push(item);
  }
  return entries;
}

/** A group stands where its first item would. */
function groupOf(entries: SidebarEntry[], name: MenuGroup): SidebarGroup {
  const known = entries.find((entry): entry is SidebarGroup => "group" in entry && entry.group === name);
  if (known) return known;
  const group = { group: name, label: MENU_GROUPS[name], icon: icons[name] ?? Square, items: [] };
  entries.push(group);
  return group;
}

/** Lit when its view is open; the settings share one view, so there the tab decides. */
export const isItemLit = ({ target }: SidebarItem, activeTarget: string): boolean =>
  target === activeTarget || splitPlace(target)[0] === activeTarget;

export const isEntryLit = (entry: SidebarEntry, activeView: string): boolean =>
  "group" in entry
    ? entry.items.some((item) => splitPlace(item.target)[0] === activeView)
    : splitPlace(entry.target)[0] === activeView || !!entry.litBy?.includes(activeView);
