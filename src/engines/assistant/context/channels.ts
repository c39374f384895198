import { sumOf } from "../../../shared/money.ts";
import { getBusinessProfile } from "../../../utils/onboardingEngine/index.ts";
import { RestaurantOmniEngine } from "../../../utils/restaurantOmniEngine/index.ts";
import { isRestaurant } from "../../account/besideTables.ts";
import { onlineStoreEngine } from "../../onlineStore/index.ts";
import { restaurantEngine } from "../../partner/index.ts";
import { listRestaurantOrders } from "../../partnerOrders/index.ts";
import { seesTurnover } from "../permissions.ts";
import type { Group } from "./group.ts";

export const onlineStore = {
  rights: ["sales.invoice.view", "reports.view", "pos.access"],
  refusal: "You do not have permission to view Online Store analytics.",
  source: {
    sourceEngine: "Phase 20 Online Store Engine",
    sourceMetric: "E-commerce Channel Orders & Sales",
    reportLink: "online-store-admin",
  },
  standing: "Live Store Stream",
  read({ businessId, request }) {
    const stores = onlineStoreEngine.listOnlineStores(businessId);
    const orders = onlineStoreEngine.listOnlineOrders(businessId);
    const standing = orders.filter(({ orderStatus }) => orderStatus !== "CANCELLED" && orderStatus !== "REJECTED");
    return {
      storesCount: stores.length,
      ordersCount: orders.length,
      // Whoever packs the orders need not know what the shop takes.
      ...(seesTurnover(request) && {
        totalOnlineRevenue: sumOf(standing, ({ pricingSnapshot }) => pricingSnapshot.grandTotal),
      }),
      activeStores: stores
        .filter(({ status }) => status === "ACTIVE")
        .map(({ slug: name, branchId }) => ({ name, branchId })),
    };
  },
} as const satisfies Group;

export const restaurant = {
  rights: ["sales.pos.access", "reports.view"],
  refusal: "You do not have permission to view restaurant kitchen and order data.",
  source: {
    sourceEngine: "Phase 11 Restaurant Engine",
    sourceMetric: "Order Volume & Operational Monitor",
    reportLink: "restaurant-partner",
  },
  standing: "Live Shift",
  read({ businessId }) {
    const partner = restaurantEngine.getRestaurantByBusinessId(businessId);
    const { orders } = partner ? listRestaurantOrders(businessId, partner.id) : { orders: [] };
    const has = (...statuses: string[]) => orders.filter(({ orderStatus }) => statuses.includes(orderStatus)).length;
    const floor = RestaurantOmniEngine.getDashboardStats(businessId);
    const hasFloor = isRestaurant(businessId) || RestaurantOmniEngine.getMenu(businessId).length > 0;
    return {
      restaurantName: partner?.restaurantName ?? getBusinessProfile(businessId)?.businessName,
      operationalStatus: partner?.operationalStatus ?? "OPEN",
      ordersCount: orders.length,
      activeOrders: has("PLACED", "CONFIRMED", "PREPARING"),
      completedOrders: has("COMPLETED"),
      // Every shop's books have tables; only a restaurant has guests at them.
      ...(hasFloor && {
        tablesCount: floor.dineInTotalCount,
        occupiedTables: floor.busyTablesCount,
        activeKOTs: floor.runningKotsCount,
      }),
    };
  },
} as const satisfies Group;
