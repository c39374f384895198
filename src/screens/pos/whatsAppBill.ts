/** A bill as it goes to the customer's phone: the fields for the shop's own WhatsApp, and a text for a chat. */
import { counterReceipt, getReceiptShopHeader, type PrintableBill, shopDetails } from "../../engines/printing/index.ts";
import { isWalkInName } from "../../shared/khata.ts";
import { groupIndian, roundPaise } from "../../shared/money.ts";
import { hasTenDigits, last10, phoneDigits } from "../../shared/phones.ts";
import { messageLines } from "../../ui/bills/messageLines.ts";
import type { WhatsAppMessage } from "../../ui/bills/useWhatsApp.ts";
import { callServer } from "../../utils/callServer.ts";
import { readableCode } from "../../utils/printing/receiptFacts.ts";

const route = "/api/tenants/whatsapp/send-bill";

/** To who gave a mobile, if the shop has that switched on; without the shop's own WhatsApp nothing opens. */
export async function sendByItself(
  bill: PrintableBill & { id: string },
  message: () => WhatsAppMessage,
): Promise<void> {
  if (!hasTenDigits(bill.customerPhone)) return;
  const { route, body } = message();
  await callServer(route, { body: { ...body, isAutomatic: true, messageKey: `bill ${bill.id}` } });
}

const linesOf = (businessId: string, bill: PrintableBill) =>
  messageLines(counterReceipt(businessId, bill, { shop: getReceiptShopHeader(businessId) }));

/** Many take no paper: this message is all they have to show the IMEI by. */
const toldName = ({ name, detail }: PrintableBill["items"][number]): string => (detail ? `${name} (${detail})` : name);

/** The fields that every counter sends; the server words them with the shop's own template. */
const bodyOf = (bill: PrintableBill, slip: ReturnType<typeof linesOf>, unitOf: (id: string) => string) => ({
  customerName: bill.customerName,
  ...slip,
  billNumber: bill.billNumber,
  grossTotal: bill.grandTotal,
  paymentMode: bill.paymentMode,
  cashPaid: bill.cashPaid,
  upiPaid: bill.upiPaid,
  advancePaid: roundPaise(bill.cashPaid + bill.upiPaid),
  udhaarAmount: bill.udhaarAmount,
  items: bill.items.map((item) => {
    const { id, quantity: qty, price: unitPrice, unit = unitOf(id) } = item;
    return { name: toldName(item), unit: /^pc$/i.test(unit) ? "" : unit, qty, unitPrice };
  }),
});

/** From the quick billing dialog: a plain receipt to the paisa. */
export function quickBillMessage(businessId: string, bill: PrintableBill): WhatsAppMessage {
  const paise = (amount: number) => `₹${roundPaise(amount).toFixed(2)}`;
  const rule = "-".repeat(27);
  const slip = linesOf(businessId, bill);
  const lines = [
    "*QUENVO BILL RECEIPT*",
    `Bill No: ${bill.billNumber}`,
    `Customer: ${bill.customerName}`,
    rule,
    ...bill.items.map(({ name, quantity, price }) => `• ${name} (${quantity}x) = ${paise(price * quantity)}`),
    rule,
    `Subtotal: ${paise(bill.subTotal)}`,
    ...(bill.isGstBill ? [`GST Tax: ${paise(bill.gstTotal)}`] : []),
    `*Total Amount: ${paise(bill.grandTotal)}*`,
    `Paid Mode: ${bill.paymentMode}`,
    ...(bill.udhaarAmount > 0 ? [`*Pending Udhaar: ${paise(bill.udhaarAmount)}*`] : []),
    ...(slip.khataText ? [slip.khataText] : []),
    "",
    "Dhanyawad! Phir Padhaarein.",
    "_Powered by Quenvo & Vornaxa Solutions_",
  ];
  return {
    route,
    body: {
      customerPhone: phoneDigits(bill.customerPhone),
      ...shopDetails(businessId),
      ...bodyOf(bill, slip, () => ""),
    },
    phone: bill.customerPhone,
    fallbackText: lines.join("\n"),
  };
}

export interface ShopBillOptions {
  /** Stands in for a shop without a name. */
  shopName: string;
  tableLabel?: string | undefined;
  /** Written for somebody who gave no name. */
  unnamed: string;
  unitOf(itemId: string): string;
  /** "Doodh × 4" or "Doodh (4 Packet)". */
  itemText(name: string, quantity: number, unit: string): string;
  /** Names the table or parcel in the chat as well. */
  showsOrder?: boolean;
}

/** From the fast POS and the GST register: headed by the shop, in whole words and rupees. */
export function shopBillMessage(businessId: string, bill: PrintableBill, options: ShopBillOptions): WhatsAppMessage {
  const shop = shopDetails(businessId);
  const shopName = shop.shopName || options.shopName;
  const digits = phoneDigits(bill.customerPhone);
  const rule = "─".repeat(21);
  const rupees = (amount: number) => `₹${groupIndian(amount)}`;
  const slip = linesOf(businessId, bill);
  const customer = isWalkInName(bill.customerName) ? options.unnamed : bill.customerName;
  const lines = [
    `*${shopName.toUpperCase()}*`,
    shop.shopAddress && `📍 ${shop.shopAddress}`,
    shop.tagline && `_${shop.tagline}_`,
    rule,
    `🧾 *Bill #${bill.billNumber}*`,
    `🕒 ${slip.dateText}`,
    options.showsOrder && options.tableLabel && `🍽️ Order: ${options.tableLabel}`,
    `👤 Customer: ${customer}${digits && ` (${digits})`}`,
    rule,
    ...bill.items.map((item) => {
      const { id, quantity, price } = item;
      return `• ${options.itemText(toldName(item), quantity, options.unitOf(id))} = *${rupees(price * quantity)}*`;
    }),
    ...slip.sums,
    rule,
    `*GRAND TOTAL: ${rupees(bill.grandTotal)}*`,
    `✅ *Advance / Paid: ${rupees(bill.cashPaid + bill.upiPaid)}* (${readableCode(bill.paymentMode)})`,
    bill.udhaarAmount > 0 && `⚠️ *BALANCE UDHAARI / DUE: ${rupees(bill.udhaarAmount)}*`,
    slip.khataText,
    rule,
    "🙏 *Thank you for visiting!*",
    shop.shopPhone && `📞 *For Support & Enquiry:* ${shop.shopPhone}`,
  ];
  return {
    route,
    body: {
      customerPhone: last10(bill.customerPhone),
      ...shop,
      ...bodyOf(bill, slip, options.unitOf),
      shopName,
      tableLabel: options.tableLabel,
    },
    phone: bill.customerPhone,
    fallbackText: lines.filter(Boolean).join("\n"),
  };
}
