import { useMemo } from "react";
import { addMonths, type DayKey } from "../../../shared/days.ts";
import { formatInr } from "../../../shared/money.ts";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { DUKAN_STORE_UPDATED_EVENT, dayMarginRatio } from "../../../utils/dukanStoreEngine/index.ts";
import styles from "../Dashboard.module.css";
import { dayTotals, monthTotals } from "../dayTotals.ts";
import { estimatedMonthProfit } from "../figures.ts";
import { ProfitTrendGraph } from "./ProfitTrendGraph.tsx";

interface TrendSectionProps {
  businessId: string;
  today: DayKey;
  hideProfit: boolean;
}

/** This month in figures, and the last year as bars. */
export default function TrendSection({ businessId, today, hideProfit }: TrendSectionProps) {
  const isNarrow = useNarrow();
  const firstDay = `${addMonths(today, -11, 1).slice(0, 7)}-01`;
  const days = useStore(() => dayTotals(businessId, firstDay, `${today.slice(0, 7)}-31`), DUKAN_STORE_UPDATED_EVENT);
  const month = useStore(() => monthTotals(businessId, today), DUKAN_STORE_UPDATED_EVENT);
  const profit = estimatedMonthProfit(month.sales, month.expenses - month.goods);
  // A day's total stands for its bills: every bar begins and ends with a day.
  const [bills, expenses] = useMemo(() => {
    const noon = ({ day }: { day: DayKey }) => `${day}T12:00:00`;
    return [
      days.map((day) => ({ createdAt: noon(day), grandTotal: day.sales })),
      days.map((day) => ({ createdAt: noon(day), amount: day.expenses, goods: day.goods })),
    ];
  }, [days]);
  return (
    <section className={styles.section}>
      <StatStrip label="This month">
        <StatCard label="Is mahine ki bikri" value={formatInr(month.sales)} />
        <StatCard label="Is mahine ka kharcha" value={formatInr(month.expenses)} />
        {!hideProfit && (
          <StatCard
            label="Est. profit is mahine"
            value={formatInr(profit)}
            tone={profit < 0 ? "due" : profit > 0 ? "paid" : "plain"}
          />
        )}
      </StatStrip>
      <ProfitTrendGraph
        bills={bills}
        expenses={expenses}
        grossMarginRatio={dayMarginRatio}
        hideProfitForStaff={hideProfit}
        isCompactMobile={isNarrow}
      />
    </section>
  );
}
