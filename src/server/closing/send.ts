/** Sends one shop's closing to its owner: by e-mail and over the shop's own WhatsApp, each with the day-book. */
import { isDatabaseConfigured } from "../../db/client.ts";
import { PostgresRepositoryAdapter } from "../../db/repositories/index.ts";
import { chatLinkTo } from "../../shared/phones.ts";
import type { WhatsAppSendResult } from "../../shared/whatsapp.ts";
import { type DailyClosingReport, dayBookFileName, type RestaurantBooks } from "../../utils/closing/index.ts";
import { whoStillBelongs } from "../accounts/formerStaff.ts";
import { readShopOwner } from "../accounts/shopOwner.ts";
import { refuse } from "../http/route.ts";
import { type EmailSendResult, sendTransactionalEmail } from "../mail/emailMailer.ts";
import { readBooks } from "../restaurant/snapshots.ts";
import {
  getTenantWhatsAppButtonConfig,
  realPhone,
  sendWhatsAppDocumentMessage,
  sendWhatsAppTextMessage,
} from "../whatsapp/index.ts";
import { saveClosingPdfToArchive } from "./archive.ts";
import { generateDayBookPdfBuffer } from "./dayBook/index.ts";
import { formatClosingReportEmailHtml, formatClosingReportWhatsAppText, rupees } from "./messages.ts";
import { compileDailyClosingReport } from "./report.ts";

export interface ClosingOverrides {
  emailOverride?: string;
  whatsappOverride?: string;
}

export interface ClosingSendResult {
  report: DailyClosingReport;
  pdfGenerated: boolean;
  pdfArchivePath: string | null;
  emailSent: boolean;
  emailProvider: EmailSendResult["provider"] | "SKIPPED";
  emailTarget: string | null;
  whatsappSent: boolean;
  whatsappPdfSent: boolean;
  whatsappProvider: WhatsAppSendResult["provider"] | "NO_PHONE";
  whatsappTarget: string | null;
  /** Opens a chat that carries the text, for when nothing could be sent. */
  whatsappFallbackUrl: string;
}

/** Fails only when the day cannot be compiled; what did not reach the owner is told in the result. */
export async function sendDailyClosingReport(
  tenantId: string,
  dayKey?: string,
  overrides: ClosingOverrides = {},
): Promise<ClosingSendResult> {
  const report = await compileDailyClosingReport(tenantId, dayKey);
  const { email, phone } = await findRecipients(tenantId, overrides);
  const letter: Letter = {
    tenantId,
    report,
    text: formatClosingReportWhatsAppText(report),
    fileName: dayBookFileName(report.shopName, report.dateKey),
    ...(await drawAndKeep(tenantId, report)),
  };
  const mailed = email ? await mail(letter, email) : undefined;
  const sent = phone ? await sendWhatsAppTextMessage(tenantId, phone, letter.text) : undefined;
  const isPdfSent = phone ? await sendDayBook(letter, phone) : false;
  return {
    report,
    pdfGenerated: Boolean(letter.pdf),
    pdfArchivePath: letter.archivePath,
    emailSent: mailed?.delivered ?? false,
    emailProvider: mailed?.provider ?? "SKIPPED",
    emailTarget: email || null,
    whatsappSent: Boolean(sent?.sent) || isPdfSent,
    whatsappPdfSent: isPdfSent,
    whatsappProvider: sent?.provider ?? "NO_PHONE",
    whatsappTarget: phone || null,
    whatsappFallbackUrl: sent?.fallbackUrl ?? chatLinkTo("", letter.text),
  };
}

interface Letter {
  tenantId: string;
  report: DailyClosingReport;
  text: string;
  fileName: string;
  pdf?: Buffer;
  archivePath: string | null;
}

const shops = new PostgresRepositoryAdapter("tenant");

/** The first that was given: for this send, in the shop's settings, on its bills, in its account, by its owner. */
async function findRecipients(tenantId: string, { emailOverride, whatsappOverride }: ClosingOverrides) {
  const config = await getTenantWhatsAppButtonConfig(tenantId);
  const { restaurantMeta } = await readBooks(tenantId, ["restaurantMeta"]).catch((): RestaurantBooks => ({}));
  const [shop, owner] = await readAccount(tenantId);
  const first = (...candidates: (string | null | undefined)[]) =>
    candidates.map((candidate) => candidate?.trim() ?? "").find(Boolean) ?? "";
  const belongs = await whoStillBelongs(tenantId);
  const known = [...[config.ownerEmail, restaurantMeta?.ownerEmail, shop?.email].filter(belongs), owner?.email];
  // The mailbox serves every shop: whoever may send a report may not write to strangers with it.
  const wanted = emailOverride?.trim().toLowerCase();
  const isKnown = known.some((address) => address?.trim().toLowerCase() === wanted);
  if (wanted && !isKnown) refuse(400, "UNKNOWN_RECIPIENT", "Reports go to the addresses that the shop has registered.");
  const registered = [config.ownerWhatsAppPhone, restaurantMeta?.phone, shop?.phone].filter(belongs);
  const phones = [whatsappOverride, ...registered, owner?.phoneNumber];
  // Behind the sample shop's number is a stranger.
  return { email: first(emailOverride, ...known), phone: first(...phones.map((phone) => realPhone(phone ?? ""))) };
}

async function readAccount(tenantId: string) {
  if (!isDatabaseConfigured) return [];
  return Promise.all([shops.findById(tenantId), readShopOwner(tenantId)]).catch(() => []);
}

/** Without the day-book the figures still go out. */
async function drawAndKeep(tenantId: string, report: DailyClosingReport): Promise<Pick<Letter, "pdf" | "archivePath">> {
  let pdf: Buffer | undefined;
  try {
    pdf = await generateDayBookPdfBuffer(report);
    return { pdf, archivePath: await saveClosingPdfToArchive(tenantId, report.dateKey, pdf) };
  } catch (error) {
    console.warn(`[DailyClosing] Failed generating DayBook PDF for ${tenantId} (${report.dateKey}):`, error);
    return { pdf, archivePath: null };
  }
}

const mail = ({ report, text, fileName, pdf }: Letter, to: string): Promise<EmailSendResult> =>
  sendTransactionalEmail({
    to,
    subject: `${report.shopName} — 4-Page DayBook Closing Report (${report.dateKey})`,
    html: formatClosingReportEmailHtml(report),
    text,
    ...(pdf && { attachments: [{ filename: fileName, content: pdf, contentType: "application/pdf" }] }),
  });

async function sendDayBook({ tenantId, report, fileName, pdf }: Letter, phone: string): Promise<boolean> {
  if (!pdf) return false;
  const caption = `${report.shopName} — 4-Page DayBook PDF (${report.dateKey}) | Sales: ${rupees(report.billedSales)}`;
  const document = { content: pdf, fileName, mimeType: "application/pdf", caption };
  return (await sendWhatsAppDocumentMessage(tenantId, phone, document)).sent;
}
