/**
 * A threat that a rule has found. It tells the incident desk and the alerts, seals what was seen and, where the rule says
 * so, holds the threat back at once; then people look into it and close it.
 */
import { nowIso } from "../../../shared/clock.ts";
import { newId } from "../../../shared/ids.ts";
import { Refused } from "../../../shared/refused.ts";
import { PLATFORM, type PlatformActor } from "../actors.ts";
import { OperationalAlertingEngine, PLATFORM_OPERATIONS_ACTOR } from "../alerting/index.ts";
import { OperationalGovernanceEngine } from "../governance/index.ts";
import { ObservabilityEngine } from "../observability/index.ts";
import { executeContainmentAction } from "./containment.ts";
import { captureForensicEvidence } from "./evidence.ts";
import { matching, memory } from "./memory.ts";
import { checkPermission, SECURITY_OFFICER_ACTOR } from "./rights.ts";
import type {
  ContainmentAction,
  FindingStatus,
  InvestigationNote,
  SecurityEventRecord,
  SecurityFinding,
  SecurityRule,
} from "./types.ts";

/**
 * CONTAINED counts as active here, so a finding whose threat is held back still takes in further
 * events. The posture score draws the line elsewhere and counts just OPEN and INVESTIGATING.
 */
export const isActiveFinding = ({ status }: SecurityFinding): boolean =>
  status !== "RESOLVED" && status !== "FALSE_POSITIVE";

/**
 * Joins the event to an active finding if one fits; otherwise it builds a new finding, reports it,
 * seals evidence, lists it and then starts containment. `counted` holds the events that reached
 * the rule's threshold, and their ids become the finding's first `eventIds`.
 */
export function createOrUpdateFinding(
  rule: SecurityRule,
  event: SecurityEventRecord,
  counted: readonly SecurityEventRecord[],
  /** The address that may be blocked; nothing when the event named none. */
  clientIp: string | undefined = event.clientIp,
): SecurityFinding {
  const { findings } = memory.now;
  const { tenantId, actorId, resourceTarget } = event;
  // Rule and tenant must both agree, but either the actor or the resource is enough. Five failures
  // of one person followed by a sixth on another resource therefore stay one finding. A null
  // tenant matches just another null, and a closed finding is passed over, so the next event after
  // closing opens a new one.
  const known = findings.find(
    (finding) =>
      finding.ruleId === rule.id &&
      isActiveFinding(finding) &&
      finding.tenantId === tenantId &&
      (finding.affectedActorId === actorId || finding.affectedResource === resourceTarget),
  );
  if (known) {
    // The check keeps an id from being listed twice when the same event is evaluated again.
    // Returning from this branch also means that a repeat opens no second incident, alert,
    // evidence or containment.
    if (!known.eventIds.includes(event.id)) known.eventIds.push(event.id);
    known.updatedAt = nowIso();
    return known;
  }

  const now = nowIso();
  const finding: SecurityFinding = {
    id: newId("sec_find", 4),
    title: `[${rule.severity}] ${rule.name}`,
    description: `${rule.description} (Triggered by ${counted.length} events matching ${rule.id})`,
    ruleId: rule.id,
    ruleName: rule.name,
    category: rule.category,
    severity: rule.severity,
    status: "OPEN",
    createdAt: now,
    updatedAt: now,
    tenantId,
    affectedActorId: actorId,
    affectedResource: resourceTarget,
    eventIds: counted.map(({ id }) => id),
    containmentHistory: [],
    investigationNotes: [],
    evidenceIds: [],
  };
  // A finding stands even when the other desks can't be told.
  finding.operationalIncidentId = attempted(() => openIncident(rule, event, finding));
  // Wrapped apart from the incident, so that a failure there does not stop the alert. Whichever
  // step throws leaves its id undefined.
  finding.operationalAlertId = attempted(() => raiseAlert(rule, event, finding));
  // Captured before the finding is listed, so a finding that appears in the list already carries
  // the id of its first evidence.
  const evidence = captureForensicEvidence({
    evidenceType: "RAW_EVENT_LOG",
    findingId: finding.id,
    tenantId,
    summary: `Automated forensic evidence capture for finding ${finding.id}`,
    rawPayload: { rule, triggerEvent: event, matchedCount: counted.length },
  });
  finding.evidenceIds.push(evidence.id);
  // Put in front because the lists run newest first. This has to come before containment, which is
  // handed just the finding's id and can reach the finding only through memory.
  findings.unshift(finding);

  const actionType = rule.autoContainmentAction;
  // Without an action in the rule, or without a target, nothing is contained. A
  // QUARANTINE_TENANT_MUTATIONS rule that fires on an event with a null tenant, for example, gets
  // null here and the finding stays OPEN.
  const targetId = actionType && targetOf(actionType, event, clientIp);
  if (targetId) {
    const reason = `Auto-containment triggered by rule ${rule.id}`;
    executeContainmentAction({ actionType, targetId, reason, findingId: finding.id, tenantId }, SECURITY_OFFICER_ACTOR);
  }
  const { severity, category } = finding;
  // Counts new findings, not events: the branch for a known finding has returned long before.
  ObservabilityEngine.incrementCounter("security_findings_total", 1, { severity, category });
  return finding;
}

