/** Incidents, action items and events of the governance centre; a reload begins with the samples. */
import { DEFAULT_LEGAL_ENTITY_CONFIG } from "../../../config/legalEntity.ts";
import { nowMs } from "../../../shared/clock.ts";
import { memoryOf } from "../../../utils/memory.ts";
import type { GovernanceActionItem, GovernanceEvent, OperationalIncident } from "./types.ts";

interface GovernanceState {
  /**
   * By incident id, the key under which the later steps look up the record they change.
   */
  incidents: Map<string, OperationalIncident>;
  /**
   * By action id.
   */
  actions: Map<string, GovernanceActionItem>;
  /** New ones stand in front; the samples keep their own order. */
  events: GovernanceEvent[];
}

/**
 * The samples are built inside the function, so each call yields new objects. That matters because
 * incidents are changed in place: samples kept outside would carry those changes into the next
 * fresh start.
 */
export const memory = memoryOf<GovernanceState>(() => {
  // Read once, so that all sample times are counted from the same moment and those meant to be
  // equal are equal to the millisecond.
  const now = nowMs();
  const ago = (hours: number) => new Date(now - hours * 3_600_000).toISOString();
  const rightNow = ago(0);
  const hourAgo = ago(1);
  const dayAgo = ago(24);
  // The sample takes the first place in the map, which is why the first incident opened afterwards
  // is numbered 002. Its trail begins at the very time of detection, and being OPEN it counts
  // among the snapshot's active incidents.
  const incidents: OperationalIncident[] = [
    {
      incidentId: "INC-2026-001",
      title: "Production GA4 Measurement ID Configuration Required",
      source: "GoogleAnalyticsIntegration",
      severity: "MEDIUM",
      affectedDomain: "COOKIE_ANALYTICS",
      affectedComponent: "GA4_MEASUREMENT_ID",
      status: "OPEN",
      summary:
        "Placeholder measurement ID detected. Update with live Google Analytics 4 stream before high-volume campaigns.",
      detectedAt: hourAgo,
      blocksOperation: false,
      auditTrail: [
        {
          timestamp: hourAgo,
          actorId: "SYSTEM_OBSERVER",
          actorName: "System Health Monitor",
          action: "INCIDENT_OPENED",
          notes: "Triggered during initial domain diagnostic pass",
        },
      ],
    },
  ];
  // The samples cover two states: the first and third are PENDING, the status the snapshot asks
  // for, and the second is already ACKNOWLEDGED, with a name, a note and a later update time. The
  // third reads the host out of the configured website, which must be a complete URL with its
  // scheme; otherwise the URL constructor throws and no state is built at all.
  const actions: GovernanceActionItem[] = [
    {
      actionId: "ACT-GOV-001",
      title: "Configure Live Production GA4 Measurement ID",
      severity: "MEDIUM",
      category: "COOKIE_ANALYTICS",
      reason: "Current GA4 measurement ID is set to demo format. Replace with verified stream ID.",
      source: "GoogleAnalyticsIntegration",
      isBlocking: false,
      requiredPermission: "OPERATIONAL_MANAGE",
      targetView: "admin-analytics-measurement",
      targetTab: "ga4",
      status: "PENDING",
      createdAt: hourAgo,
      updatedAt: hourAgo,
    },
    {
      actionId: "ACT-GOV-002",
      title: "Review Grievance Redressal SLA Escalation Rules",
      severity: "LOW",
      category: "CUSTOMER_TRUST",
      reason: "Statutory 15-day resolution timeline requires regular officer assignment verification.",
      source: "CustomerTrustEngine",
      isBlocking: false,
      requiredPermission: "GOVERNANCE_VIEW",
      targetView: "admin-trust-console",
      targetTab: "grievance",
      status: "ACKNOWLEDGED",
      createdAt: dayAgo,
      updatedAt: hourAgo,
      acknowledgedBy: "Super Admin",
      notes: "Grievance officer contact confirmed active.",
    },
    {
      actionId: "ACT-GOV-003",
      title: "Verify Production Domain SSL and DNS Propagation",
      severity: "LOW",
      category: "WEBSITE_SEO",
      reason: `Ensure custom white-label domains and ${new URL(DEFAULT_LEGAL_ENTITY_CONFIG.website).host} resolve with valid certificates.`,
      source: "DomainManagerEngine",
      isBlocking: false,
      requiredPermission: "OPERATIONAL_VIEW",
      targetView: "custom-domain-branding",
      targetTab: "domains",
      status: "PENDING",
      createdAt: dayAgo,
      updatedAt: dayAgo,
    },
  ];
  // These run from a day ago up to now, oldest first. Once newer events stand in front of them,
  // the position in the list no longer tells the order in time; the timestamp does.
  const events: GovernanceEvent[] = [
    {
      id: "evt_gov_001",
      timestamp: dayAgo,
      domain: "CORE_PLATFORM",
      type: "HEALTH_CHANGE",
      severity: "INFO",
      message: "System operational governance observer initialized successfully.",
      actor: "SYSTEM_OBSERVER",
    },
    {
      id: "evt_gov_002",
      timestamp: hourAgo,
      domain: "SECURITY_AUDIT",
      type: "AUDIT_VERIFIED",
      severity: "INFO",
      message: "Audit log integrity sweep verified 100% cryptographic continuity.",
      actor: "LegalAuditLogger",
    },
    {
      id: "evt_gov_003",
      timestamp: rightNow,
      domain: "INTEGRATIONS",
      type: "CONFIG_VERIFIED",
      severity: "INFO",
      message: "All configured integration provider credentials verified safe in vault.",
      actor: "IntegrationConnectionManager",
    },
  ];
  // Each key is taken from the record itself, so key and id cannot differ. Two samples with the
  // same id would leave only the later one.
  return {
    incidents: new Map(incidents.map((incident) => [incident.incidentId, incident])),
    actions: new Map(actions.map((action) => [action.actionId, action])),
    events,
  };
});
