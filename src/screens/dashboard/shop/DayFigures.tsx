import { useRef } from "react";
import { counterSummary } from "../../../engines/account/money.ts";
import { formatInr } from "../../../shared/money.ts";
import { InkStat, StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import type { BusinessDay } from "../../../ui/kit/hooks/businessDay.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import type { ActiveStaffSession } from "../../../utils/counterStaffEngine/session.ts";
import { DUKAN_STORE_UPDATED_EVENT } from "../../../utils/dukanStoreEngine/index.ts";
import { daysOfProfit } from "../dayStart.ts";
import type { Layer } from "../layers.ts";
import { marginWords } from "../marginWords.ts";
import { useAccount } from "../useAccount.ts";
import { type CellInWords, dayInWords } from "./dayInWords.ts";
import { useFirstFigures } from "./useFirstFigures.ts";

type Cell = Omit<CellInWords, "line"> & { lines: string[] };
type Cells = [Cell, Cell, Cell, Cell];

interface DayFiguresProps {
  businessId: string;
  day: BusinessDay;
  session: ActiveStaffSession;
  onOpen(layer: Layer): void;
}

/** The day in one strip. Galla, UPI and udhaar are as they stand now, whatever day is looked at. */
export function DayFigures({ businessId, day, session, onOpen }: DayFiguresProps) {
  const figures = useStore(() => counterSummary(businessId, day.selected), DUKAN_STORE_UPDATED_EVENT);
  const profit = useAccount(({ profitIn }) => profitIn(businessId, day.selected, day.selected));
  const dues = useAccount(({ duesOfShop }) => duesOfShop(businessId));
  const when = day.selected === day.today ? "today" : "that day";
  const { canAccessExpenseEntry, canAccessKhata } = session;
  const { sales, cells } = dayInWords(figures, dues, when);
  const [galla, upi, kharcha, udhaar] = cells.map(({ line, ...cell }) => ({ ...cell, lines: [line] })) as Cells;
  const strip = useRef<HTMLDivElement>(null);
  useFirstFigures(businessId, strip);
  return (
    <div ref={strip}>
      <StatStrip label="The day's figures">
        <InkStat label={sales.label} amount={figures.billedSales} parts={sales.parts} />
        <StatCard {...galla} onClick={canAccessExpenseEntry ? () => onOpen({ is: "galla" }) : undefined} />
        <StatCard {...upi} />
        <StatCard
          {...kharcha}
          onClick={
            canAccessExpenseEntry
              ? () => onOpen({ is: "expenses", period: "custom", customDay: day.selected })
              : undefined
          }
        />
        <StatCard {...udhaar} onClick={canAccessKhata ? () => onOpen({ is: "udhaar" }) : undefined} />
        {!session.hideOwnerProfit && (
          <StatCard
            label="Est. profit"
            value={profit ? formatInr(profit.profit) : "…"}
            tone={!profit?.profit ? "plain" : profit.profit < 0 ? "due" : "paid"}
            lines={[profit ? `${marginWords(profit.marginPercent)}${daysOfProfit(figures, day)}` : "\u00a0"]}
          />
        )}
      </StatStrip>
    </div>
  );
}
