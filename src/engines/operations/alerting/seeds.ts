/** Rules, policies and channels that stand before anybody has set anything. */
import { PLATFORM } from "../actors.ts";
import type { IncidentDomain } from "../governance/index.ts";
import {
  ALERT_CHANNELS,
  type AlertConditionType,
  type AlertRule,
  type AlertSeverity,
  type ChannelConfig,
  type EscalationPolicy,
} from "./types.ts";

/** Whom the platform's own policies reach; an operator puts the real ones here. */
const people = {
  operations: "operations@platform.example",
  incidentLead: "incident-lead@platform.example",
  incidentLeadPhone: "+91 90000 00001",
  executives: "emergency@platform.example",
  supportLead: "support-lead@platform.example",
  secondTier: "support-tier2@platform.example",
};

/**
 * These ids tie the rule rows to the policies below. Seeded rules don't pass through createRule,
 * which would refuse an unknown policy, so a row has to use one of these two constants.
 */
const critical = "policy_critical_default";
const standard = "policy_standard_default";

/**
 * A function and not a constant, so each call builds new policies that can be changed without
 * touching a later set. Channels and recipients multiply when a step is delivered: the second
 * critical step has three channels and two recipients, which makes 3 × 2 = 6 notices, while its
 * first step makes 2 × 1 = 2. The delays within each policy rise from step to step, and the first
 * is 0 in both.
 */
export const seedPolicies = (now: string): EscalationPolicy[] => [
  {
    id: critical,
    name: "Default Critical Platform Escalation",
    description: "Immediate in-app and email alert, followed by WhatsApp/SMS, then emergency webhook.",
    applicabilitySeverities: ["HIGH", "CRITICAL"],
    cooldownMinutes: 15,
    tenantId: PLATFORM,
    steps: [
      {
        stepNumber: 1,
        delayMinutes: 0,
        channels: ["IN_APP", "EMAIL"],
        recipients: [people.operations],
        targetRole: "OPS_ENGINEER",
      },
      {
        stepNumber: 2,
        delayMinutes: 15,
        channels: ["IN_APP", "WHATSAPP", "SMS"],
        recipients: [people.incidentLeadPhone, people.incidentLead],
        targetRole: "INCIDENT_COMMANDER",
      },
      {
        stepNumber: 3,
        delayMinutes: 30,
        channels: ["IN_APP", "WEBHOOK"],
        recipients: [people.executives],
        targetRole: "VP_ENGINEERING",
      },
    ],
    createdAt: now,
    updatedAt: now,
  },
  {
    id: standard,
    name: "Standard Operational Alert Policy",
    description: "Standard in-app alerts with 60 minute email escalation.",
    applicabilitySeverities: ["INFO", "LOW", "MEDIUM"],
    cooldownMinutes: 30,
    tenantId: PLATFORM,
    steps: [
      {
        stepNumber: 1,
        delayMinutes: 0,
        channels: ["IN_APP"],
        recipients: [people.supportLead],
        targetRole: "SUPPORT_ENGINEER",
      },
      {
        stepNumber: 2,
        delayMinutes: 60,
        channels: ["IN_APP", "EMAIL"],
        recipients: [people.secondTier],
        targetRole: "SYS_ADMIN",
      },
    ],
    createdAt: now,
    updatedAt: now,
  },
];

/**
 * Looked up by channel in seedChannels. A channel added to ALERT_CHANNELS needs a name here as
 * well, or its seeded entry would have no providerName.
 */
const providers = {
  IN_APP: "Tolvenu Platform Internal Inbox",
  EMAIL: "SMTP/SES",
  SMS: "Twilio/Fast2SMS",
  WHATSAPP: "Meta Cloud API",
  PUSH: "FCM/WebPush",
  WEBHOOK: "External Webhook",
};

/**
 * Makes one entry for each channel under the platform's tenant. These are also what a delivery
 * falls back on when a tenant has stored nothing for a channel. With the seeds alone, an EMAIL
 * notice therefore finds isConfigured false and ends as CONFIGURATION_REQUIRED, until
 * updateChannelConfig stores a configured entry for the tenant or the platform.
 */
export const seedChannels = (now: string): ChannelConfig[] =>
  ALERT_CHANNELS.map((channel) => {
    // In-app notices need no outside provider, and a delivery lets them through without reading
    // this entry. The other channels start unconfigured.
    const isConfigured = channel === "IN_APP";
    return {
      channel,
      isConfigured,
      providerName: providers[channel],
      status: isConfigured ? "CONFIGURED" : "CONFIGURATION_REQUIRED",
      maskedEndpointOrTarget: isConfigured ? "internal://inapp-inbox" : "UNCONFIGURED",
      updatedAt: now,
      tenantId: PLATFORM,
    };
  });

/**
 * Values are matched by position, in the same order in which seedRules takes them apart. The
 * labels are not checked: id, name, component, policy and description are all plain strings, so
 * two of them swapped would still compile. Change the order here, in the rows and in seedRules
 * together.
 */
