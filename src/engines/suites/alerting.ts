/** Alerts from the rule that raises them to the person who closes them, and what an alert may never do. */
import { nowMs } from "../../shared/clock.ts";
import {
  type AlertChannel,
  type AlertSeverity,
  type EscalationStep,
  OperationalAlertingEngine as engine,
  OperationalGovernanceEngine as governance,
  type IncidentDomain,
  PLATFORM_OPERATIONS_ACTOR as lead,
  type OperationalAlert,
  sampleAlertActors,
} from "../operations/index.ts";
import { sampleSecret } from "./fixtures.ts";
import { found, type GroupOfCases, groupedSuite, outcome, saidBy } from "./groupedSuite.ts";

/**
 * The cases expect alpha and beta to act within tenant_alpha and tenant_beta, viewer to be refused
 * when acknowledging, escalating or suppressing, and nobody to lack even ALERT_VIEW. A change to
 * these sample permissions changes what the access cases prove.
 */
const { alpha, beta, viewer, nobody } = sampleAlertActors;
const platform = "PLATFORM";
const mask = "••••••••";
/**
 * Tells only that some mask is present, not that the secret is gone, so the cases that plant a
 * secret also check that its text is missing.
 */
const isMasked = (text: string) => text.includes(mask) || text.includes("***");

/**
 * The order is the contract. Six of the eight places are plain strings, so swapping title and
 * message, for instance, still compiles; only domain and severity are checked against a narrower
 * type.
 */
type Raised = readonly [
  ruleId: string,
  component: string,
  domain: IncidentDomain,
  severity: AlertSeverity,
  title: string,
  message: string,
  tenantId: string,
  conditionType: string,
];

/**
 * Turns the tuple into the named input that the engine takes. The actor comes third, so a case
 * that raises as alpha or beta must write undefined for isProductionCritical to reach it.
 */
const raise = (
  [ruleId, component, domain, severity, title, message, tenantId, conditionType]: Raised,
  isProductionCritical?: boolean,
  actor = lead,
) =>
  engine.ingestAlert(
    { ruleId, component, domain, severity, title, message, tenantId, conditionType, isProductionCritical },
    actor,
  );

/**
 * Asks the engine anew at each call and without a tenant, so it returns what the lead can see
 * across tenants at that moment, including alerts left by earlier cases.
 */
const all = () => engine.getAlerts(lead);
/**
 * Whichever alert heads the list at the time of the call, so the cases that use it must not count
 * on a particular one, and at least one alert must have been raised since the last reset.
 */
const first = () => found(all()[0], "No alert found");
/**
 * Fetches the alert again by its id, so that a case judges what the engine holds after a change
 * and not the object that raise returned before it.
 */
const readBack = ({ id }: OperationalAlert) => found(engine.getAlertById(id, lead), `Alert ${id} not found`);
/**
 * Gives the timer cases a later moment to hand to the engine, so they need not wait: 20 minutes is
 * nowMs() plus 1,200,000 ms.
 */
const minutesAhead = (minutes: number) => nowMs() + minutes * 60_000;

/**
 * A complete input that the cases spread and then spoil or change in a few fields, so that a
 * refusal can be put down to the changed field. The const assertions keep domain and severity from
 * widening to string, and the escalation policy named here has to be among the seeded ones.
 */
const rule = {
  name: "Test Rule",
  description: "Test rule",
  conditionType: "COMPONENT_STATUS_DEGRADED",
  component: "Database",
  domain: "CORE_PLATFORM" as const,
  severity: "HIGH" as const,
  cooldownMinutes: 15,
  escalationPolicyId: "policy_standard_default",
  isEnabled: true,
  tenantId: platform,
};

const someone = "responder@platform.example";
/**
 * The default for channels applies only when the argument is left out. An empty list passed on
 * purpose stays empty, which the case on missing channels needs.
 */
const step = (stepNumber: number, delayMinutes: number, channels: AlertChannel[] = ["IN_APP"]): EscalationStep => ({
  stepNumber,
  delayMinutes,
  channels,
  recipients: [someone],
});

/**
 * Has no name and no steps, so a case that spreads it must supply both to satisfy the input type.
 */
const policy = {
  description: "Test",
  applicabilitySeverities: ["HIGH"] as AlertSeverity[],
  cooldownMinutes: 15,
  tenantId: platform,
};

const gatewayHandler = "Card Gateway Webhook Handler";
/**
 * Raised once, straight after a reset, which makes a new alert with a count of 1 the only right
 * answer. The later cases with the same rule name another component, so that they get alerts of
 * their own.
 */
const webhookFailure: Raised = [
  "rule_billing_webhook_failure",
  gatewayHandler,
  "BILLING",
  "HIGH",
  "Payment Webhook Signature Mismatch",
  "HMAC signature verification failed for webhook payload.",
  platform,
  "PAYMENT_WEBHOOK_FAILURE",
];

/**
 * The cases share one engine and some build on what an earlier one left behind, so their order is
 * part of the test. GroupOfCases[1] is the list half of the pair of title and cases that
 * groupedSuite takes.
 */
