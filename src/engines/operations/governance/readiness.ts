/** What all domains together say about the platform's readiness. */
import { nowIso } from "../../../shared/clock.ts";
import { sumOf } from "../../../shared/money.ts";
import type { PlatformActor } from "../actors.ts";
import { getActionItems } from "./actions.ts";
import { type CheckStatus, type DomainSummary, type GovernanceCheckItem, isCritical } from "./checks.ts";
import { getAllDomainSummaries } from "./domains/index.ts";
import { getRecentEvents } from "./events.ts";
import { getIncidents } from "./incidents.ts";
import type { GovernanceActionItem, GovernanceEvent, OperationalIncident } from "./types.ts";

export interface OperationalReadiness {
  overallScore: number;
  status: CheckStatus;
  /**
   * By domain name; a second summary for the same domain would replace the first here, though the
   * totals would count both.
   */
  domainScores: Record<
    string,
    { score: number; status: CheckStatus; weight: number; title: string; checkCount: number; unresolvedIssues: number }
  >;
  totalChecks: number;
  healthyChecks: number;
  criticalIssueCount: number;
  /** Domains, not checks. */
  actionRequiredCount: number;
  configRequiredCount: number;
  /**
   * Counts single checks. One that is critical and also blocks production can be in both counts,
   * so the two must not be added up.
   */
  blocksProductionCount: number;
  calculationBasis: string;
  evaluatedAt: string;
}

/**
 * Reduces the domain summaries to one score, one status and the totals. A caller that already
 * holds summaries passes them in; otherwise all domains are evaluated for this call.
 */
export function calculateOperationalReadinessScore(
  summaries: readonly DomainSummary[] = getAllDomainSummaries(),
): OperationalReadiness {
  const total = (countOf: (summary: DomainSummary) => number) => sumOf(summaries, countOf);
  // Each domain weighs the same, however many checks it has. Scores of 80 and 89 give 84.5,
  // rounded to 85, which is just enough to escape WARNING. Without any summaries the division
  // would be 0 / 0, so the score is set to 100.
  const overallScore = summaries.length ? Math.round(total(({ score }) => score) / summaries.length) : 100;
  const totalChecks = total((summary) => summary.totalChecks);
  const criticalIssueCount = total(({ criticalCount }) => criticalCount);
  const configRequiredCount = total((summary) => summary.configRequiredCount);
  const blocksProductionCount = total(({ items }) => items.filter(({ blocksProduction }) => blocksProduction).length);
  // For the status the gravest finding decides, and the score is asked last: a single blocking
  // check gives ACTION_REQUIRED even at a score of 100, and a missing configuration comes before a
  // low score.
  return {
    overallScore,
    status:
      criticalIssueCount || blocksProductionCount
        ? "ACTION_REQUIRED"
        : configRequiredCount
          ? "CONFIGURATION_REQUIRED"
          : overallScore < 85
            ? "WARNING"
            : "HEALTHY",
    domainScores: Object.fromEntries(
      summaries.map((summary) => [
        summary.domain,
        {
          score: summary.score,
          status: summary.status,
          weight: 1,
          title: summary.title,
          checkCount: summary.totalChecks,
          unresolvedIssues: summary.warningCount + summary.criticalCount + summary.configRequiredCount,
        },
      ]),
    ),
    totalChecks,
    healthyChecks: total(({ healthyCount }) => healthyCount),
    criticalIssueCount,
    actionRequiredCount: summaries.filter(({ status }) => status === "ACTION_REQUIRED").length,
    configRequiredCount,
    blocksProductionCount,
    calculationBasis: `Arithmetic average of ${summaries.length} authoritative operational domains (${totalChecks} total checks executed across platform)`,
    evaluatedAt: nowIso(),
  };
}

/**
 * One of the three reasons is enough, so this list can be longer than the critical count in the
 * readiness score.
 */
const needsHelp = (item: GovernanceCheckItem) =>
  isCritical(item) || item.severity === "CRITICAL" || item.blocksProduction;
/**
 * Independent of the test above: a check can appear in both lists.
 */
const needsConfiguration = (item: GovernanceCheckItem) =>
  item.status === "CONFIGURATION_REQUIRED" || item.configurationRequired;

/**
 * The default is worked out on each call, so leaving the summaries out means evaluating all
 * domains again.
 */
const itemsThat = (holds: (item: GovernanceCheckItem) => boolean, summaries = getAllDomainSummaries()) =>
  summaries.flatMap(({ items }) => items.filter(holds));

export const getCriticalIssues = (): GovernanceCheckItem[] => itemsThat(needsHelp);
export const getConfigurationRequired = (): GovernanceCheckItem[] => itemsThat(needsConfiguration);
/**
 * Works out the whole readiness and keeps only its status; whoever needs the score too should take
 * both from one calculation.
 */
export const getSystemStatus = (): CheckStatus => calculateOperationalReadinessScore().status;

export interface GovernanceSystemSnapshot {
  systemStatus: CheckStatus;
  readinessScore: OperationalReadiness;
  domainSummaries: DomainSummary[];
  criticalIssues: GovernanceCheckItem[];
  configurationRequired: GovernanceCheckItem[];
  /**
   * Only those still OPEN: an incident leaves this list as soon as it is acknowledged, mitigated
   * or resolved.
   */
  activeIncidents: OperationalIncident[];
  pendingActions: GovernanceActionItem[];
  recentEvents: GovernanceEvent[];
  generatedAt: string;
  actorScope: string;
  tenantId?: string;
}

/**
 * The actor supplies only the scope and tenant noted at the end; without one the scope reads
 * PLATFORM.
 */
export function getSystemSnapshot(actor?: PlatformActor): GovernanceSystemSnapshot {
  // Evaluated once and handed on, so that the score and both lists of checks rest on the same
  // findings.
  const domainSummaries = getAllDomainSummaries();
  const readinessScore = calculateOperationalReadinessScore(domainSummaries);
  return {
    systemStatus: readinessScore.status,
    readinessScore,
    domainSummaries,
    criticalIssues: itemsThat(needsHelp, domainSummaries),
    configurationRequired: itemsThat(needsConfiguration, domainSummaries),
    activeIncidents: getIncidents({ status: "OPEN" }),
    pendingActions: getActionItems({ status: "PENDING" }),
    recentEvents: getRecentEvents(30),
    generatedAt: nowIso(),
    actorScope: actor?.scope ?? "PLATFORM",
    tenantId: actor?.tenantId,
  };
}
