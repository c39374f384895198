/** The vendor khata's document, and the two records that several operations add to it. */
import { nowIso } from "../../shared/clock.ts";
import { raiseEvent } from "../../shared/events.ts";
import { cleanBizId, newId } from "../../shared/ids.ts";
import { prepend, replaced, withoutHoles } from "../../shared/lists.ts";
import { parseAmount } from "../../shared/money.ts";
import { last10 } from "../../shared/phones.ts";
import { type Step, takeStep } from "../../utils/books/bookSteps.ts";
import { defineBook } from "../../utils/documents/index.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import { balanceWith, findVendor } from "./vendorKhataRules.ts";
import type { RawMaterialSupplier, RawMaterialSupplierState, SupplierPaymentVoucher } from "./vendorKhataTypes.ts";

export const RAW_MATERIAL_SUPPLIERS_UPDATED_EVENT = "zr-raw-material-suppliers-updated";

export const RAW_MATERIAL_SUPPLIER_CATEGORIES = [
  "Chicken Wala",
  "Mutton Wala",
  "Sabji Wala",
  "Doodh Wala",
  "Paneer Wala",
  "Kirana / Masale Wala",
] as const;

const lists = ["suppliers", "purchases", "payments"] as const;

export const blank = (businessId: string): RawMaterialSupplierState => ({
  businessId,
  nextVoucherNumber: 1001,
  customCategories: [],
  suppliers: [],
  purchases: [],
  payments: [],
});

function complete(found: Record<string, unknown>, businessId: string): RawMaterialSupplierState {
  const listsFound = [...lists, "customCategories"].map((list) => [list, withoutHoles(found[list])]);
  return {
    ...blank(businessId),
    ...Object.fromEntries(listsFound),
    nextVoucherNumber: parseAmount(found.nextVoucherNumber) || 1001,
  };
}

export const book = defineBook<RawMaterialSupplierState>({
  keyOf: (businessId) => `zr_${cleanBizId(businessId)}_raw_material_suppliers_v1`,
  isKey: (key) => /^zr_.+_raw_material_suppliers_v1$/.test(key),
  blank,
  complete,
  backup: "shop",
  reset: "clearSuppliers",
});

book.subscribe((businessId) => raiseEvent(RAW_MATERIAL_SUPPLIERS_UPDATED_EVENT, { businessId }));

const handedOver = new Set<string>();

/** Gives the restaurant's books their copy: vendors are paid from the restaurant's drawer. */
export function handOver(businessId: string, isRestored = false): void {
  RestaurantOmniEngine.syncRawMaterialState(businessId, book.read(businessId), isRestored);
  handedOver.add(businessId);
}

/** Changes the khata, also in the restaurant's copy. */
export function change<Result>(businessId: string, step: Step<RawMaterialSupplierState, Result>): Result {
  // The restaurant sees what was deleted by comparing with what it got last, so it gets the state before that too.
  if (!handedOver.has(businessId)) handOver(businessId);
  const result = takeStep(book, businessId, step);
  handOver(businessId);
  return result;
}

/** Puts a saved khata in the place of the business's own; a number that a vendor holds is never given again. */
export function restoreVendorKhata(businessId: string, saved: RawMaterialSupplierState): void {
  // A reset may have emptied the khata since. What comes back after one counts as brought back only if that was seen.
  handOver(businessId);
  const khata = complete({ ...saved }, businessId);
  const { nextVoucherNumber } = book.read(businessId);
  book.replace(businessId, {
    ...khata,
    nextVoucherNumber: Math.max(khata.nextVoucherNumber, nextVoucherNumber),
  });
}

export const categoriesOf = (state: RawMaterialSupplierState): string[] => [
  ...new Set([...RAW_MATERIAL_SUPPLIER_CATEGORIES, ...state.customCategories]),
];

export interface VendorInput {
  name: string;
  mobile: string;
  category: string;
  note?: string;
}

/** Finds the vendor, who may tell a missing mobile or a note, or opens an account. */
export function withVendor(
  before: RawMaterialSupplierState,
  input: VendorInput,
): [RawMaterialSupplierState, RawMaterialSupplier] {
  const name = input.name.trim();
  const mobile = input.mobile?.trim() ?? "";
  const category = input.category?.trim() || "Kirana / Masale Wala";
  const note = input.note?.trim() || undefined;
  const isNew = !categoriesOf(before).includes(category);
  const state = isNew ? { ...before, customCategories: [...before.customCategories, category] } : before;

  const known = findVendor(state.suppliers, name, mobile);
  if (known) {
    const takesMobile = mobile && last10(known.mobile).length < 10;
    const vendor = { ...known, mobile: takesMobile ? mobile : known.mobile, note: note ?? known.note };
    return [{ ...state, suppliers: replaced(state.suppliers, known, vendor) }, vendor];
  }
  const vendor = { id: newId("rsup", 4), name, mobile, category, note, createdAt: nowIso() };
  return [{ ...state, suppliers: prepend(vendor, state.suppliers) }, vendor];
}

type VoucherInput = Omit<
  SupplierPaymentVoucher,
  "id" | "voucherNumber" | "totalBillBefore" | "paidTillDateAfter" | "remainingBalanceAfter"
>;

/** Numbers only grow: a deleted voucher's number is never given again. */
export function withVoucher(
  state: RawMaterialSupplierState,
  vendor: RawMaterialSupplier,
  input: VoucherInput,
): [RawMaterialSupplierState, SupplierPaymentVoucher] {
  const voucher: SupplierPaymentVoucher = {
    id: newId("rpay", 4),
    voucherNumber: `VPV-${state.nextVoucherNumber}`,
    ...input,
    ...balanceWith(state, vendor.id, input.amount),
  };
  const nextVoucherNumber = state.nextVoucherNumber + 1;
  return [{ ...state, nextVoucherNumber, payments: prepend(voucher, state.payments) }, voucher];
}
