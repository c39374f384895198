/** The stock and a product's ledger as spreadsheets open them. */
import { inventoryEngine, type StockLedgerLine } from "../../../engines/inventory/index.ts";
import { nowIso } from "../../../shared/clock.ts";
import { csvCell } from "../../../shared/csv.ts";
import { dateTimeText } from "../../../shared/days.ts";
import { downloadText } from "../../../ui/page/download.ts";

type Cell = string | number | undefined;

/** `quoted` names the columns that always stand in quotes. */
const csvOf = (head: readonly string[], rows: readonly (readonly Cell[])[], quoted: readonly number[]): string =>
  [head.join(","), ...rows.map((row) => row.map((cell, at) => csvCell(cell, quoted.includes(at))).join(","))].join(
    "\n",
  );

const day = (): string => nowIso().slice(0, 10);

const stockHead = [
  "Product Name",
  "SKU",
  "Barcode",
  "Category",
  "Unit",
  "Track Inventory",
  "Current Stock",
  "Min Stock",
  "Reorder Level",
  "Stock Status",
  "Purchase Price (INR)",
  "Inventory Valuation (INR)",
];

export function exportStock(businessId: string): void {
  const { products } = inventoryEngine.queryInventoryProducts({ businessId, limit: Number.MAX_SAFE_INTEGER });
  const rows = products.map((row) => [
    row.name,
    row.sku,
    row.barcode,
    row.categoryName,
    row.unitCode,
    row.trackInventory ? "YES" : "NO",
    row.currentStock,
    row.minStock,
    row.reorderLevel,
    row.stockStatus,
    row.purchasePrice,
    row.totalValuation,
  ]);
  downloadText(`Inventory_Stock_Report_${day()}.csv`, csvOf(stockHead, rows, [0, 3]));
}

const ledgerHead = [
  "Timestamp",
  "Movement Type",
  "Direction",
  "Reference",
  "Qty IN",
  "Qty OUT",
  "Unit Cost (INR)",
  "Total Cost (INR)",
  "Balance After",
  "User",
  "Reason",
];

export function exportLedger(sku: string, lines: readonly StockLedgerLine[]): void {
  const rows = lines.map((line) => [
    dateTimeText(line.timestamp),
    line.movementType,
    line.direction,
    line.referenceId,
    line.quantityIn,
    line.quantityOut,
    line.unitCost,
    line.totalCost,
    line.balanceAfter,
    line.userName,
    line.reason,
  ]);
  downloadText(`Stock_Ledger_${sku}_${day()}.csv`, csvOf(ledgerHead, rows, [0, 10]));
}