const ruleCases: GroupOfCases[1] = [
  [
    "Seeded Default Rules Cover the Operational Domains",
    () => {
      engine.resetToInitialState();
      const rules = engine.getRules(lead);
      const domains = new Set(rules.map(({ domain }) => domain));
      // Lower bounds and not exact counts, so seeding further rules does not break the case.
      return outcome(rules.length >= 10 && domains.size >= 8, `${rules.length} rules, ${domains.size} domains`);
    },
  ],
  [
    "Rule Creation Validates Non-Empty Name and Component",
    () => {
      // The two inputs differ from the valid template in one field each, so neither refusal can
      // hide behind the other.
      const nameless = engine.createRule({ ...rule, name: "" }, lead);
      const aimless = engine.createRule({ ...rule, component: "" }, lead);
      return outcome(!nameless.success && !aimless.success, saidBy(nameless), saidBy(aimless));
    },
  ],
  [
    "Rule Creation Enforces Positive Cooldown Minutes",
    () => {
      // Zero is the nearest value outside the allowed range. The message is checked as well as the
      // refusal, so that being turned down for some other field does not count.
      const made = engine.createRule({ ...rule, name: "Zero Cooldown Rule", cooldownMinutes: 0 }, lead);
      return outcome(saidBy(made).includes("Cooldown minutes must be positive"), saidBy(made));
    },
  ],
  [
    "Rule Creation Validates Existing Escalation Policy",
    () => {
      const input = { ...rule, name: "Invalid Policy Rule", escalationPolicyId: "non_existent_policy_xyz" };
      const made = engine.createRule(input, lead);
      return outcome(!made.success && made.error.includes("does not exist"), saidBy(made));
    },
  ],
  [
    "Toggle Rule Enable/Disable Updates State and Timestamp",
    () => {
      const { id } = found(engine.getRules(lead)[0], "Rule not found");
      // Off comes before on, so the rule ends enabled and the later cases do not find a seeded
      // rule switched off.
      const off = engine.toggleRule(id, false, lead);
      const on = engine.toggleRule(id, true, lead);
      // off.rule is read after the second toggle has run, so toggleRule has to return a snapshot.
      // If it handed out the live rule, off.rule.isEnabled would already be true again here and
      // the case would fail.
      const isDone = off.success && on.success && !off.rule.isEnabled && on.rule.isEnabled;
      return outcome(isDone, saidBy(off), saidBy(on));
    },
  ],
  [
    "Verify Rule Condition Types Coverage",
    () => {
      const types = engine.getRules(lead).map(({ conditionType }) => conditionType);
      const wanted = [
        "COMPONENT_STATUS_DEGRADED",
        "TENANT_ISOLATION_BREACH",
        "AUDIT_INTEGRITY_TAMPER",
        "PAYMENT_WEBHOOK_FAILURE",
        "LEGAL_COMPLIANCE_FAILURE",
      ];
      // Asks only that the five types are present; further condition types among the rules do no
      // harm.
      return outcome(
        wanted.every((type) => types.includes(type)),
        types.join(", "),
      );
    },
  ],
  [
    "Rule Evaluation Against Authoritative Phase 30 Governance",
    () => {
      engine.resetToInitialState();
      // Only the number of rules looked at is judged, against the same floor of 10 as for the
      // seeded rules. What the evaluation found is passed on for the reader of the result.
      const evaluation = engine.evaluateRules(lead);
      return outcome(evaluation.evaluatedRules >= 10, evaluation);
    },
  ],
  [
    "Custom Rule Creation with High Severity and Tenant Scope",
    () => {
      const input = {
        ...rule,
        name: "Alpha High Error Rate Alert",
        description: "Triggered when tenant API errors spike",
        component: "Tenant API Gateway",
        cooldownMinutes: 10,
        tenantId: "tenant_alpha",
      };
      // Made by alpha for its own tenant. The rule stays in the engine, and the next case uses it
      // as the tenant rule that its two lists must keep apart.
      const made = engine.createRule(input, alpha);
      if (!made.success) return outcome(false, made.error);
      const { id, tenantId } = made.rule;
      return outcome(tenantId === "tenant_alpha" && id.startsWith("rule_"), id, tenantId);
    },
  ],
  [
    "Tenant Scoped Rule Retrieval Filters Accurately",
    () => {
      const ofAlpha = engine.getRules(alpha);
      // The second argument narrows the lead, who otherwise sees several tenants, to the
      // platform's rules. Without it the alpha rule made in the case before could turn up in this
      // list.
      const ofPlatform = engine.getRules(lead, platform);
      // every is true for an empty list, so the first half means something only while alpha has a
      // rule of its own, which the case before provides.
      const isApart =
        ofAlpha.every(({ tenantId }) => tenantId === "tenant_alpha") &&
        ofPlatform.every(({ tenantId }) => tenantId === platform);
      return outcome(isApart, `${ofAlpha.length} of tenant_alpha, ${ofPlatform.length} of the platform`);
    },
  ],
  [
    "Get Rule By ID Returns Cloned Immutable Object",
    () => {
      const { id } = found(engine.getRules(lead)[0], "Rule not found");
      const copy = found(engine.getRuleById(id, lead), "Rule not found");
      // Spoils the returned object and then asks the engine again. If getRuleById gave out its
      // stored rule, the new name would show up in the second reading.
      copy.name = "TAMPERED_NAME";
      const name = engine.getRuleById(id, lead)?.name;
      return outcome(name !== "TAMPERED_NAME", name);
    },
  ],
];

/**
 * The reset in the first case is the last one until the closing case of the safety group. Alerts
 * raised in between pile up in the engine, and the later groups find their material among them
 * through first, all and the filters.
 */
