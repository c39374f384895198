/** The rows of a vendor's bill, filled in one below the other, each with its unit, rate and total. */
import { useMemo, useState } from "react";
import type { PurchaseBillItem } from "../../engines/rawMaterials/rawMaterialSupplierEngine.ts";
import { newId } from "../../shared/ids.ts";
import { formatInr, parseAmount, roundRupee } from "../../shared/money.ts";
import { nameKey } from "../../shared/phones.ts";
import { unitsOfTrade } from "../../shared/units.ts";
import { DukanStoreEngine, type StockItem } from "../../utils/dukanStoreEngine/index.ts";
import { type LineColumn, LineRows } from "../kit/fields/LineRows.tsx";
import { useIndustry } from "../page/useIndustry.ts";
import { useVendorTrade } from "./vendorTrade.ts";

type RowField = "itemName" | "quantity" | "unit" | "ratePerUnit";
export type BillRow = Record<RowField, string> & { id: string };

/** `unit` is that of most goods of the trade. */
export const newBillRow = (unit: string): BillRow => ({
  id: newId("sp_row", 4),
  itemName: "",
  quantity: "1",
  unit,
  ratePerUnit: "",
});

const kitchenUnits = ["Kg", "Gram", "Litre", "Packet", "Piece", "Crate"];

/** A counter buys what it sells: its own items are offered, each in its own unit. */
function columnsFor(
  items: readonly StockItem[],
  ofTrade: readonly string[],
  isKitchen: boolean,
  placeholder?: string,
): readonly LineColumn<RowField>[] {
  const known = [...unitsOfTrade(ofTrade), ...items.map(({ unit }) => unit), "Crate"];
  const units = isKitchen ? kitchenUnits : [...new Set(known)];
  return [
    {
      key: "itemName",
      label: "Product / Samaan Name",
      share: 3,
      placeholder,
      known: items.map(({ name }) => name),
    },
    { key: "quantity", label: "Qty", kind: "quantity", unitIn: "unit" },
    { key: "unit", label: "Unit", kind: "choice", options: units.map((unit) => [unit, unit] as const) },
    { key: "ratePerUnit", label: "Unit Rate (₹)", kind: "money", placeholder: "e.g. 600" },
  ];
}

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
  businessId: string;
  label: string;
  rows: readonly BillRow[];
  onChange(rows: readonly BillRow[]): void;
}

export function BillRows({ businessId, label, rows, onChange }: BillRowsProps) {
  const { isRestaurant: isKitchen, units } = useIndustry();
  const [items] = useState(() => Object.values(DukanStoreEngine.getState(businessId).stockOverrides));
  const { unit, examples } = useVendorTrade(businessId);
  const columns = useMemo(() => columnsFor(items, units, isKitchen, examples), [items, units, isKitchen, examples]);
  const changed = (row: BillRow, key: RowField, text: string): BillRow => {
    const item = key === "itemName" && items.find(({ name }) => nameKey(name) === nameKey(text));
    return { ...row, [key]: text, ...(item && !isKitchen && { unit: item.unit }) };
  };
  return (
    <LineRows
      label={label}
      keepsOne
      totalOf={(row) => `Row Total ${formatInr(rowTotal(row))}`}
      columns={columns}
      rows={rows}
      addLabel="Add Another Item"
      onChange={(id, key, text) => onChange(rows.map((row) => (row.id === id ? changed(row, key, text) : row)))}
      onAdd={() => onChange([...rows, newBillRow(unit)])}
      onRemove={(id) => onChange(rows.filter((row) => row.id !== id))}
    />
  );
}

interface Shelved {
  notOnShelf: readonly string[];
  unmeasured: readonly string[];
}

/**
 * What to say of the stock. A kitchen keeps whatever it buys; in a shop nobody hears of goods without a place on the shelf
 * that they are in stock.
 */
export function stockText(isKitchen: boolean, bought: number, { notOnShelf, unmeasured }: Shelved): string {
  const unknown = isKitchen ? [] : notOnShelf;
  const left = unknown.length + unmeasured.length;
  if (left === 0) return "Stock updated";
  return [
    left < bought && "Baaki ka stock updated",
    unknown.length > 0 && `Stock mein nahi mila: ${unknown.join(", ")}`,
    unmeasured.length > 0 && `Stock mein batayein, ek mein kitna: ${unmeasured.join(", ")}`,
  ]
    .filter(Boolean)
    .join(" · ");
}
