/** What the hub would do in Google's apps: names, ids and addresses as they would come back. Nothing is sent there. */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { toLocalDateKey } from "../../shared/days.ts";
import { newId } from "../../shared/ids.ts";
import { markup } from "../../shared/markup.ts";
import { groupIndian } from "../../shared/money.ts";
import { byEngine, IntegrationAuditLogger } from "./auditLog.ts";
import { IntegrationUsageTracker } from "./usage.ts";

const drive = "https://drive.google.com/drive";
const docs = "https://docs.google.com";
const calendar = "https://calendar.google.com/calendar/event";

/**
 * The order matters, because the position becomes part of the folder id: the first ends in _1, the
 * fifth in _5. A name put in the middle shifts the ids after it. The count is also written out in
 * the audit text below, and the 6 calls match one root plus these five.
 */
const subFolders = [
  "01_Tax_Invoices",
  "02_Purchase_Bills",
  "03_GST_Returns_Filings",
  "04_Financial_Reports",
  "05_System_Backups",
];

export interface SalesRecord {
  invoiceNo: string;
  date: string;
  customerName: string;
  subtotal: number;
  cgst: number;
  sgst: number;
  igst: number;
  total: number;
  paymentMode: string;
}

export interface FormResponse {
  respondentEmail: string;
  customerName: string;
  phone: string;
  inquiryDetails: string;
  submittedAt: string;
}

export const GoogleWorkspaceAdapters = {
  // The ids come from the business id alone, so a second call gives the same folders and links
  // again, with new creation times. Usage and audit log count that second call too.
  async createBusinessFolderHierarchy(businessId: string, businessName: string) {
    // Root and subfolders share this shape; a subfolder only adds the id of the root as its
    // parent.
    const folder = (id: string, name: string) => ({
      id,
      name,
      webViewLink: `${drive}/folders/${id}`,
      createdAt: nowIso(),
    });
    const rootFolder = folder(`fld_root_${businessId}`, `Tolvenu OS - ${businessName}`);
    IntegrationUsageTracker.recordUsage({ businessId, providerId: "google_drive", apiCalls: 6, exports: 1 });
    const details = `Created Google Drive root directory '${rootFolder.name}' and 5 standard tax/accounting subdirectories.`;
    dispatched(businessId, "google_drive", ["DRIVE_ADAPTER", "Google Drive Adapter"], details);
    return {
      rootFolder,
      subFolders: subFolders.map((name, at) => ({
        ...folder(`fld_sub_${businessId}_${at + 1}`, name),
        parentId: rootFolder.id,
      })),
    };
  },

  // Works from the description of a file, not its content. The given size is added to the stored
  // bytes of the month, and each call makes a new id, so the same file given twice counts twice.
  async uploadDocumentToDrive(file: {
    businessId: string;
    fileName: string;
    folderId: string;
    mimeType: string;
    dataSizeBytes: number;
  }) {
    const { businessId, fileName: name, folderId, mimeType, dataSizeBytes: sizeBytes } = file;
    const usage = { apiCalls: 1, storageBytes: sizeBytes, exports: 1 };
    IntegrationUsageTracker.recordUsage({ businessId, providerId: "google_drive", ...usage });
    const id = newId("file_drv", 4);
    const webViewLink = `https://drive.google.com/file/d/${id}/view`;
    return { id, name, folderId, mimeType, sizeBytes, webViewLink, uploadedAt: nowIso() };
  },

  // Of the sales records only their number is used, for the answer and the audit text. An empty
  // list is no error: it gives a rowCount of 0 and still counts as an export.
  async exportSalesRegisterToSheets({
    businessId,
    salesRecords,
  }: {
    businessId: string;
    businessName: string;
    salesRecords: readonly SalesRecord[];
  }) {
    // The time in milliseconds sets this export apart from earlier ones of the same business.
    const sheetId = `sht_sales_${businessId}_${nowMs()}`;
    const sheetUrl = `${docs}/spreadsheets/d/${sheetId}/edit`;
    const rowCount = salesRecords.length;
    IntegrationUsageTracker.recordUsage({ businessId, providerId: "google_sheets", apiCalls: 2, exports: 1 });
    const details = `Exported Sales Register (${rowCount} rows) to Google Sheets URL: ${sheetUrl}`;
    dispatched(businessId, "google_sheets", ["SHEETS_ADAPTER", "Google Sheets Adapter"], details);
    return { sheetId, sheetUrl, rowCount };
  },

  // Builds the mail and hands it back to the caller. The message is counted here, when it is
  // prepared, so preparing the same invoice twice counts two messages.
  prepareInvoiceEmail(invoice: {
    businessId: string;
    merchantName: string;
    customerName: string;
    customerEmail: string;
    invoiceNo: string;
    amount: number;
  }) {
    const { businessId, merchantName, customerEmail: to, invoiceNo } = invoice;
    IntegrationUsageTracker.recordUsage({ businessId, providerId: "google_gmail", apiCalls: 1, messages: 1 });
    return {
      subject: `Tax Invoice #${invoiceNo} from ${merchantName}`,
      to,
      bodyHtml: invoiceMail(invoice),
      draftId: `gm_draft_${nowMs()}`,
    };
  },

  // The date goes into the audit text just as it was given. It is neither parsed nor checked here,
  // and the answer does not repeat it.
  async scheduleCalendarEvent({
    businessId,
    title,
    eventDate,
  }: {
    businessId: string;
    title: string;
    description: string;
    eventDate: string;
  }) {
    const eventId = `cal_evt_${nowMs()}`;
    IntegrationUsageTracker.recordUsage({ businessId, providerId: "google_calendar", apiCalls: 1 });
    const details = `Scheduled calendar event '${title}' for date ${eventDate}`;
    dispatched(businessId, "google_calendar", ["CALENDAR_ADAPTER", "Google Calendar Adapter"], details);
    return { eventId, htmlLink: `${calendar}?eid=${eventId}` };
  },

  // The document type becomes part of the id in lower case: INVOICE gives an id that begins with
  // doc_invoice_.
  async generateGoogleDoc({
    businessId,
    documentType,
  }: {
    businessId: string;
    title: string;
    documentType: string;
    contentSummary: string;
  }) {
    const docId = `doc_${documentType.toLowerCase()}_${nowMs()}`;
    IntegrationUsageTracker.recordUsage({ businessId, providerId: "google_docs", apiCalls: 2, exports: 1 });
    return { docId, docUrl: `${docs}/document/d/${docId}/edit` };
  },

  // One call counts as one sync, however many responses it brings. The audit text gets their
  // number and the form id only, so names, phone numbers and mail addresses stay out of the log.
  async ingestGoogleFormResponses({
    businessId,
    formId,
    responses,
  }: {
    businessId: string;
    formId: string;
    responses: readonly FormResponse[];
  }) {
    IntegrationUsageTracker.recordUsage({ businessId, providerId: "google_forms", apiCalls: 1, syncs: 1 });
    const details = `Ingested ${responses.length} responses from Form ID: ${formId} into customer CRM queue.`;
    dispatched(businessId, "google_forms", ["FORMS_ADAPTER", "Google Forms Adapter"], details);
    return { importedCount: responses.length };
  },
};

