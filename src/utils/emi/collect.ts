/**
 * Money that a customer brings for his plan. An instalment keeps its amount and its fine; what is more goes to the next
 * ones that are open, under the same receipt. Nothing is taken that belongs to no instalment.
 */
import { formatInr, roundPaise, sumOf } from "../../shared/money.ts";
import { type Refusal, refused } from "../../shared/refused.ts";
import type { KhataWay } from "../../shared/waysToPay.ts";
import { balanceOf, finePaidOn, isEnded, isOpen, refreshed, withoutLock } from "./contracts.ts";
import type { EmiContract, EmiInstallment, EmiReceipt } from "./types.ts";

export interface EmiPayment {
  installmentId: string;
  paidAmount: number;
  paymentMethod: KhataWay;
  applyLateFine?: boolean | undefined;
  waiveFine?: boolean | undefined;
  notes?: string | undefined;
  receiptNumber: string;
}

export interface EmiCollected {
  success: true;
  contract: EmiContract;
  /** The one that was paid, or the first that money went to. */
  installment: EmiInstallment;
  receiptNumber: string;
  /** Whether this very payment ended the device's lock. */
  isUnlocked: boolean;
  /** The receipt was known: nothing was booked a second time. */
  isRepeated?: true;
}

/** A coin that nobody has: rounded instalments and typed amounts may differ by it, and nobody is reminded of it. */
const paisa = 0.01;

export const emiMessages = {
  settled: "EMI contract is already settled.",
  noInstallment: (id: string) => `Installment not found with ID ${id}`,
  noContract: (id: string) => `EMI Contract with ID ${id} not found.`,
};

/**
 * What an instalment still asks for, with the fine that is charged on it. Money that was taken as a fine stays one, also
 * when the next payment is let off.
 */
export const openOn = (part: EmiInstallment, fine = part.calculatedLateFine): number =>
  isOpen(part) ? Math.max(0, roundPaise(part.baseEmiAmount + Math.max(fine, finePaidOn(part)) - part.paidAmount)) : 0;

/** What of its fine nobody has paid yet; letting it off takes away just that. */
export const fineOpenOn = (part: EmiInstallment): number => roundPaise(openOn(part) - openOn(part, 0));

/** All that the plan asks for: what was agreed, to the paisa, though its instalments are rounded, and the charged fines. */
export function openOnPlan({ installments, remainingBalance }: EmiContract, chargesFine: boolean): number {
  return roundPaise(remainingBalance + (chargesFine ? sumOf(installments, fineOpenOn) : 0));
}

