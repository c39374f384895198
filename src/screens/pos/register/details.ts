/** What the trade writes down of a thing: how it reads, what is wrong with it, and how much it says is sold. */
import { INDUSTRY_BILLING_FIELDS, READ_BY_CUSTOMERS } from "../../../config/industryRegistry/billFields.ts";
import type { DetailMoney, IndustryBillingField } from "../../../config/industryRegistry/index.ts";
import { dmy, isDay, todayKey } from "../../../shared/days.ts";
import { parseAmount } from "../../../shared/money.ts";
import { inUnit, isStrip, readQuantity } from "../../../shared/units.ts";
import { readableCode } from "../../../utils/printing/receiptFacts.ts";

export type Details = Readonly<Record<string, string>>;

export const readableDetail = (value: string): string => (isDay(value) ? dmy(value) : readableCode(value));

/** As customers read it on their paper: "Batch BT-2291 · Exp 31 Mar 2027". */
export const detailText = (details: Details): string =>
  Object.entries(details)
    .flatMap(([key, value]) => {
      const reads = READ_BY_CUSTOMERS[key];
      if (!reads || !value || value === "false") return [];
      return reads.replace("*", () => readableDetail(value));
    })
    .join(" · ");

const moneyOf = new Map(
  Object.values(INDUSTRY_BILLING_FIELDS).flatMap((fields) =>
    fields.flatMap(({ key, money }) => (money ? [[key, money] as const] : [])),
  ),
);

/** The bill would book the whole price as paid, so each is told where its money counts. */
const whereItCounts: Readonly<Record<DetailMoney, string>> = {
  ADVANCE: "Yeh sirf likha jata hai. Mila hua paisa EMI ke Down payment mein bharein.",
  DISCOUNT: "Yeh sirf likha jata hai. Chhoot bill ke Discount mein bharein.",
  EXCHANGE: "Yeh sirf likha jata hai, total se nahi ghatta.",
  CHARGE: "Yeh sirf likha jata hai. Alag se lena ho to New item se bill mein jodein.",
  EMI: "Yeh sirf likha jata hai. Kisht par dena ho to payment mein EMI chunein.",
};

type Counted = readonly DetailMoney[];

/**
 * What somebody should look at again before the thing is sold. It is pointed out and stops no bill; nothing is said of money
 * that the bill counts by now.
 */
export function concernOf(key: string, value = "", counted: Counted = []): string | undefined {
  const isDated = key === "expiryDate" || key === "shelfLifeExpiry";
  if (isDated && isDay(value) && value < todayKey()) return `Expiry ${dmy(value)} nikal chuki hai.`;
  const money = moneyOf.get(key);
  if (money && !counted.includes(money) && (value === "true" || parseAmount(value) > 0)) return whereItCounts[money];
  const digits = value.replace(/\D/g, "").length;
  const isImei = key === "imei1" || key === "imei2";
  return isImei && value && digits !== 15 ? `IMEI mein 15 ank hote hain, yahan ${digits} hain.` : undefined;
}

/** The same of all details of a thing: there each money is called by its name. */
export const concernsOf = (details: Details, counted?: Counted, fields: readonly IndustryBillingField[] = []): string =>
  Object.entries(details)
    .flatMap(([key, value]) => {
      const concern = concernOf(key, value, counted);
      if (!concern) return [];
      const field = moneyOf.has(key) && fields.find((one) => one.key === key);
      return field ? `${field.label.replace("?", "")}: ${concern}` : concern;
    })
    .join(" ");

/** No second phone has this IMEI, and no second ring this hallmark. */
export const isOfOnePiece = ({ imei1, imei2, huidNumber }: Details): boolean => !!(imei1 || imei2 || huidNumber);

const grams = ["looseWeightGram", "netWeightGrams", "netWeight"];

/**
 * How much is sold, where a weight or a number of tablets says it; it is then the line's quantity and no more a detail.
 * Loose tablets that tell no part of a strip would cost a whole one, so they are asked for again.
 */
export function measured(details: Details, unit: string): { quantity: number; rest: Details } | { refusal: string } {
  const { looseTablets, ...others } = details;
  if (looseTablets) {
    const isPart = isStrip(unit) ? looseTablets.includes("/") : /^(?:tab|goli|cap|pc|piece)/i.test(unit);
    const quantity = isPart ? readQuantity(looseTablets, unit) : undefined;
    if (quantity) return { quantity, rest: others };
    return {
      refusal: isStrip(unit)
        ? "Loose Tablets: 10 ki strip mein se 4 goli ho to 4/10 likhein."
        : `Yeh ${unit} mein bikta hai, isliye Loose Tablets khaali chhodein.`,
    };
  }
  const key = grams.find((one) => details[one]);
  const weight = parseAmount(key && details[key]);
  const quantity = inUnit(weight, "Gram", unit) ?? inUnit(weight, "ML", unit);
  if (!key || !quantity) return { quantity: 1, rest: details };
  const { [key]: _, ...rest } = details;
  return { quantity, rest };
}
