/** Quick bills: rung up, corrected, voided, taken back, deleted. Stock and khata follow in the same step. */
import { newId } from "../../shared/ids.ts";
import { findAccount } from "../../shared/khata.ts";
import { prepend, replaced, without } from "../../shared/lists.ts";
import { formatInr, parseAmount, roundPaise } from "../../shared/money.ts";
import { Refused } from "../../shared/refused.ts";
import { currentActor } from "../actor.ts";
import { OfflineSyncEngine } from "../offlineSyncEngine/index.ts";
import { getBusinessProfile } from "../onboardingEngine/profiles.ts";
import { StaffActivityEngine } from "../staffActivityEngine.ts";
import { nextBillNumber } from "./billNumbers.ts";
import { correctedBill, heldToTotal, isCounterBillCounted } from "./billRules.ts";
import { businessOf, changeAround, changeCounter, momentFor, readBooks } from "./books.ts";
import { withCosts } from "./costs.ts";
import { drawerMark } from "./gallaRules.ts";
import { type KhataHolder, wholeBalance, withOutsideKhatas } from "./outsideKhata.ts";
import { binned } from "./recycleBinRules.ts";
import { moveStock } from "./stockRules.ts";
import type {
  BillCredit,
  DukanState,
  NewQuickBill,
  QuickBill,
  QuickBillItem,
  QuickBillUpdates,
  RecycleBinEntry,
  UdhaarBillRecord,
} from "./types.ts";
import { type CreditNote, keepsCredit, postBill, repostBill, unpostBill } from "./udhaarRules.ts";

export function addQuickBill(billData: NewQuickBill, tenantId?: string): QuickBill {
  const bill = changeCounter(tenantId, (books) => {
    const { prefix } = getBusinessProfile(businessOf(tenantId))?.invoiceSettings ?? {};
    // The register's number is on the customer's paper already, and no second one is given.
    const [billNumber, lastBillSequence] = billData.invoiceNumber
      ? [billData.invoiceNumber, books.lastBillSequence]
      : nextBillNumber(books, prefix);
    const actor = currentActor();
    const createdAt = momentFor(books);
    const drawn: QuickBill = {
      createdByName: actor.name,
      createdByRole: actor.role,
      actorLabel: actor.label,
      ...billData,
      items: withCosts(books.stockOverrides, billData.items ?? []),
      ...heldToTotal(billData),
      id: newId("bill", 3),
      billNumber,
      createdAt,
      ...drawerMark(books, createdAt),
    };
    const [after, counted] = countBill({ ...books, lastBillSequence }, drawn);
    return [{ ...after, bills: prepend(counted, after.bills) }, counted];
  });

  const { id: billId, billNumber, grandTotal, paymentMode, customerName } = bill;
  OfflineSyncEngine.enqueueOperation(
    "BILL",
    `Bill ${billNumber} (${formatInr(grandTotal, "upToThree")})`,
    { billId, billNumber, grandTotal, paymentMode, customerName },
    businessOf(tenantId),
  );
  void StaffActivityEngine.logAction({
    businessId: businessOf(tenantId),
    actionType: "BILL_CREATED",
    actionSummary: `Created ${billNumber} for ${customerName || "Walk-in"} · ${formatInr(grandTotal, "upToThree")} (${paymentMode})`,
    amount: grandTotal,
    tableOrRef: billNumber,
  });
  return bill;
}

export function updateQuickBill(billId: string, updates: QuickBillUpdates, tenantId?: string): QuickBill | undefined {
  return changeBill(billId, tenantId, (books, bill) => {
    const items = updates.items && withCosts(books.stockOverrides, updates.items, bill.items);
    const corrected = correctedBill(bill, items ? { ...updates, items } : updates, momentFor(books));
    const [stockOverrides, stockIds] = isCounterBillCounted(bill)
      ? moveStock(books.stockOverrides, bill, { items: corrected.items })
      : [books.stockOverrides, undefined];
    const what = corrected.items.slice(0, 2).map(({ name }) => name);
    const note = { ...creditNoteOf(corrected), text: `${bill.billNumber} · ${what.join(", ") || "Edited POS Bill"}` };
    return repostBill({ ...books, stockOverrides }, bill, { ...corrected, stockIds }, note, newId("cust", 3));
  });
}

/** Whether a correction would leave the khata as it is. */
export const keepsItsCredit = (bill: QuickBill, corrected: BillCredit, tenantId?: string): boolean =>
  keepsCredit(readBooks(tenantId), bill, corrected);

export function voidQuickBill(
  billId: string,
  reason: string,
  actorName = "Owner",
  tenantId?: string,
): QuickBill | undefined {
  return changeBill(billId, tenantId, (books, bill) => {
    const voidedReason = String(reason ?? "").trim();
    if (!voidedReason) throw new Refused("INVALID", "Void reason note is required for audit trail.");
    const [after, undone] = isCounterBillCounted(bill) ? uncountBill(books, bill) : [books, bill];
    const voidedAt = momentFor(books);
    const voidedBy = actorName && actorName !== "Owner" ? actorName : currentActor().label;
    return [after, { ...undone, approvalStatus: "REJECTED", voidedReason, voidedBy, voidedAt, updatedAt: voidedAt }];
  });
}

