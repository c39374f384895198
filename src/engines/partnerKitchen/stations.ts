/** Where an outlet cooks, and which dish is cooked where. */
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { append, replaced, without } from "../../shared/lists.ts";
import { declined } from "../../shared/refused.ts";
import { logAs } from "../partner/audit.ts";
import { allBusinesses } from "../partner/books.ts";
import { restaurantMenuEngine } from "../partnerMenu/index.ts";
import { routings, stations } from "./books.ts";
import { getDefaultKitchenActor, guard, hasKitchenPermission } from "./rights.ts";
import { SEED_KITCHEN_STATIONS } from "./samples.ts";
import type {
  KitchenActor,
  KitchenAnswer,
  KitchenItemRouting,
  KitchenOrderTicket,
  KitchenStation,
  KitchenTicketItem,
  KotPriority,
} from "./types.ts";

export const usualSlaMinutes = 15;

interface Outlet {
  businessId: string;
  restaurantId: string;
}
const isOf =
  (businessId: string, restaurantId: string) =>
  (record: Outlet): boolean =>
    record.businessId === businessId && record.restaurantId === restaurantId;

export function listKitchenStations(
  businessId: string,
  restaurantId: string,
  withInactive = false,
): readonly KitchenStation[] {
  if (!businessId || !restaurantId) return [];
  return stations
    .read(allBusinesses)
    .filter(isOf(businessId, restaurantId))
    .filter(({ isActive }) => withInactive || isActive)
    .sort((a, b) => a.displayOrder - b.displayOrder);
}

export const findKitchenStation = (
  stationId: string,
  businessId: string,
  restaurantId: string,
): KitchenStation | null =>
  listKitchenStations(businessId, restaurantId, true).find((station) => station.stationId === stationId) ?? null;

export const listKitchenItemRoutings = (businessId: string, restaurantId: string): readonly KitchenItemRouting[] =>
  businessId && restaurantId ? routings.read(allBusinesses).filter(isOf(businessId, restaurantId)) : [];

export interface NewKitchenStation extends Outlet {
  name: string;
  code: string;
  description?: string;
  color?: string;
  icon?: string;
  displayOrder?: number;
  isDefault?: boolean;
  targetSlaMinutes?: number;
}

type StationResult = KitchenAnswer<{ station: KitchenStation }>;

export function createKitchenStation(input: NewKitchenStation, givenActor?: KitchenActor): StationResult {
  const { businessId, restaurantId } = input;
  const actor = givenActor ?? getDefaultKitchenActor(businessId, restaurantId);
  const name = input.name?.trim();
  const code = input.code?.trim();
  if (!name) return declined("Station name is required.");
  if (!code) return declined("Station code is required.");
  if (!hasKitchenPermission(actor.role, "station.manage")) {
    return declined("Permission denied: Only managers or owners can create kitchen stations.");
  }
  guard(input, businessId, restaurantId, actor, "createKitchenStation");
  const others = listKitchenStations(businessId, restaurantId, true);
  if (others.some((station) => station.code.toLowerCase() === code.toLowerCase())) {
    return declined(`Station code '${input.code}' already exists in this restaurant.`);
  }
  if (input.isDefault) takeDefaultMark(businessId, restaurantId);
  const now = nowIso();
  const station: KitchenStation = {
    stationId: newId("station"),
    businessId,
    restaurantId,
    code: code.toUpperCase(),
    name,
    description: input.description?.trim() ?? "",
    color: input.color || "#3b82f6",
    icon: input.icon || "ChefHat",
    displayOrder: input.displayOrder ?? others.length + 1,
    isActive: true,
    isDefault: Boolean(input.isDefault) || others.length === 0,
    targetSlaMinutes: Math.max(1, input.targetSlaMinutes || usualSlaMinutes),
    createdAt: now,
    updatedAt: now,
  };
  stations.advance(allBusinesses, append(stations.read(allBusinesses), [station]));
  logAs(actor, station, "KITCHEN_STATION_CREATED", { stationId: station.stationId, name, code: station.code });
  return { success: true, station };
}

