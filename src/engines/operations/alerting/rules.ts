/** What raises an alert, and who hears of it when nobody answers. */

import { nowIso } from "../../../shared/clock.ts";
import { newId } from "../../../shared/ids.ts";
import type { Refusal } from "../../../shared/refused.ts";
import { type PlatformActor, recordsSeenBy, verifyActorAccess } from "../actors.ts";
import { failed } from "../refusal.ts";
import { memory, noteStep } from "./memory.ts";
import type { AlertRule, EscalationPolicy } from "./types.ts";

/**
 * Reads and creates alert rules and escalation policies, and switches rules on and off. Lists come
 * from recordsSeenBy and single records from copyFor, both under ALERT_VIEW. Each change checks
 * access to the record's tenant, writes to memory.now and then calls noteStep, so a refused change
 * leaves neither a record nor a trail entry. A policy has to exist before a rule can name it.
 */
export const getRules = (actor: PlatformActor, tenantFilter?: string): AlertRule[] =>
  recordsSeenBy(actor, memory.now.rules.values(), "ALERT_VIEW", tenantFilter);

export const getEscalationPolicies = (actor: PlatformActor, tenantFilter?: string): EscalationPolicy[] =>
  recordsSeenBy(actor, memory.now.policies.values(), "ALERT_VIEW", tenantFilter);

export const getRuleById = (ruleId: string, actor: PlatformActor): AlertRule | null =>
  copyFor(actor, memory.now.rules.get(ruleId));

export const getEscalationPolicyById = (policyId: string, actor: PlatformActor): EscalationPolicy | null =>
  copyFor(actor, memory.now.policies.get(policyId));

/**
 * An unknown id and a record the actor may not see both give null, so the caller can't tell them
 * apart. The clone goes deep: editing the steps of a returned policy does not reach the stored
 * one.
 */
export const copyFor = <Row extends { tenantId: string }>(actor: PlatformActor, record: Row | undefined): Row | null =>
  record && verifyActorAccess(actor, record.tenantId, "ALERT_VIEW").allowed ? structuredClone(record) : null;

type RuleInput = Omit<AlertRule, "id" | "createdAt" | "updatedAt">;

export function createRule(input: RuleInput, actor: PlatformActor): { success: true; rule: AlertRule } | Refusal {
  const access = verifyActorAccess(actor, input.tenantId, "ALERT_MANAGE");
  if (!access.allowed) return failed(access.error);
  if (!input.name?.trim()) return invalid("Rule name is required.");
  if (!input.component?.trim()) return invalid("Target component is required.");
  // The negated form also refuses NaN and undefined; a test for "<= 0" would let both through,
  // since it is false for them.
  if (!(input.cooldownMinutes > 0)) return invalid("Cooldown minutes must be positive.");
  if (!memory.now.policies.has(input.escalationPolicyId)) {
    return invalid(`Escalation policy '${input.escalationPolicyId}' does not exist.`);
  }
  const now = nowIso();
  // The id and both times stand after the spread, so values for them that slip in with the input
  // are overwritten.
  const rule: AlertRule = { ...input, id: newId("rule", 5), createdAt: now, updatedAt: now };
  memory.now.rules.set(rule.id, rule);
  const { id: ruleId, tenantId } = rule;
  const about = `Created alert rule '${rule.name}' [${ruleId}] targeting ${rule.component} with severity ${rule.severity}.`;
  noteStep(actor, "RULE_CREATED", { tenantId, ruleId }, about);
  return { success: true, rule };
}

/**
 * The rule is fetched first, because access depends on the tenant it belongs to. Setting the state
 * it already has is no error: updatedAt moves and the trail gets another entry.
 */
export function toggleRule(
  ruleId: string,
  isEnabled: boolean,
  actor: PlatformActor,
): { success: true; rule: AlertRule } | Refusal {
  const rule = memory.now.rules.get(ruleId);
  if (!rule) return failed(`Rule '${ruleId}' not found.`);
  const access = verifyActorAccess(actor, rule.tenantId, "ALERT_MANAGE");
  if (!access.allowed) return failed(access.error);
  rule.isEnabled = isEnabled;
  rule.updatedAt = nowIso();
  const done = `${isEnabled ? "Enabled" : "Disabled"} alert rule '${rule.name}' [${ruleId}].`;
  noteStep(actor, "RULE_TOGGLED", { tenantId: rule.tenantId, ruleId }, done);
  return { success: true, rule: { ...rule } };
}

type PolicyInput = Omit<EscalationPolicy, "id" | "createdAt" | "updatedAt">;

/**
 * All steps are checked before anything is stored, and the first fault found is the one reported.
 * One to five steps pass; none or six are refused.
 */
export function createEscalationPolicy(
  input: PolicyInput,
  actor: PlatformActor,
): { success: true; policy: EscalationPolicy } | Refusal {
  const access = verifyActorAccess(actor, input.tenantId, "ESCALATION_MANAGE");
  if (!access.allowed) return failed(access.error);
  if (!input.name?.trim()) return invalid("Escalation policy name is required.");
  if (!input.steps?.length) return invalid("Policy must have at least one escalation step.");
  if (input.steps.length > 5) return invalid("Maximum 5 bounded escalation steps allowed.");
  for (const step of input.steps) {
    // Zero is allowed, as in the first step of the seeded policies, while NaN and a missing delay
    // are refused.
    if (!(step.delayMinutes >= 0)) return invalid("Step delay minutes must be non-negative.");
    if (!step.channels?.length) return invalid("Each escalation step must specify at least one channel.");
  }
  const now = nowIso();
  // Cloned so that the caller's own steps array, if changed later, does not alter the stored
  // policy.
  const policy: EscalationPolicy = {
    ...structuredClone(input),
    id: newId("policy", 5),
    createdAt: now,
    updatedAt: now,
  };
  memory.now.policies.set(policy.id, policy);
  const done = `Created escalation policy '${policy.name}' [${policy.id}] with ${policy.steps.length} steps.`;
  noteStep(actor, "POLICY_CREATED", { tenantId: policy.tenantId }, done);
  return { success: true, policy };
}

/**
 * The prefix sets bad input apart from refused access and unknown ids, which come from failed
 * without it. The channel settings use it too.
 */
export const invalid = (reason: string): Refusal => failed(`VALIDATION_FAILED: ${reason}`);
