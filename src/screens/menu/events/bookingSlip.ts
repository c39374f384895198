/** A catering booking as its host gets it: on paper, or as a WhatsApp message. */

import { dmy } from "../../../shared/days.ts";
import { Markup, markup } from "../../../shared/markup.ts";
import { formatInr } from "../../../shared/money.ts";
import type { EventOrder } from "../../../utils/restaurantOmniEngine/index.ts";
import { dueOf, kindOf } from "./eventRules.ts";
import { eventWords } from "./eventWords.ts";

export interface SlipShop {
  name: string;
  phone: string;
}

export function bookingMessage(order: EventOrder, shopName: string, words = eventWords(true)): string {
  return [
    `*${shopName.toUpperCase()} — EVENT BOOKING SLIP*`,
    `Booking #: *${order.bookingNumber}* (${kindOf(order)})`,
    `Host: *${order.hostName}*`,
    `Date & Time: *${dmy(order.eventDate)} at ${order.servingTime}*`,
    `Venue: ${order.venueAddress}`,
    "",
    `*${words.listed}:*`,
    ...order.menuItems.map(
      ({ itemName, quantity, unit, rate, total }) =>
        `• ${itemName}: ${quantity} ${unit} @ ${formatInr(rate)} = ${formatInr(total)}`,
    ),
    "",
    `*Total Event Bill:* ${formatInr(order.totalAmount)}`,
    `*Advance / Paid:* ${formatInr(order.totalPaid)}`,
    `*Remaining Balance Due:* ${formatInr(dueOf(order))}`,
    "",
    `Thank you for booking with ${shopName}!`,
  ].join("\n");
}

const styles = new Markup(`
@page{margin:12mm}
body{margin:0 auto;max-width:720px;padding:16px;color:#000;background:#fff;font:14px/1.45 Arial,Helvetica,sans-serif}
header,.pair{display:flex;justify-content:space-between;gap:16px}
header{padding-bottom:10px;border-bottom:2px solid #000}
h1{margin:0;font-size:22px}h2{margin:16px 0 6px;font-size:15px}p{margin:2px 0}
.right{text-align:right}.box{margin-top:12px;padding:10px 12px;border:1px solid #000;border-radius:6px}
table{width:100%;border-collapse:collapse}th,td{padding:5px 6px;border-bottom:1px solid #999;text-align:left}
th.right,td.right{text-align:right;font-variant-numeric:tabular-nums;white-space:nowrap}
.due{font-size:17px;font-weight:700}`);

export function bookingSheet(order: EventOrder, shop: SlipShop, words = eventWords(true)): Markup {
  return markup`<style>${styles}</style>
<header>
  <div><h1>${shop.name}</h1><p>${words.slip}${shop.phone && ` · ${shop.phone}`}</p></div>
  <div class="right"><b>${order.bookingNumber}</b><p>${kindOf(order)}</p></div>
</header>
<section class="box">
  <p><b>Host:</b> ${order.hostName} (${order.hostPhone || "N/A"})</p>
  <p><b>Event Date &amp; Time:</b> ${dmy(order.eventDate)} at ${order.servingTime}${order.guestCount && ` · Est. Guests: ${order.guestCount}`}</p>
  <p><b>Venue:</b> ${order.venueAddress}</p>
  ${order.notes && markup`<p><b>Notes:</b> ${order.notes}</p>`}
</section>
<h2>${words.listed}</h2>
<table>
  <tr><th>Item Name</th><th class="right">Qty</th><th class="right">Rate</th><th class="right">Total</th></tr>
  ${order.menuItems.map(
    ({ itemName, quantity, unit, rate, total }, at) =>
      markup`<tr><td>${at + 1}. ${itemName}</td><td class="right">${quantity} ${unit}</td><td class="right">${formatInr(rate)}</td><td class="right">${formatInr(total)}</td></tr>`,
  )}
</table>
<section class="box">
  <div class="pair"><span>Total Event Bill:</span><b>${formatInr(order.totalAmount)}</b></div>
  <div class="pair"><span>Total Advance &amp; Paid:</span><b>${formatInr(order.totalPaid)}</b></div>
  <div class="pair due"><span>Remaining Balance Due (Baaki):</span><span>${formatInr(dueOf(order))}</span></div>
</section>
<h2>PAYMENT RECEIPTS:</h2>
${order.payments.map(
  ({ receiptNumber, paymentDate, mode, isAdvance, amount }) =>
    markup`<div class="pair"><span>${receiptNumber} · ${dmy(paymentDate)} (${mode})${isAdvance && " [Advance]"}</span><b>${formatInr(amount)}</b></div>`,
)}
${order.payments.length === 0 && "No payments recorded yet."}`;
}
