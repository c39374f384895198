/** Rupees as numbers: one rounding, one set of formats. */

/** Rounds to `decimals` places, halves upwards: 2.5 → 3, −2.5 → −2, 1.005 → 1.01. */
export function roundHalfUp(value: number, decimals: number): number {
  if (!Number.isFinite(value)) return 0;
  const scaled = value * 10 ** decimals;
  const nearest = Math.round(scaled);
  // Well away from a half, the error of a binary fraction can't change the result.
  if (Math.abs(scaled) < 1e8 && Math.abs(Math.abs(scaled - nearest) - 0.5) > 1e-6) {
    return nearest === 0 ? 0 : nearest / 10 ** decimals;
  }
  // Shifting the decimal point in the text form avoids 1.005 × 100 = 100.49999999999999, and fifteen digits leave out
  // what binary fractions add: 1.1 kg at ₹1.15 are 1.2649999999999999.
  const shifted = Number(shiftPoint(Number(value.toPrecision(15)), decimals));
  const rounded = Number(shiftPoint(Math.round(shifted), -decimals));
  return rounded === 0 ? 0 : rounded;
}

function shiftPoint(value: number, places: number): string {
  const [digits, exponent] = String(value).split("e");
  return `${digits}e${Number(exponent ?? 0) + places}`;
}

/** Above it a sum loses its paise, and soon everything that was added up with it. */
export const mostMoney = Number.MAX_SAFE_INTEGER / 100;

export const roundRupee = (value: number): number => roundHalfUp(value, 0);
export const roundPaise = (value: number): number => roundHalfUp(value, 2);

/**
 * Rounds the binary number as it is: 1.005 → 1.00. Tax halves are worked out so,
 * and a register and a report must come to the same paisa.
 */
export const toTwoDecimals = (value: number): number => Math.round(value * 100) / 100;

/** The share of a whole in per cent, to two decimals; of nothing it is none. */
export const percentOf = (part: number, whole: number): number => (whole > 0 ? roundPaise((part / whole) * 100) : 0);

/** How many decimals a rupee text shows: none, always two, two only when there are paise, or up to three. */
export type RupeeDecimals = "whole" | "paise" | "auto" | "upToThree";

const fractionDigits: Record<RupeeDecimals, [min: number, max: number]> = {
  whole: [0, 0],
  paise: [2, 2],
  auto: [0, 2],
  upToThree: [0, 3],
};

const formatters = new Map<RupeeDecimals, Intl.NumberFormat>();

/** "1,24,860": Indian grouping without a sign. */
export function groupIndian(value: number, decimals: RupeeDecimals = "auto"): string {
  let formatter = formatters.get(decimals);
  if (!formatter) {
    const [minimumFractionDigits, maximumFractionDigits] = fractionDigits[decimals];
    formatter = new Intl.NumberFormat("en-IN", { minimumFractionDigits, maximumFractionDigits });
    formatters.set(decimals, formatter);
  }
  const places = fractionDigits[decimals][1];
  const amount = roundHalfUp(Number(value) || 0, places);
  const hasPaise = decimals === "auto" && amount !== Math.round(amount);
  return hasPaise ? groupIndian(amount, "paise") : formatter.format(amount);
}

/** "₹1,24,860"; a negative amount reads "-₹500". */
export function formatInr(value: number, decimals: RupeeDecimals = "auto"): string {
  const text = groupIndian(Math.abs(Number(value) || 0), decimals);
  return Number(value) < 0 && /[1-9]/.test(text) ? `-₹${text}` : `₹${text}`;
}

/** "₹-25,000": in statements the sign follows the rupee. */
export const statementInr = (value: number, decimals: RupeeDecimals): string =>
  `₹${value < 0 ? "-" : ""}${groupIndian(Math.abs(value), decimals)}`;

/** "₹1.2L", "₹3.4Cr", "₹950": for charts and narrow cells. */
export function compactRupees(value: number): string {
  const size = Math.abs(value);
  const sign = value < 0 ? "-" : "";
  const short = (divisor: number, unit: string) => `${sign}₹${Number((size / divisor).toFixed(1))}${unit}`;
  if (size >= 1e7) return short(1e7, "Cr");
  if (size >= 1e5) return short(1e5, "L");
  if (size >= 1e3) return short(1e3, "K");
  return formatInr(value, "whole");
}

/** In "1,5" the comma is the point, in "1,250" and "1,20,000" it groups. */
export const withPoint = (typed: string): string =>
  /^\D*(?:\d*,\d{1,2}|0+,\d*)$/.test(typed) ? typed.replace(",", ".") : typed.replaceAll(",", "");

/** What a person typed into an amount field ("₹1,250.50"), as a number; nothing usable gives 0. */
export function parseAmount(typed: unknown): number {
  if (typeof typed === "number") return Number.isFinite(typed) ? typed : 0;
  const amount = Number(withPoint(String(typed ?? "").replace(/[₹\s]/g, "")));
  return Number.isFinite(amount) ? amount : 0;
}

export function sumOf<T>(records: readonly T[], amountOf: (record: T) => number): number {
  let sum = 0;
  for (const record of records) sum += amountOf(record) || 0;
  return roundPaise(sum);
}
