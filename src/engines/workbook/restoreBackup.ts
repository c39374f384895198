/** Puts a dataset back: a package into the back office, everything else into the retail counter's document. */

import { nowIso, nowMs } from "../../shared/clock.ts";
import { raiseEvent } from "../../shared/events.ts";
import { Refused } from "../../shared/refused.ts";
import { sequenceOf } from "../../utils/dukanStoreEngine/billNumbers.ts";
import {
  book as counterBook,
  DUKAN_STORE_UPDATED_EVENT,
  restoreBooks,
  setActiveTenant,
} from "../../utils/dukanStoreEngine/books.ts";
import type { DukanState } from "../../utils/dukanStoreEngine/types.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import { allBooks } from "../allBooks.ts";
import type { OnProgress } from "../backup/breathe.ts";
import { drawnId } from "../backup/createBackup.ts";
import { canPerformBackupAction, executeRestore, logBackupAudit } from "../backup/index.ts";
import { keepBeforeRestore, restoredOrNothing } from "../backup/rollbackSnapshot.ts";
import { copyOfCounter, openCopy } from "./counterCopy.ts";
import { otherBills, otherExpenses, otherUdhaar, personKey } from "./dataset.ts";
import { withoutPin } from "./exportWorkbook.ts";
import type { BusinessDataset } from "./types.ts";

export interface BackupRestoreRequest {
  parsed: BusinessDataset;
  targetBusinessId: string;
  actorEmail: string;
  actorRole: string;
  onProgress?: OnProgress;
}

export interface BackupRestored {
  restoredBills: number;
  restoredCustomers: number;
  message: string;
}

export const restoreBusinessBackup = (request: BackupRestoreRequest): Promise<BackupRestored> =>
  request.parsed.backupPackage ? restorePackage(request) : restoreCounter(request);

async function restorePackage(request: BackupRestoreRequest): Promise<BackupRestored> {
  const { parsed, targetBusinessId, actorEmail, actorRole, onProgress } = request;
  const { status, errors, recordsRestored } = await executeRestore({
    backupPackage: parsed.backupPackage!,
    targetBusinessId,
    confirmationToken: targetBusinessId,
    mode: "FULL_RESTORE",
    targetType: "EXISTING_BUSINESS",
    conflictStrategy: "REPLACE",
    actorEmail,
    actorRole,
    ...(onProgress && { onProgress }),
  });
  if (status !== "COMPLETED") throw new Refused("INVALID", errors.join("; ") || "JSON restore failed.");
  const count = Object.values(recordsRestored).reduce((sum, records) => sum + records, 0);
  return {
    restoredBills: recordsRestored.salesInvoices ?? 0,
    restoredCustomers: recordsRestored.customers ?? 0,
    message: `Restored ${count} record(s) from JSON backup cleanly.`,
  };
}

async function restoreCounter(request: BackupRestoreRequest): Promise<BackupRestored> {
  const { parsed, targetBusinessId, actorEmail, actorRole, onProgress } = request;
  if (!canPerformBackupAction(actorRole, "restore")) {
    throw new Refused(
      "INVALID",
      `SECURITY_ERROR: Role "${actorRole}" does not have authorization to perform business restore.`,
    );
  }
  const restoreId = drawnId("RST");
  const rollbackId = `ROLLBACK-${restoreId}`;
  const about = { businessId: targetBusinessId, actorEmail, actorRole, restoreId };
  await keepBeforeRestore(rollbackId, () => ({
    businessId: targetBusinessId,
    keptAt: nowIso(),
    dukanSnapshot: copyOfCounter(targetBusinessId),
  }));
  onProgress?.(0.5);
  logBackupAudit({
    ...about,
    action: "RESTORE_STARTED",
    metadata: { rollbackId },
    details: `Initiated counter restore from ${parsed.sourceName}. Rollback savepoint created: ${rollbackId}`,
  });

  let restored: BackupRestored;
  try {
    restored = await restoredOrNothing(() => {
      const present = counterBook.read(targetBusinessId);
      const saved = isWhole(parsed.dukanSnapshot) ? parsed.dukanSnapshot : rebuilt(parsed, present, targetBusinessId);
      const [books, settle] = openCopy(saved);
      restoreBooks(targetBusinessId, continuing(books, present));
      settle(targetBusinessId);
      const { bills, customers } = counterBook.read(targetBusinessId);
      const othersFilled = fillMissingBooks(targetBusinessId, parsed.entries);
      const others = othersFilled > 0 ? ` ${othersFilled} other book(s) that this device lacked came back too.` : "";
      const message = `Restored ${bills.length} bill(s) and ${customers.length} customer Udhaari ledger(s) from Excel backup.${others}`;
      // Saved along with the books, since the way back begins at this entry.
      logBackupAudit({ ...about, action: "RESTORE_COMPLETED", details: message });
      return { restoredBills: bills.length, restoredCustomers: customers.length, message };
    });
  } catch (error) {
    const message = error instanceof Error ? error.message : String(error);
    logBackupAudit({ ...about, action: "RESTORE_ROLLED_BACK", details: `Counter restore failed: ${message}` });
    throw error;
  }
  setActiveTenant(targetBusinessId);
  raiseEvent(DUKAN_STORE_UPDATED_EVENT);
  onProgress?.(1);
  return restored;
}

