/** Which table's order the billing screen shows, also after a look elsewhere and after a restart. */
import {
  openTableOf,
  RestaurantOmniEngine,
  type RestaurantTableSlot,
  rememberTable,
} from "../../utils/restaurantOmniEngine/index.ts";

/** The table that another screen asked for, else the last one. */
export function tableToOpen(businessId: string, asked: string | undefined): string {
  const tableId = asked ?? openTableOf(businessId) ?? "T1";
  rememberTable(businessId, tableId);
  return tableId;
}

/** A deleted table, or a floor without "T1", gives way to the first one. */
export const findTable = (slots: readonly RestaurantTableSlot[], tableId: string): RestaurantTableSlot | undefined =>
  slots.find((slot) => slot.id === tableId) ?? slots[0];

/** Whoever booked the table or ordered by its QR code is the guest until somebody writes another name. */
export function guestOf(slot: RestaurantTableSlot): { customerName: string; customerPhone: string } {
  if (slot.status === "BOOKED") {
    return { customerName: slot.bookedGuestName ?? "", customerPhone: slot.bookedPhone ?? "" };
  }
  return {
    customerName: slot.customerName || slot.bookingBefore?.bookedGuestName || slot.qrSession?.customerName || "",
    customerPhone: slot.customerPhone || slot.bookingBefore?.bookedPhone || slot.qrSession?.customerPhone || "",
  };
}

/** Dishes that are left behind unsent are marked as held, so that the floor shows who waits; what cooks does not. */
export function leaveTable(businessId: string, tableId: string): void {
  const slot = RestaurantOmniEngine.getTables(businessId).find(({ id }) => id === tableId);
  const draftItems = slot?.heldDraftItems ?? [];
  if (!slot || slot.isOnHold || draftItems.length === 0) return;
  RestaurantOmniEngine.saveTableHeldOrder(businessId, tableId, { draftItems, explicitHold: true });
}
