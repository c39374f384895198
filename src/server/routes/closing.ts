/** The owner's evening: the day's report, its PDF, the days that were kept, and sending it now. */
import { type DayKey, isDay } from "../../shared/days.ts";
import { type DailyClosingReport, dayBookFileName } from "../../utils/closing/index.ts";
import { isAllowedAgain } from "../accounts/guessing.ts";
import { listArchivedClosingPdfDates, readArchivedClosingPdf, saveClosingPdfToArchive } from "../closing/archive.ts";
import { generateDayBookPdfBuffer } from "../closing/dayBook/index.ts";
import { compileDailyClosingReport } from "../closing/report.ts";
import { sendDailyClosingReport } from "../closing/send.ts";
import { type Call, type Route, refuse, routesOf } from "../http/route.ts";

const route = routesOf("/api/tenants", { modules: ["REPORTS_CLOSING"] });

export const closingRoutes: Route[] = [
  route("GET /closing-report", "CLOSING_REPORT_FAILED", async ({ tenant, query }) => ({
    report: await compileDailyClosingReport(tenant.tenantId, readDay(query.date, "CLOSING_REPORT_FAILED")),
  })),
  route("GET /closing-report/pdf", "DAYBOOK_PDF_FAILED", sendPdf),
  route("GET /closing-report/archive", "ARCHIVE_LIST_FAILED", async ({ tenant }) => ({
    dates: await listArchivedClosingPdfDates(tenant.tenantId),
  })),
  route("POST /closing-report/send-test", "CLOSING_SEND_FAILED", async ({ tenant, body }) => {
    const day = readDay(text(body.date), "CLOSING_SEND_FAILED");
    await requireRoomInMailbox(tenant.tenantId);
    return {
      ...(await sendDailyClosingReport(tenant.tenantId, day, {
        emailOverride: text(body.email),
        whatsappOverride: text(body.whatsappPhone),
      })),
    };
  }),
];

const sendsPerHour = 40;

/** Everybody's codes and reports leave through one mailbox, which its provider closes after a few hundred mails a day. */
async function requireRoomInMailbox(tenantId: string): Promise<void> {
  if (await isAllowedAgain(`closing report ${tenantId}`, sendsPerHour, 60 * 60_000)) return;
  refuse(429, "RATE_LIMIT_EXCEEDED", "40 reports were sent within the hour. Please send the next one later.");
}

/** Nothing: today. */
function readDay(date: string | undefined, code: string): DayKey | undefined {
  if (date && !isDay(date)) refuse(400, code, "The report's date must be a day such as 2026-12-31.");
  return date;
}

const text = (value: unknown): string | undefined => (typeof value === "string" ? value : undefined);

async function sendPdf({ tenant, query, response }: Call): Promise<undefined> {
  const report = await compileDailyClosingReport(tenant.tenantId, readDay(query.date, "DAYBOOK_PDF_FAILED"));
  const pdf = await dayBookOf(tenant.tenantId, report);
  response.status(200).set({
    "Content-Type": "application/pdf",
    "Content-Disposition": `attachment; filename="${dayBookFileName(report.shopName, report.dateKey)}"`,
    "Content-Length": String(pdf.length),
  });
  response.end(pdf);
}

/** After a data reset the books know nothing of the day, but its day-book was kept. */
async function dayBookOf(tenantId: string, report: DailyClosingReport): Promise<Buffer> {
  const kept = isEmptyDay(report) ? await readArchivedClosingPdf(tenantId, report.dateKey) : undefined;
  if (kept) return kept;
  const pdf = await generateDayBookPdfBuffer(report);
  await saveClosingPdfToArchive(tenantId, report.dateKey, pdf).catch((error) => {
    console.error(`[DailyClosing] The day-book of ${tenantId} (${report.dateKey}) could not be kept:`, error);
  });
  return pdf;
}

const isEmptyDay = (report: DailyClosingReport): boolean =>
  report.cashInflow === 0 &&
  report.upiInflow === 0 &&
  [
    report.bills,
    report.recoveryEntries,
    report.gallaEntries,
    report.expenses,
    report.rawPurchases,
    report.vendorPayouts,
    report.staffPayouts,
  ].every((list) => list.length === 0);
