/** The first page: the day in eight figures and three drawings. */
import { groupIndian, roundRupee } from "../../../shared/money.ts";
import type { DailyClosingReport } from "../../../utils/closing/index.ts";
import { colors, column, type Paper } from "./paper.ts";
import { fmtRs } from "./words.ts";

interface Frame {
  x: number;
  y: number;
  width: number;
  height: number;
}

export function drawSummaryPage(paper: Paper, report: DailyClosingReport): void {
  drawTiles(paper, report);
  drawPayments(paper, report);
  drawHours(paper, report.hourlySeries ?? []);
  drawTenDays(paper, report.tenDaySeries ?? []);
  drawBalances(paper, report);
}

function drawTiles(paper: Paper, report: DailyClosingReport): void {
  const tiles: [label: string, value: string, color: string, tint: string][] = [
    ["Total Bills", groupIndian(report.billsCount, "whole"), colors.ink, "#EFEFF4"],
    ["Total Bill Amount", fmtRs(report.billedSales), colors.red, "#FEF2F2"],
    ["Estimated Net Profit", fmtRs(report.netProfit), colors.indigo, "#EEF2FF"],
    ["Galla Cash-In (+)", fmtRs(report.gallaMoneyInTotal), colors.green, "#F0FDF4"],
    ["Cash Collected", fmtRs(report.cashReceived + report.cashRecovered), colors.green, "#ECFDF5"],
    ["UPI / Bank Collected", fmtRs(report.upiReceived + report.upiRecovered), "#92400E", "#FFFBEB"],
    ["Expenses / Payouts (-)", fmtRs(report.cashOutflow + report.upiOutflow), colors.rose, "#FFF1F2"],
    ["Net Cash In Hand", fmtRs(report.netCashInHand), colors.blue, "#F0F9FF"],
  ];
  tiles.forEach(([label, value, color, tint], at) => {
    const x = column.x + (at % 4) * 133;
    const y = 102 + Math.floor(at / 4) * 52;
    paper.box(x, y, 124, 44, tint, { radius: 6 });
    paper.text(label.toUpperCase(), x + 9, y + 9, { size: 7, isBold: true, color: colors.text, width: 106 });
    paper.text(value, x + 9, y + 23, { size: 11, isBold: true, color, width: 106 });
  });
}

function drawPayments(paper: Paper, report: DailyClosingReport): void {
  const frame = drawFrame(paper, { x: 36, y: 212, width: 244, height: 195 }, "Payment Collection Split");
  const slices = [
    { label: "Cash", value: report.cashReceived + report.cashRecovered, color: colors.green },
    { label: "UPI / Bank", value: report.upiReceived + report.upiRecovered, color: colors.amber },
    { label: "Card", value: report.cardReceived, color: colors.blue },
    { label: "Udhaar", value: report.newUdhaarGiven, color: colors.red },
  ].filter(({ value }) => value > 0);
  const total = slices.reduce((sum, { value }) => sum + value, 0);
  const centreX = frame.x + 66;
  const centreY = frame.y + 106;
  const radius = 46;
  const disc = (size: number, color: string) => paper.doc.circle(centreX, centreY, size).fill(color);
  if (total <= 0) {
    disc(radius, colors.line);
    disc(20, colors.white);
    paper.text("No collections recorded", frame.x + 125, frame.y + 95, { color: colors.faint });
    return;
  }

  let angle = -90;
  for (const { value, color } of slices) {
    const sweep = (value / total) * 360;
    const segments = Math.max(4, Math.ceil(sweep / 4));
    paper.doc.moveTo(centreX, centreY);
    for (let at = 0; at <= segments; at++) {
      const radians = ((angle + (sweep * at) / segments) * Math.PI) / 180;
      paper.doc.lineTo(centreX + radius * Math.cos(radians), centreY + radius * Math.sin(radians));
    }
    paper.doc.closePath().fill(color);
    angle += sweep;
  }
  disc(19, colors.white);
  paper.text("100%", centreX - 19, centreY - 4, { size: 7.5, isBold: true, align: "center", width: 38 });

  slices.forEach(({ label, value, color }, at) => {
    const x = frame.x + 124;
    const y = frame.y + 48 + at * 27;
    paper.box(x, y, 8, 8, color);
    paper.text(`${label} (${roundRupee((value / total) * 100)}%)`, x + 13, y, { isBold: true, width: 104 });
    paper.text(fmtRs(value), x + 13, y + 11, { size: 7.5, color: colors.text, width: 104 });
  });
}

const hourLabels: Readonly<Record<number, string>> = {
  0: "12a",
  3: "3a",
  6: "6a",
  9: "9a",
  12: "12p",
  15: "3p",
  18: "6p",
  21: "9p",
  23: "11p",
};

