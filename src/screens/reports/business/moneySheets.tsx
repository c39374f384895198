/** Where the money went and came from: expenses, payments, the cash book. */
import {
  buildExpenseReport,
  buildLedgerReport,
  buildPaymentReport,
  type ReportFilter,
  vouchersBehind,
} from "../../../engines/reports/index.ts";
import { dmy } from "../../../shared/days.ts";
import { formatInr } from "../../../shared/money.ts";
import { countOf } from "../../../shared/words.ts";
import { InkStat, StatCard } from "../../../ui/kit/figures/StatCard.tsx";
import styles from "./Business.module.css";
import { Before, Course, methodName, shareColumn } from "./parts.tsx";
import { type Ask, type Sheet, sheetTable } from "./sheet.ts";

export function expenseSheet(ask: Ask): Sheet {
  const { filter, role, narrow, isNarrowed } = ask;
  const { period, summary, byCategory, byPayee, byDate } = buildExpenseReport(filter, role);
  const vouchers = vouchersBehind(filter, role);
  const empty = "Is samay me koi kharcha nahi hua.";
  const categories = sheetTable(
    "Expenses by Category Report",
    byCategory,
    (column) => ({
      name: "Categories",
      keyOf: ({ categoryId }) => categoryId,
      empty,
      hint: "Finalize kiye hue voucher yahan aate hain, draft nahi.",
      onOpen: ({ categoryId, categoryName }) => narrow({ name: categoryName, filter: { categoryId } }),
      columns: [
        column.name("Category", ({ categoryName }) => categoryName),
        column.count("Vouchers", ({ expenseCount }) => expenseCount, {
          phone: undefined,
        }),
        column.rupees("Gross", ({ grossAmount }) => grossAmount),
        column.rupees("GST", ({ taxAmount }) => taxAmount),
        column.rupees("Total", ({ grandTotal }) => grandTotal, { phone: "amount" }),
        shareColumn(({ grandTotal }) => grandTotal, byCategory, summary.totalGrandTotal),
      ],
    }),
    {
      headers: ["Category", "Expense Count", "Gross Amount", "Tax Amount", "Grand Total", "% of Total"],
      cells: (row) => [
        row.categoryName,
        row.expenseCount,
        row.grossAmount,
        row.taxAmount,
        row.grandTotal,
        `${row.percentageOfTotal}%`,
      ],
    },
  );
  const payees = sheetTable("Expenses by Payee Report", byPayee, (column) => ({
    name: "Payees",
    keyOf: ({ payeeName }) => payeeName,
    empty,
    onOpen: ({ payeeName }) => narrow({ name: payeeName, filter: { search: payeeName } }),
    columns: [
      column.name("Payee", ({ payeeName }) => payeeName),
      column.count("Vouchers", ({ expenseCount }) => expenseCount, {
        phone: undefined,
      }),
      column.rupees("Paid", ({ paidAmount }) => paidAmount),
      column.rupees("Baaki", ({ outstandingAmount }) => outstandingAmount),
      column.rupees("Total", ({ grandTotal }) => grandTotal, { phone: "amount" }),
    ],
  }));
  const papers = sheetTable("Expense Vouchers Report", vouchers, (column) => ({
    name: "Vouchers",
    keyOf: ({ id }) => id,
    empty,
    columns: [
      column.name("Expense", ({ title }) => title),
      column.text("Voucher", ({ expenseNumber }) => expenseNumber, { phone: undefined }),
      column.text("Day", ({ expenseDate }) => dmy(expenseDate), { phone: "time", tight: true }),
      column.text("Payee", ({ payee }) => payee?.payeeName ?? ""),
      column.text("Payment", ({ paymentMethod }) => methodName(paymentMethod)),
      column.rupees("Baaki", ({ outstandingAmount }) => outstandingAmount),
      column.rupees("Total", ({ grandTotal }) => grandTotal, { phone: "amount" }),
    ],
  }));
  const money = [
    ["Cash", summary.cashExpenses],
    ["UPI", summary.upiExpenses],
    ["Bank", summary.bankExpenses],
    ["Card", summary.cardExpenses],
  ] as const;
  const { totalGrandTotal, totalOutstandingAmount, recurringMonthlyLiability } = summary;
  return {
    figures: (
      <>
        <InkStat
          label={`Kharcha · ${countOf(summary.expenseCount, "voucher")}`}
          amount={totalGrandTotal}
          parts={money
            .flatMap(([name, amount]) => (amount > 0 ? [[name, formatInr(amount)] as const] : []))
            .slice(0, 3)}
        />
        <Before
          period={period}
          amount={totalGrandTotal}
          then={({ startDate, endDate }) =>
            buildExpenseReport({ ...filter, preset: "CUSTOM", startDate, endDate }, role).summary.totalGrandTotal
          }
          isGood={false}
        />
        <StatCard
          label="Dena baaki"
          value={formatInr(totalOutstandingAmount)}
          tone={totalOutstandingAmount > 0 ? "due" : "plain"}
        />
        <StatCard label="GST" value={formatInr(summary.totalTaxAmount)} />
        {recurringMonthlyLiability > 0 && (
          <StatCard
            label="Har mahine"
            value={formatInr(recurringMonthlyLiability)}
            lines={[countOf(summary.recurringExpenseCount, "schedule")]}
          />
        )}
      </>
    ),
    drawing: (
      <Course
        title="Kharcha"
        name="Kharcha"
        period={period}
        days={byDate.map(({ date, grandTotal }) => ({ date, amount: grandTotal }))}
      />
    ),
    tables: isNarrowed ? [papers] : [categories, payees, papers],
  };
}

