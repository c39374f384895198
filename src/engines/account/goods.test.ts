import { afterEach, expect, test } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { readCsv } from "../../shared/csv.ts";
import { roundPaise } from "../../shared/money.ts";
import { DukanStoreEngine as counter } from "../../utils/dukanStoreEngine/index.ts";
import { saveGstBillingConfig } from "../../utils/gstBilling.ts";
import { productCatalogEngine as catalog } from "../../utils/productCatalogEngine/index.ts";
import { analyzeInventory } from "../analytics/index.ts";
import { shopLists } from "../backup/shopLists.ts";
import { inventoryEngine } from "../inventory/index.ts";
import { getProfitAndLossStatement } from "../profit/index.ts";
import { receivablesEngine } from "../receivables/index.ts";
import { buildDailySummaryReport, buildInventoryReport, buildSalesReport } from "../reports/index.ts";
import { collectFrom, whoCollects } from "./collect.ts";
import { soldOf } from "./goods.ts";
import { debtors } from "./people.ts";
import { openShelf } from "./shelf.ts";

afterEach(() => setClock());

test("stock report and analysis know what only the counter has, and what was sold there", () => {
  const shop = "account-goods";
  saveGstBillingConfig(shop, { gstEnabledDefault: true, taxPreference: "INCLUSIVE" });
  counter.upsertStockItem({ id: "tea", name: "Tea", buyingRate: 70, sellingRate: 90, availableQty: 10 }, shop);
  const made = catalog.createProduct(
    shop,
    {
      name: "Soap",
      categoryId: "c",
      unitId: "unit_pcs",
      purchasePrice: 20,
      sellingPrice: 30,
      taxConfig: { taxType: "TAX_EXEMPT" },
    },
    { id: "u1", name: "Asha" },
  );
  if (!made.success) throw new Error(made.error);
  openShelf(shop);
  const soap = Object.values(counter.getState(shop).stockOverrides).find(({ name }) => name === "Soap")!;
  counter.upsertStockItem({ ...soap, availableQty: 5 }, shop);
  const items = [
    { id: "tea", name: "Tea", price: 90, quantity: 2 },
    { id: soap.id, name: "Soap", price: 30, quantity: 1 },
  ];
  const sums = { subTotal: 210, gstTotal: 0, grandTotal: 210, cashPaid: 210, upiPaid: 0, udhaarAmount: 0 };
  const sale = { customerName: "Walk-in", customerPhone: "", isGstBill: false, paymentMode: "CASH" } as const;
  counter.addQuickBill({ ...sale, ...sums, items }, shop);

  const about = { businessId: shop, productId: made.product.id, productName: "Soap", productSku: "", unitCode: "PCS" };
  const by = { quantity: 3, unitCost: 20, referenceId: "o1", createdByUserId: "u1", createdByUserName: "Asha" };
  for (const [movementType, direction, referenceType] of [
    ["SALE", "OUT", "SALES_INVOICE"],
    ["SALES_RETURN", "IN", "REVERSAL"],
  ] as const) {
    const moved = { ...about, ...by, movementType, direction, referenceType, allowNegativeOverride: true };
    inventoryEngine.recordStockMovement(moved);
  }
  expect(soldOf(shop)({ id: made.product.id, name: "Soap" }).units).toBe(1);

  const { valuation, stockList, movementSummary } = buildInventoryReport({ businessId: shop });
  expect(stockList.map(({ productName, currentStock }) => `${productName} ${currentStock}`)).toEqual([
    "Soap 4",
    "Tea 8",
  ]);
  expect(valuation.totalStockValuation).toBe(4 * 20 + 8 * 70);
  // Of ₹840 that all of it sells for, ₹34.29 are the GST on the tea.
  expect(valuation.potentialGrossProfit).toBe(165.71);
  expect(movementSummary).toMatchObject({ totalValueIn: 3 * 20, totalValueOut: 3 * 20 + 2 * 70 + 20 });
  const { inventory } = analyzeInventory(shop);
  expect(inventory).toMatchObject({ totalStockValuation: 640, totalUniqueProducts: 2, deadStockProducts: [] });

  // What is archived lies there all the same, and the counter sells it; but nobody buys it again.
  const runsLow = () => [buildInventoryReport({ businessId: shop }).lowStockItems, analyzeInventory(shop).alerts];
  expect(runsLow()).toMatchObject([[{ productName: "Soap" }], [{ productName: "Soap" }]]);
  catalog.archiveProduct(shop, made.product.id, { id: "u1", name: "Asha" });
  expect(runsLow()).toEqual([[], []]);
  expect(buildInventoryReport({ businessId: shop }).valuation.totalStockValuation).toBe(640);
  expect(counter.getSummary(shop).stockValue).toBe(640);
  expect(readCsv(shopLists.PRODUCTS(shop))).toHaveLength(3);
});

