/** The books of a business looked at as a whole: trends, profit, dues, cash, stock, tax, and what follows from them. */
export * from "./cashAndTax.ts";
export * from "./comparison.ts";
export * from "./dashboard.ts";
export * from "./forecasts.ts";
export * from "./industryCards.ts";
export * from "./judgement.ts";
export * from "./profitability.ts";
export * from "./standing.ts";
export * from "./trends.ts";
