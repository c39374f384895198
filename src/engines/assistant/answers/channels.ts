import type { onlineStore, restaurant } from "../context/channels.ts";
import type { Figures } from "../context/group.ts";
import type { AiDataContext, AiProviderReply } from "../types.ts";
import { blocks, figure, rupees } from "./words.ts";

export function onlineStoreAnswer({ metrics }: AiDataContext): AiProviderReply {
  const { storesCount = 0, ordersCount = 0, totalOnlineRevenue }: Figures<typeof onlineStore> = metrics;
  return {
    content: blocks(
      "🌐 **Online Storefront & Orders**",
      [
        figure("Configured Stores", `${storesCount} storefront(s)`),
        figure("Total Online Orders", `${ordersCount} orders`),
        totalOnlineRevenue !== undefined && figure("Total Online Sales", rupees(totalOnlineRevenue)),
      ],
      "*Channel: Multi-store customer digital storefront.*",
    ),
    suggestedQuestions: [
      "What are our total retail POS sales?",
      "Which items are in low stock?",
      "What is our business health score?",
    ],
  };
}

export function restaurantAnswer({ metrics }: AiDataContext): AiProviderReply {
  const found: Figures<typeof restaurant> = metrics;
  const { ordersCount = 0, activeOrders = 0 } = found;
  return {
    content: blocks(
      "🍽️ **Restaurant Operations Intelligence**",
      found.tablesCount === undefined
        ? ["No restaurant is run in this shop's books."]
        : [
            figure("Total Dining Tables", `${found.tablesCount} tables`),
            figure("Currently Occupied Tables", `${found.occupiedTables ?? 0} tables`),
            figure("Active Kitchen KOTs in Progress", `${found.activeKOTs ?? 0} tickets`),
          ],
      ordersCount > 0 ? [figure("Orders of Partner Outlets", `${ordersCount} orders`, `(${activeOrders} active)`)] : [],
      "*Source: Live POS Table & Kitchen Display System (KDS).*",
    ),
    suggestedQuestions: [
      "What were today's total sales?",
      "What is our operating margin?",
      "Show low stock ingredients",
    ],
  };
}
