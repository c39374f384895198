/** The guests' orders at a table: each ticket has its own five minutes, in which the phone that sent it may change it. */
import { listOf } from "../../../shared/lists.ts";
import { later } from "../../../shared/stamps.ts";
import type { QrOrderSession, RestaurantKot, RestaurantOmniState, RestaurantTableSlot } from "../types.ts";
import { withRecords } from "./records.ts";

/** Oldest first. */
export const sessionsOf = (slot: RestaurantTableSlot): QrOrderSession[] => [
  ...listOf<QrOrderSession>(slot.earlierQrSessions),
  ...(slot.qrSession ? [slot.qrSession] : []),
];

/** The slot with these sessions; the latest one is what screens show. */
export function withSessions(slot: RestaurantTableSlot, sessions: readonly QrOrderSession[]): RestaurantTableSlot {
  const { qrSession: _, earlierQrSessions: __, ...rest } = slot;
  const earlier = sessions.toSorted(byTime);
  const latest = earlier.pop();
  return {
    ...rest,
    ...(latest && { qrSession: latest }),
    ...(earlier.length > 0 && { earlierQrSessions: earlier }),
  };
}

const byTime = (a: QrOrderSession, b: QrOrderSession): number =>
  a.startedAt === b.startedAt ? a.kotNumber - b.kotNumber : a.startedAt < b.startedAt ? -1 : 1;

export const withSession = (slot: RestaurantTableSlot, session: QrOrderSession): RestaurantTableSlot =>
  withSessions(slot, [...sessionsOf(slot).filter(({ sessionId }) => sessionId !== session.sessionId), session]);

/** Of two copies' sessions those whose tickets are still on the table, each once; what was confirmed stays so. */
export function openSessions(
  found: readonly QrOrderSession[],
  slot: RestaurantTableSlot,
  isClosed: (ticket: { id: string; at: string }) => boolean,
): QrOrderSession[] {
  const open = new Map<string, QrOrderSession>();
  for (const session of found) {
    const isOpen = session.kotId ? !isClosed({ id: session.kotId, at: session.startedAt }) : slot.status !== "VACANT";
    if (!isOpen) continue;
    const there = open.get(session.sessionId);
    open.set(session.sessionId, there ? joinSessions(there, session) : session);
  }
  return [...open.values()];
}

function joinSessions(a: QrOrderSession, b: QrOrderSession): QrOrderSession {
  const newest = later(a.updatedAt, b.updatedAt) === a.updatedAt ? a : b;
  const confirmed = [a, b].find(({ status }) => status === "CONFIRMED");
  return confirmed ? { ...newest, status: "CONFIRMED", confirmedAt: confirmed.confirmedAt } : newest;
}

export interface Confirmed {
  state: RestaurantOmniState;
  changed: string[];
}

/** Confirms every window that has run out, as of the moment it closed. Nothing to confirm: the same state. */
export function normalizeExpiredQrSessionsInState(state: RestaurantOmniState, nowMs: number): Confirmed {
  const isOver = ({ status, editExpiresAt }: QrOrderSession) =>
    status === "EDITABLE" && Date.parse(editExpiresAt) <= nowMs;
  const expired = listOf<RestaurantTableSlot>(state.tables).filter((slot) => slot && sessionsOf(slot).some(isOver));
  if (expired.length === 0) return { state, changed: [] };

  const kots: RestaurantKot[] = [];
  const tables = expired.map((slot) => {
    const sessions = sessionsOf(slot).map((session): QrOrderSession => {
      if (!isOver(session)) return session;
      const kot = ticketOfSession(state, slot, session);
      if (kot && !kot.qrConfirmed) kots.push({ ...kot, qrConfirmed: true, qrConfirmedAt: session.editExpiresAt });
      return { ...session, status: "CONFIRMED", confirmedAt: session.editExpiresAt };
    });
    return withSessions(slot, sessions);
  });
  return {
    state: { ...state, tables: withRecords(state.tables, tables), kots: withRecords(listOf(state.kots), kots) },
    changed: [...tables.map(({ id }) => `tables/${id}`), ...kots.map(({ id }) => `kots/${id}`)],
  };
}

export const ticketOfSession = (
  state: RestaurantOmniState,
  slot: RestaurantTableSlot,
  session: QrOrderSession,
): RestaurantKot | undefined =>
  listOf<RestaurantKot>(state.kots).findLast((kot) =>
    session.kotId ? kot.id === session.kotId : kot.kotNumber === session.kotNumber && kot.tableId === slot.id,
  );
