/**
 * What instalments have earned: interest and fee are spread over all that a plan repays, and come in with each payment. A
 * fine repays nothing, so it is earned whole. A plan that ends gives back what it has earned, on the day of its end.
 */
import { type DayKey, toLocalDateKey } from "../../shared/days.ts";
import { oncePerVersion, spliceBetween } from "../../shared/lists.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { type EmiContract, type EmiEnd, type EmiInstallment, finePaidOn } from "../../utils/emi/index.ts";
import { type EarnedDays, earnedBook } from "./earnedBook.ts";
import { everybody, register } from "./registerBook.ts";

export interface InstalmentEarning {
  day: DayKey;
  interest: number;
  /** With the fines. */
  fees: number;
}

type Earned = Omit<InstalmentEarning, "day"> & { paidAt: string };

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

const earningsOf = oncePerVersion((contract: EmiContract): readonly Earned[] => {
  const { totalPayable, interestAmountTotal, processingFee } = contract;
  if (!(totalPayable > 0)) return [];
  let repaid = 0;
  // As the difference of two sums, so that rounding loses no paisa of a plan.
  const earned = paymentsOf(contract).map(({ paidAt, amount, fine }) => {
    const before = repaid;
    repaid = roundPaise(repaid + amount - fine);
    const shareOf = (whole: number) =>
      roundPaise(roundPaise((repaid * whole) / totalPayable) - roundPaise((before * whole) / totalPayable));
    return { paidAt, interest: shareOf(interestAmountTotal), fees: roundPaise(shareOf(processingFee) + fine) };
  });
  return [...earned, ...(contract.ends ?? []).flatMap((end) => givenBack(earned, end))];
});

function givenBack(earned: readonly Earned[], { at, undoneAt }: EmiEnd): Earned[] {
  const until = earned.filter(({ paidAt }) => paidAt <= at);
  const interest = sumOf(until, (one) => one.interest);
  const fees = sumOf(until, (one) => one.fees);
  const back = { paidAt: at, interest: 0 - interest, fees: 0 - fees };
  return undoneAt ? [back, { paidAt: undoneAt, interest, fees }] : [back];
}

function withEarned(days: EarnedDays, contracts: readonly EmiContract[], sign: 1 | -1): EarnedDays {
  const sums = { ...days };
  for (const { paidAt, interest, fees } of contracts.flatMap(earningsOf)) {
    const day = toLocalDateKey(paidAt);
    const known = sums[day] ?? { interest: 0, fees: 0 };
    sums[day] = {
      interest: roundPaise(known.interest + sign * interest),
      fees: roundPaise(known.fees + sign * fees),
    };
  }
  return sums;
}

/** Says of which plans the kept days were made; any payment or new plan changes it, whoever wrote it. */
function markOf(contracts: readonly EmiContract[]): string {
  let paid = 0;
  let latest = "";
  for (const { totalPaid, updatedAt } of contracts) {
    paid += totalPaid;
    if (updatedAt > latest) latest = updatedAt;
  }
  return `${contracts.length} ${roundPaise(paid)} ${latest}`;
}

const followed = new Map<string, { register: readonly EmiContract[]; days: EarnedDays }>();

/**
 * Thousands of plans take seconds on a shop's PC, and the dashboard asks at each start. So the days are kept, and a
 * payment changes only its own; what does not fit the plans is worked out anew.
 */
function earnedDays(businessId: string): EarnedDays {
  const contracts = register.read(everybody);
  const known = followed.get(businessId);
  if (known?.register === contracts) return known.days;
  const own = (list: readonly EmiContract[]) => list.filter(({ tenantId }) => tenantId === businessId);
  let days: EarnedDays;
  if (known) {
    const { removed, added } = spliceBetween(known.register, contracts);
    days = withEarned(withEarned(known.days, own(removed), -1), own(added), 1);
  } else {
    const plans = own(contracts);
    const kept = plans.length > 0 ? earnedBook.read(businessId)[markOf(plans)] : undefined;
    days = kept ?? withEarned({}, plans, 1);
  }
  followed.set(businessId, { register: contracts, days });
  if (contracts.length > 0) keepSoon(businessId);
  return days;
}

const waiting = new Set<string>();

function keepSoon(businessId: string): void {
  if (waiting.has(businessId)) return;
  waiting.add(businessId);
  const timer = setTimeout(() => {
    waiting.delete(businessId);
    const days = earnedDays(businessId);
    const mark = markOf(register.read(everybody).filter(({ tenantId }) => tenantId === businessId));
    if (!earnedBook.read(businessId)[mark]) earnedBook.advance(businessId, { [mark]: days });
  }, 1000);
  (timer as { unref?(): void }).unref?.();
}

const asList = oncePerVersion((days: EarnedDays): readonly InstalmentEarning[] =>
  Object.entries(days).map(([day, { interest, fees }]) => ({ day, interest, fees })),
);

/** One entry for each day on which anything was paid. */
export const instalmentEarnings = (businessId: string): readonly InstalmentEarning[] => asList(earnedDays(businessId));
