/**
 * In a restaurant each device files only its own bills with the counter's khata, while the dues are everybody's.
 * What the other tills and the waiters booked for the same person is read from the tables' khata.
 */
import { groupedBy, listOf } from "../../shared/lists.ts";
import type { DukanState, UdhaarAccount, UdhaarPayment } from "../../utils/dukanStoreEngine/index.ts";
import type { RestaurantKhataCustomer, RestaurantOmniState } from "../../utils/restaurantOmniEngine/index.ts";

type Khata = Pick<DukanState, "customers" | "udhaarPayments">;

type KhataEntry = NonNullable<RestaurantOmniState["khataEntries"]>[number];
type Tables = Pick<RestaurantOmniState, "khataCustomers" | "khataEntries" | "deviceSync">;

export function withDiners(khata: Khata, tables: Tables): Khata {
  const diners = new Map<string, RestaurantKhataCustomer[]>();
  for (const diner of tables.khataCustomers) {
    const accountId = tables.deviceSync?.mirrored?.[diner.id]?.counterId;
    if (accountId) diners.set(accountId, [...(diners.get(accountId) ?? []), diner]);
  }
  if (diners.size === 0) return khata;

  // What a wrong clock had dated ahead has one time, once it was put right.
  const bills = groupedBy(
    listOf<KhataEntry>(tables.khataEntries).filter(({ kind }) => kind === "BILL"),
    ({ dateIso }) => dateIso,
  );
  const known = new Set(khata.udhaarPayments.map(({ id }) => `rec_${id}`));
  const payments: UdhaarPayment[] = [];
  const customers = khata.customers.map((account) => {
    const same = diners.get(account.id) ?? [];
    for (const { id, dateIso, amount, mode, remainingAfter, note = "" } of same.flatMap(
      (diner) => diner.recoveryHistory ?? [],
    )) {
      if (known.has(id)) continue;
      payments.push({
        id,
        customerId: account.id,
        customerName: account.name,
        customerPhone: account.phone,
        note,
        amountPaid: amount,
        paymentMode: mode === "CASH" ? "CASH" : "UPI",
        paidAt: dateIso,
        remainingBalanceAfter: remainingAfter,
      });
    }
    return withBills(account, same, bills);
  });
  return { customers, udhaarPayments: [...khata.udhaarPayments, ...payments] };
}

function withBills(
  account: UdhaarAccount,
  diners: readonly RestaurantKhataCustomer[],
  bills: ReadonlyMap<string, readonly KhataEntry[]>,
): UdhaarAccount {
  /** A bill that was voided, corrected or put on somebody else's khata since no longer stands as it was filed. */
  const stands = ({ dateIso, udhaarAmount }: { dateIso: string; udhaarAmount: number }) => {
    const now = bills.get(dateIso);
    return !now || now.some(({ due, accountId }) => due === udhaarAmount && diners.some(({ id }) => id === accountId));
  };
  const own = account.billHistory.filter(stands);
  const filed = new Set(own.map((bill) => `${bill.billNumber} ${bill.dateIso}`));
  const others = diners
    .flatMap((diner) => diner.billHistory ?? [])
    .filter((bill) => bill.udhaarAmount > 0 && stands(bill) && !filed.has(`${bill.billNumber} ${bill.dateIso}`))
    .map(({ itemsSummary, customerPhone: _, ...bill }) => ({
      ...bill,
      items: [],
      cashPaid: 0,
      upiPaid: 0,
      note: itemsSummary,
    }));
  if (others.length === 0 && own.length === account.billHistory.length) return account;
  const billHistory = [...own, ...others].sort((a, b) => (a.dateIso < b.dateIso ? 1 : -1));
  const newest = billHistory[0];
  // The account's note tells of this device's last bill, unless somebody has written one since.
  const ownNote = account.billHistory[0]?.billNumber ?? "Counter Udhaar Entry";
  const isOutdated = newest !== account.billHistory[0] && account.billItemNote.startsWith(ownNote);
  return { ...account, billHistory, ...(isOutdated && { billItemNote: newest ? noteOf(newest) : "" }) };
}

const noteOf = ({ billNumber, note, udhaarAmount }: UdhaarAccount["billHistory"][number]): string =>
  `${note.startsWith(billNumber) ? note : `${billNumber} · ${note}`} · Due ₹${udhaarAmount}`;
