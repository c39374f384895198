/** Expenses looked at from every side, and the profit and loss statement with its proof. */
export * from "./expenseAnalytics.ts";
export * from "./profitAndLoss.ts";
