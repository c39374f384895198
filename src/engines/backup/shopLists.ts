/** The shop's lists as files for a spreadsheet, each with what every book has of it: people sell, owe and spend in all. */
import { groupedBy } from "../../shared/lists.ts";
import { isService } from "../../shared/units.ts";
import { getGstBillingConfig } from "../../utils/gstBilling.ts";
import { productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { asStocked, goodsOf, type ShopGoods } from "../account/goods.ts";
import { vendorPurchases } from "../account/papers.ts";
import { peopleOf } from "../account/people.ts";
import { suppliersOf } from "../account/suppliers.ts";
import { expenseEngine } from "../expenses/index.ts";
import { counterShelf } from "../inventory/counterShelf.ts";
import { inventoryEngine, type StockBalance } from "../inventory/index.ts";
import { purchaseEngine } from "../purchases/index.ts";
import { countedSales, vouchersIn } from "../reports/records.ts";
import {
  exportCustomersCsv,
  exportExpensesCsv,
  exportProductsCsv,
  exportPurchasesCsv,
  exportSalesInvoicesCsv,
  exportStockBalancesCsv,
  exportSuppliersCsv,
} from "./csvLists.ts";

export const shopLists = {
  CUSTOMERS: (id: string) => exportCustomersCsv(peopleOf(id)),
  SUPPLIERS: (id: string) => exportSuppliersCsv(suppliersOf(id)),
  PRODUCTS: (id: string) => exportProductsCsv(goodsOfAnyStatus(id), getGstBillingConfig(id).defaultSlabPercent),
  SALES: (id: string) => exportSalesInvoicesCsv(countedSales(id)),
  PURCHASES: (id: string) =>
    exportPurchasesCsv([...purchaseEngine.exportPurchaseSnapshot(id).invoices, ...vendorBills(id)]),
  EXPENSES: (id: string) => exportExpensesCsv([...vouchersIn(id, ever), ...unposted(id)]),
  INVENTORY: (id: string) => exportStockBalancesCsv(stock(id)),
} as const;

/** Work lies on no shelf, whatever number its item has there. */
function goodsOfAnyStatus(businessId: string): ShopGoods[] {
  const goods = goodsOf(businessId);
  const listed = new Set(goods.map(({ id }) => id));
  const archived = productCatalogEngine
    .exportCatalogSnapshot(businessId)
    .products.filter(({ id, status }) => status === "ARCHIVED" && !listed.has(id));
  return [...goods, ...archived.map(asStocked(businessId))].map((one) =>
    isService(one.unitCode) ? { ...one, currentStock: 0 } : one,
  );
}

/** What lies in the shop itself, as its shelf says it, and after it what other places hold. */
function stock(businessId: string): StockBalance[] {
  const balances = groupedBy(inventoryEngine.getStockBalances(businessId), ({ productId }) => productId);
  const shelf = counterShelf(businessId);
  const things = goodsOfAnyStatus(businessId).filter(({ unitCode }) => !isService(unitCode));
  return things.flatMap(({ id, currentStock: known = 0 }) => {
    const here = inventoryEngine.getStockBalance(businessId, id);
    const elsewhere = (balances.get(id) ?? []).filter((balance) => balance.id !== here.id);
    const isCounted = balances.has(id) || shelf.has(id);
    return [{ ...here, currentStock: isCounted ? inventoryEngine.stockAt(businessId, id) : known }, ...elsewhere];
  });
}

const ever = { startDate: "0000-01-01", endDate: "9999-12-31" };
const unposted = (businessId: string) =>
  expenseEngine.exportExpenseSnapshot(businessId).drafts.filter(({ status }) => status === "DRAFT");

const vendorBills = (businessId: string) =>
  vendorPurchases(businessId).map(({ supplier, purchaseDate, ...bill }) => ({
    ...bill,
    supplierSnapshot: supplier,
    invoiceDate: purchaseDate,
  }));
