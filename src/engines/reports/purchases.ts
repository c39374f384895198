import { oncePerVersion } from "../../shared/lists.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { nameKey } from "../../shared/phones.ts";
import { exactlyIn, sizeOfFormer } from "../../shared/units.ts";
import { type Product, productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { dayOfPurchase } from "../account/papers.ts";
import { findSupplier } from "../account/suppliers.ts";
import { type PurchaseDraft, type PurchaseLineItem, purchaseReturnEngine } from "../purchases/index.ts";
import { isInPeriod } from "./periods.ts";
import {
  finder,
  newestDayFirst,
  paymentsOfPurchase,
  periodOf,
  purchasesIn,
  type ReportFilter,
  rounded,
  Tally,
} from "./records.ts";
import { assertReportPermission } from "./rights.ts";

/** The purchases that the report counts, newest first. */
export function purchasesBehind(filter: ReportFilter, role = "CLIENT_ADMIN"): PurchaseDraft[] {
  assertReportPermission(role, "purchase.report.view");
  const finds = finder(filter.search);
  return purchasesIn(filter.businessId, periodOf(filter)).filter(
    ({ supplier, purchaseNumber, supplierInvoiceNumber }) =>
      isFrom(filter, supplier.supplierId) && finds(purchaseNumber, supplier.supplierName, supplierInvoiceNumber),
  );
}

/** A supplier's purchases stand in several books, which know him by an id of their own. */
const idOf = (businessId: string, supplierId: string): string => findSupplier(businessId, supplierId)?.id ?? supplierId;

const isFrom = ({ businessId, supplierId: asked }: ReportFilter, supplierId: string): boolean =>
  !asked || idOf(businessId, asked) === idOf(businessId, supplierId);

type Goods = Pick<Product, "id" | "unitCode" | "purchasePrice"> & Partial<Pick<Product, "sku" | "categoryName">>;

const byIdAndName = oncePerVersion((products: readonly Product[]): ReadonlyMap<string, Goods> => {
  const known = new Map<string, Goods>();
  for (const product of products) {
    known.set(product.id, product);
    if (product.status !== "ARCHIVED") known.set(nameKey(product.name), product);
  }
  return known;
});

/** Each thing as it is counted now, whichever book has bought it: the vendors' khata knows names alone. */
function goodsOf(businessId: string): (line: PurchaseLineItem) => Goods {
  const known = new Map(byIdAndName(productCatalogEngine.exportCatalogSnapshot(businessId).products));
  return ({ productId: id, unit: unitCode, unitCost: purchasePrice }) => {
    const key = known.has(id) ? id : nameKey(id);
    const goods = known.get(key) ?? { id, unitCode, purchasePrice };
    known.set(key, goods);
    return goods;
  };
}

const nothing = {
  purchaseCount: 0,
  grossPurchase: 0,
  discount: 0,
  tax: 0,
  netPurchase: 0,
  paid: 0,
  outstanding: 0,
};
type PurchaseSums = typeof nothing;

export type PurchaseReport = ReturnType<typeof buildPurchaseReport>;

/** What was bought, from whom, and how much of it on credit, whatever was paid or sent back later. */
export function buildPurchaseReport(filter: ReportFilter, role = "CLIENT_ADMIN") {
  assertReportPermission(role, "purchase.report.view");
  const { businessId, productId } = filter;
  const period = periodOf(filter);
  const kept = purchasesBehind(filter, role);
  const days = new Tally<PurchaseSums & { date: string; quantityPurchased: number }>();
  const suppliers = new Tally<
    PurchaseSums & {
      supplierId: string;
      supplierCode: string;
      supplierName: string;
      companyName: string;
      mobile: string;
      gstin: string;
      totalQuantity: number;
    }
  >();
  const products = new Tally<{
    productId: string;
    productName: string;
    sku: string;
    categoryName: string;
    unit: string;
    quantityPurchased: number;
    grossPurchase: number;
    discount: number;
    tax: number;
    netPurchase: number;
  }>();
  const goodsIn = goodsOf(businessId);
  const modes = { CASH: 0, UPI: 0, CARD: 0, BANK_TRANSFER: 0 };
  let totalQuantity = 0;

  for (const purchase of kept) {
    let quantity = 0;
    for (const line of purchase.items) {
      const { id, unitCode: unit, purchasePrice: price, sku, categoryName } = goodsIn(line);
      if (productId && id !== productId) continue;
      quantity += line.quantity || 0;
      // Boxes and pieces are no sum.
      const size = exactlyIn(1, line.unit, unit);
      const rowId = size ? id : `${id} ${line.unit}`;
      const row = products.row(rowId, () => ({
        productId: rowId,
        productName: line.productName,
        sku: line.sku || sku || "N/A",
        categoryName: categoryName || line.categoryName || "General",
        unit: (size ? unit : line.unit) || "PCS",
        quantityPurchased: 0,
        grossPurchase: 0,
        discount: 0,
        tax: 0,
        netPurchase: 0,
      }));
      // Where nobody has said what one costs, no price tells that a unit was wrong.
      const counted = price ? sizeOfFormer({ unit: line.unit, price: line.unitCost }, { unit, price }) : (size ?? 1);
      row.quantityPurchased += line.quantity * counted;
      row.grossPurchase += (line.quantity || 0) * line.unitCost;
      row.discount += line.discountAmount || 0;
      row.tax += line.taxAmount || 0;
      row.netPurchase += line.lineTotal;
    }
    totalQuantity += quantity;

    const date = dayOfPurchase(purchase);
    const { supplierId: given, supplierName, ...written } = purchase.supplier;
    const id = idOf(businessId, given);
    const day = days.row(date, () => ({ date, quantityPurchased: 0, ...nothing }));
    const supplier = suppliers.row(id, () => {
      const known = findSupplier(businessId, id) ?? { ...written, name: supplierName };
      const { name, supplierCode, companyName = "", mobile, gstin = "" } = known;
      const about = { supplierId: id, supplierCode, supplierName: name, companyName, mobile, gstin };
      return { ...about, totalQuantity: 0, ...nothing };
    });
    day.quantityPurchased += quantity;
    supplier.totalQuantity += quantity;
    for (const row of [day, supplier]) {
      row.purchaseCount++;
      row.grossPurchase += purchase.subtotal;
      row.discount += purchase.totalDiscount;
      row.tax += purchase.taxTotal;
      row.netPurchase += purchase.grandTotal;
      row.paid += purchase.paidAmount;
      row.outstanding += purchase.outstandingAmount;
    }
    for (const { paymentMethod, amount } of paymentsOfPurchase(purchase)) modes[paymentMethod] += amount;
  }

  rounded(modes);
  const outstandingAmount = sumOf(kept, (purchase) => purchase.outstandingAmount);
  const returned = purchaseReturnEngine
    .queryPurchaseReturns({ businessId, status: "COMPLETED", limit: Number.MAX_SAFE_INTEGER })
    .returns.filter((one) => isInPeriod(one.returnDate, period) && isFrom(filter, one.supplierId));
  const byNet = (a: { netPurchase: number }, b: { netPurchase: number }) => b.netPurchase - a.netPurchase;
  return {
    period,
    summary: {
      purchaseCount: kept.length,
      totalQuantityPurchased: roundPaise(totalQuantity),
      grossPurchase: sumOf(kept, ({ subtotal }) => subtotal),
      totalDiscount: sumOf(kept, (purchase) => purchase.totalDiscount),
      taxableAmount: sumOf(kept, (purchase) => purchase.taxableAmount),
      taxAmount: sumOf(kept, ({ taxTotal }) => taxTotal),
      cgstAmount: sumOf(kept, ({ cgstTotal }) => cgstTotal),
      sgstAmount: sumOf(kept, ({ sgstTotal }) => sgstTotal),
      igstAmount: sumOf(kept, ({ igstTotal }) => igstTotal),
      netPurchase: sumOf(kept, ({ grandTotal }) => grandTotal),
      roundOff: sumOf(kept, (purchase) => purchase.roundOff),
      paidAmount: sumOf(kept, (purchase) => purchase.paidAmount),
      outstandingAmount,
      /** Goods that went back in these days, whenever they were bought. */
      returnedAmount: sumOf(returned, ({ grandTotal }) => grandTotal),
      cashPaid: modes.CASH,
      bankPaid: modes.BANK_TRANSFER,
      upiPaid: modes.UPI,
      cardPaid: modes.CARD,
      creditOutstanding: outstandingAmount,
    },
    byDate: days.list().sort(newestDayFirst),
    bySupplier: suppliers.list().sort(byNet),
    byProduct: products
      .list()
      .map((row) => ({
        ...row,
        averagePurchasePrice: row.quantityPurchased ? roundPaise(row.netPurchase / row.quantityPurchased) : 0,
      }))
      .sort(byNet),
    recentPurchases: kept.slice(0, 15).map((purchase) => ({
      id: purchase.id,
      purchaseNumber: purchase.purchaseNumber,
      supplierInvoiceNumber: purchase.supplierInvoiceNumber ?? "",
      supplierName: purchase.supplier.supplierName,
      date: dayOfPurchase(purchase),
      itemCount: purchase.items.length,
      grandTotal: purchase.grandTotal,
      paidAmount: purchase.paidAmount,
      outstandingAmount: purchase.outstandingAmount,
      status: purchase.status,
      paymentTerms: purchase.paymentTerms,
    })),
  };
}