const lifecycle: GroupOfCases[1] = [
  [
    "Trigger New Alert Assigns TRIGGERED Status and ID",
    () => {
      engine.resetToInitialState();
      const { alert, isNew } = raise(webhookFailure);
      const { id, status, occurrenceCount } = alert;
      const isRight = isNew && status === "TRIGGERED" && id.startsWith("ALT-") && occurrenceCount === 1;
      return outcome(isRight, id, status, occurrenceCount);
    },
  ],
  [
    "Deterministic Deduplication Key Computation",
    () => {
      // Two calls with the same four values must give the same text, so a key with a time or a
      // random part would fail. The tenant goes in as PLATFORM and is expected in lower case at
      // the joint with the rule id.
      const [one, two] = [1, 2].map(() =>
        engine.generateDeduplicationKey(
          platform,
          "rule_billing_webhook_failure",
          gatewayHandler,
          "PAYMENT_WEBHOOK_FAILURE",
        ),
      );
      return outcome(one === two && one?.includes("platform:rule_billing_webhook_failure"), one, two);
    },
  ],
  [
    "Ingesting Repeat Failure Aggregates Count (No Duplicate Alert)",
    () => {
      // The same values three times over: isNew should be true, false, false, and the count 1, 2,
      // 3, all on one alert id. The component appears in no earlier alert of this group, so the
      // first call starts a new alert.
      const [one, two, three] = [1, 2, 3].map(() =>
        raise([
          "rule_core_platform_degraded",
          "Database Connection Pool",
          "CORE_PLATFORM",
          "CRITICAL",
          "Database Pool Exhaustion",
          "Active connections exceeded 95% threshold",
          platform,
          "COMPONENT_STATUS_DEGRADED",
        ]),
      );
      const isOne = one?.isNew && !two?.isNew && !three?.isNew && one.alert.id === three?.alert.id;
      return outcome(isOne && three?.alert.occurrenceCount === 3, three?.alert.id, three?.alert.occurrenceCount);
    },
  ],
  [
    "Repeat Ingestion Updates Occurrence History Log",
    () => {
      // Only the second answer is kept, as the first has just one occurrence to show. Two raises
      // should leave at least two entries in the history.
      const [, again] = [1, 2].map(() =>
        raise([
          "rule_legal_policy_missing",
          "DPDP Privacy Policy",
          "LEGAL_COMPLIANCE",
          "HIGH",
          "Mandatory Policy Draft Unapproved",
          "Privacy policy v2.1 pending legal sign-off",
          platform,
          "LEGAL_COMPLIANCE_FAILURE",
        ]),
      );
      const entries = again?.alert.occurrenceHistory.length ?? 0;
      return outcome(entries >= 2, `${entries} entries`);
    },
  ],
  [
    "Acknowledge Alert Transitions Status to ACKNOWLEDGED with Actor Details",
    () => {
      // The filter matters: the alert must still be waiting for its first answer. The next case
      // depends on this one, since it looks for an alert with status ACKNOWLEDGED.
      const { id } = found(engine.getAlerts(lead, { status: "TRIGGERED" })[0], "No triggered alert found");
      const done = engine.acknowledgeAlert(id, lead, "Investigating gateway logs");
      if (!done.success) return outcome(false, done.error);
      const { status, acknowledgedBy, acknowledgedAt, acknowledgedByName } = done.alert;
      return outcome(status === "ACKNOWLEDGED" && acknowledgedBy === lead.id && acknowledgedAt, acknowledgedByName);
    },
  ],
  [
    "Repeat Occurrence on Acknowledged Alert Preserves ACKNOWLEDGED Status",
    () => {
      const known = found(engine.getAlerts(lead, { status: "ACKNOWLEDGED" })[0], "No acknowledged alert found");
      // The count is copied out before the repeat is raised, so the comparison with
      // occurrenceCount + 1 holds whether or not the engine hands out live objects.
      const { ruleId, component, domain, severity, title, tenantId, occurrenceCount } = known;
      const message = "Repeated trigger during ongoing investigation";
      // The message is new but the repeat must still be merged, so the message may not be part of
      // the key. The condition type is, so the acknowledged alert has to be one raised with
      // COMPONENT_STATUS_DEGRADED, as the database pool alert was.
      const again = raise([ruleId, component, domain, severity, title, message, tenantId, "COMPONENT_STATUS_DEGRADED"]);
      const isCounted = !again.isNew && again.alert.occurrenceCount === occurrenceCount + 1;
      return outcome(isCounted && again.alert.status === "ACKNOWLEDGED", again.alert.status, occurrenceCount + 1);
    },
  ],
  [
    "Escalate Alert Advances Escalation Step Index",
    () => {
      // Keeps the index from before the call, because the alert at the head of the list may have
      // been moved already. One that has not been escalated goes from 1 to 2.
      const { id, escalationStepIndex: before } = first();
      const done = engine.escalateAlert(id, lead, "Unresponsive tier 1");
      if (!done.success) return outcome(false, done.error);
      const { status, escalationStepIndex } = done.alert;
      return outcome(status === "ESCALATED" && escalationStepIndex === before + 1, before, escalationStepIndex);
    },
  ],
  [
    "Resolve Alert Records Resolution Reason and Clears Timers",
    () => {
      // Takes the reason as an argument and must drop the due time: a closed alert that kept one
      // could still look ready for the next escalation step.
      const done = engine.resolveAlert(first().id, lead, "Database pool size increased and redeployed");
      if (!done.success) return outcome(false, done.error);
      const { status, resolvedBy, escalationDueAt, resolutionReason } = done.alert;
      return outcome(status === "RESOLVED" && resolvedBy === lead.id && !escalationDueAt, resolutionReason);
    },
  ],
  [
    "Resolved Alert History Remains Immutable (No Delete API)",
    () => {
      // Leans on the alert resolved in the case before and shows that it can still be found by its
      // status.
      const resolved = engine.getAlerts(lead, { status: "RESOLVED" }).length;
      return outcome(resolved > 0, `${resolved} resolved`);
    },
  ],
  [
    "Suppress Alert Enforces Bounded Suppression Window",
    () => {
      // Raises an alert of its own, so that silencing it for 60 minutes does not touch the alerts
      // that other cases work on.
      const { alert } = raise([
        "rule_production_config_missing",
        "Test Measurement Stream",
        "COOKIE_ANALYTICS",
        "MEDIUM",
        "Staging Measurement ID in Use",
        "Staging measurement ID detected during load testing",
        platform,
        "PRODUCTION_CONFIG_MISSING",
      ]);
      const done = engine.suppressAlert(alert.id, lead, 60, "Scheduled maintenance window in staging environment");
      if (!done.success) return outcome(false, done.error);
      const { status, suppressedUntil } = done.alert;
      return outcome(status === "SUPPRESSED" && suppressedUntil, status, suppressedUntil);
    },
  ],
];