function drawHours(paper: Paper, series: DailyClosingReport["hourlySeries"]): void {
  const frame = drawFrame(
    paper,
    { x: 290, y: 212, width: 269, height: 195 },
    "Hourly Sales & Galla Inflow (12 AM - 11 PM)",
  );
  const chart = { x: frame.x + 16, y: frame.y + 36, width: frame.width - 28, height: frame.height - 64 };
  const hours = Array.from({ length: 24 }, (_, hour) => series[hour] ?? { sales: 0, moneyIn: 0 });
  const top = Math.max(100, ...hours.map(({ sales, moneyIn }) => sales + moneyIn));
  drawGrid(paper, chart);

  const slot = chart.width / 24;
  const baseline = chart.y + chart.height;
  hours.forEach(({ sales, moneyIn }, hour) => {
    const x = chart.x + hour * slot + 1.5;
    const bar = (from: number, upTo: number, color: string) => {
      const low = (from / top) * chart.height;
      const high = (upTo / top) * chart.height;
      if (high - low > 0.5) paper.box(x, baseline - high, Math.max(4, slot - 3), high - low, color);
    };
    bar(0, sales, colors.red);
    bar(sales, sales + moneyIn, colors.green);
    const label = hourLabels[hour];
    if (label) paper.text(label, x - 8, baseline + 4, { size: 6.5, color: colors.faint, align: "center", width: 23 });
  });

  const legendY = frame.y + frame.height - 13;
  paper.box(frame.x + 16, legendY, 7, 7, colors.red);
  paper.text("Sales", frame.x + 27, legendY, { size: 7 });
  paper.box(frame.x + 56, legendY, 7, 7, colors.green);
  paper.text("Galla Cash-In", frame.x + 67, legendY, { size: 7 });
  paper.text(`Peak: ${fmtRs(top)}`, frame.x + 140, legendY, { size: 7, align: "right", width: frame.width - 152 });
}

function drawTenDays(paper: Paper, series: DailyClosingReport["tenDaySeries"]): void {
  const frame = drawFrame(paper, { x: 36, y: 417, width: 523, height: 180 }, "10-Day Daywise Sales Trend");
  if (series.length === 0) {
    paper.text("No 10-day history available yet.", frame.x + 12, frame.y + 40, { size: 8.5, color: colors.faint });
    return;
  }
  const chart = { x: frame.x + 52, y: frame.y + 32, width: frame.width - 72, height: frame.height - 62 };
  const top = Math.max(100, ...series.map(({ sales }) => sales));
  drawGrid(paper, chart);
  for (let line = 0; line <= 3; line++) {
    const y = chart.y + (chart.height * line) / 3;
    const value = fmtRs((top * (3 - line)) / 3);
    paper.text(value, chart.x - 45, y - 3.5, { size: 6.5, color: colors.faint, align: "right", width: 40 });
  }

  const baseline = chart.y + chart.height;
  const step = series.length > 1 ? chart.width / (series.length - 1) : 0;
  const points = series.map((day, at) => ({
    day,
    x: chart.x + at * step,
    y: baseline - (day.sales / top) * chart.height,
  }));
  if (points.length > 1) {
    const drawLine = () =>
      points.forEach(({ x, y }, at) => void (at === 0 ? paper.doc.moveTo(x, y) : paper.doc.lineTo(x, y)));
    drawLine();
    paper.doc
      .lineTo(points.at(-1)!.x, baseline)
      .lineTo(chart.x, baseline)
      .closePath()
      .fillOpacity(0.12)
      .fill(colors.red)
      .fillOpacity(1);
    drawLine();
    paper.doc.lineWidth(1.8).stroke(colors.red);
  }
  for (const { day, x, y } of points) {
    paper.doc.circle(x, y, 3).fill(colors.red).circle(x, y, 1.3).fill(colors.white);
    const amount = String(roundRupee(day.sales));
    const above = Math.max(y - 12, chart.y - 10);
    if (day.sales > 0) paper.text(amount, x - 22, above, { size: 6.5, isBold: true, align: "center", width: 44 });
    paper.text(day.label, x - 20, baseline + 6, { size: 7, color: colors.text, align: "center", width: 40 });
  }
}

function drawBalances(paper: Paper, report: DailyClosingReport): void {
  const x = column.x;
  const y = 607;
  const receipts = report.otherReceipts ?? [];
  paper.box(x, y, column.width, receipts.length > 0 ? 74 : 56, colors.band, { radius: 6, border: colors.line });
  const first = { size: 8.5, isBold: true } as const;
  paper.text(`New Udhaar Given: ${fmtRs(report.newUdhaarGiven)}`, 48, y + 12, { ...first, width: 166 });
  paper.text(`Udhaar Vasooli (Recovered): ${fmtRs(report.udhaarRecovered)}`, 220, y + 12, { ...first, width: 184 });
  paper.text(`Raw Purchases: ${fmtRs(report.rawMaterialPurchasesTotal)}`, 410, y + 12, { ...first, width: 141 });
  const galla = report.drawer ? `Galla: ${fmtRs(report.drawer.closing)} · ` : "";
  paper.text(`${galla}Net UPI / Bank: ${fmtRs(report.netUpiInBank)}`, 48, y + 32, { size: 9.5, width: 236 });
  const total = `Total Net Balance (Cash + UPI): ${fmtRs(report.totalNetBalance)}`;
  const style = { size: 9.5, isBold: true, color: colors.indigo, align: "right", width: 255 } as const;
  paper.text(total, 290, y + 32, style);
  const received = receipts.map(({ name, cash, upi }) => `${name}: ${fmtRs(cash + upi)}`).join(" · ");
  if (received) paper.text(received, 48, y + 54, { ...first, width: 503 });
}

export function drawFrame(paper: Paper, frame: Frame, title: string, { size = 9.5, inset = 12 } = {}): Frame {
  paper.box(frame.x, frame.y, frame.width, frame.height, colors.white, { radius: 6, border: colors.line });
  paper.text(title, frame.x + inset, frame.y + 10, { size, isBold: true, width: frame.width - 2 * inset });
  return frame;
}

function drawGrid(paper: Paper, { x, y, width, height }: Frame): void {
  for (let line = 0; line <= 3; line++) paper.rule(x, y + (height * line) / 3, width, colors.line, 0.5);
}
