/**
 * Describes the records that pass through the security desk and the report drawn from them. Events
 * are measured against rules; a rule that fires yields a finding, which points to its events and
 * evidence by id and holds its containment records and notes itself. Times are texts, and a null
 * tenant marks what belongs to no tenant. Categories and containment actions stay open to other
 * texts while editors still suggest the named ones, so code that branches on them needs a
 * fallback.
 */
export type SecuritySeverity = "CRITICAL" | "HIGH" | "MEDIUM" | "LOW";

/** Rules know the named ones; an event of another category is kept and matches none. */
export type SecurityCategory =
  | "AUTHENTICATION"
  | "AUTHORIZATION"
  | "TENANT_ISOLATION"
  | "INJECTION_ATTEMPT"
  | "ANOMALOUS_MUTATION"
  | "INTEGRITY_TAMPER"
  | "SECRET_EXPOSURE"
  | (string & {});

export interface SecurityEventRecord {
  id: string;
  timestamp: string;
  eventType: string;
  category: SecurityCategory;
  severity: SecuritySeverity;
  sourceComponent?: string;
  actorId: string;
  actorEmail?: string;
  /**
   * Copied to the finding and compared strictly, so events without a tenant gather apart from
   * those of any tenant.
   */
  tenantId: string | null;
  clientIp: string;
  userAgent: string;
  resourceTarget: string;
  metadata: Record<string, unknown>;
  correlationId: string;
  /** The rules that fired on it. */
  ruleMatches: string[];
}

/** The last three, and any other text, are only recorded: nothing here signs anybody out or takes a key back. */
export type ContainmentAction =
  | "BLOCK_IP"
  | "LOCK_ACCOUNT"
  | "QUARANTINE_TENANT_MUTATIONS"
  | "FORCE_MFA_CHALLENGE"
  | "TERMINATE_USER_SESSIONS"
  | "REVOKE_API_KEY"
  | (string & {});

export interface SecurityRule {
  id: string;
  name: string;
  description: string;
  category: SecurityCategory;
  severity: SecuritySeverity;
  enabled: boolean;
  /** So many events within the window open a finding. */
  eventThreshold: number;
  /**
   * With a threshold of 5 and a window of 60, five matching events within one minute are enough.
   */
  timeWindowSeconds: number;
  /** Without event types every event of the category matches. */
  matchPattern: { eventType?: string | readonly string[] };
  /**
   * Without it a finding is reported and waits for people. With it, the action also decides
   * whether address, tenant or actor is the target.
   */
  autoContainmentAction?: ContainmentAction;
}

export interface ContainmentRecord {
  id: string;
  actionType: ContainmentAction;
  executedAt: string;
  executedBy: string;
  targetId: string;
  tenantId: string | null;
  status: "ACTIVE" | "REVERTED";
  reason: string;
  revertedAt?: string;
  revertedBy?: string;
  revertReason?: string;
}

export interface InvestigationNote {
  id: string;
  timestamp: string;
  authorId: string;
  authorName: string;
  note: string;
}

/**
 * A first note moves OPEN to INVESTIGATING. The last two are the closed states, set by
 * `resolveFinding`, and end a finding's taking in of events.
 */
export type FindingStatus = "OPEN" | "INVESTIGATING" | "CONTAINED" | "RESOLVED" | "FALSE_POSITIVE";

export interface SecurityFinding {
  id: string;
  title: string;
  description: string;
  ruleId: string;
  ruleName: string;
  category: SecurityCategory;
  severity: SecuritySeverity;
  status: FindingStatus;
  createdAt: string;
  updatedAt: string;
  tenantId: string | null;
  affectedActorId: string;
  affectedResource: string;
  /**
   * Begins with the events that reached the threshold; later ones are added once each.
   */
  eventIds: string[];
  containmentHistory: ContainmentRecord[];
  investigationNotes: InvestigationNote[];
  evidenceIds: string[];
  /**
   * Missing when the incident could not be opened; closing the finding then leaves the incident
   * step out.
   */
  operationalIncidentId?: string;
  operationalAlertId?: string;
  resolvedAt?: string;
  resolvedBy?: string;
  resolutionReason?: string;
}

/**
 * One list serves both as values at run time and, through `as const`, as the source of the
 * `evidenceType` union, so a new kind is added in one place.
 */
export const EVIDENCE_TYPES = [
  "RAW_EVENT_LOG",
  "SNAPSHOT_HASH",
  "CONTAINMENT_AUDIT",
  "PAYLOAD_DUMP",
  "TRACE_EXPORT",
] as const;

export interface ForensicEvidence {
  id: string;
  findingId?: string;
  timestamp: string;
  capturedBy: string;
  tenantId: string | null;
  evidenceType: (typeof EVIDENCE_TYPES)[number];
  summary: string;
  hashSha256: string;
  /**
   * Part of what is sealed: changing a value in it after capture makes the integrity check fail.
   */
  rawPayload: Record<string, unknown>;
  immutableSeal: string;
}

export interface SecurityPostureReport {
  timestamp: string;
  overallScore: number;
  grade: "SECURE" | "ADEQUATE" | "AT_RISK" | "CRITICAL_VULNERABILITY";
  tenantId: string | null;
  /**
   * Each part runs from 0 to 100 and enters `overallScore` with its own weight.
   */
  subScores: {
    accessControlHygiene: number;
    threatContainmentRate: number;
    mfaAndSessionHealth: number;
    tenantBoundaryIntegrity: number;
    investigationVelocity: number;
  };
  metrics: {
    totalEventsPast24h: number;
    openCriticalFindings: number;
    openHighFindings: number;
    activeContainmentActions: number;
    meanTimeToContainMinutes: number;
  };
  recommendations: string[];
}
