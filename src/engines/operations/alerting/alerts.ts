/**
 * The life of an alert: a condition opens it once, its repeats are counted on it, and until somebody answers it moves up
 * the steps of its policy. Nothing here has a timer: a background job asks for what has come due.
 */

import { nowIso, nowMs } from "../../../shared/clock.ts";
import type { Refusal } from "../../../shared/refused.ts";
import { PLATFORM, type PlatformActor, recordsSeenBy, verifyActorAccess } from "../actors.ts";
import type { IncidentDomain, OperationalIncident } from "../governance/index.ts";
import { OperationalGovernanceEngine } from "../governance/index.ts";
import { failed } from "../refusal.ts";
import { deliverStep, dispatchDelivery } from "./deliveries.ts";
import { memory, noteStep, recordAuditEvent } from "./memory.ts";
import { copyFor, invalid } from "./rules.ts";
import type { AlertConditionType, AlertSeverity, AlertStatistics, AlertStatus, OperationalAlert } from "./types.ts";

const minutes = 60_000;
const inMinutes = (count: number) => new Date(nowMs() + count * minutes).toISOString();

export const isActiveAlert = ({ status }: OperationalAlert): boolean =>
  status === "TRIGGERED" || status === "ESCALATED";

export interface AlertInput {
  ruleId: string;
  component: string;
  domain: IncidentDomain;
  severity: AlertSeverity;
  title: string;
  message: string;
  details?: string;
  tenantId: string;
  conditionType?: AlertConditionType;
  isProductionCritical?: boolean;
}

export const generateDeduplicationKey = (
  tenantId: string,
  ruleId: string,
  component: string,
  conditionType?: string,
): string =>
  [tenantId, ruleId, component, String(conditionType)]
    .join(":")
    .toLowerCase()
    .replace(/[^a-z0-9_:-]/g, "_");

/** Everybody may report: the actor only signs what is written down. */
export function ingestAlert(input: AlertInput, actor: PlatformActor): { alert: OperationalAlert; isNew: boolean } {
  const { rules, alerts } = memory.now;
  const rule = rules.get(input.ruleId);
  const condition = rule?.conditionType ?? input.conditionType;
  const key = generateDeduplicationKey(input.tenantId, input.ruleId, input.component, condition);
  const open = [...alerts.values()].find((alert) => alert.deduplicationKey === key && absorbsRepeats(alert));
  if (open) return { alert: countRepeat(open, input, actor), isNew: false };

  const alert = newAlert(input, key, rule?.escalationPolicyId ?? "policy_standard_default");
  alerts.set(alert.id, alert);
  const { id: alertId, ruleId, tenantId } = alert;
  const raised = `Triggered ${alert.severity} alert [${alertId}]: "${alert.title}" on component "${alert.component}".`;
  noteStep(actor, "ALERT_TRIGGERED", { tenantId, alertId, ruleId }, raised);
  return { alert, isNew: true };
}

/** A suppressed alert stays quiet until its hour has passed; then a repeat opens a new one. */
const absorbsRepeats = ({ status, suppressedUntil = "" }: OperationalAlert): boolean =>
  status === "SUPPRESSED" ? Date.parse(suppressedUntil) > nowMs() : status !== "RESOLVED";

function countRepeat(alert: OperationalAlert, { message, severity }: AlertInput, actor: PlatformActor) {
  const now = nowIso();
  alert.occurrenceCount++;
  alert.lastOccurrenceAt = now;
  alert.occurrenceHistory.push({ timestamp: now, message, metadata: { severity } });
  alert.occurrenceHistory = alert.occurrenceHistory.slice(-20);
  const { id: alertId, ruleId, tenantId } = alert;
  const counted = `Aggregated repeat occurrence (#${alert.occurrenceCount}) for alert [${alertId}].`;
  noteStep(actor, "ALERT_DEDUPLICATED", { tenantId, alertId, ruleId }, counted);
  return alert;
}

