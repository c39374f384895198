/** What goods are sold by: pieces that are counted, or a measure of which any part can be sold. */

type Kind = "weight" | "volume" | "length" | "area" | "count";

/** How each unit is written on bills and shelves, and how many of the smallest one it holds. */
const writings: readonly [pattern: RegExp, kind: Kind, size: number][] = [
  [/^(?:g|gms?|grams?)$/, "weight", 1],
  [/^(?:kgs?|kilos?|kilograms?)$/, "weight", 1000],
  [/^quintals?$/, "weight", 100_000],
  [/^(?:ml|millilit(?:re|er)s?)$/, "volume", 1],
  [/^(?:l|lt|ltrs?|lit(?:re|er)s?)$/, "volume", 1000],
  [/^cm$/, "length", 1],
  [/^(?:m|mtrs?|met(?:re|er)s?)$/, "length", 100],
  [/^(?:ft|foot|feet)$/, "length", 30.48],
  [/^(?:yards?|gaj)$/, "length", 91.44],
  [/^sq[. ]?(?:ft|feet)$/, "area", 1],
  [/^sq[. ]?yards?$/, "area", 9],
  [/^(?:pcs?|pieces?|nos?|units?|pkts?|packets?|packs?)$/, "count", 1],
];

/** Offered where goods are named at the counter. */
export const usualUnits: readonly string[] = [
  "Pc",
  "Kg",
  "Gram",
  "Litre",
  "ml",
  "Packet",
  "Dozen",
  "Box",
  "Bottle",
  "Strip",
  "Metre",
  "Pair",
  "Set",
];

function measureOf(unit: unknown): { kind: Kind; size: number } | undefined {
  const word = String(unit ?? "")
    .trim()
    .toLowerCase();
  const found = writings.find(([pattern]) => pattern.test(word));
  return found && { kind: found[1], size: found[2] };
}

/** Sold by weight, length or volume: 250 g of sugar, but never a quarter of a shirt. */
export function isMeasured(unit: unknown): boolean {
  const measure = measureOf(unit);
  return measure !== undefined && measure.kind !== "count";
}

/** A quantity in another unit; nothing when the two measure different things, or hold nobody knows how many. */
export function inUnit(quantity: number, from: unknown, to: unknown): number | undefined {
  const [given, wanted] = [measureOf(from), measureOf(to)];
  if (String(from).trim().toLowerCase() === String(to).trim().toLowerCase()) return quantity;
  return given && wanted?.kind === given.kind ? roundQuantity((quantity * given.size) / wanted.size) : undefined;
}

/** Weighed goods: 0.1 + 0.2 kg are 0.3 kg. */
export const roundQuantity = (value: number): number => Math.round(value * 1e6) / 1e6;
