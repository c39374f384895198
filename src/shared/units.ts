/** What goods are sold by: pieces that are counted, or a measure of which any part can be sold. */

import { withPoint } from "./money.ts";

type Kind = "weight" | "volume" | "length" | "area" | "count";

/** How each unit is written on bills and shelves, and how many of the smallest one it holds. */
const writings: readonly [pattern: RegExp, kind: Kind, size: number][] = [
  [/^(?:g|gms?|grams?)$/, "weight", 1],
  [/^(?:kgs?|kilos?|kilograms?)$/, "weight", 1000],
  [/^(?:quintals?|qn?tls?)$/, "weight", 100_000],
  [/^(?:ml|millilit(?:re|er)s?)$/, "volume", 1],
  [/^(?:l|lt|ltrs?|lit(?:re|er)s?)$/, "volume", 1000],
  [/^cm$/, "length", 1],
  [/^(?:m|mtrs?|met(?:re|er)s?)$/, "length", 100],
  [/^(?:ft|foot|feet)$/, "length", 30.48],
  [/^(?:yards?|gaj)$/, "length", 91.44],
  [/^sq[. ]?(?:ft|feet)$/, "area", 1],
  [/^sq[. ]?yards?$/, "area", 9],
  [/^(?:pcs?|pieces?|nos?|units?|pkts?|packets?|packs?)$/, "count", 1],
  [/^(?:dozens?|doz|dz)$/, "count", 12],
];

/** Offered where goods are named at the counter. */
const usualUnits: readonly string[] = [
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
  "Service",
];

/** With the trade's own words. A salon begins with services and a chemist with strips; others know most things as pieces. */
export function unitsOfTrade(own: readonly string[]): readonly string[] {
  const [first = ""] = isService(own[0]) || isStrip(own[0]) ? own : usualUnits;
  const further = own.filter((unit) => !usualUnits.some((usual) => inUnit(1, unit, usual) === 1));
  return [...new Set([first, ...further, ...usualUnits])];
}

/** Work and no goods: none of it lies on a shelf, and none was bought. */
export const isService = (unit: unknown): boolean => /^(?:service|session|package)s?$/i.test(String(unit ?? "").trim());

type Measure = { kind: Kind; size: number } | undefined;
/** Looked up once for each word: a shelf of ten thousand things is asked as a whole. */
const measures = new Map<string, Measure>();

function measureOf(unit: unknown): Measure {
  const word = String(unit ?? "")
    .trim()
    .toLowerCase();
  if (!measures.has(word)) {
    const found = writings.find(([pattern]) => pattern.test(word));
    measures.set(word, found && { kind: found[1], size: found[2] });
  }
  return measures.get(word);
}

/** Sold by weight, length or volume: 250 g of sugar, but never a quarter of a shirt. */
export function isMeasured(unit: unknown): boolean {
  const measure = measureOf(unit);
  return measure !== undefined && measure.kind !== "count";
}

/** A strip is cut between two tablets, and nobody knows how many it holds. */
export const isStrip = (unit: unknown): boolean => /^\s*(?:strips?|patt[ai])\s*$/i.test(String(unit ?? ""));

/** A quantity in another unit; nothing when the two measure different things, or hold nobody knows how many. */
export function inUnit(quantity: number, from: unknown, to: unknown): number | undefined {
  const exact = exactlyIn(quantity, from, to);
  return exact && roundQuantity(exact);
}

/** The same, not rounded: costs go by it, too, and a piece is no round part of a dozen. */
export function exactlyIn(quantity: number, from: unknown, to: unknown): number | undefined {
  if (from === to || String(from).trim().toLowerCase() === String(to).trim().toLowerCase()) return quantity;
  const given = measureOf(from);
  const wanted = measureOf(to);
  return given && wanted?.kind === given.kind ? (quantity * given.size) / wanted.size : undefined;
}

interface Priced {
  unit?: string | undefined;
  price: number;
  cost?: number | undefined;
}

/**
 * Goods were counted and priced by one unit, and are by another now: how much of it was one before? 12 where a dozen at ₹60 became
 * pieces at ₹5. Where the price was not converted with it, the unit was only wrong, and all figures stand: 50 pieces of sugar
 * at ₹45 were always kilos. As a single piece may sell at many times its cost, that tells, too, where somebody has typed it anew.
 */
export function sizeOfFormer(before: Priced, now: Priced): number {
  const size = exactlyIn(1, before.unit, now.unit) ?? 1;
  const { price, cost = 0 } = before;
  // A piece at ₹5 does not cost ₹32: that is still said of the dozen.
  const newCost = now.cost !== cost && now.cost && now.cost <= (now.price || now.cost) ? now.cost : 0;
  const distance = (holds: number) => {
    const one = now.price * holds;
    if (price || (cost && newCost)) return 2 * distanceOf(one, price) + distanceOf(newCost * holds, cost);
    // What had no price yet has a cost, and hardly anybody sells below that.
    return distanceOf(one, cost) * (one < cost ? 10 : 1);
  };
  return distance(size) < distance(1) ? size : 1;
}

/** What one costs now: who prices the piece may still say what the dozen costs. */
export function costOfOne(before: Priced, now: Priced & { cost: number }): number {
  const { cost = 0 } = before;
  const size = sizeOfFormer(before, now);
  return distanceOf(now.cost, cost) < distanceOf(now.cost * size, cost) ? now.cost / size : now.cost;
}

