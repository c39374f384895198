/**
 * The text of a PDF, line by line as it stands on the page. Runs in a thread of its own (see `pdfText.ts`): files come
 * from anywhere, and one that is made to hold up a reader holds up only this one.
 */
import { parentPort, workerData } from "node:worker_threads";
import { inflateSync, constants as zlib } from "node:zlib";

const mostPages = 40;
const mostParts = 5_000;
const mostCharacters = 300_000;
/** Text of a menu needs a fraction of this; pictures inside a PDF may be larger. */
const largestPart = { text: 8_000_000, picture: 80_000_000, all: 200_000_000 };
/** A part packed in ways that can't be measured beforehand grows at most a few thousand times. */
const largestUnmeasured = 20_000;

class Unreadable extends Error {}

async function textOf(file) {
  const parts = partsOf(file);
  checkSizes(parts);
  const hasPages = file.subarray(0, 1024).indexOf("%PDF-") >= 0;
  return (hasPages ? await textOfPages(file) : undefined) ?? textOfParts(parts.length > 0 ? parts : [{ packed: file }]);
}

/** Each part with what is said about it before; one without an end reaches to the next. */
function partsOf(file) {
  const text = file.toString("latin1");
  if (/\/Encrypt\b/.test(text)) {
    throw new Unreadable("This PDF is protected. Save it without a password and try again.");
  }
  const begins = [];
  for (const { index, 0: word } of text.matchAll(/(?<!end)stream\r?\n/g)) {
    begins.push({ index, start: index + word.length });
    if (begins.length > mostParts) throw new Unreadable(tooMuch);
  }
  return begins.map(({ index, start }, at) => {
    const reach = file.subarray(start, begins[at + 1]?.index);
    const end = reach.indexOf("endstream");
    const before = text.slice(Math.max(0, index - 4_000), index);
    return { packed: end < 0 ? reach : reach.subarray(0, end), facts: before.slice(before.lastIndexOf("obj") + 1) };
  });
}

const tooMuch = "This PDF unpacks to far more than a menu card. Try a photo of it.";

/** Nothing is unpacked before it is known to what size it grows, and what cannot be measured is refused. */
function checkSizes(parts) {
  let all = 0;
  for (const part of parts) {
    all += sizeOf(part);
    if (all > largestPart.all) throw new Unreadable(tooMuch);
  }
}

function sizeOf({ packed, facts }) {
  const filters = /\/Filter\s*(\[[^\]]*\]|\/[\w#]+|\d+\s+\d+\s+R)/.exec(facts)?.[1] ?? "";
  const names = filters.match(/\/[\w#]+/g) ?? [];
  const isPicture = names.length === 1 && /^\/(DCT|JPX|CCITTFax|JBIG2)Decode$/.test(names[0]);
  if (!filters || isPicture) return packed.length;
  if (names.length !== 1 || names[0] !== "/FlateDecode") {
    if (packed.length > largestUnmeasured) {
      throw new Unreadable("This PDF is packed in an unusual way. Try a photo of it.");
    }
    return packed.length;
  }
  const limit = /\/Subtype\s*\/Image/.test(facts) ? largestPart.picture : largestPart.text;
  try {
    return inflateSync(packed, { maxOutputLength: limit, finishFlush: zlib.Z_SYNC_FLUSH }).length;
  } catch (error) {
    if (error.code === "ERR_BUFFER_TOO_LARGE") throw new Unreadable(tooMuch);
    return 0;
  }
}

async function textOfPages(file) {
  const { getDocument, VerbosityLevel } = await import("pdfjs-dist/legacy/build/pdf.mjs");
  const loading = getDocument({
    data: Uint8Array.from(file),
    disableFontFace: true,
    useSystemFonts: false,
    verbosity: VerbosityLevel.ERRORS,
  });
  try {
    return await readPages(await loading.promise);
  } catch (error) {
    // What a broken file still draws is found without its pages.
    console.warn("[Menu Scan] A PDF could not be read:", error.message);
    return undefined;
  }
}

async function readPages(document) {
  const lines = [];
  let characters = 0;
  for (let number = 1; number <= Math.min(document.numPages, mostPages); number++) {
    const page = await document.getPage(number);
    const { items } = await page.getTextContent();
    const pieces = items
      .filter((item) => item.str?.trim())
      .map(({ str, transform, width, height }) => ({
        text: str.trim(),
        x: transform[4],
        y: transform[5],
        width,
        height,
      }));
    for (const line of linesOnPage(pieces)) {
      characters += line.length;
      if (characters > mostCharacters) return lines.join("\n");
      lines.push(line);
    }
  }
  return lines.join("\n");
}

/** Pieces at one height are one line, from left to right; after a price, a new name begins the next column. */
function linesOnPage(pieces) {
  const rows = [];
  for (const piece of pieces.sort((a, b) => b.y - a.y)) {
    const row = rows.at(-1);
    const isSameRow = row && Math.abs(row[0].y - piece.y) <= Math.max(2, piece.height / 3);
    if (isSameRow) row.push(piece);
    else rows.push([piece]);
  }
  return rows.flatMap((row) => {
    const lines = [];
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

/** The texts that a file without readable pages draws; a new position is a new line. */
function textOfParts(parts) {
  let text = "";
  for (const { packed } of parts) {
    const part = unpacked(packed);
    if (isWritten(part)) text += `${drawnLines(part)}\n`;
    if (text.length > mostCharacters) return text.slice(0, mostCharacters);
  }
  return text.trimEnd();
}

function unpacked(packed) {
  try {
    return inflateSync(packed, { maxOutputLength: largestPart.text }).toString("latin1");
  } catch {
    return packed.toString("latin1");
  }
}

/** Pictures and fonts hold brackets, too. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what tells data from text
const isWritten = (part) => !/[\0-\x08\x0E-\x1F]/.test(part);

const drawnLines = (part) =>
  Array.from(part.matchAll(/\(((?:[^()\\]|\\.)*)\)|T[dDm*]/gs), ([, drawn]) =>
    drawn === undefined ? "\n" : unescaped(drawn),
  ).join(" ");

const unescaped = (drawn) => drawn.replace(/\\(.)/gs, (_, sign) => (sign === "n" ? "\n" : sign === "r" ? "" : sign));

try {
  parentPort?.postMessage({ text: await textOf(Buffer.from(workerData)) });
} catch (error) {
  if (!(error instanceof Unreadable)) throw error;
  parentPort?.postMessage({ refusal: error.message });
}
