/** The business as a spreadsheet: six sheets to read, three charts, and a hidden one that the counter comes back from. */
import { createWorkbook, type ExcelStyleInstruction, type Workbook } from "excel-builder-vanilla";
import { strToU8, zipSync } from "fflate";
import { chartsOf, drawingParts } from "./charts.ts";
import { type Cell, type RowLook, rowXml } from "./sheetXml.ts";
import type { BusinessDataset } from "./types.ts";

/**
 * The name is used twice: the worksheet is created under it, and packed() searches the workbook's
 * XML for exactly this text to hide the sheet. Keep it free of signs that XML escapes, such as
 * "&", or the search finds nothing.
 */
export const restoreSheet = "_ZR_RESTORE";
/**
 * Excel takes at most 31 characters in a sheet name, and "Date-Wise Profit, Loss & Income" uses
 * all 31.
 */
export const sheetNames = {
  summary: "Summary & Visual Charts",
  bills: "Date-Wise Daily Bills",
  days: "Date-Wise Profit, Loss & Income",
  udhaari: "Customer Udhaari Ledger",
  vendors: "Vendor Payable Ledger",
  stockAndStaff: "Inventory & Staff Hisab",
} as const;

export interface WorkbookInput {
  /**
   * The two omitted fields are not needed for the readable sheets; what a restore needs travels as
   * finished text in restoreText.
   */
  dataset: Omit<BusinessDataset, "dukanSnapshot" | "backupPackage">;
  /** The text that a restore reads. */
  restoreText: string;
  /** The export's time and day as people read them. */
  exportedAtText: string;
  /**
   * Only fills the date cell of the placeholder row when there are no bills or no days.
   */
  today: string;
}

/**
 * A sheet in two halves: the builder is told the name, widths and merged cells, while the rows are
 * finished XML that it never sees and that withRows() puts in at the end.
 */
interface Sheet {
  name: string;
  widths: readonly number[];
  rows: string[];
  /**
   * First and last cell of the one range to merge.
   */
  merged?: [string, string];
}

export function writeWorkbook(input: WorkbookInput): Promise<Uint8Array> {
  const { dataset, restoreText, exportedAtText, today } = input;
  const workbook = createWorkbook();
  const looks = looksOf(workbook);
  // daysSheet() writes one row of zeros when there are no days, so the count is at least 1.
  // Together with the header, 30 days end in row 31 and no days in row 2, which is the last row
  // handed to the charts.
  const days = dataset.dailyPnl.length || 1;
  // The order is binding: the sheet at index 0 becomes sheet1.xml, and packed() matches rows to
  // files by that number. The summary has to stay first, because the charts are attached to
  // sheet1.xml.
  const sheets: Sheet[] = [
    summarySheet(dataset, exportedAtText, looks),
    billsSheet(dataset, today, looks),
    daysSheet(dataset, today, looks),
    udhaariSheet(dataset, looks),
    vendorSheet(dataset, looks),
    stockAndStaffSheet(dataset, looks),
    { name: restoreSheet, widths: [], rows: piecesOf(restoreText).map((piece, at) => rowXml(at + 1, [piece])) },
  ];
  // The builder gets no data on purpose. It then leaves an empty sheetData element in each sheet,
  // which is the place where withRows() inserts the rows.
  for (const { name, widths, merged } of sheets) {
    const sheet = workbook.createWorksheet({ name });
    sheet.setColumns(widths.map((width) => ({ width })));
    if (merged) sheet.mergeCells(...merged);
    workbook.addWorksheet(sheet);
  }
  return packed(workbook, sheets, days + 1, dataset.exportedAt);
}

type Looks = ReturnType<typeof looksOf>;

/**
 * Registers every format in this workbook's stylesheet and returns the ids that cells refer to.
 * The ids mean nothing in another workbook, so they are made anew for each export.
 */
