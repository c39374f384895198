/** The business at a glance: what it earned, how that compares, what needs the owner, and what the next days bring. */
import { ChevronRight } from "lucide-react";
import {
  type AnalyticsDashboard,
  analyzeSalesTrend,
  getAnalyticsDashboard,
  type KpiCard,
  type SalesTrendPoint,
} from "../../../engines/analytics/index.ts";
import { resolveComparisonPeriod } from "../../../engines/reports/index.ts";
import { dmy, todayKey } from "../../../shared/days.ts";
import { formatInr, sumOf } from "../../../shared/money.ts";
import { countOf } from "../../../shared/words.ts";
import { InkStat, StatCard } from "../../../ui/kit/figures/StatCard.tsx";
import { spanText } from "../../../ui/kit/hooks/days.ts";
import { ListRow } from "../../../ui/kit/lists/ListRow.tsx";
import { ChartBox, Charts, Level, Ranks, TwinBars } from "../../../ui/reports/charts.tsx";
import styles from "./Analytics.module.css";
import { type Ask, type Sheet, sheetTable } from "./sheet.ts";

export function analyticsSheet({ filter, role, open }: Ask): Sheet {
  const seen = getAnalyticsDashboard(filter, role, filter.businessId);
  const { profitability, receivables, payables, inventory, kpis, comparisonPeriod, salesTrend } = seen;
  const { operatingProfit, grossRevenue, operatingExpenses, instalmentsEarned } = profitability;
  const goodsAndTax = operatingProfit + operatingExpenses - grossRevenue - instalmentsEarned;
  const change = kpis.operatingProfit;
  const known = Object.values(kpis).filter(({ value, previousValue }) => value !== 0 || previousValue !== 0);
  return {
    figures: (
      <>
        <InkStat
          label="Munafa"
          amount={operatingProfit}
          parts={[
            ["Net sales", formatInr(grossRevenue, "whole")],
            ...(instalmentsEarned === 0
              ? []
              : [["EMI byaj + fees", formatInr(instalmentsEarned, "whole")] satisfies [string, string]]),
            ["Maal + GST", formatInr(goodsAndTax, "whole")],
            ["Kharcha", formatInr(-operatingExpenses, "whole")],
          ]}
        />
        {change.previousValue !== 0 && (
          <StatCard
            label={`vs ${spanText(comparisonPeriod.startDate, comparisonPeriod.endDate).replace(/ \d{4}$/, "")}`}
            value={change.formattedChange}
            tone={change.trend === "UP" ? "paid" : change.trend === "DOWN" ? "warn" : "plain"}
            lines={[`${formatInr(change.previousValue, "whole")} then`]}
          />
        )}
        <StatCard
          label="Lena baaki"
          value={formatInr(receivables.totalReceivables, "whole")}
          onClick={() => open("RECEIVABLES")}
        />
        <StatCard
          label="Dena baaki"
          value={formatInr(payables.totalPayables, "whole")}
          onClick={() => open("PAYABLES")}
        />
        <StatCard
          label="Stock value"
          value={formatInr(inventory.totalStockValuation, "whole")}
          lines={[countOf(inventory.totalUniqueProducts, "item")]}
          onClick={() => open("INVENTORY")}
        />
      </>
    ),
    // A shop without books is neither healthy nor ill.
    drawing: known.length > 0 && (
      <div className={styles.columns}>
        <Charts>
          <SalesBeside seen={seen} businessId={filter.businessId} />
          {profitability.topProfitProducts.length > 0 && (
            <ChartBox title="What earns most" note="Munafa by item">
              <Ranks
                format={(amount) => formatInr(amount, "whole")}
                items={profitability.topProfitProducts
                  .slice(0, 5)
                  .map(({ productName, grossProfit }) => ({ name: productName, value: grossProfit }))}
              />
            </ChartBox>
          )}
          {salesTrend.totalInvoices > 0 && <CashAhead forecast={seen.cashForecast30Days} />}
        </Charts>
        <section className={styles.needs}>
          <h2>Needs you</h2>
          <Needs seen={seen} open={open} />
          <Health score={seen.healthScore} />
        </section>
      </div>
    ),
    tables: [
      sheetTable(
        "Analytics Report",
        known,
        (column) => ({
          name: "All figures",
          keyOf: ({ key }: KpiCard) => key,
          empty: "Is samay ka abhi kuch nahi likha hai.",
          columns: [
            column.name("Figure", ({ label }) => label),
            column.text("Before", ({ formattedPreviousValue }) => formattedPreviousValue, { number: true }),
            column.text("Change", ({ formattedChange }) => formattedChange, { number: true, phone: undefined }),
            column.text("Now", ({ formattedValue }) => formattedValue, { number: true, phone: "amount" }),
          ],
        }),
        // A spreadsheet counts on with them; those without a period before have nothing to compare.
        {
          headers: ["Figure", "Before", "Change (%)", "Now"],
          cells: ({ label, value, previousValue, changePercentage, formattedChange }) =>
            formattedChange ? [label, previousValue, changePercentage, value] : [label, "", "", value],
        },
      ),
      sheetTable("Insights Report", seen.insights, (column) => ({
        name: "Insights",
        keyOf: ({ id }) => id,
        empty: "Is samay me kuch khaas nahi.",
        columns: [
          column.name("What", ({ title }) => title),
          column.text("Why", ({ description }) => description, { phone: undefined }),
          column.text("What to do", ({ recommendation }) => recommendation),
          column.text("Now", ({ currentValue }) => currentValue, { number: true, phone: "amount" }),
        ],
      })),
    ],
  };
}

