/** What stands in a cell, whichever way the program that saved it keeps formulas, links and coloured words. */
import type { CellValue } from "exceljs";

export function plainValue(value: CellValue): string | number | boolean | Date | null | undefined {
  if (typeof value !== "object" || value === null || value instanceof Date) return value;
  if ("richText" in value) return value.richText.map(({ text }) => text).join("");
  if ("result" in value || "formula" in value || "sharedFormula" in value) return plainValue(value.result as CellValue);
  if ("text" in value) return plainValue(value.text as CellValue);
  return null;
}

export function cellText(cell: CellValue): string {
  const value = plainValue(cell);
  if (value instanceof Date) return value.toISOString().slice(0, 10);
  return value === null || value === undefined ? "" : String(value);
}