function looksOf(workbook: Workbook) {
  const styles = workbook.getStyleSheet();
  const look = (style: ExcelStyleInstruction): number => styles.createFormat(style).id;
  const fill = (color: string) => ({ type: "pattern" as const, patternType: "solid", fgColor: color });
  const font = (size: number, color: string) => ({ bold: true, size, color, fontName: "Calibri" });
  // The rupee sign is quoted so that it counts as plain text within the number format; 1234.5 is
  // shown as ₹1,234.50.
  const rupees = '"₹"#,##0.00';
  const header = (color = "FF0F172A") =>
    look({
      font: font(11, "FFFFFFFF"),
      fill: fill(color),
      alignment: { vertical: "center", horizontal: "left" },
      border: { bottom: { style: "thin", color: "FFCBD5E1" } },
    });
  // Makes a pair in one colour: the first format leaves the number plain, the second adds rupees.
  // summarySheet() takes the pair apart by position.
  const figure = (color: string) => [look({ font: font(11, color) }), look({ font: font(11, color), format: rupees })];
  return {
    title: look({
      font: font(15, "FFFFFFFF"),
      fill: fill("FFDC2626"),
      alignment: { vertical: "center", horizontal: "left", indent: 1 },
    }),
    section: look({ font: font(12, "FF0F172A") }),
    label: look({ font: font(11, "FF0F172A") }),
    header: header(),
    summaryHeader: header("FF1E293B"),
    staffHeader: header("FF312E81"),
    rupees: look({ format: rupees }),
    /** A count, then an amount. */
    good: figure("FF059669"),
    bad: figure("FFDC2626"),
  };
}

const headed = (titles: readonly string[], at: number, style: number): string =>
  rowXml(at, titles, { height: 24, styles: titles.map(() => style) });

/** Rupees from the first of these columns to the last, counted from 0. */
const amounts = ({ rupees }: Looks, first: number, last: number): RowLook => ({
  styles: Array.from({ length: last + 1 }, (_, column) => (column >= first ? rupees : undefined)),
});

/**
 * Row n of the list lands in sheet row first + n, and cellsOf gets that same number, so a formula
 * can point at its own row. An empty list gives no rows.
 */
const rowsFrom = <T>(first: number, list: readonly T[], cellsOf: (row: T, at: number) => Cell[], look?: RowLook) =>
  list.map((row, at) => rowXml(first + at, cellsOf(row, first + at), look));

function summarySheet(
  { kpis, shopName, businessId }: WorkbookInput["dataset"],
  exportedAt: string,
  looks: Looks,
): Sheet {
  // The bill count has to stay the first entry: it lands in row 5, the one row that is shown as a
  // plain count instead of rupees.
  const metrics: [string, number, string][] = [
    ["Total Bills / Invoices", kpis.totalBills, "Completed retail, restaurant & tax bills"],
    ["Total Sales Revenue", kpis.totalSales, "Sum of daily revenue across all dates"],
    ["Estimated COGS", kpis.totalCogs, "Cost of goods sold"],
    ["Total Business Expenses", kpis.totalExpenses, "Petty, kitchen & operational expenses"],
    ["Net Profit / Loss", kpis.netProfit, "Revenue minus COGS and Expenses"],
    ["Pending Customer Udhaari", kpis.totalUdhaariPending, "Total receivable from customers"],
    ["Pending Vendor Payables", kpis.totalVendorDue, "Total payable to suppliers/vendors"],
    ["Current Stock Valuation", kpis.totalStockValue, "Active inventory stock value"],
    ["Staff Net Payable Balance", kpis.totalStaffPayable, "Earned minus advance & salary paid"],
  ];
  const title = `Quenvo Rezu — Full Business Excel Backup (${shopName})`;
  // Row 3 is left out, which leaves a blank line between the shop's details and the table. The
  // merged title spans A to F, the six columns that have widths.
  return {
    name: sheetNames.summary,
    widths: [32, 22, 24, 24, 22, 22],
    merged: ["A1", "F1"],
    rows: [
      rowXml(1, [{ value: title, style: looks.title }], { height: 32 }),
      rowXml(2, ["Tenant / Shop ID", businessId, "Exported At", exportedAt]),
      headed(["Key Business Metric", "Amount / Count", "Notes"], 4, looks.summaryHeader),
      ...rowsFrom(5, metrics, ([label, value, note], at) => {
        // Only values below zero turn red; zero counts as good. A net profit of -250 in row 9
        // takes the red rupee format.
        const [count, amount] = value < 0 ? looks.bad : looks.good;
        return [{ value: label, style: looks.label }, { value, style: at === 5 ? count! : amount! }, note];
      }),
    ],
  };
}

