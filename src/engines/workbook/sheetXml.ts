/**
 * The rows of a sheet as its file holds them. A year has more than half a million cells: built one object each, as the
 * workbook's other parts are, they would take minutes.
 */
import { escapeHtml } from "../../shared/markup.ts";

export type Cell = string | number | null | undefined | { value: string | number; style?: number; formula?: string };

export const escapeXml = (text: unknown): string => escapeHtml(text).replaceAll("'", "&apos;");

/** What no XML file may hold: control signs, and halves of a pair that lost the other one. */
const forbidden = /[^\P{Cc}\t\n\r]|\p{Cs}|[\ufffe\uffff]/gu;

/** Quotes stay as they are: in a year of books there are millions of them. */
const cellText = (text: string): string =>
  text.replace(forbidden, "").replaceAll("&", "&amp;").replaceAll("<", "&lt;").replaceAll(">", "&gt;");

export interface RowLook {
  height?: number;
  /** For cells that name none themselves, by column. */
  styles?: readonly (number | undefined)[];
}

/** One row; `at` counts from 1. Empty cells are left out. */
export function rowXml(at: number, cells: readonly Cell[], { height, styles }: RowLook = {}): string {
  let row = height ? `<row r="${at}" ht="${height}" customHeight="1">` : `<row r="${at}">`;
  for (const [column, cell] of cells.entries()) {
    if (cell === null || cell === undefined || cell === "") continue;
    const { value, style, formula } = typeof cell === "object" ? cell : { value: cell };
    const look = style ?? styles?.[column];
    const head = `<c r="${String.fromCharCode(65 + column)}${at}"${look ? ` s="${look}"` : ""}`;
    if (typeof value === "number") {
      row += `${head}>${formula ? `<f>${escapeXml(formula)}</f>` : ""}<v>${Number.isFinite(value) ? value : 0}</v></c>`;
    } else {
      row += `${head} t="inlineStr"><is><t xml:space="preserve">${cellText(value)}</t></is></c>`;
    }
  }
  return `${row}</row>`;
}

const cellPattern = /<c r="([A-Z])\d+"[^>]*>(?:<f>[^<]*<\/f>)?(?:<v>([^<]*)<\/v>|<is><t[^>]*>([^<]*)<\/t><\/is>)<\/c>/g;
const rowPattern = /<row r="(\d+)"[^>]*>(.*?)<\/row>/gs;

/** The rows that `rowXml` has written, by their number, with their cells in order of the columns. */
export function* rowsIn(xml: string): Generator<[at: number, cells: (string | number)[]]> {
  for (const [, at, row] of xml.matchAll(rowPattern)) {
    const cells: (string | number)[] = [];
    for (const [, column, number, text] of row!.matchAll(cellPattern)) {
      cells[column!.charCodeAt(0) - 65] = number === undefined ? plainText(text!) : Number(number);
    }
    yield [Number(at), cells];
  }
}

const plainText = (escaped: string): string =>
  escaped.replaceAll("&lt;", "<").replaceAll("&gt;", ">").replaceAll("&amp;", "&");
