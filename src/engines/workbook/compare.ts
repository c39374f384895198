/** What a restore would change, and the way back after one. */
import { roundPaise, sumOf } from "../../shared/money.ts";
import { nameKey } from "../../shared/phones.ts";
import { book as counterBook } from "../../utils/dukanStoreEngine/books.ts";
import { isEnded } from "../../utils/emi/index.ts";
import { hasBooks, loadState } from "../../utils/restaurantOmniEngine/index.ts";
import { duesOfShop, peopleOf } from "../account/people.ts";
import { checksumInSteps } from "../backup/checksum.ts";
import { countRecords, readBody } from "../backup/createBackup.ts";
import { type BackupPackage, backupStorage } from "../backup/index.ts";
import { packageFrom } from "../backup/rollbackSnapshot.ts";
import { EmiEngine } from "../emi/register.ts";
import { personKey } from "./dataset.ts";
import { counterDataset, summarizeBackupPackage } from "./readBackup.ts";
import type { BusinessDataset, DailyBill, UdhaariRow } from "./types.ts";

export interface RestoreChanges {
  now: BusinessDataset;
  after: BusinessDataset;
  /** Bills of today's books that the source does not have. */
  lostBills: { count: number; total: number };
  /** Running instalment plans of such bills. The other copy holds them, and what they have taken out of the khata. */
  plansWithoutBill: number;
  /** Something is kept here that the source does not bring: another shop's copy must not take its place. */
  hasOwnBooks: boolean;
}

/** How many purchases a copy of the back office holds. */
export const purchasesIn = ({ backupPackage }: BusinessDataset): number =>
  (backupPackage?.purchases?.invoices?.length ?? 0) + (backupPackage?.purchases?.vendorKhata?.purchases.length ?? 0);

/** Only the books that a restore of this source would replace are compared. */
export function changesBy(source: BusinessDataset, businessId: string): RestoreChanges {
  const now = source.backupPackage
    ? summarizeBackupPackage({ metadata: { businessId }, ...readBody(businessId) } as unknown as BackupPackage)
    : counterDataset(counterBook.read(businessId), "Now");
  const after = source.dukanSnapshot
    ? withKhataOfTables(counterDataset(source.dukanSnapshot, source.sourceName), now, businessId)
    : source;
  // A new PC has given the numbers of the old one's bills to others.
  const isNamed = after.dailyBills.every(({ id }) => id);
  const keyOf = ({ id, billNo, date, total }: DailyBill) => (isNamed ? id : `${billNo} ${date} ${total}`);
  const kept = new Set(after.dailyBills.map(keyOf));
  const lost = now.dailyBills.filter((bill) => !kept.has(keyOf(bill)));
  const lostIds = new Set(lost.map(({ id }) => id));
  const plans = EmiEngine.getContracts(businessId).filter((plan) => plan.invoiceId && !isEnded(plan));
  // A new PC's shelf may have come with the shop's other copy, whichever was restored first.
  const brought = new Set(after.inventory.map(({ itemName }) => itemName));
  const ownItems = now.inventory.filter(({ itemName }) => !brought.has(itemName));
  const own = [now.dailyBills, now.customerUdhaari, ownItems];
  const owing = (books: BusinessDataset, totalUdhaariPending: number): BusinessDataset => ({
    ...books,
    kpis: { ...books.kpis, totalUdhaariPending },
  });
  return {
    now: owing(now, duesOfShop(businessId).total),
    after: owing(after, duesAfter(businessId, now.customerUdhaari, after.customerUdhaari)),
    lostBills: { count: lost.length, total: lost.reduce((sum, { total }) => sum + total, 0) },
    plansWithoutBill: plans.filter(({ invoiceId }) => lostIds.has(invoiceId)).length,
    hasOwnBooks: own.some((list) => list.length > 0) || purchasesIn(now) > 0,
  };
}

/**
 * Each copy holds one half of what somebody owes, and a plan that took his credit over stands in the other one. What he has
 * ahead then lowers nobody else's due.
 */
function duesAfter(businessId: string, now: readonly UdhaariRow[], after: readonly UdhaariRow[]): number {
  const people = peopleOf(businessId);
  // His mobile may stand in one of his two khatas only, or not yet in the copy.
  const keyOfCounters = new Map(
    people.flatMap(({ name, mobile, counter }) => {
      const key = personKey({ name, phone: mobile });
      return counter ? [[nameKey(counter.name), key] as const, [personKey(counter), key] as const] : [];
    }),
  );
  const dues = new Map<string, number>();
  const add = (person: Parameters<typeof personKey>[0], due: number) => {
    const key = keyOfCounters.get(personKey(person)) ?? personKey(person);
    dues.set(key, (dues.get(key) ?? 0) + due);
  };
  for (const { name, mobile, due, status } of people) {
    // What an archived customer still owes is in no sum.
    if (status === "ACTIVE" || due < 0) add({ name, phone: mobile }, due);
  }
  for (const row of now) add({ ...row, name: row.customerName }, 0 - row.pendingUdhaari);
  for (const row of after) add({ ...row, name: row.customerName }, row.pendingUdhaari);
  return roundPaise(sumOf([...dues.values()], (due) => Math.max(0, due)));
}

/** A restaurant's khata is filed in the counter's again after a restore: its guests owe what they owe now. */
function withKhataOfTables(after: BusinessDataset, now: BusinessDataset, businessId: string): BusinessDataset {
  const guests = new Set(hasBooks(businessId) ? loadState(businessId).khataCustomers.map(personKey) : []);
  const isGuest = (row: UdhaariRow) => guests.has(personKey({ ...row, name: row.customerName }));
  const customerUdhaari = [
    ...after.customerUdhaari.filter((row) => !isGuest(row)),
    ...now.customerUdhaari.filter(isGuest),
  ];
  const totalUdhaariPending = sumOf(customerUdhaari, (row) => row.pendingUdhaari);
  return { ...after, customerUdhaari, kpis: { ...after.kpis, totalUdhaariPending } };
}

/** The books as they were before a restore, to look at and to put back like any other copy. */
export async function openRollback(restoreId: string, businessId: string): Promise<BusinessDataset | undefined> {
  const snapshot = await backupStorage.getRollbackSnapshot(`ROLLBACK-${restoreId}`);
  if (!snapshot) return undefined;
  const sourceName = "Before the restore";
  if ("dukanSnapshot" in snapshot) {
    const { dukanSnapshot, keptAt } = snapshot;
    return { ...counterDataset(dukanSnapshot, sourceName), businessId: snapshot.businessId, exportedAt: keptAt };
  }
  const { metadata, ...body } = packageFrom(snapshot, businessId);
  const { checksum, length } = await checksumInSteps(body);
  const recordCounts = countRecords(body);
  const sealed = { ...body, metadata: { ...metadata, checksum, recordCounts, sizeBytes: length } };
  return summarizeBackupPackage(sealed as BackupPackage, sourceName);
}
