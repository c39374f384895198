/** Two windows that each give a new customer his first credit open two khatas. They become the one that was saved first. */
import { findAccount } from "../../shared/khata.ts";
import { listOf } from "../../shared/lists.ts";
import type { DukanState, QuickBill, RecycleBinEntry, UdhaarAccount, UdhaarPayment } from "./types.ts";
import { moved } from "./udhaarRules.ts";

export function withOneKhataEach(
  joined: DukanState,
  mine: Partial<DukanState>,
  theirs: DukanState,
  base: Partial<DukanState>,
): DukanState {
  if (mine.customers === base.customers || theirs.customers === base.customers) return joined;
  const known = new Set(listOf<UdhaarAccount>(base.customers).map(({ id }) => id));
  const openedThere = theirs.customers.filter(({ id }) => !known.has(id));
  const there = new Set(openedThere.map(({ id }) => id));
  const keptFor = new Map<string, string>();
  for (const { id, name, phone } of listOf<UdhaarAccount>(mine.customers)) {
    const same = known.has(id) || there.has(id) ? undefined : findAccount(openedThere, { name, phone });
    if (same) keptFor.set(id, same.id);
  }
  if (keptFor.size === 0) return joined;

  const customers = joined.customers
    .filter(({ id }) => !keptFor.has(id))
    .map((kept) =>
      joined.customers.filter(({ id }) => keptFor.get(id) === kept.id).reduce<UdhaarAccount>(withKhata, kept),
    );
  const withKept = <Record extends object>(record: Record): Record => {
    const { khataPosting, customerId = "" } = record as Partial<QuickBill & UdhaarPayment>;
    const accountId = keptFor.get(khataPosting?.accountId ?? "");
    if (khataPosting && accountId) return { ...record, khataPosting: { ...khataPosting, accountId } };
    return keptFor.has(customerId) ? { ...record, customerId: keptFor.get(customerId) } : record;
  };
  const inBin = (entry: RecycleBinEntry): RecycleBinEntry =>
    entry.payload ? { ...entry, payload: withKept(entry.payload) } : entry;
  return {
    ...joined,
    customers,
    bills: joined.bills.map(withKept),
    udhaarPayments: joined.udhaarPayments.map(withKept),
    recycleBin: joined.recycleBin.map(inBin),
  };
}

const withKhata = (kept: UdhaarAccount, second: UdhaarAccount): UdhaarAccount => ({
  ...moved(kept, {
    due: second.totalUdhaar - (second.advance ?? 0),
    given: second.totalUdhaarGiven,
    paid: second.totalPaid,
  }),
  billHistory: [...second.billHistory, ...kept.billHistory]
    .sort((a, b) => Number(a.dateIso < b.dateIso) - Number(a.dateIso > b.dateIso))
    .slice(0, 50),
  udhaarGivenAt: [kept, second].map((one) => one.udhaarGivenAt).sort()[1]!,
});
