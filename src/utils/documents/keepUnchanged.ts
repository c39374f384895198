/** A document that came from outside brings new objects for old records. Those that say the same stay the old ones. */
import { dequal } from "dequal/lite";
import { unlessSame } from "../../shared/lists.ts";
import { identityOf, isMap, unchangedEnds } from "./records.ts";

export function keepUnchanged<T>(before: unknown, after: T): T {
  if (before === after || !isMap(before) || !isMap(after)) return keepPart(before, after);
  const fields = Object.entries(after).map(([field, value]) => [field, keepPart(before[field], value)] as const);
  const isUnchanged =
    Object.keys(before).length === fields.length && fields.every(([field, value]) => before[field] === value);
  return (isUnchanged ? before : Object.fromEntries(fields)) as T;
}

function keepPart<T>(before: unknown, after: T): T {
  if (before === after) return after;
  if (Array.isArray(before) && Array.isArray(after)) return keepRecords(before, after) as T;
  if (isMap(before) && isMap(after)) {
    const parts = Object.entries(after).map(([name, part]) => [name, dequal(before[name], part) ? before[name] : part]);
    return dequal(before, after) ? (before as T) : Object.fromEntries(parts);
  }
  return dequal(before, after) ? (before as T) : after;
}

function keepRecords(before: readonly unknown[], after: readonly unknown[]): readonly unknown[] {
  const [head, tail] = unchangedEnds({ items: before }, { items: after });
  const known = new Map(before.slice(head, before.length - tail).map((item) => [identityOf(item), item]));
  const kept = after.map((item, at) => {
    if (at < head || at >= after.length - tail) return item;
    const old = known.get(identityOf(item));
    return dequal(old, item) ? old : item;
  });
  return unlessSame(before, kept);
}
