/** The demonstration restaurant's kitchen. */
import { allBusinesses } from "../partner/books.ts";
import { SEED_RESTAURANT_BUSINESS_ID, SEED_RESTAURANT_ID } from "../partner/index.ts";
import { routings, stations } from "./books.ts";
import type { KitchenItemRouting, KitchenStation } from "./types.ts";

const madeAt = "2026-08-01T00:00:00.000Z";
const ofSample = {
  businessId: SEED_RESTAURANT_BUSINESS_ID,
  restaurantId: SEED_RESTAURANT_ID,
  createdAt: madeAt,
  updatedAt: madeAt,
};

type SampleStation = Omit<KitchenStation, keyof typeof ofSample | "isActive" | "isDefault" | "displayOrder">;

const sampleStations: readonly SampleStation[] = [
  {
    stationId: "station_seed_main_01",
    code: "MAIN_KITCHEN",
    name: "Main Kitchen (General)",
    description: "Primary cooking and assembly station for all standard hot items.",
    color: "#f59e0b",
    icon: "ChefHat",
    targetSlaMinutes: 15,
  },
  {
    stationId: "station_seed_tandoor_02",
    code: "TANDOOR",
    name: "Tandoor & Clay Oven",
    description: "Specialized clay oven for naans, rotis, tikkas, and kebabs.",
    color: "#ef4444",
    icon: "Flame",
    targetSlaMinutes: 20,
  },
  {
    stationId: "station_seed_curry_03",
    code: "GRILL",
    name: "Curry & Gravy Station",
    description: "Simmering gravies, dal makhani, paneer butter masala, and biryanis.",
    color: "#ec4899",
    icon: "Soup",
    targetSlaMinutes: 15,
  },
  {
    stationId: "station_seed_beverage_04",
    code: "BEVERAGE",
    name: "Beverage & Dessert Bar",
    description: "Cold lassi, mocktails, chai, gulab jamun, and ice creams.",
    color: "#3b82f6",
    icon: "CupSoda",
    targetSlaMinutes: 8,
  },
  {
    stationId: "station_seed_packing_05",
    code: "PACKING",
    name: "Packaging & Expedite Station",
    description: "Final quality inspection, packaging for takeaway/delivery, cutlery addition.",
    color: "#10b981",
    icon: "PackageCheck",
    targetSlaMinutes: 5,
  },
];

export const SEED_KITCHEN_STATIONS: readonly KitchenStation[] = sampleStations.map((station, at) => ({
  ...ofSample,
  ...station,
  displayOrder: at + 1,
  isActive: true,
  isDefault: at === 0,
}));

const sampleRules = [
  ["item_delhi_01", "station_seed_curry_03", 15],
  ["item_delhi_02", "station_seed_tandoor_02", 10],
  ["item_delhi_03", "station_seed_curry_03", 18],
  ["item_delhi_04", "station_seed_beverage_04", 6],
  ["item_delhi_05", "station_seed_beverage_04", 5],
] as const;

const SEED_KITCHEN_ROUTINGS: readonly KitchenItemRouting[] = sampleRules.map(
  ([itemId, stationId, targetSlaMinutes], at) => ({
    ...ofSample,
    routingId: `route_seed_0${at + 1}`,
    itemId,
    stationId,
    targetSlaMinutes,
  }),
);

/** Fills empty lists only. Call it once the documents are open. */
export function seedKitchenDefaults(): void {
  if (!stations.read(allBusinesses).length) stations.advance(allBusinesses, SEED_KITCHEN_STATIONS);
  if (!routings.read(allBusinesses).length) routings.advance(allBusinesses, SEED_KITCHEN_ROUTINGS);
}
