import { toLocalDateKey } from "../../shared/days.ts";
import { groupedBy } from "../../shared/lists.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { financialEngine } from "../../utils/financialEngine/index.ts";
import { shopMoney } from "../account/tableMoney.ts";
import { receivablesEngine } from "../receivables/index.ts";
import { assertReportPermission } from "./access.ts";
import { inPeriod, localDays } from "./periods.ts";
import {
  dayOfPurchase,
  moneyOf,
  newestDayFirst,
  officePurchases,
  officeVouchers,
  paymentsOfPurchase,
  paymentsOfVoucher,
  periodOf,
  type ReportFilter,
  rounded,
  salesIn,
} from "./records.ts";

export interface PaymentReportTransaction {
  id: string;
  date: string;
  flowType: "INFLOW" | "OUTFLOW";
  category: "SALES_COLLECTION" | "CUSTOMER_COLLECTION" | "SUPPLIER_PAYMENT" | "EXPENSE_PAYMENT" | "OTHER";
  /** What other money was for, in the shop's own words. */
  purpose?: string | undefined;
  paymentMethod: string;
  amount: number;
  partyName: string;
  referenceNumber: string;
  notes: string;
}

export type PaymentReport = ReturnType<typeof buildPaymentReport>;

/** The money of the period by the papers behind it: bills, udhaar that came back, purchases and expenses. */
export function buildPaymentReport(filter: ReportFilter, role = "CLIENT_ADMIN") {
  assertReportPermission(role, "payment.report.view");
  const period = periodOf(filter);
  const { businessId } = filter;
  const atSale = salesMoney(businessId, period);
  const shop = shopSide(businessId, period);
  const of = (category: PaymentReportTransaction["category"]) => shop.filter((moved) => moved.category === category);
  const collected = [...collectedMoney(businessId, period), ...of("CUSTOMER_COLLECTION")];
  const toSuppliers = [...supplierMoney(businessId, period), ...of("SUPPLIER_PAYMENT")];
  const forExpenses = [...expenseMoney(businessId, period), ...of("EXPENSE_PAYMENT")];
  const other = [...otherMoney(businessId, period), ...of("OTHER")];
  const total = (of: readonly PaymentReportTransaction[]) => sumOf(of, ({ amount }) => amount);
  const inflow = [...atSale, ...collected, ...other.filter(({ flowType }) => flowType === "INFLOW")];
  const outflow = [...toSuppliers, ...forExpenses, ...other.filter(({ flowType }) => flowType === "OUTFLOW")];
  const [totalInflow, totalOutflow] = [total(inflow), total(outflow)];
  return {
    period,
    summary: {
      totalInflow,
      totalOutflow,
      netCashFlow: roundPaise(totalInflow - totalOutflow),
      inflowByMethod: byMethod(inflow),
      outflowByMethod: byMethod(outflow),
      customerCollectionsTotal: total(collected),
      posDirectCollectionsTotal: total(atSale),
      supplierPaymentsTotal: total(toSuppliers),
      expensePaymentsTotal: total(forExpenses),
      /** What came in less what was paid, for each purpose that none of these four has. */
      otherTotals: totalsByPurpose(other),
    },
    transactions: [...inflow, ...outflow].sort(newestDayFirst),
  };
}

type Period = ReturnType<typeof periodOf>;

function salesMoney(businessId: string, period: Period): PaymentReportTransaction[] {
  const dayOf = localDays();
  return salesIn(businessId, period).flatMap((invoice) => {
    const money = moneyOf(invoice);
    return money.map(({ method, amount }, at) => ({
      // Two payments of one kind on a bill are two lines.
      id: `pay_pos_${invoice.id}_${method}${money.findIndex((other) => other.method === method) < at ? `_${at + 1}` : ""}`,
      date: dayOf(invoice.createdAt),
      flowType: "INFLOW" as const,
      category: "SALES_COLLECTION" as const,
      paymentMethod: method,
      amount,
      partyName: invoice.customerSnapshot?.customerName || "Walk-in Customer",
      referenceNumber: invoice.invoiceNumber,
      notes: `Direct POS sale payment via ${method}`,
    }));
  });
}

function collectedMoney(businessId: string, period: Period): PaymentReportTransaction[] {
  const isMeant = inPeriod(period);
  return receivablesEngine
    .getPaymentCollections(businessId)
    .filter(({ createdAt }) => isMeant(createdAt))
    .map(({ id, createdAt, amount, paymentMethod, customerName, referenceNumber, notes }) => ({
      id,
      date: toLocalDateKey(createdAt),
      flowType: "INFLOW",
      category: "CUSTOMER_COLLECTION",
      paymentMethod: paymentMethod || "CASH",
      amount: amount || 0,
      partyName: customerName || "Customer",
      referenceNumber: referenceNumber || id,
      notes: notes || "Receivables collection",
    }));
}

