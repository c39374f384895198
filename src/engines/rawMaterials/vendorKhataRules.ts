/** What a vendor is owed, in all and item by item. */
import { groupedBy, oncePerVersion } from "../../shared/lists.ts";
import { sumOf } from "../../shared/money.ts";
import { last10, nameKey, shortPhoneKey } from "../../shared/phones.ts";
import { goodsText } from "../../shared/units.ts";
import type {
  RawMaterialPurchaseEntry,
  RawMaterialSupplier,
  RawMaterialSupplierState,
  RawMaterialSupplierSummary,
  SupplierPaymentVoucher,
  VendorItemSummary,
} from "./vendorKhataTypes.ts";

export const normalizeSupplierMobile = last10;
export const normalizeSupplierName = nameKey;

/** As `findAccount`, but telephones of a town, written without its code, tell vendors apart, too. */
export function findVendor(
  suppliers: readonly RawMaterialSupplier[],
  name: string,
  mobile: string,
): RawMaterialSupplier | undefined {
  const key = shortPhoneKey(mobile);
  const hasMobile = (vendor: RawMaterialSupplier) => shortPhoneKey(vendor.mobile) === key;
  const isNamed = (vendor: RawMaterialSupplier) => nameKey(vendor.name) === nameKey(name);
  const isNamesake = (vendor: RawMaterialSupplier) =>
    isNamed(vendor) && (!last10(mobile) || !last10(vendor.mobile) || hasMobile(vendor));
  const sharing = key ? suppliers.filter(hasMobile) : [];
  return sharing.find(isNamed) ?? sharing[0] ?? suppliers.find(isNamesake);
}

/** The vendor's balance once this payment is made. */
export function balanceWith(state: RawMaterialSupplierState, supplierId: string, amount: number) {
  const isOwn = (record: { supplierId: string }) => record.supplierId === supplierId;
  const totalBillBefore = sumOf(state.purchases.filter(isOwn), (entry) => entry.purchaseAmount);
  const paidTillDateAfter = sumOf(state.payments.filter(isOwn), (voucher) => voucher.amount) + amount;
  return {
    totalBillBefore,
    paidTillDateAfter,
    remainingBalanceAfter: Math.max(0, totalBillBefore - paidTillDateAfter),
  };
}

export const supplierSummaries = oncePerVersion((state: RawMaterialSupplierState): RawMaterialSupplierSummary[] => {
  const purchases = groupedBy(state.purchases, (entry) => entry.supplierId);
  const payments = groupedBy(state.payments, (voucher) => voucher.supplierId);
  return state.suppliers.map((vendor) => {
    const bought = purchases.get(vendor.id) ?? [];
    const paid = payments.get(vendor.id) ?? [];
    const totalPurchased = sumOf(bought, (entry) => entry.purchaseAmount);
    const totalPaid = sumOf(paid, (voucher) => voucher.amount);
    return {
      ...vendor,
      totalPurchased,
      totalPaid,
      remainingPayable: Math.max(0, totalPurchased - totalPaid),
      lastPurchaseDate: bought[0]?.purchaseDate ?? null,
      lastPaymentDate: paid[0]?.paymentDate ?? null,
    };
  });
});

/**
 * A bill's payment counts for its rows in order, beginning with the one it was made against. What is more than the bill
 * counts for the vendor's other goods, oldest first: whoever pays the whole khata owes nothing for any item.
 */
export function itemLedger(
  purchases: readonly RawMaterialPurchaseEntry[],
  payments: readonly SupplierPaymentVoucher[],
): VendorItemSummary[] {
  const paidOf = new Map<RawMaterialPurchaseEntry, number>();
  const paidByName = new Map<string, number>();
  const add = <Key>(sums: Map<Key, number>, key: Key, amount: number) => sums.set(key, (sums.get(key) ?? 0) + amount);

  const oldestFirst = purchases.toReversed();
  for (const payment of payments.toReversed()) {
    const linked = purchases.find(({ id }) => id === payment.linkedPurchaseId);
    if (!linked) {
      add(paidByName, nameKey(payment.itemName), payment.amount);
      continue;
    }
    const isOnBill = (entry: RawMaterialPurchaseEntry) => linked.billId && entry.billId === linked.billId;
    const others = oldestFirst.filter((entry) => !isOnBill(entry));
    let left = payment.amount;
    // Each row takes what is open on it, so one that comes up again takes nothing more.
    for (const row of [linked, ...purchases.filter(isOnBill), ...others]) {
      const part = Math.min(left, Math.max(0, row.purchaseAmount - (paidOf.get(row) ?? 0)));
      add(paidOf, row, part);
      left -= part;
    }
    if (left > 0) add(paidOf, linked, left);
  }

  const sections = groupedBy(purchases, ({ itemName, category }) => nameKey(itemName || category || "Raw Material"));
  return [...sections].map(([key, entries]) => {
    const purchased = sumOf(entries, (entry) => entry.purchaseAmount);
    const paid = sumOf(entries, (entry) => paidOf.get(entry) ?? 0) + (paidByName.get(key) ?? 0);
    const { itemName, category } = entries[0]!;
    return {
      itemName: itemName || category || "Raw Material",
      quantity: goodsText(entries.toReversed()),
      purchased,
      paid,
      remaining: Math.max(0, purchased - paid),
    };
  });
}
