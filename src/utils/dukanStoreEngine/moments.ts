import { nowIso, nowMs } from "../../shared/clock.ts";
import type { DukanState } from "./types.ts";

/**
 * The time to write on a new record. What is booked in the very millisecond of a clearance comes after it,
 * or the drawer would count it as already taken out.
 */
export function momentFor(books: DukanState): string {
  const clearedAt = Date.parse(books.gallaClearedAtIso ?? "");
  const ahead = clearedAt - nowMs();
  return ahead >= 0 && ahead < 1000 ? new Date(clearedAt + 1).toISOString() : nowIso();
}