const sides = {
  COLLECTION: { direction: "IN", category: "CUSTOMER_COLLECTION" },
  PURCHASE: { direction: "OUT", category: "SUPPLIER_PAYMENT" },
  EXPENSE: { direction: "OUT", category: "EXPENSE_PAYMENT" },
  OWNER: { direction: "IN", category: "OTHER" },
} as const;

/** Khata, kharcha, vendors and wages of counter and tables, and suppliers who were paid for older goods. */
function shopSide(businessId: string, period: Period): PaymentReportTransaction[] {
  const isMeant = inPeriod(period);
  const paid = financialEngine.getFinancialMovements(businessId).filter(({ supplierId }) => supplierId);
  return [...shopMoney(businessId), ...paid.map((movement) => ({ ...movement, flow: "PURCHASE" as const }))]
    .filter(({ createdAt }) => isMeant(createdAt))
    .flatMap(({ flow, id, createdAt, direction, amount, accountType, description, reference, partyName }) => {
      if (flow === "SALE") return [];
      const side = sides[flow];
      return {
        id,
        date: toLocalDateKey(createdAt),
        flowType: side.direction === "IN" ? "INFLOW" : "OUTFLOW",
        category: side.category,
        ...(flow === "OWNER" && { purpose: "Galla mein dala" }),
        paymentMethod: accountType,
        // What is undone lowers the side on which it stood.
        amount: direction === side.direction ? amount : -amount,
        partyName: partyName || description || reference,
        referenceNumber: reference,
        notes: description,
      };
    });
}

const supplierMoney = (businessId: string, period: Period): PaymentReportTransaction[] =>
  officePurchases(businessId, period).flatMap((purchase) =>
    paymentsOfPurchase(purchase).map(({ amount, paymentMethod }, at) => ({
      id: `pay_sup_${purchase.id}${at > 0 ? `_${at + 1}` : ""}`,
      date: dayOfPurchase(purchase),
      flowType: "OUTFLOW",
      category: "SUPPLIER_PAYMENT",
      paymentMethod,
      amount,
      partyName: purchase.supplier.supplierName,
      referenceNumber: purchase.purchaseNumber,
      notes: `Supplier payment for purchase ${purchase.purchaseNumber}`,
    })),
  );

const expenseMoney = (businessId: string, period: Period): PaymentReportTransaction[] =>
  officeVouchers(businessId, period).flatMap((voucher) =>
    paymentsOfVoucher(voucher).map(({ paymentMethod, amount }, at) => ({
      id: `pay_exp_${voucher.id}${at > 0 ? `_${at + 1}` : ""}`,
      date: voucher.expenseDate,
      flowType: "OUTFLOW",
      category: "EXPENSE_PAYMENT",
      paymentMethod,
      amount,
      partyName: voucher.payee?.payeeName || voucher.title,
      referenceNumber: voucher.expenseNumber,
      notes: voucher.description || voucher.title,
    })),
  );

const otherMoney = (businessId: string, period: Period): PaymentReportTransaction[] => {
  const isMeant = inPeriod(period);
  return financialEngine
    .getFinancialMovements(businessId)
    .filter(({ purpose, createdAt }) => purpose && isMeant(createdAt))
    .map(({ id, createdAt, direction, purpose, accountType, amount, partyName, reference, description }) => ({
      id,
      date: toLocalDateKey(createdAt),
      flowType: direction === "IN" ? "INFLOW" : "OUTFLOW",
      category: "OTHER",
      purpose,
      paymentMethod: accountType === "CARD_SETTLEMENT" ? "CARD" : accountType,
      amount,
      partyName: partyName ?? "",
      referenceNumber: reference,
      notes: description,
    }));
};

const totalsByPurpose = (other: readonly PaymentReportTransaction[]) =>
  Array.from(
    groupedBy(other, ({ purpose = "" }) => purpose),
    ([purpose, moved]) => ({
      purpose,
      amount: sumOf(moved, ({ flowType, amount }) => (flowType === "INFLOW" ? amount : -amount)),
    }),
  );

const modes: Readonly<Record<string, "cash" | "bank" | "upi" | "card" | undefined>> = {
  CASH: "cash",
  BANK: "bank",
  BANK_TRANSFER: "bank",
  UPI: "upi",
  CARD: "card",
};

function byMethod(transactions: readonly PaymentReportTransaction[]) {
  const sums = { cash: 0, bank: 0, upi: 0, card: 0, credit: 0 };
  for (const { paymentMethod, amount } of transactions) {
    const mode = modes[paymentMethod.toUpperCase()];
    if (mode) sums[mode] += amount;
  }
  return rounded(sums);
}
