import { nowMs } from "../../../shared/clock.ts";
import type { Figures } from "../context/group.ts";
import type { inventory } from "../context/stock.ts";
import type { AiDataContext, AiProviderReply } from "../types.ts";
import { blocks, figure, plain, rupees } from "./words.ts";

type Item = NonNullable<Figures<typeof inventory>["lowStockItems"]>[number];
const line = ({ name, stock, minStock }: Item): string =>
  `• **${plain(name)}**: Current Stock: **${stock}** (Min Alert: ${minStock})`;

export function inventoryAnswer({ metrics, branchName, branchId }: AiDataContext): AiProviderReply {
  const { totalProductsCount = 0, lowStockCount = 0, ...more }: Figures<typeof inventory> = metrics;
  const { lowStockItems = [], askedItems = [], unsoldItems, isKitchen } = more;
  const valuedAt = isKitchen ? "(raw material at its last rate)" : "(at selling price)";
  return {
    content: blocks(
      `📦 **Inventory Status Overview (${branchName})**`,
      askedItems.map(line),
      unsoldItems?.length === 0 ? "✅ Nothing in stock is without buyers." : "",
      unsoldItems?.length
        ? [
            "🐢 **In Stock, Hardly or Never Sold:**",
            ...unsoldItems.map(({ name, stock }) => `• **${plain(name)}**: Current Stock: **${stock}**`),
          ]
        : [],
      [
        figure("Total Catalog SKUs", `${totalProductsCount} items`),
        figure("Current Inventory Valuation", rupees(more.totalInventoryValuation), valuedAt),
        figure("Low Stock Alert Count", `${lowStockCount} items`),
      ],
      lowStockItems.length > 0
        ? [`⚠️ **Items Below Reorder Threshold (${lowStockCount} items):**`, ...lowStockItems.map(line)]
        : totalProductsCount > 0
          ? ["✅ All items are currently above their safety reorder thresholds."]
          : ["No product with a stock is written down yet."],
      "*Source: Real-time Branch Stock Ledger.*",
    ),
    suggestedQuestions: [
      "How much is our total inventory valuation?",
      "Which products are selling fastest?",
      "What was our sales revenue today?",
    ],
    actionProposal: {
      actionId: `act_inv_${nowMs()}`,
      actionType: "VIEW_LOW_STOCK_ITEMS",
      title: "Open Low Stock Alerts",
      description: "Review low stock items and prepare purchase orders.",
      requiredPermission: "inventory.stock.view",
      parameters: { branchId },
      previewData: { lowCount: lowStockCount, totalItems: totalProductsCount },
      isDangerous: false,
      confirmationRequired: false,
      status: "PROPOSED",
    },
  };
}
