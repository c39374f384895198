/** The closing report in words: for the owner's WhatsApp, which is also the plain text of the e-mail, and as HTML. */

import { type MarkupValue, markup } from "../../shared/markup.ts";
import { groupIndian } from "../../shared/money.ts";
import type { DailyClosingReport } from "../../utils/closing/index.ts";
import { rule } from "../whatsapp/templates.ts";

/** "₹-1,250": the sign stands before the digits here. */
export const rupees = (amount: number): string => `₹${groupIndian(amount, "upToThree")}`;

export function formatClosingReportWhatsAppText(report: DailyClosingReport): string {
  const of = (figure: AmountName) => rupees(report[figure]);
  const lines = [
    `*${report.shopName.toUpperCase()} — DAILY CLOSING REPORT*`,
    `📅 Date: *${report.dateKey}*`,
    rule,
    `🧾 Total Bills: *${report.billsCount}*`,
    `💰 Total Sales: *${of("billedSales")}*`,
    `💵 Cash Received: *${of("cashReceived")}*`,
    `📱 UPI Received: *${of("upiReceived")}*`,
    `💳 Card Received: *${of("cardReceived")}*`,
    rule,
    `📒 New Udhaar Given: *${of("newUdhaarGiven")}*`,
    `✅ Udhaar Recovered: *${of("udhaarRecovered")}*`,
    ...receiptsOf(report).map(([name, amount]) => `🎉 ${name}: *${amount}*`),
    `📦 Raw Material Purchased: *${of("rawMaterialPurchasesTotal")}*`,
    `🤝 Vendor Payouts: *${of("vendorPayoutsTotal")}* (Cash ${of("vendorPayoutsCash")} · UPI ${of("vendorPayoutsUpi")})`,
    `👷 Staff Salary Payouts: *${of("staffPayoutsTotal")}* (Cash ${of("staffPayoutsCash")} · UPI ${of("staffPayoutsUpi")})`,
    `💸 Expenses / Kharcha: *${of("kitchenExpensesTotal")}* (Cash ${of("kitchenExpensesCash")} · UPI ${of("kitchenExpensesUpi")})`,
    rule,
    `💵 *Cash:* Aaya (incl. Money In ${of("gallaMoneyInTotal")}) ${of("cashInflow")} | Kharcha (-) ${of("cashOutflow")} → *Net ${of("netCashInHand")}*`,
    `📱 *UPI:* Aaya ${of("upiInflow")} | Kharcha (-) ${of("upiOutflow")} → *Net ${of("netUpiInBank")}*`,
    ...(report.drawer
      ? [
          `🗄️ *Galla:* Subah ${rupees(report.drawer.opening)}${report.drawer.cleared ? ` | Nikala (-) ${rupees(report.drawer.cleared)}` : ""} → *Ab ${rupees(report.drawer.closing)}*`,
        ]
      : []),
    `🏦 *Total Net Balance (Cash + UPI): ${of("totalNetBalance")}*`,
    `📈 *Est. Net Profit: ${of("netProfit")}*`,
  ];
  const topBills = report.bills
    .filter(({ isLateChange }) => !isLateChange)
    .slice(0, 8)
    .map(
      ({ billNumber, customerName, grossTotal, paymentMode }) =>
        `• ${billNumber} (${customerName}) - ${rupees(grossTotal)} [${paymentMode}]`,
    );
  if (topBills.length > 0) lines.push(rule, "*Top Bills Today:*", ...topBills);
  return [...lines, "", "_Automated 12:00 AM Midnight Settlement · Quenvo Bill_"].join("\n");
}

/** What came in beside bills and khata: "Party order", "₹5,000". */
const receiptsOf = ({ otherReceipts }: DailyClosingReport): [name: string, amount: string][] =>
  otherReceipts.map(({ name, cash, upi }) => [name, rupees(cash + upi)]);

type AmountName = {
  [Field in keyof DailyClosingReport]-?: DailyClosingReport[Field] extends number ? Field : never;
}[keyof DailyClosingReport];

const ink = "#18171f";
const red = "#b91c1c";
const green = "#15803d";
const indigo = "#4338ca";
const cell = "padding:8px 12px;border-bottom:1px solid #e2e2ea";

