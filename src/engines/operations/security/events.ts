/** What callers report: each signal gets one form, and is held against the rules at once. */
import { nowMs } from "../../../shared/clock.ts";
import { newId } from "../../../shared/ids.ts";
import { Refused } from "../../../shared/refused.ts";
import type { PlatformActor } from "../actors.ts";
import { ObservabilityEngine } from "../observability/index.ts";
import { keepNewest } from "../trail.ts";
import { createOrUpdateFinding } from "./findings.ts";
import { matching, memory } from "./memory.ts";
import type { SecurityEventRecord, SecurityRule, SecuritySeverity } from "./types.ts";

/** Stands for a client that nobody named: two such events say nothing about one address. */
const noAddress = "127.0.0.1";

/**
 * Used when the caller gives no severity. A category that is not listed becomes "LOW".
 */
const severityOf: Record<string, SecuritySeverity> = {
  TENANT_ISOLATION: "CRITICAL",
  INTEGRITY_TAMPER: "CRITICAL",
  SECRET_EXPOSURE: "CRITICAL",
  INJECTION_ATTEMPT: "HIGH",
  ANOMALOUS_MUTATION: "HIGH",
  AUTHENTICATION: "MEDIUM",
  AUTHORIZATION: "MEDIUM",
};

/**
 * The id, the time and the rule matches are left out because `ingestEvent` sets them itself.
 */
export type SecurityEventInput = Pick<SecurityEventRecord, "eventType" | "category"> &
  Partial<Omit<SecurityEventRecord, "id" | "timestamp" | "ruleMatches">>;

/**
 * Fills the gaps in the report, stores the event, counts it and runs the rules. The returned event
 * already carries the ids of the rules it set off.
 */
export function ingestEvent(input: SecurityEventInput, actor?: PlatformActor): SecurityEventRecord {
  // A type of blanks alone is refused as well, before anything is stored.
  if (!input.eventType?.trim()) throw new Refused("NO_TYPE", "A security event needs a type.");
  const now = nowMs();
  const { category, tenantId = null } = input;
  const event: SecurityEventRecord = {
    id: newId("sec_evt", 5),
    timestamp: new Date(now).toISOString(),
    eventType: input.eventType.trim().toUpperCase(),
    category,
    severity: input.severity ?? severityOf[category] ?? "LOW",
    sourceComponent: input.sourceComponent,
    actorId: input.actorId || actor?.id || "anonymous",
    actorEmail: input.actorEmail,
    tenantId,
    clientIp: input.clientIp || noAddress,
    userAgent: input.userAgent || "Internal-Agent/1.0",
    resourceTarget: input.resourceTarget || "api/core",
    metadata: input.metadata ?? {},
    correlationId: input.correlationId || `corr_sec_${now}`,
    ruleMatches: [],
  };
  // Stored before the rules run, because they count the stored events and the new one must be
  // among them. Otherwise a threshold of 1 would miss the first event.
  keepNewest(memory.now.events, event, 5000);
  const labels = { category, severity: event.severity, tenantId: tenantId ?? "platform" };
  ObservabilityEngine.incrementCounter("security_events_total", 1, labels);
  evaluateRulesForEvent(event);
  return event;
}

/**
 * For each enabled rule that watches this event, counts the related events inside the rule's
 * window and reports a finding once there are enough.
 */
export function evaluateRulesForEvent(event: SecurityEventRecord): void {
  const { rules, events } = memory.now;
  for (const rule of rules) {
    if (!rule.enabled || !isWatchedBy(rule, event)) continue;
    // ISO times in UTC have the same length and sort as text, so plain string comparison works.
    // With a window of 300 seconds at 12:05:00, events from 12:00:00 on count, that instant
    // included.
    const since = new Date(nowMs() - rule.timeWindowSeconds * 1000).toISOString();
    // Related means the same tenant and either the same actor or the same known address. One actor
    // who changes addresses is thus still counted together.
    const counted = events.filter(
      (other) =>
        other.timestamp >= since &&
        isWatchedBy(rule, other) &&
        other.tenantId === event.tenantId &&
        (other.actorId === event.actorId || (other.clientIp === event.clientIp && event.clientIp !== noAddress)),
    );
    // With a threshold of 5 the fourth event passes quietly and the fifth reports. A sixth in the
    // same window reports again, which is why the call below can also update a finding.
    if (counted.length < rule.eventThreshold) continue;
    event.ruleMatches.push(rule.id);
    createOrUpdateFinding(rule, event, counted, event.clientIp === noAddress ? undefined : event.clientIp);
  }
}

/** Good sign-ins are no part of an attack: only the rule's own types count. */
function isWatchedBy({ category, matchPattern }: SecurityRule, event: SecurityEventRecord): boolean {
  if (event.category !== category) return false;
  // A pattern may hold one type or a list, and `flat` makes both a list. Without a pattern the
  // whole category counts. Ingested types are in upper case, so a pattern must be too.
  const types = matchPattern.eventType;
  return types === undefined || [types].flat().includes(event.eventType);
}

export const getEvents = (
  filter?: Partial<Pick<SecurityEventRecord, "category" | "severity" | "tenantId">>,
): SecurityEventRecord[] => matching(memory.now.events, filter);
