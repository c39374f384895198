/** Whether the platform is ready for real shops, what is wrong, who takes care of it, and what has been done. */
import { acknowledgeAction, dismissAction, getActionItemById, getActionItems, resolveAction } from "./actions.ts";
import { compileDomainSummary } from "./checks.ts";
import { evaluations, getAllDomainSummaries, getDomainSummary } from "./domains/index.ts";
import { getRecentEvents, recordEvent } from "./events.ts";
import {
  acknowledgeIncident,
  createIncident,
  getIncidentById,
  getIncidents,
  mitigateIncident,
  resolveIncident,
} from "./incidents.ts";
import { memory } from "./memory.ts";
import {
  calculateOperationalReadinessScore,
  getConfigurationRequired,
  getCriticalIssues,
  getSystemSnapshot,
  getSystemStatus,
} from "./readiness.ts";
import { hasPermission } from "./rights.ts";

export { type DomainSummary, type GovernanceCheckItem, OPERATIONAL_DOMAINS, type OperationalDomain } from "./checks.ts";
export { fixedChecks } from "./domains/index.ts";
export type { IncidentInput } from "./incidents.ts";
export type { OperationalReadiness } from "./readiness.ts";
export { COMPLIANCE_OFFICER, GOVERNANCE_ADMIN, GOVERNANCE_PERMISSIONS, JUNIOR_OPERATOR } from "./rights.ts";
export type { GovernanceActionItem, GovernanceEvent, IncidentDomain, OperationalIncident } from "./types.ts";

/**
 * Gathers the functions of the governance modules under one name and adds no logic of its own. The
 * evaluations are spread first, so a function listed below wins over one of the same name among
 * them. The access question here takes an actor and a permission and answers with a plain boolean,
 * unlike the function of that name which the job modules import from the actors module. The two
 * memory functions are handed over without their object, so they must not depend on being called
 * as methods of the memory.
 */
export const OperationalGovernanceEngine = {
  ...evaluations,
  compileDomainSummary,
  getAllDomainSummaries,
  getDomainSummary,

  calculateOperationalReadinessScore,
  getCriticalIssues,
  getConfigurationRequired,
  getSystemStatus,
  getSystemSnapshot,

  getActionItems,
  getActionItemById,
  acknowledgeAction,
  resolveAction,
  dismissAction,

  createIncident,
  acknowledgeIncident,
  mitigateIncident,
  resolveIncident,
  getIncidents,
  getIncidentById,

  recordEvent,
  getRecentEvents,

  hasPermission,
  /** The same question under its other name. */
  verifyActorAccess: hasPermission,
  resetToInitialState: memory.beginAnew,
  keepState: memory.keepState,
};
