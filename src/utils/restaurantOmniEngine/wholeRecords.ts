/** Older versions and rebuilt backups may hold records without lists that every reader walks through, or holes. */
import { listOf } from "../../shared/lists.ts";
import { recordLists, rulesOf } from "./merge/listRules.ts";
import type { Rec } from "./merge/records.ts";
import type { RestaurantOmniState } from "./types.ts";

/**
 * Answers the very same object when nothing needs mending, so intact books are not copied.
 */
export function withWholeRecords(state: RestaurantOmniState): RestaurantOmniState {
  // Each list yields either nothing or one pair of name and records; the pairs are laid over the
  // state at the end.
  const mended = recordLists.flatMap((list) => {
    const records = listOf<Rec | null>(state[list]);
    const fields = Object.keys(rulesOf(list)?.lists ?? {});
    const isWhole = (record: Rec | null) => !!record && fields.every((field) => Array.isArray(record[field]));
    if (records.every(isWhole)) return [];
    // Holes drop out and whole records pass through unchanged. A bill without `items` gets an
    // empty list there and keeps its other fields.
    const whole = records
      .filter((record) => record !== null && typeof record === "object")
      .map((record) =>
        isWhole(record)
          ? record
          : { ...record, ...Object.fromEntries(fields.map((field) => [field, listOf(record[field])])) },
      );
    return [[list, whole]];
  });
  return mended.length > 0 ? { ...state, ...Object.fromEntries(mended) } : state;
}
