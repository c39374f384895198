/** Tickets as board, history and others look them up. */
import { nowMs } from "../../shared/clock.ts";
import { todayKey, toLocalDateKey } from "../../shared/days.ts";
import { oncePerVersions } from "../../shared/lists.ts";
import { allBusinesses } from "../partner/books.ts";
import { isOpenOrder, restaurantOrderEngine } from "../partnerOrders/index.ts";
import { tickets } from "./books.ts";
import { computeKotSlaMetrics } from "./timing.ts";
import type { KitchenOrderTicket } from "./types.ts";

/** "ALL" or nothing lets every one through. */
export interface KitchenTicketFilters {
  stationId?: string;
  /** "ACTIVE" are those that somebody still works on. */
  status?: string;
  priority?: string;
  fulfillmentType?: string;
  search?: string;
  startDate?: string;
  endDate?: string;
  page?: number;
  limit?: number;
}

/** An outlet's tickets, newest first. */
export const ticketsOf = (businessId: string, restaurantId: string): readonly KitchenOrderTicket[] =>
  businessId && restaurantId ? ticketsIn(tickets.read(allBusinesses), businessId, restaurantId) : [];

const ticketsIn = oncePerVersions((all: readonly KitchenOrderTicket[], businessId: string, restaurantId: string) =>
  all.filter((kot) => kot.businessId === businessId && kot.restaurantId === restaurantId),
);

export const isActiveTicket = ({ status }: KitchenOrderTicket): boolean =>
  status !== "COMPLETED" && status !== "CANCELLED";

/**
 * What there is to cook and to hand out. A ticket whose order has just ended stands back at once; it is closed as soon as
 * this window has its turn.
 */
export const listTicketsAtWork = (businessId: string, restaurantId: string): KitchenOrderTicket[] =>
  ticketsOf(businessId, restaurantId).filter((kot) => {
    if (!isActiveTicket(kot)) return false;
    const order = restaurantOrderEngine.getRestaurantOrderById(kot.orderId, businessId, restaurantId);
    return !order || isOpenOrder(order);
  });

export function queryKitchenTickets(
  businessId: string,
  restaurantId: string,
  filters: KitchenTicketFilters = {},
): { tickets: KitchenOrderTicket[]; total: number } {
  const { stationId, status, priority, fulfillmentType, startDate, endDate, page, limit } = filters;
  const wanted = filters.search?.trim().toLowerCase();
  const lets = (filter: string | undefined, ...values: string[]) =>
    !filter || filter === "ALL" || values.includes(filter);
  const found = ticketsOf(businessId, restaurantId).filter(
    (kot) =>
      lets(stationId, kot.stationId, ...kot.items.map((item) => item.stationId)) &&
      (status === "ACTIVE" ? isActiveTicket(kot) : lets(status, kot.status)) &&
      lets(priority, kot.priority) &&
      lets(fulfillmentType, kot.fulfillmentType) &&
      (!wanted || isAbout(kot, wanted)) &&
      (!startDate || Date.parse(kot.createdAt) >= Date.parse(startDate)) &&
      (!endDate || Date.parse(kot.createdAt) <= Date.parse(endDate)),
  );
  const shown = page && limit ? found.slice((page - 1) * limit, page * limit) : found;
  return { tickets: shown, total: found.length };
}

/** `words` in lower case. */
export const isAbout = (
  { kotNumber, orderNumber, tableName, customerName, items }: KitchenOrderTicket,
  words: string,
): boolean =>
  [kotNumber, orderNumber, tableName, customerName, ...items.map(({ itemName }) => itemName)].some((text) =>
    text?.toLowerCase().includes(words),
  );

export const getKitchenOrderTicket = (
  kotId: string,
  businessId: string,
  restaurantId: string,
): KitchenOrderTicket | null => ticketsOf(businessId, restaurantId).find((kot) => kot.kotId === kotId) ?? null;

export interface KitchenStats {
  totalTickets: number;
  totalTicketsToday: number;
  queuedCount: number;
  preparingCount: number;
  readyCount: number;
  /** Of today, by the device's own day. */
  completedCount: number;
  cancelledCount: number;
  delayedCount: number;
  /** 0 while no ticket is finished. */
  avgPreparationTimeMinutes: number;
}

export function getKitchenStats(businessId: string, restaurantId: string): KitchenStats {
  const all = ticketsOf(businessId, restaurantId);
  const now = nowMs();
  const today = todayKey();
  const count = (counts: (kot: KitchenOrderTicket) => unknown) => all.filter(counts).length;
  const minutes = all
    .map(({ startedAt, completedAt }) =>
      startedAt && completedAt ? (Date.parse(completedAt) - Date.parse(startedAt)) / 60_000 : 0,
    )
    .filter((spent) => spent > 0);
  const average = minutes.reduce((sum, spent) => sum + spent, 0) / (minutes.length || 1);
  return {
    totalTickets: all.length,
    totalTicketsToday: count(({ createdAt }) => toLocalDateKey(createdAt) === today),
    queuedCount: count(({ status }) => status === "QUEUED"),
    preparingCount: count(({ status }) => status === "PREPARING"),
    readyCount: count(({ status }) => status === "READY"),
    completedCount: count(
      ({ status, completedAt }) => status === "COMPLETED" && toLocalDateKey(completedAt ?? "") === today,
    ),
    cancelledCount: count(({ status }) => status === "CANCELLED"),
    delayedCount: count((kot) => isLate(kot, now)),
    avgPreparationTimeMinutes: Math.round(average * 10) / 10,
  };
}

/** Still cooking, and over its time. */
export const isLate = (kot: KitchenOrderTicket, atMs: number): boolean =>
  (kot.status === "QUEUED" || kot.status === "PREPARING") && computeKotSlaMetrics(kot, atMs).delayStatus === "DELAYED";
