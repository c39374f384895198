/** What goods are sold by: pieces that are counted, or a measure of which any part can be sold. */

const measures =
  /^(?:kgs?|kilos?|kilograms?|g|gms?|grams?|quintals?|tonn?es?|tons?|l|lt|ltrs?|lit(?:re|er)s?|ml|millilit(?:re|er)s?|m|mtrs?|met(?:re|er)s?|cm|feet|foot|ft|inch(?:es)?|yards?|gaj|roll|(?:sq|cu)[. ]?(?:ft|feet|yards?|m|mtrs?|met(?:re|er)s?))$/i;

/** Sold by weight, length or volume: 250 g of sugar, but never a quarter of a shirt. */
export const isMeasured = (unit: unknown): boolean => measures.test(String(unit ?? "").trim());

/** Weighed goods: 0.1 + 0.2 kg are 0.3 kg. */
export const roundQuantity = (value: number): number => Math.round(value * 1e6) / 1e6;

/** Grams or millilitres in the unit that an item is priced in; nothing where it is sold by the piece. */
export function smallMeasure(amount: number, unit: unknown): number | undefined {
  const word = String(unit ?? "").trim();
  if (/^(?:g|gms?|grams?|ml|millilit(?:re|er)s?)$/i.test(word)) return amount;
  if (/^(?:kgs?|kilos?|kilograms?|l|lt|ltrs?|lit(?:re|er)s?)$/i.test(word)) return roundQuantity(amount / 1000);
  return undefined;
}
