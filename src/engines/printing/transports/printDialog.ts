/** The system's print dialog, and the page size that a roll of paper needs. */
import { standStill } from "../../../utils/documents/index.ts";
import type { PaperWidth } from "../../../utils/printing/types.ts";

export interface PrintResult {
  ok: boolean;
  /** For the person at the counter. */
  message: string;
  /** What the counter's own printer gave of the slip before the dialog stood in for it. */
  onPaper?: "none" | "part";
}

/** Opens the print dialog for a document and answers at once; the cashier goes on from there. */
export function printHtmlViaBrowser(html: string, paperWidth: PaperWidth = "80mm"): PrintResult {
  if (typeof document === "undefined") return { ok: false, message: "Printing unavailable outside browser." };
  void printInFrame(html, (slip) => pageRule(slip, paperWidth));
  return { ok: true, message: `Opened ${paperWidth} USB / System Print dialog.` };
}

/** The dialog for a document that stands nowhere on the screen; `pageRuleOf` gives it a page of its own size. */
export async function printInFrame(html: string, pageRuleOf?: (document: Document) => string): Promise<void> {
  const frame = await hiddenFrame(html);
  const page = frame.contentWindow;
  if (!page) return frame.remove();
  const rule = page.document.createElement("style");
  rule.textContent = pageRuleOf?.(page.document) ?? "";
  page.document.head.append(rule);
  // Removing the frame earlier would close the dialog, or print an empty page.
  page.addEventListener("afterprint", () => setTimeout(() => frame.remove(), 1200), { once: true });
  await standStill(() => {
    const focused = document.activeElement;
    // The next key is for the counter again, and not for the slip.
    page.addEventListener("afterprint", () => giveFocusBack(frame, focused), { once: true });
    // Whoever types the next customer's quantity meanwhile goes on typing.
    if (!focused?.matches("input, textarea")) page.focus();
    page.print();
    // Where nothing can print, no dialog opens and nobody says that it closed. A counter stays open for weeks.
    giveFocusBack(frame, focused);
    setTimeout(() => frame.remove(), longestDialogMs);
  });
}

const longestDialogMs = 10 * 60_000;

function giveFocusBack(frame: HTMLIFrameElement, focused: Element | null): void {
  if (document.activeElement !== frame) return;
  frame.blur();
  if (focused instanceof HTMLElement) focused.focus({ preventScroll: true });
}

/** The document with a page exactly as long as the slip, so that a driver neither cuts nor feeds blank paper. */
export async function asLongAsItsText(html: string, paperWidth: PaperWidth): Promise<string> {
  if (typeof document === "undefined") return html;
  const frame = await hiddenFrame(html);
  const rule = frame.contentDocument ? pageRule(frame.contentDocument, paperWidth) : "";
  frame.remove();
  return html.replace("</head>", `<style>${rule}</style></head>`);
}

function pageRule(slip: Document, paperWidth: PaperWidth): string {
  // A logo still on its way gets the room that it may take.
  const awaited = [...slip.images].filter((image) => !image.complete);
  const awaitedPx = awaited.reduce((height, image) => height + Number.parseFloat(getComputedStyle(image).maxHeight), 0);
  const heightPx = slip.body.getBoundingClientRect().height + (awaitedPx || 0);
  const heightMm = Math.ceil((heightPx * 25.4) / 96) + 1;
  return `@page{margin:0;size:${paperWidth} ${heightMm}mm}`;
}

/** A logo from a slow address must not hold up the bill for longer than this. */
const imagesLimitMs = 1500;
const settleMs = 120;

export async function hiddenFrame(html: string): Promise<HTMLIFrameElement> {
  const frame = document.createElement("iframe");
  frame.title = "Print";
  frame.ariaHidden = "true";
  frame.style.cssText = "position:fixed;right:0;bottom:0;width:0;height:0;border:0";
  const loaded = new Promise((resume) => frame.addEventListener("load", resume, { once: true }));
  frame.srcdoc = html;
  document.body.append(frame);
  await Promise.race([loaded, new Promise((resume) => setTimeout(resume, imagesLimitMs))]);
  await new Promise((resume) => setTimeout(resume, settleMs));
  return frame;
}