export function collectOn(found: EmiContract, payment: EmiPayment, now: number): EmiCollected | Refusal {
  const { installmentId, receiptNumber, paymentMethod: method } = payment;
  const chosen = found.installments.findIndex(({ id }) => id === installmentId);
  if (chosen < 0) return refused("UNKNOWN", emiMessages.noInstallment(installmentId));
  const amount = roundPaise(payment.paidAmount);
  const known = found.receipts?.find(({ id }) => id === receiptNumber);
  if (known) return repeated(found, known, amount, now);
  if (isEnded(found)) return refused("SETTLED", emiMessages.settled);
  if (!(amount > 0)) return refused("AMOUNT", "Kripya valid payment amount daalein.");

  const contract = refreshed(found, now);
  const { installments: parts, totalPayable } = contract;
  // The chosen one first; whatever is left then goes to the oldest.
  const open = [parts[chosen]!, ...parts.toSpliced(chosen, 1)].filter(isOpen);
  if (open.length === 0) return refused("SETTLED", emiMessages.settled);
  const chargesFine = payment.applyLateFine === true && !payment.waiveFine;
  const fineOn = (part: EmiInstallment) => (chargesFine ? part.calculatedLateFine : 0);
  const lostInRounding = Math.max(0, totalPayable - sumOf(parts, ({ baseEmiAmount }) => baseEmiAmount));
  const owed = roundPaise(sumOf(open, (part) => openOn(part, fineOn(part))) + lostInRounding);
  if (amount > owed) return refused("TOO_MUCH", `Is plan par ab sirf ${formatInr(owed)} baaki hai.`);

  const paidAt = new Date(now).toISOString();
  const paid = spread(open, amount, fineOn, { ...payment, paidAt });
  const after = parts.map((part) => paid.get(part.id) ?? part);
  const isRepaid = balanceOf(contract, after) <= paisa;
  const installments = isRepaid ? after.map(settled) : after;
  const fine = roundPaise(sumOf(after, finePaidOn) - sumOf(parts, finePaidOn));
  const receipt: EmiReceipt = { id: receiptNumber, installmentId, amount, fine, method, paidAt };
  const late = installments.find((part) => isOpen(part) && part.daysOverdue > contract.graceDays);
  const isUnlocked = contract.deviceRestrictionState === "LOCKED" && !late;
  const { lockPayload } = contract;
  const next = installments.find(isOpen);
  return {
    success: true,
    contract: {
      ...(isUnlocked ? withoutLock(contract) : contract),
      // A phone that stays locked asks for what is late now.
      ...(lockPayload && late && { lockPayload: { ...lockPayload, balanceDue: openOn(late) } }),
      installments,
      totalPaid: sumOf(installments, ({ paidAmount }) => paidAmount),
      remainingBalance: balanceOf(contract, installments),
      nextDueDate: next?.dueDate ?? contract.nextDueDate,
      status: next ? "ACTIVE" : "CLOSED",
      deviceRestrictionState: isUnlocked || !next ? "ACTIVE" : contract.deviceRestrictionState,
      updatedAt: paidAt,
      receipts: [...(contract.receipts ?? []), receipt],
    },
    installment: installments.find(({ id }) => id === (paid.has(installmentId) ? installmentId : open[0]!.id))!,
    receiptNumber,
    isUnlocked,
  };
}

function spread(
  open: readonly EmiInstallment[],
  amount: number,
  fineOn: (part: EmiInstallment) => number,
  { paidAt, paymentMethod, receiptNumber, notes }: EmiPayment & { paidAt: string },
): ReadonlyMap<string, EmiInstallment> {
  const paid = new Map<string, EmiInstallment>();
  let left = amount;
  for (const part of open) {
    if (left <= 0) break;
    const finePaidBefore = finePaidOn(part);
    const lateFineApplied = Math.max(fineOn(part), finePaidBefore);
    // What rounding has taken from the instalments stays with the last one.
    const share = part === open.at(-1) ? left : Math.min(left, openOn(part, lateFineApplied));
    left = roundPaise(left - share);
    // A fine is paid first, but only out of this payment: what came before has repaid the instalment.
    const finePaid = roundPaise(finePaidBefore + Math.min(share, lateFineApplied - finePaidBefore));
    const paidAmount = roundPaise(part.paidAmount + share);
    const missing = roundPaise(part.baseEmiAmount + lateFineApplied - paidAmount);
    paid.set(part.id, {
      ...part,
      lateFineApplied,
      paidAmount,
      finePaid,
      status: missing <= paisa ? "PAID" : "PARTIAL",
      paymentDate: paidAt,
      paymentMethod,
      receiptNumber,
      ...(notes?.trim() && { notes: notes.trim() }),
      updatedAt: paidAt,
    });
  }
  return paid;
}

const settled = (part: EmiInstallment): EmiInstallment => (isOpen(part) ? { ...part, status: "PAID" } : part);

/** An answer was lost on its way, or somebody pressed twice: the same payment is told of again. */
function repeated(contract: EmiContract, known: EmiReceipt, amount: number, now: number): EmiCollected | Refusal {
  if (known.amount !== amount) {
    const taken = formatInr(known.amount);
    return refused("RECEIPT_USED", `Receipt ${known.id} par ${taken} pehle se jama hai. Naya collection kholein.`);
  }
  return {
    success: true,
    contract: refreshed(contract, now),
    installment: contract.installments.find(({ id }) => id === known.installmentId)!,
    receiptNumber: known.id,
    isUnlocked: false,
    isRepeated: true,
  };
}