/** The same stretch beside the one before, with what the rest of it may bring. */
function SalesBeside({ seen, businessId }: { seen: AnalyticsDashboard; businessId: string }) {
  const { salesTrend, period } = seen;
  const before = analyzeSalesTrend(businessId, resolveComparisonPeriod(period), period);
  const days = salesTrend.dailyPoints.length;
  if (days < 2 || salesTrend.totalRevenue + before.totalRevenue === 0) return null;
  const pointsOf = (trend: typeof before): readonly SalesTrendPoint[] =>
    days <= 7 ? trend.dailyPoints : days <= 31 ? trend.weeklyPoints : trend.monthlyPoints;
  const now = pointsOf(salesTrend);
  const then = pointsOf(before);
  const ahead = new Map(seen.salesForecast30Days.projectedDailyPoints.map((day) => [day.date, day.projectedSales]));
  const names = { before: "Before", now: "Now", expected: "Expected" };
  const bars = now.map((point, at) => {
    const own = days <= 7 ? [point] : days <= 31 ? salesTrend.dailyPoints.slice(at * 7, at * 7 + 7) : [];
    const first = own[0];
    const last = own.at(-1);
    return {
      label:
        days <= 31 && days > 7 ? `${Number(first!.dateKey.slice(8))}–${Number(last!.dateKey.slice(8))}` : point.label,
      before: then[at]?.revenue ?? 0,
      now: point.revenue,
      expected: Math.round(sumOf(own, ({ dateKey }) => (dateKey > todayKey() ? (ahead.get(dateKey) ?? 0) : 0))),
    };
  });
  const lead = salesTrend.totalRevenue - salesTrend.previousRevenue;
  return (
    <ChartBox
      title="Net sales"
      note={`${formatInr(Math.abs(lead), "whole")} ${lead >= 0 ? "ahead" : "behind"}`}
      legend={bars.some(({ expected }) => expected > 0) ? names : { before: names.before, now: names.now }}
    >
      <TwinBars bars={bars} names={names} />
    </ChartBox>
  );
}

