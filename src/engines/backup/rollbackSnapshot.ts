/** The shop's books before a restore. Some lists stand under names of their own, everything else under `others`. */
import { nowIso } from "../../shared/clock.ts";
import { NotSaved, savedOrNothing } from "../../utils/books/allOrNothing.ts";
import { book as counterBook } from "../../utils/dukanStoreEngine/books.ts";
import { allBooks } from "../allBooks.ts";
import { backupStorage } from "./storage.ts";
import {
  BACKUP_VERSION,
  type BackupBody,
  type BackupPackage,
  type CounterSnapshot,
  type RollbackSnapshot,
} from "./types.ts";

/** The shop goes on selling while its books are copied: what was booked meanwhile belongs in the copy, too. */
export async function keepBeforeRestore(
  rollbackId: string,
  copy: () => RollbackSnapshot | CounterSnapshot,
): Promise<void> {
  const replaceable = allBooks().filter(({ backup, book }) => backup === "shop" || book === counterBook);
  let isCopied = false;
  const hear = () => {
    isCopied = false;
  };
  const stopHearing = replaceable.map(({ book }) => book.subscribe(hear));
  try {
    while (!isCopied) {
      isCopied = true;
      await backupStorage.saveRollbackSnapshot(rollbackId, copy());
    }
  } finally {
    for (const stop of stopHearing) stop();
  }
}

/** The store's own sentence says that it keeps trying. A restore has been taken back by then. */
export async function restoredOrNothing<Result>(restore: () => Result): Promise<Result> {
  try {
    return await savedOrNothing(restore);
  } catch (error) {
    if (!(error instanceof NotSaved)) throw error;
    throw new NotSaved("Nothing was restored: this device could not save it. Make some room, then try again.");
  }
}

const wholeSections = {
  profile: "businessProfile",
  catalog: "catalog",
  customers: "customers",
  suppliers: "suppliers",
  purchases: "purchases",
  expenses: "expenses",
} as const;

const lists = {
  salesInvoices: ["sales", "invoices"],
  sales: ["sales", "sales"],
  balances: ["inventory", "balances"],
  movements: ["inventory", "movements"],
  financialMovements: ["financial", "financialMovements"],
  revenue: ["financial", "revenueEntries"],
  cogs: ["financial", "cogsEntries"],
  receivables: ["receivables", "receivables"],
} as const;

type Sections = Record<string, Record<string, unknown> | undefined>;

export function asSnapshot(body: BackupBody): RollbackSnapshot {
  // What was done stays written down through a restore, so there is nothing to put back.
  const { auditLogs: _, ...sections } = body;
  const others: Sections = { ...(sections as unknown as Sections) };
  const snapshot: Record<string, unknown> = {};
  for (const [name, section] of Object.entries(wholeSections)) {
    snapshot[name] = others[section];
    delete others[section];
  }
  for (const [name, [section, list]] of Object.entries(lists)) {
    const { [list]: records, ...left } = others[section]!;
    snapshot[name] = records;
    others[section] = left;
  }
  return { ...snapshot, others } as unknown as RollbackSnapshot;
}

/** In the form of a package, without its checksum, so that it can be put back like one. */
export function packageFrom(snapshot: RollbackSnapshot, businessId: string): Partial<BackupPackage> {
  const { salePayments, gstBilling, ...others } = snapshot.others as Sections;
  const body: Sections = { ...others };
  // Copies from before all sections stood here hold two members of `sales` by themselves.
  if (salePayments) body.sales = { payments: salePayments, gstBilling };
  for (const [name, section] of Object.entries(wholeSections)) {
    const found = snapshot[name as keyof typeof wholeSections];
    if (found) body[section] = found as Sections[string];
  }
  for (const [name, [section, list]] of Object.entries(lists)) {
    body[section] = { ...body[section], [list]: snapshot[name as keyof typeof lists] };
  }
  const businessName = snapshot.profile?.businessName ?? businessId;
  const header = { backupId: "BEFORE-RESTORE", backupVersion: BACKUP_VERSION, businessId, createdAt: nowIso() };
  return { metadata: { ...header, businessName } as BackupPackage["metadata"], ...body };
}
