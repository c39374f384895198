/**
 * The vendor khata: what was bought on credit from whom, and every instalment as a numbered voucher.
 * A payment is also a petty expense of the counter, and what is bought becomes kitchen stock.
 */

import { nowIso } from "../../shared/clock.ts";
import { todayKey, toLocalDateKey } from "../../shared/days.ts";
import { newId } from "../../shared/ids.ts";
import { groupedBy, oncePerVersions, prepend, replaced } from "../../shared/lists.ts";
import { formatInr, parseAmount, roundPaise, roundRupee, sumOf } from "../../shared/money.ts";
import { nameKey, shortPhoneKey } from "../../shared/phones.ts";
import { Refused } from "../../shared/refused.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { asCounted } from "../../utils/dukanStoreEngine/shelving.ts";
import { fileCosts } from "../account/shelf.ts";
import { bookPayout, undoPayout } from "../payoutExpenses.ts";
import { KitchenInventoryEngine } from "./kitchenInventoryEngine.ts";
import { blank, book, categoriesOf, change, type VendorInput, withVendor, withVoucher } from "./vendorKhataBook.ts";
import { findVendor, itemLedger, supplierSummaries } from "./vendorKhataRules.ts";
import type {
  MultiItemPurchaseInput,
  PurchaseEntryInput,
  RawMaterialPurchaseEntry,
  RawMaterialSupplier,
  RawMaterialSupplierState,
  SupplierPaymentInput,
  SupplierPaymentVoucher,
  VendorItemSummary,
} from "./vendorKhataTypes.ts";

export { RAW_MATERIAL_SUPPLIER_CATEGORIES, RAW_MATERIAL_SUPPLIERS_UPDATED_EVENT } from "./vendorKhataBook.ts";
export { normalizeSupplierMobile, normalizeSupplierName } from "./vendorKhataRules.ts";
export type * from "./vendorKhataTypes.ts";

export const RawMaterialSupplierEngine = {
  ensureCleanBlankTenant,
  getState: (businessId: string) => book.read(businessId),
  getCategories: (businessId: string) => categoriesOf(book.read(businessId)),
  addCustomCategory,
  mobileOfAnother,
  addSupplier,
  renameSupplier,
  deleteSupplier,
  addPurchaseEntry,
  addMultiItemPurchaseBill,
  recordSupplierPayment,
  deletePurchaseEntry,
  takeGoodsBack,
  deletePaymentEntry,
  putPayment,
  getSupplierSummaries: (businessId: string) => supplierSummaries(book.read(businessId)),
  getItemLedger,
};

/** Opens a business that starts empty. It replaces the khata: call it only for one without records. */
function ensureCleanBlankTenant(businessId: string): RawMaterialSupplierState {
  return change(businessId, () => [blank(businessId), blank(businessId)]);
}

function addCustomCategory(businessId: string, typed: string): string[] {
  const category = typed.trim();
  return change(businessId, (state) => {
    const known = categoriesOf(state);
    const isKnown = known.some((one) => one.toLowerCase() === category.toLowerCase());
    if (!category || isKnown) return [state, known];
    return [{ ...state, customCategories: [...state.customCategories, category] }, [...known, category]];
  });
}

/** Asks when a name and a number belong to two people; else the goods of one would stand in the khata of the other. */
function mobileOfAnother(businessId: string, name: string, mobile: string): string | undefined {
  const owner = findVendor(book.read(businessId).suppliers, name, mobile);
  if (!owner || !name.trim() || nameKey(owner.name) === nameKey(name)) return undefined;
  return `${shortPhoneKey(mobile)} ${owner.name} ka number hai, ${name.trim()} ka nahi. Number theek karein, ya ${owner.name} ko chunein.`;
}

function addSupplier(businessId: string, input: VendorInput): RawMaterialSupplier {
  if (!input.name.trim()) throw new Refused("INVALID", "Supplier name is required.");
  return change(businessId, (state) => withVendor(state, input));
}

/** Entries and vouchers keep the name that stood on them. */
function renameSupplier(businessId: string, supplierId: string, name: string, mobile: string): void {
  change(businessId, (state) => {
    const vendor = state.suppliers.find(({ id }) => id === supplierId);
    if (!vendor || (vendor.name === name && vendor.mobile === mobile)) return [state, undefined];
    return [{ ...state, suppliers: replaced(state.suppliers, vendor, { ...vendor, name, mobile }) }, undefined];
  });
}

