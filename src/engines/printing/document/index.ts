/** A receipt or kitchen ticket as one printable HTML document, as wide as the paper roll. */
import { type Markup, markup, Markup as PlainMarkup } from "../../../shared/markup.ts";
import { formatReceiptDateAndTime } from "../../../utils/printing/moment.ts";
import {
  defaultShopName,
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
  receiptTitle,
  sumLines,
  tableText,
} from "../../../utils/printing/receiptFacts.ts";
import type { PaperWidth, ReceiptFraming, ReceiptItem, ReceiptPayload } from "../../../utils/printing/types.ts";
import { figuresFit, type PrintLook, printLook } from "./look.ts";
import { productMark } from "./productMark.ts";
import { kitchenStyles, receiptStyles } from "./styles.ts";

export function buildReceiptHtml(
  payload: ReceiptPayload,
  paperWidth: PaperWidth = "80mm",
  framing: ReceiptFraming | undefined = payload.framing,
): string {
  const look = printLook(paperWidth, framing);
  const isKitchen = isCleanKot(payload, framing);
  const styles = isKitchen ? kitchenStyles(look) : receiptStyles(look);
  const body = isKitchen ? kitchenTicket(payload) : customerReceipt(payload, look);
  return `<!DOCTYPE html>${markup`<html lang="en"><head><meta charset="utf-8"><title>${payload.billNumber}</title><style>${new PlainMarkup(styles)}</style></head><body>${body}</body></html>`}`;
}

const rupeeSign = new PlainMarkup("&#8377;");
const rupees = (amount: number | undefined): Markup => markup`${rupeeSign}${formatInrNumber(amount)}`;

const row = (left: Markup | string, right: Markup | string, className = "sum"): Markup =>
  markup`<div class="row ${className}"><span>${left}</span><span>${right}</span></div>`;
const line = (text: Markup | string | undefined | false, className = "line"): Markup | false =>
  !!text && markup`<div class="${className}">${text}</div>`;

/** A number or payment that must not be torn apart at the edge of the paper. */
const unbroken = (text: string): Markup => markup`<span class="whole">${text}</span>`;

function customerReceipt(receipt: ReceiptPayload, look: PrintLook): Markup {
  return markup`${header(receipt)}
<div class="rule-above"></div><div class="title">${receiptTitle(receipt)}</div><div class="rule-below"></div>
${billDetails(receipt)}
<div class="dashed"></div>
${itemTable(receipt.items, look)}
<div class="dotted"></div>
${totals(receipt)}
<div class="dashed"></div>
${footer(receipt)}`;
}

function header(receipt: ReceiptPayload): Markup {
  const { tagline, address, phone, email, gstin, fssai, headerNote } = receipt;
  const logo = receipt.showLogo !== false && (receipt.monoLogoUrl || receipt.logoUrl);
  return markup`<div class="center">${logo && markup`<img class="logo" src="${logo}" alt="Logo">`}
<div class="shop">${shopNameOf(receipt)}</div>
${tagline && markup`<div class="tagline bar">${tagline.toUpperCase()}</div>`}
${line(address && `📍 ${address}`)}${line(phone && `☎ Contact: ${phone}`)}
${line(email)}${line(isGstBill(receipt) && gstin && `GSTIN: ${gstin}`)}${line(fssai && `FSSAI: ${fssai}`)}${line(headerNote)}</div>`;
}

const shopNameOf = (receipt: ReceiptPayload): string => (receipt.shopName || defaultShopName).toUpperCase();

function billDetails(receipt: ReceiptPayload): Markup {
  const { dateStr, timeStr } = formatReceiptDateAndTime(receipt.createdAtIso, receipt.dateText);
  const labelled = (label: string, text: string) => markup`<b>${label}</b> ${text}`;
  const customer = namedCustomer(receipt);
  const phone = receipt.customerPhone ?? "";
  return markup`<div class="details">
${row(labelled("Bill No:", receipt.billNumber), labelled("Date:", dateStr), "roomy")}
${row(labelled("Cashier:", receipt.cashierName?.trim() || "Admin"), labelled("Time:", timeStr), "")}
${tableText(receipt) && markup`<div>${labelled("Table / Type:", tableText(receipt))}</div>`}
${customer ? row(labelled("Customer:", customer), phone, "") : phone && markup`<div>${labelled("Mobile:", phone)}</div>`}
</div>`;
}

