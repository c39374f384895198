/** A catering booking as typed into its form. */
import type { DayKey } from "../../../shared/days.ts";
import { newId } from "../../../shared/ids.ts";
import { parseAmount, roundRupee, sumOf } from "../../../shared/money.ts";
import type {
  CateringEventType,
  EventOrder,
  MenuDish,
  NewEventLine,
  NewEventOrder,
} from "../../../utils/restaurantOmniEngine/index.ts";
import { eventWords } from "./eventWords.ts";

export interface EventLineFields {
  id: string;
  itemName: string;
  quantity: string;
  unit: string;
  rate: string;
}

export interface EventFields {
  hostName: string;
  hostPhone: string;
  eventType: CateringEventType;
  eventDate: DayKey;
  servingTime: string;
  venueAddress: string;
  guestCount: string;
  notes: string;
  lines: readonly EventLineFields[];
  advance: string;
  advanceMode: string;
  advanceDate: DayKey;
}

export const newEventLine = (unit = "Plates"): EventLineFields => ({
  id: newId("line", 4),
  itemName: "",
  quantity: "50",
  unit,
  rate: "",
});

export const newEventFields = (today: DayKey, unit?: string): EventFields => ({
  hostName: "",
  hostPhone: "",
  eventType: "SHAADI",
  eventDate: today,
  servingTime: "07:30 PM",
  venueAddress: "",
  guestCount: "",
  notes: "",
  lines: [newEventLine(unit)],
  advance: "",
  advanceMode: "CASH",
  advanceDate: today,
});

export const fieldsOfEvent = (order: EventOrder, today: DayKey): EventFields => ({
  ...newEventFields(today),
  hostName: order.hostName,
  hostPhone: order.hostPhone,
  eventType: order.eventType,
  eventDate: order.eventDate,
  servingTime: order.servingTime,
  venueAddress: order.venueAddress,
  guestCount: order.guestCount ? String(order.guestCount) : "",
  notes: order.notes ?? "",
  lines:
    order.menuItems.length > 0
      ? order.menuItems.map((line) => ({ ...line, quantity: String(line.quantity), rate: String(line.rate) }))
      : [newEventLine()],
});

/** Rounded as the books round it, so that the form shows what will be booked. */
export const lineTotal = ({ quantity, rate }: Pick<EventLineFields, "quantity" | "rate">): number =>
  roundRupee(Math.max(0, parseAmount(quantity)) * Math.max(0, roundRupee(parseAmount(rate))));

export const eventTotal = (lines: readonly EventLineFields[]): number => sumOf(lines, lineTotal);

/** A tapped dish takes the first line without a name, else a new one. */
export function withDish(
  lines: readonly EventLineFields[],
  { name, fullPrice }: Pick<MenuDish, "name" | "fullPrice">,
): EventLineFields[] {
  const blank = lines.find(({ itemName }) => !itemName.trim());
  const line = { ...newEventLine(), itemName: name, rate: String(fullPrice || 0) };
  return blank ? lines.map((old) => (old === blank ? { ...line, id: blank.id } : old)) : [...lines, line];
}

export type TypedEvent = Omit<NewEventOrder, "advanceAmount" | "advanceMode" | "advanceDate">;

/** What is still to be written before anybody can cook and deliver. */
export function missingIn({ hostName, hostPhone, eventDate, venueAddress }: EventFields): string | undefined {
  if (!hostName.trim()) return "Kiska order hai? Naam likhein.";
  if (!hostPhone.trim()) return "Mobile number likhein.";
  if (!eventDate) return "Order ki date chunein.";
  return venueAddress.trim() ? undefined : "Kahan pahunchana hai? Pata likhein.";
}

/** The booking, or the sentence why it can't be booked so. */
export function eventOfFields(fields: EventFields, words = eventWords(true)): TypedEvent | string {
  const unnamed = fields.lines.find((line) => !line.itemName.trim() && lineTotal(line) > 0);
  if (unnamed) return words.unnamed;
  const menuItems: NewEventLine[] = fields.lines
    .map((line) => ({
      itemName: line.itemName.trim(),
      quantity: parseAmount(line.quantity),
      unit: line.unit || "Plates",
      rate: roundRupee(parseAmount(line.rate)),
    }))
    .filter(({ itemName, quantity }) => itemName && quantity > 0);
  if (menuItems.length === 0) return words.empty;
  const guestCount = roundRupee(parseAmount(fields.guestCount));
  const { hostName, hostPhone, eventType, eventDate, servingTime, venueAddress, notes } = fields;
  return {
    hostName,
    hostPhone,
    eventType,
    eventDate,
    servingTime,
    venueAddress,
    notes,
    menuItems,
    ...(guestCount > 0 && { guestCount }),
  };
}

export const advanceOf = ({ advance, advanceMode, advanceDate }: EventFields) => ({
  advanceAmount: Math.max(0, roundRupee(parseAmount(advance))),
  advanceMode,
  advanceDate,
});
