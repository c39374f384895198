/**
 * What instalments have earned: interest and fee are spread over all that a plan repays, and come in with each payment. A
 * fine repays nothing, so it is earned whole.
 */
import { oncePerVersion } from "../../shared/lists.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { type EmiContract, type EmiInstallment, finePaidOn } from "../../utils/emi/index.ts";
import { everybody, register } from "./registerBook.ts";

export interface InstalmentEarning {
  paidAt: string;
  interest: number;
  /** With the fines. */
  fees: number;
}

interface Payment {
  paidAt: string;
  amount: number;
  fine: number;
}

/** Each payment on its own day; a contract from before there were receipts tells the last one of each instalment. */
function paymentsOf({ receipts = [], installments }: EmiContract): Payment[] {
  const known = new Set(receipts.map(({ id }) => id));
  const isOn = (receiptId: string) => (part: EmiInstallment) => part.receiptNumber === receiptId;
  const older = installments
    .filter(({ paidAmount, receiptNumber = "" }) => paidAmount > 0 && !known.has(receiptNumber))
    .map((part) => ({ paidAt: part.paymentDate ?? part.dueDate, amount: part.paidAmount, fine: finePaidOn(part) }));
  return [
    ...older,
    ...receipts.map(({ id, paidAt, amount, fine = sumOf(installments.filter(isOn(id)), finePaidOn) }) => {
      return { paidAt, amount, fine: Math.min(fine, amount) };
    }),
  ];
}

const earningsOf = oncePerVersion((contract: EmiContract): readonly InstalmentEarning[] => {
  const { totalPayable, interestAmountTotal, processingFee } = contract;
  if (!(totalPayable > 0)) return [];
  let repaid = 0;
  // As the difference of two sums, so that rounding loses no paisa of a plan.
  return paymentsOf(contract).map(({ paidAt, amount, fine }) => {
    const before = repaid;
    repaid = roundPaise(repaid + amount - fine);
    const shareOf = (whole: number) =>
      roundPaise(roundPaise((repaid * whole) / totalPayable) - roundPaise((before * whole) / totalPayable));
    return { paidAt, interest: shareOf(interestAmountTotal), fees: roundPaise(shareOf(processingFee) + fine) };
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
