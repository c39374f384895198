/** The slips as plain text, for a preview and a test: 32 signs a line on 58 mm paper, 48 on 80 mm, 42 for the kitchen. */
import { nowIso, nowMs } from "../../shared/clock.ts";
import type { HardwareDevice, HardwarePrintPayload, PrinterProfile, PrintTemplate } from "./types.ts";

/**
 * Pushes the two texts to the edges of the line. With 32 signs, "Subtotal:" (9) and "120.00" (6)
 * get 17 blanks between them. At least one blank is kept, which also spares repeat a negative
 * count, at which it throws. Nothing is cut: texts that are too long together make a line wider
 * than the paper, so callers shorten them first where it matters.
 */
export function padBetween(left: string, right: string, width: number): string {
  return left + " ".repeat(Math.max(1, width - left.length - right.length)) + right;
}

/**
 * Pads on the left only, rounded down: "CASH RECEIPT" has 12 signs, so 32 leave 20 and it gets 10
 * blanks. A text wider than the line comes back whole and without padding.
 */
export const centerPad = (text: string, width: number): string =>
  " ".repeat(Math.max(0, Math.floor((width - text.length) / 2))) + text;

export const repeatRule = (sign = "-", count = 32): string => sign.repeat(count);

/**
 * No grouping of thousands: 1234.5 becomes "1234.50".
 */
const money = (amount: number): string => amount.toFixed(2);
/**
 * The day on which the slip is laid out, by the clock and the machine's time zone; the payload
 * carries no date.
 */
const today = (): string => new Date(nowMs()).toLocaleDateString("en-IN");
const timeOfDay = (): string => new Date(nowMs()).toLocaleTimeString("en-IN");

/** What is not there leaves no line. */
type Line = string | false | undefined | null | 0;
/**
 * Lets the slips write optional lines as "condition && text": a false, undefined, null or 0 that
 * is left over falls out here. An empty string is a string and stays, which is how the "" entries
 * at the end of a slip become blank lines below the last text.
 */
const asText = (lines: readonly Line[]): string => lines.filter((line) => typeof line === "string").join("\n");

/**
 * An item takes two lines, its name above and its figures below, since 32 signs are too few for
 * one row. The header and customer switches hide a line only when they are exactly false, so a
 * slip without a template shows all the shop gave. Discount and tax appear above zero; the balance
 * needs both a paid amount and something still owed.
 */
export function formatReceipt58mm(payload: HardwarePrintPayload, template?: PrintTemplate): string {
  const width = 32;
  const { businessSnapshot: shop, customerSnapshot: customer, items, summary } = payload;
  const { header, body, footer } = template ?? {};
  const between = (left: string, right: string) => padBetween(left, right, width);
  const center = (text: string) => centerPad(text, width);
  const thin = repeatRule("-", width);
  const thick = repeatRule("=", width);
  return asText([
    center(shop.businessName.toUpperCase()),
    shop.address && header?.showAddress !== false && center(shop.address.slice(0, width)),
    shop.phone && header?.showPhone !== false && center(`Ph: ${shop.phone}`),
    shop.gstin && header?.showGstin !== false && center(`GSTIN: ${shop.gstin}`),
    thick,
    center(header?.invoiceTitle || "CASH RECEIPT"),
    thin,
    payload.documentNumber && between("Doc #:", payload.documentNumber),
    between("Date:", today()),
    customer?.name && body?.showCustomerDetails !== false && between("Cust:", customer.name.slice(0, 20)),
    thin,
    between("ITEM", "QTY x RATE   AMT"),
    thin,
    ...items.flatMap(({ name, quantity, rate, amount }, at) => [
      `${at + 1}. ${name}`,
      between(`   ${quantity} x ${money(rate)}`, money(amount)),
    ]),
    thin,
    between("Subtotal:", money(summary.subtotal)),
    summary.discountTotal > 0 && between("Discount:", `-${money(summary.discountTotal)}`),
    summary.taxTotal > 0 && between("Tax Amount:", money(summary.taxTotal)),
    thick,
    between("TOTAL PAYABLE:", `INR ${money(summary.grandTotal)}`),
    thick,
    summary.paidAmount !== undefined && between("Paid:", money(summary.paidAmount)),
    summary.paidAmount !== undefined &&
      (summary.balanceDue ?? 0) > 0 &&
      between("Balance Due:", money(summary.balanceDue ?? 0)),
    thin,
    center(footer?.thankYouMessage || "Thank you! Visit again."),
    center("Powered by Tolvenu OS"),
    "",
    "",
  ]);
}