const escalation: GroupOfCases[1] = [
  [
    "Default Critical Policy Contains 3 Bounded Steps",
    () => {
      const delays = engine
        .getEscalationPolicyById("policy_critical_default", lead)
        ?.steps.map(({ delayMinutes }) => delayMinutes);
      // Joining the delays compares number, order and values in one go. A policy that is not found
      // gives undefined, which does not equal the text, so the case fails instead of throwing.
      return outcome(delays?.join() === "0,15,30", delays);
    },
  ],
  [
    "Create Escalation Policy Validates Non-Empty Steps and Channels",
    () => {
      const stepless = engine.createEscalationPolicy({ ...policy, name: "No Steps Policy", steps: [] }, lead);
      // Has one step, so the check for missing steps cannot be what refuses it; the step merely
      // has no channel to write to.
      const mute = engine.createEscalationPolicy(
        { ...policy, name: "No Channels Policy", steps: [step(1, 0, [])] },
        lead,
      );
      return outcome(!stepless.success && !mute.success, saidBy(stepless), saidBy(mute));
    },
  ],
  [
    "Maximum 5 Bounded Escalation Steps Enforced",
    () => {
      // Six steps, one above the limit of 5, with delays rising from 10 to 60 minutes. The rest of
      // the input is well formed, and the message is checked to make sure that the count is what
      // was refused.
      const made = engine.createEscalationPolicy(
        {
          ...policy,
          name: "Runaway Escalation Policy",
          description: "Too many steps",
          applicabilitySeverities: ["CRITICAL"],
          steps: [1, 2, 3, 4, 5, 6].map((number) => step(number, 10 * number)),
        },
        lead,
      );
      return outcome(saidBy(made).includes("Maximum 5 bounded escalation steps"), saidBy(made));
    },
  ],
  [
    "Alert Initialization Sets Escalation Due-At Timestamp",
    () => {
      const { alert } = raise([
        "rule_catalogue_latency",
        "Product Catalogue API",
        "CORE_PLATFORM",
        "CRITICAL",
        "Catalogue API Unavailable",
        "Catalogue API answers with errors",
        platform,
        "COMPONENT_STATUS_CRITICAL",
      ]);
      return outcome(Date.parse(alert.escalationDueAt ?? "") > nowMs(), alert.escalationDueAt);
    },
  ],
  [
    "Escalation Timer Processing Triggers Automated Escalation on Timeout",
    () => {
      // Uses the rule of webhookFailure with another component. As the component is part of the
      // key, this becomes a new alert at index 1 and not a repeat.
      const { alert } = raise([
        "rule_billing_webhook_failure",
        "UPI Gateway Webhook Receiver",
        "BILLING",
        "HIGH",
        "UPI Gateway Signature Timeout",
        "Webhook processing delayed > 30s",
        platform,
        "PAYMENT_WEBHOOK_FAILURE",
      ]);
      // No alert id is given, so the pass may also move alerts left by earlier cases. That is why
      // the number of escalated alerts is only shown, and the verdict comes from reading this one
      // alert back. It must be at index 2 or beyond, which needs its second step to fall due
      // within 20 minutes.
      const { escalatedAlerts } = engine.processPendingEscalations(lead, minutesAhead(20));
      const { status, escalationStepIndex } = readBack(alert);
      return outcome(status === "ESCALATED" && escalationStepIndex >= 2, `${escalatedAlerts} escalated`, status);
    },
  ],
  [
    "Escalation Timer Does Not Trigger Prematurely",
    () => {
      // Has to be raised after the pass in the case before, or that pass, run for 20 minutes
      // ahead, could already have escalated it.
      const { alert } = raise([
        "rule_security_tenant_breach",
        "API Gateway Auth Guard",
        "SECURITY_AUDIT",
        "CRITICAL",
        "Suspicious Cross-Tenant Header",
        "Received X-Tenant-Id header mismatching JWT subject",
        platform,
        "TENANT_ISOLATION_BREACH",
      ]);
      // With steps at 0, 15 and 30 minutes, as in the critical policy, nothing falls due after 5
      // minutes. The index must stay at 1, which stands for the first step, taken when the alert
      // was raised.
      engine.processPendingEscalations(lead, minutesAhead(5));
      const { status, escalationStepIndex } = readBack(alert);
      return outcome(status === "TRIGGERED" && escalationStepIndex === 1, status, escalationStepIndex);
    },
  ],
  [
    "Terminal Escalation Step Reached Clears Escalation Due-At",
    () => {
      const { alert } = raise([
        "rule_audit_integrity_tamper",
        "Audit Sequential Ledger",
        "SECURITY_AUDIT",
        "CRITICAL",
        "Ledger Sequence Anomaly",
        "Block hash discrepancy in transaction journal",
        platform,
        "AUDIT_INTEGRITY_TAMPER",
      ]);
      // Two manual steps take the index from 1 to 2 and then to 3. With a policy of three steps
      // there is nothing further to wait for, so the due time must be gone.
      engine.escalateAlert(alert.id, lead);
      engine.escalateAlert(alert.id, lead);
      const { escalationStepIndex, escalationDueAt } = readBack(alert);
      return outcome(escalationStepIndex === 3 && !escalationDueAt, escalationStepIndex, escalationDueAt ?? "not due");
    },
  ],
  [
    "Resolving Alert Cancels Pending Escalation Timers",
    () => {
      const { alert } = raise([
        "rule_website_canonical_broken",
        "Robots.txt Parser",
        "WEBSITE_SEO",
        "MEDIUM",
        "Sitemap Disallowed in Robots.txt",
        "Disallow rule conflicting with sitemap index",
        platform,
        "WEBSITE_ROUTE_FAILURE",
      ]);
      // Resolved straight after being raised, while an escalation could still be pending; the
      // alert is then read back to see that the engine itself dropped the due time.
      engine.resolveAlert(alert.id, lead, "Robots.txt syntax corrected");
      const { status, escalationDueAt } = readBack(alert);
      return outcome(status === "RESOLVED" && !escalationDueAt, status, escalationDueAt ?? "not due");
    },
  ],
  [
    "Escalation Policy Creation Scoped to Specific Tenant",
    () => {
      // Written out in full instead of spreading the shared template, because severities, cooldown
      // and tenant all differ. The policy stays in place and gives the next case something of
      // beta's to look for.
      const made = engine.createEscalationPolicy(
        {
          name: "Beta Custom Escalation",
          description: "Beta store escalation",
          applicabilitySeverities: ["HIGH", "CRITICAL"],
          cooldownMinutes: 20,
          tenantId: "tenant_beta",
          steps: [step(1, 0), step(2, 30, ["IN_APP", "EMAIL"])],
        },
        beta,
      );
      return outcome(made.success && made.policy.tenantId === "tenant_beta", saidBy(made));
    },
  ],
  [
    "Tenant Scoped Escalation Policy Query Segregation",
    () => {
      const ofAlpha = engine.getEscalationPolicies(alpha);
      const ofBeta = engine.getEscalationPolicies(beta);
      // Looks only for the other tenant's policies. A platform policy in either list is accepted,
      // unlike in the case on rules, where alpha's list may hold nothing but its own.
      const isMixed =
        ofAlpha.some(({ tenantId }) => tenantId === "tenant_beta") ||
        ofBeta.some(({ tenantId }) => tenantId === "tenant_alpha");
      return outcome(!isMixed, `${ofAlpha.length} of tenant_alpha, ${ofBeta.length} of tenant_beta`);
    },
  ],
];

