/** What was done, by whom and on whose records: each engine keeps its newest steps, cleaned of secrets. */
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { type PlatformActor, recordsSeenBy } from "./actors.ts";
import { scrubSensitiveDetails } from "./masks.ts";

export interface TrailEvent {
  id: string;
  timestamp: string;
  action: string;
  actorId: string;
  actorName: string;
  tenantId: string;
  details: string;
}

/** Puts an entry first and drops the oldest. In place: a copy for each of a million log lines would take seconds. */
export function keepNewest<Entry>(list: Entry[], entry: Entry, most: number): Entry {
  list.unshift(entry);
  if (list.length > most) list.length = most;
  return entry;
}

/** `idPrefix` is the engine's own, such as `audit_alt`. */
export function writeTrail<Event extends TrailEvent>(
  trail: Event[],
  idPrefix: string,
  step: Omit<Event, "id" | "timestamp">,
): Event {
  const event = { ...step, id: newId(idPrefix, 4), timestamp: nowIso(), details: scrubSensitiveDetails(step.details) };
  return keepNewest(trail, event as unknown as Event, 500);
}

/** The newest steps that the actor may see, newest first. */
export const readTrail = <Event extends TrailEvent>(
  actor: PlatformActor,
  trail: readonly Event[],
  permission: string,
  tenantFilter?: string,
  limit = 100,
): Event[] => recordsSeenBy(actor, trail, permission, tenantFilter).slice(0, limit);
