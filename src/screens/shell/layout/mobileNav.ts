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

export interface MobileNavItem {
  label: string;
  icon: LucideIcon;
  target: string;
  litOn: readonly string[];
}

const most = 4;

export function staffNav(allowed: readonly StaffModuleKey[]): MobileNavItem[] {
  const may = (key: StaffModuleKey) => allowed.includes(key);
  const items: MobileNavItem[] = [];
  if (may("TABLES")) {
    items.push({ label: "Tables", icon: Grid2x2, target: "waiter-app", litOn: ["waiter-app", "restaurant-tables"] });
  }
  if (may("POS_BILLING")) {
    items.push({ label: "Fast POS", icon: Zap, target: "sales-pos", litOn: ["sales-pos", "sales-invoices"] });
  }
  if (may("MENU_CATEGORIES")) {
    items.push({
      label: "Menu",
      icon: UtensilsCrossed,
      target: "restaurant-menu",
      litOn: ["restaurant-menu", "inventory"],
    });
  }
  if (may("CUSTOMERS_KHATA") && items.length < most) items.push(khata);
  if (may("DASHBOARD") && items.length < most) items.unshift({ ...home, litOn: ["dashboard", "cashier-dashboard"] });
  if (items.length < most) {
    items.push({ label: "Haziri", icon: CalendarCheck, target: "staff-my-ledger", litOn: ["staff-my-ledger"] });
  }
  return items.slice(0, most);
}

export function ownerNav(isRestaurant: boolean): MobileNavItem[] {
  const litOn = ["inventory", "products", "restaurant-menu"];
  return [
    home,
    { label: "Fast POS", icon: Zap, target: "sales-pos:fast-touch", litOn: ["sales-pos"] },
    khata,
    isRestaurant
      ? { label: "Menu", icon: UtensilsCrossed, target: "restaurant-menu", litOn }
      : { label: "Stock", icon: PackageOpen, target: "inventory", litOn },
  ];
}

const home: MobileNavItem = { label: "Home", icon: House, target: "dashboard", litOn: ["dashboard"] };
const khata: MobileNavItem = {
  label: "Khata",
  icon: BookUser,
  target: "customers",
  litOn: ["customers", "customer-detailed-khata"],
};
