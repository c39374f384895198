import type { AreaViews } from "../../ui/page/view.ts";

export const khataViews: AreaViews = {
  customers: { load: () => import("./CustomersView.tsx") },
  "customer-detailed-khata": { load: async () => ({ default: (await import("./CustomersView.tsx")).DetailedKhata }) },
  suppliers: { load: () => import("./SuppliersView.tsx") },
  receivables: { load: async () => ({ default: (await import("./duesViews.tsx")).Receivables }) },
  "receivables-analytics": { load: async () => ({ default: (await import("./duesViews.tsx")).ReceivablesAnalytics }) },
  "phase10a-tester": { load: async () => ({ default: (await import("./suiteViews.tsx")).Phase10aView }) },
  "phase10b-tester": { load: async () => ({ default: (await import("./suiteViews.tsx")).Phase10bView }) },
};
