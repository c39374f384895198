/**
 * Gives each record of a field its place. Records that stand where they stood keep theirs; new ones get places
 * between their neighbours', in fractions where there is no whole number left.
 */
import { identityOf, type Series, unchangedEnds } from "./records.ts";

interface Placed extends Series {
  places: readonly number[];
}

interface Places {
  places: readonly number[];
  untouched: [head: number, tail: number];
}

export function placesFor(after: Series, before: Placed): Places {
  const [head, tail] = unchangedEnds(before, after);
  if (isSameSeries(after, before, head, tail)) return { places: before.places, untouched: [head, tail] };
  const oldMiddle = before.places.slice(head, before.places.length - tail);
  const low = before.places[head - 1];
  const high = before.places[before.places.length - tail];
  const middle = fillGaps(keptPlaces(after, before, [head, tail], oldMiddle), low, high);
  const around = [low ?? Number.NEGATIVE_INFINITY].concat(middle, high ?? Number.POSITIVE_INFINITY);
  const hasRoom = around.every((place, at) => at === 0 || place > around[at - 1]!);
  if (!hasRoom) return { places: after.items.map((_, at) => at), untouched: [0, 0] };
  return { places: withMiddle(before.places, middle, [head, tail]), untouched: [head, tail] };
}

/** Years of records mostly grow at one end, which copies them once and fast. */
function withMiddle(old: readonly number[], middle: number[], [head, tail]: [number, number]): readonly number[] {
  if (head === old.length) return old.concat(middle);
  if (tail === old.length) return middle.concat(old);
  // One copy instead of three; only so many values fit into one call.
  if (middle.length < 1000) return old.toSpliced(head, old.length - head - tail, ...middle);
  return old.slice(0, head).concat(middle, old.slice(old.length - tail));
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
function keptPlaces(after: Series, before: Placed, [head, tail]: [number, number], old: readonly number[]) {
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
