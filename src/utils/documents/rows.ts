/**
 * Lays the records of a field into rows by their places. Records that stand where they stood keep theirs; new ones get
 * places between their neighbours', in fractions where there is no whole number left. Only the rows around a change are
 * laid anew, so that one bill more costs the same after years of bills.
 */
import { identityOf, type Series, unchangedEnds } from "./records.ts";

/** Neighbouring records that the store keeps together. */
export interface RecordRow {
  row: number;
  items: readonly unknown[];
  /** The field names of a map, beside its items. */
  names: readonly string[] | null;
  /** Ascending, beside the items. */
  places: readonly number[];
}

export interface Laid extends Series {
  /** Ascending, none of them empty. */
  rows: readonly RecordRow[];
  /** How many places one row has; the same for the life of a field. */
  rowLength: number;
}

/** The rows in which these records lie. One in which nothing changed stays the same object. */
export function layInRows(after: Series, before: Laid): readonly RecordRow[] {
  const [head, tail] = unchangedEnds(before, after);
  const above = rowsWithin(before.rows, head);
  const below = rowsWithin(before.rows.toReversed(), tail);
  const between = <T>(list: readonly T[]) => list.slice(above.records, list.length - below.records);
  const changed = (series: Series) => ({ items: between(series.items), names: series.names && between(series.names) });

  const oldRows = before.rows.slice(above.rows, before.rows.length - below.rows);
  const old = { ...changed(before), places: oldRows.flatMap(({ places }) => places) };
  const now = changed(after);
  const places = placesFor(now, old, [head - above.records, tail - below.records]);
  if (!places) return cutIntoRows({ ...after, places: after.items.map((_, at) => at) }, before.rowLength, []);
  const newRows = cutIntoRows({ ...now, places }, before.rowLength, oldRows);
  return before.rows.slice(0, above.rows).concat(newRows, before.rows.slice(before.rows.length - below.rows));
}

/**
 * How many rows from the first one on hold unchanged records only. The last unchanged record's row is not one of them:
 * it may have room for its new neighbour.
 */
function rowsWithin(rows: readonly RecordRow[], unchanged: number): { rows: number; records: number } {
  let records = 0;
  let at = 0;
  for (; at < rows.length && records + rows[at]!.items.length < unchanged; at++) records += rows[at]!.items.length;
  return { rows: at, records };
}

interface Placed extends Series {
  places: readonly number[];
}

function cutIntoRows(laid: Placed, rowLength: number, old: readonly RecordRow[]): RecordRow[] {
  const { items, names, places } = laid;
  const oldRows = new Map(old.map((row) => [row.row, row]));
  const rows: RecordRow[] = [];
  for (let from = 0, to = 0; from < places.length; from = to) {
    const row = Math.floor(places[from]! / rowLength);
    to = firstAtOrAfter(places, (row + 1) * rowLength);
    const known = oldRows.get(row);
    const cut = <T>(list: readonly T[]) => list.slice(from, to);
    if (known?.items.length === to - from && isUnchanged(known, laid, from)) rows.push(known);
    else rows.push({ row, items: cut(items), names: names ? cut(names) : null, places: cut(places) });
  }
  return rows;
}

function isUnchanged(row: RecordRow, { items, names, places }: Placed, from: number): boolean {
  for (let at = 0; at < row.items.length; at++) {
    if (row.items[at] !== items[from + at] || row.places[at] !== places[from + at]) return false;
    if (row.names?.[at] !== names?.[from + at]) return false;
  }
  return true;
}

export function firstAtOrAfter(places: readonly number[], place: number): number {
  let low = 0;
  let high = places.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (places[middle]! < place) low = middle + 1;
    else high = middle;
  }
  return low;
}

type Ends = [head: number, tail: number];

/** Null when there is no room left between the neighbours. */
function placesFor(after: Series, before: Placed, [head, tail]: Ends): readonly number[] | null {
  if (isSameSeries(after, before, head, tail)) return before.places;
  const kept = before.places.slice(0, head);
  const keptBehind = before.places.slice(before.places.length - tail);
  const middle = fillGaps(keptPlaces(after, before, [head, tail]), kept.at(-1), keptBehind[0]);
  const places = kept.concat(middle, keptBehind);
  const hasRoom = places.every((place, at) => at === 0 || place > places[at - 1]!);
  return hasRoom ? places : null;
}

/** Whether records only changed where they stand, as the products of a bill do all over a long catalog. */
function isSameSeries(after: Series, before: Placed, head: number, tail: number): boolean {
  if (after.items.length !== before.items.length) return false;
  for (let at = head; at < after.items.length - tail; at++) {
    if (after.items[at] !== before.items[at] && idAt(after, at) !== idAt(before, at)) return false;
    if (after.names?.[at] !== before.names?.[at]) return false;
  }
  return true;
}

/** The places of changed records that stay in order; null for those that need a new one. */
function keptPlaces(after: Series, before: Placed, [head, tail]: Ends): (number | null)[] {
  const old = before.places.slice(head, before.places.length - tail);
  const length = after.items.length - head - tail;
  if (old.length === 1 && length === 1) return old;
  const placeOf = new Map(old.map((place, at) => [idAt(before, head + at), place]));
  const kept: (number | null)[] = [];
  let last = Number.NEGATIVE_INFINITY;
  for (let at = head; at < head + length; at++) {
    const place = placeOf.get(idAt(after, at));
    const staysInOrder = place !== undefined && place > last;
    kept.push(staysInOrder ? place : null);
    if (staysInOrder) last = place;
  }
  return kept;
}

const idAt = (series: Series, at: number): unknown => series.names?.[at] ?? identityOf(series.items[at]);

function fillGaps(places: readonly (number | null)[], before: number | undefined, after: number | undefined): number[] {
  const filled: number[] = [];
  for (let at = 0; at < places.length; ) {
    const known = places[at];
    if (known !== null && known !== undefined) {
      filled.push(known);
      at++;
      continue;
    }
    let next = at;
    while (next < places.length && places[next] === null) next++;
    const low = filled.at(-1) ?? before;
    const high = places[next] ?? after;
    const count = next - at;
    for (let step = 1; step <= count; step++) {
      if (low === undefined && high === undefined) filled.push(step - 1);
      else if (low === undefined) filled.push(Math.ceil(high!) - count + step - 1);
      else if (high === undefined) filled.push(Math.floor(low) + step);
      else filled.push(low + ((high - low) * step) / (count + 1));
    }
    at = next;
  }
  return filled;
}
