/** Who is late, and what the plans of a shop come to. All of it takes contracts as they stand now. */
import { addMonths } from "../../shared/days.ts";
import { roundPaise } from "../../shared/money.ts";
import { fineOpenOn, openOn } from "./collect.ts";
import { isEnded, isOpen } from "./contracts.ts";
import type { DeviceState, DeviceType, EmiContract, KioskLockPayload } from "./types.ts";

export interface EmiOverdueEntry {
  contractId: string;
  customerName: string;
  customerPhone: string;
  assetName: string;
  imeiNumber: string;
  deviceType: DeviceType;
  deviceRestrictionState: DeviceState;
  lockPayload?: KioskLockPayload | undefined;
  installmentId: string;
  installmentNumber: number;
  dueDate: string;
  baseEmiAmount: number;
  daysOverdue: number;
  calculatedLateFine: number;
  /** What of that fine nobody has paid yet. */
  openFine: number;
  totalDueWithFine: number;
}

/** Whoever is late for longest stands first. */
export const overdueOf = (contracts: readonly EmiContract[]): EmiOverdueEntry[] =>
  contracts
    .flatMap((contract) =>
      contract.installments
        .filter(({ status }) => status === "OVERDUE" && contract.status === "ACTIVE")
        .map((part): EmiOverdueEntry => {
          const { lockPayload } = contract;
          return {
            contractId: contract.id,
            customerName: contract.customerName,
            customerPhone: contract.customerPhone,
            assetName: contract.assetName,
            imeiNumber: contract.imeiNumber || "N/A",
            deviceType: contract.deviceType || "MOBILE",
            deviceRestrictionState: contract.deviceRestrictionState || "OVERDUE",
            ...(lockPayload && { lockPayload }),
            installmentId: part.id,
            installmentNumber: part.installmentNumber,
            dueDate: part.dueDate,
            baseEmiAmount: part.baseEmiAmount,
            daysOverdue: part.daysOverdue,
            calculatedLateFine: part.calculatedLateFine,
            openFine: fineOpenOn(part),
            totalDueWithFine: openOn(part),
          };
        }),
    )
    .sort((a, b) => b.daysOverdue - a.daysOverdue);

const nothing = {
  totalActiveContracts: 0,
  totalFinancedCapital: 0,
  totalInterestEarned: 0,
  totalProcessingFees: 0,
  monthlyEmiExpectedThisMonth: 0,
  monthlyEmiCollectedThisMonth: 0,
  overdueInstallmentsCount: 0,
  totalOverdueAmount: 0,
  totalLateFinesAccrued: 0,
  /** What this month's instalments have earned so far, of the interest and the fee that are spread over all of them. */
  interestEarnedThisMonth: 0,
  feesEarnedThisMonth: 0,
  /** What is still open of this month's instalments, and of those that earlier months have left. */
  openThisMonth: 0,
  overdueOfEarlierMonths: 0,
};
export type EmiMetrics = typeof nothing;

/** When a month, such as "2026-12", begins and ends; in the zone "+05:30" or, without one, on this device. */
export function spanOfMonth(month: string, zone = ""): readonly [from: string, until: string] {
  const midnight = (first: string) => new Date(`${first}T00:00:00${zone}`).toISOString();
  return [midnight(`${month}-01`), midnight(addMonths(`${month}-01`, 1))];
}

export function metricsOf(
  contracts: readonly EmiContract[],
  [from, until]: ReturnType<typeof spanOfMonth>,
): EmiMetrics {
  const sums = { ...nothing };
  for (const contract of contracts) {
    if (isEnded(contract)) continue;
    const { principalFinanced, interestAmountTotal, processingFee, totalPayable } = contract;
    if (contract.status === "ACTIVE") sums.totalActiveContracts++;
    sums.totalFinancedCapital += principalFinanced;
    sums.totalInterestEarned += interestAmountTotal;
    sums.totalProcessingFees += processingFee;
    for (const part of contract.installments) {
      const isLate = part.status === "OVERDUE";
      if (isLate) {
        sums.overdueInstallmentsCount++;
        sums.totalOverdueAmount += openOn(part, 0);
        sums.totalLateFinesAccrued += part.calculatedLateFine;
      }
      if (isLate && part.dueDate < from) sums.overdueOfEarlierMonths += openOn(part, 0);
      if (part.dueDate < from || part.dueDate >= until) continue;
      sums.monthlyEmiExpectedThisMonth += part.baseEmiAmount;
      sums.monthlyEmiCollectedThisMonth += part.paidAmount;
      if (isOpen(part)) sums.openThisMonth += openOn(part, 0);
      if (totalPayable > 0) {
        sums.interestEarnedThisMonth += (part.paidAmount * interestAmountTotal) / totalPayable;
        sums.feesEarnedThisMonth += (part.paidAmount * processingFee) / totalPayable;
      }
    }
  }
  const counts = new Set<string>(["totalActiveContracts", "overdueInstallmentsCount"]);
  const rounded = Object.entries(sums).map(([name, sum]) => [name, counts.has(name) ? sum : roundPaise(sum)]);
  return Object.fromEntries(rounded) as EmiMetrics;
}
