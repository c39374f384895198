/** Kachha maal as its screen shows it, and a purchase as somebody typed it. */
import type { RawMaterial, RawMaterialPurchaseInput } from "../../../engines/rawMaterials/kitchenInventoryTypes.ts";
import { type DayKey, todayKey } from "../../../shared/days.ts";
import { parseAmount, roundPaise } from "../../../shared/money.ts";

/**
 * The limit itself counts as low: with an alert at 5, a stock of 5 is low and 5.5 is not.
 */
export const isLow = ({ availableQty, minAlertQty }: RawMaterial): boolean => availableQty <= minAlertQty;

export function findMaterials(materials: readonly RawMaterial[], search: string): readonly RawMaterial[] {
  const text = search.trim().toLowerCase();
  // A blank search gives back the very array it got, not a copy, so callers must not change the
  // result in place.
  if (!text) return materials;
  return materials.filter(({ name, masalaName = "", lastSupplierName = "" }) =>
    [name, masalaName, lastSupplierName].some((words) => words.toLowerCase().includes(text)),
  );
}

/** The choice that asks for a name of one's own. */
export const customMaterial = "__CUSTOM__";

export interface PurchaseFields {
  /**
   * Either a material's name or customMaterial; only in the latter case does customName count.
   */
  material: string;
  customName: string;
  masalaName: string;
  unit: string;
  quantity: string;
  rate: string;
  vendorName: string;
  vendorPhone: string;
  vendorCategory: string;
  date: DayKey;
  /**
   * Typed text; "0" or nothing means paid in full, unless the mode is CREDIT.
   */
  paid: string;
  mode: string;
}

/**
 * A function and not a constant, so that the date is taken when the form is opened and each form
 * gets its own object.
 */
export const newPurchase = (): PurchaseFields => ({
  material: "Rice",
  customName: "",
  masalaName: "",
  unit: "kg",
  quantity: "10",
  rate: "65",
  vendorName: "",
  vendorPhone: "",
  vendorCategory: "Kirana Supplier",
  date: todayKey(),
  paid: "0",
  mode: "CASH",
});

const nameOf = ({ material, customName }: PurchaseFields): string =>
  (material === customMaterial ? customName : material).trim();

/**
 * Tests the name that will be saved, so a custom "Chaat Masala" counts as much as the listed
 * "Masale".
 */
export const isMasala = (fields: PurchaseFields): boolean => /masal/i.test(nameOf(fields));

/**
 * Rounded after multiplying: 2.5 at 68.5 gives 171.25. paidNow takes its upper limit from here, so
 * the payment cannot exceed the total.
 */
export const purchaseTotal = ({ quantity, rate }: PurchaseFields): number =>
  roundPaise(parseAmount(quantity) * parseAmount(rate));

/** Nothing on credit; else what was typed, and the whole total when nothing was. */
export function paidNow(fields: PurchaseFields): number {
  const total = purchaseTotal(fields);
  const typed = parseAmount(fields.paid);
  if (fields.mode === "CREDIT") return 0;
  return typed > 0 ? Math.min(typed, total) : total;
}

/** None without a name and a quantity. */
export function purchaseOf(fields: PurchaseFields): RawMaterialPurchaseInput | undefined {
  const materialName = nameOf(fields);
  const quantity = parseAmount(fields.quantity);
  // Checked after trimming, so a custom name of blanks gives undefined too; callers have to handle
  // that before they book anything.
  if (!materialName || quantity <= 0) return undefined;
  return {
    materialName,
    ...(isMasala(fields) && { masalaName: fields.masalaName.trim() }),
    unit: fields.unit,
    quantity,
    rate: parseAmount(fields.rate),
    supplierName: fields.vendorName.trim() || "Local Mandi Vendor",
    supplierPhone: fields.vendorPhone.trim(),
    supplierCategory: fields.vendorCategory,
    purchaseDate: fields.date,
    paidAmount: paidNow(fields),
    paymentMode: fields.mode,
  };
}
