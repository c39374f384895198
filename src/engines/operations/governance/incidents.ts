/*
 * Opens operational incidents, moves them through their later steps and lists them, all on the
 * incident map in the governance memory. Opening stores a record with its first trail entry and
 * reports an event; the later steps come from one shared function that changes the stored record
 * in place and adds to its trail. Callers receive the stored objects themselves, so a change made
 * to one shows up in later reads. A step on an unknown id is answered with an error and not
 * thrown.
 */
import { nowIso, nowMs } from "../../../shared/clock.ts";
import type { PlatformActor } from "../actors.ts";
import type { Severity } from "./checks.ts";
import { recordEvent } from "./events.ts";
import { memory } from "./memory.ts";
import type { IncidentDomain, IncidentStatus, OperationalIncident } from "./types.ts";

export type IncidentInput = Pick<
  OperationalIncident,
  "title" | "source" | "severity" | "affectedDomain" | "affectedComponent" | "summary"
> & { blocksOperation?: boolean };

/** Whose name a step carries. Other engines open and resolve incidents for people who have rights of theirs only. */
type Named = Pick<PlatformActor, "id" | "name">;

const entry = (actor: Named, action: string, notes: string) => ({
  timestamp: nowIso(),
  actorId: actor.id,
  actorName: actor.name,
  action,
  notes,
});

export function createIncident(input: IncidentInput, actor: Named): OperationalIncident {
  const { incidents } = memory.now;
  // The number follows the size of the map: with the one sample in it, the next incident gets 002.
  // This stays unique only as long as incidents are never removed from the map. Past 999 the
  // number simply grows to four digits.
  const number = String(incidents.size + 1).padStart(3, "0");
  const incident: OperationalIncident = {
    incidentId: `INC-${new Date(nowMs()).getFullYear()}-${number}`,
    title: input.title,
    source: input.source,
    severity: input.severity,
    affectedDomain: input.affectedDomain,
    affectedComponent: input.affectedComponent,
    status: "OPEN",
    summary: input.summary,
    detectedAt: nowIso(),
    blocksOperation: input.blocksOperation ?? false,
    auditTrail: [entry(actor, "INCIDENT_CREATED", "Reported via Operational Governance Center")],
  };
  incidents.set(incident.incidentId, incident);
  recordEvent({
    domain: incident.affectedDomain,
    type: "INCIDENT_CREATED",
    severity: incident.severity,
    message: `New operational incident [${incident.incidentId}] opened: ${incident.title}`,
    actor: actor.name,
  });
  return incident;
}

type IncidentAnswer = { success: true; incident: OperationalIncident } | { success: false; error: string };

/** Any step may follow any other: an incident that comes back is acknowledged anew. */
const moveTo =
  (status: Exclude<IncidentStatus, "OPEN">, said: string, stamp?: "acknowledgedAt" | "resolvedAt") =>
  (incidentId: string, actor: Named, notes?: string): IncidentAnswer => {
    const incident = memory.now.incidents.get(incidentId);
    if (!incident) return { success: false, error: `Incident '${incidentId}' not found.` };
    incident.status = status;
    // An empty note counts as none, so the trail then carries the step's standard sentence.
    incident.auditTrail.push(entry(actor, `INCIDENT_${status}`, notes || said));
    // Only steps with a time stamp report an event; mitigating leaves its mark in the status and
    // the trail alone.
    if (stamp) {
      // Taking the same step again overwrites the earlier time, while the trail keeps both
      // entries.
      incident[stamp] = nowIso();
      recordEvent({
        domain: incident.affectedDomain,
        type: `INCIDENT_${status}`,
        severity: "INFO",
        message: `Incident [${incidentId}] ${status.toLowerCase()} by ${actor.name}.`,
        actor: actor.name,
      });
    }
    return { success: true, incident };
  };

export const acknowledgeIncident = moveTo("ACKNOWLEDGED", "Acknowledged by operational engineer", "acknowledgedAt");
export const mitigateIncident = moveTo("MITIGATED", "Temporary mitigation applied");
export const resolveIncident = moveTo("RESOLVED", "Root cause remediated and verified", "resolvedAt");

/** Newest first. */
export const getIncidents = (
  filter: { status?: IncidentStatus; domain?: IncidentDomain; severity?: Severity } = {},
): OperationalIncident[] =>
  [...memory.now.incidents.values()]
    .filter(
      (incident) =>
        (!filter.status || incident.status === filter.status) &&
        (!filter.domain || incident.affectedDomain === filter.domain) &&
        (!filter.severity || incident.severity === filter.severity),
    )
    .sort((a, b) => b.detectedAt.localeCompare(a.detectedAt));

export const getIncidentById = (incidentId: string): OperationalIncident | undefined =>
  memory.now.incidents.get(incidentId);
