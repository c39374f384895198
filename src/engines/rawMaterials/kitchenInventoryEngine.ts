/** The register of a kitchen's raw materials. Everything a vendor delivers ends up here as stock. */
import { nowIso } from "../../shared/clock.ts";
import { todayKey } from "../../shared/days.ts";
import { newId } from "../../shared/ids.ts";
import { findAccount } from "../../shared/khata.ts";
import { prepend, replaced } from "../../shared/lists.ts";
import { parseAmount, roundPaise } from "../../shared/money.ts";
import { nameKey, placeholderPhone } from "../../shared/phones.ts";
import { Refused } from "../../shared/refused.ts";
import { type Step, takeStep } from "../../utils/books/bookSteps.ts";
import { OfflineSyncEngine } from "../../utils/offlineSyncEngine/index.ts";
import { blank, book } from "./kitchenBook.ts";
import type {
  BoughtItem,
  KitchenInventoryState,
  KitchenVendor,
  KitchenVendorPayment,
  KitchenVendorPurchase,
  RawMaterial,
  RawMaterialPurchase,
  RawMaterialPurchaseInput,
} from "./kitchenInventoryTypes.ts";
import { atLeast, categoryFor, measured, sameText, withDelivery, withTotals } from "./kitchenStockRules.ts";
import { isLot, normalizeRawMaterialUnit } from "./units.ts";

export { KITCHEN_INVENTORY_UPDATED_EVENT } from "./kitchenBook.ts";
export type * from "./kitchenInventoryTypes.ts";
export { convertUnit, normalizeRawMaterialUnit } from "./units.ts";

/** Quick choices of a purchase form. */
export const COMMON_RAW_MATERIALS = [
  "Rice",
  "Oil",
  "Aata",
  "Dal",
  "Chicken",
  "Mutton",
  "Leg Piece",
  "Masale",
  "Pyaj",
  "Aalu",
  "Adrak",
  "Nimbu",
] as const;

export const KitchenInventoryEngine = {
  ensureCleanBlankTenant,
  getState: (businessId: string) => book.read(businessId),
  addSupplier,
  renameSupplier,
  recordRawMaterialPurchase,
  adjustRawMaterialStock,
  bulkUpdateDailyRates,
  recordSupplierPurchaseEntry,
  recordSupplierPayment,
  addStockFromSupplierPurchase,
};

const change = <Result>(businessId: string, step: Step<KitchenInventoryState, Result>): Result =>
  takeStep(book, businessId, step);

/** Opens a business that starts empty. It replaces the register: call it only for one without records. */
function ensureCleanBlankTenant(businessId: string): KitchenInventoryState {
  return book.replace(businessId, blank(businessId));
}

function addSupplier(
  businessId: string,
  input: { name: string; phone: string; supplierCategory?: string },
): KitchenVendor {
  const name = input.name.trim();
  if (!name) throw new Refused("INVALID", "Supplier name is required.");
  const phone = input.phone?.trim();
  return change(businessId, (state) => {
    const known = findAccount(state.suppliers, { name, phone });
    if (known) {
      const vendor = phone && known.phone === placeholderPhone ? { ...known, phone } : known;
      return [{ ...state, suppliers: replaced(state.suppliers, known, vendor) }, vendor];
    }
    const vendor = newVendor(name, phone, input.supplierCategory || "Kirana Supplier");
    return [{ ...state, suppliers: prepend(vendor, state.suppliers) }, vendor];
  });
}

/** Purchases and payments keep the name that stood on them. */
function renameSupplier(businessId: string, supplierId: string, name: string, mobile: string): void {
  const phone = mobile || placeholderPhone;
  change(businessId, (state) => {
    const vendor = state.suppliers.find(({ id }) => id === supplierId);
    if (!vendor || (vendor.name === name && vendor.phone === phone)) return [state, undefined];
    return [{ ...state, suppliers: replaced(state.suppliers, vendor, { ...vendor, name, phone }) }, undefined];
  });
}

const newVendor = (name: string, phone: string | undefined, supplierCategory: string): KitchenVendor => ({
  id: newId("ksup", 3),
  name,
  phone: phone || placeholderPhone,
  supplierCategory,
  totalPurchased: 0,
  totalPaid: 0,
  remainingBalance: 0,
  createdAt: nowIso(),
});

