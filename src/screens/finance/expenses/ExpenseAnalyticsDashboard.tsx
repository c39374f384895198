import { useState } from "react";
import { PROFIT_EVENTS } from "../../../engines/account/profit.ts";
import type { ExpenseStatus } from "../../../engines/expenses/index.ts";
import {
  compareExpensePeriods,
  getExpenseCategoryBreakdown,
  getExpensePaymentMethodBreakdown,
  getExpenseSummary,
  getMonthlyExpenseTrend,
  getTopExpenses,
  getTopPayees,
  resolveExpensePeriod,
  type TopExpenseItem,
} from "../../../engines/profit/index.ts";
import type { PeriodPreset } from "../../../engines/reports/periods.ts";
import { dmy } from "../../../shared/days.ts";
import { formatInr } from "../../../shared/money.ts";
import { countOf } from "../../../shared/words.ts";
import { InkStat, StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { DataTable, NameCell, rupeeColumn } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { ListRow } from "../../../ui/kit/lists/ListRow.tsx";
import { Bars, ChartBox, Charts, Ranks, TwinBars } from "../../../ui/reports/charts.tsx";
import { type ChosenPeriod, PeriodBar } from "../../../ui/reports/PeriodBar.tsx";
import { businessSummary } from "./businessSummary.ts";
import { statusTones } from "./ExpenseDetailModal.tsx";
import styles from "./Expenses.module.css";

const presets = (
  [
    ["TODAY", "Today"],
    ["THIS_WEEK", "This Week"],
    ["THIS_MONTH", "This Month"],
    ["LAST_MONTH", "Last Month"],
    ["THIS_QUARTER", "This Quarter"],
    ["THIS_YEAR", "This Year"],
    ["CUSTOM", "Custom"],
  ] as const
).map(([value, label]) => ({ value, label }));

const rupees = (amount: number) => formatInr(amount, "upToThree");
const shareOf = (part: number, whole: number) => (whole === 0 ? "0%" : `${((part / whole) * 100).toFixed(1)}%`);

interface ExpenseAnalyticsDashboardProps {
  businessId: string;
  onViewExpenseDetail?(expenseId: string): void;
}

export function ExpenseAnalyticsDashboard({ businessId, onViewExpenseDetail }: ExpenseAnalyticsDashboardProps) {
  const [chosen, choose] = useState<ChosenPeriod<PeriodPreset>>({ preset: "THIS_MONTH", startDate: "", endDate: "" });
  const [limit, setLimit] = useState("Top 5");
  const { preset, startDate, endDate } = chosen;
  const period = resolveExpensePeriod(preset, startDate, endDate);
  const figures = useStore(() => {
    const wanted = { businessId, preset, startDate, endDate };
    const isTyped = preset === "CUSTOM";
    return {
      summary: getExpenseSummary(wanted),
      categories: getExpenseCategoryBreakdown(wanted),
      methods: getExpensePaymentMethodBreakdown(wanted),
      payees: getTopPayees(wanted),
      vouchers: getTopExpenses({ ...wanted, limit: limit === "Top 5" ? 5 : 10 }),
      trend: getMonthlyExpenseTrend({ businessId }),
      comparison: compareExpensePeriods({
        businessId,
        preset,
        ...(isTyped && { currentStart: period.startDate, currentEnd: period.endDate }),
      }),
    };
  }, PROFIT_EVENTS);
  const { summary, comparison, categories, methods, payees, trend, vouchers } = figures;

  return (
    <div className={styles.page}>
      <PeriodBar
        presets={presets}
        usual={5}
        value={chosen}
        onChange={choose}
        dates={`${dmy(period.startDate)} – ${dmy(period.endDate)}`}
      />
      <SpentFigures summary={summary} comparison={comparison} />
      <BusinessSoFar businessId={businessId} />
      <SpentCharts trend={trend} categories={categories} />
      <div className={styles.columns}>
        <section>
          <h3>Payment Method Distribution</h3>
          {methods.length === 0 && <EmptyText>No payment records found.</EmptyText>}
          {methods.map((row) => (
            <ListRow
              key={row.method}
              name={row.methodLabel}
              details={`${countOf(row.count, "transaction")}${row.outstandingCredit > 0 ? ` · Payable: ${rupees(row.outstandingCredit)}` : ""}`}
              amount={`Paid: ${rupees(row.totalPaid)}`}
            />
          ))}
        </section>
        <section>
          <h3>Top Payees & Vendors</h3>
          {payees.length === 0 && <EmptyText>No payees recorded.</EmptyText>}
          {payees.map((row) => (
            <ListRow
              key={row.payeeId ?? row.payeeName}
              name={row.companyName ? `${row.payeeName} (${row.companyName})` : row.payeeName}
              details={`${countOf(row.voucherCount, "voucher")}${row.outstandingAmount > 0 ? ` · Due: ${rupees(row.outstandingAmount)}` : ""}`}
              amount={rupees(row.totalAmount)}
            />
          ))}
        </section>
      </div>
      <TopVouchers vouchers={vouchers} limit={limit} onLimit={setLimit} onOpen={onViewExpenseDetail} />
    </div>
  );
}

const direction = { UP: "warn", DOWN: "paid", NEUTRAL: "plain" } as const;

interface SpentFiguresProps {
  summary: ReturnType<typeof getExpenseSummary>;
  comparison: ReturnType<typeof compareExpensePeriods>;
}

function SpentFigures({ summary, comparison }: SpentFiguresProps) {
  const { totalExpenses, paidExpenses, outstandingExpenses } = summary;
  return (
    <>
      <StatStrip label="Expenses">
        <InkStat
          label="Net Operating Expenses"
          amount={totalExpenses}
          parts={[
            ["Taxable", rupees(summary.taxableAmount)],
            ["GST", rupees(summary.totalTaxAmount)],
          ]}
        />
        <StatCard
          label="Paid / Disbursed"
          value={formatInr(paidExpenses)}
          lines={[`Settled Share ${shareOf(paidExpenses, totalExpenses)}`]}
        />
        <StatCard
          label="Outstanding Payables"
          value={formatInr(outstandingExpenses)}
          lines={[`Pending Credit Share ${shareOf(outstandingExpenses, totalExpenses)}`]}
          tone={outstandingExpenses > 0 ? "due" : "plain"}
        />
        <StatCard
          label="vs. Previous Period"
          value={comparison.formattedChange}
          lines={[`Prev: ${rupees(comparison.previousAmount)} · Diff: ${rupees(Math.abs(comparison.difference))}`]}
          tone={direction[comparison.growthDirection]}
        />
      </StatStrip>
      <StatStrip label="Vouchers">
        <StatCard label="Total Vouchers:" value={summary.expenseCount} />
        <StatCard label="Average Voucher:" value={rupees(summary.averageExpense)} />
        <StatCard label="Highest Voucher:" value={rupees(summary.highestExpense)} />
        <StatCard label="Lowest Voucher:" value={rupees(summary.lowestExpense)} />
      </StatStrip>
      <PageTitle
        section
        title="Automated Recurring vs Manual Keyed"
        line="Recurring expenses generated automatically from active schedule profiles"
      />
      <StatStrip label="Automated Recurring vs Manual Keyed">
        <StatCard
          label="Recurring:"
          value={`${rupees(summary.recurringExpenseTotal)} (${summary.recurringPercentage}%)`}
        />
        <StatCard label="Manual:" value={`${rupees(summary.manualExpenseTotal)} (${summary.manualPercentage}%)`} />
      </StatStrip>
    </>
  );
}

/** What is left of the sales, over all books and days. */
function BusinessSoFar({ businessId }: { businessId: string }) {
  const summary = useStore(() => businessSummary(businessId), PROFIT_EVENTS);
  const { netProfit, totalSales, goodsCost, gst, totalExpenses, instalmentsEarned } = summary;
  const isNarrow = useNarrow();
  return (
    <>
      <StatStrip label="Profit, ab tak">
        <StatCard label="Profit, ab tak" value={formatInr(netProfit)} tone={netProfit < 0 ? "due" : "plain"} />
        <StatCard
          label="Net sales"
          value={formatInr(totalSales)}
          lines={[
            countOf(summary.billCount, "bill"),
            ...(instalmentsEarned ? [`EMI byaj ${formatInr(instalmentsEarned)}`] : []),
          ]}
        />
        <StatCard label="Maal" value={formatInr(goodsCost)} lines={gst ? [`GST ${formatInr(gst)}`] : []} />
        <StatCard
          label="Kharcha"
          value={formatInr(totalExpenses)}
          lines={[countOf(summary.pettyCount, "galla kharcha", "galla kharche")]}
        />
      </StatStrip>
      {summary.days.length > 1 && (
        <ChartBox title="Net sales aur kharcha, din ke hisaab se" legend={{ before: "Kharcha", now: "Net sales" }}>
          <TwinBars
            names={{ before: "Kharcha", now: "Net sales" }}
            bars={summary.days
              .slice(isNarrow ? -5 : 0)
              .map((day) => ({ label: day.date, before: day.expenses, now: day.sales }))}
          />
        </ChartBox>
      )}
    </>
  );
}

interface SpentChartsProps {
  trend: ReturnType<typeof getMonthlyExpenseTrend>;
  categories: ReturnType<typeof getExpenseCategoryBreakdown>;
}

function SpentCharts({ trend, categories }: SpentChartsProps) {
  const most = Math.max(...trend.map(({ totalAmount }) => totalAmount));
  return (
    <Charts>
      <ChartBox title="6-Month Expense Trend" note="Monthly Volume">
        <Bars
          name="Expenses"
          bars={trend.map(({ monthLabel, totalAmount, monthKey }) => ({
            label: monthLabel.split(" ")[0]!,
            value: totalAmount,
            ...(totalAmount > 0 && totalAmount === most && { look: "top" as const, note: rupees(totalAmount) }),
            ...(monthKey === trend.at(-1)?.monthKey && totalAmount !== most && { look: "open" as const }),
          }))}
        />
      </ChartBox>
      <ChartBox title="Category Allocation" note={countOf(categories.length, "Category", "Categories")}>
        {categories.length === 0 ? (
          <EmptyText>No completed expenses in this period.</EmptyText>
        ) : (
          <Ranks
            items={categories.map(({ categoryName, count, totalAmount, percentageOfTotal }) => ({
              name: `${categoryName} (${countOf(count, "voucher")}) · ${percentageOfTotal}%`,
              value: totalAmount,
            }))}
          />
        )}
      </ChartBox>
    </Charts>
  );
}

interface TopVouchersProps {
  vouchers: readonly TopExpenseItem[];
  limit: string;
  onLimit(limit: string): void;
  onOpen?: ((expenseId: string) => void) | undefined;
}

const TopVouchers = ({ vouchers, limit, onLimit, onOpen }: TopVouchersProps) => (
  <section className={styles.block}>
    <header className={styles.file}>
      <h3>Top High-Value Expense Vouchers</h3>
      <Chips items={["Top 5", "Top 10"]} value={limit} onChange={onLimit} label="How many" />
    </header>
    <DataTable<TopExpenseItem>
      label="Top High-Value Expense Vouchers"
      rows={vouchers}
      keyOf={({ id }) => id}
      onOpen={onOpen ? ({ id }) => onOpen(id) : undefined}
      empty={<EmptyText>No expenses recorded for this period.</EmptyText>}
      columns={[
        { key: "number", label: "Voucher #", tight: true, cell: (row) => row.expenseNumber },
        {
          key: "title",
          label: "Title & Category",
          phone: "name",
          cell: (row) => <NameCell name={row.title}>{row.categoryName}</NameCell>,
        },
        { key: "payee", label: "Payee", cell: (row) => row.payeeName },
        { key: "date", label: "Date", phone: "time", tight: true, cell: (row) => dmy(row.expenseDate) },
        { key: "amount", label: "Amount", number: true, phone: "amount", cell: (row) => formatInr(row.grandTotal) },
        rupeeColumn("paid", "Paid", (row) => row.paidAmount),
        {
          key: "status",
          label: "Status",
          phone: "badge",
          cell: (row) => <StateBadge tone={statusTones[row.status as ExpenseStatus]}>{row.status}</StateBadge>,
        },
      ]}
    />
  </section>
);
