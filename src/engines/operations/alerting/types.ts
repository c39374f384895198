/*
 * Shapes the data of operational alerts, from the rule that names a condition, through the alert
 * it raises, to the messages sent about it and the audit trail. An alert points to its rule and
 * its escalation policy by id, but carries its deliveries within itself, so whoever reads an alert
 * also has its sending record. Times are plain strings throughout. Apart from the channel list,
 * which exists at run time, everything here is a type and vanishes when the program runs, so
 * nothing checks these shapes in stored or received data.
 */
import type { IncidentDomain } from "../governance/index.ts";
import type { TrailEvent } from "../trail.ts";

export type AlertSeverity = "INFO" | "LOW" | "MEDIUM" | "HIGH" | "CRITICAL";
export type AlertStatus = "TRIGGERED" | "ACKNOWLEDGED" | "ESCALATED" | "RESOLVED" | "SUPPRESSED";

/** In the order in which they are listed. */
export const ALERT_CHANNELS = ["IN_APP", "EMAIL", "SMS", "WHATSAPP", "PUSH", "WEBHOOK"] as const;
/**
 * Derived from the list above, so a channel added there is at once allowed in steps,
 * configurations and deliveries.
 */
export type AlertChannel = (typeof ALERT_CHANNELS)[number];

/** Any other text is accepted and matches no check. */
export type AlertConditionType =
  | "COMPONENT_STATUS_DEGRADED"
  | "COMPONENT_STATUS_CRITICAL"
  | "COMPONENT_STATUS_ACTION_REQUIRED"
  | "PRODUCTION_CONFIG_MISSING"
  | "INTEGRATION_FAILURE_REPEATED"
  | "PAYMENT_WEBHOOK_FAILURE"
  | "SECURITY_AUDIT_WARNING"
  | "AUDIT_INTEGRITY_TAMPER"
  | "TENANT_ISOLATION_BREACH"
  | "LEGAL_COMPLIANCE_FAILURE"
  | "CUSTOMER_TRUST_FAILURE"
  | "WEBSITE_ROUTE_FAILURE"
  | "UNRESOLVED_CRITICAL_INCIDENT"
  | (string & {});

export interface AlertRule {
  id: string;
  name: string;
  description: string;
  conditionType: AlertConditionType;
  component: string;
  domain: IncidentDomain;
  severity: AlertSeverity;
  /** Stored only: repeats are absorbed by the open alert, and deliveries have their own limit. */
  cooldownMinutes: number;
  escalationPolicyId: string;
  isEnabled: boolean;
  tenantId: string;
  createdAt: string;
  updatedAt: string;
}

/**
 * Channels and recipients are two separate lists; the type does not say which recipient belongs to
 * which channel.
 */
export interface EscalationStep {
  stepNumber: number;
  /** Counted from the moment when the step before went out. */
  delayMinutes: number;
  channels: AlertChannel[];
  recipients: string[];
  targetRole?: string;
}

export interface EscalationPolicy {
  id: string;
  name: string;
  description: string;
  applicabilitySeverities: AlertSeverity[];
  cooldownMinutes: number;
  tenantId: string;
  steps: EscalationStep[];
  createdAt: string;
  updatedAt: string;
}

export interface ChannelConfig {
  channel: AlertChannel;
  isConfigured: boolean;
  providerName: string;
  status: "CONFIGURED" | "CONFIGURATION_REQUIRED";
  /** All that is kept of an address or token. */
  maskedEndpointOrTarget: string;
  updatedAt: string;
  tenantId: string;
}

/**
 * Retries are counted on the delivery, not on the alert, so one failing channel does not use up
 * the attempts of another.
 */
export interface AlertDelivery {
  id: string;
  alertId: string;
  channel: AlertChannel;
  status: "DELIVERED" | "SENT" | "SKIPPED" | "CONFIGURATION_REQUIRED" | "FAILED";
  recipient: string;
  attemptedAt: string;
  deliveredAt?: string;
  failureReason?: string;
  retryCount: number;
  maxRetries: number;
  providerRef?: string;
}

/**
 * The type does not tie `status` to the optional groups below: an alert marked RESOLVED without
 * `resolvedBy` or `resolvedAt` still compiles. Code that changes the status has to fill the
 * matching group itself.
 */
export interface OperationalAlert {
  id: string;
  ruleId: string;
  deduplicationKey: string;
  component: string;
  domain: IncidentDomain;
  severity: AlertSeverity;
  status: AlertStatus;
  title: string;
  message: string;
  details?: string;
  tenantId: string;
  detectedAt: string;
  lastOccurrenceAt: string;
  /**
   * Can run past the history, which is capped: after 25 occurrences this may say 25 while the
   * history has 20 entries.
   */
  occurrenceCount: number;
  /** Oldest first, the newest 20. */
  occurrenceHistory: { timestamp: string; message: string; metadata: { severity: AlertSeverity } }[];
  escalationPolicyId: string;
  escalationStepIndex: number;
  escalationDueAt?: string;
  lastEscalatedAt?: string;
  deliveries: AlertDelivery[];
  isProductionCritical: boolean;
  acknowledgedBy?: string;
  acknowledgedByName?: string;
  acknowledgedAt?: string;
  acknowledgmentNotes?: string;
  resolvedBy?: string;
  resolvedByName?: string;
  resolvedAt?: string;
  resolutionReason?: string;
  suppressedBy?: string;
  suppressedByName?: string;
  suppressedAt?: string;
  suppressedUntil?: string;
  suppressionReason?: string;
  linkedIncidentId?: string;
  correlationId?: string;
}

export interface AlertAuditEvent extends TrailEvent {
  alertId?: string;
  ruleId?: string;
}

export interface AlertStatistics {
  totalAlerts: number;
  activeAlerts: number;
  criticalAlerts: number;
  escalatedAlerts: number;
  acknowledgedAlerts: number;
  suppressedAlerts: number;
  resolvedAlerts: number;
  deliverySuccessCount: number;
  deliveryFailedCount: number;
  deliveryPendingConfigCount: number;
  lastUpdated: string;
}
