/** Printing a table's bill and settling it, whole or guest by guest. The one place where restaurant bills are made. */

import { CREDIT_NEEDS_ACCOUNT } from "../../shared/bill.ts";
import { trimmed, wholeRupees, withoutBlanks } from "../../shared/given.ts";
import { newId } from "../../shared/ids.ts";
import { roundRupee } from "../../shared/money.ts";
import { Refused } from "../../shared/refused.ts";
import { stampAfter } from "../../shared/stamps.ts";
import { currentActor } from "../actor.ts";
import { logSettledBillActivity } from "./activity.ts";
import { paymentAtSettlement, totalsAtSettlement } from "./billTotals.ts";
import { changeRestaurant, loadState, type RestaurantDraft } from "./books.ts";
import { holderOf, resolveOrCreateKhataCustomer } from "./khataAccounts.ts";
import { isStanding, takeFromParts } from "./merge/takes.ts";
import { platformOrderLabel } from "./paidBy.ts";
import type { BillSettleOptions, SplitLine } from "./payloads.ts";
import {
  changeSlot,
  closeTicket,
  correctOrder,
  heldOrderName,
  partsAfterPrint,
  resetTableToVacant,
  seated,
  takePendingLines,
  withNothingUnsent,
} from "./slots.ts";
import { isConnected, knowsTime, pushServerImmediate } from "./sync.ts";
import { logSent, sendLines, sendUnsent, unsentHeldName } from "./tickets.ts";
import type {
  OrderPart,
  OrderTake,
  PrintedTerms,
  RestaurantBill,
  RestaurantPaymentMode,
  RestaurantTableSlot,
  TableOrderItem,
  TableOrderType,
} from "./types.ts";

export const getBills = (businessId: string): RestaurantBill[] => loadState(businessId).bills;

function tableOf(books: RestaurantDraft, tableId: string): RestaurantTableSlot {
  const slot = books.find("tables", tableId);
  if (!slot) throw new Refused("NOT_FOUND", "Table not found");
  return slot;
}

/**
 * Two tax invoices must not have one number. A device that has none of its own left and does not hear the server adds
 * its mark, for another till may be giving the same one now.
 */
export function takeBillNumber(books: RestaurantDraft): string {
  const { billNumbers, deviceId, hasHeard } = books.device();
  const isAlone = !hasHeard && !isConnected();
  const isOwn = billNumbers ? billNumbers.length > 0 : isAlone || knowsTime(books.state.businessId);
  const number = books.take("nextBillNumber");
  return isOwn ? String(number) : `${number}-${deviceId.slice(0, 3).toUpperCase()}`;
}

const draftIsBilled: Partial<RestaurantTableSlot> = { heldDraftItems: [], isOnHold: false, heldUpdatedAt: undefined };

/** Fixes the bill's number; printing again keeps it. */
export function markBillPrinted(
  businessId: string,
  tableId: string,
  pendingItems: TableOrderItem[] = [],
  terms: Omit<PrintedTerms, "at"> = { roundOffAdjustment: 0 },
): RestaurantTableSlot {
  return changeRestaurant(businessId, (books) => {
    const slot = tableOf(books, tableId);
    // A new print shows everything that has come to the table by now.
    const taken = takePendingLines(books, slot, pendingItems);
    const withAll = correctOrder(books, { ...taken, status: "OCCUPIED", printedParts: undefined }, []);
    if (withAll.activeItems.length === 0) throw new Refused("INVALID", "No items on table to print bill.");
    return changeSlot(books, withAll, {
      ...draftIsBilled,
      ...seated(slot),
      status: "BILL_PRINTED",
      printedParts: withAll.orderParts?.map((part) => part.id),
      lastBillNumber: slot.lastBillNumber ?? `KV-${takeBillNumber(books)}`,
      printedTerms: { ...terms, at: stampAfter(books.now, slot.printedTerms?.at) },
      startedAt: slot.startedAt ?? books.now,
    });
  });
}

