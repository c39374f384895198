import { nowIso } from "../../../shared/clock.ts";
import { newId } from "../../../shared/ids.ts";
import { keepNewest } from "../trail.ts";
import type { Severity } from "./checks.ts";
import type { IncidentDomain } from "./incidents.ts";
import { memory } from "./memory.ts";

export interface GovernanceEvent {
  id: string;
  timestamp: string;
  domain: IncidentDomain;
  type: string;
  severity: Severity | "INFO";
  message: string;
  /** A person's name, or the engine that speaks. */
  actor: string;
}

export const recordEvent = (event: Omit<GovernanceEvent, "id" | "timestamp">): GovernanceEvent =>
  keepNewest(memory.now.events, { id: newId("evt_gov", 4), timestamp: nowIso(), ...event }, 200);

export const getRecentEvents = (limit = 50): GovernanceEvent[] => memory.now.events.slice(0, limit);
