/** What the shop itself costs, line by line: kharcha of the drawer that bought no goods, and posted vouchers. */
import { type DayKey, toLocalDateKey } from "../../shared/days.ts";
import { oncePerVersion, oncePerVersions } from "../../shared/lists.ts";
import { type DukanState, DukanStoreEngine, isGoodsBought } from "../../utils/dukanStoreEngine/index.ts";
import { differencesOf } from "../../utils/lateChanges.ts";
import { isOfDrawer } from "../expenses/drawerUser.ts";
import { type ExpensesState, readExpenses, voidDays } from "../expenses/expenseBook.ts";

export interface RunningCost {
  id: string;
  day: DayKey;
  name: string;
  note: string;
  /** Below zero what was taken back later. */
  amount: number;
}

const ofVouchers = oncePerVersions(
  (drafts: ExpensesState["drafts"], reversals: ExpensesState["reversals"]): readonly RunningCost[] => {
    const voidedOn = voidDays(reversals);
    return drafts
      .filter((voucher) => (voucher.status === "COMPLETED" || voucher.status === "VOIDED") && !isOfDrawer(voucher))
      .flatMap(({ id, expenseDate, title, expenseNumber, grandTotal: amount }) => {
        const voucher = { id, day: expenseDate, name: title, note: expenseNumber, amount };
        const day = voidedOn.get(id);
        return day === undefined
          ? [voucher]
          : [voucher, { ...voucher, id: `${id} void`, day, note: `Void: ${expenseNumber}`, amount: -amount }];
      });
  },
);

export function voucherCosts(businessId: string): readonly RunningCost[] {
  const { drafts, reversals } = readExpenses(businessId);
  return ofVouchers(drafts, reversals);
}

const ofDrawer = oncePerVersion(({ expenses, lateChanges = [] }: DukanState): readonly RunningCost[] => [
  ...expenses
    .filter((expense) => !isGoodsBought(expense))
    .map(({ id, createdAt, categoryLabel, note = "", amount }) => ({
      id,
      day: toLocalDateKey(createdAt),
      name: categoryLabel,
      note,
      amount,
    })),
  ...differencesOf(lateChanges)
    .filter(({ kind, figures }) => kind === "EXPENSE" && figures.running)
    .map(({ text, at, figures }, index) => ({
      id: `late ${index}`,
      day: toLocalDateKey(at),
      name: text,
      note: "Baad mein badla gaya",
      amount: figures.running!,
    })),
]);

/** Newest first. They come to the running costs of `profitIn` where no restaurant is kept. */
export const runningCostsIn = (businessId: string, from: DayKey, to: DayKey): readonly RunningCost[] =>
  [...ofDrawer(DukanStoreEngine.getState(businessId)), ...voucherCosts(businessId)]
    .filter(({ day }) => from <= day && day <= to)
    .sort((a, b) => (a.day < b.day ? 1 : Number(a.day > b.day) * -1));
