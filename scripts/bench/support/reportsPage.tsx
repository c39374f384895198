/** A busy shop's back office: a year of sales, purchases and expenses, and the reports drawn up from them. */
import { createRoot, type Root } from "react-dom/client";
import "../../../src/ui/page/styles.css";
import { debtors } from "../../../src/engines/account/people.ts";
import { profitIn } from "../../../src/engines/account/profit.ts";
import { computeCounterClosingSummary } from "../../../src/engines/closing/index.ts";
import { changeExpenses } from "../../../src/engines/expenses/expenseBook.ts";
import { type ExpenseDraft, expenseEngine } from "../../../src/engines/expenses/index.ts";
import { getProfitAndLossStatement } from "../../../src/engines/profit/index.ts";
import { changePurchases } from "../../../src/engines/purchases/purchaseBook.ts";
import type { PurchaseDraft, PurchasePayment } from "../../../src/engines/purchases/types.ts";
import { buildSalesReport } from "../../../src/engines/reports/index.ts";
import type { SalesInvoice } from "../../../src/engines/sales/index.ts";
import { completedSales, invoices } from "../../../src/engines/sales/salesBooks.ts";
import { sampleCreditInvoice, sampleSaleOf } from "../../../src/engines/sales/sampleCreditInvoice.ts";
import { supplierEngine } from "../../../src/engines/suppliers/index.ts";
import ReportsView from "../../../src/screens/reports/ReportsView.tsx";
import { addDays, toLocalDateKey } from "../../../src/shared/days.ts";
import { diceOf } from "../../../src/shared/testDice.ts";
import { KitProvider } from "../../../src/ui/page/KitProvider.tsx";
import type { ViewProps } from "../../../src/ui/page/view.ts";
import { type Customer, customerEngine } from "../../../src/utils/customerEngine/index.ts";
import { openDocuments, whenSaved } from "../../../src/utils/documents/index.ts";
import { DukanStoreEngine } from "../../../src/utils/dukanStoreEngine/index.ts";
import { type FinancialMovement, financialEngine } from "../../../src/utils/financialEngine/index.ts";
import { productCatalogEngine } from "../../../src/utils/productCatalogEngine/index.ts";
import { safeStorage } from "../../../src/utils/safeStorage.ts";
import { booksOfBusyShop } from "./busyYear.ts";

const asha = { id: "u1", name: "Asha", role: "OWNER" };
const goods = [
  "Chakki Atta 5 kg",
  "Basmati Rice",
  "Sarson Tel 1 L",
  "Desi Ghee 500 ml",
  "Chai Patti 500 g",
  "Cheeni 1 kg",
  "Toor Dal",
  "Besan 1 kg",
  "Namak",
  "Haldi 200 g",
  "Poha",
  "Maida 1 kg",
  "Biscuit",
  "Sabun",
  "Maachis",
] as const;
const people = ["Ravi Kumar", "Meera Jain", "Imran Qureshi", "Rekha Patidar", "Deepak Verma", "कविता जोशी"];
const made = <T extends object>(outcome: T) => outcome as Extract<T, { success: true }>;

