/** Print jobs: queued for a profile, run against its device's record, and kept with what they printed. */

import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { refused } from "../../shared/refused.ts";
import { checkDeviceConnection } from "./diagnostics.ts";
import {
  audited,
  type HardwareState,
  hardwareBook,
  hasHardwarePermission,
  inBook,
  unauthorized,
} from "./hardwareBook.ts";
import { formatInvoice80mm, formatKotTicket, formatReceipt58mm } from "./slips.ts";
import type {
  HardwareActor,
  HardwareAnswer,
  HardwarePrintPayload,
  PrinterProfile,
  PrintHistoryRecord,
  PrintJob,
  PrintType,
} from "./types.ts";

/**
 * `branchId`, `counterId` and `copies` fall back to the profile's values when left out, and
 * `printType` falls back to "ORIGINAL".
 */
export interface PrintJobRequest {
  printerProfileId: string;
  documentType: string;
  documentId: string;
  payload: HardwarePrintPayload;
  branchId?: string;
  counterId?: string;
  printType?: PrintType;
  copies?: number;
}

type JobAnswer = HardwareAnswer<{ job: PrintJob }>;

export const listPrintJobs = (businessId: string): PrintJob[] => hardwareBook.read(businessId).printJobs;
export const listPrintHistory = (businessId: string): PrintHistoryRecord[] =>
  hardwareBook.read(businessId).printHistory;

/**
 * Names a document in the audit trail, by its number if it has one and otherwise by its id:
 * "INVOICE #INV-1", or "INVOICE #inv1" without a number.
 */
const documentOf = ({ documentType, documentId, payload }: Pick<PrintJob, "documentType" | "documentId" | "payload">) =>
  `${documentType} #${payload.documentNumber || documentId}`;

/**
 * Puts a job in the queue and prints nothing; `executePrintJob` runs it later by its id. The role
 * is checked before the book is touched. The profile is looked up inside the step, so the job is
 * built from the same state it is saved into, and a refusal hands that state back unchanged.
 */
export function createPrintJob(businessId: string, request: PrintJobRequest, actor: HardwareActor): JobAnswer {
  if (!hasHardwarePermission(actor.role, "printer.print")) return unauthorized("create print jobs");
  return inBook<JobAnswer>(businessId, (state) => {
    const { printerProfileId, documentType, documentId, payload, printType = "ORIGINAL" } = request;
    const profile = state.printerProfiles.find(({ id }) => id === printerProfileId);
    if (!profile) return [state, refused("NOT_FOUND", `Printer profile '${printerProfileId}' not found.`)];
    // The fallbacks use `||`, so 0 copies counts as not given: a request for 0 on a profile with 2
    // copies makes a job for 2, and 1 is the last resort. The actor and the payload are stored
    // with the job, so a later run needs neither from its caller.
    const job: PrintJob = {
      id: newId("job", 5),
      businessId,
      branchId: request.branchId || profile.branchId,
      counterId: request.counterId || profile.counterId,
      printerProfileId,
      deviceId: profile.deviceId,
      documentType,
      documentId,
      printType,
      copies: request.copies || profile.copies || 1,
      status: "QUEUED",
      payload,
      retryCount: 0,
      createdAt: nowIso(),
      requestedBy: actor,
    };
    // The trail says PRINT_STARTED when the job is queued. A run adds PRINT_COMPLETED or
    // PRINT_FAILED, and all of them carry the document's id and type.
    const after = audited({ ...state, printJobs: [job, ...state.printJobs] }, businessId, actor, [
      "PRINT_STARTED",
      `Enqueued ${printType} print job for ${documentOf(job)}`,
      { documentId, documentType, metadata: { printJobId: job.id } },
    ]);
    return [after, { success: true, job }];
  });
}

export function createReprintJob(
  businessId: string,
  documentType: string,
  documentId: string,
  printerProfileId: string,
  payload: HardwarePrintPayload,
  actor: HardwareActor,
): JobAnswer {
  const request = { printerProfileId, documentType, documentId, payload, printType: "REPRINT" as const };
  // Permission and profile are checked in here, so a refusal comes back without a job and is
  // passed on with nothing added to the trail. On success the reprint leaves two audit records,
  // PRINT_STARTED and then REPRINT_CREATED in a second step.
  const answer = createPrintJob(businessId, request, actor);
  if (!answer.job) return answer;
  const details = `Triggered reprint for ${documentOf(answer.job)}`;
  return inBook(businessId, (state) => [
    audited(state, businessId, actor, ["REPRINT_CREATED", details, { documentId, documentType }]),
    answer,
  ]);
}

/** `text` is what the paper would carry; nothing sends it there. */
type RunAnswer = HardwareAnswer<{ latencyMs: number; text: string }>;

