import { toLocalDateKey } from "../../shared/days.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { paperNumber } from "../../utils/parties/khata.ts";
import { khataLines } from "../account/khata.ts";
import { findPerson } from "../account/people.ts";
import { supplierLines } from "../account/supplierKhata.ts";
import { findSupplier } from "../account/suppliers.ts";
import { moneyMovements, papersOf, periodOf, type ReportFilter } from "./records.ts";
import { assertReportPermission } from "./rights.ts";

interface Account {
  accountName: string;
  accountCode: string;
  /** A supplier's account grows by credits, every other one by debits. */
  growsBy: "debit" | "credit";
  entries: readonly Omit<LedgerReportEntry, "runningBalance">[];
}

export interface LedgerReportEntry {
  id: string;
  date: string;
  accountType: string | undefined;
  accountId: string;
  accountName: string;
  voucherType: string;
  voucherNumber: string;
  description: string;
  /** The bill, purchase or voucher behind it, in the shop's own words; only on money. */
  paper?: { name: string; number: string } | undefined;
  debit: number;
  credit: number;
  runningBalance: number;
}

export type LedgerReport = ReturnType<typeof buildLedgerReport>;

/** One account line by line, from what it held before the period to what it holds after it. */
export function buildLedgerReport(filter: ReportFilter, role = "CLIENT_ADMIN") {
  assertReportPermission(role, "ledger.report.view");
  const { accountType, accountId } = filter;
  const period = periodOf(filter);
  const { accountName, accountCode, growsBy, entries } = accountOf(filter);
  const change = ({ debit, credit }: { debit: number; credit: number }) =>
    growsBy === "debit" ? debit - credit : credit - debit;
  const before = entries.filter(({ date }) => date < period.startDate);
  const openingBalance = sumOf(before, change);
  let balance = openingBalance;
  const listed = entries
    .filter(({ date }) => period.startDate <= date && date <= period.endDate)
    .map((entry): LedgerReportEntry => {
      balance = roundPaise(balance + change(entry));
      return { ...entry, runningBalance: balance };
    });
  const totalDebit = sumOf(listed, ({ debit }) => debit);
  const totalCredit = sumOf(listed, ({ credit }) => credit);
  return {
    accountType,
    accountId: accountId || "DEFAULT",
    accountName,
    accountCode,
    period,
    openingBalance,
    totalDebit,
    totalCredit,
    closingBalance: roundPaise(openingBalance + change({ debit: totalDebit, credit: totalCredit })),
    entries: listed,
  };
}

function accountOf({ businessId, accountType, accountId }: ReportFilter): Account {
  if (accountType === "CUSTOMER" && accountId) {
    const customer = findPerson(businessId, accountId);
    const accountName = customer?.name ?? "Customer";
    return {
      accountName,
      accountCode: customer?.customerCode || "CUS",
      growsBy: "debit",
      entries: khataLines(businessId, accountId).map(partyLine(accountType, accountId, accountName)),
    };
  }
  if (accountType === "SUPPLIER" && accountId) {
    const supplier = findSupplier(businessId, accountId);
    const accountName = supplier?.name ?? "Supplier";
    return {
      accountName,
      accountCode: supplier?.supplierCode || "SUP",
      growsBy: "credit",
      entries: supplierLines(businessId, accountId).map(partyLine(accountType, accountId, accountName)),
    };
  }
  const accountName =
    accountType === "CASH" ? "Cash in Hand" : accountType === "BANK" ? "Bank Account" : "General Ledger";
  const paperOf = papersOf(businessId);
  const isOwn = (account: string) =>
    accountType === "CASH" ? account === "CASH" : accountType !== "BANK" || account !== "CASH";
  return {
    accountName,
    accountCode: "GEN-01",
    growsBy: "debit",
    entries: moneyMovements(businessId)
      .filter((movement) => isOwn(movement.accountType))
      .map((movement) => ({
        id: movement.id,
        date: toLocalDateKey(movement.createdAt),
        accountType,
        accountName,
        accountId: movement.accountType || "GEN_ACC",
        voucherType: movement.direction === "IN" ? "RECEIPT" : "PAYMENT",
        voucherNumber: movement.reference || "N/A",
        description: movement.description,
        paper: paperOf(movement),
        debit: movement.direction === "IN" ? Number(movement.amount) || 0 : 0,
        credit: movement.direction === "IN" ? 0 : Number(movement.amount) || 0,
      })),
  };
}

interface PartyEntry {
  id: string;
  entryDate: string;
  createdAt: string;
  entryType: string;
  referenceId: string;
  description: string;
  debit: number;
  credit: number;
}

const partyLine = (accountType: string, accountId: string, accountName: string) => (entry: PartyEntry) => ({
  id: entry.id,
  date: toLocalDateKey(entry.entryDate || entry.createdAt),
  accountType,
  accountId,
  accountName,
  voucherType: entry.entryType,
  voucherNumber: paperNumber(entry.referenceId) || "N/A",
  description: entry.description,
  debit: Number(entry.debit) || 0,
  credit: Number(entry.credit) || 0,
});
