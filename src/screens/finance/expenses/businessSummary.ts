/** What came in and what went out, over all books of the shop together. */
import { profitIn } from "../../../engines/account/profit.ts";
import { addDays, dmy, todayKey } from "../../../shared/days.ts";
import { DukanStoreEngine, isGoodsBought } from "../../../utils/dukanStoreEngine/index.ts";
import { RestaurantOmniEngine } from "../../../utils/restaurantOmniEngine/index.ts";

const shownDays = 10;
/** Further back nobody looks for the last ten days on which the shop was open. */
const searchedDays = 60;

export function businessSummary(businessId: string) {
  const ever = profitIn(businessId, "", "9999");
  const today = todayKey();
  const days = Array.from({ length: searchedDays }, (_, ago) => addDays(today, -ago))
    .map((day) => ({ day, ...profitIn(businessId, day, day) }))
    .filter(({ sales, runningCosts }) => sales !== 0 || runningCosts !== 0)
    .slice(0, shownDays)
    .reverse();
  // What went to suppliers is in none of the sums here: it paid for goods.
  const petty = DukanStoreEngine.getState(businessId).expenses.filter((expense) => !isGoodsBought(expense));
  const pettyCount = petty.length + RestaurantOmniEngine.getKitchenExpenses(businessId).length;
  return {
    totalSales: ever.sales,
    instalmentsEarned: ever.instalmentsEarned,
    goodsCost: ever.goodsCost,
    gst: ever.gst,
    totalExpenses: ever.runningCosts,
    netProfit: ever.profit,
    billCount: ever.billCount,
    pettyCount,
    days: days.map(({ day, sales, runningCosts }) => ({
      date: dmy(day).slice(0, -5),
      sales,
      expenses: runningCosts,
    })),
  };
}