const flowNames = {
  SALES_COLLECTION: "Bill",
  CUSTOMER_COLLECTION: "Udhaar wapas",
  SUPPLIER_PAYMENT: "Supplier",
  EXPENSE_PAYMENT: "Kharcha",
  OTHER: "Other",
} as const;

export function paymentSheet({ filter, role }: Ask): Sheet {
  const { summary, transactions } = buildPaymentReport(filter, role);
  const { inflowByMethod, outflowByMethod, totalInflow, totalOutflow } = summary;
  const methods = (["cash", "upi", "card", "bank"] as const)
    .map((mode) => ({
      name: methodName(mode),
      inflow: inflowByMethod[mode],
      outflow: outflowByMethod[mode],
      net: inflowByMethod[mode] - outflowByMethod[mode],
    }))
    .filter(({ inflow, outflow }) => inflow + outflow > 0);
  return {
    figures: (
      <>
        <InkStat
          label="Money in − out"
          amount={summary.netCashFlow}
          parts={[
            ["In", formatInr(totalInflow)],
            ["Out", formatInr(totalOutflow)],
          ]}
        />
        <StatCard label="Bills par mila" value={formatInr(summary.posDirectCollectionsTotal)} />
        <StatCard label="Udhaar wapas" value={formatInr(summary.customerCollectionsTotal)} />
        <StatCard label="Suppliers ko diya" value={formatInr(summary.supplierPaymentsTotal)} />
        <StatCard label="Kharche me gaya" value={formatInr(summary.expensePaymentsTotal)} />
        {summary.otherTotals.map(({ purpose, amount }) => (
          <StatCard key={purpose} label={purpose} value={formatInr(amount)} />
        ))}
      </>
    ),
    tables: [
      sheetTable("Payments Report", transactions, (column) => ({
        name: "Payments",
        keyOf: ({ id }) => id,
        empty: "Is samay me paisa na aaya, na gaya.",
        columns: [
          column.name("Who", ({ partyName }) => partyName),
          column.text("Day", ({ date }) => dmy(date), { phone: "time", tight: true }),
          column.text("For", ({ category, purpose }) => purpose ?? flowNames[category], { phone: undefined }),
          column.text("Number", ({ referenceNumber }) => referenceNumber, { phone: undefined }),
          column.text("Payment", ({ paymentMethod }) => methodName(paymentMethod)),
          column.rupees("Amount", ({ amount, flowType }) => (flowType === "INFLOW" ? amount : -amount), {
            phone: "amount",
          }),
        ],
      })),
      sheetTable("Payments by Method Report", methods, (column) => ({
        name: "Methods",
        keyOf: ({ name }) => name,
        empty: "Is samay me paisa na aaya, na gaya.",
        columns: [
          column.name("Payment", ({ name }) => name),
          column.rupees("In", ({ inflow }) => inflow),
          column.rupees("Out", ({ outflow }) => outflow),
          column.rupees("In − out", ({ net }) => net, { phone: "amount" }),
        ],
      })),
    ],
  };
}

export const ledgerSheet = ({ filter, role }: Ask): Sheet =>
  accountSheet({ ...filter, accountType: "CASH" }, role, "Cash Book Report", ["Cash in", "Cash out"]);

/** One person's whole khata; `sides` name what raises and what lowers a cash book. */
export function accountSheet(
  account: ReportFilter,
  role: string,
  title: string,
  [debitName, creditName]: readonly [debit: string, credit: string],
): Sheet {
  const { openingBalance, totalDebit, totalCredit, closingBalance, ...ledger } = buildLedgerReport(account, role);
  return {
    figures: (
      <>
        <InkStat label={ledger.accountName} amount={closingBalance} />
        <StatCard label="Opening" value={formatInr(openingBalance)} />
        <StatCard label={debitName} value={formatInr(totalDebit)} />
        <StatCard label={creditName} value={formatInr(totalCredit)} />
      </>
    ),
    tables: [
      sheetTable(title, ledger.entries, (column) => ({
        name: "Entries",
        keyOf: ({ id }) => id,
        empty: "Is samay me kuch nahi likha gaya.",
        sums: ["", "Closing", "", totalDebit, totalCredit, closingBalance],
        columns: [
          column.text("Day", ({ date }) => dmy(date), { phone: "time", tight: true }),
          column.name("For", ({ paper, description }) => paper?.name ?? description),
          column.text("Number", ({ paper, voucherNumber }) => paper?.number ?? voucherNumber),
          column.rupees(debitName, ({ debit }) => debit, {
            phone: "beside",
            cell: ({ debit, credit, paper }) => (
              <>
                <span className={styles.onDesk}>{debit ? formatInr(debit) : "–"}</span>
                <span className={styles.onPhone}>
                  {/* A small kharcha is for nobody, and a phone leaves the column out that says what it was. */}
                  {paper?.name === "" && `${paper.number} · `}
                  {debit ? `${debitName} ${formatInr(debit)}` : `${creditName} ${formatInr(credit)}`}
                </span>
              </>
            ),
          }),
          column.rupees(creditName, ({ credit }) => credit),
          column.rupees("Balance", ({ runningBalance }) => runningBalance, { phone: "amount" }),
        ],
      })),
    ],
  };
}
