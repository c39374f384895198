/** What a typed question is about, which days it names, and whether it asks for something to be done. */
import type { PeriodPreset } from "../reports/periods.ts";
import type { AiActionType, AiClassification, AiIntent } from "./types.ts";

export interface AskedBefore {
  lastIntent?: AiIntent | undefined;
  lastPeriod?: PeriodPreset | undefined;
}

/**
 * Words and phrases, each counted from the beginning of a word: "kitchen" has nothing to do with "itc". One with a full
 * stop is a whole word: "kal" asks for yesterday, "kalakand" is a sweet.
 */
function oneOf(words: string): RegExp {
  const patterns = words.split(", ").map((word) => {
    const isWhole = word.endsWith(".");
    const text = (isWhole ? word.slice(0, -1) : word).normalize("NFC").replaceAll(" ", "\\s+");
    return isWhole ? `${text}(?![\\p{L}\\p{M}])` : text;
  });
  return new RegExp(`(?:^|[^\\p{L}\\p{M}])(${patterns.join("|")})`, "u");
}

type Rows<Meaning> = readonly (readonly [Meaning, RegExp])[];
const rows = <Meaning>(table: readonly (readonly [Meaning, string])[]): Rows<Meaning> =>
  table.map(([meaning, words]) => [meaning, oneOf(words)]);
const firstIn = <Meaning>(table: Rows<Meaning>, text: string): Meaning | undefined =>
  table.find(([, words]) => words.test(text))?.[0];

/** "Kal" is yesterday and tomorrow; the verb tells. */
const tomorrow = "tomorrow, kal .*hog[ia]., कल .*होग[ीा].";
const namesTomorrow = oneOf(tomorrow);

const periods = rows<PeriodPreset>([
  ["TODAY", "today, tody., aaj., aj., aajka, aajki, आज., subah se, since morning"],
  ["YESTERDAY", "yesterday, yestrday, kal., kalka, kalki, कल., beete din"],
  ["THIS_WEEK", "this week, is haft, iss haft, is week, इस हफ्ते, इस हफ़्ते, इस सप्ताह"],
  ["LAST_WEEK", "last week, pichle haft, pichhle haft, pichla haft, pichle week, पिछले हफ्ते, पिछले हफ़्ते, पिछले सप्ताह"],
  ["THIS_MONTH", "this month, is mahi, iss mahi, is month, इस महीने"],
  ["LAST_MONTH", "last month, previous month, pichle mahi, pichhle mahi, pichla mahi, pichle month, पिछले महीने"],
  ["LAST_QUARTER", "last quarter, previous quarter, pichle quarter, pichli timahi, पिछली तिमाही"],
  ["THIS_QUARTER", "this quarter, quarter, timahi, तिमाही"],
  ["THIS_YEAR", "this year, is saal, iss saal, is sal., इस साल"],
  ["LAST_YEAR", "last year, previous year, pichle saal, pichhle saal, pichle sal., पिछले साल"],
]);

/** Named days that no period stands for; an answer about other days would be a wrong one. */
const otherDays = oneOf(
  [
    "parso, परसों, narso, financial year, since, between",
    "\\d+ ?(?:days?|din|weeks?|haft\\p{L}*|months?|mahi\\p{L}*|years?|saal|दिन|हफ्ते|महीने).",
    "\\d+ ?(?:st|nd|rd|th|tarikh|taarikh|tareekh|date|तारीख), \\d+ ?[/-] ?\\d+",
    "january, february, march, april, june, july, august, september, october, november, december, जनवरी, फरवरी, मार्च",
    "jan., feb., apr., aug., sept., oct., nov., dec., may mein, in may",
    "monday, tuesday, wednesday, thursday, friday, saturday, sunday",
    "somvar, mangalvar, budhvar, guruvar, shukravar, shanivar, itvar, ravivar",
    "diwali, deepawali, दिवाली, holi., eid., rakhi, navratri, dussehra, christmas, new year",
    "dopahar, shaam, raat., afternoon, evening, night, दोपहर, शाम., रात.",
  ].join(", "),
);
const ofSomeDays = new Set<AiIntent>([
  "SALES_QUERY",
  "PROFIT_QUERY",
  "EXPENSE_QUERY",
  "PURCHASE_QUERY",
  "CASH_FLOW_QUERY",
  "GST_QUERY",
]);

const actions = rows<AiActionType>([
  ["NAVIGATE_TO_REPORT", "open report, show report, navigate to, report kholo, report dikhao"],
  ["DRAFT_WHATSAPP_REMINDER", "draft reminder, remind customer, send reminder, reminder bhej, yaad dila"],
  ["CREATE_TASK", "create task, add task, remind me to"],
  ["VIEW_LOW_STOCK_ITEMS", "low stock alert, view low stock"],
]);

