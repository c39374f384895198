/** The whole live business in one value: counter, restaurant and back office side by side. */

import { nowIso } from "../../shared/clock.ts";
import { localDays } from "../../shared/days.ts";
import { groupedBy } from "../../shared/lists.ts";
import { sumOf } from "../../shared/money.ts";
import { nameKey, phoneKey } from "../../shared/phones.ts";
import { isService } from "../../shared/units.ts";
import { customerEngine } from "../../utils/customerEngine/index.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import type { DukanState } from "../../utils/dukanStoreEngine/types.ts";
import { getBusinessProfile } from "../../utils/onboardingEngine/index.ts";
import { productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { isBillCountedInTotals, RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import type { RestaurantOmniState } from "../../utils/restaurantOmniEngine/types.ts";
import { khataOf } from "../account/khata.ts";
import { profitIn } from "../account/profit.ts";
import { creditors } from "../account/suppliers.ts";
import { instalmentEarnings } from "../emi/earned.ts";
import { expenseEngine, isOfDrawer } from "../expenses/index.ts";
import { inventoryEngine } from "../inventory/index.ts";
import { countedSales, creditOf, paidOf } from "../reports/records.ts";
import { StaffPayrollEngine } from "../staff/staffPayrollEngine.ts";
import { supplierEngine } from "../suppliers/index.ts";
import { copyOfCounter } from "./counterCopy.ts";
import { dayOrToday, itemsText, modeOf, money, oldestFirst, type Spent, totalsOf } from "./days.ts";
import type { BusinessDataset, DailyBill, DailyResult, PayableRow, StaffRow, StockRow, UdhaariRow } from "./types.ts";

export function buildBusinessDataset(businessId: string, shopName?: string): BusinessDataset {
  const counter = DukanStoreEngine.getState(businessId);
  const restaurant = RestaurantOmniEngine.getState(businessId);
  const dailyBills = [...counterBills(counter), ...otherBills(businessId, restaurant)].sort(newestFirst);
  const lists = {
    dailyBills,
    dailyPnl: dailyResults(businessId, [...counterExpenses(counter), ...otherExpenses(businessId, restaurant)]),
    customerUdhaari: udhaar(businessId),
    vendorPayables: payables(businessId),
    inventory: [...counterStock(counter), ...catalogStock(businessId, counter)],
    staffHisab: staffHisab(businessId),
  };
  return {
    sourceName: "Live Business Data",
    fileKind: "LIVE",
    businessId,
    shopName:
      shopName || restaurant.restaurantMeta?.name || getBusinessProfile(businessId)?.businessName || "Quenvo Shop",
    exportedAt: nowIso(),
    kpis: totalsOf(lists),
    ...lists,
    dukanSnapshot: copyOfCounter(businessId),
  };
}

/** The shop's one profit, of each day on which something was sold, earned or spent. */
function dailyResults(businessId: string, spent: readonly Spent[]): DailyResult[] {
  const counts = new Map(spent.map(({ date }) => [date, 0]));
  for (const { day } of instalmentEarnings(businessId)) counts.set(day, 0);
  const dayOf = localDays();
  for (const { createdAt, billCount = 1 } of countedSales(businessId)) {
    const date = dayOf(createdAt);
    counts.set(date, (counts.get(date) ?? 0) + billCount);
  }
  return oldestFirst(
    [...counts].map(([date, billCount]) => {
      const { netRevenue: revenue, goodsCost: cogs, runningCosts: expenses, profit } = profitIn(businessId, date, date);
      return { date, billCount, revenue, cogs, expenses, netProfit: profit };
    }),
  );
}

const newestFirst = (a: DailyBill, b: DailyBill): number => {
  if (a.date !== b.date) return a.date < b.date ? 1 : -1;
  return a.billNo < b.billNo ? 1 : a.billNo > b.billNo ? -1 : 0;
};

const onCredit = (udhaar: number | undefined, total: number, paid: number): number =>
  money(udhaar || Math.max(0, total - paid));

const counterBills = ({ bills }: DukanState): DailyBill[] =>
  bills
    .filter(({ approvalStatus }) => approvalStatus !== "REJECTED")
    .map((bill) => {
      const total = money(bill.grandTotal);
      const paid = money((bill.cashPaid || 0) + (bill.upiPaid || 0));
      return {
        date: dayOrToday(bill.createdAt),
        billNo: bill.billNumber,
        customer: bill.customerName || "Walk-in",
        items: itemsText(bill.items, ({ name, quantity }) => [name, quantity]) || "POS Items",
        total,
        paid,
        udhaari: onCredit(bill.udhaarAmount, total, paid),
        mode: bill.paymentMode,
        source: "RETAIL",
      };
    });

/** Bills that have a book of their own beside the counter's. */
export function otherBills(businessId: string, { bills }: RestaurantOmniState): DailyBill[] {
  const served = bills.filter(isBillCountedInTotals).map((bill): DailyBill => {
    const total = money(bill.grossTotal);
    const paid = money((bill.cashPaid || 0) + (bill.upiPaid || 0) + (bill.cardPaid || 0));
    return {
      // A bill belongs to the day of the meal, whenever somebody approved it.
      date: dayOrToday(bill.createdAt),
      billNo: bill.billNumber,
      customer: bill.customerName || bill.tableLabel || "Walk-in",
      items: itemsText(bill.items, ({ name, qty }) => [name, qty]) || "Menu Items",
      total,
      paid,
      udhaari: onCredit(bill.udhaarAmount, total, paid),
      mode: bill.paymentMode,
      source: "RESTAURANT",
    };
  });
  return [...served, ...besides(businessId)];
}

/** Invoices, online orders, and what was voided or corrected on a later day than the bill's own. */
const besides = (businessId: string): DailyBill[] =>
  countedSales(businessId)
    .filter(({ businessId: book, isLateChange, summary }) => (book || isLateChange) && summary?.netPayable)
    .map((sale) => {
      const credit = sumOf(creditOf(sale), ({ amount }) => amount);
      const total = money(sale.summary?.netPayable);
      // A party paid before it was over; that money stands on its own days.
      const paid = money(sale.isPaidOut ? total - credit : paidOf(sale));
      return {
        date: dayOrToday(sale.createdAt),
        billNo: sale.invoiceNumber,
        customer: sale.customerSnapshot?.customerName || "Customer",
        items: itemsText(sale.items, ({ productName, quantity }) => [productName, quantity]) || "Items",
        total,
        paid,
        udhaari: sale.isLateChange || sale.isPaidOut ? money(credit) : money(Math.max(0, total - paid)),
        mode: modeOf(sale.payments) || (sale.isPaidOut ? "PAID" : "CASH"),
        source: sale.businessId ? "ENTERPRISE" : "RETAIL",
      };
    });

const counterExpenses = ({ expenses }: DukanState): Spent[] =>
  expenses.map(({ createdAt, amount }) => ({ date: dayOrToday(createdAt), amount: money(amount) }));

/** What was spent according to the other books; a voided or unfinished voucher cost nothing. */
export const otherExpenses = (businessId: string, { kitchenExpenses }: RestaurantOmniState): Spent[] => [
  ...kitchenExpenses
    .filter(({ deletedAt }) => !deletedAt)
    .map(({ createdAt, amount }) => ({ date: dayOrToday(createdAt), amount: money(amount) })),
  ...expenseEngine
    .exportExpenseSnapshot(businessId)
    // Money from the drawer stands among its own expenses already.
    .drafts.filter((voucher) => voucher.status === "COMPLETED" && !isOfDrawer(voucher))
    .map((voucher) => ({
      date: dayOrToday(voucher.expenseDate || voucher.createdAt),
      amount: money(voucher.grandTotal),
    })),
];

/** Everybody with a khata, with the one balance that he has. */
const udhaar = (businessId: string): UdhaariRow[] =>
  khataOf(businessId).accounts.map((account) => {
    const { name, phone, totalUdhaar, totalUdhaarGiven, totalPaid, person } = account;
    return {
      customerName: name,
      phone: phone || person.mobile || "",
      totalCredit: money(totalUdhaarGiven),
      paidAmount: money(totalPaid),
      pendingUdhaari: money(totalUdhaar),
      lastDate: dayOrToday(account.udhaarGivenAt || account.lastBillDate),
      note: account.billItemNote || person.customerCode || "Counter Udhaar",
    };
  });

/** The khatas of the other books. Restaurant credit also stands at the counter: nobody owes it twice. */
export function otherUdhaar(businessId: string, restaurant: RestaurantOmniState, counter: DukanState): UdhaariRow[] {
  const known = new Set(counter.customers.map(personKey));
  const khatas = restaurant.khataCustomers
    .filter((account) => !known.has(personKey(account)))
    .map((account) => ({
      customerName: account.name,
      phone: account.phone || "",
      totalCredit: money(account.totalBilled ?? account.totalUdhaar + account.totalPaid),
      paidAmount: money(account.totalPaid),
      pendingUdhaari: money(account.totalUdhaar),
      lastDate: dayOrToday(account.lastBillDate),
      note: account.accountTag || "Restaurant Khata",
    }));
  const registered = customerEngine
    .exportCustomerSnapshot(businessId)
    .customers.filter(({ netOutstanding, totalReceivable }) => netOutstanding !== 0 || totalReceivable > 0)
    .map((customer) => ({
      customerName: customer.name,
      phone: customer.mobile || "",
      totalCredit: money(customer.totalReceivable),
      paidAmount: 0,
      pendingUdhaari: money(customer.totalReceivable),
      lastDate: dayOrToday(customer.updatedAt),
      note: customer.customerCode || "Enterprise Khata",
    }));
  return [...khatas, ...registered];
}

/** The same person in two books: by the last ten digits of the phone, without one by the name. */
export const personKey = ({ name, phone }: { name: string; phone?: string }): string =>
  phoneKey(phone) || nameKey(name);

const payables = (businessId: string): PayableRow[] =>
  creditors(businessId).map(({ name, mobile, groupName, supplierCode, due, vendor, kitchen, office, updatedAt }) => {
    const ledger = office ? supplierEngine.getSupplierLedger(businessId, office.id) : [];
    // Goods that went back were never bought; nobody paid for them with money. A payment that was taken back is none.
    const payments = ledger.filter(
      ({ referenceType, referenceId }) => referenceType === "SUPPLIER_PAYMENT" || referenceId?.startsWith("REV-"),
    );
    const paidByOffice = sumOf(payments, ({ debit, credit }) => debit - credit);
    const boughtByOffice = sumOf(ledger, ({ debit, credit }) => credit - debit) + paidByOffice;
    const lastOfKhata = vendor?.lastPurchaseDate || vendor?.lastPaymentDate || "";
    const lastDays = [lastOfKhata, office || !lastOfKhata ? dayOrToday(updatedAt) : ""];
    return {
      vendorName: name,
      phone: mobile || "",
      category: groupName || supplierCode || "Vendor",
      totalPurchases: money((vendor?.totalPurchased ?? 0) + (kitchen?.totalPurchased ?? 0) + boughtByOffice),
      paidAmount: money((vendor?.totalPaid ?? 0) + (kitchen?.totalPaid ?? 0) + paidByOffice),
      pendingDue: money(Math.max(0, due)),
      lastDate: lastDays.sort().at(-1)!,
    };
  });

const counterStock = ({ stockOverrides }: DukanState): StockRow[] =>
  Object.values(stockOverrides).map((item) => {
    const quantity = isService(item.unit) ? 0 : Math.max(0, item.availableQty || 0);
    return {
      itemName: item.name,
      category: item.category || "General",
      quantity,
      unit: item.unit || "Pc",
      buyingRate: money(item.buyingRate),
      sellingRate: money(item.sellingRate),
      stockValue: money(quantity * (item.buyingRate || item.sellingRate || 0)),
    };
  });

/** Products without a place at the counter, with what lies at every location, shop and godown alike. */
function catalogStock(businessId: string, { stockOverrides }: DukanState): StockRow[] {
  const onShelf = new Set(Object.values(stockOverrides).map(({ productId }) => productId));
  const places = groupedBy(inventoryEngine.getStockBalances(businessId), ({ productId }) => productId);
  return productCatalogEngine
    .exportCatalogSnapshot(businessId)
    .products.filter(({ id }) => !onShelf.has(id))
    .map((product) => {
      const quantity =
        places.get(product.id)?.reduce((sum, { currentStock }) => sum + currentStock, 0) ?? (product.currentStock || 0);
      return {
        itemName: product.name,
        category: product.categoryId || "Catalog",
        quantity,
        unit: product.unitId || "Pc",
        buyingRate: money(product.purchasePrice),
        sellingRate: money(product.sellingPrice),
        stockValue: money(quantity * (product.purchasePrice || product.sellingPrice || 0)),
      };
    });
}

/** Over each person's whole time, as what is still to pay. */
const staffHisab = (businessId: string): StaffRow[] =>
  StaffPayrollEngine.getPeriodRegisterSummary(businessId, "ALL", dayOrToday("")).map((row) => ({
    staffName: row.staff.name,
    role: row.staff.roleLabel,
    presentDays: row.effectivePayableDays,
    earnedSalary: money(row.totalEarnedAllTime),
    advanceAndKharcha: money(row.advanceTaken + row.kharchaDeductions),
    salaryPaid: money(row.salaryAlreadyPaid),
    netPayable: money(row.netRemainingPayable),
  }));
