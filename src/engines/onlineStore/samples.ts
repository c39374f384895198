/** The stores of two sample businesses. */
import { nowIso } from "../../shared/clock.ts";
import type { OnlineStore, StoreSettings } from "./types.ts";

export const usualSettings: StoreSettings = {
  allowGuestCheckout: true,
  minOrderAmount: 100,
  fulfillmentModes: ["DELIVERY", "PICKUP"],
  deliveryFee: 40,
  freeDeliveryThreshold: 500,
  taxInclusivePricing: true,
  businessHours: { openTime: "09:00", closeTime: "21:00", isOpenToday: true },
  whatsappOrderNotification: true,
  orderAcceptanceEnabled: true,
};

const samples: readonly (Pick<OnlineStore, "storeId" | "businessId" | "storeName" | "slug" | "description"> & {
  phone: string;
  settings: Partial<StoreSettings>;
})[] = [
  {
    storeId: "store_delhi_retail_01",
    businessId: "biz_delhi_retail_01",
    storeName: "Demo Retail Hub",
    slug: "delhi-retail-hub",
    description: "Groceries and daily needs from the sample shop",
    phone: "+919000020001",
    settings: {
      minOrderAmount: 199,
      deliveryFee: 49,
      freeDeliveryThreshold: 499,
      businessHours: { openTime: "08:00", closeTime: "22:00", isOpenToday: true },
      bannerMessage: "Free delivery above ₹499",
    },
  },
  {
    storeId: "store_apex_pharma_01",
    businessId: "biz_pharma_demo",
    storeName: "Demo Pharmacy Direct",
    slug: "apex-pharma-direct",
    description: "Medicines and care from the sample pharmacy",
    phone: "+919000020002",
    settings: {
      minOrderAmount: 299,
      fulfillmentModes: ["DELIVERY"],
      deliveryFee: 50,
      freeDeliveryThreshold: 999,
      bannerMessage: "Genuine certified products",
    },
  },
];

export const sampleBusinesses = samples.map(({ businessId }) => businessId);

export const sampleStoresOf = (businessId: string): readonly OnlineStore[] =>
  samples
    .filter((sample) => sample.businessId === businessId)
    .map(({ phone, settings, ...store }) => {
      const now = nowIso();
      return {
        ...store,
        branchId: `br_main_${businessId}`,
        branchName: "Main Store & Flagship",
        contactPhone: phone,
        contactEmail: `${store.slug}@example.com`,
        address: { addressLine1: "12 Sample Market", city: "New Delhi", state: "Delhi", pincode: "110001" },
        currency: "INR",
        status: "ACTIVE",
        visibility: "PUBLIC",
        settings: { ...usualSettings, ...settings },
        createdAt: now,
        updatedAt: now,
      };
    });
