/** Sheets that are printed from a window of their own: table cards, booking slips. */
import { type Markup, markup } from "../../shared/markup.ts";
import { standStill } from "../../utils/documents/index.ts";
import { detectRuntimePlatform } from "../../utils/platform.ts";
import { printInFrame } from "./transports/printDialog.ts";

/**
 * Opens a window with a document and its print dialog. False when the browser has blocked the window.
 * The body comes from `markup`, which escapes what people typed; styles may stand in it.
 */
export function printWindow(title: string, body: Markup, size: { width: number; height: number }): boolean {
  const html = `<!DOCTYPE html>${markup`<html><head><meta charset="utf-8"><title>${title}</title></head><body>${body}</body></html>`}`;
  if (detectRuntimePlatform() === "DESKTOP_SHELL") {
    // The desktop program has one window and opens no other.
    void printInFrame(html);
    return true;
  }
  const sheet = window.open("", "_blank", `width=${size.width},height=${size.height}`);
  if (!sheet) return false;
  sheet.document.open();
  sheet.document.write(html);
  sheet.document.close();
  // The browser stops the counter's own page too while this window's dialog is open.
  const print = () => setTimeout(() => void standStill(() => sheet.print()), 250);
  if (sheet.document.readyState === "complete") print();
  else sheet.addEventListener("load", print, { once: true });
  return true;
}
