/** The rows of a vendor's bill, filled in one below the other, each with its unit, rate and total. */
import type { PurchaseBillItem } from "../../engines/rawMaterials/rawMaterialSupplierEngine.ts";
import { newId } from "../../shared/ids.ts";
import { formatInr, parseAmount, roundRupee } from "../../shared/money.ts";
import { type LineColumn, LineRows } from "../kit/fields/LineRows.tsx";

type RowField = "itemName" | "quantity" | "unit" | "ratePerUnit";
export type BillRow = Record<RowField, string> & { id: string };

export const newBillRow = (): BillRow => ({
  id: newId("sp_row", 4),
  itemName: "",
  quantity: "1",
  unit: "Kg",
  ratePerUnit: "",
});

const units = ["Kg", "Gram", "Litre", "Packet", "Piece", "Crate"].map((unit) => [unit, unit] as const);
const columns: readonly LineColumn<RowField>[] = [
  { key: "itemName", label: "Product / Samaan Name", share: 3, placeholder: "e.g. Fresh Mutton / Chicken / Onion" },
  { key: "quantity", label: "Qty", kind: "quantity" },
  { key: "unit", label: "Unit", kind: "choice", options: units },
  { key: "ratePerUnit", label: "Unit Rate (₹)", kind: "money", placeholder: "e.g. 600" },
];

export const rowTotal = ({ quantity, ratePerUnit }: Pick<BillRow, "quantity" | "ratePerUnit">): number =>
  roundRupee(Math.max(0, parseAmount(quantity)) * Math.max(0, parseAmount(ratePerUnit)));

export const billTotal = (rows: readonly BillRow[]): number => rows.reduce((sum, row) => sum + rowTotal(row), 0);

/** What was really filled in; blank rows are no mistake. */
export const itemsOfRows = (rows: readonly BillRow[]): (PurchaseBillItem & { rowTotal: number })[] =>
  rows
    .map((row) => ({
      itemName: row.itemName.trim(),
      quantity: parseAmount(row.quantity),
      unit: row.unit || "Kg",
      ratePerUnit: parseAmount(row.ratePerUnit),
      rowTotal: rowTotal(row),
    }))
    .filter((item) => item.itemName && item.quantity > 0);

interface BillRowsProps {
  label: string;
  rows: readonly BillRow[];
  onChange(rows: readonly BillRow[]): void;
}

export const BillRows = ({ label, rows, onChange }: BillRowsProps) => (
  <LineRows
    label={label}
    keepsOne
    totalOf={(row) => `Row Total ${formatInr(rowTotal(row))}`}
    columns={columns}
    rows={rows}
    addLabel="Add Another Item"
    onChange={(id, key, text) => onChange(rows.map((row) => (row.id === id ? { ...row, [key]: text } : row)))}
    onAdd={() => onChange([...rows, newBillRow()])}
    onRemove={(id) => onChange(rows.filter((row) => row.id !== id))}
  />
);