function takeDefaultMark(businessId: string, restaurantId: string): void {
  const isHere = isOf(businessId, restaurantId);
  const all = stations.read(allBusinesses);
  stations.advance(
    allBusinesses,
    all.map((station) => (station.isDefault && isHere(station) ? { ...station, isDefault: false } : station)),
  );
}

/** Whose station it is, and which one, never changes. */
export function updateKitchenStation(
  stationId: string,
  businessId: string,
  restaurantId: string,
  updates: Partial<KitchenStation>,
  actor: KitchenActor = getDefaultKitchenActor(businessId, restaurantId),
): StationResult {
  if (!hasKitchenPermission(actor.role, "station.manage")) {
    return declined("Permission denied: Only managers or owners can update kitchen stations.");
  }
  const stored = stationOf(stationId);
  if (!stored) return declined(`Station '${stationId}' not found.`);
  guard(stored, businessId, restaurantId, actor, "updateKitchenStation");
  if (updates.isDefault === true) takeDefaultMark(businessId, restaurantId);
  const before = stationOf(stationId)!;
  const station: KitchenStation = {
    ...before,
    ...updates,
    stationId,
    businessId,
    restaurantId,
    targetSlaMinutes: updates.targetSlaMinutes ? Math.max(1, updates.targetSlaMinutes) : before.targetSlaMinutes,
    updatedAt: nowIso(),
  };
  stations.advance(allBusinesses, replaced(stations.read(allBusinesses), before, station));
  logAs(actor, station, "KITCHEN_STATION_UPDATED", { stationId, updates });
  return { success: true, station };
}

const stationOf = (stationId: string) =>
  stations.read(allBusinesses).find((station) => station.stationId === stationId);

export function deleteKitchenStation(
  stationId: string,
  businessId: string,
  restaurantId: string,
  actor: KitchenActor = getDefaultKitchenActor(businessId, restaurantId),
): KitchenAnswer {
  if (!hasKitchenPermission(actor.role, "station.manage")) {
    return declined("Permission denied: Only managers or owners can delete kitchen stations.");
  }
  const station = stationOf(stationId);
  if (!station) return declined("Station not found.");
  guard(station, businessId, restaurantId, actor, "deleteKitchenStation");
  if (station.isDefault) {
    return declined("Cannot delete the default kitchen station. Assign another default station first.");
  }
  stations.advance(allBusinesses, without(stations.read(allBusinesses), station));
  const rules = routings.read(allBusinesses);
  if (rules.some((rule) => rule.stationId === stationId)) {
    routings.advance(
      allBusinesses,
      rules.filter((rule) => rule.stationId !== stationId),
    );
  }
  logAs(actor, station, "KITCHEN_STATION_DELETED", { stationId, name: station.name });
  return { success: true };
}

export interface NewKitchenRouting extends Outlet {
  stationId: string;
  itemId?: string;
  categoryId?: string;
  priorityOverride?: KotPriority;
  targetSlaMinutes?: number;
}

/** An older rule for the same dish or category gives way. */
export function configureKitchenItemRouting(
  input: NewKitchenRouting,
  givenActor?: KitchenActor,
): KitchenAnswer<{ routing: KitchenItemRouting }> {
  const { businessId, restaurantId, stationId, itemId, categoryId } = input;
  const actor = givenActor ?? getDefaultKitchenActor(businessId, restaurantId);
  if (!itemId && !categoryId) return declined("Either itemId or categoryId must be specified for kitchen routing.");
  if (!hasKitchenPermission(actor.role, "station.manage")) {
    return declined("Permission denied: Only managers or owners can configure item routings.");
  }
  guard(input, businessId, restaurantId, actor, "configureKitchenItemRouting");
  if (!findKitchenStation(stationId, businessId, restaurantId)) {
    return declined(`Referenced station '${stationId}' does not exist in this restaurant.`);
  }
  const now = nowIso();
  const routing: KitchenItemRouting = {
    routingId: newId("route"),
    businessId,
    restaurantId,
    stationId,
    itemId,
    categoryId,
    priorityOverride: input.priorityOverride,
    targetSlaMinutes: input.targetSlaMinutes,
    createdAt: now,
    updatedAt: now,
  };
  const isHere = isOf(businessId, restaurantId);
  const isSame = (rule: KitchenItemRouting) =>
    isHere(rule) && ((itemId && rule.itemId === itemId) || (categoryId && rule.categoryId === categoryId));
  const others = routings.read(allBusinesses).filter((rule) => !isSame(rule));
  routings.advance(allBusinesses, [...others, routing]);
  const { routingId } = routing;
  logAs(actor, routing, "KITCHEN_ROUTING_CONFIGURED", { routingId, stationId, itemId, categoryId });
  return { success: true, routing };
}

