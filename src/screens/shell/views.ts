import type { AreaViews } from "../../ui/page/view.ts";

const comingViews = () => import("./ComingViews.tsx");

export const shellViews: AreaViews = {
  "sales-returns": { load: async () => (await comingViews()).salesReturns },
  ledger: { load: async () => (await comingViews()).partyLedger },
  "finance-payments": { load: async () => (await comingViews()).payments },
};