export function settleTableBill(
  businessId: string,
  tableId: string,
  paymentMode: RestaurantPaymentMode,
  options: BillSettleOptions = {},
): RestaurantBill {
  const { bill, kot } = changeRestaurant(businessId, (books) => {
    const there = tableOf(books, tableId);
    const slot = takePendingLines(books, there, options.pendingDraftItems);
    const finalItems = slot.activeItems;
    if (finalItems.length === 0) throw new Refused("INVALID", "Cannot settle empty bill. Add items first.");
    const billNumber = slot.lastBillNumber ?? `KV-${takeBillNumber(books)}`;
    const { orderType } = slot;
    const { platform, externalOrderId } = options;
    const tableLabel = platform ? platformOrderLabel(platform, externalOrderId) : slot.label;
    const nameOf = partNames(there);
    const recorded = finalizeAndRecordBill(books, {
      tableLabel,
      orderType,
      billNumber,
      finalItems,
      paymentMode,
      options,
      ...partsBilled(books, slot, nameOf, finalItems),
    });
    const sent = options.leavesUnsent ? undefined : sendUnsent(books, slot, nameOf);
    closeTable(books, slot);
    return { bill: recorded, kot: sent?.kot };
  });
  pushServerImmediate(businessId);
  if (kot) logSent(businessId, kot);
  logSettledBillActivity(businessId, bill);
  return bill;
}

/** Names that another till gives the same parts as well, when it bills what the counter held for the table. */
const partNames =
  (before: RestaurantTableSlot) =>
  (part: OrderPart): string =>
    (!before.orderParts?.includes(part) && heldOrderName(before, part.lines)) || part.id;

/** What the bill closes and takes. */
function partsBilled(
  books: RestaurantDraft,
  slot: RestaurantTableSlot,
  nameOf: (part: OrderPart) => string,
  items: TableOrderItem[],
): Pick<RestaurantBill, "closedParts" | "takes"> {
  const unbilled = partsAfterPrint(slot);
  const parts = (slot.orderParts ?? []).filter((part) => !unbilled.includes(part));
  // Who bills an order of which he has changed something has still billed the same order as the other till.
  const orders = parts.filter(({ from, lines }) => !from && lines.every(({ qty }) => qty > 0));
  return { closedParts: orders.map(nameOf), takes: takeFromParts(parts, items, recentBills(books), nameOf) };
}

/** Bills of a running order are among the newest. */
const recentBills = ({ state }: RestaurantDraft): RestaurantBill[] => state.bills.slice(0, 300).filter(isStanding);

/** Frees the table; what arrived after the print and is not billed stays. */
function closeTable(books: RestaurantDraft, slot: RestaurantTableSlot): void {
  const unbilled = partsAfterPrint(slot);
  const onTable = new Set(slot.orderParts?.map((part) => part.id));
  const owed = new Set(unbilled.map((part) => part.id));
  const billed = books.state.kots.filter(
    (kot) => !owed.has(kot.id) && (onTable.has(kot.id) || (kot.tableId === slot.id && kot.status !== "SERVED")),
  );
  for (const kot of billed) closeTicket(books, kot, true);
  resetTableToVacant(books, slot, unbilled);
}

/** One guest pays for some of the lines; the last one to pay frees the table and takes a printed number. */
export function settleTableSplitBill(
  businessId: string,
  tableId: string,
  splitItems: SplitLine[],
  paymentMode: RestaurantPaymentMode,
  options: BillSettleOptions = {},
): { bill: RestaurantBill; remainingItemsCount: number } {
  const { kots, ...settled } = changeRestaurant(businessId, (books) => {
    const { pendingDraftItems: pending = [], leavesUnsent } = options;
    let slot = tableOf(books, tableId);
    let held: ReturnType<typeof sendLines> | undefined;
    if (pending.length > 0) {
      // As if it had been sent before: another till may be sending what the counter holds.
      const id = leavesUnsent ? undefined : unsentHeldName(books, slot, pending);
      if (id) held = sendLines(books, slot, pending, { id, note: slot.draftNote });
      slot = held?.slot ?? takePendingLines(books, slot, pending);
      slot = { ...slot, startedAt: slot.startedAt ?? books.now };
      if (slot.status === "VACANT") slot.status = "OCCUPIED";
    }
    // With the first share, for whoever pays first eats, too.
    const sent = leavesUnsent ? undefined : sendUnsent(books, slot);
    slot = sent?.slot ?? withNothingUnsent(slot, books.now);
    const taken = takeLines(slot.activeItems, splitItems);
    if (taken.length === 0) throw new Refused("INVALID", "Split bill ke liye kam se kam 1 item select karein.");

    const takes = takeFromParts(slot.orderParts ?? [], taken, recentBills(books));
    const rest = correctOrder(
      books,
      slot,
      taken.map((line) => ({ ...line, qty: -line.qty })),
      { from: takes.filter(({ lines }) => lines.some(({ qty }) => qty > 0)) },
    );
    const isLast = rest.activeItems.length === 0;
    const after = partsAfterPrint(slot);
    const closed = (slot.orderParts ?? []).filter((part) => !part.from && !after.includes(part));
    const printed = isLast ? slot.lastBillNumber : undefined;
    const bill = finalizeAndRecordBill(books, {
      tableLabel: `${slot.label} (${trimmed(options.splitSuffix) ?? "Split"})`,
      orderType: slot.orderType,
      billNumber: printed ?? `KV-${takeBillNumber(books)}`,
      finalItems: taken,
      paymentMode,
      options,
      ...(isLast && { closedParts: closed.map(({ id }) => id) }),
      takes,
    });
    if (isLast) closeTable(books, slot);
    else changeSlot(books, rest, pending.length > 0 ? { ...draftIsBilled, draftNote: "" } : {});
    return { bill, remainingItemsCount: rest.activeItems.length, kots: [held?.kot, sent?.kot] };
  });
  pushServerImmediate(businessId);
  for (const kot of kots) if (kot) logSent(businessId, kot);
  logSettledBillActivity(businessId, settled.bill);
  return settled;
}