function deleteSupplier(businessId: string, supplierId: string): void {
  change(businessId, (state) => [
    {
      ...state,
      suppliers: state.suppliers.filter(({ id }) => id !== supplierId),
      purchases: state.purchases.filter((entry) => entry.supplierId !== supplierId),
      payments: state.payments.map((voucher) =>
        voucher.supplierId === supplierId ? { ...voucher, isHidden: true } : voucher,
      ),
    },
    undefined,
  ]);
}

/** Fields of a purchase or payment that name the vendor. */
const vendorFields = (vendor: RawMaterialSupplier, typedMobile?: string) => ({
  supplierId: vendor.id,
  supplierName: vendor.name,
  supplierMobile: vendor.mobile || typedMobile?.trim() || "",
  category: vendor.category,
});

function addPurchaseEntry(
  businessId: string,
  input: PurchaseEntryInput,
): { purchase: RawMaterialPurchaseEntry; upfrontPayment?: SupplierPaymentVoucher } {
  const itemName = input.itemName.trim();
  const purchaseAmount = Math.max(0, roundRupee(parseAmount(input.purchaseAmount)));
  if (!input.supplierName.trim()) throw new Refused("INVALID", "Supplier name is required.");
  if (!itemName) throw new Refused("INVALID", "Raw material / item name is required.");
  if (purchaseAmount === 0) throw new Refused("INVALID", "Purchase amount must be greater than zero.");

  const quantity = Math.max(0.01, parseAmount(input.quantity) || 1);
  const rate = roundRupee(parseAmount(input.ratePerUnit));
  const unit = input.unit?.trim() || "Kg";
  const row = { itemName, quantity, unit, purchaseAmount };
  const ratePerUnit = rate > 0 ? rate : roundRupee(purchaseAmount / quantity);
  const { purchases, upfrontPayment } = bookPurchase(businessId, input, [{ ...row, ratePerUnit }], (date) => ({
    itemName,
    summary: `${quantity} ${unit} ${itemName} (${date}) · ${formatInr(purchaseAmount)}`,
    note: `On purchase: ${itemName}`,
    expenseText: itemName,
    activityText: (vendor) => vendor.category,
  }));
  return { purchase: purchases[0]!, upfrontPayment };
}

function addMultiItemPurchaseBill(businessId: string, input: MultiItemPurchaseInput): Booked & { grandTotal: number } {
  if (!input.supplierName.trim()) throw new Refused("INVALID", "Supplier name is required.");
  const rows = input.items
    .filter((item) => String(item.itemName ?? "").trim() && parseAmount(item.quantity) > 0)
    .map((item): PurchaseRow => {
      const quantity = Math.max(0.01, parseAmount(item.quantity));
      const rate = Math.max(0, parseAmount(item.ratePerUnit));
      const given = item.rowTotal === undefined || item.rowTotal === "" ? Number.NaN : Number(item.rowTotal);
      const purchaseAmount = Math.max(0, roundRupee(Number.isFinite(given) ? given : quantity * rate));
      return {
        itemName: String(item.itemName).trim(),
        quantity,
        unit: item.unit?.trim() || "Kg",
        ratePerUnit: roundPaise(rate > 0 ? rate : purchaseAmount / quantity),
        purchaseAmount,
      };
    });
  if (rows.length === 0) throw new Refused("INVALID", "Add at least one valid item with name and quantity.");
  const grandTotal = sumOf(rows, (row) => row.purchaseAmount);
  if (grandTotal === 0) throw new Refused("INVALID", "Grand total bill amount must be greater than zero.");

  const firstRows = rows.slice(0, 3).map((row) => `${row.quantity} ${row.unit} ${row.itemName}`);
  const itemText = firstRows.join(", ") + (rows.length > 3 ? ` +${rows.length - 3} more` : "");
  const booked = bookPurchase(businessId, input, rows, (date) => ({
    itemName: rows.map((row) => row.itemName).join(", "),
    summary: `${itemText} (${date}) · Bill ${formatInr(grandTotal)}`,
    note: `On multi-item bill (${rows.length} items)`,
    expenseText: itemText,
    activityText: () => `${rows.length} items, Bill ${formatInr(grandTotal)}`,
  }));
  return { ...booked, grandTotal };
}

type PurchaseRow = Pick<RawMaterialPurchaseEntry, "itemName" | "quantity" | "unit" | "ratePerUnit" | "purchaseAmount">;

/** How the payment made along with a purchase speaks of it. */
interface PurchaseTexts {
  itemName: string;
  summary: string;
  note: string;
  expenseText: string;
  activityText(vendor: RawMaterialSupplier): string;
}

interface Booked {
  purchases: RawMaterialPurchaseEntry[];
  upfrontPayment?: SupplierPaymentVoucher | undefined;
  /** What was bought but has no place on the counter's shelf. */
  notOnShelf: string[];
  /** What came in a unit that only the shop can convert: the stock screen asks. */
  unmeasured: string[];
}