/**
 * Whatever is neither an address block nor a tenant quarantine is aimed at the actor, and that
 * includes action names the type does not list.
 */
function targetOf(action: ContainmentAction, event: SecurityEventRecord, clientIp: string | undefined) {
  if (action === "BLOCK_IP") return clientIp;
  return action === "QUARANTINE_TENANT_MUTATIONS" ? event.tenantId : event.actorId;
}

/**
 * Turns a throw into undefined and a console line, so that the finding's own state does not depend
 * on another engine. It catches synchronous errors; a promise returned by `step` would be handed
 * on with its rejection uncaught.
 */
function attempted<Answer>(step: () => Answer): Answer | undefined {
  try {
    return step();
  } catch (error) {
    console.error("A security finding could not be reported on", error);
    return undefined;
  }
}

/**
 * Keeps the id and name, so the incident shows who acted, and replaces role, scope and permissions
 * with what incident work needs. The person's own rights are gone after this, which is why
 * `resolveFinding` checks them first.
 */
const forIncidents = ({ id, name }: PlatformActor): PlatformActor => ({
  id,
  name,
  role: "SUPER_ADMIN",
  scope: "PLATFORM",
  permissions: ["INCIDENT_MANAGE", "INCIDENT_VIEW"],
});

/**
 * Incidents and alerts get two levels from here: a MEDIUM or LOW rule is reported as HIGH.
 */
const severityFor = ({ severity }: SecurityRule) => (severity === "CRITICAL" ? "CRITICAL" : "HIGH");

/**
 * Hands back just the incident's id, which `resolveFinding` later uses to close it. A CRITICAL
 * rule also marks the incident as blocking operation; a HIGH one does not. `||` replaces an empty
 * component name as well as a missing one.
 */
const openIncident = (rule: SecurityRule, event: SecurityEventRecord, { id }: SecurityFinding): string =>
  OperationalGovernanceEngine.createIncident(
    {
      title: `Security Threat: ${rule.name}`,
      source: "SecurityOperationsEngine",
      severity: severityFor(rule),
      affectedDomain: "SECURITY_AUDIT",
      affectedComponent: event.sourceComponent || "SecuritySubsystem",
      summary: `Security finding ${id} created for rule ${rule.id}. Target: ${event.resourceTarget}`,
      blocksOperation: rule.severity === "CRITICAL",
    },
    forIncidents(SECURITY_OFFICER_ACTOR),
  ).incidentId;

/**
 * The alert needs a tenant, so an event without one is filed under PLATFORM.
 */
const raiseAlert = (rule: SecurityRule, { tenantId }: SecurityEventRecord, { id }: SecurityFinding): string =>
  OperationalAlertingEngine.ingestAlert(
    {
      ruleId: "rule_security_tenant_breach",
      component: "Multi-Tenant Security Boundary",
      domain: "SECURITY_AUDIT",
      severity: severityFor(rule),
      title: `Security Alert: ${rule.name}`,
      message: `Finding ${id} identified on ${tenantId ?? "platform"}.`,
      tenantId: tenantId ?? PLATFORM,
      conditionType: "TENANT_ISOLATION_BREACH",
    },
    PLATFORM_OPERATIONS_ACTOR,
  ).alert.id;

