import { PROFIT_EVENTS, profitIn } from "../../../engines/account/profit.ts";
import type { DayKey } from "../../../shared/days.ts";
import { formatInr } from "../../../shared/money.ts";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import styles from "../Dashboard.module.css";
import { ProfitTrendGraph } from "./ProfitTrendGraph.tsx";

interface TrendSectionProps {
  businessId: string;
  today: DayKey;
  hideProfit: boolean;
}

/** This month in figures, and the last year as bars. */
export default function TrendSection({ businessId, today, hideProfit }: TrendSectionProps) {
  const isNarrow = useNarrow();
  // The calendar month whole: an entry dated ahead counts as well.
  const month = useStore(
    () => profitIn(businessId, `${today.slice(0, 7)}-01`, `${today.slice(0, 7)}-31`),
    PROFIT_EVENTS,
  );
  return (
    <section className={styles.section}>
      <StatStrip label="This month">
        <StatCard label="Is mahine ki bikri" value={formatInr(month.sales)} />
        <StatCard label="Is mahine ka kharcha" value={formatInr(month.runningCosts)} />
        {!hideProfit && (
          <StatCard
            label="Est. profit is mahine"
            value={formatInr(month.profit)}
            tone={month.profit < 0 ? "due" : month.profit > 0 ? "paid" : "plain"}
          />
        )}
      </StatStrip>
      <ProfitTrendGraph businessId={businessId} hideProfitForStaff={hideProfit} isCompactMobile={isNarrow} />
    </section>
  );
}