test("a grocer's day and dues count what the counter gave on credit and got back", () => {
  const shop = "account-credit";
  const items = [
    { id: "tea", name: "Tea", price: 90, quantity: 2, unit: "Pc" },
    { id: "rice", name: "Rice", price: 60, quantity: 1.5, unit: "Kg" },
  ];
  const sums = { subTotal: 270, gstTotal: 0, grandTotal: 270, cashPaid: 70, upiPaid: 0, udhaarAmount: 200 };
  const meena = { customerName: "Meena", customerPhone: "9826012346" };
  counter.addQuickBill({ ...meena, ...sums, isGstBill: false, paymentMode: "SPLIT", items }, shop);
  expect(collectFrom(shop, debtors(shop)[0]!, 50, "CASH", whoCollects()).success).toBe(true);

  expect(buildDailySummaryReport(shop).inventory).toMatchObject({ itemsSold: "2 + 1.50 Kg", itemsPurchased: "0" });
  const { totalCreditSales, totalCollected, totalOutstanding } = receivablesEngine.getCollectionsAnalytics(shop);
  expect([totalCreditSales, totalCollected, totalOutstanding]).toEqual([200, 50, 150]);
  expect(collectFrom(shop, debtors(shop)[0]!, 150, "CASH", whoCollects()).success).toBe(true);
  const { totalPaid, paidInvoicesCount } = receivablesEngine.getReceivablesSummary(shop);
  expect([totalPaid, paidInvoicesCount]).toEqual([200, 1]);
});

test("goods without tax bear none of their neighbours' tax in the report by GST rate", () => {
  const shop = "account-rates";
  const items = [
    { id: "atta", name: "Atta", price: 445, quantity: 2, gstRate: 0 },
    { id: "biscuit", name: "Biscuit", price: 33, quantity: 1, gstRate: 18 },
  ];
  const sums = { subTotal: 923, gstTotal: 5.94, grandTotal: 928.94, cashPaid: 928.94, upiPaid: 0, udhaarAmount: 0 };
  counter.addQuickBill({ customerName: "", isGstBill: true, paymentMode: "CASH", ...sums, items }, shop);
  const { byGstRate, byProduct } = buildSalesReport({ businessId: shop, preset: "TODAY" });
  expect(byGstRate).toEqual([
    { gstRate: 0, taxableAmount: 890, cgst: 0, sgst: 0, igst: 0, tax: 0 },
    { gstRate: 18, taxableAmount: 33, cgst: 2.97, sgst: 2.97, igst: 0, tax: 5.94 },
  ]);
  expect(byProduct.map(({ netSales }) => netSales)).toEqual([890, 38.94]);
});

test("December keeps its tax by rate when January voids a bill or corrects it, and rounding is no taxable value", () => {
  const shop = "tax-of-december";
  setClock(Date.UTC(2026, 11, 30, 6));
  const sell = (price: number, gstRate: number, grandTotal: number, isInterState?: true) =>
    counter.addQuickBill(
      {
        customerName: "Ravi",
        items: [{ id: `at-${gstRate}`, name: "Shirt", price, quantity: 1, gstRate }],
        subTotal: price,
        gstTotal: roundPaise((price * gstRate) / 100),
        grandTotal,
        paymentMode: "CASH",
        cashPaid: grandTotal,
        upiPaid: 0,
        udhaarAmount: 0,
        isGstBill: true,
        ...(isInterState && { isInterState }),
      },
      shop,
    );
  const voided = sell(103, 5, 108);
  const corrected = sell(207, 12, 232, true);
  const december = () =>
    buildSalesReport({ businessId: shop, preset: "CUSTOM", startDate: "2026-12-01", endDate: "2026-12-31" });
  const before = december();
  expect(before.summary).toMatchObject({ taxableAmount: 310, taxAmount: 29.99, roundOff: 0.01, netSales: 340 });
  expect(before.byGstRate).toEqual([
    { gstRate: 5, taxableAmount: 103, cgst: 2.58, sgst: 2.57, igst: 0, tax: 5.15 },
    { gstRate: 12, taxableAmount: 207, cgst: 0, sgst: 0, igst: 24.84, tax: 24.84 },
  ]);

  setClock(Date.UTC(2027, 0, 2, 6));
  counter.voidQuickBill(voided.id, "wapas", "Owner", shop);
  counter.updateQuickBill(corrected.id, { items: [{ ...corrected.items[0]!, price: 107 }] }, shop);
  const { summary, byGstRate, byProduct } = december();
  expect({ summary, byGstRate, byProduct }).toEqual({
    summary: before.summary,
    byGstRate: before.byGstRate,
    byProduct: before.byProduct,
  });
  const january = buildSalesReport({ businessId: shop, preset: "TODAY" });
  expect(january.byGstRate).toEqual([
    { gstRate: 5, taxableAmount: -103, cgst: -2.58, sgst: -2.57, igst: 0, tax: -5.15 },
    { gstRate: 12, taxableAmount: -100, cgst: 0, sgst: 0, igst: -12, tax: -12 },
  ]);
  const { salesIgstAmount, salesCgstAmount } = getProfitAndLossStatement({ businessId: shop, preset: "THIS_MONTH" });
  expect([salesIgstAmount, salesCgstAmount]).toEqual([-12, -2.58]);

  // The same goods go to the same state after all.
  sell(100, 12, 112);
  expect(buildSalesReport({ businessId: shop, preset: "TODAY" }).byGstRate[1]).toEqual({
    gstRate: 12,
    taxableAmount: 0,
    cgst: 6,
    sgst: 6,
    igst: -12,
    tax: 0,
  });
});