/** Takes the asked portions from the running lines, as far as they go; two askings for one line take in turn. */
function takeLines(running: readonly TableOrderItem[], asked: readonly SplitLine[]): TableOrderItem[] {
  const left = running.map((line) => ({ ...line }));
  return asked.flatMap((line) => {
    const there = left.find(
      (item) =>
        item.qty > 0 &&
        item.dishId === line.dishId &&
        item.portion === line.portion &&
        (line.unitPrice === undefined || item.unitPrice === line.unitPrice),
    );
    const qty = Math.min(there?.qty ?? 0, Number(line.qty) || 0);
    if (!there || qty <= 0) return [];
    there.qty -= qty;
    return [{ ...there, qty }];
  });
}

interface NewBill {
  tableLabel: string;
  orderType: TableOrderType;
  billNumber: string;
  finalItems: TableOrderItem[];
  paymentMode: RestaurantPaymentMode;
  options: BillSettleOptions;
  closedParts?: string[];
  takes?: OrderTake[];
}

export function finalizeAndRecordBill(books: RestaurantDraft, made: NewBill): RestaurantBill {
  const { finalItems, options } = made;
  const totals = totalsAtSettlement(finalItems, options);
  const payment = paymentAtSettlement(totals.grossTotal, made.paymentMode, options);
  const account = payment.udhaarAmount > 0 ? resolveOrCreateKhataCustomer(books, options) : undefined;
  if (payment.udhaarAmount > 0 && !account) throw new Refused("INVALID", CREDIT_NEEDS_ACCOUNT);

  for (const line of finalItems) {
    const dish = books.find("menu", line.dishId);
    if (dish && typeof dish.stockQty === "number") books.sell(dish, line.qty);
  }

  const actor = currentActor();
  const needsApproval = !!books.state.restaurantMeta?.requireAdminApprovalForStaffBills && actor.role === "STAFF";
  if (account && !needsApproval) books.note("khataCustomers", { ...account, lastBillDate: "Today" });
  const packagingCharge = wholeRupees(options.packagingCharge);
  const bill: RestaurantBill = {
    id: newId("rb"),
    billNumber: made.billNumber,
    tableLabel: made.tableLabel,
    orderType: made.orderType,
    platform: options.platform,
    externalOrderId: options.externalOrderId,
    packagingCharge: packagingCharge || undefined,
    platformPayoutAmount:
      options.platformPayoutAmount === undefined ? undefined : roundRupee(Number(options.platformPayoutAmount) || 0),
    onlinePaymentStatus: options.onlinePaymentStatus,
    items: finalItems,
    ...totals,
    discountType: options.discountType,
    discountValue: options.discountValue,
    offerLabel: trimmed(options.offerLabel),
    ...payment,
    customerName: trimmed(options.customerName) ?? account?.name,
    customerPhone: trimmed(options.customerPhone),
    khataCustomerId: options.khataCustomerId,
    ...(account && holderOf(account)),
    approvalStatus: needsApproval ? "PENDING_APPROVAL" : "APPROVED",
    createdByRole: actor.role,
    createdByName: actor.name,
    actorLabel: actor.label,
    ...(!needsApproval && { approvedBy: actor.name, approvedAt: books.now }),
    udhaarApplied: !needsApproval && payment.udhaarAmount > 0,
    createdAt: books.now,
    isToday: true,
    closedParts: made.closedParts,
    takes: made.takes,
  };
  return books.add("bills", withoutBlanks(bill));
}
