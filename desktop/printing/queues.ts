/** The system's print queues, and slips printed on them without a dialog. */
import type { HtmlPrintJob, PrintQueue } from "../host.ts";
import { desktop, openMainWindow } from "../state.ts";
import { asText, classifyThermalMeta, type ThermalMeta } from "./names.ts";

export interface PrinterQueueInfo extends ThermalMeta {
  name: string;
  displayName: string;
  isDefault: boolean;
}

/** Empty without an open window or when the system does not answer. */
export async function systemQueues(): Promise<PrintQueue[]> {
  if (!openMainWindow()) return [];
  return desktop()
    .host.printQueues()
    .catch(() => []);
}

export const labelOf = ({ displayName, name }: PrintQueue): string => (displayName || name).trim();

export async function listPrinters(): Promise<PrinterQueueInfo[]> {
  const queues = (await systemQueues()).map((queue) => {
    const displayName = labelOf(queue);
    return { name: queue.name, displayName, isDefault: !!queue.isDefault, ...classifyThermalMeta(displayName) };
  });
  return queues.sort(
    byFirst(
      (queue) => queue.isLikelyThermal,
      (queue) => queue.isDefault,
      (queue) => queue.displayName,
    ),
  );
}

/** Those that a question is true for come first; a text orders the rest by the alphabet. */
export function byFirst<T>(...questions: ((item: T) => boolean | string)[]): (a: T, b: T) => number {
  return (a, b) => {
    for (const question of questions) {
      const left = question(a);
      const right = question(b);
      const order = typeof left === "string" ? left.localeCompare(String(right)) : Number(right) - Number(left);
      if (order !== 0) return order;
    }
    return 0;
  };
}

export interface PrintAnswer {
  success: boolean;
  error?: string;
}

const answerLimitMs = 15_000;

/** Only the first outcome counts: an answer after the time limit changes nothing any more. */
export async function printHtmlToQueue(job: HtmlPrintJob, usualError: string): Promise<PrintAnswer> {
  const limit = new AbortController();
  let timer: NodeJS.Timeout | undefined;
  const tooLate = new Promise<string>((resolve) => {
    timer = setTimeout(() => resolve("Printer response timed out."), answerLimitMs);
  });
  try {
    const error = await Promise.race([desktop().host.printHtml(job, limit.signal), tooLate]);
    return error === undefined ? { success: true } : { success: false, error: error || usualError };
  } catch (error) {
    return { success: false, error: (error as Error).message || usualError };
  } finally {
    clearTimeout(timer);
    limit.abort();
  }
}

export async function systemSilentPrint(job?: {
  deviceName?: string;
  html?: string;
  paperWidth?: string;
}): Promise<PrintAnswer> {
  if (!asText(job?.deviceName) || !job?.html)
    return { success: false, error: "Missing printer deviceName or receipt HTML." };
  const width = job.paperWidth === "58mm" ? 384 : 576;
  return printHtmlToQueue(
    { queue: asText(job.deviceName), html: job.html, width, height: 800 },
    "Silent print failed.",
  );
}
