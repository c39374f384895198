/**
 * In a restaurant each device files only its own bills with the counter's khata, while the dues are everybody's.
 * What the other tills and the waiters booked for the same person is read from the tables' khata.
 */
import type { DukanState, UdhaarAccount, UdhaarPayment } from "../../utils/dukanStoreEngine/index.ts";
import type { RestaurantKhataCustomer, RestaurantOmniState } from "../../utils/restaurantOmniEngine/index.ts";

type Khata = Pick<DukanState, "customers" | "udhaarPayments">;

export function withDiners(khata: Khata, tables: Pick<RestaurantOmniState, "khataCustomers" | "deviceSync">): Khata {
  const diners = new Map<string, RestaurantKhataCustomer[]>();
  for (const diner of tables.khataCustomers) {
    const accountId = tables.deviceSync?.mirrored?.[diner.id]?.counterId;
    if (accountId) diners.set(accountId, [...(diners.get(accountId) ?? []), diner]);
  }
  if (diners.size === 0) return khata;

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
    return withBills(account, same);
  });
  return { customers, udhaarPayments: [...khata.udhaarPayments, ...payments] };
}

function withBills(account: UdhaarAccount, diners: readonly RestaurantKhataCustomer[]): UdhaarAccount {
  const filed = new Set(account.billHistory.map((bill) => `${bill.billNumber} ${bill.dateIso}`));
  const others = diners
    .flatMap((diner) => diner.billHistory ?? [])
    .filter((bill) => bill.udhaarAmount > 0 && !filed.has(`${bill.billNumber} ${bill.dateIso}`))
    .map(({ itemsSummary, customerPhone: _, ...bill }) => ({
      ...bill,
      items: [],
      cashPaid: 0,
      upiPaid: 0,
      note: itemsSummary,
    }));
  if (others.length === 0) return account;
  const billHistory = [...account.billHistory, ...others].sort((a, b) => (a.dateIso < b.dateIso ? 1 : -1));
  const newest = billHistory[0]!;
  // The account's note tells of this device's last bill, unless somebody has written one since.
  const ownNote = account.billHistory[0]?.billNumber ?? "Counter Udhaar Entry";
  const isOutdated = others.some((bill) => bill === newest) && account.billItemNote.startsWith(ownNote);
  return {
    ...account,
    billHistory,
    ...(isOutdated && {
      billItemNote: `${newest.billNumber} · ${newest.note} · Due ₹${newest.udhaarAmount}`,
    }),
  };
}
