/** Whose changes of the books count: the owner's modules decide, on the device that sends and at the server alike. */
import type { StaffModuleKey } from "../../../shared/staffModules.ts";
import { dayMarks } from "./meta.ts";

const khataModules: readonly StaffModuleKey[] = ["POS_BILLING", "CUSTOMERS_KHATA", "PAYMENTS_EXPENSES"];
/** Whose screens book what goes into the drawer and out of it. */
export const cashModules: readonly StaffModuleKey[] = [
  "DASHBOARD",
  "POS_BILLING",
  "CUSTOMERS_KHATA",
  "PAYMENTS_EXPENSES",
  "RAW_MATERIALS",
  "REPORTS_CLOSING",
];

/** What is not named here belongs to everybody who has the floor or the kitchen. */
const writers: Readonly<Record<string, readonly StaffModuleKey[]>> = {
  bills: ["POS_BILLING"],
  khataCustomers: khataModules,
  khataEntries: khataModules,
  kitchenExpenses: cashModules,
  gallaMoneyInEntries: cashModules,
  gallaClearances: cashModules,
  eventOrders: cashModules,
  lateChanges: cashModules,
  otherMoney: cashModules,
  rawMaterialState: cashModules,
  staffPayrollState: cashModules,
  categories: ["MENU_CATEGORIES", "INVENTORY_STOCK"],
};

/** The lists and mirrored books that not everybody may write. */
export const guardedLists = Object.keys(writers).filter((list) => list !== "categories");

/** For a member of the staff, and a key such as "bills/b1" or "rawMaterialState.payments/p1". */
export function mayWrite(key: string, modules: readonly StaffModuleKey[]): boolean {
  const [group = "", field = ""] = key.split("/", 2);
  const has = (wanted: readonly StaffModuleKey[]) => wanted.some((module) => modules.includes(module));
  const isDayMark = dayMarks.some((mark) => mark === field);
  if (group === "restaurantMeta") return field === "changedAt" || (isDayMark && has(cashModules));
  const wanted = writers[group.split(".")[0]!];
  return !wanted || has(wanted);
}