/** Written down for each action that would reach a provider. */
export function dispatched(
  businessId: string,
  providerId: string,
  [actorId, actorName]: readonly [id: string, name: string],
  details: string,
): void {
  // The actor is the adapter itself and not a user, which is why callers pass an id and a name of
  // their own. The status is fixed, so call this only once the action has gone through.
  const actor = byEngine(actorId, actorName);
  const action = "ACTION_DISPATCHED";
  IntegrationAuditLogger.log({ businessId, providerId, ...actor, action, status: "SUCCESS", details });
}

/**
 * The part of an invoice that the mail text needs. prepareInvoiceEmail passes its whole argument,
 * which fits because it has these fields among others.
 */
interface InvoiceMail {
  merchantName: string;
  customerName: string;
  invoiceNo: string;
  amount: number;
}

function invoiceMail({ merchantName, customerName, invoiceNo, amount }: InvoiceMail): string {
  // Made once and used in both the sentence and the table, so the two amounts cannot differ.
  const total = `₹${groupIndian(amount, "paise")}`;
  // Turns year-month-day into day/month/year. It is the day on which the mail is built, as no
  // invoice date is passed in.
  const today = toLocalDateKey().split("-").reverse().join("/");
  const row = (name: string, value: string) =>
    markup`<tr><td style="padding:4px 0">${name}</td><td style="padding:4px 0;text-align:right"><b>${value}</b></td></tr>`;
  // The rows go into the outer template as a list, without being joined here, so putting them
  // together is left to markup. Only the toString at the end makes the plain string that callers
  // get.
  const rows = [row("Invoice Number:", `#${invoiceNo}`), row("Total Amount:", total), row("Date:", today)];
  return markup`<div style="max-width:600px;font-family:sans-serif;color:#18171f">
<div style="padding:16px;background:#18171f;color:#fff"><h1 style="margin:0;font-size:20px">${merchantName}</h1><p style="margin:4px 0 0">Tax Invoice Confirmation</p></div>
<div style="padding:16px"><p>Dear <b>${customerName}</b>,</p>
<p>Thank you for your business. Please find attached your tax invoice <b>#${invoiceNo}</b> for <b>${total}</b>.</p>
<table style="width:100%;padding:12px;background:#f7f7fa">${rows}</table>
<p style="font-size:12px;color:#55545f">This is a computer-generated tax invoice issued via Tolvenu OS.</p></div>
</div>`.toString();
}
