import { groupIndian } from "../../shared/money.ts";

/** Single amounts on a purchase document stand ungrouped ("₹1250.50"), its grand total does not. */
export const plain = (amount: number): string => `₹${amount.toFixed(2)}`;
export const grouped = (amount: number): string => `₹${groupIndian(amount, "paise")}`;

/** "26 Dec 2026" */
