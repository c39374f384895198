/**
 * Fields that add up what happened. Two windows may change one at the same moment: a payment in each lowers the due twice.
 * Of every other number only the later change stays.
 */
const runningTotals = [
  "openingCash",
  "totalUdhaar",
  "totalUdhaarGiven",
  "totalPaid",
  "totalBilled",
  "totalPurchased",
  "remainingBalance",
  "advance",
  "availableQty",
  "shelved",
  "stockQty",
  "currentStock",
  "totalStockIn",
  "totalStockOut",
  "sold",
  "mirrored",
] as const;
const names: ReadonlySet<string> = new Set(runningTotals);

/** Goes by the field's name, wherever it stands. Of a map with such a name, all it holds is added up. */
export const isRunningTotal = (name: string): boolean => names.has(name);

/** How a stored field says that it is one: `totalPaid: RunningTotal<"totalPaid">`. The name must be in the list above. */
export type RunningTotal<Name extends (typeof runningTotals)[number]> = Record<Name, number>[Name];
