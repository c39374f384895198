/*
 * Stamps governance events with an id and time, and keeps them in a list capped at 200.
 */
import { nowIso } from "../../../shared/clock.ts";
import { newId } from "../../../shared/ids.ts";
import { keepNewest } from "../trail.ts";
import { memory } from "./memory.ts";
import type { GovernanceEvent } from "./types.ts";

export const recordEvent = (event: Omit<GovernanceEvent, "id" | "timestamp">): GovernanceEvent =>
  keepNewest(memory.now.events, { id: newId("evt_gov", 4), timestamp: nowIso(), ...event }, 200);

/**
 * Returns a new array, so callers can reorder it freely.
 */
export const getRecentEvents = (limit = 50): GovernanceEvent[] => memory.now.events.slice(0, limit);
