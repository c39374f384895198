/** Bytes straight to a printer of the shop's network. */
import { type LanPrinterFailure, sendToLanPrinter } from "../../src/utils/printing/transports/lanPrinter.ts";
import { asText } from "./names.ts";

export interface NetworkPrintAnswer {
  success: boolean;
  bytesSent?: number;
  error?: string;
  /** A part of the slip may lie on the paper. */
  partlyPrinted?: boolean;
}

/**
 * Sends the decoded bytes in one call and reports a failed send in the answer instead of
 * rejecting.
 */
export async function networkPrint(job?: {
  host?: string;
  port?: number | string;
  rawBase64?: string;
}): Promise<NetworkPrintAnswer> {
  const host = asText(job?.host);
  // A missing, zero or unreadable port falls back to 9100, while the text "9101" becomes 9101.
  const port = Number(job?.port) || 9100;
  if (!host || !job?.rawBase64) return { success: false, error: "Missing printer host or ESC/POS data." };
  const bytes = Buffer.from(job.rawBase64, "base64");
  try {
    await sendToLanPrinter(host, port, bytes);
    // Counts decoded bytes, not base64 characters: "c2xpcA==" is 4.
    return { success: true, bytesSent: bytes.length };
  } catch (failure) {
    const { reason, message, partlyPrinted } = failure as LanPrinterFailure;
    const error =
      reason === "silence" ? `Printer timeout at ${host}:${port}` : message || `Failed connecting to ${host}:${port}`;
    // The key is present only when it is true, so other failures carry no partlyPrinted at all.
    return { success: false, error, ...(partlyPrinted && { partlyPrinted }) };
  }
}
