/**
 * A day that is over keeps what it showed. Whoever voids, corrects or deletes one of its records today changes today's
 * figures. Goods that come back are also paid back: that cash leaves the drawer of now, also where the bill's own was
 * cleared long ago. A slip of the pen that is put right moves no cash. Counter and restaurant write such changes down in one form.
 */
import { dequal } from "dequal/lite";
import type { Buyer, SoldGoods } from "../shared/bill.ts";
import { type DayLedger, readLater } from "../shared/dayLedger.ts";
import { type DayKey, toLocalDateKey } from "../shared/days.ts";
import { newId } from "../shared/ids.ts";
import { groupedBy, oncePerVersion } from "../shared/lists.ts";
import { roundPaise, sumOf } from "../shared/money.ts";

export interface LateChange {
  id: string;
  kind: "BILL" | "EXPENSE" | "PAYMENT" | "MONEY_IN";
  recordId: string;
  /** "KV-1005 · Ravi". */
  text: string;
  /** The time of the record itself, and that of its cash where it is another one. */
  of: string;
  inDrawerAt?: string;
  at: string;
  /** When its cash moved, where the clock would put that before a clearance. */
  movedAt?: string;
  /** PAID_BACK: goods of a bill came back or went out again. NONE: a slip was put right after its cash had been cleared. */
  cash?: "PAID_BACK" | "NONE";
  was: Readonly<Record<string, number>>;
  is: Readonly<Record<string, number>>;
  /** Of a bill: what it sold before and after, so that an old day also keeps its goods and their tax by rate. */
  sold?: { was?: SoldGoods | undefined; is?: SoldGoods | undefined };
  /** Of a bill. */
  buyer?: Buyer | undefined;
}

/** What a kind of record counts for. */
export type Figures<Entry> = Readonly<Record<string, (entry: Entry) => number>>;

export const countedOf = (figures: Figures<never>, record: object | undefined): Record<string, number> =>
  Object.fromEntries(
    Object.entries<(one: never) => number>(figures).map(([name, amountOf]) => [
      name,
      record ? roundPaise(amountOf(record as never) || 0) : 0,
    ]),
  );

/** What a record counted for before a step and after it; nothing when that is the same. */
export function lateChange(
  figures: Figures<never>,
  was: object | undefined,
  is: object | undefined,
  about: Omit<LateChange, "id" | "was" | "is">,
): LateChange[] {
  const old = countedOf(figures, was);
  const now = countedOf(figures, is);
  return dequal(old, now) ? [] : [{ id: newId("late", 4), ...about, was: old, is: now }];
}

/** By how much a day's figures differ from what its records say today. All differences of a record add up to nothing. */
export interface Difference {
  kind: LateChange["kind"];
  recordId: string;
  text: string;
  at: string;
  /** When the record's own cash moved, and when that of the change did, if any. */
  inDrawerAt: string;
  paidBackAt?: string | undefined;
  isOwnDay: boolean;
  figures: Readonly<Record<string, number>>;
  /** The goods behind the figures; nothing where a change was noted without them. */
  sold?: { more?: SoldGoods | undefined; less?: SoldGoods | undefined } | undefined;
  buyer?: Buyer | undefined;
}

/**
 * The changes of a record follow each other. Each says what the record counted for, and not by how much it changed:
 * so two windows that void the same bill take its money out once.
 */
export const differencesOf = oncePerVersion((changes: readonly LateChange[]): readonly Difference[] =>
  [...groupedBy(changes, ({ recordId, of }) => `${recordId} ${of}`).values()].flatMap((chain) => {
    const { kind, recordId, text, of, inDrawerAt = of, was } = chain[0]!;
    const last = chain.at(-1)!;
    const { buyer } = last;
    const areGoodsKnown = chain.every((change) => change.sold);
    const soldOf = (more?: SoldGoods, less?: SoldGoods) => (areGoodsKnown ? { more, less } : undefined);
    const own: Difference = {
      kind,
      recordId,
      text,
      at: of,
      inDrawerAt,
      isOwnDay: true,
      figures: minus(was, last.is),
      sold: soldOf(chain[0]!.sold?.was, last.sold?.is),
      buyer,
    };
    let before = was;
    let soldBefore = chain[0]!.sold?.was;
    const later = chain.map(({ at, movedAt = at, is, cash, sold: goods }): Difference => {
      const change = { ...minus(is, before), ...(cash === "NONE" && { [kind === "MONEY_IN" ? "all" : "cash"]: 0 }) };
      const sold = soldOf(goods?.is, soldBefore);
      before = is;
      soldBefore = goods?.is;
      // A day's bills are those that were made on it.
      const isSameDay = toLocalDateKey(at) === toLocalDateKey(of);
      const figures = "count" in change && !isSameDay ? { ...change, count: 0 } : change;
      const paidBackAt = cash === "PAID_BACK" ? movedAt : undefined;
      return { kind, recordId, text, at, inDrawerAt, paidBackAt, isOwnDay: false, figures, sold, buyer };
    });
    return [own, ...later];
  }),
);