function billsSheet({ dailyBills }: WorkbookInput["dataset"], today: string, looks: Looks): Sheet {
  const titles = ["Date", "Bill No.", "Customer", "Items", "Total (₹)", "Paid (₹)", "Udhaari (₹)", "Mode"];
  // Amounts are columns 4 to 6 counted from 0, so E to G. Without bills the list gives no rows,
  // and a placeholder takes row 2 in their place.
  return {
    name: sheetNames.bills,
    widths: [14, 16, 24, 40, 15, 15, 15, 14],
    rows: [
      headed(titles, 1, looks.header),
      ...rowsFrom(
        2,
        dailyBills,
        (bill) => [
          bill.date,
          bill.billNo,
          bill.customer,
          shortened(bill.items),
          bill.total,
          bill.paid,
          bill.udhaari,
          bill.mode,
        ],
        amounts(looks, 4, 6),
      ),
      ...(dailyBills.length === 0 ? [rowXml(2, [today, "—", "No bills recorded yet", "—", 0, 0, 0, "—"])] : []),
    ],
  };
}

/** A cell takes no more than 32,767 signs. */
const shortened = (text: string): string => (text.length > 32_000 ? `${text.slice(0, 32_000)}…` : text);

function daysSheet({ dailyPnl }: WorkbookInput["dataset"], today: string, looks: Looks): Sheet {
  // Has the fields of a real day, so it passes through the same cells and formula as one.
  const none = { date: today, billCount: 0, revenue: 0, cogs: 0, expenses: 0, netProfit: 0 };
  const titles = ["Date", "Bills", "Daily Revenue (₹)", "COGS (₹)", "Expenses (₹)", "Net Profit / Loss (₹)"];
  // The profit cell carries the calculated value and a formula over its own row: the second day is
  // in row 3 and gets C3-D3-E3. Moving the revenue, COGS or expenses column means changing the
  // formula too.
  return {
    name: sheetNames.days,
    widths: [14, 10, 18, 16, 16, 22],
    rows: [
      headed(titles, 1, looks.header),
      ...rowsFrom(
        2,
        dailyPnl.length > 0 ? dailyPnl : [none],
        (day, at) => [
          day.date,
          day.billCount,
          day.revenue,
          day.cogs,
          day.expenses,
          { value: day.netProfit, formula: `C${at}-D${at}-E${at}` },
        ],
        amounts(looks, 2, 5),
      ),
    ],
  };
}

/**
 * Without customers only the header row remains. Notes are free text, so they are shortened to
 * what a cell can hold.
 */
const udhaariSheet = ({ customerUdhaari }: WorkbookInput["dataset"], looks: Looks): Sheet => ({
  name: sheetNames.udhaari,
  widths: [24, 16, 16, 16, 18, 14, 32],
  rows: [
    headed(
      ["Customer Name", "Mobile", "Total Credit (₹)", "Paid Amount (₹)", "Pending Udhaari (₹)", "Last Date", "Notes"],
      ...([1, looks.header] as const),
    ),
    ...rowsFrom(
      2,
      customerUdhaari,
      (row) => [
        row.customerName,
        row.phone,
        row.totalCredit,
        row.paidAmount,
        row.pendingUdhaari,
        row.lastDate,
        shortened(row.note),
      ],
      amounts(looks, 2, 4),
    ),
  ],
});

/**
 * The category takes the third column, so the amounts begin one column later than in the
 * customers' ledger: 3 to 5, which is D to F.
 */
const vendorSheet = ({ vendorPayables }: WorkbookInput["dataset"], looks: Looks): Sheet => ({
  name: sheetNames.vendors,
  widths: [26, 16, 18, 18, 16, 16, 14],
  rows: [
    headed(
      [
        "Vendor / Supplier Name",
        "Mobile",
        "Category",
        "Total Purchases (₹)",
        "Paid Amount (₹)",
        "Pending Due (₹)",
        "Last Date",
      ],
      ...([1, looks.header] as const),
    ),
    ...rowsFrom(
      2,
      vendorPayables,
      (row) => [
        row.vendorName,
        row.phone,
        row.category,
        row.totalPurchases,
        row.paidAmount,
        row.pendingDue,
        row.lastDate,
      ],
      amounts(looks, 3, 5),
    ),
  ],
});