function CashAhead({ forecast }: { forecast: AnalyticsDashboard["cashForecast30Days"] }) {
  const { openingCash, dailyTimeline, lowestProjectedCashPoint: lowest } = forecast;
  const points = [
    { date: todayKey(), value: openingCash },
    ...dailyTimeline.map(({ date, projectedClosingCash }) => ({ date, value: projectedClosingCash })),
  ];
  const label = (day: string) => dmy(day).slice(0, -5);
  return (
    <ChartBox
      title="Cash, next 30 days"
      note={`Lowest ${formatInr(lowest.cashBalance, "whole")} on ${label(lowest.date)}`}
    >
      <Level
        name="Cash and bank"
        points={points.map(({ date, value }) => ({ label: label(date), value: Math.round(value) }))}
        marked={points.findIndex(({ date }) => date === lowest.date)}
      />
    </ChartBox>
  );
}

function Needs({ seen, open }: { seen: AnalyticsDashboard; open: Ask["open"] }) {
  const { receivables, payables, inventory, cashForecast30Days } = seen;
  const lowest = cashForecast30Days.lowestProjectedCashPoint;
  const dead = inventory.deadStockProducts;
  const out = seen.inventoryAlerts.filter(({ type }) => type === "OUT_OF_STOCK" || type === "NEGATIVE_STOCK");
  const named = (products: readonly { productName: string }[]) =>
    products
      .slice(0, 3)
      .map(({ productName }) => productName)
      .join(", ") + (products.length > 3 ? ` aur ${products.length - 3}` : "");
  const needs = [
    receivables.totalOverdueAmount > 0 &&
      ([
        `${formatInr(receivables.totalOverdueAmount, "whole")} overdue`,
        `${receivables.overduePercentage}% of all udhaar`,
        "RECEIVABLES",
      ] as const),
    out.length > 0 && ([`${countOf(out.length, "item")} out of stock`, named(out), "INVENTORY"] as const),
    payables.totalOverdueAmount > 0 &&
      ([`${formatInr(payables.totalOverdueAmount, "whole")} to pay`, "Older than 30 days", "PAYABLES"] as const),
    lowest.cashBalance < 0 &&
      ([`Cash down to ${formatInr(lowest.cashBalance, "whole")}`, dmy(lowest.date), "LEDGER"] as const),
    dead.length > 0 &&
      ([
        `${formatInr(
          sumOf(dead, ({ tiedUpCapital }) => tiedUpCapital),
          "whole",
        )} stuck in ${countOf(dead.length, "item")}`,
        named(dead),
        "INVENTORY",
      ] as const),
  ].filter((need) => need !== false);
  if (needs.length === 0) return <p className={styles.calm}>Sab theek hai.</p>;
  return needs.map(([name, details, report]) => (
    <ListRow
      key={name}
      name={name}
      details={details}
      amount={<ChevronRight size={18} aria-hidden />}
      onClick={() => open(report)}
    />
  ));
}

const dimensionNames = {
  revenueGrowth: "Sales growth",
  profitability: "Munafa",
  cashFlow: "Cash flow",
  receivables: "Lena baaki",
  payables: "Dena baaki",
  inventory: "Stock",
  expenseControl: "Kharcha",
} as const;

const Health = ({ score: { score, healthLevel, dimensions } }: { score: AnalyticsDashboard["healthScore"] }) => (
  <>
    <header className={styles.score}>
      <h2>Health</h2>
      <p>
        <b>{score}</b> of 100, {healthLevel.toLowerCase()}
      </p>
    </header>
    <dl className={styles.marks}>
      {Object.entries(dimensionNames).map(([field, name]) => {
        const { score: points, maxScore, percentage, rationale } = dimensions[field as keyof typeof dimensions];
        return (
          <div key={field} title={rationale}>
            <dt>{name}</dt>
            <dd className={styles.track} aria-hidden>
              <i style={{ width: `${percentage}%` }} />
            </dd>
            <dd>
              {points} / {maxScore}
            </dd>
          </div>
        );
      })}
    </dl>
  </>
);
