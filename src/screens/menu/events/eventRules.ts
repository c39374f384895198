/** Catering bookings as their screen counts, filters and names them. */
import type { DayKey } from "../../../shared/days.ts";
import { sumOf } from "../../../shared/money.ts";
import type { CateringEventType, EventOrder, EventOrderStatus } from "../../../utils/restaurantOmniEngine/index.ts";

export const eventTypes: Readonly<Record<CateringEventType, string>> = {
  SHAADI: "Shaadi / Wedding",
  ENGAGEMENT: "Engagement / Ring Ceremony",
  BIRTHDAY_PARTY: "Birthday / Anniversary Party",
  BHANDARA_CATERING: "Bhandara / Bulk Catering",
  OFFICE_EVENT: "Office / Corporate Event",
  OTHER: "Other Function / Party",
};

export const statuses: Readonly<Record<EventOrderStatus, string>> = {
  BOOKED: "Booked",
  IN_PREPARATION: "In Preparation",
  COMPLETED: "Completed",
  CANCELLED: "Cancelled",
};

export const paymentModes = [
  { value: "CASH", label: "Cash (Galla)" },
  { value: "UPI", label: "UPI" },
  { value: "BANK_TRANSFER", label: "Bank Transfer" },
];

export type EventFilter = "ALL" | "UPCOMING" | "DUE" | "COMPLETED";

const isUpcoming = ({ eventDate, status }: EventOrder, today: DayKey): boolean =>
  eventDate >= today && status !== "COMPLETED" && status !== "CANCELLED";

/** Nobody pays for a feast that was called off. */
export const dueOf = ({ status, remainingBalance }: EventOrder): number =>
  status === "CANCELLED" ? 0 : remainingBalance;

/** "Shaadi / Wedding", and on paper too that it was called off. */
export const kindOf = ({ eventType, status }: EventOrder): string =>
  [eventTypes[eventType] ?? eventType, status === "CANCELLED" && "CANCELLED"].filter(Boolean).join(" · ");

/** A cancelled booking counts nowhere. */
export function eventTotals(orders: readonly EventOrder[], today: DayKey) {
  const booked = orders.filter(({ status }) => status !== "CANCELLED");
  return {
    count: booked.length,
    upcoming: booked.filter((order) => isUpcoming(order, today)).length,
    billed: sumOf(booked, ({ totalAmount }) => totalAmount),
    paid: sumOf(booked, ({ totalPaid }) => totalPaid),
    due: sumOf(booked, ({ remainingBalance }) => remainingBalance),
  };
}

const filters: Record<EventFilter, (order: EventOrder, today: DayKey) => boolean> = {
  ALL: () => true,
  UPCOMING: isUpcoming,
  DUE: (order) => dueOf(order) > 0,
  COMPLETED: ({ status }) => status === "COMPLETED",
};

export function findEvents(
  orders: readonly EventOrder[],
  filter: EventFilter,
  search: string,
  today: DayKey,
): EventOrder[] {
  const text = search.trim().toLowerCase();
  return orders.filter((order) => {
    if (!filters[filter](order, today)) return false;
    const { hostName, hostPhone, bookingNumber, venueAddress, menuItems } = order;
    const words = [hostName, hostPhone, bookingNumber, venueAddress, ...menuItems.map(({ itemName }) => itemName)];
    return !text || words.some((word) => word.toLowerCase().includes(text));
  });
}
