/** The two messages that counters send most: a bill and a reminder of udhaar. */
import { nowMs } from "../../shared/clock.ts";
import { groupIndian, roundPaise, sumOf } from "../../shared/money.ts";
import type { WhatsAppShopConfig } from "../../shared/whatsapp.ts";
import { firstOf, formatReadablePhone, realPhone, realTagline } from "./shopProfile.ts";
import {
  applyTemplateVariables,
  DEFAULT_BILL_RECEIPT_BODY,
  lines,
  reviewLine,
  rule,
  withButtons,
} from "./templates.ts";

export interface BillMessage {
  shopName: string;
  shopAddress?: string;
  tagline?: string;
  shopPhone?: string;
  billNumber: string;
  dateText?: string;
  tableLabel?: string;
  customerName?: string;
  customerPhone?: string;
  items: readonly { name: string; portion?: string; unit?: string; qty?: number; unitPrice?: number }[];
  /** What lies between the lines and the total, as the slip words it: "Discount: *-₹50*". */
  sums?: readonly string[];
  /** The customer's whole khata, where it is another than this bill's due. */
  khataText?: string;
  grossTotal: number;
  cashPaid?: number;
  upiPaid?: number;
  cardPaid?: number;
  /**
   * Goes before the sum of cash, UPI and card when the paid amount is worked out; 0 counts as not
   * given.
   */
  advancePaid?: number;
  udhaarAmount?: number;
  paymentMode?: string;
  templateId?: string;
  buttonConfig: WhatsAppShopConfig;
}

/** To the paisa, or 30 paise of turmeric would cost nothing. */
const rupees = (amount: number): string => groupIndian(amount);
/**
 * Missing, unreadable and negative amounts all become 0, which lets callers use || to mean "not
 * given".
 */
const amountOf = (amount: number | undefined): number => Math.max(0, roundPaise(Number(amount) || 0));

/**
 * Picks a template, fills it with the variables of shop and bill, and passes the text on to
 * withButtons. The bill's own address goes ahead of the one in the settings, while for tagline and
 * phone the settings come first. Variables ending in _line carry a whole line with its label or
 * icon, and most are empty when their value is, so a template needs no conditions.
 */
export function formatBrandedBillWhatsAppMessage(bill: BillMessage): string {
  const { buttonConfig: config, tableLabel = "", customerPhone = "" } = bill;
  const template = billTemplate(config, bill.templateId);
  const due = amountOf(bill.udhaarAmount);
  const grossTotal = amountOf(bill.grossTotal);
  // Filled in as review_link whatever the settings say; autoIncludeGbpReviewInBill empties only
  // review_line.
  const reviewLink = findReviewLink(config);
  const text = applyTemplateVariables(template?.body || DEFAULT_BILL_RECEIPT_BODY, {
    ...shopVariables({
      shopName: bill.shopName,
      shopAddress: firstOf(bill.shopAddress, config.shopAddress),
      tagline: realTagline(firstOf(config.customTagline, bill.tagline)),
      ownerPhone: formatReadablePhone(realPhone(firstOf(config.callPhone, bill.shopPhone, config.ownerWhatsAppPhone))),
    }),
    customer_name: bill.customerName || "Valued Customer",
    customer_phone: customerPhone,
    customer_phone_suffix: customerPhone && ` (${customerPhone})`,
    bill_no: bill.billNumber,
    date_time: bill.dateText || currentTimeText(),
    order_type: tableLabel || "Counter",
    order_type_line: tableLabel && `🍽️ Order: ${tableLabel}`,
    items: lines(...(bill.items.length > 0 ? bill.items.map(itemLine) : ["• Counter Bill Item"]), ...(bill.sums ?? [])),
    grand_total: rupees(grossTotal),
    advance_paid: rupees(paidAmount(bill, grossTotal, due)),
    payment_mode: paymentModeText(bill),
    udhaari_due: rupees(due),
    udhaari_line: lines(
      due > 0 ? `⚠️ *BALANCE UDHAARI / DUE: ₹${rupees(due)}*` : "🟢 *Balance Due: ₹0 (Fully Settled)*",
      bill.khataText || false,
    ),
    review_link: reviewLink,
    review_line: config.autoIncludeGbpReviewInBill ? reviewLine(reviewLink) : "",
  });
  return withButtons(text, template, config.customButtons);
}

/** What every template may say about the shop. */
export const shopVariables = (shop: {
  shopName: string;
  /**
   * A missing address is an empty string, not undefined: && then hands on "" and no lone 📍 is
   * printed. Tagline and phone work the same way.
   */
  shopAddress: string;
  tagline: string;
  ownerPhone: string;
}): Record<string, string> => ({
  shop_name: shop.shopName.toUpperCase(),
  shop_address: shop.shopAddress,
  shop_address_line: shop.shopAddress && `📍 ${shop.shopAddress}`,
  tagline: shop.tagline,
  tagline_line: shop.tagline && `_${shop.tagline}_`,
  owner_phone: shop.ownerPhone,
  support_line: shop.ownerPhone && `📞 *For Support & Enquiry:* ${shop.ownerPhone}`,
});