/** What lies on the shelf and finds no buyer. */
const unsold =
  "not selling, not sold, unsold, slow moving, slow-moving, dead stock, nahi bik\\p{L}*, nahin bik\\p{L}*, नहीं बिक, नही बिक";
const namesUnsold = oneOf(unsold);
export const asksForUnsold = (question: string): boolean => namesUnsold.test(question.toLowerCase().normalize("NFC"));

/** The first row that has a word of the question decides. What names one corner of the shop stands before the rest of it. */
const topics = rows<AiIntent>([
  // No answer has them, and another figure would be taken for theirs.
  ["GENERAL_BUSINESS_QUERY", "expir, एक्सपाय, refund, salary due, salary baki, salary baaki, tankhwah"],
  [
    "FORECAST_QUERY",
    `${tomorrow}, forecast, projection, projected, predict, future, next month, next week, agle mahi, agle haft, andaz`,
  ],
  ["GST_QUERY", "gst, tax., taxes, itc., input credit, जीएसटी, टैक्स"],
  [
    "BUSINESS_HEALTH_QUERY",
    "health, score, rating, स्वास्थ्य, how is (?:my|our|the) business, business kais, dukan kais, dukaan kais, dhandha kais, dhanda kais",
  ],
  ["INVENTORY_QUERY", unsold],
  ["ONLINE_STORE_QUERY", "online store, online sale, online order, online bikri, storefront, ecommerce, e-commerce"],
  [
    "SALES_QUERY",
    "sale., sales, revenue, विक्री, बिक्री, बिका, kamai, कमाई, aov, turnover, sold, selling, sell., bikri, bikree, bika., biki., bik., top (?:\\d+ )?(?:product|item|dish), becha, bechi., beche., bech.",
  ],
  ["PURCHASE_QUERY", "purchase, vendor bill, खरीद, kharid, khareed"],
  ["PROFIT_QUERY", "profit, margin, मुनाफा, मुनाफ़ा, munafa, munaafa, cogs, fayda, faida, फायदा, nuksan, nuksaan, loss."],
  ["EXPENSE_QUERY", "expense, kharch, खर्च, ख़र्च, spending, spent, spend., overhead, bijli, kiraya, rent., किराया"],
  // "Ramesh ne dena hai": he owes it. "Ramesh ko dena hai": the shop does.
  ["RECEIVABLE_QUERY", "(?:ne|kisne|ने|किसने)\\s+(?:kitna |kitne |कितना |कितने )?(?:dena|dene|देना|देने)"],
  [
    "PAYABLE_QUERY",
    "payable, due to vendor, creditor, we owe, i owe, dena hai, dene hai, dena h., dena baaki, dena baki, denadari, देना है, देना बाकी",
  ],
  ["SUPPLIER_QUERY", "supplier, vendor, व्यापारी, wholesaler, distributor, maal wal"],
  [
    "CASH_FLOW_QUERY",
    "cash, bank., banks, रोकड़, liquidity, inflow, outflow, galla, galle, गल्ला, गल्ले, rokad, nakad, nagad, नकद, upi., phonepe, phone pe., gpay, google pay, paytm, card se, card payment, online payment, drawer, paisa bacha, paise bache, kitna paisa hai, kitne paise hai",
  ],
  [
    "INVENTORY_QUERY",
    "stock, inventory, माल., maal., mal., saman, samaan, सामान, reorder, out of stock, item qty, sku, running low, khatam, khatm, खत्म, bacha., bachi., bache., बचा",
  ],
  [
    "RECEIVABLE_QUERY",
    "receivable, udhar, udhaar, उधार, owe., owes, owing, collect, due., dues, debtor, outstanding, overdue, baaki, baki., बाकी, बाक़ी, vasool, vasul, wasool, wasul, वसूल, khata., khate., खाता, lena hai, lene hai, लेना है, paisa nahi de, paise nahi de, emi., kisht, किस्त, installment, instalment",
  ],
  ["CUSTOMER_QUERY", "customer, client, ग्राहक, grahak, graahak"],
  ["ANOMALY_QUERY", "why did, drop, spike, anomal, unusual, gadbad, गड़बड़"],
  ["BRANCH_QUERY", "branch, outlet, location, शाखा"],
  ["ONLINE_STORE_QUERY", "online"],
  ["RESTAURANT_QUERY", "table, kot., kots, kitchen, restaurant, टेबल"],
  // What people at the counter ask between two customers: "Aaj kitna hua?"
  [
    "SALES_QUERY",
    "bills., invoices., how many bill, kitne bill, कितने बिल, average bill, average order, kitna hua, kitni hui, kitna huaa, kitna aaya, kitna aya, kitna kama, dhanda, dhandha, कितना हुआ, कितनी हुई, कितना आया",
  ],
]);

