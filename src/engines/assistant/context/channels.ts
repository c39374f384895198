import { sumOf } from "../../../shared/money.ts";
import { getBusinessProfile } from "../../../utils/onboardingEngine/index.ts";
import { RestaurantOmniEngine } from "../../../utils/restaurantOmniEngine/index.ts";
import { isRestaurant } from "../../account/besideTables.ts";
import { tradeSignedUpAs } from "../../industryModules/configuration.ts";
import { onlineStoreEngine } from "../../onlineStore/index.ts";
import { restaurantEngine } from "../../partner/index.ts";
import { restaurantOrderEngine } from "../../partnerOrders/index.ts";
import { seesTurnover } from "../rights.ts";
import type { Group } from "./group.ts";

export const onlineStore = {
  rights: ["sales.invoice.view", "reports.view", "pos.access"],
  refusal: "You do not have permission to view Online Store analytics.",
  source: {
    sourceEngine: "Online Store Engine",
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

/** Every shop's books have tables and a kitchen's register; only a restaurant has guests, a menu, or the trade itself. */
export const hasKitchen = (businessId: string): boolean =>
  isRestaurant(businessId) ||
  RestaurantOmniEngine.getMenu(businessId).length > 0 ||
  tradeSignedUpAs(businessId) === "RESTAURANT_CAFE_KESTRAVA";

export const restaurant = {
  rights: ["sales.pos.access", "reports.view"],
  refusal: "You do not have permission to view restaurant kitchen and order data.",
  source: {
    sourceEngine: "Restaurant Engine",
    sourceMetric: "Order Volume & Operational Monitor",
    reportLink: "restaurant-partner",
  },
  standing: "Live Shift",
  read({ businessId }) {
    const partner = restaurantEngine.getRestaurantByBusinessId(businessId);
    const orders = partner && restaurantOrderEngine.getRestaurantOrderStats(businessId, partner.id);
    const floor = RestaurantOmniEngine.getDashboardStats(businessId);
    return {
      restaurantName: partner?.restaurantName ?? getBusinessProfile(businessId)?.businessName,
      operationalStatus: partner?.operationalStatus ?? "OPEN",
      ordersCount: orders?.totalOrders ?? 0,
      activeOrders: orders ? orders.placedCount + orders.confirmedCount + orders.preparingCount : 0,
      completedOrders: orders?.completedCount ?? 0,
      ...(hasKitchen(businessId) && {
        tablesCount: floor.dineInTotalCount,
        occupiedTables: floor.busyTablesCount,
        activeKOTs: floor.runningKotsCount,
      }),
    };
  },
} as const satisfies Group;
