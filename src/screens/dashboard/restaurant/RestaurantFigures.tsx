import { oncePerVersion } from "../../../shared/lists.ts";
import { formatInr, sumOf } from "../../../shared/money.ts";
import { countOf } from "../../../shared/words.ts";
import { InkStat, StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import type { BusinessDay } from "../../../ui/kit/hooks/businessDay.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import type { OpenView } from "../../../ui/page/view.ts";
import type { ActiveStaffSession } from "../../../utils/counterStaffEngine/session.ts";
import {
  RESTAURANT_OMNI_UPDATED_EVENT,
  type RestaurantBill,
  RestaurantOmniEngine,
  type RestaurantOmniState,
} from "../../../utils/restaurantOmniEngine/index.ts";
import { daysOfProfit } from "../dayStart.ts";
import type { Layer } from "../layers.ts";
import { marginWords } from "../marginWords.ts";
import { ofOlderBills } from "../shop/dayInWords.ts";
import { useAccount } from "../useAccount.ts";
import { restaurantFigures } from "./restaurantDay.ts";

interface RestaurantFiguresProps {
  businessId: string;
  day: BusinessDay;
  online: readonly RestaurantBill[];
  session: ActiveStaffSession;
  openView: OpenView;
  onOpen(layer: Layer): void;
}

const standing = oncePerVersion((books: RestaurantOmniState) => {
  const { carriedGallaCash, pendingApprovalCash } = RestaurantOmniEngine.getCarriedGallaBalance(books.businessId);
  return { carriedGallaCash, pendingApprovalCash };
});

/** The day in one strip. Galla and udhaar are as they stand now, whatever day is looked at. */
export function RestaurantFigures({ businessId, day: chosen, online, session, ...on }: RestaurantFiguresProps) {
  const now = useStore(() => standing(RestaurantOmniEngine.getState(businessId)), RESTAURANT_OMNI_UPDATED_EVENT);
  const profitDays = useStore(
    () => daysOfProfit(RestaurantOmniEngine.getState(businessId).restaurantMeta, chosen),
    RESTAURANT_OMNI_UPDATED_EVENT,
  );
  const day = useStore(() => restaurantFigures(businessId, chosen), RESTAURANT_OMNI_UPDATED_EVENT);
  const profit = useAccount(({ profitIn }) => profitIn(businessId, chosen.selected, chosen.selected));
  const dues = useAccount(({ duesOfShop }) => duesOfShop(businessId));
  // These stand as they are now, whatever day is looked at.
  const abhi = chosen.selected === chosen.today ? "" : " abhi";
  return (
    <StatStrip label="The day's figures">
      <InkStat
        label={`Sales · ${countOf(day.count, "bill")}`}
        amount={day.sales}
        parts={[
          ["Cash", formatInr(day.cash)],
          [day.card > 0 ? "UPI + Card" : "UPI", formatInr(day.upi + day.card)],
          ["Udhaar", formatInr(day.udhaar)],
          ...(day.paidAhead > 0 ? [["Party", formatInr(day.paidAhead)] as const] : []),
          ...ofOlderBills(day.paidOtherwise, day.refunds),
        ]}
      />
      <StatCard
        label={`Galla${abhi}`}
        value={formatInr(now.carriedGallaCash)}
        tone={now.carriedGallaCash < 0 ? "due" : "plain"}
        lines={[
          now.pendingApprovalCash > 0 ? `+${formatInr(now.pendingApprovalCash)} approval baaki` : "Cash in drawer",
        ]}
        onClick={session.canAccessExpenseEntry ? () => on.onOpen({ is: "galla" }) : undefined}
      />
      <StatCard
        label="Zomato + Swiggy"
        value={formatInr(sumOf(online, ({ grossTotal }) => grossTotal))}
        lines={[countOf(online.length, "order")]}
        onClick={() => on.onOpen({ is: "online-orders" })}
      />
      <StatCard
        label="Kharcha"
        value={formatInr(day.spent)}
        lines={[`${formatInr(day.spentInCash)} galla se`]}
        onClick={session.canAccessExpenseEntry ? () => on.openView("finance-expenses") : undefined}
      />
      <StatCard
        label={`Udhaar baaki${abhi}`}
        value={dues ? formatInr(dues.total) : "…"}
        tone={dues && dues.total > 0 ? "due" : "plain"}
        lines={[dues ? countOf(dues.count, "customer") : "\u00a0"]}
        onClick={session.canAccessKhata ? () => on.openView("customers") : undefined}
      />
      {!session.hideOwnerProfit && (
        <StatCard
          label="Munafa"
          value={profit ? formatInr(profit.profit) : "…"}
          tone={!profit?.profit ? "plain" : profit.profit < 0 ? "due" : "paid"}
          lines={[profit ? `${marginWords(profit.marginPercent)}${profitDays}` : "\u00a0"]}
        />
      )}
    </StatStrip>
  );
}