function stockAndStaffSheet({ inventory, staffHisab }: WorkbookInput["dataset"], looks: Looks): Sheet {
  // Two tables share this sheet, and the second starts below the first whatever its length. Ten
  // items fill rows 3 to 12, row 13 stays blank, the staff heading is row 14, its titles row 15
  // and the first person row 16. With no items the heading is in row 4.
  const staffAt = inventory.length + 4;
  return {
    name: sheetNames.stockAndStaff,
    widths: [26, 18, 14, 14, 16, 16, 18],
    rows: [
      rowXml(1, [{ value: "INVENTORY STOCK VALUATION", style: looks.section }]),
      headed(
        ["Item Name", "Category", "Qty", "Unit", "Buying Rate (₹)", "Selling Rate (₹)", "Stock Value (₹)"],
        ...([2, looks.header] as const),
      ),
      ...rowsFrom(
        3,
        inventory,
        (item) => [
          item.itemName,
          item.category,
          item.quantity,
          item.unit,
          item.buyingRate,
          item.sellingRate,
          item.stockValue,
        ],
        amounts(looks, 4, 6),
      ),
      rowXml(staffAt, [{ value: "STAFF ATTENDANCE, KHARCHA & ADVANCE HISAB", style: looks.section }]),
      headed(
        [
          "Staff Name",
          "Role",
          "Present Days",
          "Earned (₹)",
          "Advance & Kharcha (₹)",
          "Salary Paid (₹)",
          "Net Payable (₹)",
        ],
        ...([staffAt + 1, looks.staffHeader] as const),
      ),
      ...rowsFrom(
        staffAt + 2,
        staffHisab,
        (row) => [
          row.staffName,
          row.role,
          row.presentDays,
          row.earnedSalary,
          row.advanceAndKharcha,
          row.salaryPaid,
          row.netPayable,
        ],
        amounts(looks, 3, 6),
      ),
    ],
  };
}

/**
 * Counted in UTF-16 units, and kept below the 32,767 that a cell takes.
 */
const longestPiece = 28_000;

/** Pieces that fit into a cell each; no sign is cut in two. */
function piecesOf(text: string): string[] {
  // The pieces follow each other without gap or overlap, one per row in column A, so joining them
  // in row order gives the exact text back. 60,000 signs become pieces of 28,000, 28,000 and
  // 4,000; an empty text gives none.
  const pieces: string[] = [];
  for (let from = 0; from < text.length; ) {
    const end = from + longestPiece;
    // An emoji, for one, is two units in a string. If the last unit of this piece is the first
    // half of such a pair, the piece ends one earlier and the next begins with the whole pair.
    // Half a pair can't be written as UTF-8 and would come back as another sign. Past the end of
    // the text there is nothing to test, hence the empty string.
    const cutsPair = /[\ud800-\udbff]/.test(text[end - 1] ?? "");
    pieces.push(text.slice(from, cutsPair ? end - 1 : end));
    from = cutsPair ? end - 1 : end;
  }
  return pieces;
}

