/** Tables as text that a spreadsheet opens, and back. */

/** Text that a spreadsheet would run as a formula is kept from it by an apostrophe; numbers and phones may begin with + or −. */
const looksLikeFormula = (text: string): boolean =>
  /^[=+\-@\t\r]./s.test(text) && !/^[+-]?[\d\s.,()-]*\d%?$/.test(text);

/** One cell. Some lists quote certain columns always; `isQuoted` does that. */
export function csvCell(value: unknown, isQuoted = false): string {
  if (value === null || value === undefined) return isQuoted ? '""' : "";
  if (typeof value === "number") return isQuoted ? `"${value}"` : String(value);
  const text = String(value);
  const safe = looksLikeFormula(text) ? `'${text}` : text;
  return isQuoted || /[",\r\n]/.test(safe) ? `"${safe.replaceAll('"', '""')}"` : safe;
}

/** Lines joined by a line feed, none after the last. */
export const toCsv = (rows: readonly (readonly unknown[])[]): string =>
  rows.map((row) => row.map((value) => csvCell(value)).join(",")).join("\n");

export interface CsvColumn<T> {
  name: string;
  cellOf(record: T): unknown;
  isQuoted: boolean;
}

/** A column of words, which stand in quotes whatever they are. */
export const words = <T>(name: string, cellOf: (record: T) => string | undefined): CsvColumn<T> => ({
  name,
  cellOf: (record) => cellOf(record) ?? "",
  isQuoted: true,
});

/** A column of numbers and codes. */
export const plain = <T>(name: string, cellOf: (record: T) => unknown): CsvColumn<T> => ({
  name,
  cellOf,
  isQuoted: false,
});

/** The names of the columns, then a line for each record. */
export const csvTable = <T>(columns: readonly CsvColumn<T>[], records: readonly T[]): string =>
  [
    columns.map(({ name }) => name),
    ...records.map((record) => columns.map(({ cellOf, isQuoted }) => csvCell(cellOf(record), isQuoted))),
  ]
    .map((cells) => cells.join(","))
    .join("\n");

/**
 * The rows of a file that people have saved themselves: by a comma, semicolon or tab, with quoted cells that hold
 * separators and line breaks, with or without a byte-order mark. An empty line among others is a row, so that rows can
 * be counted as in the file; the apostrophe that `csvCell` put before a formula is left out.
 */
export function readCsv(file: string): string[][] {
  const text = file.replace(/^\uFEFF/, "").trim();
  if (!text) return [];
  const separator = separatorOf(text);
  const rows: string[][] = [];
  let row: string[] = [];
  let cell = "";
  let isQuoted = false;
  const endCell = () => {
    row.push(/^'[=+\-@\t\r]/.test(cell) ? cell.slice(1) : cell);
    cell = "";
  };
  const endRow = () => {
    endCell();
    rows.push(row);
    row = [];
  };
  for (let at = 0; at < text.length; at++) {
    const sign = text[at]!;
    if (isQuoted) {
      if (sign !== '"') cell += sign;
      else if (text[at + 1] === '"') cell += text[++at];
      else isQuoted = false;
    } else if (sign === '"' && !cell.trim()) {
      cell = "";
      isQuoted = true;
    } else if (sign === separator) endCell();
    else if (sign === "\n") endRow();
    else if (sign !== "\r") cell += sign;
  }
  endRow();
  return rows;
}

/** Spreadsheets of some countries save semicolons. The first line, which names the columns, tells. */
function separatorOf(text: string): string {
  const firstLine = text.slice(0, text.indexOf("\n") + 1 || undefined).replace(/"[^"]*"/g, "");
  const count = (sign: string) => firstLine.split(sign).length;
  return [",", ";", "\t"].reduce((best, sign) => (count(sign) > count(best) ? sign : best));
}
