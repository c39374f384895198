import { agingOf, type Receivable } from "../receivables/index.ts";

/** Dues by how late they are, under the names that reports give them. */
export function agingColumns(receivables: readonly Receivable[]) {
  const sums = agingOf(receivables);
  return {
    currentAmount: sums.current,
    bucket1_30: sums.days1_30,
    bucket31_60: sums.days31_60,
    bucket61_90: sums.days61_90,
    bucket91_180: sums.days91_180,
    bucket180_plus: sums.days180Plus,
  };
}
