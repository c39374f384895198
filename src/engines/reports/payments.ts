import { localDays, toLocalDateKey } from "../../shared/days.ts";
import { groupedBy } from "../../shared/lists.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import type { WayToPay } from "../../shared/waysToPay.ts";
import {
  flowsOf,
  moneyIn,
  moneyOf,
  newestDayFirst,
  papersOf,
  periodOf,
  type ReportFilter,
  rounded,
  salesIn,
} from "./records.ts";
import { assertReportPermission } from "./rights.ts";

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

/** The money of the period on the days on which it moved, with the papers behind it. */
export function buildPaymentReport(filter: ReportFilter, role = "CLIENT_ADMIN") {
  assertReportPermission(role, "payment.report.view");
  const period = periodOf(filter);
  const { businessId } = filter;
  const atSale = salesMoney(businessId, period);
  const moved = otherMoney(businessId, period);
  const of = (category: PaymentReportTransaction["category"]) => moved.filter((one) => one.category === category);
  const other = of("OTHER");
  const total = (of: readonly PaymentReportTransaction[]) => sumOf(of, ({ amount }) => amount);
  const inflow = [...atSale, ...moved.filter(({ flowType }) => flowType === "INFLOW")];
  const outflow = moved.filter(({ flowType }) => flowType === "OUTFLOW");
  const totalInflow = total(inflow);
  const totalOutflow = total(outflow);
  return {
    period,
    summary: {
      totalInflow,
      totalOutflow,
      netCashFlow: roundPaise(totalInflow - totalOutflow),
      inflowByMethod: byMethod(inflow),
      outflowByMethod: byMethod(outflow),
      customerCollectionsTotal: total(of("CUSTOMER_COLLECTION")),
      posDirectCollectionsTotal: total(atSale),
      supplierPaymentsTotal: total(of("SUPPLIER_PAYMENT")),
      expensePaymentsTotal: total(of("EXPENSE_PAYMENT")),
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

const sides = {
  COLLECTION: { direction: "IN", category: "CUSTOMER_COLLECTION" },
  PURCHASE: { direction: "OUT", category: "SUPPLIER_PAYMENT" },
  EXPENSE: { direction: "OUT", category: "EXPENSE_PAYMENT" },
  OWNER_IN: { direction: "IN", category: "OTHER" },
  OWNER_OUT: { direction: "OUT", category: "OTHER" },
  OTHER_IN: { direction: "IN", category: "OTHER" },
  OTHER_OUT: { direction: "OUT", category: "OTHER" },
} as const;

const ownersWords: Readonly<Record<string, string | undefined>> = {
  OWNER_IN: "Galla mein dala",
  OWNER_OUT: "Galla se nikala",
};

/** Khata, suppliers, kharcha and everything else that is no bill, from whichever book moved it. */
function otherMoney(businessId: string, period: Period): PaymentReportTransaction[] {
  const flowOf = flowsOf(businessId);
  const paperOf = papersOf(businessId);
  return moneyIn(businessId, period).flatMap((movement) => {
    const flow = flowOf(movement);
    if (flow === "SALE") return [];
    const { id, createdAt, direction, amount, accountType, description, reference } = movement;
    const side = sides[flow];
    const paper = paperOf(movement);
    return {
      id,
      date: toLocalDateKey(createdAt),
      flowType: side.direction === "IN" ? "INFLOW" : "OUTFLOW",
      category: side.category,
      purpose: ownersWords[flow] ?? ("purpose" in movement ? movement.purpose : undefined),
      paymentMethod: accountType === "CARD_SETTLEMENT" ? "CARD" : accountType,
      // What is undone lowers the side on which it stood.
      amount: direction === side.direction ? amount : -amount,
      partyName: paper?.name || description || reference,
      referenceNumber: paper?.number ?? reference,
      notes: description,
    };
  });
}

const totalsByPurpose = (other: readonly PaymentReportTransaction[]) =>
  Array.from(
    groupedBy(other, ({ purpose = "" }) => purpose),
    ([purpose, moved]) => ({
      purpose,
      amount: sumOf(moved, ({ flowType, amount }) => (flowType === "INFLOW" ? amount : -amount)),
    }),
  );

const modes: Readonly<Record<WayToPay | "BANK", "cash" | "bank" | "upi" | "card">> = {
  CASH: "cash",
  BANK: "bank",
  BANK_TRANSFER: "bank",
  UPI: "upi",
  CARD: "card",
};

function byMethod(transactions: readonly PaymentReportTransaction[]) {
  const sums = { cash: 0, bank: 0, upi: 0, card: 0, credit: 0 };
  for (const { paymentMethod, amount } of transactions) {
    const mode = modes[paymentMethod.toUpperCase() as WayToPay];
    if (mode) sums[mode] += amount;
  }
  return rounded(sums);
}
