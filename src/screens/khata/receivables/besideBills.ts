import { formatInr, roundPaise } from "../../../shared/money.ts";

/** What the khata knows beyond the open bills: an old balance, money paid ahead, an amount that was let off. */
export function besideBills(net: number, onBills: number): string | undefined {
  const rest = roundPaise(net - onBills);
  if (rest === 0) return undefined;
  return `${formatInr(Math.abs(rest))} bina bill ke ${rest > 0 ? "baaki" : "jama ya maaf"}`;
}
