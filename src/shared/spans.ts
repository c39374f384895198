/** Days as spans of stored times: a year of bills is compared as texts, without reading each date. */

export interface Span {
  from: string;
  /** The first moment after it. */
  to: string;
}

export const isWithin = ({ from, to }: Span, time: string | undefined): boolean => !!time && time >= from && time < to;

const spanOf = (from: Date, to: Date): Span => ({ from: from.toISOString(), to: to.toISOString() });

/** The device's own day, and days before (negative) or after it. */
export function dayAt(ms: number, shift = 0, days = 1): Span {
  const at = new Date(ms);
  const midnight = (day: number) => new Date(at.getFullYear(), at.getMonth(), at.getDate() + day);
  return spanOf(midnight(shift), midnight(shift + days));
}

/** A date typed or picked, "YYYY-MM-DD". */
export function spanOfDay(key: string): Span | undefined {
  const [year, month, day] = key.split("-").map(Number);
  const midnight = new Date(year ?? Number.NaN, (month ?? Number.NaN) - 1, day);
  return Number.isNaN(midnight.getTime()) ? undefined : dayAt(midnight.getTime());
}
