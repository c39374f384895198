/** Catering and party bookings: an event menu, an advance, and instalments until the balance is paid. */
import { toLocalDateKey } from "../../shared/days.ts";
import { trimmed, wholeRupees } from "../../shared/given.ts";
import { newId } from "../../shared/ids.ts";
import { roundRupee, sumOf } from "../../shared/money.ts";
import { stampAfter } from "../../shared/stamps.ts";
import { inRupees, logActivity } from "./activity.ts";
import { changeRestaurant, loadState } from "./books.ts";
import { withPayments } from "./merge/lists.ts";
import type { EventOrderUpdates, NewEventLine, NewEventOrder, NewEventPayment } from "./payloads.ts";
import { pushServerImmediate } from "./sync.ts";
import type { EventMenuLine, EventOrder, EventPayment } from "./types.ts";

export const getEventOrders = (businessId: string): EventOrder[] =>
  [...loadState(businessId).eventOrders].sort((a, b) =>
    a.eventDate < b.eventDate ? -1 : a.eventDate > b.eventDate ? 1 : 0,
  );

function menuLines(lines: readonly NewEventLine[] = []): EventMenuLine[] {
  const madeAt = newId("evmi", 0);
  return lines
    .filter((line) => line.itemName?.trim() && Number(line.quantity) > 0)
    .map((line, place) => {
      const quantity = Number(line.quantity);
      const rate = wholeRupees(line.rate);
      return {
        id: `${madeAt}${place}`,
        itemName: line.itemName.trim(),
        quantity,
        unit: trimmed(line.unit) ?? "Plates",
        rate,
        total: roundRupee(quantity * rate),
      };
    });
}

const totalOf = (lines: readonly EventMenuLine[]): number => sumOf(lines, (line) => line.total);
const guests = (count: number | undefined): number | undefined =>
  count ? Math.max(1, roundRupee(Number(count) || 0)) : undefined;

export function createEventOrder(businessId: string, payload: NewEventOrder): EventOrder {
  const order = changeRestaurant(businessId, (books) => {
    const today = toLocalDateKey(books.now);
    const number = books.take("nextEventNumber");
    const menuItems = menuLines(payload.menuItems);
    const totalAmount = totalOf(menuItems);
    const advance = wholeRupees(payload.advanceAmount);
    const payments: EventPayment[] =
      advance > 0
        ? [
            {
              id: `${newId("evp", 0)}adv`,
              receiptNumber: `EVR-${number}-1`,
              amount: advance,
              mode: payload.advanceMode || "CASH",
              paymentDate: payload.advanceDate?.slice(0, 10) || today,
              createdAt: books.now,
              isAdvance: true,
              remainingAfter: Math.max(0, totalAmount - advance),
              note: "Booking Advance",
            },
          ]
        : [];
    const booking: EventOrder = {
      id: newId("evt", 3),
      bookingNumber: `EVT-${number}`,
      hostName: payload.hostName.trim(),
      hostPhone: payload.hostPhone?.trim() ?? "",
      eventType: payload.eventType,
      eventDate: payload.eventDate?.slice(0, 10) || today,
      servingTime: trimmed(payload.servingTime) ?? "07:30 PM",
      venueAddress: trimmed(payload.venueAddress) ?? "Customer Venue",
      guestCount: guests(payload.guestCount),
      menuItems,
      totalAmount,
      advancePaid: 0,
      totalPaid: 0,
      remainingBalance: 0,
      payments: [],
      status: "BOOKED",
      notes: trimmed(payload.notes),
      createdAt: books.now,
      updatedAt: books.now,
    };
    return books.add("eventOrders", withPayments(booking, payments));
  });
  pushServerImmediate(businessId);
  const { bookingNumber, eventType, hostName, totalAmount, totalPaid } = order;
  const summary = `Booked ${bookingNumber} (${eventType}) for ${hostName} · Total ${inRupees(totalAmount)} · Adv ${inRupees(totalPaid)}`;
  logActivity(businessId, "BILL_CREATED", summary, bookingNumber, totalPaid || totalAmount);
  return order;
}