/** Words that a hurried thumb may miss by one letter. */
const oftenMistyped: readonly (readonly [string, AiIntent])[] = [
  ...(["sales", "revenue", "bikri", "kamai", "turnover"] as const).map((word) => [word, "SALES_QUERY"] as const),
  ...(["profit", "margin", "munafa"] as const).map((word) => [word, "PROFIT_QUERY"] as const),
  ...(["expense", "expenses", "kharcha"] as const).map((word) => [word, "EXPENSE_QUERY"] as const),
  ...(["stock", "inventory"] as const).map((word) => [word, "INVENTORY_QUERY"] as const),
  ...(["udhar", "udhaar", "udhari", "receivable"] as const).map((word) => [word, "RECEIVABLE_QUERY"] as const),
  ...(["purchase", "kharid"] as const).map((word) => [word, "PURCHASE_QUERY"] as const),
  ...(["supplier", "vendor"] as const).map((word) => [word, "SUPPLIER_QUERY"] as const),
  ["customer", "CUSTOMER_QUERY"],
  ["galla", "CASH_FLOW_QUERY"],
  ["forecast", "FORECAST_QUERY"],
];

const goesOn = oneOf("why, more, which, who, details, kyun, kyon, kaun, kis., क्यों, कौन");
const daysAndMore = [...periods.map(([, words]) => words), otherDays, oneOf("aur., and., और.")];

/** "Aur kal?" goes on with the last question, "Aaj mausam kaisa hai" is one of its own. */
function namesOnlyDays(asked: string): boolean {
  const rest = daysAndMore.reduce((text, words) => text.replace(words, " "), asked);
  const words = rest.match(/[\p{L}\p{M}]{3,}/gu) ?? [];
  return rest !== asked && words.every((word) => filler.test(word));
}

const samePeriod = oneOf(
  "^aur., ^and., ^और., this period, same period, which, who, more, why, details, kaun, kis., कौन",
);

export function classifyAiIntent(text: string, memory: AskedBefore = {}): AiClassification {
  const asked = text.toLowerCase().normalize("NFC");
  const named = namesTomorrow.test(asked) ? undefined : firstIn(periods, asked);
  const detectedAction = firstIn(actions, asked);
  if (detectedAction) {
    return { intent: "SAFE_ACTION_REQUEST", periodPreset: named ?? "THIS_MONTH", detectedAction };
  }
  const topic = topicOf(asked);
  const isFollowUp = goesOn.test(asked) || namesOnlyDays(asked);
  const intent = topic ?? (isFollowUp ? memory.lastIntent : undefined) ?? "GENERAL_BUSINESS_QUERY";
  const unreadPeriod = !named && ofSomeDays.has(intent) ? otherDays.exec(asked)?.[1]?.trim() : undefined;
  const periodPreset = named ?? (samePeriod.test(asked) ? memory.lastPeriod : undefined) ?? "THIS_MONTH";
  return { intent, periodPreset, ...(unreadPeriod && { unreadPeriod }) };
}

/** The corner of the shop that a text names, whatever it asks for there. */
export const topicOf = (text: string): AiIntent | undefined => {
  const asked = text.toLowerCase().normalize("NFC");
  return firstIn(topics, asked) ?? mistyped(asked);
};

function mistyped(asked: string): AiIntent | undefined {
  const words = asked.match(/[a-z]{4,}/g) ?? [];
  return oftenMistyped.find(([meant]) => words.some((word) => isOneSlipAway(word, meant)))?.[1];
}

/** One letter too many, too few or wrong, or two that changed places; the first one is right. */
function isOneSlipAway(word: string, meant: string): boolean {
  if (word[0] !== meant[0] || Math.abs(word.length - meant.length) > 1) return false;
  let at = 0;
  while (at < word.length && word[at] === meant[at]) at++;
  const rest = (text: string, from: number) => text.slice(from);
  return (
    rest(word, at + 1) === rest(meant, at + 1) ||
    rest(word, at) === rest(meant, at + 1) ||
    rest(word, at + 1) === rest(meant, at) ||
    (word[at] === meant[at + 1] && word[at + 1] === meant[at] && rest(word, at + 2) === rest(meant, at + 2))
  );
}

/** Whether a word belongs to a question as such, and can't be somebody's name in it. */
export const isQuestionWord = (word: string): boolean =>
  firstIn(topics, word) !== undefined || firstIn(periods, word) !== undefined || filler.test(word);
const filler = oneOf(
  "the., and., what, which, who, whom, how, our., your., have., has., does., most, much., many, show, tell, give, reminder, remind, draft, send, customer, hai., hain., kitna, kitne, kitni, kiska, kiski, kisko, kaun, sabse, zyada, jyada, mera, meri, mere, apna, apni, karo., batao, dikhao, bhejo, from., with., for., are., was., were., will., need, total, store., shop, dukan, about., same., kya., kuch., bhi., phir., mein., wala., wale., wali., kaisa., kaisi., kaise., raha., rahi., hua., hui., tha., thi., क्या., कितन, बताओ, दिखाओ, में.",
);