const reportShop = {
  /** `perDay` sales on each of the last `days` days, every line with its goods and tax. */
  async fill(businessId: string, days: number, perDay: number): Promise<unknown> {
    const { upTo, pick } = diceOf(7);
    const taxConfig = { taxType: "TAXABLE" as const, gstRate: 5 };
    const products = Array.from({ length: 400 }, (_, at) => {
      const name = at < goods.length ? goods[at]! : `${goods[at % goods.length]} ${at}`;
      const prices = { sellingPrice: 40 + upTo(400), purchasePrice: 30 + upTo(200) };
      const input = { name, categoryId: "c", unitId: "unit_pcs", taxConfig, ...prices };
      return made(productCatalogEngine.createProduct(businessId, input, asha)).product;
    });
    const customers = Array.from({ length: 200 }, (_, at): Customer => {
      const input = { name: at < 6 ? people[at]! : `${people[at % 6]} ${at}`, mobile: String(9_800_000_000 + at) };
      return made(customerEngine.createCustomer(businessId, asha, input)).customer;
    });
    const walkIn = { id: "walkin", name: "Walk-in Customer", customerCode: "WALK-IN", businessId, mobile: "" };
    const sold: SalesInvoice[] = [];
    const money: FinancialMovement[] = [];
    const now = Date.now();
    for (let at = 0; at < days * perDay; at++) {
      const createdAt = new Date(now - (at / perDay) * 86_400_000).toISOString();
      const isOwed = upTo(20) === 0;
      const buyer = isOwed || upTo(4) === 0 ? pick(customers)! : (walkIn as Customer);
      const base = sampleCreditInvoice({ customer: buyer, total: 0 });
      const items = Array.from({ length: 1 + upTo(4) }, (_, line) => {
        const product = pick(products)!;
        const quantity = 1 + upTo(3);
        const taxableAmount = quantity * product.sellingPrice;
        const tax = Math.round(taxableAmount * 5) / 100;
        return {
          ...base.items[0]!,
          id: `l${at}_${line}`,
          productId: product.id,
          productName: product.name,
          quantity,
          sku: product.sku,
          unitPrice: product.sellingPrice,
          itemSubtotal: taxableAmount,
          taxDetails: { ...base.items[0]!.taxDetails, taxableAmount, totalTaxAmount: tax },
          itemNetTotal: taxableAmount + tax,
        };
      });
      const subtotal = items.reduce((sum, { itemSubtotal }) => sum + itemSubtotal, 0);
      const totalTax = items.reduce((sum, { taxDetails }) => sum + taxDetails.totalTaxAmount, 0);
      const netPayable = Math.round(subtotal + totalTax);
      const method = isOwed ? "STORE_CREDIT" : pick(["CASH", "CASH", "UPI", "UPI", "CARD"] as const)!;
      const id = `inv_${businessId}_${at}`;
      sold.push({
        ...base,
        id,
        saleId: `sale_${businessId}_${at}`,
        invoiceNumber: `INV-2026-${days * perDay - at}`,
        items,
        createdAt,
        invoiceDate: createdAt,
        dueDate: createdAt,
        customerSnapshot: { ...base.customerSnapshot, isWalkIn: buyer === walkIn },
        summary: {
          ...base.summary,
          subtotal,
          totalTax,
          taxableSubtotal: subtotal,
          netPayable,
          totalCgst: totalTax / 2,
        },
        payments: [{ method, amount: netPayable }],
      });
      if (isOwed) continue;
      const by = { createdAt, createdByUserId: asha.id, createdByUserName: asha.name };
      const accountType = method === "CASH" ? "CASH" : method === "UPI" ? "UPI" : "CARD_SETTLEMENT";
      const what = { accountType, direction: "IN", reference: id, description: `Payment for ${id}` } as const;
      money.push({
        id: `mvt_${at}`,
        businessId,
        saleId: `sale_${businessId}_${at}`,
        amount: netPayable,
        ...what,
        ...by,
      });
    }
    invoices.replace(businessId, sold);
    completedSales.replace(businessId, sold.map(sampleSaleOf));
    financialEngine.appendFinancialMovements(businessId, money.reverse());
    buyAndSpend(businessId, days);
    return whenSaved();
  },

  /** The same year of bills, but rung up at the counter. */
  fillCounter(businessId: string): Promise<unknown> {
    safeStorage.setItem(`zr_${businessId}_dukan_store_v1`, JSON.stringify(booksOfBusyShop()));
    return whenSaved();
  },

  timeFigures(businessId: string) {
    const today = toLocalDateKey();
    const sell = () => {
      const item = Object.values(DukanStoreEngine.getState(businessId).stockOverrides)[0]!;
      const items = [{ id: item.id, name: item.name, price: 10, quantity: 1 }];
      const totals = { subTotal: 10, gstTotal: 0, grandTotal: 10, isGstBill: false };
      const paid = { paymentMode: "CASH" as const, cashPaid: 10, upiPaid: 0, udhaarAmount: 0 };
      DukanStoreEngine.addQuickBill({ customerName: "", items, ...totals, ...paid }, businessId);
    };
    const time = (work: () => unknown) => {
      const times = Array.from({ length: 15 }, () => {
        sell();
        const start = performance.now();
        work();
        return performance.now() - start;
      });
      return { first: times[0], middle: times.toSorted((a, b) => a - b)[7] };
    };
    const month = { businessId, preset: "THIS_MONTH" } as const;
    const year = { businessId, preset: "CUSTOM", startDate: "2000-01-01", endDate: "2099-01-01" } as const;
    return {
      summary: time(() => DukanStoreEngine.getSummary(businessId)),
      profitToday: time(() => profitIn(businessId, today, today)),
      statementYear: time(() => getProfitAndLossStatement(year)),
      closing: time(() => computeCounterClosingSummary(businessId, today)),
      salesMonth: time(() => buildSalesReport(month)),
      salesYear: time(() => buildSalesReport(year)),
      debtors: time(() => debtors(businessId)),
    };
  },

  /** Draws the screen of reports and leaves it there. */
  show(businessId: string): void {
    shown?.unmount();
    shown = createRoot(place);
    const view = { businessId, shop: { businessName: "Sharma Stores" }, actor: asha, openView() {} };
    shown.render(
      <KitProvider>
        <ReportsView {...(view as unknown as ViewProps<"reports">)} />
      </KitProvider>,
    );
  },

  async timeOpening(businessId: string): Promise<number> {
    const start = performance.now();
    reportShop.show(businessId);
    return (await painted("")) - start;
  },

  /** Milliseconds from the tap on a tab or chip until the figures that it asks for are painted. */
  async timeTap(name: string): Promise<number> {
    const buttons = [...document.querySelectorAll<HTMLElement>("button")];
    const before = headingNow();
    const start = performance.now();
    buttons.find(({ textContent }) => textContent?.trim() === name)!.click();
    return (await painted(before)) - start;
  },
};

