import { beforeEach, expect, test, vi } from "vitest";
import { newId } from "../../shared/ids.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { diceOf, seedsOf } from "../../shared/testDice.ts";
import { customerEngine } from "../../utils/customerEngine/index.ts";
import { financialEngine } from "../../utils/financialEngine/index.ts";
import { buildFallbackProfile, saveProfileOverride } from "../../utils/onboardingEngine/index.ts";
import { type Product, type ProductInput, productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { inventoryEngine } from "../inventory/index.ts";
import { type CompleteSaleRequest, type PosCart, type SaleLine, type SalePayment, salesEngine } from "./index.ts";

const asha = { id: "u1", name: "Asha", role: "OWNER" };
let shop = "";
beforeEach(() => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  shop = newId("shop_sales");
  saveProfileOverride(shop, buildFallbackProfile(shop));
});

function product(name: string, stock: number, more: Partial<ProductInput> = {}): Product {
  const input = { name, categoryId: "c", unitId: "unit_pcs", sellingPrice: 100, purchasePrice: 60, ...more };
  const tax = { taxType: "TAXABLE" as const, gstRate: 18 };
  const made = productCatalogEngine.createProduct(shop, { taxConfig: tax, ...input }, asha);
  if (!made.success) throw new Error(made.error);
  const { id, sku, unitCode } = made.product;
  if (stock > 0) {
    inventoryEngine.recordStockMovement({
      businessId: shop,
      productId: id,
      productName: name,
      productSku: sku,
      unitCode,
      quantity: stock,
      movementType: "PURCHASE",
      direction: "IN",
      referenceType: "TEST",
      referenceId: "first",
      unitCost: 60,
      createdByUserId: asha.id,
      createdByUserName: asha.name,
    });
  }
  return made.product;
}

function customer(name: string, creditLimit = 0) {
  const mobile = `98${String(Math.abs(name.length * 7919 + creditLimit)).padStart(8, "1")}`;
  const made = customerEngine.createCustomer(shop, asha, { name, mobile, creditLimit });
  if (!made.success) throw new Error(made.error);
  return made.customer;
}

const line = ({ id, name, sku, unitCode, sellingPrice, mrp, taxConfig }: Product, quantity: number): SaleLine => ({
  ...({ id: newId("line"), productId: id, productName: name, sku, unitCode, quantity, mrp, taxConfig } as SaleLine),
  unitPrice: sellingPrice,
  discountType: "FIXED",
  discountValue: 0,
});

function cart(items: SaleLine[], payments: SalePayment[], buyer?: { id: string; name: string }): PosCart {
  const empty = salesEngine.createPosCart(shop, asha.id, asha.name);
  const to = buyer && { ...empty.customer, customerId: buyer.id, customerName: buyer.name, isWalkIn: false };
  return salesEngine.recalculateCart({ ...empty, items, payments, customer: to ?? empty.customer });
}

const complete = (sold: PosCart, more: Partial<CompleteSaleRequest> = {}) =>
  salesEngine.completeSale({ businessId: shop, cart: sold, idempotencyKey: newId("key"), actorUser: asha, ...more });

const stockOf = ({ id }: Product) => inventoryEngine.getStockBalance(shop, id).currentStock;
const owes = ({ id }: { id: string }) => customerEngine.getCustomerById(shop, id)!.netOutstanding;

test.each([
  ["Delhi", "delhi ", false, 2, 0, { taxableAmount: 200, cgstAmount: 18, sgstAmount: 18, igstAmount: 0 }],
  ["Delhi", "Maharashtra", false, 2, 0, { cgstAmount: 0, igstAmount: 36, igstRate: 18 }],
  ["Delhi", undefined, true, 1, 0, { taxableAmount: 84.75, cgstAmount: 7.63, sgstAmount: 7.62 }],
])("a line sold from %s to %s (tax inside: %s)", (from, to, isInclusiveOfTax, quantity, discount, tax) => {
  const config = { taxType: "TAXABLE" as const, gstRate: 18, isInclusiveOfTax };
  expect(salesEngine.calculateLineTax(100, quantity, discount, config, to, from)).toMatchObject(tax);
});

