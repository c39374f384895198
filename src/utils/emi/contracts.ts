/**
 * How a contract begins, and what the clock makes of it: which instalments are late, what fine they carry, and what is
 * still owed. Nothing here is saved by being read.
 */

import { dayMs, nowMs } from "../../shared/clock.ts";
import { addMonths, type DayKey } from "../../shared/days.ts";
import { trimmed } from "../../shared/given.ts";
import { randomBase36 } from "../../shared/ids.ts";
import { unlessSame } from "../../shared/lists.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import type { DeviceType, EmiContract, EmiInstallment } from "./types.ts";

export interface EmiContractInput {
  /** Drawn beforehand where page and server write down the same contract. */
  id?: string | undefined;
  tenantId: string;
  customerId: string;
  customerName: string;
  customerPhone: string;
  invoiceId?: string | undefined;
  assetName: string;
  imeiNumber?: string | undefined;
  deviceType?: DeviceType | undefined;
  assetTotalAmount: number;
  downPayment: number;
  interestRatePercentage?: number | undefined;
  processingFee?: number | undefined;
  tenureMonths?: number | undefined;
  startDate?: string | undefined;
  /** The day of the first instalment, where that is not a month after the start. */
  firstDueDate?: string | undefined;
  dueDayOfMonth?: number | undefined;
  lateFinePerDay?: number | undefined;
  graceDays?: number | undefined;
  notes?: string | undefined;
}

const standardGraceDays = 3;
const standardFinePerDay = 50;
export const longestTenure = 120;

const newContractId = (now: number): string => `emi_cnt_${now}_${randomBase36(6)}`;

/** What one instalment comes to, for the preview as for the contract itself. */
export function emiTerms(input: {
  assetTotalAmount: number;
  downPayment: number;
  interestRatePercentage: number;
  processingFee: number;
  tenureMonths: number;
}) {
  const principalFinanced = roundPaise(Math.max(0, input.assetTotalAmount - input.downPayment));
  const interestAmountTotal = roundPaise((principalFinanced * input.interestRatePercentage * input.tenureMonths) / 100);
  const processingFee = roundPaise(input.processingFee);
  const totalPayable = roundPaise(principalFinanced + interestAmountTotal + processingFee);
  const monthlyInstallmentEmi = roundPaise(totalPayable / input.tenureMonths);
  return { principalFinanced, interestAmountTotal, processingFee, totalPayable, monthlyInstallmentEmi };
}

/** `dayOf` is the calendar: the page has its device's, the server India's. */
export function newContract(input: EmiContractInput, now: number, dayOf: (time: string) => DayKey): EmiContract {
  const { interestRatePercentage = 2, processingFee = 500, invoiceId, customerId, tenantId } = input;
  const tenureMonths = input.tenureMonths || 10;
  const terms = emiTerms({ ...input, interestRatePercentage, processingFee, tenureMonths });
  const at = new Date(now).toISOString();
  const id = input.id || newContractId(now);
  const startDate = input.startDate ? new Date(input.startDate).toISOString() : at;
  const assetName = input.assetName.trim();
  const imeiNumber = trimmed(input.imeiNumber);
  const notes = trimmed(input.notes);
  const installments = dueDates(startDate, tenureMonths, input, dayOf).map(
    (dueDate, place): EmiInstallment => ({
      id: `inst_${id.replace(/^emi_cnt_/, "")}_${place + 1}`,
      emiContractId: id,
      tenantId,
      installmentNumber: place + 1,
      dueDate,
      baseEmiAmount: terms.monthlyInstallmentEmi,
      lateFineApplied: 0,
      paidAmount: 0,
      status: "PENDING",
      daysOverdue: 0,
      calculatedLateFine: 0,
      createdAt: at,
      updatedAt: at,
    }),
  );
  return {
    id,
    tenantId,
    customerId,
    customerName: input.customerName.trim(),
    customerPhone: input.customerPhone.trim(),
    ...(invoiceId && { invoiceId }),
    assetName,
    ...(imeiNumber && { imeiNumber }),
    deviceType: input.deviceType ?? (/car|wagon|swift/i.test(assetName) ? "AUTO" : "MOBILE"),
    deviceRestrictionState: "ACTIVE",
    assetTotalAmount: roundPaise(input.assetTotalAmount),
    downPayment: roundPaise(input.downPayment),
    interestRatePercentage,
    ...terms,
    totalPaid: 0,
    remainingBalance: terms.totalPayable,
    tenureMonths,
    startDate,
    nextDueDate: installments[0]?.dueDate ?? startDate,
    status: "ACTIVE",
    lateFinePerDay: input.lateFinePerDay ?? standardFinePerDay,
    graceDays: input.graceDays ?? standardGraceDays,
    ...(notes && { notes }),
    createdAt: at,
    updatedAt: at,
    installments,
    receipts: [],
  };
}

