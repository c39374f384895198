/** Draws a shop's day on A4, in four sections that each begin on a page of their own. */

import { existsSync } from "node:fs";
import { join, resolve } from "node:path";
import { letOthersIn } from "../../../db/longWork.ts";
import type { DailyClosingReport } from "../../../utils/closing/index.ts";
import { drawBillsPage, drawItemsPage, drawMoneyPage } from "./ledgerPages.ts";
import { colors, column, Paper } from "./paper.ts";
import { drawSummaryPage } from "./summaryPage.ts";
import { drawBanner, pageTop } from "./tables.ts";
import { fmtDateDisplay } from "./words.ts";

const sections: [title: string, draw: (paper: Paper, report: DailyClosingReport) => void | Promise<void>][] = [
  ["PAGE 1 · EXECUTIVE SUMMARY & FINANCIAL ANALYTICS", drawSummaryPage],
  ["PAGE 2 · CHANNEL BREAKDOWN, PORTIONS & COMPLETE ITEMS SOLD", drawItemsPage],
  ["PAGE 3 · CATEGORY SALES, GALLA CASH-IN & EXPENSE LEDGER", drawMoneyPage],
  ["PAGE 4 · COMPLETE CHRONOLOGICAL BILL-BY-BILL SALE REGISTER", drawBillsPage],
];

export async function drawDayBook(report: DailyClosingReport): Promise<Buffer> {
  const paper = new Paper({
    Title: `${report.shopName} - DayBook Report (${report.dateKey})`,
    Author: "Quenvo Rezu · Vornaxa Solutions",
  });
  for (const [at, [title, drawSection]] of sections.entries()) {
    // Each takes as long as several requests of a till, which go first.
    await letOthersIn();
    if (at > 0) paper.doc.addPage();
    drawBanner(paper, pageTop, title);
    await drawSection(paper, report);
  }
  // Only now is it known how many pages there are.
  for (let page = 0; page < paper.pageCount; page++) {
    if (page % 10 === 0) await letOthersIn();
    paper.doc.switchToPage(page);
    drawHeader(paper, report);
    drawFooter(paper, page + 1);
  }
  return paper.finish();
}

/** A picture of the built page, else of its sources. */
const resolvePublicImagePath = (file: string): string | undefined =>
  ["dist", "public"].map((folder) => resolve(join(folder, "images", file))).find((path) => existsSync(path));

function drawHeader(paper: Paper, report: DailyClosingReport): void {
  const logo = resolvePublicImagePath("quenvo-logo.png");
  if (logo) drawImage(paper, logo, 14, 28);
  else paper.text("QUENVO", column.x, 20, { size: 12, isBold: true, color: colors.red });

  const right = { align: "right", width: 349 } as const;
  const phone = report.shopPhone ? ` · Ph: ${report.shopPhone}` : "";
  const date = `DayBook Closing Report · Date: ${fmtDateDisplay(report.dateKey)}${phone}`;
  paper.text(report.shopName, 210, 14, { ...right, size: 11, isBold: true });
  paper.text(date, 210, 29, { ...right, size: 8, color: colors.text });
  if (report.shopAddress) paper.text(report.shopAddress, 210, 40, { ...right, size: 7, color: colors.faint });
  paper.rule(column.x, 56, column.width, colors.red, 1.5);
}

function drawFooter(paper: Paper, page: number): void {
  paper.rule(column.x, 782, column.width, colors.line, 0.75);
  const logo = resolvePublicImagePath("vornaxa-logo.png");
  if (logo) drawImage(paper, logo, 788, 24);
  paper.text("Powered by Vornaxa Solutions", logo ? 122 : column.x, 796, { size: 8, isBold: true });
  const place = `Page ${page} of ${paper.pageCount}  ·  Automated 12:00 AM Settlement`;
  paper.text(place, 330, 796, { size: 8, color: colors.text, align: "right", width: 229 });
}

/** A logo that cannot be read is no reason to leave an owner without his day. */
function drawImage(paper: Paper, path: string, y: number, height: number): void {
  try {
    paper.doc.image(path, column.x, y, { height });
  } catch (error) {
    console.error(`[DayBook] ${path} could not be drawn:`, error);
  }
}