function newAlert(input: AlertInput, deduplicationKey: string, escalationPolicyId: string): OperationalAlert {
  const { alerts, policies } = memory.now;
  const now = nowIso();
  const [firstStep, secondStep] = policies.get(escalationPolicyId)?.steps ?? [];
  const { ruleId, component, domain, severity, title, message, details, tenantId } = input;
  const alert: OperationalAlert = {
    id: `ALT-${new Date(nowMs()).getFullYear()}-${String(alerts.size + 1).padStart(4, "0")}`,
    ruleId,
    deduplicationKey,
    component,
    domain,
    severity,
    status: "TRIGGERED",
    title,
    message,
    details,
    tenantId,
    detectedAt: now,
    lastOccurrenceAt: now,
    occurrenceCount: 1,
    occurrenceHistory: [{ timestamp: now, message, metadata: { severity } }],
    escalationPolicyId,
    escalationStepIndex: 1,
    escalationDueAt: secondStep && inMinutes(secondStep.delayMinutes),
    deliveries: [],
    isProductionCritical: input.isProductionCritical ?? severity === "CRITICAL",
  };
  alert.deliveries = firstStep
    ? deliverStep(alert, firstStep)
    : [dispatchDelivery(alert, undefined, "IN_APP", "system-inbox")];
  return alert;
}

type AlertOutcome = { success: true; alert: OperationalAlert } | Refusal;

/** Finds the alert for somebody who may do this to it, does it, and writes it down. */
function changeAlert(
  alertId: string,
  actor: PlatformActor,
  permission: string,
  action: string,
  change: (alert: OperationalAlert) => string | Refusal,
): AlertOutcome {
  const alert = memory.now.alerts.get(alertId);
  if (!alert) return failed(`Alert '${alertId}' not found.`);
  const access = verifyActorAccess(actor, alert.tenantId, permission);
  if (!access.allowed) return failed(access.error);
  const done = change(alert);
  if (typeof done !== "string") return done;
  noteStep(actor, action, { tenantId: alert.tenantId, alertId }, done);
  return { success: true, alert };
}

export const acknowledgeAlert = (alertId: string, actor: PlatformActor, notes?: string): AlertOutcome =>
  changeAlert(alertId, actor, "ALERT_ACKNOWLEDGE", "ALERT_ACKNOWLEDGED", (alert) => {
    alert.status = "ACKNOWLEDGED";
    alert.acknowledgedBy = actor.id;
    alert.acknowledgedByName = actor.name;
    alert.acknowledgedAt = nowIso();
    alert.acknowledgmentNotes = notes || "Acknowledged by operational responder";
    return `Alert [${alertId}] acknowledged by ${actor.name}. Notes: ${alert.acknowledgmentNotes}`;
  });

export const escalateAlert = (alertId: string, actor: PlatformActor, notes?: string): AlertOutcome =>
  changeAlert(alertId, actor, "ALERT_ESCALATE", "ALERT_ESCALATED", (alert) => {
    alert.status = "ESCALATED";
    alert.escalationStepIndex++;
    alert.lastEscalatedAt = nowIso();
    const steps = memory.now.policies.get(alert.escalationPolicyId)?.steps ?? [];
    const [step, next] = steps.slice(alert.escalationStepIndex - 1);
    if (step) alert.deliveries.push(...deliverStep(alert, step));
    alert.escalationDueAt = next && inMinutes(next.delayMinutes);
    const done = `Alert [${alertId}] escalated to step ${alert.escalationStepIndex} by ${actor.name}.`;
    return notes ? `${done} Notes: ${notes}` : done;
  });

