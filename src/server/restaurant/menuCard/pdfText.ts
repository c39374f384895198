/**
 * The text of a PDF, line by line as it stands on the page. Files come from anywhere: nothing is unpacked before it
 * is known to what size it grows, and a file that cannot be checked is refused.
 */
import { inflateSync, constants as zlib } from "node:zlib";
import { refuse } from "../../http/route.ts";

const mostPages = 40;
const mostParts = 5_000;
const mostCharacters = 300_000;
const longestMs = 20_000;
/** Text of a menu needs a fraction of this; pictures inside a PDF may be larger. */
const largestPart = { text: 8_000_000, picture: 80_000_000, all: 200_000_000 };
/** A part packed in ways that can't be measured beforehand grows at most a few thousand times. */
const largestUnmeasured = 20_000;

export async function extractPdfTextNative(bytes: Uint8Array): Promise<string> {
  const file = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  checkParts(file);
  const hasPages = file.subarray(0, 1024).indexOf("%PDF-") >= 0;
  return (hasPages ? await textOfPages(bytes) : undefined) ?? textOfParts(file);
}

async function textOfPages(bytes: Uint8Array): Promise<string | undefined> {
  const { getDocument, VerbosityLevel } = await import("pdfjs-dist/legacy/build/pdf.mjs");
  const loading = getDocument({
    data: Uint8Array.from(bytes),
    disableFontFace: true,
    useSystemFonts: false,
    verbosity: VerbosityLevel.ERRORS,
  });
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error("This PDF takes too long to read.")), longestMs);
  });
  try {
    return await Promise.race([late, readPages(loading.promise)]);
  } catch (error) {
    // What a broken file still draws is found without its pages.
    console.warn("[Menu Scan] A PDF could not be read:", error instanceof Error ? error.message : error);
    return undefined;
  } finally {
    clearTimeout(timer);
    await loading.destroy();
  }
}

const refuseFile = (message: string): never => refuse(400, "UNREADABLE_FILE", message);

const partBegins = /(?<!end)stream\r?\n/g;

function checkParts(file: Buffer): void {
  const text = file.toString("latin1");
  if (/\/Encrypt\b/.test(text)) refuseFile("This PDF is protected. Save it without a password and try again.");
  let all = 0;
  let parts = 0;
  for (const { index } of text.matchAll(partBegins)) {
    const start = text.indexOf("\n", index) + 1;
    const facts = text.slice(Math.max(text.lastIndexOf("obj", index), index - 4_000), index);
    all += sizeOfPart(file, start, facts, text.indexOf("endstream", start) - start);
    if (all > largestPart.all || ++parts > mostParts)
      refuseFile("This PDF unpacks to far more than a menu card. Try a photo of it.");
  }
}

function sizeOfPart(file: Buffer, start: number, facts: string, packed: number): number {
  const filters = /\/Filter\s*(\[[^\]]*\]|\/[\w#]+|\d+\s+\d+\s+R)/.exec(facts)?.[1] ?? "";
  const names = filters.match(/\/[\w#]+/g) ?? [];
  const isPicture = names.length === 1 && /^\/(DCT|JPX|CCITTFax|JBIG2)Decode$/.test(names[0]!);
  if (!filters || isPicture) return Math.max(0, packed);
  if (names.length !== 1 || names[0] !== "/FlateDecode") {
    if (packed > largestUnmeasured || packed < 0)
      refuseFile("This PDF is packed in an unusual way. Try a photo of it.");
    return packed;
  }
  const limit = /\/Subtype\s*\/Image/.test(facts) ? largestPart.picture : largestPart.text;
  try {
    return inflateSync(file.subarray(start), { maxOutputLength: limit, finishFlush: zlib.Z_SYNC_FLUSH }).length;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== "ERR_BUFFER_TOO_LARGE") return 0;
    return refuseFile("This PDF unpacks to far more than a menu card. Try a photo of it.");
  }
}

/** The texts that a file without readable pages draws; a new position is a new line. */
function textOfParts(file: Buffer): string {
  const text = file.toString("latin1");
  const parts = [...text.matchAll(partBegins)].map(({ index, 0: word }) => {
    const packed = file.subarray(index + word.length, text.indexOf("endstream", index));
    try {
      return inflateSync(packed, { maxOutputLength: largestPart.text }).toString("latin1");
    } catch {
      return packed.toString("latin1");
    }
  });
  return (parts.length > 0 ? parts : [text]).filter(isWritten).map(drawnLines).join("\n").slice(0, mostCharacters);
}

/** Pictures and fonts hold brackets, too. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what tells data from text
const isWritten = (part: string): boolean => !/[\0-\x08\x0E-\x1F]/.test(part);

const drawnLines = (part: string): string =>
  Array.from(part.matchAll(/\(((?:[^()\\]|\\.)*)\)|T[dDm*]/gs), ([, drawn]) =>
    drawn === undefined ? "\n" : unescaped(drawn),
  ).join(" ");

const unescaped = (drawn: string): string =>
  drawn.replace(/\\(.)/gs, (_, sign: string) => (sign === "n" ? "\n" : sign === "r" ? "" : sign));

type Document = Awaited<ReturnType<typeof import("pdfjs-dist/legacy/build/pdf.mjs").getDocument>["promise"]>;

async function readPages(loading: Promise<Document>): Promise<string> {
  const document = await loading;
  const lines: string[] = [];
  let characters = 0;
  for (let number = 1; number <= Math.min(document.numPages, mostPages); number++) {
    const page = await document.getPage(number);
    const { items } = await page.getTextContent();
    const pieces = items.flatMap((item) =>
      "str" in item && item.str.trim()
        ? [
            {
              text: item.str.trim(),
              x: item.transform[4],
              y: item.transform[5],
              width: item.width,
              height: item.height,
            },
          ]
        : [],
    );
    for (const line of linesOnPage(pieces)) {
      characters += line.length;
      if (characters > mostCharacters) return lines.join("\n");
      lines.push(line);
    }
  }
  return lines.join("\n");
}

export interface Piece {
  text: string;
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Pieces at one height are one line, from left to right; after a price, a new name begins the next column. */
export function linesOnPage(pieces: readonly Piece[]): string[] {
  const rows: Piece[][] = [];
  for (const piece of pieces.toSorted((a, b) => b.y - a.y)) {
    const row = rows.at(-1);
    const isSameRow = row && Math.abs(row[0]!.y - piece.y) <= Math.max(2, piece.height / 3);
    if (isSameRow) row.push(piece);
    else rows.push([piece]);
  }
  return rows.flatMap((row) => {
    const lines: string[] = [];
    let end = Number.NEGATIVE_INFINITY;
    for (const piece of row.sort((a, b) => a.x - b.x)) {
      const line = lines.at(-1);
      const isNextColumn = /\d\s*$/.test(line ?? "") && /^\p{L}/u.test(piece.text) && piece.x - end > piece.height;
      if (line === undefined || isNextColumn) lines.push(piece.text);
      else lines[lines.length - 1] = `${line} ${piece.text}`;
      end = piece.x + piece.width;
    }
    return lines;
  });
}
