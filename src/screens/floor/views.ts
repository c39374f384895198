import type { AreaViews } from "../../ui/page/view.ts";

export const floorViews: AreaViews = {
  "restaurant-tables": { load: () => import("./tables/TableManagement.tsx") },
  "waiter-app": { load: () => import("./waiter/WaiterApp.tsx"), drawsPageBar: true },
  "cashier-dashboard": { load: () => import("./cashier/CashierDashboard.tsx") },
  "staff-my-ledger": { load: () => import("./ledger/StaffMyLedger.tsx") },
  // A restaurant's cashier notes expenses where the day's takings stand.
  "finance-expenses": {
    load: async () => ({ default: (await import("./cashier/CashierDashboard.tsx")).CashierKharcha }),
    when: ({ industry, staffRoleKind }) => industry === "RESTAURANT_CAFE_KESTRAVA" && staffRoleKind === "CASHIER",
  },
};
