import type { AreaViews } from "../../ui/page/view.ts";

const cashierDashboard = () => import("./cashier/CashierDashboard.tsx");

export const floorViews: AreaViews = {
  "restaurant-tables": { load: () => import("./tables/TableManagement.tsx") },
  "waiter-app": { load: () => import("./waiter/WaiterApp.tsx"), drawsPageBar: true },
  "cashier-dashboard": { load: cashierDashboard },
  "staff-my-ledger": { load: () => import("./ledger/StaffMyLedger.tsx") },
  // A restaurant's cashier notes expenses where the day's takings stand.
  "finance-expenses": {
    load: cashierDashboard,
    when: ({ industry, staffRoleKind }) => industry === "RESTAURANT_CAFE_KESTRAVA" && staffRoleKind === "CASHIER",
  },
};