/** Styles stand in the elements: mail programs drop everything else. */
export function formatClosingReportEmailHtml(report: DailyClosingReport): string {
  const of = (figure: AmountName) => rupees(report[figure]);
  const split = (all: AmountName, cash: AmountName, upi: AmountName) => `${of(all)} (${of(cash)} / ${of(upi)})`;
  return markup`<div style="max-width:720px;margin:0 auto;font-family:Arial,sans-serif;font-size:14px;color:${ink}">
<div style="background:#dc2626;color:#ffffff;padding:16px 20px;border-radius:8px 8px 0 0">
<h2 style="margin:0 0 4px;font-size:20px">${report.shopName} — Daily Hisab-Kitab Closing Report</h2>
<div>Date: ${report.dateKey} · Automated Day-End Summary</div>
</div>
<table style="width:100%;border-collapse:collapse;font-variant-numeric:tabular-nums">
${[
  row("Total Bills:", report.billsCount, { label: bold }),
  row("Total Sales:", of("billedSales"), { label: bold, value: bold }),
  row("Cash Received:", of("cashReceived")),
  row("UPI Received:", of("upiReceived")),
  row("Card Received:", of("cardReceived")),
  row("New Udhaar Given:", of("newUdhaarGiven"), { value: `color:${red}` }),
  row("Udhaar Recovered (Vasooli):", of("udhaarRecovered"), { value: `color:${green}` }),
  ...receiptsOf(report).map(([name, amount]) => row(`${name}:`, amount, { value: `color:${green}` })),
  row("Raw Material Purchases:", of("rawMaterialPurchasesTotal")),
  row("Vendor Payouts (Cash / UPI):", split("vendorPayoutsTotal", "vendorPayoutsCash", "vendorPayoutsUpi")),
  row("Staff Salary Payouts (Cash / UPI):", split("staffPayoutsTotal", "staffPayoutsCash", "staffPayoutsUpi")),
  row(
    "Daily Kharcha / Expenses (Cash / UPI):",
    split("kitchenExpensesTotal", "kitchenExpensesCash", "kitchenExpensesUpi"),
  ),
  row(`Cash (Aaya ${of("cashInflow")} - Kharcha ${of("cashOutflow")}):`, `Net ${of("netCashInHand")}`, {
    label: bold,
    value: bold,
    line: `border-top:2px solid ${ink}`,
  }),
  row(`UPI (Aaya ${of("upiInflow")} - Kharcha ${of("upiOutflow")}):`, `Net ${of("netUpiInBank")}`, {
    label: bold,
    value: bold,
  }),
  report.drawer &&
    row(
      `Galla (Subah ${rupees(report.drawer.opening)}, nikala ${rupees(report.drawer.cleared)}):`,
      rupees(report.drawer.closing),
      {
        label: bold,
        value: bold,
      },
    ),
  row("Total Net Balance (Cash + UPI):", of("totalNetBalance"), {
    label: bold,
    value: `${bold};color:${indigo}`,
    line: `border-top:1px solid ${ink}`,
  }),
  row("Estimated Net Profit:", of("netProfit"), { label: bold, value: `${bold};color:${green}` }),
]}
</table>
<h3 style="margin:20px 0 8px;font-size:16px">Itemized Bills (${report.billsCount})</h3>
<table style="width:100%;border-collapse:collapse;font-size:13px">
<tr style="background:#f7f7fa;text-align:left">${["Bill #", "Customer", "Items", "Mode"].map((head) => markup`<th style="${cell}">${head}</th>`)}<th style="${cell};text-align:right">Amount</th></tr>
${
  report.bills.length > 0
    ? report.bills.map(
        (bill) =>
          markup`<tr><td style="${cell}">${bill.billNumber}</td><td style="${cell}">${bill.customerName}</td><td style="${cell}">${bill.itemsSummary}</td><td style="${cell}">${bill.paymentMode}</td><td style="${cell};text-align:right;${bold}">${rupees(bill.grossTotal)}</td></tr>\n`,
      )
    : markup`<tr><td colspan="5" style="${cell};text-align:center">No bills settled on ${report.dateKey}.</td></tr>`
}
</table>
</div>`.html;
}

const bold = "font-weight:bold";

const row = (label: string, value: MarkupValue, style: { label?: string; value?: string; line?: string } = {}) =>
  markup`<tr><td style="${cell};${style.line};${style.label}">${label}</td><td style="${cell};${style.line};text-align:right;${style.value}">${value}</td></tr>\n`;