/** One in each month, on the same day; a month that lacks that day has its last one instead. */
function dueDates(
  startDate: string,
  tenureMonths: number,
  { firstDueDate, dueDayOfMonth }: EmiContractInput,
  dayOf: (time: string) => DayKey,
): string[] {
  const from = firstDueDate ? new Date(firstDueDate).toISOString() : startDate;
  const day = dayOf(from);
  const dueDay = dueDayOfMonth || Number(day.slice(8, 10));
  return Array.from({ length: tenureMonths }, (_, place) => {
    if (firstDueDate && place === 0) return from;
    const due = addMonths(day, firstDueDate ? place : place + 1, dueDay);
    return new Date(Date.parse(from) + Date.parse(due) - Date.parse(day)).toISOString();
  });
}

/** Days count from the due date; the fine only those beyond the grace. */
export function computeInstallmentOverdue(
  dueDate: string,
  graceDays: number = standardGraceDays,
  finePerDay: number = standardFinePerDay,
  now: number = nowMs(),
): { daysOverdue: number; calculatedLateFine: number; isOverdue: boolean } {
  const days = Math.floor((now - Date.parse(dueDate)) / dayMs);
  if (days <= graceDays) return { daysOverdue: Math.max(0, days), calculatedLateFine: 0, isOverdue: false };
  return { daysOverdue: days, calculatedLateFine: roundPaise((days - graceDays) * finePerDay), isOverdue: true };
}

export const isOpen = ({ status }: EmiInstallment): boolean => status !== "PAID";

export const finePaidOn = ({ finePaid, lateFineApplied, paidAmount }: EmiInstallment): number =>
  finePaid ?? Math.min(lateFineApplied, paidAmount);

/** Given back or made by mistake: `endedPlan` says what became of it. */
export const isEnded = ({ ends }: EmiContract): boolean => !!ends?.length && !ends.at(-1)!.undoneAt;

const repaidOn = (part: EmiInstallment): number =>
  isOpen(part) ? Math.min(part.baseEmiAmount, part.paidAmount - finePaidOn(part)) : part.baseEmiAmount;

/** Instalments are rounded, so that all of them may come to some paise more or less than what was agreed. */
export function balanceOf({ totalPayable }: EmiContract, installments: readonly EmiInstallment[]): number {
  if (!installments.some(isOpen)) return 0;
  return Math.max(0, roundPaise(totalPayable - sumOf(installments, repaidOn)));
}

/** The contract as it stands at a moment; the same object when nothing has changed. */
export function refreshed(contract: EmiContract, now: number): EmiContract {
  if (isEnded(contract)) return contract;
  const today = new Date(now).toISOString();
  const parts = contract.installments.map((part) => asOf(part, contract, now, today));
  const installments = unlessSame(contract.installments, parts);
  const next = installments.find(isOpen);
  const isSettled = !next || contract.status === "CLOSED";
  const { deviceRestrictionState: state = "ACTIVE" } = contract;
  const isLate = installments.some(({ status }) => status === "OVERDUE");
  const deviceRestrictionState = isSettled ? "ACTIVE" : state === "LOCKED" ? state : isLate ? "OVERDUE" : "ACTIVE";
  const changes: Partial<EmiContract> = {
    installments,
    totalPaid: sumOf(installments, ({ paidAmount }) => paidAmount),
    remainingBalance: isSettled ? 0 : balanceOf(contract, installments),
    nextDueDate: next?.dueDate ?? contract.nextDueDate,
    status: isSettled ? "CLOSED" : "ACTIVE",
    deviceRestrictionState,
  };
  const after = changed(contract, changes);
  return after.lockPayload && deviceRestrictionState !== "LOCKED" ? withoutLock(after) : after;
}

export function withoutLock({ lockPayload: _, ...contract }: EmiContract): EmiContract {
  return contract;
}

function asOf(part: EmiInstallment, contract: EmiContract, now: number, today: string): EmiInstallment {
  if (!isOpen(part)) return part;
  // Most instalments lie ahead, which their text tells sooner than their time.
  const { daysOverdue, calculatedLateFine, isOverdue } =
    part.dueDate > today
      ? notDue
      : computeInstallmentOverdue(part.dueDate, contract.graceDays, contract.lateFinePerDay, now);
  const status = isOverdue ? "OVERDUE" : part.paidAmount > 0 ? "PARTIAL" : "PENDING";
  const isSame =
    part.status === status && part.daysOverdue === daysOverdue && part.calculatedLateFine === calculatedLateFine;
  return isSame ? part : { ...part, daysOverdue, calculatedLateFine, status };
}

const notDue = { daysOverdue: 0, calculatedLateFine: 0, isOverdue: false };

/** A record that is told nothing new stays the same object: lists of thousands are compared by it. */
function changed<T extends object>(record: T, changes: Partial<T>): T {
  const isNew = Object.entries(changes).some(([name, value]) => record[name as keyof T] !== value);
  return isNew ? { ...record, ...changes } : record;
}

/** Until when `refreshed` would answer the same: days late are whole days from each due date. */
export function freshUntil({ installments }: EmiContract, now: number): number {
  let until = Number.POSITIVE_INFINITY;
  for (const part of installments) {
    if (!isOpen(part)) continue;
    const due = Date.parse(part.dueDate);
    until = Math.min(until, due + Math.max(1, Math.floor((now - due) / dayMs) + 1) * dayMs);
    // Those behind it are late on a later day.
    if (due > now) break;
  }
  return until;
}