const distanceOf = (one: number, other: number): number => (one && other ? Math.abs(Math.log(one / other)) : 0);

const number = String.raw`\d+/\d+|\d*[.,\d]*\d[.,]?|half(?: an?)?|aadh[ai]|adh[ai]`;
const amountWithUnit = new RegExp(`(${number})\\s*([a-z]*)\\s*`, "y");

/**
 * A quantity as people write it, in the item's unit: "250g" of a kilo item is 0.25, "1,5" is 1.5, "6 pc" of a dozen is
 * half of it, and "4/10" of a strip four tablets of ten. Nothing when it can't be read, or the item isn't sold in such parts. An item of no known unit takes any number.
 */
export function readQuantity(typed: string, unit: unknown): number | undefined {
  const text = typed.trim().toLowerCase();
  let sum = 0;
  amountWithUnit.lastIndex = 0;
  while (amountWithUnit.lastIndex < text.length) {
    const [, amount = "", written] = amountWithUnit.exec(text) ?? [];
    // Nobody can tell whether "1,250" kilos are one and a quarter or a lorry full.
    const isUnclear = /^[1-9]\d*,\d{3}$/.test(amount) && isMeasured(written || unit);
    const value = isUnclear ? Number.NaN : numberOf(amount);
    const part = written ? inUnit(value, written, unit) : value;
    if (!amount || part === undefined || !Number.isFinite(part)) return undefined;
    sum += part;
  }
  const size = measureOf(unit)?.size ?? 1;
  const isWhole = Math.abs(sum * size - Math.round(sum * size)) < 1e-4;
  return text && (isWhole || isMeasured(unit) || isStrip(unit) || !unit) ? roundQuantity(sum) : undefined;
}

/** Says how to write a quantity that could not be read. */
export function askForQuantity(unit: string | undefined): string {
  if (!unit || isMeasured(unit)) return "Kitna? Jaise 1.5 ya 250 g.";
  if (isStrip(unit)) return "Kitna? Jaise 2, ya 10 mein se 4 goli: 4/10.";
  return `Kitna? ${unit} ka hissa nahi bikta, isliye poora likhein, jaise 2.`;
}

function numberOf(written: string): number {
  if (/^(?:half|aa?dh)/.test(written)) return 0.5;
  const [count, parts] = written.split("/");
  return parts ? Number(count) / Number(parts) : Number(withPoint(written));
}

/** How many things lie in the bag: a dozen is twelve, half a kilo one, as is a part of a strip or roll. Below zero for what came back. */
export function piecesOf(quantity: number, unit: unknown): number {
  const direction = quantity < 0 ? -1 : 1;
  if (isMeasured(unit)) return direction;
  const size = measureOf(unit)?.size;
  return size ? Math.round(quantity * size) : direction * Math.ceil(Math.abs(quantity));
}

/** Weighed goods: 0.1 + 0.2 kg are 0.3 kg. */
export const roundQuantity = (value: number): number => Math.round(value * 1e6) / 1e6;

/** "2", "2.25", "1.50", "0.125" */
export function formatQtyDisplay(quantity: number | undefined): string {
  const count = Number(quantity) || 0;
  const isFine = Math.abs(count * 100 - Math.round(count * 100)) > 1e-6;
  return count.toFixed(isFine ? 3 : 2).replace(/\.00$/, "");
}

type Quantity = { quantity: number; unit?: string | undefined };

const counted = ({ quantity, unit }: Quantity): Quantity =>
  isMeasured(unit) ? { quantity, unit } : { quantity: unit ? piecesOf(quantity, unit) : quantity };

/** "3", or "3 + 1.75 Kg": pieces and weights are no sum. */
export const quantitiesText = (lines: readonly Quantity[]): string => goodsText(lines.map(counted), formatQtyDisplay);

/** The same of goods that went and came back: what is gone, and what came back beyond it. */
export function goneAndBack(lines: readonly Quantity[]): { gone: string; back: string } {
  const sums = sumsByUnit(lines.map(counted));
  const backwards = sums.map(({ quantity, unit }) => ({ quantity: 0 - quantity, unit }));
  const text = (side: readonly Quantity[]) =>
    goodsText(
      side.filter(({ quantity }) => quantity > 0),
      formatQtyDisplay,
    );
  return { gone: text(sums), back: text(backwards) };
}

/** "2.5 Kg + 3 Crate": what one unit can tell is one sum. */
export const goodsText = (lines: readonly Quantity[], write: (sum: number) => string = String): string =>
  sumsByUnit(lines)
    .map(({ quantity, unit }) => `${write(quantity)} ${unit}`.trim())
    .join(" + ")
    .replaceAll("+ -", "− ") || "0";

function sumsByUnit(lines: readonly Quantity[]): Required<Quantity>[] {
  const sums = new Map<string, number>();
  for (const { quantity, unit = "" } of lines) {
    const count = Number(quantity) || 0;
    const known = [...sums.keys()].find((there) => inUnit(count, unit, there) !== undefined) ?? unit;
    sums.set(known, roundQuantity((sums.get(known) ?? 0) + (inUnit(count, unit, known) ?? count)));
  }
  return Array.from(sums, ([unit, quantity]) => ({ quantity, unit }));
}

/** "2× Sabun", "1.5 Kg Cheeni" */
export const soldText = ({ name, quantity, unit }: { name: string; quantity: number; unit?: string | undefined }) =>
  isMeasured(unit) ? `${quantity} ${unit} ${name}` : `${quantity}× ${name}`;