/** A job can be run again whatever became of it; each run is a line of the history. */
export async function executePrintJob(businessId: string, jobId: string, actor: HardwareActor): Promise<RunAnswer> {
  const { printerProfiles, printTemplates, hardwareDevices, printJobs } = hardwareBook.read(businessId);
  const job = printJobs.find(({ id }) => id === jobId);
  if (!job) return refused("NOT_FOUND", `Print job '${jobId}' not found.`);
  const profile = printerProfiles.find(({ id }) => id === job.printerProfileId);
  if (!profile) {
    const error = "Printer profile missing";
    // The job is marked as failed, but without a profile there is no paper width or printer to
    // record, so no history line is written and `retryCount` stays as it is.
    changeJob(businessId, jobId, () => ({ status: "FAILED", errorMessage: error }));
    return { success: false, error };
  }

  // Saved before the wait below, so that lists read in the meantime show the job as PRINTING.
  changeJob(businessId, jobId, () => ({ status: "PRINTING", startedAt: nowIso() }));
  const template = printTemplates.find(({ id }) => id === profile.templateId);
  const text = textOf(job, profile, template);
  // The device comes from the profile as it is now and not from the job's own `deviceId`, so a
  // queued job follows its profile to another device.
  const device = hardwareDevices.find(({ id }) => id === profile.deviceId) ?? virtualPrinter;
  const { success, latencyMs, error } = await checkDeviceConnection(device);

  // A fresh step after the wait: it works on the book as it stands now. Writing back the lists
  // read at the start would lose whatever was saved while the connection was checked.
  inBook(businessId, (state) => {
    const { documentId, documentType } = job;
    const record: PrintHistoryRecord = {
      id: newId("prnhist", 4),
      printJobId: jobId,
      businessId,
      branchId: job.branchId,
      counterId: job.counterId,
      documentType,
      documentId,
      documentNumber: job.payload.documentNumber,
      printType: job.printType,
      printerName: device.deviceName,
      paperWidth: profile.paperWidth,
      status: success ? "SUCCESS" : "FAILED",
      copies: job.copies,
      userName: actor.name,
      userRole: actor.role,
      timestamp: nowIso(),
      ...(error && { errorMessage: error }),
    };
    // `retryCount` is counted up from the stored job, not from the copy read at the start.
    // `errorMessage` is set to undefined on success because the merge would otherwise keep the
    // message of an earlier failure.
    const ended = withJob(state, jobId, ({ retryCount }) =>
      success
        ? { status: "COMPLETED", completedAt: nowIso(), errorMessage: undefined }
        : { status: "FAILED", errorMessage: error, retryCount: retryCount + 1 },
    );
    // The job's end, its history record and its audit record go into one state, so none of them is
    // saved without the others.
    const after = audited(
      { ...ended, printHistory: [record, ...ended.printHistory] },
      businessId,
      actor,
      success
        ? [
            "PRINT_COMPLETED",
            `Completed print job ${jobId} for ${documentOf(job)}`,
            { documentId, documentType, metadata: { printJobId: jobId } },
          ]
        : ["PRINT_FAILED", `Print job ${jobId} failed: ${error}`, { documentId, documentType, metadata: { error } }],
    );
    return [after, undefined];
  });
  // The text is returned for a failed run too. `error` is left out altogether when there is none,
  // since spreading undefined adds no key.
  return { success, latencyMs, text, ...(error && { error }) };
}

/** For profiles without a device. */
const virtualPrinter = {
  deviceName: "System Virtual Printer",
  connectionType: "SYSTEM_PRINT",
  status: "CONNECTED",
  configuration: {},
} as const;

/** The document as this profile prints it. */
function textOf(
  { documentType, payload }: Pick<PrintJob, "documentType" | "payload">,
  { paperWidth }: Pick<PrinterProfile, "paperWidth">,
  template?: Parameters<typeof formatReceipt58mm>[1],
): string {
  // Checked before the paper width, so a kitchen ticket has one layout on any paper and takes no
  // template. Of the rest, 58MM has its own layout and every other width, A4 included, gets the 80
  // mm one.
  if (documentType === "KOT") return formatKotTicket(payload);
  return paperWidth === "58MM" ? formatReceipt58mm(payload, template) : formatInvoice80mm(payload, template);
}

/**
 * A function and not a plain value, so that a change can be worked out from the stored job, as
 * `retryCount` is.
 */
type JobChange = (job: PrintJob) => Partial<PrintJob>;

/**
 * Merges the change over the matching job and keeps the list's order. An unknown id changes no job
 * and raises no error.
 */
const withJob = (state: HardwareState, jobId: string, change: JobChange): HardwareState => ({
  ...state,
  printJobs: state.printJobs.map((job) => (job.id === jobId ? { ...job, ...change(job) } : job)),
});

const changeJob = (businessId: string, jobId: string, change: JobChange): void =>
  inBook(businessId, (state) => [withJob(state, jobId, change), undefined]);