/** Names the report and its days; changes together with the figures. */
const headingNow = (): string => document.querySelector("section[aria-label*=' 20']")?.getAttribute("aria-label") ?? "";

async function painted(before: string): Promise<number> {
  while (headingNow() === before) await new Promise((next) => requestAnimationFrame(() => setTimeout(next)));
  return performance.now();
}

/** Two purchases a week and a few expenses a month, posted as the engines post them. */
function buyAndSpend(businessId: string, days: number): void {
  const owner = { userId: asha.id, userName: asha.name, role: asha.role };
  const supplier = made(
    supplierEngine.createSupplier(businessId, asha, { name: "Agarwal Wholesale", mobile: "9811111111" }),
  ).supplier;
  const { supplierCode, name: supplierName, mobile } = supplier;
  const purchases: PurchaseDraft[] = [];
  const payments: PurchasePayment[] = [];
  const vouchers: ExpenseDraft[] = [];
  const today = toLocalDateKey();
  const [rent, power] = expenseEngine.listExpenseCategories(businessId);
  const terms = { title: "Kiraya", categoryId: rent!.id, expenseDate: today, grossAmount: 12_000, taxRate: 0 };
  const { expense } = made(expenseEngine.createExpenseDraft(businessId, owner, terms));
  for (let ago = 0; ago < days; ago++) {
    const day = addDays(today, -ago);
    const createdAt = `${day}T06:00:00.000Z`;
    if (ago % 3 === 0) {
      const grandTotal = 20_000 + ((ago * 977) % 30_000);
      const paidAmount = ago % 2 === 0 ? grandTotal : 0;
      purchases.push({
        id: `pur_${ago}`,
        businessId,
        purchaseNumber: `PUR-${1000 - ago}`,
        purchaseDate: day,
        createdAt,
        supplier: { supplierId: supplier.id, supplierCode, supplierName, mobile },
        status: "COMPLETED",
        items: [],
        subtotal: grandTotal,
        totalDiscount: 0,
        taxableAmount: grandTotal,
        taxTotal: 0,
        cgstTotal: 0,
        sgstTotal: 0,
        igstTotal: 0,
        roundOff: 0,
        grandTotal,
        paidAmount,
        outstandingAmount: grandTotal - paidAmount,
      } as unknown as PurchaseDraft);
      if (paidAmount > 0) {
        const payment = { id: `pp_${ago}`, businessId, purchaseId: `pur_${ago}`, amount: paidAmount, createdAt };
        payments.push({ ...payment, paymentMethod: "UPI", status: "PAID" } as PurchasePayment);
      }
    }
    if (ago % 10 === 0) {
      const isRent = ago % 30 === 0;
      const grandTotal = isRent ? 12_000 : 1_800 + ago;
      vouchers.push({
        ...expense,
        id: `exp_${ago}`,
        expenseNumber: `EXP-${900 - ago}`,
        expenseDate: day,
        createdAt,
        title: isRent ? "Kiraya" : "Bijli",
        categoryId: isRent ? rent!.id : power!.id,
        status: "COMPLETED",
        categoryName: isRent ? rent!.name : power!.name,
        grossAmount: grandTotal,
        grandTotal,
        paidAmount: grandTotal,
        outstandingAmount: 0,
      });
    }
  }
  changePurchases(businessId, (state) => [{ ...state, purchases: purchases.reverse(), payments }, undefined]);
  changeExpenses(businessId, (state) => [{ ...state, drafts: vouchers.reverse() }, undefined]);
}

let shown: Root | undefined;
const place = document.createElement("div");
document.body.append(place);

declare global {
  interface Window {
    reportShop?: typeof reportShop;
  }
}

await openDocuments();
window.reportShop = reportShop;
