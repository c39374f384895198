/**
 * The restaurant's khata adds up from its entries: an account's totals and histories are worked out from them, never
 * moved by hand, so that tills which book at the same time, voids, edits and restores in any order end at the
 * balance that the surviving records give.
 */
import type { PayMode } from "../../../shared/bill.ts";
import { listOf } from "../../../shared/lists.ts";
import { roundRupee, sumOf } from "../../../shared/money.ts";
import type {
  DirectUdhaarEntry,
  KhataBillEntry,
  KhataRecoveryEntry,
  RestaurantBill,
  RestaurantKhataCustomer,
  TableOrderItem,
} from "../types.ts";
import type { KhataEntry } from "./types.ts";

export const isBillCountedInTotals = (bill: Pick<RestaurantBill, "approvalStatus" | "deletedAt">): boolean =>
  (bill.approvalStatus ?? "APPROVED") === "APPROVED" && !bill.deletedAt;

const parts = { CASH: "cashPaid", UPI: "upiPaid", CARD: "cardPaid", UDHAAR: "udhaarAmount" } as const;
/** The fields that say how a bill was paid. */
export type BillPart = (typeof parts)[Exclude<PayMode, "SPLIT">];
type BillParts = Pick<RestaurantBill, "paymentMode" | "grossTotal" | BillPart>;

/** How much of a bill was paid in one way. What an older bill's parts leave open was paid in the bill's mode. */
export function partOfBill(bill: BillParts, mode: keyof typeof parts): number {
  const known = bill[parts[mode]];
  if (known != null) return Number(known) || 0;
  if (bill.paymentMode !== mode) return 0;
  return Math.max(0, bill.grossTotal - sumOf(Object.values(parts), (part) => Number(bill[part]) || 0));
}

export const creditOfBill = (bill: BillParts): number => Math.max(0, partOfBill(bill, "UDHAAR"));

export const paidAtBill = (bill: Pick<RestaurantBill, "cashPaid" | "upiPaid" | "cardPaid">): number =>
  (bill.cashPaid ?? 0) + (bill.upiPaid ?? 0) + (bill.cardPaid ?? 0);

export const itemsSummaryOf = (bill: Pick<RestaurantBill, "items">): string =>
  listOf<TableOrderItem>(bill.items)
    .map((line) => `${line.name} (${line.portion}) x${line.qty}`)
    .join(", ");

export const billEntryId = (billId: string): string => `kb_${billId}`;
export const isBillEntry = (entryId: string): boolean => entryId.startsWith("kb_");
export const billOfEntry = (entryId: string): string => entryId.slice("kb_".length);

/**
 * The entry that a bill stands for now, given the one it had. A voided or deleted bill no longer owes anything, but
 * what the diner paid at it stays paid; a bill edited to full payment leaves the account.
 */
export function entryOfBill(bill: RestaurantBill | undefined, had: KhataEntry | undefined): KhataEntry | undefined {
  const isCounted = !!bill && isBillCountedInTotals(bill);
  // The diner paid once, at the other till's bill.
  if (!isCounted) return had && { ...had, billed: 0, due: 0, ...(bill?.sharesOrderWith && { paid: 0 }) };

  const credit = creditOfBill(bill);
  if (!bill.khataCustomerId || credit <= 0) return had && { ...had, billed: 0, paid: 0, due: 0, shown: undefined };

  const customerPhone = bill.khataCustomerPhone || bill.customerPhone;
  const shown: KhataBillEntry = {
    billNumber: bill.billNumber,
    dateIso: bill.createdAt,
    itemsSummary: itemsSummaryOf(bill),
    grandTotal: bill.grossTotal,
    paidAmount: paidAtBill(bill),
    udhaarAmount: credit,
    ...(customerPhone ? { customerPhone } : {}),
  };
  return {
    id: billEntryId(bill.id),
    accountId: bill.khataCustomerId,
    kind: "BILL",
    dateIso: bill.createdAt,
    billed: bill.grossTotal,
    paid: paidAtBill(bill),
    due: credit,
    shown: { ...shown },
    ...(bill.countsFrom && { countsFrom: bill.countsFrom }),
  };
}

