/** The bytes by which a 58 mm or 80 mm receipt printer prints a slip; page and server build them alike. */
import type { PrintedClock } from "./moment.ts";
import { cutFeedLines } from "./receiptFacts.ts";
import { columnsOf, formatEscPosReceiptLines } from "./receiptLines.ts";
import { encodeAscii, wrapText } from "./textLines.ts";
import type { PaperWidth, ReceiptFraming, ReceiptPayload } from "./types.ts";

const ESC = 0x1b;
const GS = 0x1d;
const lineFeed = 0x0a;

const initialise = [ESC, 0x40];
const align = (where: "left" | "centre") => [ESC, 0x61, where === "left" ? 0 : 1];
const emphasis = (on: boolean) => [ESC, 0x45, on ? 1 : 0];
const doubleStrike = (on: boolean) => [ESC, 0x47, on ? 1 : 0];
const feedAndCut = [GS, 0x56, 0x42, 0];

export function buildEscPosReceiptBytes(
  payload: ReceiptPayload,
  paperWidth: PaperWidth = "80mm",
  framing: ReceiptFraming | undefined = payload.framing,
  clock: PrintedClock = "device",
): Uint8Array {
  const lines = formatEscPosReceiptLines(payload, paperWidth, clock);
  const isDark = framing?.printBrightness === "DARK";
  const [shopName, ...otherHeaderLines] = lines.headerLines;
  const cols = columnsOf(paperWidth);
  const print = (texts: readonly string[]) => texts.flatMap((text) => [...encodeAscii(text), lineFeed]);
  // A printer breaks a long line wherever the paper ends, also inside a number.
  const printWrapped = (texts: readonly string[]) => print(texts.flatMap((text) => wrapText(text, cols)));

  return Uint8Array.from([
    ...initialise,
    ...(isDark ? doubleStrike(true) : []),
    ...align("centre"),
    ...(shopName === undefined
      ? []
      : [...emphasis(true), ...printWrapped([shopName]), ...emphasis(isDark), ...printWrapped(otherHeaderLines)]),
    // The printer centres by itself; blanks in front would push the title to the right.
    ...print(lines.bannerLines.map((line) => line.trim())),
    ...align("left"),
    ...print(lines.bodyLines),
    ...(lines.grandTotalLine ? [...emphasis(true), ...print([lines.grandTotalLine]), ...emphasis(false)] : []),
    ...print(lines.postTotalLines),
    ...(lines.footerLines.length > 0 ? [...align("centre"), ...printWrapped(lines.footerLines)] : []),
    ...(isDark ? doubleStrike(false) : []),
    ...Array<number>(cutFeedLines(framing)).fill(lineFeed),
    ...feedAndCut,
  ]);
}