test("a sale that breaks off anywhere leaves every book as it was, and its key can be used again", () => {
  const soap = product("Soap", 10);
  const buyer = customer("Ramesh", 5000);
  const sold = cart([line(soap, 2)], [{ method: "STORE_CREDIT", amount: 236 }], buyer);
  const books = () => ({
    ...customerEngine.exportCustomerSnapshot(shop),
    stock: [inventoryEngine.getStockBalances(shop), inventoryEngine.getStockMovements(shop)],
    sales: [salesEngine.listInvoices(shop), salesEngine.listCompletedSales(shop), salesEngine.listSalesAuditLogs(shop)],
    money: [financialEngine.getFinancialMovements(shop), financialEngine.getPaymentRecords(shop)],
    profit: [financialEngine.getRevenueEntries(shop), financialEngine.getCogsEntries(shop)],
    trail: [financialEngine.getOutboxEvents(shop), financialEngine.getCascadeTraces(shop)],
  });
  const before = books();
  const steps = ["SALE_CREATE", "INVOICE_CREATE", "INVENTORY_OUT", "LEDGER_POST", "PAYMENT_CREATE"] as const;
  for (const step of [...steps, "REVENUE_CREATE", "COGS_CREATE", "OUTBOX_CREATE"] as const) {
    const outcome = complete(sold, { idempotencyKey: "one", forceFailStepForRollbackTest: `AFTER_${step}` });
    expect(outcome).toMatchObject({ errorCode: "TRANSACTION_ROLLBACK", status: "FAILED" });
    expect(books()).toEqual(before);
  }
  const first = complete(sold, { idempotencyKey: "one" });
  expect(first).toMatchObject({ success: true, paymentStatus: "CREDIT", grandTotal: 236, invoiceNumber: /-00109$/ });
  expect(complete(cart([], []), { idempotencyKey: "one" })).toMatchObject({ isIdempotentReplay: true });
  expect([stockOf(soap), owes(buyer)]).toEqual([8, 236]);
});

test("what a customer owes already counts against the limit, and nobody buys half a piece", () => {
  const soap = product("Soap", 50);
  const buyer = customer("Gita", 300);
  const onCredit = (quantity: number) =>
    complete(cart([line(soap, quantity)], [{ method: "STORE_CREDIT", amount: 118 * quantity }], buyer));
  expect(onCredit(2)).toMatchObject({ success: true });
  expect(onCredit(1)).toMatchObject({ errorCode: "CREDIT_LIMIT_EXCEEDED" });
  expect([stockOf(soap), owes(buyer)]).toEqual([48, 236]);
  const half = cart([line(soap, 0.5)], [{ method: "CASH", amount: 59 }]);
  expect(complete(half)).toMatchObject({ errorCode: "DECIMAL_QUANTITY_NOT_PERMITTED" });
  const sugar = product("Sugar", 50, { unitId: "unit_kg" });
  expect(complete(cart([line(sugar, 0.5)], [{ method: "CASH", amount: 59 }]))).toMatchObject({ success: true });
});

test("two lines of one product may not take more than lies there", () => {
  const soap = product("Soap", 5);
  const sold = cart([line(soap, 3), line(soap, 3)], [{ method: "CASH", amount: 708 }]);
  expect(complete(sold)).toMatchObject({ errorCode: "TRANSACTION_ROLLBACK" });
  expect(stockOf(soap)).toBe(5);
});

