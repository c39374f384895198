/** JSON of any length, read and written in pieces, between which all other requests have their turn. */
import { randomBase36 } from "../shared/ids.ts";
import { letOthersIn } from "./longWork.ts";

type Container = Record<string, unknown> | unknown[];

interface Open {
  isList: boolean;
  /** Where the name of a field begins that holds this one. */
  nameAt: number;
  /** Once a piece of it has been read. */
  value?: Container;
}

const usualPiece = 256 * 1024;
/** Stands for a field whose beginning was in an earlier piece; nobody outside can guess it. */
const goesOn = randomBase36(20);

const [quote, backslash, comma, openBrace, closeBrace, openBracket, closeBracket] = Buffer.from('"\\,{}[]');
const decoder = new TextDecoder();

export interface JsonLimits {
  depth: number;
  records: number;
  fields: number;
  /** The longest text, in bytes. */
  text: number;
}
export class TooManyParts extends Error {}
export class TooLongText extends Error {}

/**
 * What `JSON.parse` makes of a text. It is cut at commas; the lists and records that are open there are closed for the
 * one piece, and opened again for the next, which is then joined on.
 */
export async function parseInPieces(sent: Buffer, limits?: JsonLimits, piece = usualPiece): Promise<unknown> {
  const open: Open[] = [];
  let from = 0;
  let nameAt = 0;
  let records = 0;
  let fields = 0;
  /** What was open when the piece began, and how much of it still is. */
  let before: Open[] = [];
  let kept = 0;
  let whole: unknown;

  const read = (end: number): void => {
    const start = before.map(({ isList }, at) => (isList ? "[" : at < before.length - 1 ? `{"${goesOn}":` : "{"));
    const close = open.map(({ isList }) => (isList ? "]" : "}")).reverse();
    const text = decoder.decode(sent.subarray(from, end));
    const part: unknown = JSON.parse(start.join("") + text + close.join(""));
    if (before.length > 0) joinOn(before, part as Container);
    else whole = part;
    for (let at = kept; at < open.length; at++) {
      const around = open[at - 1]?.value;
      const each = open[at]!;
      if (!around) each.value = whole as Container;
      else if (Array.isArray(around)) each.value = around.at(-1) as Container;
      else
        each.value = around[
          JSON.parse(decoder.decode(sent.subarray(each.nameAt, endOfText(sent, each.nameAt) + 1)))
        ] as Container;
    }
  };

  for (let at = 0; at < sent.length; at++) {
    const sign = sent[at];
    if (sign === quote) {
      nameAt = at;
      at = endOfText(sent, at);
      if (limits && at - nameAt > limits.text) throw new TooLongText();
    } else if (sign === comma) {
      fields++;
      if (at - from < piece || open.length === 0) continue;
      read(at);
      from = at + 1;
      kept = open.length;
      before = [...open];
      await letOthersIn();
    } else if (sign === openBrace || sign === openBracket) {
      records++;
      open.push({ isList: sign === openBracket, nameAt });
      if (limits && open.length > limits.depth) throw new TooManyParts();
    } else if (sign === closeBrace || sign === closeBracket) {
      open.pop();
      kept = Math.min(kept, open.length);
    }
    if (limits && (records > limits.records || fields > limits.fields)) throw new TooManyParts();
  }
  if (open.length > 0) throw new SyntaxError("The text ends too early.");
  read(sent.length);
  return whole;
}

/** The first that stands in each open list or record is the rest of what was open in it. */
function joinOn(before: readonly Open[], part: Container): void {
  let rest: Container = part;
  for (const [at, { value }] of before.entries()) {
    const isLast = at === before.length - 1;
    let inner: unknown;
    if (Array.isArray(rest)) {
      const list = value as unknown[];
      for (let place = isLast ? 0 : 1; place < rest.length; place++) list.push(rest[place]);
      inner = rest[0];
    } else {
      for (const [name, field] of Object.entries(rest)) {
        if (name === goesOn) inner = field;
        // Written like any other field, this one would change what the record is.
        else if (name === "__proto__")
          Object.defineProperty(value, name, { value: field, enumerable: true, configurable: true, writable: true });
        else (value as Record<string, unknown>)[name] = field;
      }
    }
    if (!isLast) rest = inner as Container;
  }
}

function endOfText(sent: Buffer, start: number): number {
  for (let at = start + 1; ; at++) {
    at = sent.indexOf(quote!, at);
    if (at < 0) return sent.length;
    let escapes = 0;
    while (sent[at - 1 - escapes] === backslash) escapes++;
    if (escapes % 2 === 0) return at;
  }
}

/** Lists deeper inside than this are short. */
const deepestLongList = 3;
const portionLength = 64 * 1024;

/** The text that `JSON.stringify` makes, in portions. */
export const stringifyInPieces = (value: object): AsyncGenerator<string> => inPortions(partsOf(value, 1));

/** The same text in parts of an even length. */
export async function* inPortions(parts: Iterable<string>): AsyncGenerator<string> {
  let text = "";
  for (const part of parts) {
    text += part;
    if (text.length < portionLength) continue;
    yield text;
    text = "";
    await letOthersIn();
  }
  yield text;
}

function* partsOf(value: object, depth: number): Generator<string> {
  let comma = "";
  if (Array.isArray(value)) {
    yield "[";
    for (const item of value) {
      yield comma + (JSON.stringify(item) ?? "null");
      comma = ",";
    }
    yield "]";
    return;
  }
  yield "{";
  for (const [name, field] of Object.entries(value)) {
    const isOpened = depth < deepestLongList && typeof field === "object" && field !== null && !("toJSON" in field);
    const text = isOpened ? "" : JSON.stringify(field);
    if (text === undefined) continue;
    yield `${comma}${JSON.stringify(name)}:${text}`;
    if (isOpened) yield* partsOf(field, depth + 1);
    comma = ",";
  }
  yield "}";
}

/** Whether a value holds a list that takes long to write; looks at its beginning only. */
export const isLong = (value: unknown, depth = 1): boolean => {
  if (Array.isArray(value)) return value.length > 300;
  if (depth > deepestLongList || typeof value !== "object" || value === null) return false;
  return Object.values(value).some((field) => isLong(field, depth + 1));
};
