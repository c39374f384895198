/** How deliveries become stock, and what a vendor is owed for them. */
import { prepend, replaced } from "../../shared/lists.ts";
import { parseAmount, roundPaise } from "../../shared/money.ts";
import type { KitchenVendor, RawMaterial } from "./kitchenInventoryTypes.ts";
import { convertUnit } from "./units.ts";

export const atLeast = (least: number, value: unknown): number => Math.max(least, parseAmount(value));
/** Quantities to the gram. */
export const measured = (quantity: number): number => Math.round(quantity * 1000) / 1000;

export const sameText = (a = "", b = ""): boolean => a.trim().toLowerCase() === b.trim().toLowerCase();

/** "Masale (Garam Masala)" */
export const nameOfMaterial = ({ name, masalaName }: Pick<RawMaterial, "name" | "masalaName">): string =>
  masalaName ? `${name} (${masalaName})` : name;

export interface Delivery {
  /** The id of a material that is new with this delivery. */
  newId: string;
  name: string;
  masalaName?: string;
  unit: string;
  quantity: number;
  rate: number;
  supplierName: string;
  minAlertQty?: number | string;
  updatedAt: string;
  isSameKind?(known: RawMaterial): boolean;
}

/**
 * Adds to the material of that name that is measured alike, in the unit it is kept in.
 * Packets never add to litres: they are a material of their own.
 */
export function withDelivery(
  materials: readonly RawMaterial[],
  { newId, name, masalaName, unit, quantity, rate, supplierName, minAlertQty, updatedAt, isSameKind }: Delivery,
): [readonly RawMaterial[], RawMaterial] {
  const known = materials.find(
    (material) =>
      sameText(material.name, name) &&
      (isSameKind?.(material) ?? true) &&
      convertUnit(quantity, unit, material.unit) !== undefined,
  );
  if (!known) {
    const material: RawMaterial = {
      id: newId,
      name,
      masalaName,
      unit,
      availableQty: measured(quantity),
      minAlertQty: Math.max(1, parseAmount(minAlertQty) || 5),
      lastRate: roundPaise(rate),
      lastSupplierName: supplierName,
      updatedAt,
    };
    return [prepend(material, materials), material];
  }
  const added = convertUnit(quantity, unit, known.unit)!;
  const material: RawMaterial = {
    ...known,
    availableQty: measured(known.availableQty + added),
    lastRate: rate > 0 ? roundPaise((rate * quantity) / added) : known.lastRate,
    lastSupplierName: supplierName,
    minAlertQty: minAlertQty === undefined ? known.minAlertQty : atLeast(0, minAlertQty),
    updatedAt,
  };
  return [replaced(materials, known, material), material];
}

export function categoryFor(materialName: string): string {
  if (/chicken|leg/i.test(materialName)) return "Chicken Supplier";
  if (/mutton/i.test(materialName)) return "Mutton Supplier";
  return /pyaj|aalu|adrak|nimbu|sabzi/i.test(materialName) ? "Sabzi & Dairy" : "Kirana Supplier";
}

export function withTotals(vendor: KitchenVendor, purchased: number, paid: number): KitchenVendor {
  const totalPurchased = roundPaise(vendor.totalPurchased + purchased);
  const totalPaid = roundPaise(vendor.totalPaid + paid);
  return {
    ...vendor,
    totalPurchased,
    totalPaid,
    remainingBalance: Math.max(0, roundPaise(totalPurchased - totalPaid)),
  };
}
