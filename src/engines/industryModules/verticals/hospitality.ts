/** Rooms, bookings with check-in and check-out, and what a hotel earns. */
import { nowIso } from "../../../shared/clock.ts";
import { newId } from "../../../shared/ids.ts";
import { roundPaise } from "../../../shared/money.ts";
import { Refused } from "../../../shared/refused.ts";
import { assertIndustryPermission } from "../rights.ts";
import { appendRecord, enqueueIndustryOutboxEvent, recordsOf, replaceRecord } from "../store.ts";
import type { IndustryActor } from "../types.ts";
import { addUp, documentNumber, type Kept, noteNewRecord, outstanding } from "./common.ts";

export interface RoomInput {
  /**
   * Unique within a business, as addHospitalityRoom sees to. The comparison is exact, so "101" and
   * "101 " are two different rooms.
   */
  roomNumber: string;
  roomType: string;
  acType: string;
  capacity: number;
  rate: number;
  floor?: string | number;
  /**
   * Set by the caller when the room is added; afterwards markRoom writes OCCUPIED or CLEANING over
   * it as guests come and go.
   */
  status: string;
  amenities: string[];
}

export interface HospitalityRoom extends RoomInput, Kept {}

export function addHospitalityRoom(businessId: string, room: RoomInput, actor: IndustryActor): HospitalityRoom {
  assertIndustryPermission(actor.actorRole, "room.manage");
  // The search covers the rooms of this business, so two hotels may both have a room 101. It has
  // to come before the append, or the new room would find itself and be refused.
  if (listHospitalityRooms(businessId).some((other) => other.roomNumber === room.roomNumber))
    throw new Refused(
      "ALREADY_EXISTS",
      `Room number '${room.roomNumber}' already exists for business '${businessId}'.`,
    );
  const saved = appendRecord<HospitalityRoom>("HOSPITALITY_ROOMS", { ...room, id: newId("rm", 5), businessId });
  noteNewRecord(businessId, actor, "HOTEL", { roomNumber: room.roomNumber });
  return saved;
}

export const listHospitalityRooms = (businessId: string): HospitalityRoom[] =>
  recordsOf("HOSPITALITY_ROOMS", businessId);

/**
 * Changes the status and keeps the rest of the room. An unknown roomId is passed over in silence,
 * so a booking is still saved or checked out when its room is not on the list.
 */
function markRoom(businessId: string, roomId: string, status: string): void {
  const room = listHospitalityRooms(businessId).find(({ id }) => id === roomId);
  if (room) replaceRecord("HOSPITALITY_ROOMS", { ...room, status });
}

export interface BookingInput {
  guestCustomerId?: string;
  guestName: string;
  guestPhone: string;
  roomId: string;
  roomNumber: string;
  roomType: string;
  checkIn: string;
  expectedCheckOut: string;
  rate: number;
  /**
   * Given by the caller and used for the room charges as it is; it is not worked out from checkIn
   * and expectedCheckOut, so the caller must keep the three in step.
   */
  numberOfNights: number;
  extraCharges?: number;
  advance?: number;
  paidAmount?: number;
  status: string;
}

export interface HospitalityBooking extends BookingInput, Kept {
  bookingNumber: string;
  /**
   * Rate times nights without the extra charges; those are counted in outstandingAmount.
   */
  roomCharges: number;
  outstandingAmount: number;
  actualCheckOut?: string;
  createdAt: string;
  updatedAt: string;
}

export function createHospitalityBooking(
  businessId: string,
  booking: BookingInput,
  actor: IndustryActor,
): HospitalityBooking {
  assertIndustryPermission(actor.actorRole, "booking.manage");
  // Three nights at 2000 make 6000. With 500 of extra charges and an advance of 1500, the open
  // amount below is 6000 + 500 - 1500 = 5000.
  const roomCharges = booking.rate * booking.numberOfNights;
  const now = nowIso();
  const saved = appendRecord<HospitalityBooking>("HOSPITALITY_BOOKINGS", {
    ...booking,
    id: newId("bk", 5),
    bookingNumber: documentNumber("BK"),
    businessId,
    roomCharges,
    outstandingAmount: outstanding(roomCharges + (booking.extraCharges ?? 0), booking.paidAmount, booking.advance),
    createdAt: now,
    updatedAt: now,
  });
  // A booking that is saved with another status, such as one for a later date, leaves the room as
  // it is.
  if (saved.status === "CHECKED_IN") markRoom(businessId, saved.roomId, "OCCUPIED");
  tellOthers("HOTEL_BOOKING_CHECKED_IN", saved, { roomNumber: saved.roomNumber });
  return saved;
}

