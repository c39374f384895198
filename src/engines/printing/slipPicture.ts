/** A slip as a picture, for a printer whose own letters can't spell it: drawn by the page, sent dot by dot. */
import { cutFeedLines } from "../../utils/printing/receiptFacts.ts";
import type { PaperWidth, ReceiptFraming, ReceiptPayload } from "../../utils/printing/types.ts";
import { buildReceiptHtml } from "./document/index.ts";
import { hiddenFrame } from "./transports/printDialog.ts";

/** Dots of a printing head that lays 8 of them on a millimetre. */
const dotsAcross = { "58mm": 384, "80mm": 576 } as const;

/** Fails where no page can draw, as on the server. */
export async function slipPictureBytes(
  payload: ReceiptPayload,
  paperWidth: PaperWidth,
  framing: ReceiptFraming,
): Promise<Uint8Array> {
  // A printer's bytes never carry the logo, and a picture inside a picture may come too late to be drawn.
  const { logoUrl: _logo, monoLogoUrl: _mono, ...slip } = payload;
  const width = dotsAcross[paperWidth];
  // Coloured signs would come out as blots.
  const html = buildReceiptHtml(slip, paperWidth, framing).replace(/[📍☎] /gu, "");
  const pixels = await drawn(html, width);
  return rasterBytes(inkOf(pixels), width, cutFeedLines(framing));
}

/** Red, green, blue and opacity of each dot. */
async function drawn(html: string, width: number): Promise<Uint8ClampedArray> {
  const letters = await hindiLetters();
  const frame = await hiddenFrame(html.replace("</head>", `<style>${letters}</style></head>`));
  const slip = frame.contentDocument;
  if (!slip) throw new Error("The page can't draw a slip.");
  await slip.fonts.ready;
  const { width: pageWidth, height: pageHeight } = slip.body.getBoundingClientRect();
  const markup = new XMLSerializer().serializeToString(slip.documentElement);
  frame.remove();

  const scale = width / pageWidth;
  const height = Math.ceil(pageHeight * scale);
  const picture = new Image();
  picture.src = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${pageWidth} ${pageHeight}"><foreignObject width="100%" height="100%">${markup}</foreignObject></svg>`,
  )}`;
  await picture.decode();
  const canvas = document.createElement("canvas");
  canvas.width = width;
  canvas.height = height;
  const paper = canvas.getContext("2d");
  if (!paper) throw new Error("The page can't draw a slip.");
  paper.fillStyle = "#fff";
  paper.fillRect(0, 0, width, height);
  paper.drawImage(picture, 0, 0);
  return paper.getImageData(0, 0, width, height).data;
}

/** Not every till has letters for Hindi; those that come with the page are put into the slip itself. */
async function hindiLetters(): Promise<string> {
  try {
    const file = new URL(
      "../../../node_modules/@fontsource/mukta/files/mukta-devanagari-700-normal.woff2",
      import.meta.url,
    );
    const letters = await (await fetch(file)).blob();
    const address = await new Promise((resolve, reject) => {
      const reader = new FileReader();
      reader.onload = () => resolve(reader.result);
      reader.onerror = () => reject(reader.error);
      reader.readAsDataURL(letters);
    });
    return `@font-face{font-family:Hindi;src:url(${address})}body{font-family:Arial,Helvetica,Hindi,sans-serif}`;
  } catch {
    return "";
  }
}

/** Whether each dot prints, 1 or 0; thin letters come out whole when also their grey edges do. */
function inkOf(pixels: Uint8ClampedArray): Uint8Array {
  const lightestInk = 160;
  return Uint8Array.from({ length: pixels.length / 4 }, (_, dot) => {
    const at = dot * 4;
    return 0.3 * pixels[at]! + 0.59 * pixels[at + 1]! + 0.11 * pixels[at + 2]! < lightestInk ? 1 : 0;
  });
}

const ESC = 0x1b;
const GS = 0x1d;
const lineFeed = 0x0a;
const bandHeight = 24;

/** Sent in bands, each as wide as its ink: over Bluetooth white paper takes as long as black. */
function rasterBytes(ink: Uint8Array, width: number, feeds: number): Uint8Array {
  const bytes = [ESC, 0x40, ESC, 0x61, 0];
  const height = ink.length / width;
  for (let top = 0; top < height; top += bandHeight) {
    const rows = Array.from({ length: Math.min(bandHeight, height - top) }, (_, row) =>
      ink.subarray((top + row) * width, (top + row + 1) * width),
    );
    const inked = Math.max(...rows.map((row) => row.lastIndexOf(1) + 1));
    const across = Math.max(1, Math.ceil(inked / 8));
    bytes.push(GS, 0x76, 0x30, 0, across, 0, rows.length, 0);
    for (const row of rows)
      for (let at = 0; at < across * 8; at += 8)
        bytes.push(row.subarray(at, at + 8).reduce((byte, dot, bit) => byte + (dot << (7 - bit)), 0));
  }
  return Uint8Array.from([...bytes, ...Array<number>(feeds).fill(lineFeed), GS, 0x56, 0x42, 0]);
}
