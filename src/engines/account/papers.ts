/** Kharcha of the drawer and goods of the vendors' khatas, in the form in which reports read vouchers and purchases. */
import { type DayKey, toLocalDateKey } from "../../shared/days.ts";
import { groupedBy, oncePerVersion, oncePerVersions } from "../../shared/lists.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { isPlaceholderPhone } from "../../shared/phones.ts";
import { isFromDrawer } from "../../shared/waysToPay.ts";
import {
  type DukanState,
  DukanStoreEngine,
  isGoodsBought,
  isOwnersExpense,
  isUpiExpense,
} from "../../utils/dukanStoreEngine/index.ts";
import { differencesOf, type LateChange } from "../../utils/lateChanges.ts";
import {
  lateChangesIn,
  RestaurantOmniEngine,
  type RestaurantOmniState,
  resolveKitchenExpensePaymentMode,
} from "../../utils/restaurantOmniEngine/index.ts";
import { readExpenses } from "../expenses/expenseBook.ts";
import type { ExpenseDraft } from "../expenses/index.ts";
import type { PurchaseDraft } from "../purchases/index.ts";
import { book as kitchenBook } from "../rawMaterials/kitchenBook.ts";
import type { KitchenInventoryState } from "../rawMaterials/kitchenInventoryTypes.ts";
import { book as vendorKhata } from "../rawMaterials/vendorKhataBook.ts";
import type { RawMaterialPurchaseEntry, RawMaterialSupplierState } from "../rawMaterials/vendorKhataTypes.ts";
import { readPayroll } from "../staff/payrollBook.ts";
import { counterBesideTables, isRestaurant } from "./besideTables.ts";

const noTax = {
  discountType: "FIXED",
  discountValue: 0,
  discountAmount: 0,
  taxRate: 0,
  isTaxExempt: true,
  isZeroRated: false,
  isInterState: false,
  cgstRate: 0,
  sgstRate: 0,
  igstRate: 0,
  cgstAmount: 0,
  sgstAmount: 0,
  igstAmount: 0,
  taxAmount: 0,
  roundOff: 0,
} as const;

interface Spent {
  id: string;
  at: string;
  category: string;
  note: string;
  amount: number;
  method: ExpenseDraft["paymentMethod"];
  payee?: string | undefined;
}

/** What all share stands last: years of records that begin with it take a browser ten times as long. */
const asVoucher = ({ id, at, category, note, amount, method, payee }: Spent): ExpenseDraft => ({
  id,
  businessId: "",
  expenseNumber: "Galla",
  title: note || category,
  categoryId: category,
  // The page's filter offers it, and closes over a record that came without.
  categoryName: category || "Expense",
  expenseDate: toLocalDateKey(at),
  status: "COMPLETED",
  paymentMethod: method,
  attachments: [],
  createdByUserId: "",
  createdByUserName: "",
  createdAt: at,
  updatedAt: at,
  grossAmount: amount,
  taxableAmount: amount,
  grandTotal: amount,
  paidAmount: amount,
  outstandingAmount: 0,
  ...noTax,
  ...(payee && { payee: { payeeName: payee } }),
});

function ofChanges(changes: readonly LateChange[]): Spent[] {
  const spent = differencesOf(changes).filter(({ kind }) => kind === "EXPENSE");
  // A slip that is put right after the drawer was cleared moves no cash either: the record's own day tells them apart.
  const fromNeither = spent.filter(({ isOwnDay, figures: { cash, upi } }) => isOwnDay && !cash && !upi);
  const ofOwner = new Set(fromNeither.map(({ recordId }) => recordId));
  return spent.flatMap(({ recordId, text, at, figures: { all = 0, running = all, upi = 0 } }) => {
    if (!running) return [];
    const method = upi ? "UPI" : ofOwner.has(recordId) ? "OTHER" : "CASH";
    return [{ id: `${recordId} ${at}`, at, category: text, note: "Baad mein badla gaya", amount: running, method }];
  });
}

const ofCounter = oncePerVersion(({ expenses, lateChanges = [] }: DukanState): readonly ExpenseDraft[] =>
  [
    ...expenses
      .filter((expense) => !isGoodsBought(expense))
      .map((expense): Spent => {
        const { id, createdAt: at, categoryLabel: category, note = "", amount } = expense;
        const method = isUpiExpense(expense) ? "UPI" : isOwnersExpense(expense) ? "OTHER" : "CASH";
        return { id, at, category, note, amount, method };
      }),
    ...ofChanges(lateChanges),
  ].map(asVoucher),
);

