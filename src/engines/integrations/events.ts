/** Tells other engines what happens to connections, syncs and webhooks. */
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { withNewest } from "../../shared/recentList.ts";
import { memory } from "./memory.ts";
import type { IntegrationEvent } from "./types.ts";

type Listener = (event: IntegrationEvent) => void;

const mostEvents = 500;
const everyType = "*";
const listeners = new Map<string, Set<Listener>>();

export const IntegrationEventBus = {
  subscribe(eventType: string, listener: Listener): () => void {
    const ofType = listeners.get(eventType) ?? new Set();
    // `add` hands back the set itself, so the first subscriber of a type stores a new set and a
    // later one stores the same set again.
    listeners.set(eventType, ofType.add(listener));
    // A set holds a listener once, so a function subscribed twice to one type is gone after the
    // first unsubscribe.
    return () => void ofType.delete(listener);
  },

  publish(
    eventType: string,
    businessId: string,
    providerId: string,
    payload: IntegrationEvent["payload"] = {},
  ): IntegrationEvent {
    const event = { eventId: newId("evt_int", 5), eventType, businessId, providerId, timestamp: nowIso(), payload };
    // The event enters the history before anybody is told, so a listener that reads the history
    // already finds it.
    memory.now.eventHistory = withNewest(event, memory.now.eventHistory, mostEvents);
    tell(eventType, event, "Listener error on");
    tell(everyType, event, "Wildcard listener error on");
    return event;
  },

  getHistoryForBusiness: (businessId: string, limit = 50): IntegrationEvent[] =>
    memory.now.eventHistory.filter((event) => event.businessId === businessId).slice(0, limit),

  clear(): void {
    listeners.clear();
    memory.now.eventHistory = [];
  },
};

function tell(type: string, event: IntegrationEvent, failed: string): void {
  // The copy fixes who hears this event, even if a listener subscribes or unsubscribes while it is
  // being told.
  for (const listener of [...(listeners.get(type) ?? [])]) {
    // A listener that throws is logged, and the remaining listeners and the publisher carry on.
    try {
      listener(event);
    } catch (error) {
      console.error(`[IntegrationEventBus] ${failed} ${event.eventType}:`, error);
    }
  }
}