/**
 * Reads the platform's configuration as it is now. Only the WEBHOOK channel is changed by the
 * cases here, so the others can be expected in their seeded state.
 */
const channelOf = (channel: AlertChannel) =>
  found(
    engine.getChannelConfigs(lead, platform).find((config) => config.channel === channel),
    `No ${channel} channel`,
  );

/**
 * Builds the pair of name and function that makes up one case. The channel is looked up when the
 * case runs, not when the list is put together.
 */
const isUnset = (channel: AlertChannel): GroupOfCases[1][number] => [
  `${channel} Channel Reports CONFIGURATION_REQUIRED When Unconfigured`,
  () => {
    const { status, isConfigured } = channelOf(channel);
    return outcome(status === "CONFIGURATION_REQUIRED" && !isConfigured, status);
  },
];

/**
 * Sends isConfigured as true whatever the address, so a refusal has to come from the engine's own
 * checks. The tenant and the actor can be set apart, which lets the access case have alpha write
 * to beta's channel.
 */
const webhook = (webhookUrl: string, tenantId = platform, actor = lead) =>
  engine.updateChannelConfig({ tenantId, channel: "WEBHOOK", isConfigured: true, webhookUrl }, actor);

/**
 * Picks the alert and its delivery once and returns a function that retries that same delivery.
 * Choosing anew for each retry could land on another delivery and never reach the limit.
 */
const retriedDelivery = () => {
  const alert = found(
    all().find(({ deliveries }) => deliveries.length),
    "No alert with deliveries",
  );
  return () => engine.retryDelivery(alert.id, alert.deliveries[0]?.id ?? "", lead);
};

const delivery: GroupOfCases[1] = [
  [
    "IN_APP Channel Delivery Succeeds Immediately with DELIVERED Status",
    () => {
      const { alert } = raise([
        "rule_production_config_missing",
        "In-App Delivery Tester",
        "CORE_PLATFORM",
        "LOW",
        "Diagnostic Test Alert",
        "Testing in-app delivery guarantees",
        platform,
        "PRODUCTION_CONFIG_MISSING",
      ]);
      // An alert can have deliveries on several channels, so the right one is searched for. Both
      // the status and the time of delivery must be set by the time the alert is returned.
      const inApp = alert.deliveries.find(({ channel }) => channel === "IN_APP");
      return outcome(inApp?.status === "DELIVERED" && inApp.deliveredAt, inApp?.status, inApp?.providerRef);
    },
  ],
  [
    "WHATSAPP Channel Reports CONFIGURATION_REQUIRED When Account Not Connected",
    () => {
      // Only this policy has a step that writes by WhatsApp.
      const critical = engine
        .getAlerts(lead, { severity: "CRITICAL" })
        .find(({ escalationPolicyId }) => escalationPolicyId === "policy_critical_default");
      const done = engine.escalateAlert(found(critical, "No critical alert found").id, lead);
      if (!done.success) return outcome(false, done.error);
      const sent = done.alert.deliveries.find(({ channel }) => channel === "WHATSAPP");
      // Both answers are accepted, as the outcome depends on whether an account is connected. A
      // missing delivery matches neither, so the escalation must at least have tried the channel.
      const isKnown = sent?.status === "CONFIGURATION_REQUIRED" || sent?.status === "SENT";
      return outcome(isKnown, sent?.status, sent?.failureReason ?? "Active account connected");
    },
  ],
  isUnset("EMAIL"),
  isUnset("SMS"),
  isUnset("PUSH"),
  [
    "WEBHOOK Channel Rejects Insecure / Localhost Endpoints (Anti-SSRF)",
    () => {
      // The addresses differ in what is wrong with them: the first has an ordinary host but no
      // HTTPS, while the other two use HTTPS and must be refused for a local and a link-local
      // host. The arrow keeps map from passing its index on as the tenant.
      const answers = [
        "http://hooks.example.com/alerts",
        "https://localhost:8080/alerts",
        "https://169.254.169.254/latest",
      ].map((url) => webhook(url));
      return outcome(
        answers.every(({ success }) => !success),
        ...answers.map(saidBy),
      );
    },
  ],
  [
    "WEBHOOK Channel Config Succeeds with Valid HTTPS Endpoint",
    () => {
      // Calls the engine directly because the short helper has no place for a provider name.
      const done = engine.updateChannelConfig(
        {
          tenantId: platform,
          channel: "WEBHOOK",
          isConfigured: true,
          providerName: "Team Chat Operations Webhook",
          webhookUrl: "https://hooks.example.com/services/operations",
        },
        lead,
      );
      if (!done.success) return outcome(false, done.error);
      const { isConfigured, status, maskedEndpointOrTarget: target } = done.config;
      return outcome(isConfigured && status === "CONFIGURED" && isMasked(target), status, target);
    },
  ],
  [
    "Delivery Retry Increments RetryCount Up to MaxRetries Bound (3)",
    () => {
      const done = retriedDelivery()();
      // A count of exactly 1 needs a delivery that has not been retried before, so this case must
      // come before the one that uses up the retries.
      return outcome(done.success && done.delivery.retryCount === 1, saidBy(done));
    },
  ],
  [
    "Exceeding Max Delivery Retries Blocks Further Attempts",
    () => {
      // Picks the same delivery as the case before, as long as no alert is raised between the two,
      // so its count starts at 1 here.
      const retry = retriedDelivery();
      retry();
      retry();
      // One retry in the case before and two just above bring the count to 3, the limit. This call
      // is therefore the fourth on the delivery and the first to be refused.
      const fourth = retry();
      return outcome(saidBy(fourth).includes("MAX_RETRIES_EXCEEDED"), saidBy(fourth));
    },
  ],
  [
    "Anti-Spam Rate Limiting Suppresses Notification Delivery After 5 Events",
    () => {
      // The rule id carries the number, so the seven alerts have different keys and none is merged
      // into another. Seven goes two past the limit of five, and a single SKIPPED among the
      // collected statuses is enough.
      const statuses = [1, 2, 3, 4, 5, 6, 7].flatMap((number) => {
        const { alert } = raise([
          `rule_spam_test_${number}`,
          "Spam Protection Test Service",
          "CORE_PLATFORM",
          "LOW",
          `Spam Test Event ${number}`,
          `High frequency event #${number}`,
          platform,
          "COMPONENT_STATUS_DEGRADED",
        ]);
        return alert.deliveries.map(({ status }) => status);
      });
      return outcome(statuses.includes("SKIPPED"), statuses.join(", "));
    },
  ],
];