/**
 * Returns the stored object itself, so what the callers write to it is the change of state; there
 * is no separate save.
 */
function findingOf(findingId: string): SecurityFinding {
  const finding = memory.now.findings.find(({ id }) => id === findingId);
  if (!finding) throw new Refused("NOT_FOUND", `Finding ${findingId} not found.`);
  return finding;
}

/**
 * Compares tenants for the TENANT_ADMIN role alone; other roles get false here and are left to
 * `demand`. A finding with a null tenant is foreign to every tenant admin.
 */
const isForeign = (finding: SecurityFinding, actor: PlatformActor) =>
  actor.role === "TENANT_ADMIN" && actor.tenantId !== finding.tenantId;

/**
 * `checkPermission` answers without throwing; this makes its denial a refusal that stops the
 * caller before it writes.
 */
function demand(actor: PlatformActor, action: string): void {
  const access = checkPermission(actor, action);
  if (!access.allowed) throw new Refused("FORBIDDEN", access.reason);
}

export function addInvestigationNote(findingId: string, text: string, actor: PlatformActor): InvestigationNote {
  const finding = findingOf(findingId);
  if (isForeign(finding, actor)) {
    const foreign = "Tenant isolation violation: cannot annotate finding from foreign tenant.";
    throw new Refused("FOREIGN_TENANT", foreign);
  }
  demand(actor, "investigate");
  const note: InvestigationNote = {
    id: newId("note", 3),
    timestamp: nowIso(),
    authorId: actor.id,
    authorName: actor.name,
    note: text,
  };
  finding.investigationNotes.push(note);
  // Just OPEN moves on. A CONTAINED finding keeps its status, and a note on a closed one is added
  // without reopening it.
  if (finding.status === "OPEN") finding.status = "INVESTIGATING";
  finding.updatedAt = note.timestamp;
  return note;
}

/**
 * Every check comes before the first write, so a refused call leaves the finding as it was.
 */
export function resolveFinding(
  findingId: string,
  status: Extract<FindingStatus, "RESOLVED" | "FALSE_POSITIVE">,
  reason: string,
  actor: PlatformActor,
): SecurityFinding {
  const finding = findingOf(findingId);
  // `checkPermission` lets a tenant admin resolve, so the limit for CRITICAL findings has to stand
  // here.
  if (actor.role === "TENANT_ADMIN" && finding.severity === "CRITICAL") {
    const needed = "CRITICAL security findings can only be resolved by Platform Security Admins.";
    throw new Refused("FORBIDDEN", needed);
  }
  if (isForeign(finding, actor)) {
    const foreign = "Tenant isolation violation: cannot resolve finding from foreign tenant.";
    throw new Refused("FOREIGN_TENANT", foreign);
  }
  demand(actor, "resolve");
  const now = nowIso();
  // From here on the finding is inactive and takes in no more events. Containment is not lifted by
  // closing; that takes `revertContainmentAction`.
  finding.status = status;
  finding.resolvedAt = now;
  finding.updatedAt = now;
  finding.resolvedBy = actor.name;
  finding.resolutionReason = reason;
  const incidentId = finding.operationalIncidentId;
  // There is no id when opening the incident failed. If closing it fails now, the error is logged
  // and the finding stays closed.
  if (incidentId) {
    const note = `Security finding resolved by ${actor.name}: ${reason}`;
    attempted(() => OperationalGovernanceEngine.resolveIncident(incidentId, forIncidents(actor), note));
  }
  return finding;
}

/**
 * Fields narrow together: status OPEN with severity HIGH gives the findings that meet both.
 */
type FindingFilter = Partial<Pick<SecurityFinding, "status" | "severity" | "tenantId">>;

/** A text alone asks for the findings of that tenant. */
export const getFindings = (filter?: FindingFilter | string): SecurityFinding[] =>
  matching(memory.now.findings, typeof filter === "string" ? { tenantId: filter } : filter);