/** Puts a delivery on the shelf and, when a vendor is named, on that vendor's ledger. */
function recordRawMaterialPurchase(
  businessId: string,
  input: RawMaterialPurchaseInput,
): { material: RawMaterial; purchase: RawMaterialPurchase; supplier?: KitchenVendor } {
  const createdAt = nowIso();
  const materialName = input.materialName.trim();
  const masalaName = input.masalaName?.trim() || undefined;
  const quantity = atLeast(0.01, input.quantity);
  const rate = atLeast(0, input.rate);
  const totalCost = roundPaise(quantity * rate);
  const paidAmount = Math.min(atLeast(0, input.paidAmount), totalCost);
  const vendorName = input.supplierName?.trim();
  const supplierName = vendorName || "Local Mandi / Cash Vendor";
  const purchaseDate = input.purchaseDate || todayKey();

  const booked = change(businessId, (state) => {
    const [materials, material] = withDelivery(state.materials, {
      newId: newId("raw", 4),
      name: materialName,
      masalaName,
      unit: input.unit,
      quantity,
      rate,
      supplierName,
      minAlertQty: input.minAlertQty,
      updatedAt: createdAt,
      isSameKind: (known) => sameText(known.masalaName, masalaName),
    });
    let after: KitchenInventoryState = { ...state, materials };
    let supplier: KitchenVendor | undefined;
    if (vendorName) {
      const phone = input.supplierPhone?.trim();
      // The vendor who delivers is called by name, whichever of their numbers is on the bill.
      const known =
        findAccount(state.suppliers, { name: vendorName, phone }) ??
        state.suppliers.find((one) => nameKey(one.name) === nameKey(vendorName));
      const vendor = known ?? newVendor(vendorName, phone, input.supplierCategory || categoryFor(materialName));
      supplier = withTotals(vendor, totalCost, paidAmount);
      const suppliers = known ? replaced(state.suppliers, known, supplier) : prepend(supplier, state.suppliers);
      const line = vendorLine(supplier, purchaseDate, createdAt);
      const bill: KitchenVendorPurchase = {
        ...line("sp"),
        items: masalaName ? `${materialName} (${masalaName})` : materialName,
        quantity: `${quantity} ${input.unit}`,
        billAmount: totalCost,
      };
      after = { ...after, suppliers, supplierPurchases: prepend(bill, state.supplierPurchases) };
      if (paidAmount > 0 && input.paymentMode && input.paymentMode !== "CREDIT") {
        const what = masalaName ? `${materialName} - ${masalaName}` : materialName;
        const payment: KitchenVendorPayment = {
          ...line("spay"),
          amount: paidAmount,
          paymentMode: input.paymentMode,
          note: `Paid on purchase (${what})`,
        };
        after = { ...after, supplierPayments: prepend(payment, state.supplierPayments) };
      }
    }
    const purchase: RawMaterialPurchase = {
      id: newId("rmp", 3),
      materialId: material.id,
      materialName,
      masalaName,
      supplierId: supplier?.id,
      supplierName,
      purchaseDate,
      quantity,
      unit: input.unit,
      rate,
      totalCost,
      paidAmount,
      balanceDue: roundPaise(totalCost - paidAmount),
      paymentMode: input.paymentMode || "CREDIT",
      note: input.note?.trim() || undefined,
      createdAt,
    };
    return [
      { ...after, purchases: prepend(purchase, state.purchases) },
      { material, purchase, supplier },
    ];
  });

  OfflineSyncEngine.enqueueOperation(
    "STOCK_UPDATE",
    `Kachha Maal: ${materialName} (${quantity} ${input.unit}) ₹${totalCost}`,
    { materialName, masalaName, supplierName, totalCost, balanceDue: booked.purchase.balanceDue },
    businessId,
  );
  return booked;
}

const vendorLine = (vendor: KitchenVendor, date: string, createdAt: string) => (prefix: string) => ({
  id: newId(prefix, 3),
  supplierId: vendor.id,
  supplierName: vendor.name,
  date,
  createdAt,
});

function adjustRawMaterialStock(businessId: string, materialId: string, difference: number): RawMaterial | null {
  return change(businessId, (state) => {
    const known = state.materials.find(({ id }) => id === materialId);
    if (!known) return [state, null];
    const availableQty = Math.max(0, measured(known.availableQty + parseAmount(difference)));
    const material = { ...known, availableQty, updatedAt: nowIso() };
    return [{ ...state, materials: replaced(state.materials, known, material) }, material];
  });
}

