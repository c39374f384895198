/**
 * The sums of one long list, day by day. Given the list's next version it looks only at what changed,
 * so that a day's figures cost the same after three years as on the first day.
 */
import { type DayKey, toLocalDateKey } from "./days.ts";
import { groupedBy, spliceBetween } from "./lists.ts";

/** Sums are kept in whole hundredths of a paisa: adding and taking away a year of bills leaves no dust. */
const unitsPerRupee = 10_000;

interface Day<Entry> {
  entries: readonly Entry[];
  units: number[];
}

export class DayLedger<Entry, Figure extends string> {
  private list: readonly Entry[] = [];
  private days = new Map<DayKey, Day<Entry>>();
  private units: number[];
  /** Those that count after a time which is later than their own. */
  private late = new Set<Entry>();

  constructor(
    private readonly timeOf: (entry: Entry) => string,
    private readonly amountsOf: Readonly<Record<Figure, (entry: Entry) => number>>,
    private readonly countsAt: (entry: Entry) => string | undefined = () => undefined,
  ) {
    this.units = this.noUnits();
  }

  /** Brings the sums to this version of the list. */
  follow(next: readonly Entry[]): this {
    if (next === this.list) return this;
    const change = spliceBetween(this.list, next);
    const removed = this.byDay(change.removed);
    const added = this.byDay(change.added);
    for (const key of new Set([...removed.keys(), ...added.keys()])) {
      this.splice(key, change.at, removed.get(key) ?? [], added.get(key) ?? []);
    }
    for (const entry of change.removed) this.late.delete(entry);
    for (const entry of change.added) if (this.countsAt(entry)) this.late.add(entry);
    this.list = next;
    return this;
  }

  /** The day's entries, in the order of the list. */
  on(day: DayKey): readonly Entry[] {
    return this.days.get(day)?.entries ?? [];
  }

  sums(entries?: readonly Entry[]): Record<Figure, number> {
    return this.inRupees(entries ? this.unitsOf(entries) : this.units);
  }

  /** Of some days, both included; a year costs a look at 365 sums. */
  sumsBetween(from: DayKey, to: DayKey): Record<Figure, number> {
    if (from === to) return this.inRupees(this.days.get(from)?.units ?? this.noUnits());
    const units = this.noUnits();
    for (const [day, { units: dayUnits }] of this.days) if (from <= day && day <= to) addTo(units, dayUnits, 1);
    return this.inRupees(units);
  }

  /** Of a day's entries that were made after a time. */
  sumsOn(day: DayKey, after: string): Record<Figure, number> {
    return this.sums(this.on(day).filter((entry) => this.timeOf(entry) > after));
  }

  /** Of the entries stamped later than a time; without one, of all. */
  sumsAfter(time: string | undefined): Record<Figure, number> {
    if (!time) return this.sums();
    const timeDay = dayOf(time);
    const units = this.noUnits();
    for (const [day, { entries, units: dayUnits }] of this.days) {
      if (day > timeDay) addTo(units, dayUnits, 1);
      else if (day === timeDay) addTo(units, this.unitsOf(entries.filter((entry) => this.timeOf(entry) > time)), 1);
    }
    const late = [...this.late].filter((entry) => this.timeOf(entry) <= time && this.countsAt(entry)! > time);
    return this.inRupees(addTo(units, this.unitsOf(late), 1));
  }

  private splice(key: DayKey, start: number, removed: readonly Entry[], added: readonly Entry[]): void {
    const day = this.days.get(key) ?? { entries: [], units: this.noUnits() };
    const at = removed.length ? day.entries.indexOf(removed[0]!) : this.placeInDay(day.entries, start);
    const entries = day.entries.slice(0, at).concat(added, day.entries.slice(at + removed.length));
    const change = this.noUnits();
    addTo(change, this.unitsOf(added), 1);
    addTo(change, this.unitsOf(removed), -1);
    addTo(this.units, change, 1);
    if (entries.length === 0) this.days.delete(key);
    else this.days.set(key, { entries, units: addTo([...day.units], change, 1) });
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
    const findDay = dayFinder();
    return groupedBy(entries, (entry) => findDay(this.timeOf(entry)));
  }

  private noUnits = (): number[] => Object.keys(this.amountsOf).map(() => 0);

  private unitsOf(entries: readonly Entry[]): number[] {
    return Object.values<(entry: Entry) => number>(this.amountsOf).map((amountOf) => {
      let sum = 0;
      for (const entry of entries) sum += Math.round((Number(amountOf(entry)) || 0) * unitsPerRupee);
      return sum;
    });
  }

  private inRupees(units: readonly number[]): Record<Figure, number> {
    const figures = Object.keys(this.amountsOf).map((figure, at) => [figure, (units[at] ?? 0) / unitsPerRupee]);
    return Object.fromEntries(figures) as Record<Figure, number>;
  }
}

function addTo(units: number[], change: readonly number[], direction: 1 | -1): number[] {
  for (let at = 0; at < units.length; at++) units[at]! += direction * change[at]!;
  return units;
}

/** The local date of a stored time; a text that is no time counts by its first ten characters. */
export const dayOf = (time: string): DayKey => toLocalDateKey(time ?? "");

/** Neighbours in a list mostly share their day, whose limits are then worked out once for all of them. */
function dayFinder(): (time: string) => DayKey {
  let day = "";
  let [from, until] = ["", ""];
  return (time) => {
    if (time < until && time >= from && time.endsWith("Z")) return day;
    day = dayOf(time);
    const midnight = new Date(`${day}T00:00:00`);
    if (Number.isNaN(midnight.getTime())) return day;
    from = midnight.toISOString();
    midnight.setDate(midnight.getDate() + 1);
    until = midnight.toISOString();
    return day;
  };
}