function bookPurchase(
  businessId: string,
  input: PurchaseEntryInput | MultiItemPurchaseInput,
  rows: readonly PurchaseRow[],
  textsOn: (purchaseDate: string) => PurchaseTexts,
): Booked {
  const createdAt = nowIso();
  const purchaseDate = input.purchaseDate || todayKey();
  const note = input.note?.trim() || undefined;
  const texts = textsOn(purchaseDate);
  const paidNow = Math.max(0, roundRupee(parseAmount(input.paidNowAmount)));

  type Written = { vendor: RawMaterialSupplier } & Omit<Booked, "notOnShelf" | "unmeasured">;
  const { vendor, purchases, upfrontPayment } = change<Written>(businessId, (before) => {
    const known = before.suppliers.find(({ id }) => id === input.supplierId);
    const typed = { name: input.supplierName, mobile: input.supplierMobile ?? "", category: input.category };
    const [state, vendor] = known ? [before, known] : withVendor(before, typed);
    const billId = rows.length > 1 ? newId("rbill", 4) : undefined;
    const purchases = rows.map((row): RawMaterialPurchaseEntry => {
      const id = newId("rpur", 4);
      return { id, ...vendorFields(vendor, input.supplierMobile), ...row, purchaseDate, billId, createdAt, note };
    });
    const booked = { ...state, purchases: purchases.concat(state.purchases) };
    if (paidNow === 0) return [booked, { vendor, purchases, upfrontPayment: undefined }];
    const [after, upfrontPayment] = withVoucher(booked, vendor, {
      ...vendorFields(vendor, input.supplierMobile),
      itemName: texts.itemName,
      linkedPurchaseId: purchases[0]!.id,
      linkedPurchaseSummary: texts.summary,
      amount: paidNow,
      mode: input.paidNowMode || "CASH",
      paymentDate: purchaseDate,
      paidBy: input.paidBy?.trim() || "Owner / Admin",
      paidTo: input.paidTo?.trim() || vendor.name,
      createdAt,
      note: [texts.note, note].filter(Boolean).join(" · "),
    });
    return [after, { vendor, purchases, upfrontPayment }];
  });

  if (upfrontPayment) {
    const expenseNote = `Supplier Payout (${upfrontPayment.voucherNumber}): ${vendor.name} · ${texts.expenseText}`;
    payOut(businessId, upfrontPayment, expenseNote, ` (${texts.activityText(vendor)})`);
  }
  KitchenInventoryEngine.addStockFromSupplierPurchase(businessId, purchases, vendor.name);
  return { purchases, upfrontPayment, ...fillShelf(businessId, purchases) };
}

/**
 * A counter sells what it buys: the item of the same name has that much more on the shelf, at the average of what it cost.
 * Answers what has no place there, and what came in a unit of which the shelf does not know yet how much it holds.
 */
function fillShelf(
  businessId: string,
  purchases: readonly RawMaterialPurchaseEntry[],
  move = DukanStoreEngine.receiveGoods,
): { notOnShelf: string[]; unmeasured: string[] } {
  const items = Object.values(DukanStoreEngine.getState(businessId).stockOverrides);
  const byName = groupedBy(items, ({ name }) => nameKey(name));
  const byPurchase = new Map(items.flatMap(({ id, bought = [] }) => bought.map((purchase) => [purchase.id, id])));
  // Wire is sold by the metre and by the kilo under one name.
  const placeFor = (name: string, unit: string): string | undefined => {
    const namesakes = byName.get(nameKey(name)) ?? [];
    const sameUnit = namesakes.findLast((item) => asCounted(item, 1, unit) === 1);
    return (sameUnit ?? namesakes.findLast((item) => asCounted(item, 1, unit)) ?? namesakes.at(-1))?.id;
  };
  const filled = new Set<string>();
  const notOnShelf: string[] = [];
  const unmeasured: string[] = [];
  for (const { id, itemName, quantity, unit, purchaseAmount: sum, createdAt } of purchases) {
    // What goes back leaves the item onto which it came, whatever that is called by now.
    const itemId = byPurchase.get(id) ?? placeFor(itemName, unit);
    if (!itemId) notOnShelf.push(itemName);
    else filled.add(itemId);
    if (!itemId || !(quantity > 0)) continue;
    if (!move(itemId, { id, quantity, unit, sum, day: toLocalDateKey(createdAt) }, businessId))
      unmeasured.push(`${itemName} (${unit})`);
  }
  fileCosts(businessId, [...filled]);
  return { notOnShelf, unmeasured };
}

