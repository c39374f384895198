/**
 * A diner may pay back at the counter khata, where the restaurant's credit stands too. The restaurant's account and
 * drawer then hold the repayment as well, or the diner would be asked for it again.
 */
import { khataBalance } from "../../shared/khata.ts";
import { DukanStoreEngine, type UdhaarPayment } from "../dukanStoreEngine/index.ts";
import { changeRestaurant, hasBooks, loadState } from "./books.ts";
import { recoveryEntry } from "./merge/khata.ts";

/** `amount` is what the repayment comes to now: it may have been corrected, or deleted. */
export function followRepayment(businessId: string, payment: UdhaarPayment, amount: number, isNew: boolean): void {
  if (!hasBooks(businessId)) return;
  const mirrored = loadState(businessId).deviceSync?.mirrored ?? {};
  const accountIds = Object.keys(mirrored).filter((id) => mirrored[id]!.counterId === payment.customerId);
  if (accountIds.length === 0) return;

  changeRestaurant(businessId, (books) => {
    const id = `rec_${payment.id}`;
    const there = books.find("khataEntries", id);
    // After a deletion and a new bill the same diner may have a second account.
    const accounts = accountIds.flatMap((accountId) => books.find("khataCustomers", accountId) ?? []);
    const account = there
      ? accounts.find((known) => known.id === there.accountId)
      : accounts.sort((a, b) => b.totalUdhaar - a.totalUdhaar)[0];
    // One that paid for the counter's own credit stays the counter's, whatever is corrected.
    if (!account || !(there || isNew)) return;
    const before = there?.paid ?? 0;
    // Without this repayment, here and at the counter: what stands only there is credit that the counter gave itself.
    const due = khataBalance(account) + before;
    const counterAccount = DukanStoreEngine.getState(businessId).customers.find(({ id }) => id === payment.customerId);
    const isOursAlone = !counterAccount || khataBalance(counterAccount) + amount <= due;
    const paid = isOursAlone ? amount : Math.min(amount, Math.max(0, due));
    if (paid === before) return;

    const { paidAt: dateIso, paymentMode: mode, note } = payment;
    const entry = recoveryEntry(account.id, {
      id,
      dateIso,
      amount: paid,
      mode,
      remainingAfter: Math.max(0, due - paid),
      note,
    });
    if (there) books.put("khataEntries", paid > 0 ? entry : { ...entry, shown: undefined });
    else books.add("khataEntries", entry, { atEnd: true });
    if (paid > before) books.note("khataCustomers", { ...account, lastBillDate: "Payment Today" });

    // The counter's account has moved already.
    const device = books.device();
    const known = device.mirrored![account.id]!;
    const now = { ...known, repaid: known.repaid + paid - before };
    books.state.deviceSync = { ...device, mirrored: { ...device.mirrored, [account.id]: now } };
  });
}
