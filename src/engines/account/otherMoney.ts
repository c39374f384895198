/**
 * What a restaurant's other books moved since they were joined: the back office, and the quick counter. It travels with
 * the restaurant's own books, so that every till and the server's night report count one drawer, one day and one profit.
 */
import { toLocalDateKey } from "../../shared/days.ts";
import { oncePerVersion, oncePerVersions } from "../../shared/lists.ts";
import { roundPaise } from "../../shared/money.ts";
import {
  counterFigures,
  DUKAN_STORE_UPDATED_EVENT,
  type DukanState,
  DukanStoreEngine,
  type OutsideMoney,
  type OutsideSale,
} from "../../utils/dukanStoreEngine/index.ts";
import { type Difference, differencesOf, type Figures } from "../../utils/lateChanges.ts";
import {
  type OtherMoney,
  RESTAURANT_OMNI_UPDATED_EVENT,
  RestaurantOmniEngine,
} from "../../utils/restaurantOmniEngine/index.ts";
import { EXPENSES_UPDATED_EVENT } from "../expenses/expenseBook.ts";
import { counterBesideTables } from "./besideTables.ts";
import { followParties } from "./eventOrderMoney.ts";
import { outsideMoney, outsideSales } from "./money.ts";
import { type RunningCost, voucherCosts } from "./runningCosts.ts";

type Counted = Readonly<Record<string, number>>;
type Kind = Difference["kind"];

const moneyOf: Record<Kind, (counted: Counted) => Pick<OtherMoney, "purpose" | "cash" | "upi" | "running" | "sale">> = {
  BILL: ({ count = 0, sales = 0, gst = 0, cost = 0, cash = 0, upi = 0, udhaar = 0 }) => ({
    purpose: "SALE",
    cash,
    upi,
    sale: { count, sales, gst, cost, udhaar },
  }),
  EXPENSE: ({ cash = 0, upi = 0, running = 0 }) => ({ purpose: "EXPENSE", cash: 0 - cash, upi: 0 - upi, running }),
  PAYMENT: ({ cash = 0, upi = 0 }) => ({ purpose: "COLLECTION", cash, upi }),
  MONEY_IN: ({ all = 0 }) => ({ purpose: "OTHER_IN", cash: all, upi: 0 }),
};

interface Entry {
  kind: Kind;
  createdAt: string;
  text: string;
  label?: string;
  customerName?: string;
  isLateChange?: true;
  counted: Counted;
}

const counted = (figures: Figures<never>, record: object): Counted =>
  Object.fromEntries(Object.entries<(one: never) => number>(figures).map(([name, of]) => [name, of(record as never)]));

/** Each record as it counted when its day was over, and apart from it what became of it later. */
const ofCounter = oncePerVersion((books: DukanState): readonly OtherMoney[] => {
  const { booksJoinedAt = "9", lateChanges = [] } = books;
  const entries = new Map<string, Entry>();
  for (const bill of books.bills) {
    const { id, createdAt, billNumber: text, customerName } = bill;
    const sums = counted(counterFigures.billFigures, bill);
    entries.set(id, { kind: "BILL", createdAt, text, customerName, counted: sums });
  }
  for (const expense of books.expenses) {
    const { id, createdAt, note = "", categoryLabel: label } = expense;
    const sums = counted(counterFigures.expenseFigures, expense);
    entries.set(id, { kind: "EXPENSE", createdAt, text: note, label, counted: sums });
  }
  for (const payment of books.udhaarPayments) {
    const { id, paidAt: createdAt, customerName: text } = payment;
    entries.set(id, { kind: "PAYMENT", createdAt, text, counted: counted(counterFigures.paymentFigures, payment) });
  }
  for (const { id, createdAt, reason: text, amount: all } of books.moneyInEntries) {
    entries.set(id, { kind: "MONEY_IN", createdAt, text, label: "Galla", counted: { all } });
  }
  for (const { isOwnDay, recordId, kind, text, at, figures } of differencesOf(lateChanges)) {
    const id = isOwnDay ? recordId : `${recordId} ${at}`;
    const there = entries.get(id) ?? {
      kind,
      createdAt: at,
      text,
      ...(!isOwnDay && { isLateChange: true }),
      counted: {},
    };
    const names = new Set([...Object.keys(there.counted), ...Object.keys(figures)]);
    const sums = Array.from(names, (name) => [name, roundPaise((there.counted[name] ?? 0) + (figures[name] ?? 0))]);
    entries.set(id, { ...there, counted: Object.fromEntries(sums) });
  }
  return [...entries]
    .filter(([, { createdAt, counted: sums }]) => createdAt > booksJoinedAt && Object.values(sums).some(Boolean))
    .map(([id, { kind, counted: sums, ...about }]) => ({ id, ...about, ...moneyOf[kind](sums) }));
});