/**
 * The optional chaining keeps this from throwing where nothing, such as Vite, has set
 * import.meta.env.
 */
const supportEmail = import.meta.env?.VITE_SUPPORT_EMAIL || "support@example.in";

/** Number, name, quantity, rate, tax and amount: 48 signs with a blank between each two. */
const invoiceRow = (number: string, name: string, ...figures: [string, string, string, string]) =>
  [
    number.padStart(2),
    name.slice(0, 16).padEnd(16),
    ...figures.map((text, at) => text.padStart([4, 8, 4, 9][at]!)),
  ].join(" ");

export function formatInvoice80mm(payload: HardwarePrintPayload, template?: PrintTemplate): string {
  // Must agree with the columns of invoiceRow: 2 + 16 + 4 + 8 + 4 + 9 makes 43, and five blanks
  // between them make 48. Only the name is cut there; a rate such as 123456.00 has 9 signs for 8
  // places and pushes its row to 49.
  const width = 48;
  const { businessSnapshot: shop, customerSnapshot: customer, items, summary } = payload;
  const { header, footer } = template ?? {};
  const between = (left: string, right: string) => padBetween(left, right, width);
  const center = (text: string) => centerPad(text, width);
  // Takes undefined because the test on balanceDue compares a defaulted copy, which does not
  // narrow the field's type.
  const rupees = (label: string, amount: number | undefined) => between(label, `Rs. ${money(amount ?? 0)}`);
  const thin = repeatRule("-", width);
  const thick = repeatRule("=", width);
  // Being given is what counts, not being above zero. With 9 and 9 given beside a tax total of 18,
  // the invoice shows two lines of 9 and leaves out the 18, so the same tax is not shown twice.
  const isSplit = summary.cgstTotal !== undefined || summary.sgstTotal !== undefined;
  return asText([
    center(shop.businessName.toUpperCase()),
    shop.legalName && shop.legalName !== shop.businessName && center(`(${shop.legalName})`),
    shop.address && center(shop.address),
    shop.phone && center(`Phone: ${shop.phone} | Email: ${shop.email || supportEmail}`),
    shop.gstin && center(`GSTIN / UIN: ${shop.gstin}`),
    thick,
    center(header?.invoiceTitle || "TAX INVOICE / RETAIL RECEIPT"),
    thick,
    between(`Invoice No: ${payload.documentNumber || payload.documentId}`, `Date: ${today()}`),
    customer?.name && between(`Customer: ${customer.name}`, `Mobile: ${customer.mobile || "N/A"}`),
    customer?.name && customer.gstin && `Customer GSTIN: ${customer.gstin}`.padEnd(width),
    thin,
    invoiceRow("#", "ITEM DESCRIPTION", "QTY", "RATE", "TAX%", "AMOUNT"),
    thin,
    ...items.map(({ name, quantity, rate, taxRate = 0, amount }, at) =>
      invoiceRow(String(at + 1), name, String(quantity), money(rate), `${taxRate}%`, money(amount)),
    ),
    thin,
    rupees("Subtotal (Gross Amount):", summary.subtotal),
    summary.discountTotal > 0 && between("Total Discount Savings:", `-Rs. ${money(summary.discountTotal)}`),
    isSplit && summary.cgstTotal && rupees("CGST Total:", summary.cgstTotal),
    isSplit && summary.sgstTotal && rupees("SGST Total:", summary.sgstTotal),
    !isSplit && summary.taxTotal > 0 && rupees("Total GST / Tax:", summary.taxTotal),
    summary.roundOff && rupees("Round Off Adjustment:", summary.roundOff),
    thick,
    between("NET AMOUNT PAYABLE:", `INR ${money(summary.grandTotal)}`),
    thick,
    summary.paidAmount !== undefined &&
      rupees(`Payment Mode [${summary.paymentMode || "CASH / UPI"}]:`, summary.paidAmount),
    summary.paidAmount !== undefined &&
      (summary.balanceDue ?? 0) > 0 &&
      rupees("BALANCE AMOUNT DUE:", summary.balanceDue),
    thin,
    ...(footer?.termsText ? ["TERMS & CONDITIONS:", footer.termsText, thin] : []),
    footer?.showUpiQrCode && footer.upiId && center(`[UPI QR CODE: scan to pay to ${footer.upiId}]`),
    center(footer?.thankYouMessage || "Thank you for your business! Please visit again."),
    center("Software by Tolvenu OS"),
    "",
    "",
    "",
  ]);
}