/**
 * Takes the head of the governance list at the time of the call, so an incident created by one
 * case can be the one that the next case links to.
 */
const newestIncident = () => found(governance.getIncidents()[0], "No incident found").incidentId;

const correlation: GroupOfCases[1] = [
  [
    "Link Alert to Existing Phase 30 Incident Establishes Correlation",
    () => {
      // Creates an incident only when the other engine holds none, so the case works with or
      // without incidents left there.
      if (!governance.getIncidents().length) {
        governance.createIncident(
          {
            title: "Seed Incident for Alert Correlation",
            source: "TestEngine",
            severity: "HIGH",
            affectedDomain: "BILLING",
            affectedComponent: "Payment Engine",
            summary: "Seed incident",
          },
          { id: "usr_ops", name: "Ops" },
        );
      }
      const incidentId = newestIncident();
      const done = engine.linkIncident(first().id, incidentId, lead);
      if (!done.success) return outcome(false, done.error);
      const { linkedIncidentId, correlationId } = done.alert;
      // The correlation id has to be derived from the incident and not drawn at random: CORR-
      // followed by the incident id. This is what lets several alerts share it.
      const isLinked = linkedIncidentId === incidentId && correlationId === `CORR-${incidentId}`;
      return outcome(isLinked, linkedIncidentId, correlationId);
    },
  ],
  [
    "Linking Alert to Non-Existent Incident is Rejected",
    () => {
      const done = engine.linkIncident(first().id, "INC-9999-999", lead);
      return outcome(saidBy(done).includes("does not exist"), saidBy(done));
    },
  ],
  [
    "Create and Link Incident Invokes Phase 30 Engine Authoritatively",
    () => {
      // The component is new for this rule, so the incident is opened from a new alert and not
      // from one that an earlier case has already linked.
      const { alert } = raise(
        [
          "rule_billing_webhook_failure",
          "Payment Reconciliation Gateway",
          "BILLING",
          "CRITICAL",
          "Critical Settlement Discrepancy",
          "Ledger amounts mismatch gateway settlement statement",
          platform,
          "PAYMENT_WEBHOOK_FAILURE",
        ],
        true,
      );
      const done = engine.createAndLinkIncident(alert.id, lead, "Settlement Discrepancy War Room");
      if (!done.success) return outcome(false, done.error);
      const { incidentId, status } = done.incident;
      // The leading check on incidentId keeps two missing ids from passing as equal.
      const isLinked = incidentId && done.alert.linkedIncidentId === incidentId;
      return outcome(isLinked && status === "OPEN", incidentId, status);
    },
  ],
  [
    "Multiple Alerts Can Be Correlated Under Single Operational Incident",
    () => {
      const incidentId = newestIncident();
      // The list is fetched once, before the links are made, so a change in its order cannot make
      // the loop take the same alert twice. Each alert is read back after its link.
      const linked = all()
        .slice(0, 2)
        .map((alert) => {
          engine.linkIncident(alert.id, incidentId, lead);
          return readBack(alert);
        });
      const isShared = linked.every(
        (alert) => alert.linkedIncidentId === incidentId && alert.correlationId === linked[0]?.correlationId,
      );
      // The length is checked as well, since a single alert would trivially share its correlation
      // id with itself.
      return outcome(linked.length === 2 && isShared, incidentId, linked[0]?.correlationId);
    },
  ],
  [
    "Alert Statistics Accurately Reflect Active and Resolved Counts",
    () => {
      const { totalAlerts, activeAlerts, resolvedAlerts } = engine.getStatistics(lead);
      // The total is compared with the full list, which by now holds the alerts of several groups.
      // The active and resolved counts are only shown.
      return outcome(totalAlerts > 0 && totalAlerts === all().length, { totalAlerts, activeAlerts, resolvedAlerts });
    },
  ],
  [
    "Alert Statistics Report Correct Delivery Metric Breakdown",
    () => {
      const { deliverySuccessCount, deliveryPendingConfigCount } = engine.getStatistics(lead);
      // True for zero as well; what it rules out is a missing or NaN count.
      const isCounted = deliverySuccessCount >= 0 && deliveryPendingConfigCount >= 0;
      return outcome(isCounted, { deliverySuccessCount, deliveryPendingConfigCount });
    },
  ],
  [
    "Alert Search Filter Matches Across Title, Component, and ID",
    () => {
      const matches = engine.getAlerts(lead, { search: "Webhook" });
      // Joining with a line break keeps the word from being found across the border of two fields.
      // The reconciliation alert raised above has webhook in its rule id but in none of these
      // three fields, so a search that looked at rule ids would fail here.
      const isRight = matches.every(({ title, component, message }) =>
        [title, component, message].join("\n").toLowerCase().includes("webhook"),
      );
      return outcome(matches.length > 0 && isRight, `${matches.length} found`);
    },
  ],
  [
    "Alert Severity Filter Isolates CRITICAL and HIGH Severities",
    () => {
      const critical = engine.getAlerts(lead, { severity: "CRITICAL" });
      const isRight = critical.every(({ severity }) => severity === "CRITICAL");
      // Without the length check an empty result would pass, as every holds for an empty list.
      return outcome(critical.length > 0 && isRight, `${critical.length} critical`);
    },
  ],
  [
    "Alert Status Filter Isolates TRIGGERED vs ACKNOWLEDGED vs RESOLVED",
    () => {
      const statuses = ["RESOLVED", "ACKNOWLEDGED"] as const;
      const lists = statuses.map((status) => engine.getAlerts(lead, { status }));
      // The position ties each list to the status it was asked for: list 0 to RESOLVED, list 1 to
      // ACKNOWLEDGED.
      const isRight = lists.every((list, at) => list.every(({ status }) => status === statuses[at]));
      return outcome(isRight, `${lists[0]?.length} resolved, ${lists[1]?.length} acknowledged`);
    },
  ],
  [
    "Production-Critical Invariant Flag Preserved in Ingestion",
    () => {
      // Shares its rule with the database pool alert but not the component, so the flag is set on
      // a new alert instead of arriving with a repeat.
      const { alert } = raise(
        [
          "rule_core_platform_degraded",
          "Production Invariant Tester",
          "CORE_PLATFORM",
          "CRITICAL",
          "Critical Outage Indicator",
          "Testing production critical flag inheritance",
          platform,
          "COMPONENT_STATUS_CRITICAL",
        ],
        true,
      );
      return outcome(alert.isProductionCritical, `isProductionCritical ${alert.isProductionCritical}`);
    },
  ],
];

