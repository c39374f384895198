import type { AreaViews } from "../../ui/page/view.ts";

export const financeViews: AreaViews = {
  "finance-expenses": { load: () => import("./expenses/ExpenseManagerScreen.tsx") },
  "finance-pnl": { load: () => import("./profit/ProfitAndLossDashboard.tsx") },
};