function payOut(businessId: string, voucher: SupplierPaymentVoucher, expenseNote: string, what = ""): void {
  const { voucherNumber, amount, mode, createdAt, supplierName, remainingBalanceAfter } = voucher;
  const remaining = formatInr(remainingBalanceAfter);
  bookPayout(businessId, {
    number: voucherNumber,
    category: "SAMAN_PURCHASE",
    amount,
    mode,
    note: expenseNote,
    createdAt,
    activity: {
      type: "SUPPLIER_PAYOUT",
      summary: `Paid ${formatInr(amount)} (${mode}) to ${supplierName}${what} · Remaining ${remaining}`,
      person: supplierName,
    },
  });
}

/** An instalment (kist); without a purchase named it goes to the vendor's last one. */
function recordSupplierPayment(businessId: string, input: SupplierPaymentInput): SupplierPaymentVoucher {
  const voucher = change(businessId, (state) => {
    const vendor = state.suppliers.find(({ id }) => id === input.supplierId);
    if (!vendor) throw new Refused("NOT_FOUND", "Supplier account not found.");
    const amount = Math.max(0, roundRupee(parseAmount(input.amount)));
    if (amount === 0) throw new Refused("INVALID", "Payment amount must be greater than zero.");
    const linked = state.purchases.find(
      (entry) => entry.supplierId === vendor.id && (!input.linkedPurchaseId || entry.id === input.linkedPurchaseId),
    );
    return withVoucher(state, vendor, {
      ...vendorFields(vendor),
      itemName: input.itemName?.trim() || linked?.itemName,
      linkedPurchaseId: linked?.id,
      linkedPurchaseSummary:
        linked &&
        `${linked.quantity} ${linked.unit} ${linked.itemName} (${linked.purchaseDate}) · Bill ${formatInr(linked.purchaseAmount)}`,
      amount,
      mode: input.mode || "CASH",
      paymentDate: input.paymentDate || todayKey(),
      paidBy: input.paidBy?.trim() || "Owner / Admin",
      paidTo: input.paidTo?.trim() || vendor.name,
      createdAt: nowIso(),
      note: input.note?.trim() || undefined,
    });
  });
  const { voucherNumber, supplierName, category } = voucher;
  const what = `Supplier Kist (${voucherNumber}): ${supplierName} (${category})`;
  payOut(businessId, voucher, [what, input.note].filter(Boolean).join(" · "));
  return voucher;
}

/** Its goods never came, or went back: they leave the shelf again. */
function deletePurchaseEntry(businessId: string, purchaseId: string): void {
  const deleted = change(businessId, (state) => [
    { ...state, purchases: state.purchases.filter(({ id }) => id !== purchaseId) },
    state.purchases.filter(({ id }) => id === purchaseId),
  ]);
  fillShelf(businessId, deleted, DukanStoreEngine.returnGoods);
}

/** Before the khata is emptied: what was only tried out never reached the shelf. */
function takeGoodsBack(businessId: string): void {
  fillShelf(businessId, book.read(businessId).purchases, DukanStoreEngine.returnGoods);
}

/** The cash was never paid, so its petty expense goes to the recycle bin too. */
function deletePaymentEntry(businessId: string, paymentId: string): void {
  const voucher = change(businessId, (state) => [
    { ...state, payments: state.payments.filter(({ id }) => id !== paymentId) },
    state.payments.find(({ id }) => id === paymentId),
  ]);
  if (!voucher) return;
  const { voucherNumber: number, supplierName: person, createdAt } = voucher;
  undoPayout(businessId, { number, person, category: "SAMAN_PURCHASE", createdAt }, voucher);
}

/** A payment as the drawer has it: brought back from the recycle bin, or with its amount put right. */
function putPayment(businessId: string, voucher: SupplierPaymentVoucher): void {
  change(businessId, (state) => {
    const known = state.payments.find(({ id }) => id === voucher.id);
    const payments = known ? replaced(state.payments, known, voucher) : prepend(voucher, state.payments);
    return [{ ...state, payments }, undefined];
  });
}

/** What each item of a vendor came to and what of it is paid, newest item first. */
function getItemLedger(businessId: string, supplierId: string): VendorItemSummary[] {
  return itemLedgerOf(book.read(businessId), supplierId);
}

const itemLedgerOf = oncePerVersions((khata: RawMaterialSupplierState, vendorId: string) => {
  const isOwn = ({ supplierId }: { supplierId: string }) => supplierId === vendorId;
  return itemLedger(khata.purchases.filter(isOwn), khata.payments.filter(isOwn));
});
