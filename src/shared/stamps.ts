/** Times of changes, as records carry them: ISO texts, which sort as they follow each other. */

export const later = (a: string | undefined, b: string | undefined): string | undefined =>
  (a ?? "") >= (b ?? "") ? a : b;

/** A time after everything this record has seen, also on a device whose clock is behind. */
export function stampAfter(now: string, ...seen: (string | undefined)[]): string {
  const latest = seen.reduce(later, "") ?? "";
  if (latest < now) return now;
  const ms = Date.parse(latest);
  return Number.isFinite(ms) ? new Date(ms + 1).toISOString() : now;
}