const ofTables = oncePerVersion(({ kitchenExpenses, lateChanges = [] }: RestaurantOmniState): readonly ExpenseDraft[] =>
  [
    ...kitchenExpenses.map((expense): Spent => {
      const { id, createdAt: at, categoryLabel: category, note = "", amount } = expense;
      return { id, at, category, note, amount, method: resolveKitchenExpensePaymentMode(expense) };
    }),
    ...ofChanges(lateChangesIn(lateChanges)),
  ].map(asVoucher),
);

const ofWages = oncePerVersion((payments: ReturnType<typeof readPayroll>["payments"]): readonly ExpenseDraft[] =>
  payments.map(({ id, paymentDate, staffName, amount, mode, note = "" }) => {
    const method = isFromDrawer(mode) ? "CASH" : "UPI";
    return asVoucher({ id, at: `${paymentDate}T12:00:00`, category: "Staff", note, amount, method, payee: staffName });
  }),
);

const joined = oncePerVersions(
  (one: readonly ExpenseDraft[], other: readonly ExpenseDraft[]): readonly ExpenseDraft[] => one.concat(other),
);

/** Whoever spent it from the expense screen said there what for and to whom; the drawer has a few categories of its own. */
const filed = oncePerVersions(
  (spent: readonly ExpenseDraft[], papers: readonly ExpenseDraft[]): readonly ExpenseDraft[] => {
    const beside = new Map(papers.filter(isPosted).map((paper) => [paper.drawerEntryId, paper]));
    if (beside.size === 0) return spent;
    return spent.map((voucher) => {
      const { categoryId, categoryName, payee } = beside.get(voucher.id) ?? voucher;
      return { ...voucher, categoryId, categoryName, payee };
    });
  },
);
const isPosted = ({ drawerEntryId, status }: ExpenseDraft): boolean => !!drawerEntryId && status === "COMPLETED";

/** What ran the shop and was written at the counter, or at the tables. */
export function drawerVouchers(businessId: string): readonly ExpenseDraft[] {
  const spent = isRestaurant(businessId)
    ? joined(
        joined(ofCounter(counterBesideTables(businessId)), ofTables(RestaurantOmniEngine.getState(businessId))),
        ofWages(readPayroll(businessId).payments),
      )
    : ofCounter(DukanStoreEngine.getState(businessId));
  return filed(spent, readExpenses(businessId).drafts);
}

/** A delivery and what was paid for it at once are written in one moment. */
const momentOf = ({ supplierId = "", createdAt }: { supplierId?: string; createdAt: string }): string =>
  `${supplierId} ${createdAt}`;

/** By purchase, what was paid as the goods came. A later instalment names a purchase, too, and is paid for the whole khata. */
const paidFor = oncePerVersion(({ purchases, payments }: RawMaterialSupplierState) => {
  const boughtAt = new Map(purchases.map(({ id, createdAt }) => [id, createdAt]));
  // The payment of a bill names its first row; once that is deleted, it was paid for the others.
  const rowOf = new Map(purchases.map((row) => [momentOf(row), row.id]));
  const paidAtOnce = (payment: (typeof payments)[number]) => {
    const { linkedPurchaseId = "", createdAt } = payment;
    if (!boughtAt.has(linkedPurchaseId)) return rowOf.get(momentOf(payment)) ?? "";
    return boughtAt.get(linkedPurchaseId) === createdAt ? linkedPurchaseId : "";
  };
  return groupedBy(payments, paidAtOnce);
});

const goods = oncePerVersion((khata: RawMaterialSupplierState): readonly PurchaseDraft[] =>
  Array.from(groupedBy(khata.purchases, ({ billId, id }) => billId ?? id).values(), (rows) => {
    const payments = rows.flatMap(({ id }) => paidFor(khata).get(id) ?? []);
    return asPurchase(
      khata.businessId,
      rows,
      sumOf(payments, ({ amount }) => amount),
    );
  }),
);

const kitchenPaidFor = oncePerVersion(({ supplierPurchases, supplierPayments }: KitchenInventoryState) => {
  const payments = groupedBy(supplierPayments, momentOf);
  return new Map(supplierPurchases.map((bought) => [bought.id, payments.get(momentOf(bought)) ?? []]));
});

