/** What follows from the joined lists: freed tables, khata entries of bills, the accounts' figures. */
import { listOf } from "../../../shared/lists.ts";
import type { RestaurantBill, RestaurantKhataCustomer, RestaurantOmniState } from "../types.ts";
import { billEntryId, billOfEntry, entryOfBill, isBillEntry, withKhataFigures } from "./khata.ts";
import { isClosedIn, type JoinedBooks, noteFollowing } from "./lists.ts";
import { isDeletedFrom, isGone, type NewMarks, own } from "./marks.ts";
import { findById, idsIn, isSame, prepareLookups, type Rec, withRecords } from "./records.ts";
import { joinSlots } from "./runningOrder.ts";
import type { KhataEntry } from "./types.ts";

/** Tickets billed elsewhere leave their tables also when the table itself did not arrive. */
export function settleTables(joined: JoinedBooks, marks: NewMarks | undefined): void {
  const { state } = joined;
  const tickets = new Set(idsIn(joined.changed, "kots"));
  if (tickets.size === 0 && !marks) return;
  const isClosed = isClosedIn(state);
  state.tables = listOf<RestaurantOmniState["tables"][number]>(state.tables).map((slot) => {
    const hasClosed = slot.orderParts?.some(
      (part) => part.kotNumber !== undefined && (marks || tickets.has(part.id)) && isClosed(part),
    );
    if (!hasClosed) return slot;
    noteFollowing(joined, `tables/${slot.id}`);
    return joinSlots(slot, slot, isClosed);
  });
}

/** Bills bring their khata entries, and accounts show what their entries add up to. */
export function settleKhata(joined: JoinedBooks, marks: NewMarks | undefined): void {
  const { state } = joined;
  const entries = listOf<KhataEntry>(state.khataEntries);
  const accounts = new Set(idsIn(joined.changed, "khataCustomers"));
  for (const id of idsIn(joined.changed, "khataEntries")) accounts.add(findById(entries, id)?.accountId ?? "");
  for (const id of joined.leftAccounts) accounts.add(id);
  // Emptied lists may have taken entries from any account.
  if (marks?.areListsCleared) for (const { id } of listOf<{ id: string }>(state.khataCustomers)) accounts.add(id);
  // An entry may arrive for a bill that was deleted or decided otherwise meanwhile: the bill has the last word.
  const billsOfEntries = idsIn(joined.changed, "khataEntries").filter(isBillEntry).map(billOfEntry);
  const bills = new Set([...idsIn(joined.changed, "bills"), ...(marks?.ids ?? []), ...billsOfEntries]);
  const rewritten = entriesOfBills(state, [...bills]);
  for (const entry of rewritten) {
    accounts.add(entry.accountId).add(findById(entries, entry.id)?.accountId ?? "");
    noteFollowing(joined, `khataEntries/${entry.id}`);
  }
  if (rewritten.length > 0) state.khataEntries = withRecords(entries, rewritten);
  showKhata(state, accounts);
}

/** The khata entries that these bills (changed, deleted, brought back) have now; unchanged ones are left out. */
export function entriesOfBills(state: RestaurantOmniState, billIds: readonly string[]): KhataEntry[] {
  if (billIds.length > 20) for (const list of [state.bills, state.khataEntries]) prepareLookups(listOf<Rec>(list));
  return billIds.flatMap((billId) => {
    const had = findById(state.khataEntries, billEntryId(billId));
    const bill: RestaurantBill | undefined = findById(state.bills, billId);
    const deletion = own(state.deletedIds, billId);
    // Bills that a data reset cleared away leave their credit in the khata.
    if (!bill && !isDeletedFrom(state, "bills", billId)) return [];
    const made = had || bill?.khataCustomerId ? entryOfBill(bill, had) : undefined;
    if (!made || isGone(state, "khataEntries", made)) return [];
    // Dated by what it follows from, so that every device makes the same one.
    const entry = { ...made, updatedAt: bill ? bill.updatedAt : deletion?.at };
    return had && isSame(had, entry) ? [] : [entry];
  });
}

/** Works the accounts' figures out anew. */
export function showKhata(state: RestaurantOmniState, accountIds: ReadonlySet<string>): void {
  if (accountIds.size === 0) return;
  const entriesOf = new Map<string, KhataEntry[]>([...accountIds].map((id) => [id, []]));
  for (const entry of listOf<KhataEntry>(state.khataEntries)) entriesOf.get(entry.accountId)?.push(entry);
  state.khataCustomers = listOf<RestaurantKhataCustomer>(state.khataCustomers).map((account) =>
    accountIds.has(account.id) ? withKhataFigures(account, entriesOf.get(account.id) ?? []) : account,
  );
}
