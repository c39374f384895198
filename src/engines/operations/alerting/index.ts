/**
 * Alerts of the platform: rules turn failed checks and reports into alerts, one for each condition; policies say whom they
 * reach, and when the next person hears of them.
 */
import { verifyActorAccess } from "../actors.ts";
import {
  acknowledgeAlert,
  createAndLinkIncident,
  escalateAlert,
  executeFinancialActionFromAlert,
  generateDeduplicationKey,
  getAlertById,
  getAlerts,
  getStatistics,
  ingestAlert,
  linkIncident,
  processPendingEscalations,
  resolveAlert,
  suppressAlert,
} from "./alerts.ts";
import { checkRateLimit, getChannelConfigs, updateChannelConfig } from "./channels.ts";
import { dispatchDelivery, retryDelivery } from "./deliveries.ts";
import { evaluateRules } from "./evaluation.ts";
import { getAuditTrail, memory, recordAuditEvent } from "./memory.ts";
import {
  createEscalationPolicy,
  createRule,
  getEscalationPolicies,
  getEscalationPolicyById,
  getRuleById,
  getRules,
  toggleRule,
} from "./rules.ts";

export { isActiveAlert } from "./alerts.ts";
export { ALERTING_PERMISSIONS, PLATFORM_OPERATIONS_ACTOR, sampleAlertActors } from "./rights.ts";
export * from "./types.ts";

/**
 * Joins the alerting functions into one object, through which callers reach rules, policies,
 * channels, notices, alerts and the trail. It adds no logic or state of its own: what the shown
 * functions remember lies in memory.now, so a rule made with createRule is seen by the next
 * evaluateRules. The two state functions are taken off memory and offered here as plain members,
 * resetToInitialState being memory.beginAnew under another name. Called this way, their "this" is
 * the engine and not memory, so they must not depend on it.
 */
export const OperationalAlertingEngine = {
  verifyActorAccess,

  getRules,
  getRuleById,
  createRule,
  toggleRule,
  evaluateRules,

  getEscalationPolicies,
  getEscalationPolicyById,
  createEscalationPolicy,

  getChannelConfigs,
  updateChannelConfig,
  checkRateLimit,
  dispatchDelivery,
  retryDelivery,

  generateDeduplicationKey,
  ingestAlert,
  getAlerts,
  getAlertById,
  getStatistics,
  acknowledgeAlert,
  escalateAlert,
  resolveAlert,
  suppressAlert,
  processPendingEscalations,

  linkIncident,
  createAndLinkIncident,
  executeFinancialActionFromAlert,

  recordAuditEvent,
  getAuditTrail,

  keepState: memory.keepState,
  resetToInitialState: memory.beginAnew,
};