test("what is handed over beyond the bill is change, not an advance; a rupee of credit pays no bill", () => {
  const soap = product("Soap", 50);
  const buyer = customer("Sita", 300);
  const pay = (...payments: SalePayment[]) => complete(cart([line(soap, 1)], payments, buyer));
  expect(pay({ method: "CASH", amount: 200 })).toMatchObject({ sale: { changeDue: 82 } });
  expect([owes(buyer), sumOf(financialEngine.getFinancialMovements(shop), ({ amount }) => amount)]).toEqual([0, 118]);
  expect(pay({ method: "CASH", amount: 100 }, { method: "STORE_CREDIT", amount: 50 })).toMatchObject({ success: true });
  expect([owes(buyer), sumOf(financialEngine.getFinancialMovements(shop), ({ amount }) => amount)]).toEqual([50, 186]);
  expect(pay({ method: "STORE_CREDIT", amount: 1 })).toMatchObject({ errorCode: "INSUFFICIENT_PAYMENT" });
  const twice = { method: "STORE_CREDIT" as const, amount: 200 };
  expect(pay(twice, twice)).toMatchObject({ errorCode: "CREDIT_LIMIT_EXCEEDED" });
});

test.each(seedsOf(8))("stock, khata, money and profit equal the sales that stand (SEED=%i)", (seed) => {
  const { upTo, pick } = diceOf(seed);
  const goods = [product("Soap", 300), product("Rice", 300, { unitId: "unit_kg" }), product("Repair", 0)];
  const { products } = productCatalogEngine.exportCatalogSnapshot(shop);
  const asService = (known: Product) => (known.name === "Repair" ? { ...known, trackInventory: false } : known);
  productCatalogEngine.importCatalogSnapshot(shop, { products: products.map(asService) });
  const buyers = [customer("Ramesh"), customer("Sitaram Verma")];
  const standing = new Map<string, { cart: PosCart; received: number }>();
  for (let step = 0; step < 60; step++) {
    const voided = upTo(4) === 0 ? pick([...standing.keys()]) : undefined;
    if (voided) {
      expect(
        salesEngine.voidSaleCascade({ businessId: shop, saleId: voided, reason: "Wrong", actorUser: asha }).success,
      ).toBe(true);
      standing.delete(voided);
      continue;
    }
    const items = Array.from({ length: 1 + upTo(2) }, () => line(pick(goods)!, 1 + upTo(3)));
    const buyer = pick([...buyers, undefined]);
    const total = cart(items, []).summary.netPayable;
    const onCredit = buyer ? upTo(total) : 0;
    const cash = total - onCredit + upTo(1) * upTo(50);
    const isOverpaid = cash > total - onCredit;
    const sold = cart(
      items,
      [
        { method: "CASH", amount: isOverpaid ? total + 50 : cash },
        ...(onCredit > 0 && !isOverpaid ? [{ method: "STORE_CREDIT" as const, amount: onCredit }] : []),
      ],
      buyer,
    );
    expect(complete(sold)).toMatchObject({ success: true });
    standing.set(sold.id, { cart: sold, received: isOverpaid ? total : cash });
  }

  const sales = [...standing.values()];
  const soldOf = ({ id }: Product) =>
    sumOf(
      sales.flatMap((sale) => sale.cart.items.filter(({ productId }) => productId === id)),
      ({ quantity }) => quantity,
    );
  expect(goods.map(stockOf)).toEqual([300 - soldOf(goods[0]!), 300 - soldOf(goods[1]!), 0]);
  for (const buyer of buyers) {
    const own = sales.filter((sale) => sale.cart.customer.customerId === buyer.id);
    expect(owes(buyer)).toBe(sumOf(own, (sale) => sale.cart.summary.netPayable - sale.received));
  }
  const money = financialEngine.getFinancialMovements(shop);
  expect(sumOf(money, ({ direction, amount }) => (direction === "IN" ? amount : -amount))).toBe(
    sumOf(sales, ({ received }) => received),
  );
  const earned = sumOf(financialEngine.getRevenueEntries(shop), ({ netRevenue }) => netRevenue);
  expect(earned).toBe(sumOf(sales, (sale) => sale.cart.summary.taxableSubtotal));
  const cost = sumOf(financialEngine.getCogsEntries(shop), ({ totalCost }) => totalCost);
  expect(cost).toBe(roundPaise(60 * sumOf(goods, soldOf)));
});