/** A new PC lacks suppliers, purchases and the rest as well. What a device has of them may be newer, and stays. */
function fillMissingBooks(businessId: string, entries: BusinessDataset["entries"] = {}): number {
  const missing = allBooks().filter(({ backup, book }) => backup === "shop" && !book.exists(businessId));
  return missing.filter(({ book, inCopy, complete }) => {
    const found = inCopy(entries, businessId);
    if (found) book.replace(businessId, complete(found, businessId));
    return !!found;
  }).length;
}

const isWhole = (snapshot: DukanState | null): snapshot is DukanState => Array.isArray(snapshot?.bills);

/** A number that a customer holds is never given again, and nobody's PIN comes out of a file. */
function continuing(saved: DukanState, present: DukanState): DukanState {
  const highest = saved.bills.reduce((most, bill) => Math.max(most, sequenceOf(bill)), 0);
  const ownPin = Object.entries(present).filter(([field]) => field.startsWith("adminSecurityPin"));
  return {
    ...withoutPin(saved),
    ...Object.fromEntries(ownPin),
    lastBillSequence: Math.max(present.lastBillSequence || 0, saved.lastBillSequence || 0, highest),
  };
}

/** From the visible sheets alone. What the restaurant and the back office still hold in books of their own is left out. */
function rebuilt(parsed: BusinessDataset, present: DukanState, businessId: string): DukanState {
  const ms = nowMs();
  const restaurant = RestaurantOmniEngine.getState(businessId);
  const billKey = (bill: { billNo: string; date: string; total: number }) =>
    `${bill.billNo} ${bill.date} ${bill.total}`;
  const otherBillKeys = new Set(otherBills(businessId, restaurant).map(billKey));
  const nobody = { ...present, customers: [] };
  const others = otherUdhaar(businessId, restaurant, nobody).map((row) =>
    personKey({ ...row, name: row.customerName }),
  );
  const otherPeople = new Set(others);
  const spentElsewhere = new Map<string, number>();
  for (const { date, amount } of otherExpenses(businessId, restaurant)) {
    spentElsewhere.set(date, (spentElsewhere.get(date) ?? 0) + amount);
  }
  const noon = (date: string) => `${date}T12:00:00.000Z`;

  const bills = parsed.dailyBills
    .filter((bill) => !otherBillKeys.has(billKey(bill)))
    .map((bill, at) => {
      const { total, paid } = bill;
      const paymentMode = ["CASH", "UPI", "UDHAAR", "SPLIT"].includes(bill.mode) ? bill.mode : "CASH";
      return {
        id: `rest_bill_${ms}_${at}`,
        billNumber: bill.billNo,
        // One that the register drew by the clock says nothing about the next.
        invoiceNumber: /^ZR-.+-\d{6}$/.test(bill.billNo) ? bill.billNo : undefined,
        createdAt: noon(bill.date),
        customerName: bill.customer || "Walk-in",
        items: [{ id: `item_${at}`, name: bill.items || "Restored Item", price: total, quantity: 1, gstRate: 0 }],
        subTotal: total,
        grandTotal: total,
        gstTotal: 0,
        paymentMode,
        cashPaid: paymentMode === "UPI" ? 0 : paid,
        upiPaid: paymentMode === "UPI" ? paid : 0,
        udhaarAmount: bill.udhaari,
        isGstBill: false,
      };
    });
  const customers = parsed.customerUdhaari
    .filter((row) => !otherPeople.has(personKey({ ...row, name: row.customerName })))
    .map((row, at) => ({
      id: `rest_cust_${ms}_${at}`,
      name: row.customerName,
      phone: row.phone || "98XXXXXXXX",
      totalUdhaar: row.pendingUdhaari,
      totalUdhaarGiven: row.totalCredit,
      totalPaid: row.paidAmount,
      udhaarGivenAt: row.lastDate ? noon(row.lastDate) : nowIso(),
      billItemNote: row.note,
      lastBillDate: row.lastDate || "Restored",
    }));
  const expenses = parsed.dailyPnl
    .map(({ date, expenses: spent }) => ({ date, amount: spent - (spentElsewhere.get(date) ?? 0) }))
    .filter(({ amount }) => amount > 0.004)
    .map(({ date, amount }, at) => ({
      id: `rest_exp_${ms}_${at}`,
      createdAt: noon(date),
      amount: Math.round(amount * 100) / 100,
      category: "PACKING_MISC",
      categoryLabel: "Restored Expenses",
      paidBy: "Gallay Ka Cash",
    }));
  return { ...present, bills, customers, expenses, lastBillSequence: bills.length } as unknown as DukanState;
}
