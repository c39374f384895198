/** Reads dishes out of the lines of a printed menu: "Paneer Tikka 180 / 240" under "Starters:". */
import { suggestFoodIcon } from "../../../shared/foodIcons.ts";
import { roundRupee } from "../../../shared/money.ts";

export interface MenuScanItem {
  name: string;
  category: string;
  isVeg: boolean;
  supportsHalf: boolean;
  halfPrice?: number;
  fullPrice: number;
  foodIcon: string;
}

export const defaultCategory = "Main Course";

const heading =
  /^(starters?|appetizers?|main\s*course|chicken|mutton|biryani|rice|roti|naan|breads?|beverages?|drinks?|sweets?|desserts?|chinese|combos?|thali)/i;
/** "Snacks:" */
const ownHeading = /^\D+:$/;
const nonVeg = /chicken|mutton|fish|egg|prawn|keema|lamb|seekh|murgh|anda|non-?veg/i;
/** Of "Cold Drink 300ml 40" only the 40: a size belongs to the name. */
const unit = '(?:(?:ml|l|ltrs?|lit(?:re|er)s?|g|gms?|grams?|kgs?|pcs?|pieces?|inch(?:es)?)\\b|["”])';
/** Of "Momos (8) 80" only the 80, too. */
const count = "(?<=\\(\\s*)\\d{1,2}\\b[^()]*\\).*\\d";
const price = new RegExp(`(?<!\\d\\.?)(?!${count})\\d+(?:\\.\\d+)?(?![\\d.]*(?:/\\d+)?\\s*${unit})`, "gi");

/** "Butter Chicken Half 220 Full 400", "Butter Chicken (Half) 220 (Full) 400" */
const portions = ["half", "full"].map(
  (word) => new RegExp(`\\(?\\b${word}\\b(?:[^\\da-z]|rs)*(\\d+(?:\\.\\d+)?)`, "i"),
);

/** "1,250" is one price. */
const thousands = /(?<!\d)(\d),(\d{3})(?!\d)/g;

/** More is no dish, and would keep the other shops waiting while it is looked through. */
const longestLine = 300;

export function parseTextLinesFallback(text: string): MenuScanItem[] {
  let category = defaultCategory;
  return text.split(/\r?\n/).flatMap((written) => {
    const line = withoutOrdinal(written.slice(0, longestLine)).replace(thousands, "$1$2");
    if ((heading.test(line) && !/\d{2,}/.test(line)) || ownHeading.test(line)) {
      category = line.replace(/[:-]+$/, "").trim();
      return [];
    }
    const named = portions.map((portion) => line.match(portion));
    const isNamed = named.every(Boolean);
    const prices = isNamed ? named.map((portion) => portion![1]!) : (line.match(price) ?? []);
    const [first, second = 0] = prices.map((written) => roundRupee(Number(written)));
    const name = nameIn(isNamed ? portions.reduce((rest, portion) => rest.replace(portion, " "), line) : line);
    if (first === undefined || name.length < 2) return [];
    const supportsHalf = second > 0 && second > first;
    return [
      {
        name,
        category,
        isVeg: !nonVeg.test(name),
        supportsHalf,
        ...(supportsHalf && { halfPrice: first }),
        fullPrice: supportsHalf ? second : first,
        foodIcon: suggestFoodIcon(name, category),
      },
    ];
  });
}

/** "12. Idli ..... 40" numbers its lines and leads the eye to the price; neither belongs to the dish. */
const withoutOrdinal = (written: string): string =>
  written
    .trim()
    .replace(/^\d{1,3}[.)]\s+/, "")
    .replace(/\.{2,}|…/g, " ")
    .trim();

/** Not the end of "Burgers". */
const currency = /₹|(?<![a-z])(?:rs\.?|inr)(?![a-z])/gi;

/** What is left of a line without prices, currency and the strokes between them. */
const nameIn = (line: string): string =>
  line
    .replace(currency, "")
    .replace(price, "")
    .replace(/\(\s*\)/g, "")
    // "1/2 kg" is a size, too.
    .replace(/(?<!\d)[|\-/:]+|[|\-/:]+(?!\d)/g, " ")
    .replace(/\s+/g, " ")
    .trim();