type RuleRow = [
  id: string,
  name: string,
  condition: AlertConditionType,
  component: string,
  domain: IncidentDomain,
  severity: AlertSeverity,
  cooldown: number,
  policy: string,
  description: string,
];

/**
 * Condition and domain decide what a row matches; its component is not compared with the item's
 * when rules are evaluated. Take rule_billing_webhook_failure: it goes through the BILLING items
 * and matches those whose component contains "webhook" and whose status is not HEALTHY. The alert
 * has severity HIGH and the title "Payment Webhook Processing Failure: " followed by the component
 * of the item found, not the one in the row.
 */
const ruleRows: RuleRow[] = [
  [
    "rule_core_platform_degraded",
    "Core Platform Storage or State Degraded",
    "COMPONENT_STATUS_DEGRADED",
    "Tenant & Storage Infrastructure",
    "CORE_PLATFORM",
    "CRITICAL",
    15,
    critical,
    "Triggers when core tenant state, database, or auth infrastructure enters DEGRADED state.",
  ],
  [
    "rule_security_tenant_breach",
    "Tenant Isolation Security Violation Attempt",
    "TENANT_ISOLATION_BREACH",
    "Multi-Tenant Security Boundary",
    "SECURITY_AUDIT",
    "CRITICAL",
    5,
    critical,
    "Triggers immediately upon detected cross-tenant access attempts or IDOR anomalies.",
  ],
  [
    "rule_audit_integrity_tamper",
    "Audit Log Integrity Tamper Anomaly",
    "AUDIT_INTEGRITY_TAMPER",
    "Tamper-Evident Audit Ledger",
    "SECURITY_AUDIT",
    "CRITICAL",
    10,
    critical,
    "Triggers if cryptographic or sequential log verification fails.",
  ],
  [
    "rule_billing_webhook_failure",
    "Payment Webhook Processing Failure",
    "PAYMENT_WEBHOOK_FAILURE",
    "Payment Gateway Webhook Listener",
    "BILLING",
    "HIGH",
    15,
    critical,
    "Triggers when the payment gateway's notices can't be verified or processed.",
  ],
  [
    "rule_legal_policy_missing",
    "Mandatory Legal Policy Version Missing",
    "LEGAL_COMPLIANCE_FAILURE",
    "Legal Policy Engine",
    "LEGAL_COMPLIANCE",
    "HIGH",
    60,
    standard,
    "Triggers when required DPDP / IT Act policy documents are missing or unversioned.",
  ],
  [
    "rule_customer_trust_grievance",
    "Customer Grievance Redressal Contact Unconfigured",
    "CUSTOMER_TRUST_FAILURE",
    "Customer Grievance Redressal Office",
    "CUSTOMER_TRUST",
    "MEDIUM",
    60,
    standard,
    "Triggers when mandatory statutory grievance officer email/phone is unconfigured.",
  ],
  [
    "rule_website_canonical_broken",
    "Public Website Route or SEO Canonical Broken",
    "WEBSITE_ROUTE_FAILURE",
    "Public Routing & SEO Infrastructure",
    "WEBSITE_SEO",
    "MEDIUM",
    60,
    standard,
    "Triggers when canonical base URL, robots.txt, or critical public routes fail diagnostics.",
  ],
  [
    "rule_integration_sync_failed",
    "External Integration Repeated Sync Failure",
    "INTEGRATION_FAILURE_REPEATED",
    "Integration Sync Dispatcher",
    "INTEGRATIONS",
    "HIGH",
    30,
    standard,
    "Triggers when an integration provider connection fails repeated data sync attempts.",
  ],
  [
    "rule_production_config_missing",
    "Production Environment Readiness Configuration Required",
    "PRODUCTION_CONFIG_MISSING",
    "Production Readiness Gateway",
    "COOKIE_ANALYTICS",
    "MEDIUM",
    60,
    standard,
    "Triggers when live domains or measurement credentials are set to staging placeholders.",
  ],
  [
    "rule_unresolved_critical_incident",
    "Unresolved Critical Incident Escalation",
    "UNRESOLVED_CRITICAL_INCIDENT",
    "Operational Incident Response Center",
    "CORE_PLATFORM",
    "CRITICAL",
    15,
    critical,
    "Triggers when an open critical incident remains unacknowledged beyond threshold.",
  ],
];

/**
 * Turns each row into a full rule, switched on and owned by the platform; the first row becomes a
 * rule with cooldownMinutes 15 and escalationPolicyId "policy_critical_default". Because of that
 * owner, evaluateRules takes them up for actors of platform scope, while an actor of another scope
 * gets only the rules of its own tenant. The checks in createRule don't run here, so the rows
 * themselves must keep to a filled name and component and a positive cooldown.
 */
export const seedRules = (now: string): AlertRule[] =>
  ruleRows.map(([id, name, conditionType, component, domain, severity, cooldownMinutes, policy, description]) => ({
    id,
    name,
    description,
    conditionType,
    component,
    domain,
    severity,
    cooldownMinutes,
    escalationPolicyId: policy,
    isEnabled: true,
    tenantId: PLATFORM,
    createdAt: now,
    updatedAt: now,
  }));
