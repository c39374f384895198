/** The shortcuts from a staff member's own page to the work that the owner has allowed. */
import type { StaffModuleKey } from "../../../shared/staffModules.ts";
import { canAccessView, type OpenedWith, type ViewId } from "../../../shared/views.ts";

export interface DutyModule {
  view: ViewId;
  openWith?: OpenedWith<ViewId>;
  label: string;
  subtitle: string;
  /** What no other shop has. */
  isForRestaurant?: true;
}

export const STAFF_DUTY_MODULES: readonly DutyModule[] = [
  { view: "sales-pos", label: "Touch POS & Billing", subtitle: "Create customer bills & receipts" },
  {
    view: "restaurant-tables",
    label: "Tables & Order Taking",
    subtitle: "Tap table, browse menu & send KOT",
    isForRestaurant: true,
  },
  {
    view: "restaurant-menu",
    openWith: { tab: "READY_MENU" },
    label: "Menu & Categories",
    subtitle: "Browse dishes, pricing & availability",
    isForRestaurant: true,
  },
  {
    view: "restaurant-kot",
    label: "Live Kitchen KDS",
    subtitle: "Active KOT queue & order bump",
    isForRestaurant: true,
  },
  { view: "dashboard", label: "Live Shop Overview", subtitle: "Orders, queue & daily activity" },
  { view: "customers", label: "Customers & Udhaar", subtitle: "Customer records & khata entry" },
  { view: "inventory", label: "Inventory & Stock", subtitle: "Check stock & item availability" },
  { view: "finance-expenses", label: "Payments & Expenses", subtitle: "Record daily expenses" },
];

/** A waiter takes orders in an app of his own. */
export const dutiesOf = (
  allowed: readonly StaffModuleKey[],
  staffRoleKind: string,
  isRestaurant: boolean,
): DutyModule[] =>
  STAFF_DUTY_MODULES.filter(
    ({ view, isForRestaurant }) => (isRestaurant || !isForRestaurant) && canAccessView(view, allowed, false),
  ).map((duty) =>
    duty.view === "restaurant-tables" && staffRoleKind === "WAITER" ? { ...duty, view: "waiter-app" } : duty,
  );
