import { useState } from "react";
import { PROFIT_EVENTS, profitIn } from "../../../engines/account/profit.ts";
import { todayKey } from "../../../shared/days.ts";
import { formatInr } from "../../../shared/money.ts";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { Tabs } from "../../../ui/kit/lists/Tabs.tsx";
import { givenBackLine } from "./dayInWords.ts";
import styles from "./ProfitTrendGraph.module.css";
import { type TrendPeriod, trendBuckets, trendDrawing, trendTotals } from "./profitTrend.ts";

interface ProfitTrendGraphProps {
  businessId: string;
  hideProfitForStaff?: boolean;
  isCompactMobile?: boolean;
}

const periods: readonly { value: TrendPeriod; label: string }[] = [
  { value: "DAILY", label: "📅 Daily (7 Days)" },
  { value: "WEEKLY", label: "📆 Weekly (4 Weeks)" },
  { value: "MONTHLY", label: "🗓️ Monthly (12 Months)" },
];

/** Sales beside what is left of them; a bar tells its exact figures. */
export function ProfitTrendGraph(props: ProfitTrendGraphProps) {
  const { businessId, hideProfitForStaff = false, isCompactMobile } = props;
  const [period, setPeriod] = useState<TrendPeriod>("DAILY");
  const [chosen, setChosen] = useState<number>();
  const today = todayKey();
  const showsProfit = !hideProfitForStaff;
  const buckets = useStore(
    () => trendBuckets(period, today, (from, to) => profitIn(businessId, from, to)),
    PROFIT_EVENTS,
  );
  const totals = trendTotals(buckets);
  const selectedAt = chosen ?? buckets.length - 1;
  const selected = buckets[selectedAt]!;
  const choosePeriod = (next: TrendPeriod) => {
    setPeriod(next);
    setChosen(undefined);
  };

  return (
    <section className={styles.graph}>
      <div className={styles.head} data-stacked={isCompactMobile || undefined}>
        <PageTitle
          section
          title="Bikri & Net Profit Trend Graph"
          line={
            showsProfit
              ? "Tap ya hover karke kisi bhi din, hafte ya mahine ka exact Bikri aur Net Munafa dekhein"
              : "Total Bikri trend (Owner Profit figures hidden in Staff Privacy Mode)"
          }
        />
        <Tabs label="Profit Graph Period" items={periods} value={period} onChange={choosePeriod} />
      </div>
      <div className={styles.columns}>
        <div className={styles.figures}>
          <StatStrip small="column" label="Chosen period">
            <StatCard
              label={`Selected Period Bikri (${selected.label})`}
              value={formatInr(selected.sales)}
              lines={[`Period Total: ${formatInr(totals.sales)}`, ...givenBackLine(selected.givenBack)]}
            />
            {showsProfit && (
              <StatCard
                label={`Net Profit (${selected.shortLabel})`}
                value={formatInr(selected.netProfit)}
                tone="paid"
                lines={[`Period Profit: ${formatInr(totals.profit)} · ${totals.margin}% Margin`]}
              />
            )}
            {showsProfit && (
              <StatCard
                label={`Kharcha Deducted (${selected.shortLabel})`}
                value={formatInr(selected.expenses)}
                tone="warn"
                lines={[`Period Total Kharcha: ${formatInr(totals.expenses)}`]}
              />
            )}
          </StatStrip>
          {!showsProfit && (
            <p className={styles.notice}>
              <b>Owner Privacy Active:</b> Staff PIN login mein Net Profit & Margin hidden hai.
            </p>
          )}
        </div>
        <div className={styles.drawing}>
          <div className={styles.legend}>
            <span>
              <i data-of="sales" /> Total Bikri (Sales)
            </span>
            {showsProfit && (
              <span>
                <i data-of="profit" /> Net Profit (Munafa)
              </span>
            )}
            <span className={styles.advice}>Tap any bar to inspect exact figures</span>
          </div>
          <Chart
            buckets={buckets}
            period={period}
            showsProfit={showsProfit}
            selectedAt={selectedAt}
            onSelect={setChosen}
          />
        </div>
      </div>
    </section>
  );
}

interface ChartProps {
  buckets: ReturnType<typeof trendBuckets>;
  period: TrendPeriod;
  showsProfit: boolean;
  selectedAt: number;
  onSelect(at: number): void;
}

function Chart({ buckets, period, showsProfit, selectedAt, onSelect }: ChartProps) {
  const { width, height, plot, gridLines, slots } = trendDrawing(buckets, period, showsProfit);
  return (
    <div className={styles.scroll}>
      <svg viewBox={`0 0 ${width} ${height}`} role="group" aria-label="Sales and Net Profit Trend Chart">
        {gridLines.map(({ y, label, isSolid }) => (
          <g key={label}>
            <line
              className={styles.gridLine}
              x1={plot.left}
              x2={plot.right}
              y1={y}
              y2={y}
              strokeDasharray={isSolid ? undefined : "3 3"}
            />
            <text className={styles.scale} x={plot.left - 8} y={y + 4}>
              {label}
            </text>
          </g>
        ))}
        {slots.map((slot, at) => (
          <g key={buckets[at]!.key} data-selected={at === selectedAt || undefined}>
            <rect
              className={styles.slot}
              x={slot.x}
              y={plot.top}
              width={slot.width}
              height={height - plot.top}
              role="button"
              tabIndex={0}
              aria-label={buckets[at]!.label}
              onFocus={() => onSelect(at)}
              onPointerEnter={() => onSelect(at)}
              onClick={() => onSelect(at)}
            />
            <rect className={styles.sales} rx={3} {...slot.salesBar} />
            {showsProfit && <rect className={styles.profit} rx={3} {...slot.profitBar} />}
            <text className={styles.name} x={slot.centre} y={height - 10}>
              {buckets[at]!.shortLabel}
            </text>
          </g>
        ))}
        {showsProfit && (
          <polyline
            className={styles.trend}
            points={slots.map(({ centre, profitY }) => `${centre},${profitY}`).join(" ")}
          />
        )}
      </svg>
    </div>
  );
}
