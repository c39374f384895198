/** Fills a restaurant's menu from its printed card: a photo, a PDF, a text file or pasted lines. Nothing is stored. */
import { dayMs } from "../../shared/clock.ts";
import { isAllowedAgain } from "../accounts/guessing.ts";
import { wholeBooks } from "../http/body.ts";
import { type Call, Refusal, type Route, refuse } from "../http/route.ts";
import { mayAsk } from "../paidKeys.ts";
import { parseTextLinesFallback } from "../restaurant/menuCard/lines.ts";
import { scanWithModel } from "../restaurant/menuCard/model.ts";
import { extractPdfTextNative } from "../restaurant/menuCard/pdfText.ts";
import { settings } from "../settings.ts";

export const menuScanRoutes: Route[] = [
  {
    method: "POST",
    path: "/api/tenants/menu/scan-card",
    guard: { modules: ["MENU_CATEGORIES"] },
    largestBody: wholeBooks,
    longestText: wholeBooks,
    handle: scanCard,
    failureCode: "MENU_SCAN_FAILED",
  },
];

/** The longest menu is a few pages; a text beyond this is something else. */
const longestText = 500_000;

const textOf = (value: unknown): string => (typeof value === "string" ? value.trim() : "");

function itemsIn(text: string) {
  if (text.length > longestText) refuse(413, "PAYLOAD_TOO_LARGE", "This text is far longer than a menu card.");
  return parseTextLinesFallback(text);
}

/** The model answers on the operator's account. The longest menu has some thirty pages. */
const scansPerDay = 60;

async function scanCard({ body, tenant, request }: Call) {
  const file = textOf(body.fileBase64);
  const mimeType = textOf(body.mimeType).toLowerCase();
  const menuText = textOf(body.menuText);
  if (menuText && !file) return { source: "TEXT_PARSER", items: itemsIn(menuText) };
  if (!file || !mimeType) {
    refuse(400, "VALIDATION_ERROR", "Upload a menu card Photo (JPG/PNG/WEBP), PDF, or paste menu text.");
  }
  const base64 = file.slice(file.lastIndexOf(",") + 1).trim();
  if (mimeType === "text/plain" || mimeType === "text/csv") {
    return { source: "TEXT_FILE", items: itemsIn(Buffer.from(base64, "base64").toString("utf8")) };
  }
  const apiKey = settings.geminiApiKey;
  const isModelFree =
    apiKey &&
    (await isAllowedAgain(`menu scans ${tenant.tenantId}`, scansPerDay, dayMs)) &&
    (await mayAsk("the model", request));
  if (isModelFree) {
    const items = await scanWithModel(apiKey, mimeType, base64).catch(logged);
    return { source: "GEMINI_VISION", count: items.length, items };
  }
  const found = mimeType === "application/pdf" ? await pdfItems(base64) : [];
  if (Array.isArray(found) && found.length > 0) return { source: "PDF_NATIVE_PARSER", items: found };
  const items = itemsIn(menuText);
  if (items.length > 0) return { source: "TEXT_PARSER", items };
  if (apiKey) {
    const message = "No more pages can be scanned today. Please go on tomorrow; pasted menu text works at once.";
    refuse(429, "MENU_SCAN_LIMIT", message);
  }
  if (found instanceof Refusal) throw found;
  return refuse(
    400,
    "AI_SCANNER_NOT_CONFIGURED",
    'Image OCR needs GEMINI_API_KEY on the server, or use a text-based PDF / paste menu lines below (e.g. "Butter Chicken 180 / 320") to auto-parse instantly.',
  );
}

/** A file that is refused may still have come with pasted lines that can be read. */
async function pdfItems(base64: string) {
  try {
    return itemsIn(await extractPdfTextNative(Buffer.from(base64, "base64")));
  } catch (error) {
    if (error instanceof Refusal) return error;
    throw error;
  }
}

function logged(error: unknown): never {
  console.error("[Menu Scan Card Error]:", error instanceof Error ? error.message : error);
  throw new Error(
    error instanceof Error && !(error instanceof SyntaxError) && error.message
      ? error.message
      : "Unable to scan menu card. Try a clearer photo or paste menu text.",
  );
}