export function unvoidQuickBill(billId: string, actorName = "Owner", tenantId?: string): QuickBill | undefined {
  return changeBill(billId, tenantId, (books, bill) => {
    const text = `Restored ${bill.billNumber} by ${actorName}`;
    const [after, counted] = isCounterBillCounted(bill) ? [books, bill] : countBill(books, bill, text);
    const { voidedReason: _reason, voidedBy: _by, voidedAt: _at, ...restored } = counted;
    return [after, { ...restored, approvalStatus: "APPROVED", updatedAt: momentFor(books) }];
  });
}

export function softDeleteQuickBill(
  billId: string,
  deletedBy = "Owner",
  tenantId?: string,
): RecycleBinEntry | undefined {
  return changeAround(tenantId, "bills", billId, (books, bill) => {
    const [after, undone] = isCounterBillCounted(bill) ? uncountBill(books, bill) : [books, bill];
    return binned({ ...after, bills: without(after.bills, bill) }, momentFor(books), {
      originalId: bill.id,
      originalType: "BILL",
      businessId: businessOf(tenantId),
      title: `${bill.billNumber} · ${bill.customerName}`,
      subtitle: `${bill.items?.length ?? 0} item(s) · ${bill.paymentMode}`,
      amount: bill.grandTotal,
      deletedBy,
      payload: undone,
    });
  });
}

/** Who may take a bill on credit, and what each of them owes the whole shop. */
export const getKhataHolders = (tenantId?: string): readonly KhataHolder[] =>
  withOutsideKhatas(readBooks(tenantId).customers, businessOf(tenantId));

/** The same without this bill: a correction puts its credit on top of that. */
export function khataWithoutBill(billId: string, tenantId?: string): readonly KhataHolder[] {
  const books = readBooks(tenantId);
  const bill = books.bills.find(({ id }) => id === billId);
  const { customers } = bill && isCounterBillCounted(bill) ? unpostBill(books, bill)[0] : books;
  return withOutsideKhatas(customers, businessOf(tenantId));
}

/** What the customer of a bill on credit owes in all; below zero what is kept for him. */
export function khataBalanceOf(
  bill: Pick<QuickBill, "udhaarAmount" | "customerName" | "customerPhone" | "khataPosting" | "isOnPlan">,
  tenantId?: string,
): number | undefined {
  if (!(bill.udhaarAmount > 0)) return undefined;
  const account = findAccount(readBooks(tenantId).customers, {
    id: bill.khataPosting?.accountId,
    name: bill.customerName,
    phone: bill.customerPhone,
  });
  const balance = account && wholeBalance(account, businessOf(tenantId));
  // Below what a plan still asks for, an empty khata would say that nothing is due.
  return bill.isOnPlan ? balance || undefined : balance;
}

/** Takes the goods off the shelf and puts the credit on the khata. */
export function countBill(books: DukanState, bill: QuickBill, text?: string): [DukanState, QuickBill] {
  const [stockOverrides, stockIds] = moveStock(books.stockOverrides, null, bill);
  const sold = stockIds || bill.stockIds ? { ...bill, stockIds } : bill;
  const note = creditNoteOf(sold);
  return postBill({ ...books, stockOverrides }, sold, text ? { ...note, text } : note, newId("cust", 3));
}

export function uncountBill(books: DukanState, bill: QuickBill): [DukanState, QuickBill] {
  const [stockOverrides] = moveStock(books.stockOverrides, bill, null);
  return unpostBill({ ...books, stockOverrides }, bill);
}

function changeBill(
  billId: string,
  tenantId: string | undefined,
  change: (books: DukanState, bill: QuickBill) => readonly [DukanState, QuickBill],
): QuickBill | undefined {
  return changeAround(tenantId, "bills", billId, (books, bill) => {
    const [after, next] = change(books, bill);
    return [{ ...after, bills: replaced(after.bills, bill, next) }, next];
  });
}

const lineTotal = ({ price, quantity }: QuickBillItem): number =>
  roundPaise(parseAmount(price) * parseAmount(quantity));

/** What the khata remembers of a bill with credit. */
function creditNoteOf(bill: QuickBill): CreditNote {
  if (!(bill.udhaarAmount > 0)) return { at: bill.createdAt };
  const { billNumber, createdAt, items = [], grandTotal, cashPaid, upiPaid, udhaarAmount } = bill;
  const paidAmount = Math.max(0, roundPaise(cashPaid + upiPaid));
  const what = items.map((item) => `${item.name} x${item.quantity} (${formatInr(lineTotal(item))})`).join(", ");
  const record: UdhaarBillRecord = {
    billNumber,
    dateIso: createdAt,
    items: items.map((item) => ({
      name: item.name,
      quantity: item.quantity,
      price: item.price,
      total: lineTotal(item),
    })),
    grandTotal,
    cashPaid,
    upiPaid,
    paidAmount,
    udhaarAmount,
    note: [billNumber, what].filter(Boolean).join(" · "),
  };
  const figures = `Paid ${formatInr(paidAmount)} · Due ${formatInr(udhaarAmount)}`;
  return { at: createdAt, text: `${billNumber} · ${what || "POS Credit Bill"} · ${figures}`, record };
}