function itemTable(items: readonly ReceiptItem[], look: PrintLook): Markup {
  const widths = look.columns.map((percent) => markup`<col style="width:${percent}%">`);
  const columnsPx = look.columns.slice(2).map((percent) => (percent / 100) * look.contentPx);

  const itemRow = (item: ReceiptItem, index: number): Markup => {
    const quantity = Number(item.quantity) || 1;
    const price = Number(item.price) || 0;
    const figures = [quantityText(item), `₹${formatInrNumber(price)}`, `₹${formatInrNumber(price * quantity)}`];
    const note = item.note?.trim() && markup`<br><small>${item.note.trim()}</small>`;
    const name = markup`${item.name?.trim() || "Item"}${note}`;
    if (figuresFit(figures, columnsPx, look.font(8.8, 10.4)))
      return markup`<tr><td>${index + 1}</td><td>${name}</td><td class="right">${figures[0]}</td>
<td class="right">${rupees(price)}</td><td class="right amount">${rupees(price * quantity)}</td></tr>`;
    const named = markup`<tr><td>${index + 1}</td><td colspan="4">${name}</td></tr>`;
    if (figuresFit(figures.slice(1), columnsPx.slice(1), look.font(8.8, 10.4)))
      return markup`${named}<tr><td colspan="3" class="right below">${figures[0]}</td>
<td class="right below">${rupees(price)}</td><td class="right amount below">${rupees(price * quantity)}</td></tr>`;
    return markup`${named}
<tr><td colspan="5" class="right amount below">${figures[0]} x ${rupees(price)} = ${rupees(price * quantity)}</td></tr>`;
  };
  return markup`<table><colgroup>${widths}</colgroup><thead><tr><th>No.</th><th>Item Name</th><th class="right">Qty</th>
<th class="right">Rate</th><th class="right">Amount</th></tr></thead><tbody>${items.map(itemRow)}</tbody></table>`;
}

function totals(receipt: ReceiptPayload): Markup {
  const { subTotal, grandTotal, advancePaid = 0, balanceDue = 0 } = receipt;
  const khata = khataLine(receipt);
  const showsSubtotal = typeof subTotal === "number" && subTotal !== grandTotal;
  const payments = paymentTexts(receipt, "₹").map((part, index) => [index > 0 && " + ", unbroken(part)]);
  return markup`${row(`Total Items : ${itemsCount(receipt)}`, showsSubtotal ? markup`Subtotal: ${rupees(subTotal)}` : "", "sum roomy")}
${sumLines(receipt).map(({ label, sign, amount }) => row(label, markup`${sign}${rupees(amount)}`))}
${row("Grand Total :", rupees(grandTotal), "total")}
${advancePaid > 0 && row("Advance / Paid :", rupees(advancePaid))}
${balanceDue > 0 && row("Balance Udhaari :", rupees(balanceDue))}${khata && row(khata.label, rupees(khata.amount))}
<div class="sum">Payment Mode : <b>${payments}</b></div>`;
}

function footer(receipt: ReceiptPayload): Markup {
  return markup`<div class="center"><div class="thanks">Thank You for Visiting!</div>
<div class="again">&mdash; Please Visit Again &mdash;</div><div class="shop-pill bar">${shopNameOf(receipt)}</div>
${line(footerNote(receipt))}${line(receipt.terms)}${line(receipt.qrText && `UPI: ${receipt.qrText}`)}
<img class="mark" src="${productMark}" alt="Quenvo"><div class="powered">Powered by Vornaxa Solutions</div></div>`;
}

function kitchenTicket(ticket: ReceiptPayload): Markup {
  const { dateStr, timeStr } = formatReceiptDateAndTime(ticket.createdAtIso, ticket.dateText);
  const place = tableText({ ...ticket, tableLabel: ticket.tableLabel || "Counter" });
  const dish = (item: ReceiptItem): Markup => {
    const note = item.note?.trim();
    return markup`<tr><td>${item.name}${note && markup`<div class="note">Note: ${note}</div>`}</td>
<td class="right">${formatQtyDisplay(item.quantity)}</td></tr>`;
  };
  return markup`<div class="head"><div class="kot">KITCHEN KOT · ${unbroken(ticket.billNumber)}</div><div class="table">${place}</div></div>
${row(`Date: ${dateStr}`, `Time: ${timeStr}`, "when roomy")}
<table><colgroup><col><col style="width:22%"></colgroup><thead><tr><th>Item Name</th><th class="right">Qty</th></tr></thead>
<tbody>${ticket.items.map(dish)}</tbody></table>
${ticket.kitchenNote?.trim() && markup`<div class="box">NOTE: ${ticket.kitchenNote}</div>`}`;
}