export function removeKitchenItemRouting(
  routingId: string,
  businessId: string,
  restaurantId: string,
  actor: KitchenActor = getDefaultKitchenActor(businessId, restaurantId),
): KitchenAnswer {
  if (!hasKitchenPermission(actor.role, "station.manage")) return declined("Permission denied.");
  const rule = routings.read(allBusinesses).find((each) => each.routingId === routingId);
  if (!rule) return declined("Routing rule not found.");
  guard(rule, businessId, restaurantId, actor, "removeKitchenItemRouting");
  routings.advance(allBusinesses, without(routings.read(allBusinesses), rule));
  return { success: true };
}

export interface StationForItem {
  station: KitchenStation;
  targetSlaMinutes: number;
  priorityOverride?: KotPriority;
}

/** A rule for the dish goes before one for its category; what no rule sends to an open station, the default one cooks. */
export function resolveKitchenStationForItem(
  { itemId }: { itemId: string },
  businessId: string,
  restaurantId: string,
): StationForItem {
  const all = listKitchenStations(businessId, restaurantId, true);
  const rules = listKitchenItemRoutings(businessId, restaurantId);
  const byRule = (rule: KitchenItemRouting | undefined): StationForItem | undefined => {
    const station = rule && all.find(({ stationId, isActive }) => isActive && stationId === rule.stationId);
    if (!station) return undefined;
    const targetSlaMinutes = rule.targetSlaMinutes || station.targetSlaMinutes || usualSlaMinutes;
    return { station, targetSlaMinutes, priorityOverride: rule.priorityOverride };
  };
  const ofItem = byRule(rules.find((rule) => rule.itemId === itemId));
  if (ofItem) return ofItem;

  const categoryId = rules.some((rule) => rule.categoryId) && categoryOf(itemId, businessId, restaurantId);
  const ofCategory = categoryId && byRule(rules.find((rule) => rule.categoryId === categoryId));
  if (ofCategory) return ofCategory;

  const station = defaultStationOf(all);
  return { station, targetSlaMinutes: station.targetSlaMinutes || usualSlaMinutes };
}

const defaultStationOf = (all: readonly KitchenStation[]): KitchenStation =>
  all.find(({ isDefault }) => isDefault) ?? all[0] ?? SEED_KITCHEN_STATIONS[0]!;

function categoryOf(itemId: string, businessId: string, restaurantId: string): string | undefined {
  const menu = restaurantMenuEngine.getRestaurantMenuItems(businessId, restaurantId, { includeArchived: true });
  return menu.find((dish) => dish.itemId === itemId)?.categoryId;
}

/**
 * Where a dish is cooked now. Tickets keep the station that they were written for; when that one is gone, its dishes
 * stand with the default station instead of nowhere.
 */
export function presentStation(
  all: readonly KitchenStation[],
  { stationId, stationName }: Pick<KitchenTicketItem, "stationId" | "stationName">,
): { stationId: string; stationName: string; isMoved: boolean } {
  if (!all.length || all.some((station) => station.stationId === stationId)) {
    return { stationId, stationName, isMoved: false };
  }
  const heir = defaultStationOf(all);
  return { stationId: heir.stationId, stationName: heir.name, isMoved: true };
}

/** What of a ticket is cooked at one station; all of it where the display shows every station. */
export const dishesAt = (
  { items, stationId: given }: KitchenOrderTicket,
  stationId: string,
  all: readonly KitchenStation[],
): readonly KitchenTicketItem[] =>
  stationId === "ALL" || stationId === given
    ? items
    : items.filter((dish) => presentStation(all, dish).stationId === stationId);
