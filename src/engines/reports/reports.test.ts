import { afterEach, beforeEach, expect, test } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { addDays, type DayKey } from "../../shared/days.ts";
import { newId } from "../../shared/ids.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { diceOf, seedsOf } from "../../shared/testDice.ts";
import { type Customer, customerEngine } from "../../utils/customerEngine/index.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { buildFallbackProfile, saveProfileOverride } from "../../utils/onboardingEngine/index.ts";
import { type Product, productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import { line } from "../../utils/restaurantOmniEngine/testRestaurant.ts";
import { forecastSales } from "../analytics/forecasts.ts";
import { comparePeriodValues, getAnalyticsDashboard } from "../analytics/index.ts";
import { buildAiDataContext } from "../assistant/index.ts";
import { expenseEngine } from "../expenses/index.ts";
import { inventoryEngine } from "../inventory/index.ts";
import { getProfitAndLossStatement } from "../profit/index.ts";
import { type PurchaseDraft, purchaseEngine, purchaseReturnEngine } from "../purchases/index.ts";
import { RawMaterialSupplierEngine } from "../rawMaterials/rawMaterialSupplierEngine.ts";
import { receivablesEngine } from "../receivables/index.ts";
import { type SaleLine, type SalePayment, type SalesInvoice, salesEngine } from "../sales/index.ts";
import { supplierEngine } from "../suppliers/index.ts";
import {
  buildCustomerReport,
  buildDailySummaryReport,
  buildExpenseReport,
  buildInventoryReport,
  buildLedgerReport,
  buildPayablesAgingReport,
  buildPaymentReport,
  buildPurchaseReport,
  buildReceivablesAgingReport,
  buildSalesReport,
  exportReportCsv,
} from "./index.ts";

const asha = { id: "u1", name: "Asha", role: "OWNER" };
const owner = { userId: "u1", userName: "Asha", role: "OWNER" };
let shop = "";
let soap: Product;
let ramesh: Customer;
let supplierId = "";
const at = (day: DayKey, time = "12:00:00") => setClock(Date.parse(`${day}T${time}`));

const made = <T extends { success: boolean }>(outcome: T): Extract<T, { success: true }> => {
  if (!outcome.success) throw new Error(JSON.stringify(outcome));
  return outcome as Extract<T, { success: true }>;
};

beforeEach(() => {
  shop = newId("shop_reports");
  at("2026-03-31");
  saveProfileOverride(shop, buildFallbackProfile(shop));
  const taxConfig = { taxType: "TAXABLE" as const, gstRate: 18 };
  const prices = { purchasePrice: 60, sellingPrice: 99.5 };
  const goods = { name: "Soap", categoryId: "c", unitId: "unit_pcs", ...prices, taxConfig };
  soap = made(productCatalogEngine.createProduct(shop, goods, asha)).product;
  ramesh = made(customerEngine.createCustomer(shop, asha, { name: "Ramesh", mobile: "9811111111" })).customer;
  supplierId = made(supplierEngine.createSupplier(shop, asha, { name: "Agarwal", mobile: "9822222222" })).supplier.id;
  inventoryEngine.updateInventoryConfig(shop, { negativeStockPolicy: "ALLOW_NEGATIVE_STOCK" });
});
afterEach(() => setClock());

function sell(quantity: number, payments: (total: number) => SalePayment[], onKhata = false): SalesInvoice {
  const { id, name, sku, unitCode, sellingPrice, mrp, taxConfig } = soap;
  const line = { productId: id, productName: name, sku, unitCode, quantity, mrp, taxConfig } as SaleLine;
  const items = [
    { ...line, id: newId("l"), unitPrice: sellingPrice, discountType: "FIXED" as const, discountValue: 0 },
  ];
  const empty = salesEngine.createPosCart(shop, asha.id, asha.name);
  const buyer = { ...empty.customer, customerId: ramesh.id, customerName: ramesh.name, isWalkIn: false };
  const cart = salesEngine.recalculateCart({ ...empty, items, customer: onKhata ? buyer : empty.customer });
  const paid = { ...cart, payments: payments(cart.summary.netPayable) };
  const request = { businessId: shop, cart: paid, idempotencyKey: newId("k"), actorUser: asha };
  return made(salesEngine.completeSale(request)).invoice;
}

function buy(quantity: number, paidAmount: number, method: "CASH" | "UPI" | undefined) {
  const items = [{ productId: soap.id, quantity, unitCost: 61.3, taxRate: 18 }];
  const { draft } = made(
    purchaseEngine.createPurchaseDraft(shop, { supplierId, items, paymentTerms: "PARTIAL", paidAmount }, owner),
  );
  if (!method) return draft;
  const payments = [{ method, amount: paidAmount }];
  return made(purchaseEngine.finalizePurchase({ businessId: shop, purchaseId: draft.id, payments })).purchase;
}

function spend(expenseDate: DayKey, grossAmount: number, isPosted = true) {
  const [category] = expenseEngine.listExpenseCategories(shop);
  const terms = { title: "Kiraya", categoryId: category!.id, expenseDate, grossAmount, taxRate: 18 };
  const { expense } = made(expenseEngine.createExpenseDraft(shop, owner, terms));
  if (isPosted) made(expenseEngine.finalizeExpense({ businessId: shop, expenseId: expense.id }));
  return expense;
}

/** One piece; nothing when all of them have gone back. */
function sendBack({ id, items }: PurchaseDraft): number {
  const lines = [{ originalPurchaseItemId: items[0]!.id, returnQuantity: 1 }];
  const asked = { originalPurchaseId: id, reason: "DAMAGED" as const, items: lines };
  const drafted = purchaseReturnEngine.createPurchaseReturnDraft(shop, asked, owner);
  if (!drafted.success) return 0;
  const request = { businessId: shop, returnId: drafted.purchaseReturn.id };
  return made(purchaseReturnEngine.finalizePurchaseReturn(request)).purchaseReturn.grandTotal;
}

test("a supplier whose goods stand on purchase bills and in the vendor khata is one in the purchases", () => {
  const { grandTotal } = buy(10, 100, "CASH");
  const bag = { supplierName: "Agarwal", supplierMobile: "9822222222", itemName: "Bori", quantity: 1, category: "" };
  RawMaterialSupplierEngine.addPurchaseEntry(shop, { ...bag, unit: "Pc", purchaseAmount: 40 });
  const { bySupplier } = buildPurchaseReport({ businessId: shop });
  expect(bySupplier).toMatchObject([{ supplierId, purchaseCount: 2, netPurchase: grandTotal + 40, paid: 100 }]);
  expect(buildPurchaseReport({ businessId: shop, supplierId }).summary.purchaseCount).toBe(2);
});

test("goods are one product in the purchases, whoever brought them in whatever unit", () => {
  buy(10, 100, "CASH");
  const row = { supplierName: "Agarwal", category: "", itemName: soap.name.toLowerCase(), quantity: 2 };
  RawMaterialSupplierEngine.addPurchaseEntry(shop, { ...row, unit: "Dozen", purchaseAmount: 1440 });
  RawMaterialSupplierEngine.addPurchaseEntry(shop, { ...row, unit: "Box", purchaseAmount: 900 });
  const byProduct = [
    { productId: soap.id, unit: "PCS", quantityPurchased: 34, netPurchase: 723.34 + 1440 },
    { unit: "Box", quantityPurchased: 2, averagePurchasePrice: 450 },
  ];
  expect(buildPurchaseReport({ businessId: shop }).byProduct).toMatchObject(byProduct);
  made(productCatalogEngine.updateProduct(shop, soap.id, { purchasePrice: 0 }, asha));
  expect(buildPurchaseReport({ businessId: shop }).byProduct, "without a cost").toMatchObject(byProduct);
});

test("dozens from the counter and pieces on invoices are one sum of what was sold", () => {
  DukanStoreEngine.joinBooks(shop);
  DukanStoreEngine.upsertStockItem({ id: "soap", name: "Soap", unit: "Dozen", sellingRate: 1100 }, shop);
  DukanStoreEngine.linkProduct("soap", soap.id, shop);
  at("2026-04-01");
  sell(6, (amount) => [{ method: "CASH", amount }]);
  const sums = { subTotal: 2200, gstTotal: 0, grandTotal: 2200, cashPaid: 2200, upiPaid: 0, udhaarAmount: 0 };
  const items = [{ id: "soap", name: "Soap", unit: "Dozen", price: 1100, quantity: 2 }];
  DukanStoreEngine.addQuickBill({ customerName: "", items, ...sums, isGstBill: false, paymentMode: "CASH" }, shop);
  const [row, ...others] = buildSalesReport({ businessId: shop }).byProduct;
  expect(others).toEqual([]);
  expect(row!.unit === "PCS" ? row!.quantitySold : row!.quantitySold * 12).toBe(30);
});

test("goods of a unit that was only wrong, or that an old bill does not name, are as many as it says", () => {
  const unitId = "unit_doz";
  made(productCatalogEngine.updateProduct(shop, soap.id, { unitId }, asha));
  buy(10, 100, "CASH");
  made(productCatalogEngine.updateProduct(shop, soap.id, { unitId: soap.unitId }, asha));
  buy(10, 100, "CASH");
  expect(buildPurchaseReport({ businessId: shop }).byProduct).toMatchObject([{ unit: "PCS", quantityPurchased: 20 }]);
  DukanStoreEngine.upsertStockItem({ id: "egg", name: "Anda", unit: "Dozen", sellingRate: 84 }, shop);
  const sums = { subTotal: 168, gstTotal: 0, grandTotal: 168, cashPaid: 168, upiPaid: 0, udhaarAmount: 0 };
  for (const unit of [{}, { unit: "Dozen" }]) {
    const items = [{ id: "egg", name: "Anda", price: 84, quantity: 2, ...unit }];
    DukanStoreEngine.addQuickBill({ customerName: "", items, ...sums, isGstBill: false, paymentMode: "CASH" }, shop);
  }
  expect(buildSalesReport({ businessId: shop }).byProduct).toMatchObject([{ quantitySold: 4 }]);
});

test("a bill counts on its local day, with the money that stayed and what is owed; a voided one nowhere", () => {
  at("2026-07-01", "00:30:00");
  const first = 299.5;
  const second = 120;
  sell(5, () => [{ method: "CASH", amount: 1000 }]);
  sell(
    5,
    (total) => [
      { method: "CASH", amount: first },
      { method: "UPI", amount: second },
      { method: "STORE_CREDIT", amount: roundPaise(total - first - second) },
    ],
    true,
  );
  const { saleId } = sell(1, (total) => [{ method: "CARD", amount: total }]);
  salesEngine.voidSaleCascade({ businessId: shop, saleId, reason: "Wrong", actorUser: asha });
  const total = 587; // 5 × 99.50 and 18 % tax, to the rupee
  const { summary, byDate } = buildSalesReport({ businessId: shop });
  expect(summary).toMatchObject({
    invoiceCount: 2,
    cashSales: total + first,
    upiSales: second,
    cardSales: 0,
    creditSales: 167.5,
    netSales: 2 * total,
    outstandingAmount: 167.5,
    paidAmount: roundPaise(total + first + second),
  });
  expect(byDate).toMatchObject([{ date: "2026-07-01", invoiceCount: 2 }]);
  expect(buildSalesReport({ businessId: shop, preset: "YESTERDAY" }).summary.invoiceCount).toBe(0);
  expect(buildSalesReport({ businessId: shop, search: "rame" }).summary.invoiceCount).toBe(1);
  expect(() => buildSalesReport({ businessId: shop }, "viewer")).toThrow(
    'PERMISSION_DENIED: User role "viewer" does not have "sales.report.view" permission.',
  );
});

test("a spreadsheet opens the file with Hindi names and amounts, and runs no name as a formula", () => {
  const rows = [
    ["=HYPERLINK(1)", -15.5],
    ['रमेश "Bhai", Indore', 2700],
  ] as const;
  const text = exportReportCsv({
    reportTitle: "Sales",
    businessName: "Shop",
    dateRange: "today",
    generatedAt: "now",
    headers: ["Name", "₹"],
    rows,
  });
  expect(text.split("\n").slice(5)).toEqual(['"Name","₹"', '"\'=HYPERLINK(1)",-15.5', '"रमेश ""Bhai"", Indore",2700']);
});

test("a shop without books is healthy enough, and no card invents what was before", () => {
  const { kpis, healthScore, alerts, insights, cashForecast30Days } = getAnalyticsDashboard({
    businessId: newId("new"),
  });
  expect([healthScore.score, healthScore.healthLevel, alerts, insights]).toEqual([77, "HEALTHY", [], []]);
  expect(
    Object.values(kpis).filter(({ value, previousValue, trend }) => value || previousValue || trend !== "FLAT"),
  ).toEqual([]);
  expect(cashForecast30Days).toMatchObject({ openingCash: 0, projectedClosingCash: 0 });
  expect(() => getAnalyticsDashboard({ businessId: "a" }, "OWNER", "b")).toThrow("TENANT_ISOLATION_VIOLATION");
});

test("a forecast goes by all days since the first sale, also after an older bill was voided", () => {
  const items = [{ id: "tea", name: "Tea", price: 90, quantity: 1 }];
  const paid = { paymentMode: "CASH", cashPaid: 90, upiPaid: 0, udhaarAmount: 0, isGstBill: false } as const;
  const totals = { customerName: "Walk-in", customerPhone: "", subTotal: 90, gstTotal: 0, grandTotal: 90 };
  const sellTea = () => DukanStoreEngine.addQuickBill({ items, ...totals, ...paid }, shop);
  at("2026-04-01");
  sellTea();
  at("2026-04-09");
  const wrong = sellTea();
  at("2026-04-10");
  sellTea();
  DukanStoreEngine.voidQuickBill(wrong.id, "wapas", "Owner", shop);
  expect(forecastSales(shop, "7_DAYS")).toMatchObject({ historicalPeriodDays: 10, historicalDailyAverage: 18 });
});

test.each([
  [150, 120, 25, "+25.0%", "UP"],
  [500, 0, 100, "+100.0% (New)", "UP"],
  [0, 500, -100, "-100.0%", "DOWN"],
  [-100, -200, 50, "+50.0%", "UP"],
  [-100, 0, 0, "0.0%", "NEUTRAL"],
  [10.004, 10, 0, "0.0%", "NEUTRAL"],
])("%d after %d", (now, before, percentageChange, formattedChange, trendDirection) => {
  expect(comparePeriodValues(now, before)).toMatchObject({ percentageChange, formattedChange, trendDirection });
});

test("money is reported as it really moved: an expense by how it was paid, a voided sale not at all", () => {
  const [category] = expenseEngine.listExpenseCategories(shop);
  const terms = { title: "Kiraya", categoryId: category!.id, expenseDate: "2026-03-31", grossAmount: 900 };
  const spend = (payments: { method: "CASH" | "UPI"; amount: number }[]) => {
    const planned = { ...terms, paymentMethod: "BANK_TRANSFER" as const };
    const { expense } = made(expenseEngine.createExpenseDraft(shop, owner, planned));
    return expenseEngine.finalizeExpense({ businessId: shop, expenseId: expense.id, payments }).expense;
  };
  expect(spend([{ method: "CASH", amount: 900 }])?.paymentMethod).toBe("CASH");
  spend([
    { method: "CASH", amount: 100 },
    { method: "UPI", amount: 800 },
  ]);
  const wrong = sell(2, (amount) => [{ method: "CASH", amount }]);
  salesEngine.voidSaleCascade({ businessId: shop, saleId: wrong.saleId, reason: "Wrong", actorUser: asha });
  sell(1, (amount) => [{ method: "CASH", amount }]);

  const asked = { businessId: shop };
  expect(buildExpenseReport(asked).summary).toMatchObject({ cashExpenses: 1000, upiExpenses: 800, bankExpenses: 0 });
  const { inflowByMethod, outflowByMethod } = buildPaymentReport(asked).summary;
  expect(outflowByMethod).toMatchObject({ cash: 1000, upi: 800, bank: 0 });
  const { closingBalance } = buildLedgerReport({ ...asked, accountType: "CASH" });
  expect(inflowByMethod.cash - outflowByMethod.cash).toBe(closingBalance);
  const { cashInflow, cashOutflow } = getProfitAndLossStatement(asked);
  expect([cashInflow, cashOutflow]).toEqual([inflowByMethod.cash, 1800]);
});

test("what a customer brings back on another day stands under his name, at the counter as at the tables", () => {
  at("2026-03-20");
  const totals = { subTotal: 90, gstTotal: 0, grandTotal: 90, isGstBill: false };
  const paid = { paymentMode: "CASH", cashPaid: 90, upiPaid: 0, udhaarAmount: 0 } as const;
  const ravi = { customerName: "Ravi", customerPhone: "9826012345" };
  const items = [{ id: "tea", name: "Tea", price: 30, quantity: 3 }];
  const bill = DukanStoreEngine.addQuickBill({ items, ...ravi, ...totals, ...paid }, shop);
  const served = RestaurantOmniEngine.settleTableBill(shop, "T1", "CASH", {
    ...ravi,
    pendingDraftItems: [line("Dal", 50)],
  });
  at("2026-03-21");
  DukanStoreEngine.updateQuickBill(bill.id, { items: [{ ...bill.items[0]!, quantity: 2 }] }, shop);
  RestaurantOmniEngine.rejectBill(shop, served.id, "wapas");
  const sold = ["2026-03-20", "2026-03-21"].map((day) =>
    buildSalesReport({ businessId: shop, preset: "CUSTOM", startDate: day, endDate: day }).byCustomer.map(
      ({ customerName, netSales }) => [customerName, netSales],
    ),
  );
  expect(sold).toEqual([[["Ravi", 90 + served.grossTotal]], [["Ravi", -30 - served.grossTotal]]]);
});

test("a customer has one line for what he paid at once and what he owes", () => {
  at("2026-03-25");
  const items = [{ id: "strip", name: "Strip", price: 60, quantity: 1 }];
  const totals = { subTotal: 60, gstTotal: 0, grandTotal: 60, isGstBill: false };
  const noor = { customerName: "Noor", customerPhone: "9826077777" };
  const bill = { items, ...totals, ...noor, cashPaid: 0, upiPaid: 0, udhaarAmount: 0 };
  const inCash = { ...bill, paymentMode: "CASH", cashPaid: 60 } as const;
  DukanStoreEngine.addQuickBill(inCash, shop);
  DukanStoreEngine.addQuickBill({ ...inCash, customerPhone: "+91 98260 77777" }, shop);
  DukanStoreEngine.addQuickBill({ ...bill, paymentMode: "UDHAAR", udhaarAmount: 60 }, shop);
  const period = { businessId: shop, preset: "CUSTOM", startDate: "2026-03-25", endDate: "2026-03-25" } as const;
  const { byCustomer } = buildSalesReport(period);
  expect(byCustomer).toMatchObject([{ customerName: "Noor", invoiceCount: 3, paid: 120, outstanding: 60 }]);
  expect(buildSalesReport({ ...period, customerId: byCustomer[0]!.customerId }).summary.invoiceCount).toBe(3);

  // Filed among the customers, he has no udhaar at the counter.
  const { name: customerName, mobile: customerPhone } = ramesh;
  DukanStoreEngine.addQuickBill({ ...bill, customerName, customerPhone, paymentMode: "CASH", cashPaid: 60 }, shop);
  expect(buildSalesReport({ ...period, customerId: ramesh.id }).summary.invoiceCount).toBe(1);
  expect(buildCustomerReport(period).find(({ name }) => name === customerName)).toMatchObject({ totalInvoices: 1 });
  customerEngine.archiveCustomer(shop, asha, ramesh.id);
  expect(buildSalesReport({ ...period, customerId: ramesh.id }).summary.invoiceCount).toBe(1);
});

test("who brings something back has bought nothing on that day", () => {
  at("2026-03-25");
  const strip = { id: "strip", name: "Strip", price: 60, quantity: 2 };
  const noor = { customerName: "Noor", customerPhone: "9826077777" };
  const due = { paymentMode: "UDHAAR", cashPaid: 0, upiPaid: 0, udhaarAmount: 120, isGstBill: false } as const;
  const sums = { subTotal: 120, gstTotal: 0, grandTotal: 120 };
  const { id } = DukanStoreEngine.addQuickBill({ ...noor, ...due, ...sums, items: [strip] }, shop);
  at("2026-03-28");
  DukanStoreEngine.updateQuickBill(id, { items: [{ ...strip, quantity: 1 }] }, shop);
  const [row] = buildCustomerReport({ businessId: shop, search: "Noor" });
  expect(row).toMatchObject({ totalSalesValue: 60, lastSaleDate: "2026-03-25" });
});

test("a bag that is exchanged for one of an older bill is among what the day sold", () => {
  const items = [{ id: "bag", name: "Bag", price: 400, quantity: 1 }];
  const paid = { paymentMode: "CASH", cashPaid: 400, upiPaid: 0, udhaarAmount: 0, isGstBill: false } as const;
  const sell = () =>
    DukanStoreEngine.addQuickBill(
      { customerName: "", items, ...paid, subTotal: 400, gstTotal: 0, grandTotal: 400 },
      shop,
    );
  at("2026-03-27");
  const { id } = sell();
  at("2026-03-28");
  DukanStoreEngine.voidQuickBill(id, "Badla", "Asha", shop);
  sell();
  const { byProduct } = buildSalesReport({ businessId: shop, preset: "TODAY" });
  expect(byProduct).toMatchObject([{ productName: "Bag", billedSales: 400, netSales: 0 }]);
});

test("of two records with one mobile each bill counts for one, as when an archived customer is entered anew", () => {
  at("2026-03-25");
  const sukhdev = { name: "Sukhdev", mobile: "9826041203" };
  const sell = (udhaarAmount: number) => {
    const totals = { subTotal: 60, gstTotal: 0, grandTotal: 60, isGstBill: false, upiPaid: 0 };
    const paid = { paymentMode: udhaarAmount ? "UDHAAR" : "CASH", cashPaid: 60 - udhaarAmount, udhaarAmount } as const;
    const buyer = { customerName: sukhdev.name, customerPhone: sukhdev.mobile };
    DukanStoreEngine.addQuickBill({ items: [], ...totals, ...paid, ...buyer }, shop);
  };
  const ahead = { ...sukhdev, openingBalance: 60, openingBalanceType: "ADVANCE" } as const;
  const { customer } = made(customerEngine.createCustomer(shop, asha, ahead));
  sell(60);
  customerEngine.archiveCustomer(shop, asha, customer.id);
  made(customerEngine.createCustomer(shop, asha, sukhdev));
  sell(60);
  sell(0);
  const his = buildCustomerReport({ businessId: shop }).filter(({ name }) => name === sukhdev.name);
  expect(sumOf(his, ({ totalInvoices }) => totalInvoices)).toBe(3);
});

test("a bill that is voided after the drawer was cleared makes the others no dearer", () => {
  at("2026-03-27");
  const totals = { subTotal: 1200, gstTotal: 0, grandTotal: 1200, isGstBill: false };
  const paid = { paymentMode: "CASH", cashPaid: 1200, upiPaid: 0, udhaarAmount: 0 } as const;
  const buyer = { customerName: "Walk-in Customer", customerPhone: "" };
  const sellOne = () => DukanStoreEngine.addQuickBill({ items: [], ...buyer, ...totals, ...paid }, shop);
  const [, , , wrong] = [sellOne(), sellOne(), sellOne(), sellOne()];
  DukanStoreEngine.setAdminSecurityPin(shop, "1234");
  DukanStoreEngine.clearGallaWithPin(shop, "1234");
  DukanStoreEngine.voidQuickBill(wrong!.id, "Galat bill", "Owner", shop);
  const { summary, sold } = buildSalesReport({ businessId: shop, preset: "TODAY" });
  const { kpis } = getAnalyticsDashboard({ businessId: shop, preset: "TODAY" });
  expect([summary.invoiceCount, sold.average, kpis.averageInvoiceValue.value]).toEqual([3, 1200, 1200]);
});

test("what the owner paid out of his pocket is no cash expense, also when it is deleted another day", () => {
  at("2026-03-30");
  const { id } = DukanStoreEngine.addPettyExpense(500, "PETROL", "", "OWNER_PERSONAL", undefined, shop);
  at("2026-03-31");
  DukanStoreEngine.softDeletePettyExpense(id, "Owner", shop);
  const reported = ["2026-03-30", "2026-03-31"].map((day) => {
    const period = { preset: "CUSTOM", startDate: day, endDate: day } as const;
    const { totalGrandTotal, cashExpenses } = buildExpenseReport({ businessId: shop, ...period }).summary;
    return [totalGrandTotal, cashExpenses];
  });
  expect(reported).toEqual([
    [500, 0],
    [-500, 0],
  ]);
});

test.each(seedsOf(3))("a year of any shop: each report comes to what was counted beside it (SEED=%i)", (seed) => {
  const { upTo, pick } = diceOf(seed);
  const sold: { day: DayKey; invoice: SalesInvoice; total: number; money: number; owed: number; bills: number }[] = [];
  const voided = new Set<string>();
  const bought: { day: DayKey; purchase: PurchaseDraft; total: number; paid: number }[] = [];
  const sentBack: { day: DayKey; total: number }[] = [];
  const spent: { day: DayKey; total: number; id: string }[] = [];
  const collected: { day: DayKey; amount: number }[] = [];
  let day = "2026-04-01";
  let stock = 0;
  let cash = 0;
  let payable = 0;
  for (let step = 0; step < 160; step++, day = addDays(day, upTo(4))) {
    at(day, `${String(upTo(23)).padStart(2, "0")}:${10 + upTo(49)}:00`);
    const quantity = 1 + upTo(8);
    const what = upTo(9);
    if (what <= 3) {
      const isOwed = upTo(2) === 0;
      const change = upTo(300);
      const invoice = sell(
        quantity,
        (total) => [isOwed ? { method: "STORE_CREDIT", amount: total } : { method: "CASH", amount: total + change }],
        isOwed,
      );
      const total = invoice.summary.netPayable;
      sold.push({ day, invoice, total, money: isOwed ? 0 : total, owed: isOwed ? total : 0, bills: 1 });
      stock -= quantity;
      cash += isOwed ? 0 : total;
    } else if (what === 4 && sold.length > 0) {
      const victim = pick(sold.filter(({ money, invoice }) => money > 0 && !voided.has(invoice.saleId)));
      if (!victim) continue;
      const { saleId, items } = victim.invoice;
      salesEngine.voidSaleCascade({ businessId: shop, saleId, reason: "Wrong", actorUser: asha });
      voided.add(saleId);
      // A day that is over keeps its sale; today takes it back.
      if (victim.day === day) sold.splice(sold.indexOf(victim), 1);
      else sold.push({ ...victim, day, total: 0 - victim.total, money: 0 - victim.money, bills: 0 });
      stock += items[0]!.quantity;
      cash -= victim.money;
    } else if (what <= 6) {
      const method = pick(["CASH", "UPI", undefined] as const);
      const purchase = buy(quantity, 50, method);
      if (!method) continue;
      const { grandTotal: total } = purchase;
      bought.push({ day, purchase, total, paid: 50 });
      payable += total - 50;
      stock += quantity;
      if (method === "CASH") cash -= 50;
      const from = pick(bought)!;
      const back = upTo(2) === 0 ? sendBack(from.purchase) : 0;
      if (back === 0) continue;
      sentBack.push({ day, total: back });
      payable -= back;
      stock -= 1;
    } else if (what <= 8) {
      const isPosted = upTo(3) > 0;
      const { id, grandTotal } = spend(day, 100 + upTo(90_000) / 7, isPosted);
      if (!isPosted) continue;
      cash -= grandTotal;
      if (upTo(4) > 0) spent.push({ day, total: grandTotal, id });
      else {
        made(expenseEngine.voidExpense({ businessId: shop, expenseId: id, reason: "Wrong" }) as { success: true });
        cash += grandTotal;
      }
    } else {
      const owed = sumOf(sold, (one) => one.owed) - sumOf(collected, ({ amount }) => amount);
      if (owed < 10) continue;
      const payment = { businessId: shop, customerId: ramesh.id, paymentMethod: "CASH", amount: 10, actorUser: asha };
      made(receivablesEngine.collectCustomerPayment(payment));
      collected.push({ day, amount: 10 });
      cash += 10;
    }
  }
  at(day, "23:59:00");

  const months = Array.from({ length: 4 }, (_, quarter) => {
    const startDate = addDays("2026-04-01", quarter * 91);
    return { startDate, endDate: addDays(startDate, 90) };
  });
  for (const days of [{ startDate: "2026-04-01", endDate: day }, ...months]) {
    const filter = { businessId: shop, preset: "CUSTOM" as const, ...days };
    const within = <T extends { day: DayKey }>(records: T[]) =>
      records.filter((one) => days.startDate <= one.day && one.day <= days.endDate);
    const sales = within(sold);
    const purchases = within(bought);
    const expenses = within(spent);
    const money = within(collected);
    const netSales = sumOf(sales, ({ total }) => total);
    const inflow = roundPaise(sumOf(sales, (one) => one.money) + sumOf(money, ({ amount }) => amount));

    const report = buildSalesReport(filter);
    const figures = {
      invoiceCount: sumOf(sales, ({ bills }) => bills),
      netSales,
      outstandingAmount: sumOf(sales, ({ owed }) => owed),
    };
    expect(report.summary).toMatchObject(figures);
    const question = { userId: "u1", userRole: "CLIENT_ADMIN", permissions: [], ...filter };
    const { metrics: answered } = buildAiDataContext("SALES_QUERY", { ...question, periodPreset: filter.preset });
    const { amount: totalRevenue, average: averageInvoiceValue } = report.sold;
    expect(answered).toMatchObject({
      totalRevenue,
      totalInvoices: figures.invoiceCount,
      averageInvoiceValue,
    });
    expect(sumOf(report.byDate, (row) => row.netSales)).toBe(netSales);
    expect(sumOf(report.byCustomer, (row) => row.netSales)).toBe(netSales);
    const bills = buildPurchaseReport(filter);
    const netPurchase = sumOf(purchases, ({ total }) => total);
    const returnedAmount = sumOf(within(sentBack), ({ total }) => total);
    expect(bills.summary).toMatchObject({ purchaseCount: purchases.length, netPurchase, returnedAmount });
    expect(bills.summary.cashPaid + bills.summary.upiPaid).toBe(sumOf(purchases, ({ paid }) => paid));
    const totalExpenses = sumOf(expenses, ({ total }) => total);
    expect(buildExpenseReport(filter).summary.totalGrandTotal).toBe(totalExpenses);
    expect(buildPaymentReport(filter).summary).toMatchObject({
      totalInflow: inflow,
      totalOutflow: roundPaise(totalExpenses + sumOf(purchases, ({ paid }) => paid)),
    });
  }

  const owed = roundPaise(sumOf(sold, (one) => one.owed) - sumOf(collected, ({ amount }) => amount));
  expect(buildReceivablesAgingReport(shop).totalReceivable).toBe(owed);
  expect(buildCustomerReport({ businessId: shop })[0]!.outstandingBalance).toBe(owed);
  expect(buildPayablesAgingReport(shop).totalPayable).toBe(roundPaise(Math.max(0, payable)));
  expect(buildInventoryReport({ businessId: shop }).valuation.totalStockQuantity).toBe(stock);
  const drawer = buildLedgerReport({
    businessId: shop,
    accountType: "CASH",
    preset: "CUSTOM",
    ...months[3]!,
    endDate: day,
  });
  expect(drawer.closingBalance).toBe(roundPaise(cash));
  expect(drawer.entries.at(-1)?.runningBalance ?? drawer.openingBalance).toBe(drawer.closingBalance);

  const year = { businessId: shop, preset: "CUSTOM" as const, startDate: "2026-04-01", endDate: day };
  const { salesTrend, profitability, cashFlow, gst, purchaseTrend } = getAnalyticsDashboard(year);
  const { summary } = buildSalesReport(year);
  expect(salesTrend).toMatchObject({
    totalRevenue: summary.netSales,
    totalInvoices: sumOf(sold, ({ bills }) => bills),
  });
  expect(sumOf(salesTrend.monthlyPoints, ({ revenue }) => revenue)).toBe(summary.netSales);
  expect(purchaseTrend.totalPurchaseValue).toBe(sumOf(bought, ({ total }) => total));
  const netRevenue = roundPaise(summary.netSales - summary.taxAmount);
  expect(profitability).toMatchObject({ netRevenue, isReconciledWithFinancialEngine: true });
  expect(gst).toMatchObject({ isReconciled: true, outputGst: { total: summary.taxAmount } });
  expect(cashFlow.estimatedCashInHand).toBe(buildDailySummaryReport(shop, day).liquidity.closingEstimatedCash);

  const evening = buildDailySummaryReport(shop, day).liquidity.closingEstimatedCash;
  expect(buildDailySummaryReport(shop, addDays(day, 1)).liquidity.openingEstimatedCash).toBe(evening);
});