const kitchenGoods = oncePerVersion((kitchen: KitchenInventoryState): readonly PurchaseDraft[] => {
  const deliveries = new Map(kitchen.purchases.map((delivery) => [momentOf(delivery), delivery]));
  const vendors = new Map(kitchen.suppliers.map((vendor) => [vendor.id, vendor]));
  return kitchen.supplierPurchases.map((bought) => {
    const { id, supplierId, supplierName, date: purchaseDate, createdAt, billAmount: purchaseAmount } = bought;
    const vendor = vendors.get(supplierId);
    // A bill that was only written into the khata says its quantity in words.
    const written = { quantity: 1, unit: bought.quantity, rate: purchaseAmount };
    const { quantity, unit, rate: ratePerUnit } = deliveries.get(momentOf(bought)) ?? written;
    const row = {
      id,
      supplierId,
      supplierName,
      supplierMobile: isPlaceholderPhone(vendor?.phone) ? "" : (vendor?.phone ?? ""),
      category: vendor?.supplierCategory ?? "",
      itemName: bought.items,
      quantity,
      unit,
      ratePerUnit,
      purchaseAmount,
      purchaseDate,
      createdAt,
    };
    const paid = sumOf(kitchenPaidFor(kitchen).get(id) ?? [], ({ amount }) => amount);
    return { ...asPurchase(kitchen.businessId, [row], paid), purchaseNumber: "Kitchen khata" };
  });
});

function asPurchase(businessId: string, rows: readonly RawMaterialPurchaseEntry[], paid: number): PurchaseDraft {
  const [first] = rows as [RawMaterialPurchaseEntry];
  const total = sumOf(rows, ({ purchaseAmount }) => purchaseAmount);
  const paidAmount = Math.min(paid, total);
  return {
    id: first.billId ?? first.id,
    businessId,
    purchaseNumber: "Vendor khata",
    supplier: {
      supplierId: first.supplierId,
      supplierCode: "",
      supplierName: first.supplierName,
      mobile: first.supplierMobile,
    },
    status: "COMPLETED",
    orderDiscountType: "FIXED",
    orderDiscountValue: 0,
    paymentTerms: paidAmount === total ? "CASH" : "CREDIT",
    dueDate: first.purchaseDate,
    purchaseDate: first.purchaseDate,
    createdByUserId: "",
    createdByUserName: "",
    createdAt: first.createdAt,
    updatedAt: first.createdAt,
    items: rows.map(({ id, itemName, unit, quantity, ratePerUnit, purchaseAmount, category }) => ({
      ...noTax,
      id,
      productId: itemName,
      productName: itemName,
      sku: "",
      unit,
      allowDecimal: true,
      categoryName: category,
      currentStock: 0,
      quantity,
      unitCost: ratePerUnit || (quantity > 0 ? roundPaise(purchaseAmount / quantity) : purchaseAmount),
      taxableAmount: purchaseAmount,
      lineTotal: purchaseAmount,
    })),
    subtotal: total,
    itemDiscountTotal: 0,
    orderDiscountAmount: 0,
    totalDiscount: 0,
    taxableAmount: total,
    taxTotal: 0,
    cgstTotal: 0,
    sgstTotal: 0,
    igstTotal: 0,
    isInterState: false,
    isTaxExempt: true,
    roundOff: 0,
    grandTotal: total,
    paidAmount,
    outstandingAmount: roundPaise(total - paidAmount),
    creditDays: 0,
  };
}

const both = oncePerVersions(
  (ofKhata: readonly PurchaseDraft[], ofKitchen: readonly PurchaseDraft[]): readonly PurchaseDraft[] =>
    ofKhata.concat(ofKitchen),
);

/** When the goods were bought. */
export const dayOfPurchase = ({ purchaseDate, createdAt }: PurchaseDraft): DayKey =>
  purchaseDate || toLocalDateKey(createdAt);

/** One for each bill of a vendor, whether the vendor khata or the stock room has it. */
export function vendorPurchases(businessId: string): readonly PurchaseDraft[] {
  const ofKhata = goods(vendorKhata.read(businessId));
  const kitchen = kitchenBook.read(businessId);
  return kitchen.supplierPurchases.length > 0 ? both(ofKhata, kitchenGoods(kitchen)) : ofKhata;
}

/** What was paid when the goods of a vendor came. */
export const paidToVendor = ({
  businessId,
  items,
}: PurchaseDraft): { amount: number; paymentMethod: "CASH" | "UPI" }[] =>
  items
    .flatMap(({ id }) => [
      ...(paidFor(vendorKhata.read(businessId)).get(id) ?? []),
      ...(kitchenPaidFor(kitchenBook.read(businessId)).get(id) ?? []).map(({ amount, paymentMode: mode }) => ({
        amount,
        mode,
      })),
    ])
    .map(({ amount, mode }) => ({ amount, paymentMethod: isFromDrawer(mode) ? "CASH" : "UPI" }));
