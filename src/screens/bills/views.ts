import type { AreaViews } from "../../ui/page/view.ts";

export const billsViews: AreaViews = {
  "sales-invoices": { load: () => import("./BillsRegister.tsx") },
  "recycle-bin": { load: async () => ({ default: (await import("./BillsRegister.tsx")).RecycleBinFirst }) },
};
