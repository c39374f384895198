import { marginWords } from "../marginWords.ts";
import "../../../engines/account/money.ts";
import { formatInr } from "../../../shared/money.ts";
import { countOf } from "../../../shared/words.ts";
import { InkStat, StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import type { BusinessDay } from "../../../ui/kit/hooks/businessDay.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import type { ActiveStaffSession } from "../../../utils/counterStaffEngineSession.ts";
import { DUKAN_STORE_UPDATED_EVENT, DukanStoreEngine } from "../../../utils/dukanStoreEngine/index.ts";
import { startedAnewAt } from "../dayStart.ts";
import type { Layer } from "../layers.ts";
import { useAccount } from "../useAccount.ts";

interface DayFiguresProps {
  businessId: string;
  day: BusinessDay;
  session: ActiveStaffSession;
  onOpen(layer: Layer): void;
}

/** The day in one strip. Galla, UPI and udhaar are as they stand now, whatever day is looked at. */
export function DayFigures({ businessId, day, session, onOpen }: DayFiguresProps) {
  const figures = useStore(() => DukanStoreEngine.getSummary(businessId, day.selected), DUKAN_STORE_UPDATED_EVENT);
  const profit = useAccount(({ profitIn }) => profitIn(businessId, day.selected, day.selected));
  const dues = useAccount(({ duesOfShop }) => duesOfShop(businessId));
  const when = day.selected === day.today ? "today" : "that day";
  const { canAccessExpenseEntry, canAccessKhata } = session;
  return (
    <StatStrip label="The day's figures">
      <InkStat
        label={`Sales · ${countOf(figures.invoiceCount, "bill")}`}
        amount={figures.todaySales}
        parts={[
          ["Cash", formatInr(figures.selectedCashSales)],
          ["UPI", formatInr(figures.selectedUpiSales)],
          ["Udhaar", formatInr(figures.selectedUdhaarSales)],
        ]}
      />
      <StatCard
        label="Galla"
        value={formatInr(figures.netCashBalance)}
        tone={figures.netCashBalance < 0 ? "due" : "plain"}
        lines={[figures.todayMoneyIn > 0 ? `${formatInr(figures.todayMoneyIn)} dala ${when}` : "Cash in drawer"]}
        {...(canAccessExpenseEntry && { onClick: () => onOpen({ is: "galla" }) })}
      />
      <StatCard
        label="UPI"
        value={formatInr(figures.netUpiBalance)}
        lines={[`${formatInr(figures.selectedDateUpiInflow)} ${when}`]}
      />
      <StatCard
        label="Kharcha"
        value={formatInr(figures.todayExpenses)}
        lines={[`${formatInr(figures.todayCashExpenses)} galla se`]}
        {...(canAccessExpenseEntry && {
          onClick: () => onOpen({ is: "expenses", period: "custom", customDay: day.selected }),
        })}
      />
      <StatCard
        label="Udhaar baaki"
        value={dues ? formatInr(dues.total) : "…"}
        tone={dues && dues.total > 0 ? "due" : "plain"}
        lines={[
          figures.todayUdhaarRecovered > 0
            ? `${formatInr(figures.todayUdhaarRecovered)} mila ${when}`
            : countOf(dues?.count ?? 0, "customer"),
        ]}
        {...(canAccessKhata && { onClick: () => onOpen({ is: "udhaar" }) })}
      />
      {!session.hideOwnerProfit && (
        <StatCard
          label="Est. profit"
          value={profit ? formatInr(profit.profit) : "…"}
          tone={!profit?.profit ? "plain" : profit.profit < 0 ? "due" : "paid"}
          lines={[`${marginWords(profit?.marginPercent)}${startedAnewAt(figures, day) && " · poora din"}`]}
        />
      )}
    </StatStrip>
  );
}