const ofBackOffice = oncePerVersion(
  ({ id, createdAt, purpose, label, purse, way = purse, amount, text }: OutsideMoney): OtherMoney => ({
    id,
    createdAt,
    purpose,
    ...(label && { label }),
    text,
    cash: purse === "CASH" ? amount : 0,
    upi: purse === "UPI" ? amount : 0,
    ...(way !== purse && { way }),
  }),
);

/** Its money stands in the journal, on the day on which it moved. */
const ofVoucher = oncePerVersion(
  ({ id, day, name, note, amount }: RunningCost): OtherMoney => ({
    id: `cost ${id}`,
    createdAt: new Date(`${day}T12:00:00`).toISOString(),
    purpose: "EXPENSE",
    label: name,
    text: note,
    cash: 0,
    upi: 0,
    running: amount,
  }),
);

const all = oncePerVersions(
  (
    counter: readonly OtherMoney[],
    office: readonly OutsideMoney[],
    invoices: readonly OutsideSale[],
    vouchers: readonly RunningCost[],
  ): readonly OtherMoney[] => [
    ...counter,
    // The money of an invoice stands with its sale.
    ...office.filter(({ purpose }) => purpose !== "SALE").map(ofBackOffice),
    ...invoices,
    ...vouchers.map(ofVoucher),
  ],
);

const since = oncePerVersions((costs: readonly RunningCost[], from: string): readonly RunningCost[] =>
  costs.filter(({ day }) => day >= from),
);

function otherMoneyOf(businessId: string): readonly OtherMoney[] {
  const { booksJoinedAt } = DukanStoreEngine.getState(businessId);
  const vouchers = since(voucherCosts(businessId), booksJoinedAt ? toLocalDateKey(booksJoinedAt) : "9");
  const counter = ofCounter(counterBesideTables(businessId));
  return all(counter, outsideMoney(businessId), outsideSales(businessId), vouchers);
}

const ofOthers = oncePerVersions((there: readonly OtherMoney[], here: readonly OtherMoney[]): readonly OtherMoney[] => {
  const ids = new Set(here.map(({ id }) => id));
  return there.filter(({ id }) => !ids.has(id));
});

const without = oncePerVersions((there: readonly OtherMoney[], device: string): readonly OtherMoney[] =>
  there.filter(({ deviceId }) => deviceId !== device),
);

/** What stands only in the books of the other tills: their quick bills, and the parties that they completed. */
export function moneyOfOtherTills(businessId: string): readonly OtherMoney[] {
  const { otherMoney = none, deviceSync } = RestaurantOmniEngine.getState(businessId);
  const others = without(otherMoney, deviceSync?.deviceId ?? "");
  // After a restore these books have what an earlier device had handed over.
  return others.length > 0 ? ofOthers(others, otherMoneyOf(businessId)) : none;
}
const none: OtherMoney[] = [];

export function handOverOtherMoney(businessId: string): void {
  const { restaurantMeta } = RestaurantOmniEngine.getState(businessId);
  DukanStoreEngine.followClearance(restaurantMeta?.gallaClearedAtIso, businessId);
  RestaurantOmniEngine.syncOtherMoney(businessId, otherMoneyOf(businessId));
  followParties(businessId);
}

const events = [DUKAN_STORE_UPDATED_EVENT, EXPENSES_UPDATED_EVENT, RESTAURANT_OMNI_UPDATED_EVENT];

/** Keeps the restaurant's copy up to date while the shop is open. */
export function followOtherMoney(businessId: string): () => void {
  let waiting: ReturnType<typeof setTimeout> | undefined;
  const follow = () => {
    waiting ??= setTimeout(() => {
      waiting = undefined;
      handOverOtherMoney(businessId);
    }, 50);
  };
  follow();
  for (const event of events) addEventListener(event, follow);
  return () => {
    clearTimeout(waiting);
    for (const event of events) removeEventListener(event, follow);
  };
}
