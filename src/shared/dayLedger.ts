/**
 * The sums of one long list, day by day. Given the list's next version it looks only at what changed,
 * so that a day's figures cost the same after three years as on the first day.
 */
import { type DayKey, localDays, toLocalDateKey } from "./days.ts";
import { groupedBy, spliceBetween } from "./lists.ts";

/** Sums are kept in whole hundredths of a paisa: adding and taking away a year of bills leaves no dust. */
const unitsPerRupee = 10_000;

interface Day<Entry> {
  entries: readonly Entry[];
  /** By figure, from the first time that somebody asks for it. */
  units: (number | undefined)[];
}

export class DayLedger<Entry, Figure extends string> {
  private list: readonly Entry[] = [];
  private days = new Map<DayKey, Day<Entry>>();
  /** Those that count from another time than their own. */
  private moved = new Set<Entry>();

  constructor(
    private readonly timeOf: (entry: Entry) => string,
    private readonly amountsOf: Readonly<Record<Figure, (entry: Entry) => number>>,
    private readonly countsAt: (entry: Entry) => string | undefined = () => undefined,
  ) {}

  /** Brings the sums to this version of the list. */
  follow(next: readonly Entry[]): this {
    if (next === this.list) return this;
    const change = spliceBetween(this.list, next);
    const removed = this.byDay(change.removed);
    const added = this.byDay(change.added);
    for (const key of new Set([...removed.keys(), ...added.keys()])) {
      this.splice(key, change.at, removed.get(key) ?? [], added.get(key) ?? []);
    }
    for (const entry of change.removed) this.moved.delete(entry);
    for (const entry of change.added) if (this.countsAt(entry)) this.moved.add(entry);
    this.list = next;
    return this;
  }

  /** The day's entries, in the order of the list. */
  on(day: DayKey): readonly Entry[] {
    return this.days.get(day)?.entries ?? [];
  }

  /** The days with entries, both limits included; in no order. */
  daysBetween(from: DayKey, to: DayKey): DayKey[] {
    return [...this.days.keys()].filter((day) => from <= day && day <= to);
  }

  sums(entries?: readonly Entry[]): Record<Figure, number> {
    return this.sumsOf(entries ? [{ entries, units: [] }] : [...this.days.values()]);
  }

  /** Of some days, both included; a year costs a look at 365 sums. */
  sumsBetween(from: DayKey, to: DayKey): Record<Figure, number> {
    if (from === to) return this.sumsOf([this.days.get(from) ?? { entries: [], units: [] }]);
    return this.sumsOf(this.daysBetween(from, to).map((day) => this.days.get(day)!));
  }

  /** Of a day's entries that were made after a time. */
  sumsOn(day: DayKey, after: string): Record<Figure, number> {
    return this.sums(this.on(day).filter((entry) => this.timeOf(entry) > after));
  }

  /** Of the entries stamped later than a time; without one, of all. */
  sumsAfter(time: string | undefined): Record<Figure, number> {
    if (!time) return this.sums();
    const timeDay = toLocalDateKey(time);
    const after = [...this.days].filter(([day]) => day > timeDay).map(([, day]) => day);
    const sameDay = this.on(timeDay).filter((entry) => this.timeOf(entry) > time);
    const isLater = (entry: Entry) => this.timeOf(entry) > time;
    const moved = [...this.moved].filter((entry) => isLater(entry) !== this.countsAt(entry)! > time);
    const movedIn = moved.filter((entry) => !isLater(entry));
    const movedOut = { entries: moved.filter(isLater), units: [] };
    return this.sumsOf([...after, { entries: sameDay.concat(movedIn), units: [] }], movedOut);
  }

  private splice(key: DayKey, start: number, removed: readonly Entry[], added: readonly Entry[]): void {
    const day = this.days.get(key) ?? { entries: [], units: [] };
    const at = removed.length ? day.entries.indexOf(removed[0]!) : this.placeInDay(day.entries, start);
    const entries = day.entries.slice(0, at).concat(added, day.entries.slice(at + removed.length));
    const changed = (sum: number, figure: number) => sum + this.unitsOf(added, figure) - this.unitsOf(removed, figure);
    const units = day.units.map((sum, figure) => (sum === undefined ? sum : changed(sum, figure)));
    if (entries.length === 0) this.days.delete(key);
    else this.days.set(key, { entries, units });
  }

  /** Where an entry inserted at `start` of the list stands in its day: right after the day's last one before it. */
  private placeInDay(entries: readonly Entry[], start: number): number {
    if (start === 0 || entries.length === 0) return 0;
    const inDay = new Set(entries);
    for (let at = start - 1; at >= 0; at--) {
      if (inDay.has(this.list[at]!)) return entries.indexOf(this.list[at]!) + 1;
    }
    return 0;
  }

  private byDay(entries: readonly Entry[]): Map<DayKey, Entry[]> {
    const findDay = localDays();
    return groupedBy(entries, (entry) => findDay(this.timeOf(entry)));
  }

  private unitsOf(entries: readonly Entry[], figure: number): number {
    const amountOf = Object.values<(entry: Entry) => number>(this.amountsOf)[figure]!;
    let sum = 0;
    for (const entry of entries) sum += Math.round((Number(amountOf(entry)) || 0) * unitsPerRupee);
    return sum;
  }

  private sumsOf(days: readonly Day<Entry>[], without?: Day<Entry>): Record<Figure, number> {
    return readLater(Object.keys(this.amountsOf) as Figure[], (_, figure) => {
      let units = without ? -this.unitsOf(without.entries, figure) : 0;
      for (const day of days) units += day.units[figure] ??= this.unitsOf(day.entries, figure);
      return units / unitsPerRupee;
    });
  }
}

/**
 * Each figure is added up when it is read: what the goods had cost takes a look at every line of every bill, and hardly
 * anybody asks it of all years.
 */
export function readLater<Figure extends string>(
  names: readonly Figure[],
  sumOf: (name: Figure, at: number) => number,
): Record<Figure, number> {
  const sums = names.map((name, at) => [name, { enumerable: true, get: () => sumOf(name, at) }]);
  return Object.defineProperties({} as Record<Figure, number>, Object.fromEntries(sums));
}