/**
 * Puts the fields that both hotel events share in one place. It may stand below its first use
 * because that use runs when a booking is made, after the module has loaded. Fields in more come
 * last and win over shared ones of the same name.
 */
const tellOthers = (eventType: string, booking: HospitalityBooking, more: Record<string, unknown> = {}) =>
  enqueueIndustryOutboxEvent({
    eventType,
    businessId: booking.businessId,
    industryCode: "HOTEL",
    payload: { bookingId: booking.id, bookingNumber: booking.bookingNumber, guestName: booking.guestName, ...more },
  });

export function updateHospitalityBookingStatus(
  businessId: string,
  bookingId: string,
  status: string,
  actor: IndustryActor,
): HospitalityBooking {
  assertIndustryPermission(actor.actorRole, "booking.manage");
  // Searches the bookings of this business alone, so the id of another hotel's booking ends in
  // NOT_FOUND.
  const before = recordsOf<HospitalityBooking>("HOSPITALITY_BOOKINGS", businessId).find(({ id }) => id === bookingId);
  if (!before) throw new Refused("NOT_FOUND", `Booking '${bookingId}' not found.`);

  const now = nowIso();
  const leaves = status === "CHECKED_OUT";
  // When the guest does not leave, the spread of false adds nothing and an earlier actualCheckOut
  // stays. When the guest leaves, actualCheckOut and updatedAt get the same time.
  const changed = { ...before, status, updatedAt: now, ...(leaves && { actualCheckOut: now }) };
  if (leaves) {
    markRoom(businessId, changed.roomId, "CLEANING");
    tellOthers("HOTEL_BOOKING_CHECKED_OUT", changed);
  }
  return replaceRecord("HOSPITALITY_BOOKINGS", changed);
}

/**
 * Derived from the function, so a field added to the returned object appears in the type by
 * itself.
 */
export type HospitalityProfitStatement = ReturnType<typeof buildHospitalityProfitStatement>;

/**
 * Works purely on the figures passed in and reads no rooms or bookings. availableRoomNights must
 * be above zero, since the occupancy rate is divided by it.
 */
export function buildHospitalityProfitStatement(
  period: string,
  revenue: { room: number; other: number },
  expenses: Readonly<Record<string, number | undefined>>,
  occupiedRoomNights: number,
  availableRoomNights: number,
) {
  const totalRevenue = revenue.room + revenue.other;
  // Adds up the whole record, including keys that have no line of their own below. An expense
  // under an unknown key therefore lowers the profit although no single line shows it.
  const totalOperatingExpenses = addUp(Object.values(expenses));
  const { WATER, FOOD, SUPPLIES, INTERNET, OTHER } = expenses;
  // Revenue of 90000 and 10000 with expenses of 60000 leaves a profit of 40000; 45 occupied out of
  // 60 available room nights give an occupancy of 75.
  return {
    period,
    roomRevenue: revenue.room,
    otherRevenue: revenue.other,
    totalRevenue,
    staffCost: expenses.STAFF_SALARY ?? 0,
    electricityCost: expenses.ELECTRICITY ?? 0,
    laundryCost: expenses.LAUNDRY ?? 0,
    cleaningCost: expenses.CLEANING ?? 0,
    maintenanceCost: expenses.MAINTENANCE ?? 0,
    otherExpenses: addUp([WATER, FOOD, SUPPLIES, INTERNET, OTHER]),
    totalOperatingExpenses,
    netOperatingProfit: totalRevenue - totalOperatingExpenses,
    occupancyRatePercentage: roundPaise((occupiedRoomNights / availableRoomNights) * 100),
  };
}
