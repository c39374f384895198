import { sellsOnInstalments } from "../../../config/industryRegistry/counter.ts";
import { PROFIT_EVENTS, profitIn } from "../../../engines/account/profit.ts";
import { EMI_UPDATED_EVENT, EmiEngine } from "../../../engines/emi/index.ts";
import type { DayKey } from "../../../shared/days.ts";
import { formatInr, roundPaise } from "../../../shared/money.ts";
import { countOf } from "../../../shared/words.ts";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { useIndustry } from "../../../ui/page/useIndustry.ts";
import styles from "../Dashboard.module.css";
import { givenBackLine } from "./dayInWords.ts";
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
  const { activeIndustry } = useIndustry();
  const emi = useStore(
    () => (sellsOnInstalments(activeIndustry) ? EmiEngine.getMetrics(businessId, today.slice(0, 7)) : undefined),
    EMI_UPDATED_EVENT,
  );
  const emiDue = emi && roundPaise(emi.openThisMonth + emi.overdueOfEarlierMonths);
  const { profit } = month;
  return (
    <section className={styles.section}>
      <StatStrip label="This month">
        <StatCard
          label="Is mahine ki bikri"
          value={formatInr(month.billedSales)}
          lines={givenBackLine(month.givenBack)}
        />
        <StatCard label="Is mahine ka kharcha" value={formatInr(month.runningCosts)} />
        {!hideProfit && (
          <StatCard
            label="Est. profit is mahine"
            value={formatInr(profit)}
            tone={profit < 0 ? "due" : profit > 0 ? "paid" : "plain"}
          />
        )}
        {emi && emiDue !== undefined && (
          <StatCard
            label="EMI aana baaki"
            value={formatInr(emiDue)}
            tone={emi.overdueInstallmentsCount > 0 ? "due" : "plain"}
            lines={[`${countOf(emi.overdueInstallmentsCount, "kisht", "kisht")} late`]}
          />
        )}
      </StatStrip>
      <ProfitTrendGraph businessId={businessId} hideProfitForStaff={hideProfit} isCompactMobile={isNarrow} />
    </section>
  );
}
