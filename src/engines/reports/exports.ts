/** Any report as a file for a spreadsheet, and as plain text for a printer. */
import { csvCell } from "../../shared/csv.ts";

type Cell = string | number | null | undefined;

export interface ReportExportData {
  reportTitle: string;
  businessName: string;
  dateRange: string;
  generatedAt: string;
  headers: readonly string[];
  rows: readonly (readonly Cell[])[];
  /** Written in this order. */
  summaryTotals?:
    | Readonly<Record<string, string | number>>
    | readonly (readonly [label: string, value: string | number])[];
}

const pairsOf = (
  totals: NonNullable<ReportExportData["summaryTotals"]>,
): readonly (readonly [string, string | number])[] => (Array.isArray(totals) ? totals : Object.entries(totals));

const quoted = (value: unknown): string => csvCell(value, true);

export function exportReportCsv(data: ReportExportData): string {
  const lines = [
    quoted(data.reportTitle),
    quoted(`Business: ${data.businessName}`),
    quoted(`Date Range: ${data.dateRange}`),
    quoted(`Generated: ${data.generatedAt}`),
    "",
    data.headers.map(quoted).join(","),
    ...data.rows.map((row) => row.map((cell) => csvCell(cell, typeof cell !== "number")).join(",")),
  ];
  if (data.summaryTotals) {
    // Written by hand: the guard against formulas would put an apostrophe before the dashes.
    lines.push("", '"--- SUMMARY TOTALS ---"');
    for (const [label, value] of pairsOf(data.summaryTotals)) lines.push(`${quoted(label)},${quoted(value)}`);
  }
  return lines.join("\n");
}

const thick = "=".repeat(60);
const thin = "-".repeat(60);

export function exportReportText(data: ReportExportData): string {
  const row = (cells: readonly Cell[]) => cells.map((cell) => cell ?? "").join(" | ");
  const rows = data.rows.map(row);
  const totals = pairsOf(data.summaryTotals ?? []).map(([label, value]) => `${label}: ${value}`);
  return [
    "",
    thick,
    data.reportTitle.toUpperCase(),
    `Business: ${data.businessName}`,
    `Period: ${data.dateRange} | Generated: ${data.generatedAt}`,
    thick,
    "",
    row(data.headers),
    thin,
    ...(rows.length > 0 ? rows : [""]),
    "",
    thick,
    ...(totals.length > 0 ? totals : [""]),
    thick,
    "",
  ].join("\n");
}
