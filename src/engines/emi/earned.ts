/** What instalments have earned: interest and fee are spread over all that a plan pays, and come in with each payment. */
import { oncePerVersion } from "../../shared/lists.ts";
import { roundPaise } from "../../shared/money.ts";
import type { EmiContract } from "../../utils/emi/index.ts";
import { everybody, register } from "./registerBook.ts";

export interface InstalmentEarning {
  paidAt: string;
  interest: number;
  fees: number;
}

/** Each payment on its own day; a contract from before there were receipts tells the last one of each instalment. */
function paymentsOf({ receipts = [], installments }: EmiContract): { paidAt: string; amount: number }[] {
  const known = new Set(receipts.map(({ id }) => id));
  const older = installments
    .filter(({ paidAmount, receiptNumber = "" }) => paidAmount > 0 && !known.has(receiptNumber))
    .map(({ paymentDate, dueDate, paidAmount }) => ({ paidAt: paymentDate ?? dueDate, amount: paidAmount }));
  return [...older, ...receipts];
}

const earningsOf = oncePerVersion((contract: EmiContract): readonly InstalmentEarning[] => {
  const { totalPayable, interestAmountTotal, processingFee } = contract;
  if (!(totalPayable > 0)) return [];
  let paid = 0;
  // As the difference of two sums, so that rounding loses no paisa of a plan.
  return paymentsOf(contract).map(({ paidAt, amount }) => {
    const before = paid;
    paid = roundPaise(paid + amount);
    const shareOf = (whole: number) =>
      roundPaise(roundPaise((paid * whole) / totalPayable) - roundPaise((before * whole) / totalPayable));
    return { paidAt, interest: shareOf(interestAmountTotal), fees: shareOf(processingFee) };
  });
});

const byShop = oncePerVersion((contracts: readonly EmiContract[]) => {
  const shops = new Map<string, InstalmentEarning[]>();
  for (const contract of contracts) {
    const earned = earningsOf(contract);
    if (earned.length === 0) continue;
    const own = shops.get(contract.tenantId);
    if (own) own.push(...earned);
    else shops.set(contract.tenantId, [...earned]);
  }
  return shops;
});

const none: readonly InstalmentEarning[] = [];

export const instalmentEarnings = (businessId: string): readonly InstalmentEarning[] =>
  byShop(register.read(everybody)).get(businessId) ?? none;
