/** A receipt or kitchen ticket as lines of plain text, 32 columns on 58 mm paper and 48 on 80 mm. */
import { roundPaise } from "../../shared/money.ts";
import { formatReceiptDateAndTime, type PrintedClock, type PrintedMoment } from "./moment.ts";
import { vanishes } from "./printable.ts";
import {
  footerNote,
  formatInrNumber,
  formatQtyDisplay,
  isCleanKot,
  isGstBill,
  itemsCount,
  khataLine,
  namedCustomer,
  paymentTexts,
  quantityText,
  readableCode,
  receiptTitle,
  sumLines,
  tableText,
} from "./receiptFacts.ts";
import {
  asciiText,
  besideOrBelow,
  centerText,
  formatColumns,
  padLeft,
  padRight,
  plainLetters,
  wrapParts,
  wrapText,
} from "./textLines.ts";
import type { PaperWidth, ReceiptItem, ReceiptPayload } from "./types.ts";

export const columnsOf = (paperWidth: PaperWidth | string): number => (paperWidth === "58mm" ? 32 : 48);

/** In the order in which they print. */
export interface EscPosReceiptLines {
  headerLines: string[];
  bannerLines: string[];
  bodyLines: string[];
  grandTotalLine: string;
  postTotalLines: string[];
  footerLines: string[];
}

export function formatEscPosReceiptLines(
  payload: ReceiptPayload,
  paperWidth: PaperWidth = "80mm",
  clock: PrintedClock = "device",
): EscPosReceiptLines {
  const cols = columnsOf(paperWidth);
  const receipt = inPrintableLetters(payload);
  const moment = formatReceiptDateAndTime(payload.createdAtIso, payload.dateText, clock);
  return isCleanKot(receipt) ? kitchenTicket(receipt, cols, moment) : customerReceipt(receipt, cols, moment);
}

/** Signs change their width when they are replaced ("₹" becomes "Rs."), so this comes before any counting of columns. */
function inPrintableLetters(payload: ReceiptPayload): ReceiptPayload {
  const plain = (value: unknown): unknown => {
    if (typeof value === "string") return asciiText(plainLetters(value)).replaceAll("\n", " ");
    if (Array.isArray(value)) return value.map(plain);
    return value && typeof value === "object"
      ? Object.fromEntries(Object.entries(value).map(([key, part]) => [key, plain(part)]))
      : value;
  };
  const { logoUrl, monoLogoUrl, ...rest } = payload;
  const { tagline, address, headerNote, offerLabel, footerText } = payload;
  // Of an address in Hindi only "12, , 452001" would remain: without these texts the slip still says everything.
  const spareable = { tagline, address, headerNote, offerLabel, footerText };
  const lost = Object.entries(spareable).flatMap(([key, text]) => (vanishes(text) ? [[key, undefined]] : []));
  return plain({ ...rest, ...Object.fromEntries(lost) }) as ReceiptPayload;
}

function customerReceipt(receipt: ReceiptPayload, cols: number, moment: PrintedMoment): EscPosReceiptLines {
  const shopName = (receipt.shopName || "QUENVO BILL").toUpperCase();
  const rupees = (amount: number | undefined) => `Rs.${formatInrNumber(amount)}`;
  const row = (label: string, amount: string) => formatColumns(label, amount, cols);
  const isGst = isGstBill(receipt);
  const { tagline, address, phone, gstin, fssai, headerNote, customerPhone, qrText, email, terms } = receipt;
  const { advancePaid = 0, balanceDue = 0 } = receipt;
  const customer = namedCustomer(receipt);
  const khata = khataLine(receipt);

  return {
    headerLines: present([
      shopName,
      tagline?.toUpperCase(),
      address,
      phone && `Contact: ${phone}`,
      email,
      isGst && gstin && `GSTIN: ${gstin}`,
      fssai && `FSSAI: ${fssai}`,
      headerNote,
    ]),
    bannerLines: ["=".repeat(cols), centerText(receiptTitle(receipt), cols), ".".repeat(cols)],
    bodyLines: [
      ...besideOrBelow(`Bill No: ${receipt.billNumber}`, `Date: ${moment.dateStr}`, cols),
      ...besideOrBelow(`Cashier: ${receipt.cashierName?.trim() || "Admin"}`, `Time: ${moment.timeStr}`, cols),
      ...(tableText(receipt) ? wrapText(`Table/Order: ${tableText(receipt)}`, cols) : []),
      ...(customer ? wrapText(`Customer: ${customer}`, cols) : []),
      ...(customerPhone ? wrapText(`Mobile: ${customerPhone}`, cols) : []),
      "-".repeat(cols),
      ...buildEscPosItemLines(receipt.items, cols),
      ".".repeat(cols),
      ...wrapText(`Total Items : ${itemsCount(receipt)}`, cols),
      ...sumLines(receipt).map(({ label, sign, amount }) => row(label.slice(0, cols - 12), sign + rupees(amount))),
    ],
    grandTotalLine: row("Grand Total :", rupees(receipt.grandTotal)),
    postTotalLines: [
      ...present([
        advancePaid > 0 && row("Advance / Paid :", rupees(advancePaid)),
        balanceDue > 0 && row("Balance Udhaari :", rupees(balanceDue)),
        khata && row(khata.label, rupees(khata.amount)),
      ]),
      ...wrapParts("Payment Mode :", paymentTexts(receipt, "Rs."), " +", cols),
      "-".repeat(cols),
    ],
    footerLines: [
      "Thank You for Visiting!",
      "-- Please Visit Again --",
      shopName,
      ...wrapText(footerNote(receipt), cols),
      ...wrapText(terms ?? "", cols),
      ...wrapText(qrText ? `UPI/Verify: ${qrText}` : "", cols),
      "QUENVO",
      "Powered by Vornaxa Solutions",
    ],
  };
}

