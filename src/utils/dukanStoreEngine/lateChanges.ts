/**
 * A day that is over keeps what it showed. Whoever voids, corrects or deletes one of its records today changes today's
 * figures. A void also pays money back: its cash leaves the drawer of now, also where the bill's own was cleared long ago.
 * A slip of the pen that is put right moves no cash.
 */
import { dequal } from "dequal/lite";
import { todayKey, toLocalDateKey } from "../../shared/days.ts";
import { newId } from "../../shared/ids.ts";
import { groupedBy, oncePerVersion, spliceBetween } from "../../shared/lists.ts";
import { roundPaise } from "../../shared/money.ts";
import { drawerMark } from "./gallaRules.ts";
import { momentFor } from "./moments.ts";
import { billFigures, expenseFigures, type Figures, moneyInFigures, paymentFigures } from "./recordFigures.ts";
import type { DrawerRecord, DukanState, LateChange, QuickBill } from "./types.ts";

type Dated = DrawerRecord & { id: string; createdAt?: string; paidAt?: string };
type Kind = LateChange["kind"];

const kinds: readonly { kind: Kind; list: keyof DukanState; figures: Figures<never> }[] = [
  { kind: "BILL", list: "bills", figures: billFigures },
  { kind: "EXPENSE", list: "expenses", figures: expenseFigures },
  { kind: "PAYMENT", list: "udhaarPayments", figures: paymentFigures },
  { kind: "MONEY_IN", list: "moneyInEntries", figures: moneyInFigures },
];

const timeOf = ({ createdAt, paidAt }: Dated): string => createdAt ?? paidAt ?? "";

/** Notes what the records of earlier days counted for before a step and after it. Every step of the books comes here. */
export function withLateChanges(before: DukanState, after: DukanState): DukanState {
  const today = todayKey();
  const changes = kinds.flatMap(({ kind, list, figures }) => {
    if (before[list] === after[list]) return [];
    const splice = spliceBetween(before[list] as readonly Dated[], after[list] as readonly Dated[]);
    const isCleared = (record: Dated) => (record.inDrawerAt ?? timeOf(record)) <= (after.gallaClearedAtIso ?? "");
    // Once a record has been changed late, all its changes follow each other here, also when a clock is put back.
    const isOver = (record: Dated) =>
      toLocalDateKey(timeOf(record)) < today ||
      isCleared(record) ||
      !!before.lateChanges?.some(({ recordId }) => recordId === record.id);
    const at = momentFor(after);
    const { inDrawerAt: movedAt } = drawerMark(after, at);
    const changed = splice.removed.filter(isOver).map((record) => {
      const next = splice.added.find(({ id }) => id === record.id);
      return { record, was: record, is: next && timeOf(next) === timeOf(record) ? next : undefined };
    });
    // What comes back from the bin; a new record with an earlier date was meant for that day.
    const isBack = ({ id }: Dated) => before.recycleBin.some(({ originalId }) => originalId === id);
    const back = splice.added
      .filter((record) => isOver(record) && !splice.removed.some(({ id }) => id === record.id) && isBack(record))
      .map((record) => ({ record, was: undefined, is: record }));
    return [...changed, ...back].flatMap(({ record, was, is }): LateChange[] => {
      const [old, now] = [was, is].map((one) => countedOf(figures, one));
      if (dequal(old, now)) return [];
      return [
        {
          id: newId("late", 4),
          kind,
          recordId: record.id,
          text: textOf(record),
          of: timeOf(record),
          ...(record.inDrawerAt && { inDrawerAt: record.inDrawerAt }),
          at,
          ...(movedAt && { movedAt }),
          ...cashOfChange(isCleared(record), !!was && !!is && isVoid(was) !== isVoid(is)),
          was: old!,
          is: now!,
        },
      ];
    });
  });
  return changes.length > 0 ? { ...after, lateChanges: (after.lateChanges ?? []).concat(changes) } : after;
}

const cashOfChange = (isCleared: boolean, isPaidBack: boolean): Pick<LateChange, "cash"> =>
  isPaidBack ? { cash: "PAID_BACK" } : isCleared ? { cash: "NONE" } : {};

const isVoid = (record: object): boolean => (record as QuickBill).approvalStatus === "REJECTED";

const textOf = (record: object): string => {
  const { billNumber, customerName, categoryLabel, reason } = record as Record<string, string | undefined>;
  return [billNumber, customerName ?? categoryLabel ?? reason].filter(Boolean).join(" · ");
};

const countedOf = (figures: Figures<never>, record: object | undefined): Record<string, number> =>
  Object.fromEntries(
    Object.entries<(one: never) => number>(figures).map(([name, amountOf]) => [
      name,
      record ? roundPaise(amountOf(record as never)) : 0,
    ]),
  );

/** By how much a day's figures differ from what its records say today. All differences of a record add up to nothing. */
export interface Difference {
  kind: Kind;
  text: string;
  at: string;
  /** When the record's own cash moved, and when that of the change did, if any. */
  inDrawerAt: string;
  paidBackAt?: string | undefined;
  isOwnDay: boolean;
  figures: Readonly<Record<string, number>>;
}

/**
 * The changes of a record follow each other. Each says what the record counted for, and not by how much it changed:
 * so two windows that void the same bill take its money out once.
 */
export const differencesOf = oncePerVersion((changes: readonly LateChange[]): readonly Difference[] =>
  [...groupedBy(changes, ({ recordId, of }) => `${recordId} ${of}`).values()].flatMap((chain) => {
    const { kind, text, of, inDrawerAt = of, was } = chain[0]!;
    const last = chain.at(-1)!.is;
    const own = { kind, text, at: of, inDrawerAt, isOwnDay: true, figures: minus(was, last) };
    let before = was;
    const later = chain.map(({ at, movedAt = at, is, cash }): Difference => {
      const change = { ...minus(is, before), ...(cash === "NONE" && { [kind === "MONEY_IN" ? "all" : "cash"]: 0 }) };
      before = is;
      // A day's bills are those that were made on it.
      const isSameDay = toLocalDateKey(at) === toLocalDateKey(of);
      const figures = "count" in change && !isSameDay ? { ...change, count: 0 } : change;
      return {
        kind,
        text,
        at,
        inDrawerAt,
        paidBackAt: cash === "PAID_BACK" ? movedAt : undefined,
        isOwnDay: false,
        figures,
      };
    });
    return [own, ...later];
  }),
);

const minus = (a: Readonly<Record<string, number>>, b: Readonly<Record<string, number>>): Record<string, number> =>
  Object.fromEntries(Object.keys(a).map((name) => [name, roundPaise(a[name]! - (b[name] ?? 0))]));

const none: readonly LateChange[] = [];

/** The sum of some differences of one kind of record, by figure. */
export function lateSums(
  books: Pick<DukanState, "lateChanges">,
  kind: Kind,
  isMeant: (difference: Difference) => boolean,
): Record<string, number> {
  const sums: Record<string, number> = {};
  for (const difference of differencesOf(books.lateChanges ?? none)) {
    if (difference.kind !== kind || !isMeant(difference)) continue;
    for (const [name, amount] of Object.entries(difference.figures)) {
      sums[name] = roundPaise((sums[name] ?? 0) + amount);
    }
  }
  return sums;
}
