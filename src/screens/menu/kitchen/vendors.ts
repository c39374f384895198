/** The kitchen's vendors: what they sell, how they are paid, and one vendor's ledger. */
import type { KitchenInventoryState } from "../../../engines/rawMaterials/kitchenInventoryTypes.ts";
import { roundPaise, sumOf } from "../../../shared/money.ts";

/**
 * NewVendorDialog and newPurchase start with values from this list written out as text; rename one
 * here and they must follow.
 */
export const vendorCategories = ["Kirana Supplier", "Chicken Supplier", "Mutton Supplier", "Sabzi & Dairy"];

/**
 * No credit here, because paying off a balance needs real money; payModes adds it for purchases.
 */
export const paidModes = [
  { value: "UPI", label: "UPI" },
  { value: "CASH", label: "Cash" },
  { value: "BANK_TRANSFER", label: "Bank Transfer" },
];
/**
 * paidNow compares with the exact value "CREDIT"; the labels can change freely, the values cannot.
 */
export const payModes = [
  { value: "CASH", label: "Cash" },
  { value: "UPI", label: "UPI" },
  { value: "BANK_TRANSFER", label: "Bank Transfer" },
  { value: "CREDIT", label: "Udhaar (Credit)" },
];

/**
 * Rounded after adding up, so that fractions like 0.1 + 0.2 leave no stray digits. The due sum
 * comes from the stored balances, not from purchased less paid.
 */
export const vendorTotals = ({ suppliers }: Pick<KitchenInventoryState, "suppliers">) => ({
  purchased: roundPaise(sumOf(suppliers, ({ totalPurchased }) => totalPurchased)),
  paid: roundPaise(sumOf(suppliers, ({ totalPaid }) => totalPaid)),
  due: roundPaise(sumOf(suppliers, ({ remainingBalance }) => remainingBalance)),
});

export interface VendorEntry {
  id: string;
  date: string;
  text: string;
  note: string;
  /**
   * One of the two amounts is 0 in each entry, depending on whether it is a purchase or a payment.
   */
  purchased: number;
  paid: number;
}

/** Purchases and payments of one vendor, the latest first. */
export function vendorLedger(
  { supplierPurchases, supplierPayments }: Pick<KitchenInventoryState, "supplierPurchases" | "supplierPayments">,
  vendorId: string,
): VendorEntry[] {
  const purchases = supplierPurchases.filter(({ supplierId }) => supplierId === vendorId);
  const payments = supplierPayments.filter(({ supplierId }) => supplierId === vendorId);
  // createdAt travels beside the entry only to order entries of the same day, and is dropped at
  // the end.
  const entries = [
    ...purchases.map(({ id, date, items, quantity, billAmount, createdAt }) => ({
      createdAt,
      entry: { id, date, text: items, note: quantity, purchased: billAmount, paid: 0 },
    })),
    ...payments.map(({ id, date, amount, paymentMode, note, createdAt }) => ({
      createdAt,
      entry: { id, date, text: `Payment (${paymentMode})`, note: note ?? "", purchased: 0, paid: amount },
    })),
  ];
  // Sorting in place is harmless to the state, since entries is a new array. Days are compared as
  // text, so a later day must also sort later as text.
  return entries
    .sort((a, b) => b.entry.date.localeCompare(a.entry.date) || b.createdAt.localeCompare(a.createdAt))
    .map(({ entry }) => entry);
}
