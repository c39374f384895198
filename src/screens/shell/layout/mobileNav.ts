/** The few places that a thumb reaches on a phone. */
import {
  BookUser,
  CalendarCheck,
  Grid2x2,
  House,
  type LucideIcon,
  PackageOpen,
  UtensilsCrossed,
  Zap,
} from "lucide-react";
import type { StaffModuleKey } from "../../../shared/staffModules.ts";
import { getModuleForView } from "../../../shared/views.ts";

export interface MobileNavItem {
  label: string;
  icon: LucideIcon;
  target: string;
  litOn: readonly string[];
}

const most = 4;

export function staffNav(allowed: readonly StaffModuleKey[]): MobileNavItem[] {
  const may = ({ target }: MobileNavItem) => allowed.some((key) => key === getModuleForView(target));
  const items = [tables, fastPos, menu].filter(may);
  if (may(khata) && items.length < most) items.push(khata);
  if (may(home) && items.length < most) items.unshift({ ...home, litOn: ["dashboard", "cashier-dashboard"] });
  if (items.length < most) items.push(haziri);
  return items.slice(0, most);
}

export function ownerNav(isRestaurant: boolean): MobileNavItem[] {
  const litOn = ["inventory", "products", "restaurant-menu"];
  return [
    home,
    { ...fastPos, target: "sales-pos:fast-touch", litOn: ["sales-pos"] },
    khata,
    isRestaurant ? { ...menu, litOn } : { label: "Stock", icon: PackageOpen, target: "inventory", litOn },
  ];
}

const tables: MobileNavItem = {
  label: "Tables",
  icon: Grid2x2,
  target: "waiter-app",
  litOn: ["waiter-app", "restaurant-tables"],
};
const fastPos: MobileNavItem = {
  label: "Fast POS",
  icon: Zap,
  target: "sales-pos",
  litOn: ["sales-pos", "sales-invoices"],
};
const menu: MobileNavItem = {
  label: "Menu",
  icon: UtensilsCrossed,
  target: "restaurant-menu",
  litOn: ["restaurant-menu", "inventory"],
};
const haziri: MobileNavItem = {
  label: "Haziri",
  icon: CalendarCheck,
  target: "staff-my-ledger",
  litOn: ["staff-my-ledger"],
};
const home: MobileNavItem = { label: "Home", icon: House, target: "dashboard", litOn: ["dashboard"] };
const khata: MobileNavItem = {
  label: "Khata",
  icon: BookUser,
  target: "customers",
  litOn: ["customers", "customer-detailed-khata"],
};
