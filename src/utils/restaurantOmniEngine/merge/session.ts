/** A guest's five minutes to change the order, and what happens when they are over. */
import type { RestaurantKot, RestaurantOmniState, RestaurantTableSlot } from "../types.ts";
import { listOf, withRecords } from "./records.ts";

export interface Confirmed {
  state: RestaurantOmniState;
  changed: string[];
}

/** Confirms every window that has run out, as of the moment it closed. Nothing to confirm: the same state. */
export function normalizeExpiredQrSessionsInState(state: RestaurantOmniState, nowMs: number): Confirmed {
  const expired = listOf<RestaurantTableSlot>(state.tables).filter((slot) => {
    const session = slot?.qrSession;
    return session?.status === "EDITABLE" && Date.parse(session.editExpiresAt) <= nowMs;
  });
  if (expired.length === 0) return { state, changed: [] };

  const kots: RestaurantKot[] = [];
  const tables = expired.map((slot): RestaurantTableSlot => {
    const session = slot.qrSession!;
    const kot = ticketOfSession(state, slot);
    if (kot && !kot.qrConfirmed) kots.push({ ...kot, qrConfirmed: true, qrConfirmedAt: session.editExpiresAt });
    return { ...slot, qrSession: { ...session, status: "CONFIRMED", confirmedAt: session.editExpiresAt } };
  });
  return {
    state: { ...state, tables: withRecords(state.tables, tables), kots: withRecords(listOf(state.kots), kots) },
    changed: [...tables.map(({ id }) => `tables/${id}`), ...kots.map(({ id }) => `kots/${id}`)],
  };
}

export function ticketOfSession(state: RestaurantOmniState, slot: RestaurantTableSlot): RestaurantKot | undefined {
  const session = slot.qrSession;
  if (!session) return undefined;
  return listOf<RestaurantKot>(state.kots).findLast((kot) =>
    session.kotId ? kot.id === session.kotId : kot.kotNumber === session.kotNumber && kot.tableId === slot.id,
  );
}
