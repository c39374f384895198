/** The pages behind the summary: what was sold, what was spent, and every bill. */
import { sumOf } from "../../../shared/money.ts";
import type { DailyClosingReport } from "../../../utils/closing/index.ts";
import { readableCode } from "../../../utils/printing/receiptFacts.ts";
import { istTimeText } from "../indianTime.ts";
import { colors, column, type Paper } from "./paper.ts";
import { drawFrame } from "./summaryPage.ts";
import { drawTable, pageTop } from "./tables.ts";
import { fmtRs } from "./words.ts";

const bold = { isBold: true } as const;
const amountAt = (x: number, width: number) => ({ x, width, isRight: true, isBold: true }) as const;
const plainNumber = (value: number): string => String(Math.round(value * 1000) / 1000);

export async function drawItemsPage(paper: Paper, report: DailyClosingReport): Promise<void> {
  drawChannels(paper, report.channelBreakdown ?? []);
  drawPortions(paper, report.portionBreakdown);
  const items = report.itemsSold ?? [];
  paper.text(`Complete Items Sold List (${items.length} Items)`, column.x, 226, { size: 10, ...bold });
  const changed = (report.bills ?? []).filter(({ isChangedLater }) => isChangedLater);
  const missing = sumOf(changed, ({ grossTotal }) => grossTotal);
  if (changed.length > 0) {
    const less = `${fmtRs(Math.abs(missing))} ${missing < 0 ? "more" : "less"} here`;
    const words = `${changed.length} bill(s) voided or changed on a later day: ${less}`;
    paper.text(words, 250, 228, { size: 8, color: colors.text, align: "right", width: 309 });
  }
  await drawTable(
    paper,
    242,
    items,
    [
      { label: "Sr", x: 40, width: 28, of: (_, number) => String(number) },
      { label: "Item Name", x: 70, width: 210, ...bold, of: ({ name }) => name },
      { label: "Half / Full", x: 282, width: 80, of: ({ portion }) => portion || "FULL" },
      { label: "Qty", x: 364, width: 70, isRight: true, of: ({ qty }) => plainNumber(qty) },
      { label: "Amount", ...amountAt(440, 112), of: ({ amount }) => fmtRs(amount) },
    ],
    { breakAt: 742, empty: "No items sold on this date." },
  );
}

function drawChannels(paper: Paper, channels: DailyClosingReport["channelBreakdown"]): void {
  const frame = { x: 36, y: 102, width: 255, height: 110 };
  drawFrame(paper, frame, "Order Channel Breakdown", { size: 9, inset: 10 });
  if (channels.length === 0) paper.text("No channel orders settled.", 46, 130, { size: 8.5, color: colors.faint });
  channels.slice(0, 5).forEach(({ channel, billsCount, amount }, at) => {
    const y = 130 + at * 16;
    paper.text(channel, 46, y, { ...bold, width: 115 });
    paper.text(`${billsCount} Bills`, 162, y, { align: "right", width: 52 });
    paper.text(fmtRs(amount), 216, y, { ...bold, align: "right", width: 65 });
  });
}

const noPortions = { fullQty: 0, fullAmount: 0, halfQty: 0, halfAmount: 0, otherQty: 0, otherAmount: 0 };

function drawPortions(paper: Paper, portions = noPortions): void {
  const frame = { x: 302, y: 102, width: 257, height: 110 };
  drawFrame(paper, frame, "Half vs Full Portion Sales Summary", { size: 9, inset: 10 });
  const rows: [label: string, qty: number, amount: number][] = [
    ["Full Plate / Standard", portions.fullQty, portions.fullAmount],
    ["Half Plate", portions.halfQty, portions.halfAmount],
    ["Other / Loose / Add-ons", portions.otherQty, portions.otherAmount],
  ];
  rows.forEach(([label, qty, amount], at) => {
    const y = 134 + at * 22;
    paper.text(label, 312, y, { ...bold, width: 112 });
    paper.text(`${plainNumber(qty)} Qty`, 428, y, { align: "right", width: 48 });
    paper.text(fmtRs(amount), 478, y, { ...bold, align: "right", width: 70 });
  });
}