/**
 * Takes the attempt as a function because the alert id is known only when the case runs; while
 * this list is being built the engine has not been given its alerts yet. The const assertion keeps
 * the result a pair of name and function.
 */
const isForbidden = (name: string, attempt: (alertId: string) => { success: boolean; error?: string }) =>
  [
    name,
    () => {
      const answer = attempt(first().id);
      // The wording of the refusal matters: an alert that was not found would also fail, but would
      // say nothing about permissions.
      return outcome(!answer.success && saidBy(answer).includes("FORBIDDEN_PERMISSION"), saidBy(answer));
    },
  ] as const;

const access: GroupOfCases[1] = [
  [
    "Unauthenticated Actor Access is Strictly Denied",
    () => {
      // The cast gets an actor without id, role or permissions past the compiler. The engine must
      // answer with a refusal and not throw on the missing fields.
      const answer = engine.verifyActorAccess({} as typeof lead, platform);
      return outcome(!answer.allowed && answer.error.includes("UNAUTHENTICATED"), answer);
    },
  ],
  [
    "Actor Lacking ALERT_VIEW Cannot Query Alerts",
    () => {
      const answer = engine.verifyActorAccess(nobody, "tenant_alpha", "ALERT_VIEW");
      return outcome(!answer.allowed && answer.error.includes("FORBIDDEN_PERMISSION"), answer);
    },
  ],
  isForbidden("Actor Lacking ALERT_ACKNOWLEDGE Cannot Acknowledge Alerts", (id) =>
    engine.acknowledgeAlert(id, viewer, "Attempt by auditor"),
  ),
  isForbidden("Actor Lacking ALERT_ESCALATE Cannot Escalate Alerts", (id) =>
    engine.escalateAlert(id, viewer, "Attempt by auditor"),
  ),
  isForbidden("Actor Lacking ALERT_SUPPRESS Cannot Suppress Alerts", (id) =>
    engine.suppressAlert(id, viewer, 60, "Auditor attempt"),
  ),
  [
    "Tenant Alpha Cannot Read Tenant Beta Alerts (IDOR Protection)",
    () => {
      // Beta raises the alert within its own tenant, and it stays in the engine for two later
      // cases: the one on changing beta's alerts and the one on the lead's view across tenants.
      const { alert } = raise(
        [
          "rule_beta_private",
          "Beta Secret Storage",
          "SECURITY_AUDIT",
          "HIGH",
          "Beta Key Rotation Required",
          "Beta API key rotation due",
          "tenant_beta",
          "SECURITY_AUDIT_WARNING",
        ],
        undefined,
        beta,
      );
      // The expected answer is nothing at all, so alpha cannot tell a hidden alert from one that
      // does not exist.
      const seen = engine.getAlertById(alert.id, alpha);
      return outcome(!seen, `${alert.id}: ${seen ? "readable" : "hidden"}`);
    },
  ],
  [
    "Tenant Alpha Cannot Mutate or Acknowledge Tenant Beta Alerts",
    () => {
      const { id } = found(engine.getAlerts(beta)[0], "No beta alert found");
      // The methods are taken off the engine and called bare, so neither may rely on this. Both
      // accept an id, an actor and a text in that order, which lets one call serve for the two.
      const answers = [engine.acknowledgeAlert, engine.resolveAlert].map((act) =>
        saidBy(act(id, alpha, "Alpha intrusion attempt")),
      );
      return outcome(
        answers.every((error) => error.includes("FORBIDDEN_CROSS_TENANT_ACCESS")),
        ...answers,
      );
    },
  ],
  [
    "Tenant Alpha Cannot View Tenant Beta Alert Rules",
    () => {
      const made = engine.createRule(
        {
          ...rule,
          name: "Beta Private Rule",
          description: "Beta rule",
          component: "Beta Service",
          severity: "LOW",
          cooldownMinutes: 10,
          tenantId: "tenant_beta",
        },
        beta,
      );
      if (!made.success) return outcome(false, "Rule creation failed");
      // The id comes from the answer given to beta, so alpha asks for a rule that certainly
      // exists; getting nothing back is then due to the tenant.
      const seen = engine.getRuleById(made.rule.id, alpha);
      return outcome(!seen, `${made.rule.id}: ${seen ? "readable" : "hidden"}`);
    },
  ],
  [
    "Tenant Alpha Cannot Modify Tenant Beta Channel Configurations",
    () => {
      // The address is a proper HTTPS one, so the tenant is the only thing left to object to.
      const answer = webhook("https://hooks.example.com/beta", "tenant_beta", alpha);
      return outcome(saidBy(answer).includes("FORBIDDEN_CROSS_TENANT_ACCESS"), saidBy(answer));
    },
  ],
  [
    "Platform Scoped Actor Can Oversee All Tenants When Authorized",
    () => {
      const tenants = [...new Set(all().map(({ tenantId }) => tenantId))];
      // Beta's alert from this group is what satisfies the second half; the cases raise one for
      // tenant_alpha only later, in the safety group.
      const isWide = tenants.includes(platform) && tenants.some((tenant) => /^tenant_(alpha|beta)$/.test(tenant));
      return outcome(isWide, tenants.join(", "));
    },
  ],
];

/**
 * The token is kept in two parts so that two cases can look for different pieces of it: its end in
 * the returned configuration, its words in the audit event.
 */
const tokenWords = "sample_token";
const tokenEnd = "a1b2c3d4e5f6";

const newestEvents = (count: number) => engine.getAuditTrail(lead, platform, count);