export const resolveAlert = (alertId: string, actor: PlatformActor, reason: string): AlertOutcome =>
  changeAlert(alertId, actor, "ALERT_MANAGE", "ALERT_RESOLVED", (alert) => {
    if (!reason?.trim()) return invalid("Resolution reason is mandatory.");
    alert.status = "RESOLVED";
    alert.resolvedBy = actor.id;
    alert.resolvedByName = actor.name;
    alert.resolvedAt = nowIso();
    alert.resolutionReason = reason;
    alert.escalationDueAt = undefined;
    return `Alert [${alertId}] resolved by ${actor.name}. Reason: ${reason}`;
  });

export const suppressAlert = (
  alertId: string,
  actor: PlatformActor,
  durationMinutes: number,
  reason: string,
): AlertOutcome =>
  changeAlert(alertId, actor, "ALERT_SUPPRESS", "ALERT_SUPPRESSED", (alert) => {
    if (alert.severity === "CRITICAL" && alert.domain === "SECURITY_AUDIT" && actor.role !== "SUPER_ADMIN") {
      return failed("SECURITY_VIOLATION: Critical security alerts cannot be suppressed by non-super-admin actors.");
    }
    if (!(durationMinutes > 0 && durationMinutes <= 1440)) {
      return invalid("Suppression duration must be between 1 and 1440 minutes (24h).");
    }
    if (!reason?.trim()) return invalid("Suppression reason is required.");
    alert.status = "SUPPRESSED";
    alert.suppressedBy = actor.id;
    alert.suppressedByName = actor.name;
    alert.suppressedAt = nowIso();
    alert.suppressedUntil = inMinutes(durationMinutes);
    alert.suppressionReason = reason;
    alert.escalationDueAt = undefined;
    return `Alert [${alertId}] suppressed for ${durationMinutes} minutes by ${actor.name}. Reason: ${reason}`;
  });

/** Moves up every unanswered alert whose time has come, by one step at most. `now` may be a time to come, for a trial. */
export function processPendingEscalations(
  actor: PlatformActor,
  now: number | string = nowMs(),
): { processedAlerts: number; escalatedAlerts: number } {
  const at = typeof now === "string" ? Date.parse(now) : now;
  const waiting = [...memory.now.alerts.values()].filter((alert) => isActiveAlert(alert) && alert.escalationDueAt);
  const escalated = waiting.filter(
    ({ id, escalationDueAt = "" }) =>
      at >= Date.parse(escalationDueAt) && escalateAlert(id, actor, "Automated policy due-at timeout trigger").success,
  );
  return { processedAlerts: waiting.length, escalatedAlerts: escalated.length };
}

export const linkIncident = (alertId: string, incidentId: string, actor: PlatformActor): AlertOutcome =>
  changeAlert(alertId, actor, "INCIDENT_RESPONSE", "INCIDENT_LINKED", (alert) => {
    const incident = OperationalGovernanceEngine.getIncidents().find((known) => known.incidentId === incidentId);
    if (!incident) return failed(`Incident '${incidentId}' does not exist in Operational Governance Center.`);
    link(alert, incidentId);
    return `Linked alert [${alertId}] to Phase 30 incident [${incidentId}] ("${incident.title}").`;
  });

export function createAndLinkIncident(
  alertId: string,
  actor: PlatformActor,
  title?: string,
): { success: true; incident: OperationalIncident; alert: OperationalAlert } | Refusal {
  let incident: OperationalIncident | undefined;
  const linked = changeAlert(alertId, actor, "INCIDENT_RESPONSE", "INCIDENT_LINKED", (alert) => {
    incident = OperationalGovernanceEngine.createIncident(
      {
        title: title || `Operational Incident: ${alert.title}`,
        source: `AlertingEngine:${alertId}`,
        severity: alert.severity === "INFO" ? "LOW" : alert.severity,
        affectedDomain: alert.domain,
        affectedComponent: alert.component,
        summary: `Auto-created from operational alert [${alertId}]: ${alert.message}`,
        blocksOperation: alert.isProductionCritical,
      },
      actor,
    );
    link(alert, incident.incidentId);
    return `Created new Phase 30 incident [${incident.incidentId}] and linked to alert [${alertId}].`;
  });
  return linked.success && incident ? { ...linked, incident } : (linked as Refusal);
}