export function updateEventOrder(businessId: string, orderId: string, updates: EventOrderUpdates): EventOrder | null {
  const updated = changeRestaurant(businessId, (books) => {
    const order = books.find("eventOrders", orderId);
    if (!order) return null;
    const menuItems = updates.menuItems ? menuLines(updates.menuItems) : order.menuItems;
    const text = (given: string | undefined, there: string) => (given === undefined ? there : given.trim());
    const next: EventOrder = {
      ...order,
      hostName: text(updates.hostName, order.hostName),
      hostPhone: text(updates.hostPhone, order.hostPhone),
      servingTime: text(updates.servingTime, order.servingTime),
      venueAddress: text(updates.venueAddress, order.venueAddress),
      eventType: updates.eventType || order.eventType,
      eventDate: updates.eventDate?.slice(0, 10) || order.eventDate,
      status: updates.status || order.status,
      guestCount: "guestCount" in updates ? updates.guestCount : order.guestCount,
      notes: updates.notes === undefined ? order.notes : trimmed(updates.notes),
      menuItems,
      totalAmount: totalOf(menuItems),
      editedAt: stampAfter(books.now, order.editedAt),
    };
    const isCancelled = next.status === "CANCELLED" && order.status !== "CANCELLED";
    const paidBack = isCancelled ? refundsOf(order, books.now) : [];
    return books.put("eventOrders", withPayments(next, [...order.payments, ...paidBack]));
  });
  if (!updated) return null;
  pushServerImmediate(businessId);
  const paidBack = updated.payments.filter(({ amount, createdAt }) => amount < 0 && createdAt === updated.updatedAt);
  for (const { amount, mode } of paidBack) {
    const summary = `Cancelled ${updated.bookingNumber} (${updated.hostName}) · ${inRupees(-amount)} (${mode}) wapas diye`;
    logActivity(businessId, "EXPENSE_ADDED", summary, updated.bookingNumber, -amount);
  }
  return updated;
}

/** Whoever cancels gets his money back the way it came: cash out of the drawer. Tills that cancel at once give it back once. */
function refundsOf({ bookingNumber, payments, totalPaid }: EventOrder, now: string): EventPayment[] {
  const refundOf = ({ id }: EventPayment) => `evp_back_${id}`;
  const isKept = (payment: EventPayment) =>
    payment.amount > 0 && !payments.some((other) => other.id === refundOf(payment));
  return (totalPaid > 0 ? payments.filter(isKept) : []).map((payment, at) => ({
    id: refundOf(payment),
    receiptNumber: `EVR-${bookingNumber.replace(/^EVT-/, "")}-${payments.length + at + 1}`,
    amount: -payment.amount,
    mode: payment.mode,
    paymentDate: toLocalDateKey(now),
    createdAt: now,
    isAdvance: payment.isAdvance,
    remainingAfter: 0,
    note: "Cancelled: paisa wapas",
  }));
}

export function recordEventPayment(businessId: string, orderId: string, payload: NewEventPayment): EventOrder | null {
  const amount = roundRupee(Number(payload.amount) || 0);
  if (amount <= 0) return null;
  const paid = changeRestaurant(businessId, (books) => {
    const order = books.find("eventOrders", orderId);
    if (!order) return null;
    const remainingAfter = Math.max(0, order.totalAmount - order.totalPaid - amount);
    const payment: EventPayment = {
      id: newId("evp", 3),
      receiptNumber: `EVR-${order.bookingNumber.replace(/^EVT-/, "")}-${order.payments.length + 1}`,
      amount,
      mode: payload.mode || "CASH",
      paymentDate: payload.paymentDate?.slice(0, 10) || toLocalDateKey(books.now),
      createdAt: books.now,
      isAdvance: !!payload.isAdvance,
      remainingAfter,
      note: trimmed(payload.note) ?? (remainingAfter === 0 ? "Final Settlement Payment" : "Event Installment"),
    };
    return books.put("eventOrders", withPayments(order, [...order.payments, payment]));
  });
  if (!paid) return null;
  pushServerImmediate(businessId);
  const mode = payload.mode || "CASH";
  const summary = `Event Payment ${inRupees(amount)} (${mode}) for ${paid.bookingNumber} (${paid.hostName}) · Baaki ${inRupees(paid.remainingBalance)}`;
  logActivity(businessId, "UDHAAR_RECOVERED", summary, paid.bookingNumber, amount);
  return paid;
}

export function deleteEventOrder(businessId: string, orderId: string): void {
  changeRestaurant(businessId, (books) => books.remove("eventOrders", orderId));
  pushServerImmediate(businessId);
}