function bulkUpdateDailyRates(
  businessId: string,
  rates: readonly { materialId: string; lastRate: number | string }[],
): number {
  const updatedAt = nowIso();
  const rateOf = new Map(rates.map(({ materialId, lastRate }) => [materialId, roundPaise(atLeast(0, lastRate))]));
  return change(businessId, (state) => {
    let changed = 0;
    const materials = state.materials.map((material) => {
      const lastRate = rateOf.get(material.id) ?? material.lastRate;
      if (lastRate === material.lastRate) return material;
      changed++;
      return { ...material, lastRate, updatedAt };
    });
    return [changed ? { ...state, materials } : state, changed];
  });
}

function recordSupplierPurchaseEntry(
  businessId: string,
  input: { supplierId: string; date?: string; items: string; quantity: string; billAmount: number | string },
): KitchenVendorPurchase {
  return change(businessId, (state) => {
    const vendor = vendorOf(state, input.supplierId);
    const billAmount = atLeast(0, input.billAmount);
    if (billAmount === 0) throw new Refused("INVALID", "Valid purchase bill amount is required.");
    const bill: KitchenVendorPurchase = {
      ...vendorLine(vendor, input.date || todayKey(), nowIso())("sp"),
      items: input.items?.trim() || "Raw Stock Supply",
      quantity: input.quantity?.trim() || "-",
      billAmount,
    };
    const suppliers = replaced(state.suppliers, vendor, withTotals(vendor, billAmount, 0));
    return [{ ...state, suppliers, supplierPurchases: prepend(bill, state.supplierPurchases) }, bill];
  });
}

function recordSupplierPayment(
  businessId: string,
  input: { supplierId: string; date?: string; amount: number | string; paymentMode: string; note?: string },
): KitchenVendorPayment {
  const payment = change(businessId, (state) => {
    const vendor = vendorOf(state, input.supplierId);
    const amount = atLeast(0, input.amount);
    if (amount === 0) throw new Refused("INVALID", "Valid payment amount is required.");
    const paid: KitchenVendorPayment = {
      ...vendorLine(vendor, input.date || todayKey(), nowIso())("spay"),
      amount,
      paymentMode: input.paymentMode,
      note: input.note?.trim() || undefined,
    };
    const suppliers = replaced(state.suppliers, vendor, withTotals(vendor, 0, amount));
    return [{ ...state, suppliers, supplierPayments: prepend(paid, state.supplierPayments) }, paid];
  });
  const { supplierId, supplierName, amount, paymentMode } = payment;
  OfflineSyncEngine.enqueueOperation(
    "EXPENSE",
    `Paid Supplier ${supplierName} ₹${amount} via ${paymentMode}`,
    { supplierId, amount, paymentMode },
    businessId,
  );
  return payment;
}

function vendorOf(state: KitchenInventoryState, supplierId: string): KitchenVendor {
  const vendor = state.suppliers.find(({ id }) => id === supplierId);
  if (!vendor) throw new Refused("NOT_FOUND", "Supplier not found.");
  return vendor;
}

/** What the vendor khata bought becomes kitchen stock; answers how many items did. */
function addStockFromSupplierPurchase(
  businessId: string,
  items: readonly BoughtItem[] | undefined,
  vendorName?: string,
): number {
  const bought = (items ?? []).filter(({ itemName, unit }) => String(itemName ?? "").trim() && !isLot(unit));
  if (bought.length === 0) return 0;
  const supplierName = vendorName?.trim() || "Local Mandi / Vendor";
  const updatedAt = nowIso();
  change(businessId, (state) => {
    let { materials } = state;
    for (const item of bought) {
      [materials] = withDelivery(materials, {
        newId: newId("raw", 4),
        name: String(item.itemName).trim(),
        unit: normalizeRawMaterialUnit(item.unit),
        quantity: atLeast(0.001, item.quantity),
        rate: atLeast(0, item.ratePerUnit),
        supplierName,
        updatedAt,
      });
    }
    return [{ ...state, materials }, undefined];
  });
  OfflineSyncEngine.enqueueOperation(
    "STOCK_UPDATE",
    `Added ${bought.length} supplier stock item(s) from ${supplierName}`,
    { supplierName, itemCount: bought.length },
    businessId,
  );
  return bought.length;
}
