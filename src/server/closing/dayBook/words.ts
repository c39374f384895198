/** How the day-book writes money, days and times. */
import { groupIndian, roundRupee } from "../../../shared/money.ts";

/** "Rs. 1,250", "-Rs. 1,250" */
export function fmtRs(amount: number): string {
  const whole = roundRupee(amount);
  return `${whole < 0 ? "-" : ""}Rs. ${groupIndian(Math.abs(whole), "whole")}`;
}

/** "01-03-2026"; what is no day stays as it is. */
export function fmtDateDisplay(day: string): string {
  const parts = day.slice(0, 10).split("-");
  return parts.length === 3 ? parts.reverse().join("-") : day;
}