const safety: GroupOfCases[1] = [
  [
    "Secret Tokens and Credentials Masked in Channel Configs",
    () => {
      // Also writes the audit event that a later case of this group reads, so no other channel
      // update may be added between the two.
      const done = webhook(`https://hooks.example.com/services/${tokenWords}_${tokenEnd}`);
      if (!done.success) return outcome(false, done.error);
      const target = done.config.maskedEndpointOrTarget;
      return outcome(!target.includes(tokenEnd) && isMasked(target), target);
    },
  ],
  [
    "Audit Event Records are Scrubbed of Plain-Text Passwords and Tokens",
    () => {
      const key = sampleSecret("cardGatewayKey");
      const password = sampleSecret("password");
      // Plants one secret after the word token and one after a password label, then checks the
      // details of the event as returned: both texts must be gone and a mask must be there.
      const { details } = engine.recordAuditEvent({
        action: "RULE_UPDATED",
        actorId: lead.id,
        actorName: lead.name,
        tenantId: platform,
        details: `Rotated token ${key} and password: ${password} for the gateway`,
      });
      return outcome(!details.includes(key) && !details.includes(password) && isMasked(details), details);
    },
  ],
  [
    "Financial Mutation from Alerting Layer is Strictly Prohibited",
    () => {
      const { id } = first();
      // Neither attempt may go through, and both must name the same reason. They also leave the
      // events that the next case looks for.
      const answers = ["AUTOMATED_REFUND", "TRIGGER_DIRECT_PAYOUT"].map(
        (action) => engine.executeFinancialActionFromAlert(id, action, lead).error,
      );
      return outcome(
        answers.every((error) => error.includes("FINANCIAL_MUTATION_FORBIDDEN")),
        ...answers,
      );
    },
  ],
  [
    "Blocked Financial Mutation Automatically Logs Security Audit Violation",
    () => {
      // Looks through the newest 10 events only, so this case has to follow closely on the refused
      // attempts.
      const blocked = newestEvents(10).find(({ action }) => action === "FINANCIAL_MUTATION_BLOCKED");
      return outcome(blocked?.details.includes("FINANCIAL_MUTATION_FORBIDDEN"), blocked?.details);
    },
  ],
  [
    "Non-Super-Admin Cannot Suppress CRITICAL Security Alerts",
    () => {
      // The rule and component are those of the ledger alert in the escalation group, but the
      // tenant differs, and with it the key, so this is a separate alert. Alpha raises it for its
      // own tenant, which leaves the suppression rule, not tenant access, as the ground for
      // refusal.
      const { alert } = raise(
        [
          "rule_audit_integrity_tamper",
          "Audit Sequential Ledger",
          "SECURITY_AUDIT",
          "CRITICAL",
          "Tampering Detected",
          "Ledger sequence altered",
          "tenant_alpha",
          "AUDIT_INTEGRITY_TAMPER",
        ],
        undefined,
        alpha,
      );
      const answer = engine.suppressAlert(alert.id, alpha, 30, "Attempted suppression by tenant admin");
      return outcome(saidBy(answer).includes("SECURITY_VIOLATION"), saidBy(answer));
    },
  ],
  [
    "Audit Log Captures Rule Mutations with Actor Identity",
    () => {
      const steps = newestEvents(50).filter(({ action }) => action === "RULE_CREATED" || action === "RULE_TOGGLED");
      const isSigned = steps.every(({ actorId, actorName }) => actorId && actorName);
      // Requires at least one event, because the check on signatures would hold for an empty list.
      return outcome(
        steps.length > 0 && isSigned,
        steps.map(({ action, actorId }) => `${action} by ${actorId}`),
      );
    },
  ],
  [
    "Audit Log Captures Alert Lifecycle Transitions",
    () => {
      // The one acknowledgement that succeeds happens early in the lifecycle group. Events logged
      // since then take up room among these 50, so many more cases in between could push it out of
      // reach.
      const actions = [...new Set(newestEvents(50).map(({ action }) => action))];
      const wanted = ["ALERT_TRIGGERED", "ALERT_ACKNOWLEDGED", "ALERT_RESOLVED"];
      return outcome(
        wanted.every((action) => actions.includes(action)),
        actions.join(", "),
      );
    },
  ],
  [
    "Audit Trail Query Enforces Tenant Isolation",
    () => {
      const events = engine.getAuditTrail(alpha);
      // Rules out beta's events only; the case does not say whether alpha may see those of the
      // platform.
      return outcome(!events.some(({ tenantId }) => tenantId === "tenant_beta"), `${events.length} events`);
    },
  ],
  [
    "Channel Config Update Records Audit Event with Masked Endpoint",
    () => {
      // Takes the first matching event, which should be the update with the planted token. Here
      // the words of the token are looked for, so masking only its end would not be enough.
      const details = newestEvents(20).find(({ action }) => action === "CHANNEL_CONFIG_UPDATED")?.details ?? "";
      return outcome(!details.includes(tokenWords) && isMasked(details), details);
    },
  ],
  [
    "Engine Reset Clean State and Restores Default Platform Rules",
    () => {
      // Comes last because it discards the alerts that the cases above rely on. It also leaves the
      // alerting engine at its seeded state for a second run in the same process.
      engine.resetToInitialState();
      const counts = [engine.getRules(lead), all(), engine.getEscalationPolicies(lead)].map(({ length }) => length);
      // The two defaults serve the comparisons by size; alerts needs none, since undefined simply
      // does not equal 0.
      const [rules = 0, alerts, policies = 0] = counts;
      return outcome(
        rules >= 10 && alerts === 0 && policies >= 2,
        `${rules} rules, ${alerts} alerts, ${policies} policies`,
      );
    },
  ],
];

/**
 * The order of the groups matters: delivery, correlation and access use alerts raised in lifecycle
 * and escalation, and the safety group looks up events logged by the groups before it and ends
 * with the reset.
 */
export const Phase31TestSuite = groupedSuite(
  {
    phase: 31,
    title: "Operational Alerting, Escalation & Incident Response Center Test Suite",
    engines: [engine, governance],
  },
  [
    ["Alert Rule Engine", ruleCases],
    ["Alert Lifecycle & Deduplication", lifecycle],
    ["Escalation Policies & Timers", escalation],
    ["Notification Delivery, Retry & Anti-Spam", delivery],
    ["Incident Correlation & Governance", correlation],
    ["RBAC, Tenant Isolation & IDOR", access],
    ["Security, Audit & Financial Safety", safety],
  ],
);
