/** Logs and trails that keep only what is new: the newest entry first, the oldest one gives way. */
import { prepend } from "./lists.ts";

export function withNewest<T>(entry: T, list: readonly T[], most: number): readonly T[] {
  return prepend(entry, list.length < most ? list : list.slice(0, most - 1));
}