const minus = (a: Readonly<Record<string, number>>, b: Readonly<Record<string, number>>): Record<string, number> =>
  Object.fromEntries(Object.keys(a).map((name) => [name, roundPaise(a[name]! - (b[name] ?? 0))]));

/**
 * What a day did to each record, as one difference: a bill that was voided and restored on it has not changed. The drawer
 * and the lists of money ask for each step, as cash moved at each.
 */
export const changesOfDays = oncePerVersion((changes: readonly LateChange[]): readonly Difference[] =>
  joinedByDay(differencesOf(changes)),
);

/** The same of some differences. */
export function joinedByDay(differences: readonly Difference[]): Difference[] {
  const ofOneDay = ({ recordId, at, isOwnDay }: Difference) => `${recordId} ${isOwnDay ? at : toLocalDateKey(at)}`;
  return [...groupedBy(differences, ofOneDay).values()].flatMap((steps) => {
    const first = steps[0]!;
    const last = steps.at(-1)!;
    const sold = first.sold && last.sold && { more: last.sold.more, less: first.sold.less };
    const whole = first === last ? first : { ...last, figures: sumsOf(steps), sold };
    return Object.values(whole.figures).some(Boolean) ? [whole] : [];
  });
}

const none: readonly LateChange[] = [];

/** The sum of some differences of one kind of record, by figure. */
export function lateSums(
  changes: readonly LateChange[] = none,
  kind: LateChange["kind"],
  isMeant: (difference: Difference) => boolean,
): Record<string, number> {
  return sumsOf(differencesOf(changes).filter((difference) => difference.kind === kind && isMeant(difference)));
}

/** A sale that another book has, in the form in which it tells of it. */
interface SoldElsewhere {
  createdAt: string;
  cash: number;
  upi: number;
  sale?: { sales: number; udhaar: number };
  isLateChange?: true;
}

/** How the bills of earlier days changed, of this book and of others: each with what it now counts for more or less. */
export const changedBills = (
  changes: readonly LateChange[] = none,
  elsewhere: readonly SoldElsewhere[],
  isMeant: (time: string) => boolean,
): readonly Difference["figures"][] => [
  ...joinedByDay(
    differencesOf(changes).filter(({ kind, isOwnDay, at }) => kind === "BILL" && !isOwnDay && isMeant(at)),
  ).map(({ figures }) => figures),
  ...elsewhere
    .filter(({ sale, isLateChange, createdAt }) => sale && isLateChange && isMeant(createdAt))
    .map(({ sale, cash, upi }) => ({ ...sale, cash, upi })),
];

/** What was given back for such bills. It is money that goes out, and no negative sale. */
export const givenBack =
  <Figure extends string>(changed: readonly Readonly<Partial<Record<Figure, number>>>[]) =>
  (figure: Figure): number =>
    sumOf(changed, (figures) => Math.max(0, 0 - (figures[figure] ?? 0)));

/**
 * What stands with a day's cash, UPI, card or udhaar and is no sale of it: an older bill was paid in another way than it had
 * said.
 */
export const paidOtherwise = (changed: readonly Difference["figures"][]): number => {
  const more = (figure: string) => sumOf(changed, (figures) => Math.max(0, figures[figure] ?? 0));
  return roundPaise(sumOf(["cash", "upi", "card", "online", "udhaar"], more) - more("sales"));
};

function sumsOf(differences: readonly Difference[]): Record<string, number> {
  const sums: Record<string, number> = {};
  for (const { figures } of differences) {
    for (const [name, amount] of Object.entries(figures)) sums[name] = roundPaise((sums[name] ?? 0) + amount);
  }
  return sums;
}

const byDay = oncePerVersion((changes: readonly LateChange[]) =>
  groupedBy(differencesOf(changes), ({ at }) => toLocalDateKey(at)),
);

/** Sums of some days with what was changed late; where `after` is given, of what happened after it on that one day. */
export function figuresOf<Entry, Figure extends string>(
  ledger: DayLedger<Entry, Figure>,
  late: { changes: readonly LateChange[] | undefined; kind: LateChange["kind"] } | undefined,
  from: DayKey,
  to: DayKey,
  after = "",
): Record<Figure, number> {
  const standing = after ? ledger.sumsOn(to, after) : ledger.sumsBetween(from, to);
  if (!late?.changes?.length) return standing;
  const changed = after
    ? lateSums(late.changes, late.kind, ({ at }) => at > after && toLocalDateKey(at) === to)
    : lateSumsBetween(late.changes, late.kind, from, to);
  return readLater(Object.keys(standing) as Figure[], (name) => roundPaise(standing[name] + (changed[name] ?? 0)));
}

function lateSumsBetween(changes: readonly LateChange[], kind: LateChange["kind"], from: DayKey, to: DayKey) {
  const days = byDay(changes);
  const found =
    from === to ? (days.get(from) ?? []) : [...days].flatMap(([day, of]) => (from <= day && day <= to ? of : []));
  return sumsOf(found.filter((difference) => difference.kind === kind));
}
