/** A workbook as people bring it back: our own, or one that another spreadsheet program has saved since. */

import { strFromU8 } from "fflate";
import { Refused } from "../../shared/refused.ts";
import type { DukanState } from "../../utils/dukanStoreEngine/types.ts";
import { type CellValue, cellText } from "./cells.ts";
import { money } from "./days.ts";
import { escapeXml, rowsIn } from "./sheetXml.ts";
import type { BusinessDataset, DailyBill, DailyResult, PayableRow, StaffRow, StockRow, UdhaariRow } from "./types.ts";
import { restoreSheet, sheetNames } from "./writeWorkbook.ts";
import { partsOf } from "./zipParts.ts";

/** What the hidden sheet carries. */
export interface RestoreRecord {
  businessId: string;
  shopName: string;
  exportedAt: string;
  dukanSnapshot: DukanState | null;
}

export type WorkbookLists = Pick<
  BusinessDataset,
  "dailyBills" | "dailyPnl" | "customerUdhaari" | "vendorPayables" | "inventory" | "staffHisab"
>;

export async function readWorkbook(file: ArrayBuffer): Promise<{ lists: WorkbookLists; restoreText: string }> {
  const parts = partsOf(file);
  if (!parts) throw new Refused("INVALID", "This is no Excel file. Open the .xlsx or .json file of a backup.");
  const sheets = ownSheets(parts) ?? (await foreignSheets(file));
  const rowsOf = (name: string, from = 2): Row[] => sheets(name, from);
  return {
    lists: {
      dailyBills: rowsOf(sheetNames.bills).filter(isBill).map(billFrom),
      dailyPnl: rowsOf(sheetNames.days).filter(isNamed).map(dayFrom),
      customerUdhaari: rowsOf(sheetNames.udhaari).filter(isNamed).map(udhaariFrom),
      vendorPayables: rowsOf(sheetNames.vendors).filter(isNamed).map(vendorFrom),
      ...stockAndStaffFrom(rowsOf(sheetNames.stockAndStaff, 1)),
    },
    // A piece may begin or end with a blank of somebody's name.
    restoreText: rowsOf(restoreSheet, 1)
      .map((row) => row.stored(1))
      .join(""),
  };
}

/** The rows of a sheet, from a row on; none where there is no such sheet. */
type Sheets = (name: string, from: number) => Row[];

/**
 * A file that nobody has saved since it was written here. A year of bills is read from it in a second; as the cells of
 * a spreadsheet they would fill the memory of a cheap PC.
 */
function ownSheets(parts: Record<string, Uint8Array>): Sheets | undefined {
  const names = [...Object.values(sheetNames), restoreSheet];
  const textOf = (path: string) => (parts[path] ? strFromU8(parts[path]) : "");
  const found = [...textOf("xl/workbook.xml").matchAll(/<sheet name="([^"]*)"/g)].map(([, name]) => name);
  const isOwn = names.every((name, at) => found[at] === escapeXml(name));
  if (!isOwn || !textOf("xl/worksheets/sheet1.xml").includes('t="inlineStr"')) return undefined;
  return (name, from) => {
    const rows: Row[] = [];
    for (const [at, cells] of rowsIn(textOf(`xl/worksheets/sheet${names.indexOf(name) + 1}.xml`))) {
      if (at >= from) rows.push(new Row((column) => cells[column - 1]));
    }
    return rows;
  };
}

async function foreignSheets(file: ArrayBuffer): Promise<Sheets> {
  const { default: readSheets } = await import("read-excel-file/web-worker");
  const sheets = new Map((await readSheets(file, { trim: false })).map(({ sheet, data }) => [sheet, data]));
  return (name, from) => (sheets.get(name) ?? []).slice(from - 1).map((row) => new Row((column) => row[column - 1]));
}

/** Cells of a row by column, counted from 1, whatever the program that saved them made of them. */
class Row {
  constructor(private readonly valueAt: (column: number) => CellValue) {}

  stored(column: number): string {
    return cellText(this.valueAt(column));
  }

  text(column: number): string {
    return this.stored(column).trim();
  }

  amount(column: number): number {
    const value = Number(this.valueAt(column));
    return Number.isFinite(value) ? money(value) : 0;
  }
}

const isNamed = (row: Row): boolean => row.text(1) !== "";
const isBill = (row: Row): boolean => !["", "—"].includes(row.text(2));

const billFrom = (row: Row): DailyBill => ({
  date: row.text(1),
  billNo: row.text(2),
  customer: row.text(3),
  items: row.text(4),
  total: row.amount(5),
  paid: row.amount(6),
  udhaari: row.amount(7),
  mode: row.text(8) || "CASH",
  source: "RETAIL",
});

function dayFrom(row: Row): DailyResult {
  const revenue = row.amount(3);
  const cogs = row.amount(4);
  const expenses = row.amount(5);
  return {
    date: row.text(1),
    billCount: Math.round(row.amount(2)),
    revenue,
    cogs,
    expenses,
    netProfit: row.amount(6) || money(revenue - cogs - expenses),
  };
}

const udhaariFrom = (row: Row): UdhaariRow => ({
  customerName: row.text(1),
  phone: row.text(2),
  totalCredit: row.amount(3),
  paidAmount: row.amount(4),
  pendingUdhaari: row.amount(5),
  lastDate: row.text(6),
  note: row.text(7),
});

const vendorFrom = (row: Row): PayableRow => ({
  vendorName: row.text(1),
  phone: row.text(2),
  category: row.text(3),
  totalPurchases: row.amount(4),
  paidAmount: row.amount(5),
  pendingDue: row.amount(6),
  lastDate: row.text(7),
});

/** Two tables stand on one sheet; their headings tell which one a row belongs to. */
function stockAndStaffFrom(rows: readonly Row[]): { inventory: StockRow[]; staffHisab: StaffRow[] } {
  const inventory: StockRow[] = [];
  const staffHisab: StaffRow[] = [];
  let table: "none" | "stock" | "staff" = "none";
  for (const row of rows) {
    const name = row.text(1);
    if (!name) continue;
    if (name === "INVENTORY STOCK VALUATION" || name === "Item Name") table = "stock";
    else if (name.startsWith("STAFF ATTENDANCE") || name === "Staff Name") table = "staff";
    else if (table === "stock") inventory.push(stockFrom(row));
    else if (table === "staff") staffHisab.push(staffFrom(row));
  }
  return { inventory, staffHisab };
}

const stockFrom = (row: Row): StockRow => ({
  itemName: row.text(1),
  category: row.text(2),
  quantity: row.amount(3),
  unit: row.text(4) || "Pc",
  buyingRate: row.amount(5),
  sellingRate: row.amount(6),
  stockValue: row.amount(7),
});

const staffFrom = (row: Row): StaffRow => ({
  staffName: row.text(1),
  role: row.text(2),
  presentDays: row.amount(3),
  earnedSalary: row.amount(4),
  advanceAndKharcha: row.amount(5),
  salaryPaid: row.amount(6),
  netPayable: row.amount(7),
});
