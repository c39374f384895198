import { inventoryEngine } from "../../../engines/inventory/index.ts";
import { buildInventoryReport, type InventoryReport } from "../../../engines/reports/index.ts";
import { dmy, toLocalDateKey } from "../../../shared/days.ts";
import { formatInr, groupIndian } from "../../../shared/money.ts";
import { countOf } from "../../../shared/words.ts";
import { InkStat, StatCard } from "../../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import styles from "./Business.module.css";
import { type Ask, type Sheet, sheetTable } from "./sheet.ts";

type StockRow = InventoryReport["stockList"][number];

const states = {
  IN_STOCK: ["In stock", "gray"],
  LOW_STOCK: ["Low", "yellow"],
  OUT_OF_STOCK: ["Out of stock", "red"],
} as const;

const quantity = (amount: number) => groupIndian(amount, "upToThree");

const stockTable = (name: string, rows: readonly StockRow[], empty: string, narrow: Ask["narrow"]) =>
  sheetTable(
    "Current Inventory Valuation Report",
    rows,
    (column) => ({
      name,
      empty,
      keyOf: ({ productId }) => productId,
      onOpen: ({ productId, productName }) => narrow({ name: productName, filter: { productId } }),
      columns: [
        column.name("Product", ({ productName }) => productName, {
          cell: ({ productName, sku }) => (
            <>
              <b>{productName}</b> {sku !== "N/A" && <small className={styles.unit}>{sku}</small>}
            </>
          ),
        }),
        column.text("Category", ({ categoryName }) => categoryName),
        column.count("Stock", ({ currentStock }) => currentStock, {
          phone: undefined,
          cell: ({ currentStock, unit }) => `${quantity(currentStock)} ${unit}`,
        }),
        column.rupees("Cost", ({ purchasePrice }) => purchasePrice),
        column.rupees("Price", ({ sellingPrice }) => sellingPrice),
        column.rupees("Value", ({ stockValueCost }) => stockValueCost, { phone: "amount" }),
        column.text("Status", ({ stockStatus }) => states[stockStatus][0], {
          phone: "badge",
          cell: ({ stockStatus }) => <StateBadge tone={states[stockStatus][1]}>{states[stockStatus][0]}</StateBadge>,
        }),
      ],
    }),
    {
      headers: ["Product Name", "SKU", "Category", "Stock Qty", "Unit Cost", "Stock Valuation", "Status"],
      cells: (row) => [
        row.productName,
        row.sku,
        row.categoryName,
        row.currentStock,
        row.purchasePrice,
        row.stockValueCost,
        row.stockStatus,
      ],
    },
  );

export function stockSheet({ filter, role, narrow }: Ask): Sheet {
  const { valuation, movementSummary, stockList, lowStockItems, movements } = buildInventoryReport(filter, role);
  const { businessId, productId } = filter;
  if (productId)
    return productSheet(
      businessId,
      stockList.find((row) => row.productId === productId),
    );
  const { totalStockValuation, totalRetailValuation, potentialGrossProfit } = valuation;
  const { lowStockItemsCount, outOfStockItemsCount } = valuation;
  return {
    figures: (
      <>
        <InkStat
          label={`Stock value · ${countOf(valuation.totalItems, "item")}`}
          amount={totalStockValuation}
          parts={[
            ["At selling price", formatInr(totalRetailValuation)],
            ["Munafa in it", formatInr(potentialGrossProfit)],
          ]}
        />
        <StatCard label="Out of stock" value={outOfStockItemsCount} tone={outOfStockItemsCount > 0 ? "due" : "plain"} />
        <StatCard label="Low stock" value={lowStockItemsCount} tone={lowStockItemsCount > 0 ? "warn" : "plain"} />
        <StatCard
          label="Maal aaya"
          value={formatInr(movementSummary.totalValueIn)}
          lines={[`Gaya ${formatInr(movementSummary.totalValueOut)}`]}
        />
      </>
    ),
    tables: [
      stockTable("Stock", stockList, "Koi product nahi mila.", narrow),
      stockTable("Kam hai", lowStockItems, "Sab kuch kaafi hai.", narrow),
      movementsTable(
        movements.map(({ movementId: id, date, productName, ...movement }) => ({
          id,
          date,
          what: productName,
          type: movement.movementType,
          by: movement.actorName,
          quantityIn: movement.quantityIn,
          quantityOut: movement.quantityOut,
          left: movement.balanceAfter,
        })),
      ),
    ],
  };
}

interface MovementRow {
  id: string;
  date: string;
  what: string;
  type: string;
  quantityIn: number;
  quantityOut: number;
  left: number;
  by: string;
}

const movementsTable = (rows: readonly MovementRow[]) =>
  sheetTable("Stock Movements Report", rows, (column) => ({
    name: "Movements",
    keyOf: ({ id }) => id,
    empty: "Maal abhi na aaya, na gaya.",
    columns: [
      column.name("For", ({ what }) => what),
      column.text("Day", ({ date }) => dmy(date), { phone: "time" }),
      column.text("What", ({ type }) => sentence(type), { phone: undefined }),
      column.count("In", ({ quantityIn }) => quantityIn, { cell: ({ quantityIn }) => orDash(quantityIn) }),
      column.count("Out", ({ quantityOut }) => quantityOut, { cell: ({ quantityOut }) => orDash(quantityOut) }),
      column.count("Left", ({ left }) => left, { phone: "amount" }),
      column.text("By", ({ by }) => by),
    ],
  }));

const orDash = (amount: number): string => (amount ? quantity(amount) : "–");

/** One product: what lies there, and every movement that brought it there. */
function productSheet(businessId: string, product: StockRow | undefined): Sheet {
  const ledger = product ? inventoryEngine.getStockLedger(businessId, product.productId).toReversed() : [];
  return {
    figures: (
      <>
        <InkStat label="Stock value" amount={product?.stockValueCost ?? 0} />
        <StatCard label="Stock" value={`${quantity(product?.currentStock ?? 0)} ${product?.unit ?? ""}`} />
        <StatCard label="Cost" value={formatInr(product?.purchasePrice ?? 0)} />
        <StatCard label="Price" value={formatInr(product?.sellingPrice ?? 0)} />
      </>
    ),
    tables: [
      movementsTable(
        ledger.map(({ movementId: id, timestamp, reason, referenceId, ...movement }) => ({
          id,
          date: toLocalDateKey(timestamp),
          what: reason || referenceId,
          type: movement.movementType,
          quantityIn: movement.quantityIn,
          quantityOut: movement.quantityOut,
          left: movement.balanceAfter,
          by: movement.userName,
        })),
      ),
    ],
  };
}

/** "PURCHASE_RETURN" → "Purchase return" */
const sentence = (code: string): string => {
  const words = code.toLowerCase().replaceAll("_", " ");
  return words.charAt(0).toUpperCase() + words.slice(1);
};
