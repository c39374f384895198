/** Holds the platform's checks against the alert rules and raises what does not hold. */
import { type PlatformActor, tenantOf, verifyActorAccess } from "../actors.ts";
import type { GovernanceCheckItem } from "../governance/index.ts";
import { OperationalGovernanceEngine } from "../governance/index.ts";
import { ingestAlert } from "./alerts.ts";
import { memory } from "./memory.ts";
import type { AlertRule } from "./types.ts";

/**
 * Runs the enabled rules within the actor's reach over the governance checks and hands each match
 * to ingestAlert. A rule sees only the items of its own domain, and its conditionType picks the
 * predicate from the tests table that judges them. The summaries are fetched once for a run, so
 * the rules are all held against the same answer. One rule can match several items, and each match
 * is counted as new or deduplicated by what ingestAlert reports.
 */
type Test = (item: GovernanceCheckItem, rule: AlertRule) => boolean;

const isUnwell = ({ status }: GovernanceCheckItem) => status !== "HEALTHY";
/**
 * The domain is compared with the rule's, not the item's: a rule that pairs one of these
 * conditions with another domain matches nothing.
 */
const unwellIn =
  (domain: string): Test =>
  (item, rule) =>
    rule.domain === domain && isUnwell(item);
/**
 * The word must be given in lower case, since only the component's name is lowered before the
 * search.
 */
const unwellNamed =
  (word: string): Test =>
  (item) =>
    item.component.toLowerCase().includes(word) && isUnwell(item);

const tests: Record<string, Test> = {
  COMPONENT_STATUS_DEGRADED: ({ status }) => status === "DEGRADED",
  COMPONENT_STATUS_CRITICAL: (item) => item.severity === "CRITICAL" && isUnwell(item),
  COMPONENT_STATUS_ACTION_REQUIRED: ({ status }) => status === "ACTION_REQUIRED",
  PRODUCTION_CONFIG_MISSING: (item) => item.status === "CONFIGURATION_REQUIRED" || item.configurationRequired,
  INTEGRATION_FAILURE_REPEATED: unwellNamed("sync"),
  PAYMENT_WEBHOOK_FAILURE: unwellNamed("webhook"),
  SECURITY_AUDIT_WARNING: unwellIn("SECURITY_AUDIT"),
  AUDIT_INTEGRITY_TAMPER: unwellIn("SECURITY_AUDIT"),
  TENANT_ISOLATION_BREACH: unwellIn("SECURITY_AUDIT"),
  LEGAL_COMPLIANCE_FAILURE: unwellIn("LEGAL_COMPLIANCE"),
  CUSTOMER_TRUST_FAILURE: unwellIn("CUSTOMER_TRUST"),
  WEBSITE_ROUTE_FAILURE: unwellIn("WEBSITE_SEO"),
};

export interface Evaluation {
  evaluatedRules: number;
  newAlerts: number;
  deduplicatedAlerts: number;
}

/**
 * Without the permission the counts are all zero, which looks the same as a run that had no rules
 * to evaluate.
 */
export function evaluateRules(actor: PlatformActor, tenantId = tenantOf(actor)): Evaluation {
  const found: Evaluation = { evaluatedRules: 0, newAlerts: 0, deduplicatedAlerts: 0 };
  if (!verifyActorAccess(actor, tenantId, "ALERT_MANAGE").allowed) return found;
  const summaries = OperationalGovernanceEngine.getAllDomainSummaries();
  for (const rule of memory.now.rules.values()) {
    if (!rule.isEnabled || (actor.scope !== "PLATFORM" && rule.tenantId !== actor.tenantId)) continue;
    // Counted before the items are looked up, so a rule whose domain has no summary or no items is
    // still an evaluated one.
    found.evaluatedRules++;
    const items = summaries.find(({ domain }) => domain === rule.domain)?.items ?? [];
    for (const item of items) {
      // Object.hasOwn keeps a conditionType such as "toString" from reaching a function inherited
      // from Object. A type without an entry in the table matches no item and raises nothing.
      if (!(Object.hasOwn(tests, rule.conditionType) && tests[rule.conditionType]?.(item, rule))) continue;
      const { isNew } = ingestAlert(
        {
          ruleId: rule.id,
          component: item.component,
          domain: rule.domain,
          severity: rule.severity,
          title: `${rule.name}: ${item.component}`,
          message: item.reason,
          details: `State: ${item.currentState}. Recommended: ${item.recommendedAction}. Source: ${item.sourceEngine}`,
          tenantId: rule.tenantId,
          conditionType: rule.conditionType,
          isProductionCritical: item.blocksProduction,
        },
        actor,
      );
      if (isNew) found.newAlerts++;
      else found.deduplicatedAlerts++;
    }
  }
  return found;
}