/** Joins what the builder makes (styles, columns, the list of sheets) with the rows, the charts and who wrote it. */
async function packed(
  workbook: Workbook,
  sheets: readonly Sheet[],
  lastDayRow: number,
  at: string,
): Promise<Uint8Array> {
  const parts: Record<string, string> = {};
  // Names inside a zip have no leading slash, so it is removed here, and every path below is
  // written without one.
  for (const [path, text] of Object.entries(await workbook.generateFiles()))
    parts[path.replace(/^\//, "")] = String(text);
  // Replaces the first match only, and leaves the text as it is when nothing matches, without an
  // error. The search texts therefore depend on exactly how the builder writes its XML; check them
  // when that library changes.
  const edit = (path: string, from: string | RegExp, to: string) => {
    const text = parts[path] ?? "";
    // A function, because a "$" in a name is no placeholder.
    parts[path] = text.replace(from, () => to);
  };

  for (const index of sheets.keys()) {
    const path = `xl/worksheets/sheet${index + 1}.xml`;
    // The builder knows of no rows, so the range it states would not fit the ones added later. The
    // element is optional.
    edit(path, /<dimension [^>]*>/, "");
  }
  // Excel doesn't offer a "veryHidden" sheet in its Unhide dialog, unlike one that is merely
  // hidden, so nobody opens or edits it by accident.
  edit("xl/workbook.xml", `name="${restoreSheet}"`, `name="${restoreSheet}" state="veryHidden"`);
  edit("xl/workbook.xml", "<definedNames/>", "");
  // Only the first empty font is filled in, which gives it the same typeface and size as the
  // labels.
  edit("xl/styles.xml", "<font/>", '<font><sz val="11"/><name val="Calibri"/></font>');
  edit("xl/styles.xml", "<fill/>", '<fill><patternFill patternType="none"/></fill>');

  // Has to come before the files are put together below, as whatever is in parts by then goes into
  // the zip.
  Object.assign(parts, chartsOf(lastDayRow), drawingParts());
  // The id here and the one in the relationships part below must be the same; it is how the sheet
  // finds its drawing, and through that the charts.
  edit("xl/worksheets/sheet1.xml", "</worksheet>", '<drawing r:id="rIdDrawing1"/></worksheet>');
  parts["xl/worksheets/_rels/sheet1.xml.rels"] =
    `${head}<Relationships xmlns="${packageNames}/relationships">` +
    `<Relationship Id="rIdDrawing1" Type="${officeNames}/drawing" Target="../drawings/drawing1.xml"/></Relationships>`;

  // The time goes in as it is, so it has to be in the W3C form that the type names, such as
  // 2024-05-01T10:00:00Z.
  parts["docProps/core.xml"] =
    `${head}<cp:coreProperties xmlns:cp="${packageNames}/metadata/core-properties" xmlns:dc="http://purl.org/dc/elements/1.1/" xmlns:dcterms="http://purl.org/dc/terms/" xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance">` +
    `<dc:creator>Quenvo Rezu v1.4.0</dc:creator><dcterms:created xsi:type="dcterms:W3CDTF">${at}</dcterms:created></cp:coreProperties>`;
  edit(
    "_rels/.rels",
    "</Relationships>",
    `<Relationship Id="rIdCore" Type="${packageNames}/relationships/metadata/core-properties" Target="docProps/core.xml"/></Relationships>`,
  );

  // A part that was added by hand needs its content type declared, or Excel reports the file as
  // corrupt. Here, unlike in the zip, names do begin with a slash. A fourth chart would need its
  // line here.
  const types = {
    "/xl/drawings/drawing1.xml": "application/vnd.openxmlformats-officedocument.drawing+xml",
    "/xl/charts/chart1.xml": chartType,
    "/xl/charts/chart2.xml": chartType,
    "/xl/charts/chart3.xml": chartType,
    "/docProps/core.xml": "application/vnd.openxmlformats-package.core-properties+xml",
  };
  const overrides = Object.entries(types).map(([part, type]) => `<Override PartName="${part}" ContentType="${type}"/>`);
  edit("[Content_Types].xml", "</Types>", `${overrides.join("")}</Types>`);

  const files = Object.entries(parts).map(([path, text]) => {
    // "xl/worksheets/sheet3.xml" gives 3 and so sheets[2]. Other paths, sheet1.xml.rels among
    // them, give NaN, find no sheet and are stored as plain text. The pattern reads a single
    // digit, which is enough for nine sheets.
    const sheet = sheets[Number(/sheet(\d)\.xml$/.exec(path)?.[1]) - 1];
    return [path, sheet ? withRows(text, sheet.rows) : strToU8(text)];
  });
  // Level 1 is the quickest compression: a somewhat larger file for a shorter wait.
  return zipSync(Object.fromEntries(files), { level: 1 });
}

/** The rows go in as bytes, some hundred at a time: a text of 40 million signs takes seconds to put together. */
function withRows(sheet: string, rows: readonly string[]): Uint8Array {
  // Relies on the builder having written the empty element in just this form, once per sheet.
  const [before = "", after = ""] = sheet.split("<sheetData/>");
  const pieces = [strToU8(`${before}<sheetData>`)];
  // 450 rows become three pieces, of 200, 200 and 50. Without rows the element simply stays empty.
  for (let at = 0; at < rows.length; at += 200) pieces.push(strToU8(rows.slice(at, at + 200).join("")));
  pieces.push(strToU8(`</sheetData>${after}`));
  // The lengths are added up first, so the result is allocated once and each piece is copied into
  // it once.
  const bytes = new Uint8Array(pieces.reduce((length, piece) => length + piece.length, 0));
  let at = 0;
  for (const piece of pieces) {
    bytes.set(piece, at);
    at += piece.length;
  }
  return bytes;
}

/**
 * An XML declaration must be the very first thing in a part, so this goes in front of each one
 * written here by hand.
 */
const head = `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n`;
/**
 * A shared beginning for the package's own namespaces and relationship types; the exact spelling
 * matters, as programs compare these as plain text.
 */
const packageNames = "http://schemas.openxmlformats.org/package/2006";
const officeNames = "http://schemas.openxmlformats.org/officeDocument/2006/relationships";
const chartType = "application/vnd.openxmlformats-officedocument.drawingml.chart+xml";