function link(alert: OperationalAlert, incidentId: string): void {
  alert.linkedIncidentId = incidentId;
  alert.correlationId = `CORR-${incidentId}`;
}

const movesMoney = /REFUND|PAYOUT|CAPTURE|CANCEL_SUBSCRIPTION|BALANCE_ADJUST|LEDGER_MUTATION|CHARGE_CARD|DISBURSE/i;

/** An alert never moves money, whoever asks; the attempt is written down. */
export function executeFinancialActionFromAlert(
  alertId: string,
  actionName: string,
  actor: PlatformActor,
): { success: boolean; error: string; violationLogged: boolean } {
  if (!movesMoney.test(actionName)) return { success: true, error: "", violationLogged: false };
  const error = `FINANCIAL_MUTATION_FORBIDDEN: Operational alert [${alertId}] attempted direct financial action '${actionName}'. Direct financial mutations by alerting layers are strictly prohibited. Actionable governance item required.`;
  recordAuditEvent({
    action: "FINANCIAL_MUTATION_BLOCKED",
    actorId: actor.id,
    actorName: actor.name,
    tenantId: actor.tenantId ?? PLATFORM,
    alertId,
    details: error,
  });
  return { success: false, error, violationLogged: true };
}

export interface AlertFilter {
  tenantId?: string;
  severity?: AlertSeverity | "ALL";
  status?: AlertStatus | "ALL";
  domain?: string;
  component?: string;
  search?: string;
}

/** In the order in which they came; with a filter, even an empty one, the newest first. */
export function getAlerts(actor: PlatformActor, filter?: AlertFilter): OperationalAlert[] {
  const seen = recordsSeenBy(actor, memory.now.alerts.values(), "ALERT_VIEW", filter?.tenantId);
  if (!filter) return seen;
  const is = (wanted: string | undefined, value: string) => !wanted || wanted === "ALL" || wanted === value;
  const has = (wanted: string | undefined, ...texts: string[]) =>
    !wanted || wanted === "ALL" || texts.some((text) => text.toLowerCase().includes(wanted.toLowerCase()));
  return seen
    .filter(
      (alert) =>
        is(filter.severity, alert.severity) &&
        is(filter.status, alert.status) &&
        is(filter.domain, alert.domain) &&
        has(filter.component, alert.component) &&
        has(filter.search, alert.title, alert.message, alert.component, alert.id),
    )
    .sort((a, b) => b.detectedAt.localeCompare(a.detectedAt));
}

export const getAlertById = (alertId: string, actor: PlatformActor): OperationalAlert | null =>
  copyFor(actor, memory.now.alerts.get(alertId));

export function getStatistics(actor: PlatformActor, tenantId?: string): AlertStatistics {
  const alerts = getAlerts(actor, { tenantId });
  const active = alerts.filter(isActiveAlert);
  const ofStatus = (status: AlertStatus) => alerts.filter((alert) => alert.status === status).length;
  const deliveries = alerts.flatMap((alert) => alert.deliveries.map(({ status }) => status));
  const delivered = (...wanted: string[]) => deliveries.filter((status) => wanted.includes(status)).length;
  return {
    totalAlerts: alerts.length,
    activeAlerts: active.length,
    criticalAlerts: active.filter(({ severity }) => severity === "CRITICAL").length,
    escalatedAlerts: ofStatus("ESCALATED"),
    acknowledgedAlerts: ofStatus("ACKNOWLEDGED"),
    suppressedAlerts: ofStatus("SUPPRESSED"),
    resolvedAlerts: ofStatus("RESOLVED"),
    deliverySuccessCount: delivered("DELIVERED", "SENT"),
    deliveryFailedCount: delivered("FAILED"),
    deliveryPendingConfigCount: delivered("CONFIGURATION_REQUIRED"),
    lastUpdated: nowIso(),
  };
}