const present = (lines: readonly (string | false | undefined)[]): string[] =>
  lines.filter((line): line is string => !!line);

const columnWidths = {
  narrow: { number: 3, name: 11, quantity: 4, rate: 6, amount: 8 },
  wide: { number: 4, name: 20, quantity: 4, rate: 9, amount: 11 },
};

export function buildEscPosItemLines(items: readonly ReceiptItem[], cols: number): string[] {
  const isNarrow = cols <= 32;
  const widths = isNarrow ? columnWidths.narrow : columnWidths.wide;
  const heading = [
    padRight(isNarrow ? "No" : "No.", widths.number),
    padRight("Item Name", widths.name),
    padLeft("Qty", widths.quantity),
    padLeft("Rate", widths.rate),
    padLeft("Amount", widths.amount),
  ].join("");

  const itemLines = (item: ReceiptItem, index: number): string[] => {
    const quantity = Number(item.quantity) || 1;
    const price = Number(item.price) || 0;
    const rupees = (amount: number) => `${isNarrow ? "" : "Rs."}${plainAmount(amount)}`;
    const figures = { quantity: quantityText(item), rate: rupees(price), amount: rupees(price * quantity) };

    const name =
      asciiText(item.name ?? "")
        .replace(/\s+/g, " ")
        .trim() || "Item";
    const number = String(index + 1).padEnd(widths.number - 1);
    const indent = " ".repeat(widths.number);
    const below = (rest: string) => inPieces(rest, cols - widths.number).map((piece) => indent + piece);

    // Between words: an IMEI in two pieces is read wrong.
    const told = wrapText(asciiText((item.note ?? "").replaceAll(" · ", ", ")), cols - widths.number);
    const note = told.map((line) => indent + line);

    // Figures that would lose digits or run into each other get a line of their own, below their headings if they can.
    const haveRoom =
      figures.quantity.length <= widths.quantity &&
      figures.rate.length < widths.rate &&
      figures.amount.length < widths.amount;
    if (!haveRoom) {
      const [first = "", ...rest] = inPieces(name, cols - widths.number);
      const rate = figures.rate.padStart(widths.rate);
      const amount = figures.amount.padStart(widths.amount);
      const columns = [
        figures.quantity,
        rate.startsWith(" ") ? rate : ` ${rate}`,
        amount.startsWith(" ") ? amount : ` ${amount}`,
      ];
      const sum = [`${figures.quantity} x ${figures.rate}`, `= ${figures.amount}`];
      const sumLines = columns.join("").length <= cols ? [columns.join("")] : sum;
      return [
        `${number} ${first}`.slice(0, cols),
        ...rest.map((piece) => indent + piece),
        ...sumLines.map((line) => line.padStart(cols)),
        ...note,
      ];
    }
    const row =
      padRight(`${number} ${name.slice(0, widths.name - 1)}`, widths.number + widths.name) +
      padLeft(figures.quantity, widths.quantity) +
      padLeft(figures.rate, widths.rate) +
      padLeft(figures.amount, widths.amount);
    return [row, ...below(name.slice(widths.name - 1)), ...note];
  };
  return [heading, "-".repeat(cols), ...items.flatMap(itemLines)];
}

const inPieces = (text: string, length: number): string[] =>
  Array.from({ length: Math.ceil(text.length / length) }, (_, piece) =>
    text.slice(piece * length, (piece + 1) * length),
  );

/** "240", "2.50": no grouping, so that columns hold as many digits as possible. */
function plainAmount(amount: number): string {
  const rounded = roundPaise(amount);
  return Number.isInteger(rounded) ? String(rounded) : rounded.toFixed(2);
}

/** What the kitchen needs and nothing else; names, portions and notes are never cut. */
function kitchenTicket(ticket: ReceiptPayload, cols: number, moment: PrintedMoment): EscPosReceiptLines {
  const orderType = ticket.orderType ? readableCode(ticket.orderType) : "";
  const channel = [ticket.tableLabel, orderType].filter(Boolean).join("   ") || "Counter";
  const takenBy = ticket.cashierName?.trim();
  const dishIndent = " ".repeat(5);

  const dish = (item: ReceiptItem): string[] => {
    const count = `${formatQtyDisplay(Number(item.quantity) || 1)}x `.padEnd(dishIndent.length);
    const [first = "", ...rest] = wrapText(item.name || "Item", cols - count.length);
    const note = item.note?.trim();
    return [
      count + first,
      ...rest.map((line) => dishIndent + line),
      ...(note ? wrapText(`Note: ${note}`, cols - dishIndent.length).map((line) => dishIndent + line) : []),
    ];
  };
  return {
    headerLines: [],
    bannerLines: ["=".repeat(cols), centerText(`KOT ${ticket.billNumber}`, cols), "-".repeat(cols)],
    bodyLines: [
      ...besideOrBelow(/^table\b/i.test(channel) ? channel : `Table: ${channel}`, `Date: ${moment.dateStr}`, cols),
      ...besideOrBelow(takenBy ? `By: ${takenBy}` : "KITCHEN ORDER", `Time: ${moment.timeStr}`, cols),
      "-".repeat(cols),
      formatColumns("QTY  ITEM NAME", "VARIANT", cols),
      "-".repeat(cols),
      ...ticket.items.flatMap(dish),
      ...(ticket.kitchenNote?.trim() ? ["-".repeat(cols), ...wrapText(`NOTE: ${ticket.kitchenNote}`, cols)] : []),
      "=".repeat(cols),
    ],
    grandTotalLine: "",
    postTotalLines: [],
    footerLines: [],
  };
}