export function formatKotTicket(payload: HardwarePrintPayload): string {
  const width = 42;
  // The empty default lets an order without restaurant details print with the stand-by words below
  // instead of throwing.
  const { documentNumber, documentId, restaurantDetails: order = {} } = payload;
  const between = (left: string, right: string) => padBetween(left, right, width);
  const thin = repeatRule("-", width);
  const thick = repeatRule("=", width - 1);
  // A kotItems list that is given wins even when it is empty; the billed items step in only when
  // there is none.
  const items = order.kotItems ?? payload.items.map(({ name, quantity }) => ({ name, quantity, notes: "" }));
  // Item 1, ordered twice, begins " 1. [2x]  ". The padding makes names start after ten signs up
  // to item 99 and quantity 99. No price is printed.
  return asText([
    thick,
    centerPad("*** KITCHEN ORDER TICKET (KOT) ***", width),
    thick,
    between(
      `TABLE: ${(order.tableNumber || "TAKEAWAY").toUpperCase()}`,
      `KOT #: ${order.kotNumber || documentNumber || documentId}`,
    ),
    between(`SERVER: ${order.serverName || "Staff"}`, `TIME: ${timeOfDay()}`),
    thin,
    between(" #  QTY  ITEM DESCRIPTION", "NOTES"),
    thin,
    ...items.flatMap(({ name, quantity, notes }, at) => [
      `${String(at + 1).padStart(2)}. ${`[${quantity}x]`.padEnd(5)} ${name}`,
      notes && `    >>> Note: ${notes}`,
    ]),
    thin,
    centerPad(`ORDER TYPE: ${order.orderType || "DINE_IN"}`, width),
    thick,
    "",
    "",
  ]);
}

export function formatDiagnosticsTestPrint(device: HardwareDevice, profile?: PrinterProfile): string {
  // Anything but a 58 mm profile, A4 and no profile included, is laid out on 48 signs.
  const width = profile?.paperWidth === "58MM" ? 32 : 48;
  const between = (left: string, right: string) => padBetween(left, right, width);
  const thin = repeatRule("-", width);
  const stars = repeatRule("*", width);
  return asText([
    stars,
    centerPad("TOLVENU OS - HARDWARE DIAGNOSTICS", width),
    centerPad("TEST PRINT SUCCESSFUL", width),
    stars,
    between("Device Name:", device.deviceName.slice(0, 20)),
    between("Device ID:", device.id.slice(0, 16)),
    between("Device Type:", device.deviceType),
    between("Connection:", device.connectionType),
    between("Paper Width:", profile?.paperWidth ?? device.configuration.paperWidth ?? "80MM"),
    between("DPI / Resolution:", `${device.configuration.dpi ?? 203} DPI`),
    between("Timestamp:", nowIso()),
    thin,
    "ALIGNMENT & FONT TEST:",
    "0123456789 ABCDEFGHIJKLMNOPQRSTUVWXYZ",
    "abcdefghijklmnopqrstuvwxyz !@#$%^&*()",
    thin,
    centerPad("*** END OF DIAGNOSTIC TEST ***", width),
    "",
    "",
  ]);
}