export async function drawMoneyPage(paper: Paper, report: DailyClosingReport): Promise<void> {
  const table = { breakAt: 742 } as const;
  const heading = (y: number, title: string, color: string = colors.ink): number => {
    let at = y;
    if (at > 680) {
      paper.doc.addPage();
      at = pageTop;
    }
    paper.text(title, column.x, at, { size: 10, ...bold, color });
    return at + 15;
  };

  const categories = report.categoryBreakdown ?? [];
  const sold = sumOf(categories, ({ amount }) => amount) || 1;
  let y = await drawTable(
    paper,
    heading(102, "Category-Wise Sales Summary"),
    categories,
    [
      { label: "Sr", x: 40, width: 30, of: (_, number) => String(number) },
      { label: "Category", x: 74, width: 230, ...bold, of: ({ category }) => category },
      { label: "Items Qty", x: 310, width: 80, isRight: true, of: ({ qty }) => plainNumber(qty) },
      {
        label: "Share %",
        x: 396,
        width: 60,
        isRight: true,
        of: ({ amount }) => `${Math.round((amount / sold) * 100)}%`,
      },
      { label: "Amount", ...amountAt(462, 90), of: ({ amount }) => fmtRs(amount) },
    ],
    { ...table, empty: "No category sales recorded." },
  );

  const moneyIn = `Date-Wise Galla Cash-In Ledger (Total: ${fmtRs(report.gallaMoneyInTotal)})`;
  y = await drawTable(
    paper,
    heading(y + 16, moneyIn, colors.green),
    report.gallaEntries ?? [],
    [
      { label: "Time", x: 40, width: 72, of: ({ time }) => time || "-" },
      { label: "Added By", x: 116, width: 96, ...bold, of: ({ addedBy }) => addedBy || "Owner" },
      { label: "Note / Reason", x: 216, width: 235, of: ({ reason }) => reason || "-" },
      { label: "Cash-In Amount", ...amountAt(454, 98), color: colors.green, of: ({ amount }) => fmtRs(amount) },
    ],
    { ...table, empty: "No Galla Cash-In entries added on this date." },
  );

  await drawTable(
    paper,
    heading(y + 16, "Expenses, Raw Purchases, Vendor & Staff Payouts", colors.rose),
    outflowsOf(report),
    [
      { label: "Type / Category", x: 40, width: 140, ...bold, of: ({ type }) => type },
      { label: "Description / Party", x: 184, width: 205, of: ({ about }) => about },
      { label: "Mode", x: 394, width: 60, of: ({ mode }) => readableCode(mode) },
      { label: "Amount", ...amountAt(460, 92), color: colors.rose, of: ({ amount }) => fmtRs(amount) },
    ],
    { ...table, empty: "No expenses or payouts logged on this date." },
  );
}

const outflowsOf = ({ expenses, rawPurchases, vendorPayouts, staffPayouts }: DailyClosingReport) => [
  ...expenses.map(({ categoryLabel, note, paymentMode, amount }) => ({
    type: categoryLabel || "Expense",
    about: note || "-",
    mode: paymentMode,
    amount,
  })),
  ...rawPurchases.map(({ itemName, quantity, unit, supplierName, amount }) => ({
    type: "Raw Purchase",
    about: `${itemName} (${quantity} ${unit}) · ${supplierName}`,
    mode: "STOCK",
    amount,
  })),
  ...vendorPayouts.map(({ supplierName, mode, amount }) => ({
    type: "Vendor Payout",
    about: supplierName,
    mode,
    amount,
  })),
  ...staffPayouts.map(({ staffName, mode, amount }) => ({ type: "Staff Salary/Adv", about: staffName, mode, amount })),
];

export async function drawBillsPage(paper: Paper, report: DailyClosingReport): Promise<void> {
  const bills = (report.bills ?? []).toSorted((a, b) => Date.parse(a.createdAt) - Date.parse(b.createdAt));
  let y = await drawTable(
    paper,
    102,
    bills,
    [
      { label: "Sr", x: 40, width: 28, of: (_, number) => String(number) },
      { label: "Bill No.", x: 70, width: 68, ...bold, of: ({ billNumber }) => billNumber },
      {
        label: "Customer / Table / Channel",
        x: 142,
        width: 200,
        // What was changed of an older bill has neither: whose it was stands beside its number.
        of: ({ customerName, tableLabel, orderType, itemsSummary }) =>
          customerName || tableLabel
            ? `${customerName || "Walk-in"} · ${tableLabel || ""} (${orderType || "POS"})`
            : itemsSummary,
      },
      { label: "Mode", x: 346, width: 66, of: ({ paymentMode }) => paymentMode },
      { label: "Time", x: 414, width: 58, of: ({ createdAt }) => istTimeText(createdAt) },
      { label: "Amount", ...amountAt(474, 78), of: ({ grossTotal }) => fmtRs(grossTotal) },
    ],
    { breakAt: 736, empty: "No bills settled on this date." },
  );
  if (bills.length === 0) y += 2;
  if (y > 730) {
    paper.doc.addPage();
    y = pageTop;
  }
  paper.box(column.x, y + 6, column.width, 26, colors.ink, { radius: 5 });
  const style = { size: 9.5, isBold: true, color: colors.white } as const;
  paper.text(`Total Register Bills: ${report.billsCount}`, 48, y + 14, style);
  const refunded = report.billedSales - report.totalSales;
  const lessRefunds = refunded > 0 ? ` · Purana wapas -${fmtRs(refunded)}` : "";
  const total = `Grand Total Sales: ${fmtRs(report.billedSales)}${lessRefunds}`;
  paper.text(total, 250, y + 14, { ...style, align: "right", width: 296 });
}
