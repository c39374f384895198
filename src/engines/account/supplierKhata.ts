/** Each supplier's khata as one list, whichever book its lines stand in. */
import { roundPaise, sumOf } from "../../shared/money.ts";
import { DUKAN_STORE_UPDATED_EVENT } from "../../utils/dukanStoreEngine/index.ts";
import { withBalances } from "../../utils/parties/khata.ts";
import { KITCHEN_INVENTORY_UPDATED_EVENT, KitchenInventoryEngine } from "../rawMaterials/kitchenInventoryEngine.ts";
import {
  RAW_MATERIAL_SUPPLIERS_UPDATED_EVENT,
  RawMaterialSupplierEngine,
} from "../rawMaterials/rawMaterialSupplierEngine.ts";
import { SUPPLIERS_UPDATED_EVENT, type SupplierLedgerEntry, supplierEngine } from "../suppliers/index.ts";
import { type Creditor, findSupplier } from "./suppliers.ts";

/** On which a screen reads the suppliers again. */
export const SUPPLIER_EVENTS = [
  SUPPLIERS_UPDATED_EVENT,
  RAW_MATERIAL_SUPPLIERS_UPDATED_EVENT,
  KITCHEN_INVENTORY_UPDATED_EVENT,
  DUKAN_STORE_UPDATED_EVENT,
].join(" ");

/** Oldest first, ending on what is owed now. */
export function supplierLines(businessId: string, supplierId: string): SupplierLedgerEntry[] {
  const supplier = findSupplier(businessId, supplierId);
  if (!supplier) return [];
  const office = supplier.office ? supplierEngine.getSupplierLedger(businessId, supplier.office.id) : [];
  if (!supplier.vendor && !supplier.kitchen) return withBalances(office, "credit");
  const lines = [...office, ...vendorLines(businessId, supplier)].toSorted((a, b) =>
    a.entryDate < b.entryDate ? -1 : 1,
  );
  // Goods and payments of a vendor who was merged or deleted stay in his balance.
  const earlier = roundPaise(supplier.due - sumOf(lines, ({ credit }) => credit) + sumOf(lines, ({ debit }) => debit));
  return withBalances(lines, "credit", earlier);
}

function vendorLines(businessId: string, supplier: Creditor) {
  const { purchases, payments } = RawMaterialSupplierEngine.getState(businessId);
  const { supplierPurchases, supplierPayments } = KitchenInventoryEngine.getState(businessId);
  const ids = new Set([supplier.vendor?.id, supplier.kitchen?.id]);
  const isOwn = ({ supplierId }: { supplierId: string }) => ids.has(supplierId);
  const lineOf = (line: Pick<SupplierLedgerEntry, "id" | "entryType" | "referenceId" | "debit" | "credit"> & Said) => ({
    ...line,
    businessId,
    supplierId: supplier.id,
    supplierCode: supplier.supplierCode,
    supplierName: supplier.name,
    referenceType: line.entryType,
    runningBalance: 0,
    createdByUserId: "",
    createdByUserName: "",
  });
  return [
    ...purchases.filter(isOwn).map((bought) =>
      lineOf({
        id: bought.id,
        entryType: "PURCHASE_INVOICE",
        referenceId: bought.itemName,
        entryDate: bought.purchaseDate,
        createdAt: bought.createdAt,
        description: [`${bought.quantity} ${bought.unit}`, bought.note].filter(Boolean).join(" · "),
        debit: 0,
        credit: bought.purchaseAmount,
      }),
    ),
    ...payments.filter(isOwn).map((paid) =>
      lineOf({
        id: paid.id,
        entryType: "SUPPLIER_PAYMENT",
        referenceId: paid.voucherNumber,
        entryDate: paid.paymentDate,
        createdAt: paid.createdAt,
        description: [`Paid via ${paid.mode}`, paid.note].filter(Boolean).join(" · "),
        debit: paid.amount,
        credit: 0,
      }),
    ),
    ...supplierPurchases.filter(isOwn).map(({ id, date, createdAt, items, quantity, billAmount }) =>
      lineOf({
        id,
        entryType: "PURCHASE_INVOICE",
        referenceId: items,
        entryDate: date,
        createdAt,
        description: quantity,
        debit: 0,
        credit: billAmount,
      }),
    ),
    ...supplierPayments.filter(isOwn).map(({ id, date, createdAt, paymentMode, note, amount }) =>
      lineOf({
        id,
        entryType: "SUPPLIER_PAYMENT",
        referenceId: "Kitchen",
        entryDate: date,
        createdAt,
        description: [`Paid via ${paymentMode}`, note].filter(Boolean).join(" · "),
        debit: amount,
        credit: 0,
      }),
    ),
  ] as SupplierLedgerEntry[];
}

type Said = Pick<SupplierLedgerEntry, "entryDate" | "createdAt" | "description">;
