/** A list out of a spreadsheet, in whichever form somebody saved it: a workbook, or text in the letters of their PC. */
import { toCsv } from "../../shared/csv.ts";
import { refused } from "../../shared/refused.ts";
import { cellText } from "./cells.ts";

export type ListFile = { success: true; text: string } | { success: false; error: string };

/** The list as CSV text; of a workbook the first sheet. */
export async function readListFile(file: Blob): Promise<ListFile> {
  const bytes = await file.arrayBuffer();
  const beginsWith = (...signs: number[]) => signs.every((sign, at) => new Uint8Array(bytes)[at] === sign);
  if (beginsWith(0xd0, 0xcf, 0x11, 0xe0))
    return unread("Old Excel files (.xls) cannot be read. Save it as .xlsx or CSV first.");
  try {
    return { success: true, text: beginsWith(0x50, 0x4b, 3, 4) ? await firstSheet(bytes) : decoded(bytes) };
  } catch {
    return unread("This file could not be read. Save the list as CSV and try again.");
  }
}

const unread = (error: string) => refused("UNREADABLE", error);

async function firstSheet(bytes: ArrayBuffer): Promise<string> {
  const { readSheet } = await import("read-excel-file/web-worker");
  // Empty lines count, so that a refused row is named as the spreadsheet numbers it.
  return toCsv((await readSheet(bytes)).map((row) => row.map(cellText)));
}

/** Spreadsheets save UTF-8, "Unicode text" or the letters of old Windows. */
function decoded(bytes: ArrayBuffer): string {
  const [first, second] = new Uint8Array(bytes);
  if (first === 0xff && second === 0xfe) return new TextDecoder("utf-16le").decode(bytes);
  try {
    return new TextDecoder("utf-8", { fatal: true }).decode(bytes);
  } catch {
    return new TextDecoder("windows-1252").decode(bytes);
  }
}
