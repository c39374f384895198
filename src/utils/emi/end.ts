/** A plan whose goods came back, or that should never have been made. It can come back, too: with its bill. */
import { type Refusal, refused } from "../../shared/refused.ts";
import { isOpen, refreshed, withoutLock } from "./contracts.ts";
import type { EmiContract, EmiEnd, EmiInstallment } from "./types.ts";

/** What was not paid is asked for no more; the schedule keeps what was. */
export function endedPlan(found: EmiContract, end: Omit<EmiEnd, "at" | "paidBack">, now: number): EmiContract {
  const at = new Date(now).toISOString();
  const contract = withoutLock(refreshed(found, now));
  const { installments, totalPaid: paidBack, ends = [] } = contract;
  return {
    ...contract,
    installments: installments.map(nothingLate),
    remainingBalance: 0,
    status: "CLOSED",
    deviceRestrictionState: "ACTIVE",
    ends: [...ends, { ...end, at, paidBack }],
    updatedAt: at,
  };
}

const nothingLate = (part: EmiInstallment): EmiInstallment =>
  isOpen(part)
    ? { ...part, status: part.paidAmount > 0 ? "PARTIAL" : "PENDING", daysOverdue: 0, calculatedLateFine: 0 }
    : part;

export function resumedPlan(contract: EmiContract, now: number): EmiContract {
  const undoneAt = new Date(now).toISOString();
  const ends = contract.ends?.map((end, at, all) => (at === all.length - 1 ? { ...end, undoneAt } : end));
  return refreshed({ ...contract, ends: ends ?? [], status: "ACTIVE", updatedAt: undoneAt }, now);
}

export function whyNotEnded(contract: EmiContract): Refusal | undefined {
  if (contract.status === "CLOSED") return refused("SETTLED", "Yeh plan pehle hi band hai.");
  if (contract.totalPaid > 0) {
    return refused("PAID", "Is plan par paisa jama hai. Saman wapas aaya ho to uska bill void karein.");
  }
  return undefined;
}