/** "5/1/2026, 3:04:09 pm", India's time wherever the server stands. */
export const currentTimeText = (): string => new Date(nowMs()).toLocaleString("en-IN", { timeZone: "Asia/Kolkata" });

function billTemplate({ templates }: WhatsAppShopConfig, templateId?: string) {
  const forBills = templates.filter(({ category }) => category === "BILL_RECEIPT");
  // An id that is unknown, or belongs to a template of another category, falls back to the default
  // bill template and then to the first one. With no bill template the result is undefined, and
  // the caller uses DEFAULT_BILL_RECEIPT_BODY.
  return forBills.find(({ id }) => id === templateId) ?? forBills.find(({ isDefault }) => isDefault) ?? forBills[0];
}

function itemLine({ name, portion, unit, qty, unitPrice = 0 }: BillMessage["items"][number]): string {
  // A quantity that is missing or 0 counts as one. Two half Thali at 250 give "• Thali (Half) × 2
  // = *₹500*".
  const quantity = qty || 1;
  return `• ${name}${portion ? ` (${portion})` : ""} × ${quantity}${unit ? ` ${unit}` : ""} = *₹${rupees(unitPrice * quantity)}*`;
}

const splitOf = ({ cashPaid = 0, upiPaid = 0, cardPaid = 0 }: BillMessage): [string, number][] => {
  const split: [string, number][] = [
    ["Cash", cashPaid],
    ["UPI", upiPaid],
    ["Card", cardPaid],
  ];
  // Ways of paying without an amount drop out, so an empty list means that the bill names no
  // split.
  return split.filter(([, amount]) => amount > 0);
};

function paidAmount(bill: BillMessage, grossTotal: number, due: number): number {
  const split = sumOf(splitOf(bill), ([, amount]) => amount);
  // The first figure above zero wins: the advance, then the split, then what the due leaves of the
  // total. Cash 250 and UPI 50 give 300; without them a total of 500 with 200 due also gives 300.
  // A due above the total gives 0, not a negative amount.
  return amountOf(bill.advancePaid) || amountOf(split) || Math.max(0, grossTotal - due);
}

/**
 * Cash 250 and UPI 50 read "Cash ₹250 + UPI ₹50". Without a split, join returns an empty string
 * and || moves on to the named mode.
 */
const paymentModeText = (bill: BillMessage): string =>
  splitOf(bill)
    .map(([mode, amount]) => `${mode} ₹${rupees(amount)}`)
    .join(" + ") ||
  bill.paymentMode ||
  "PAID";

/**
 * Neither pattern has the g flag, so test() remembers no position and both can be reused for every
 * button.
 */
const reviewLabels = /google|review|g\.page/i;
const reviewAddresses = /g\.page|google\.[a-z.]+\/maps|maps\.google\.|maps\.app\.goo\.gl/i;

/**
 * The link from the settings goes first; otherwise the first button counts whose label or address
 * looks like a Google review, so a button labelled "Review us" is taken whatever its address.
 */
function findReviewLink({ gbpReviewLink, customButtons }: WhatsAppShopConfig): string {
  const button = customButtons.find(({ label, url }) => reviewLabels.test(label) || reviewAddresses.test(url));
  return firstOf(gbpReviewLink, button?.url);
}

export interface UdhaarReminder {
  shopName: string;
  shopAddress?: string;
  shopPhone?: string;
  customerName: string;
  pendingAmount: number;
  lastBillSummary?: string;
  buttonConfig: WhatsAppShopConfig;
}

/**
 * Unlike the bill, this text is fixed here and uses no template from the settings; the shop's
 * buttons follow as plain lines.
 */
export function formatUdhaarReminderWhatsAppMessage(reminder: UdhaarReminder): string {
  const { buttonConfig: config, lastBillSummary } = reminder;
  const phone = formatReadablePhone(firstOf(config.callPhone, reminder.shopPhone, config.ownerWhatsAppPhone));
  const address = firstOf(reminder.shopAddress, config.shopAddress);
  const links = config.customButtons.map(({ label, url }) => `🔗 *${label}:* ${url}`);
  // A part without a value passes false instead of text. The second rule is set only when a phone
  // or a link follows, so the message never ends on a bare separator.
  return lines(
    `*${reminder.shopName.toUpperCase()} — UDHAAR REMINDER*`,
    address !== "" && `📍 ${address}`,
    rule,
    `Namaste *${reminder.customerName}* ji,`,
    `📒 Aapka kul pending udhaar balance: *₹${rupees(reminder.pendingAmount || 0)}* hai.`,
    Boolean(lastBillSummary) && `🧾 Last Bill / Ref: ${lastBillSummary}`,
    "Kripya UPI ya Cash ke madhyam se payment clear karein. Dhanyawad!",
    (phone !== "" || links.length > 0) && rule,
    phone !== "" && `📞 *For Support & Enquiry:* ${phone}`,
    ...links,
  );
}
