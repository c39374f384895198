import { buildInventoryReport, type InventoryReport } from "../../../engines/reports/index.ts";
import { dmy } from "../../../shared/days.ts";
import { formatInr, groupIndian } from "../../../shared/money.ts";
import { InkStat, StatCard } from "../../../ui/kit/StatCard.tsx";
import { StateBadge } from "../../../ui/kit/StateBadge.tsx";
import styles from "./Business.module.css";
import { countText } from "./parts.tsx";
import { type Ask, type Sheet, sheetTable } from "./sheet.ts";

type StockRow = InventoryReport["stockList"][number];

const states = {
  IN_STOCK: ["In stock", "gray"],
  LOW_STOCK: ["Low", "yellow"],
  OUT_OF_STOCK: ["Out of stock", "red"],
} as const;

const quantity = (amount: number) => groupIndian(amount, "upToThree");

const stockTable = (name: string, rows: readonly StockRow[], empty: string) =>
  sheetTable(
    "Current Inventory Valuation Report",
    rows,
    (column) => ({
      ...{ name, empty },
      keyOf: ({ productId }) => productId,
      columns: [
        column.name("Product", ({ productName }) => productName, {
          cell: ({ productName, sku }) => (
            <>
              <b>{productName}</b> <small className={styles.unit}>{sku}</small>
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
        ...[row.productName, row.sku, row.categoryName, row.currentStock, row.purchasePrice, row.stockValueCost],
        row.stockStatus,
      ],
    },
  );

export function stockSheet({ filter, role }: Ask): Sheet {
  const { valuation, movementSummary, stockList, lowStockItems, movements } = buildInventoryReport(filter, role);
  const { totalStockValuation, totalRetailValuation, potentialGrossProfit } = valuation;
  const { lowStockItemsCount, outOfStockItemsCount } = valuation;
  return {
    figures: (
      <>
        <InkStat
          label={`Stock value · ${countText(valuation.totalItems, "item")}`}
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
      stockTable("Stock", stockList, "Koi product nahi mila."),
      stockTable("Kam hai", lowStockItems, "Sab kuch kaafi hai."),
      sheetTable("Stock Movements Report", movements, (column) => ({
        name: "Movements",
        keyOf: ({ movementId }) => movementId,
        empty: "Maal abhi na aaya, na gaya.",
        columns: [
          column.name("Product", ({ productName }) => productName),
          column.text("Day", ({ date }) => dmy(`${date}T12:00:00`), { phone: "time" }),
          column.text("What", ({ movementType }) => sentence(movementType), { phone: undefined }),
          column.count("In", ({ quantityIn }) => quantityIn, {
            cell: ({ quantityIn }) => (quantityIn ? quantity(quantityIn) : "–"),
          }),
          column.count("Out", ({ quantityOut }) => quantityOut, {
            cell: ({ quantityOut }) => (quantityOut ? quantity(quantityOut) : "–"),
          }),
          column.count("Left", ({ balanceAfter }) => balanceAfter, { phone: "amount" }),
          column.text("By", ({ actorName }) => actorName),
        ],
      })),
    ],
  };
}

/** "PURCHASE_RETURN" → "Purchase return" */
const sentence = (code: string): string => {
  const words = code.toLowerCase().replaceAll("_", " ");
  return words.charAt(0).toUpperCase() + words.slice(1);
};