/** An account as its entries leave it. */
export function withKhataFigures(
  account: RestaurantKhataCustomer,
  entries: readonly KhataEntry[],
): RestaurantKhataCustomer {
  const { billed, paid, due } = sumsOf(entries);
  const { advance: _, ...rest } = account;
  return {
    ...rest,
    totalBilled: Math.max(0, roundRupee(billed)),
    totalPaid: Math.max(0, roundRupee(paid)),
    totalUdhaar: Math.max(0, roundRupee(due)),
    ...(due < 0 ? { advance: roundRupee(-due) } : {}),
    billHistory: historyOf(entries, "BILL", 50),
    directUdhaarEntries: historyOf(entries, "DIRECT", 50),
    recoveryHistory: historyOf(entries, "RECOVERY", 100),
  };
}

function sumsOf(entries: readonly KhataEntry[]): Pick<KhataEntry, "billed" | "paid" | "due"> {
  const sums = { billed: 0, paid: 0, due: 0 };
  for (const entry of entries) {
    sums.billed += entry.billed;
    sums.paid += entry.paid;
    sums.due += entry.due;
  }
  return sums;
}

/** The newest entries of a kind, as the account shows them. */
function historyOf<Shown>(entries: readonly KhataEntry[], kind: KhataEntry["kind"], most: number): Shown[] {
  return entries
    .filter((entry) => entry.kind === kind && entry.shown)
    .sort((a, b) => (a.dateIso === b.dateIso ? (a.id < b.id ? 1 : -1) : a.dateIso < b.dateIso ? 1 : -1))
    .slice(0, most)
    .map((entry) => entry.shown as Shown);
}

/**
 * The entries of an account that came without them: its histories, and one that carries what these don't explain
 * (older movements, a due typed by hand). Every copy makes the same ones.
 */
export function entriesOfAccount(
  account: RestaurantKhataCustomer,
  billOf: (entry: KhataBillEntry) => RestaurantBill | undefined,
): KhataEntry[] {
  const bills = listOf<KhataBillEntry>(account.billHistory).map((entry): KhataEntry => {
    const bill = billOf(entry);
    const counts = !bill || isBillCountedInTotals(bill);
    return {
      id: bill ? billEntryId(bill.id) : `kb_${entry.billNumber}@${entry.dateIso}`,
      accountId: account.id,
      kind: "BILL",
      dateIso: entry.dateIso,
      billed: counts ? Number(entry.grandTotal) || 0 : 0,
      paid: Number(entry.paidAmount) || 0,
      due: counts ? Number(entry.udhaarAmount) || 0 : 0,
      shown: { ...entry },
    };
  });
  const recoveries = listOf<KhataRecoveryEntry>(account.recoveryHistory).map((entry) =>
    recoveryEntry(account.id, entry),
  );
  const direct = listOf<DirectUdhaarEntry>(account.directUdhaarEntries).map((entry) => directEntry(account.id, entry));
  const carried = carriedEntry(account, [...bills, ...recoveries, ...direct]);
  return [...bills, ...recoveries, ...direct, ...(carried ? [carried] : [])];
}

/** What the account's totals say beyond these entries. */
export function carriedEntry(
  account: RestaurantKhataCustomer,
  explained: readonly KhataEntry[],
  id = `kc_${account.id}`,
): KhataEntry | undefined {
  const known = sumsOf(explained);
  const billed = (Number(account.totalBilled) || 0) - known.billed;
  const paid = (Number(account.totalPaid) || 0) - known.paid;
  const due = (Number(account.totalUdhaar) || 0) - (account.advance ?? 0) - known.due;
  if (!billed && !paid && !due) return undefined;
  return { id, accountId: account.id, kind: "CARRIED", dateIso: account.createdAt ?? "", billed, paid, due };
}

export const recoveryEntry = (accountId: string, shown: KhataRecoveryEntry): KhataEntry => ({
  id: shown.id,
  accountId,
  kind: "RECOVERY",
  dateIso: shown.dateIso,
  billed: 0,
  paid: Number(shown.amount) || 0,
  due: -(Number(shown.amount) || 0),
  shown: { ...shown },
});

export const directEntry = (accountId: string, shown: DirectUdhaarEntry): KhataEntry => ({
  id: shown.id,
  accountId,
  kind: "DIRECT",
  dateIso: shown.dateIso,
  billed: Number(shown.amount) || 0,
  paid: 0,
  due: Number(shown.amount) || 0,
  shown: { ...shown },
});
