/** One check of the platform's readiness, and what the checks of a domain come to. */
import { nowIso } from "../../../shared/clock.ts";

export const OPERATIONAL_DOMAINS = [
  "CORE_PLATFORM",
  "LEGAL_COMPLIANCE",
  "CUSTOMER_TRUST",
  "WEBSITE_SEO",
  "COOKIE_ANALYTICS",
  "INTEGRATIONS",
  "SECURITY_AUDIT",
] as const;
/**
 * Derived from the list above, so a domain added there is at once part of the type.
 */
export type OperationalDomain = (typeof OPERATIONAL_DOMAINS)[number];

export type CheckStatus = "HEALTHY" | "WARNING" | "ACTION_REQUIRED" | "DEGRADED" | "CONFIGURATION_REQUIRED";
export type Severity = "LOW" | "MEDIUM" | "HIGH" | "CRITICAL";

export interface GovernanceCheckItem {
  id: string;
  domain: OperationalDomain;
  component: string;
  title: string;
  status: CheckStatus;
  severity: Severity;
  /** What was measured. */
  currentState: string;
  reason: string;
  detectedAt: string;
  lastCheckedAt: string;
  recommendedAction: string;
  sourceEngine: string;
  blocksProduction: boolean;
  configurationRequired: boolean;
  details?: Record<string, unknown>;
}

export interface DomainSummary {
  domain: OperationalDomain;
  title: string;
  description: string;
  status: CheckStatus;
  /**
   * Runs from 20, when all checks are critical, to 100, which an empty domain gets too.
   */
  score: number;
  totalChecks: number;
  healthyCount: number;
  warningCount: number;
  /**
   * Holds DEGRADED and ACTION_REQUIRED together.
   */
  criticalCount: number;
  configRequiredCount: number;
  items: GovernanceCheckItem[];
  lastEvaluatedAt: string;
}

/** What a check says when it holds; when it does not, `otherwise` says the rest. */
interface Check {
  id: string;
  component: string;
  title: string;
  state: string;
  reason: string;
  /** "Normal operation" unless something can be done although the check holds. */
  action?: string;
  /**
   * Left out, it counts as true, and the item comes out HEALTHY.
   */
  holds?: boolean;
  /**
   * Replaces the check's own words field by field; what is left out here keeps the value from
   * above. A check that can fail needs this, because `holds: false` without it still yields a
   * HEALTHY item.
   */
  otherwise?: {
    status: CheckStatus;
    severity: Severity;
    state?: string;
    reason?: string;
    action?: string;
    /**
     * Independent of status and severity: a CRITICAL fault blocks production only if this is set.
     */
    blocks?: boolean;
    configures?: boolean;
  };
  details?: Record<string, unknown>;
}

const normal = "Normal operation";

/** A domain with its checks; each evaluation looks anew, and all its checks carry the same time. */
export const defineDomain =
  (domain: OperationalDomain, title: string, description: string, look: () => readonly Check[]) =>
  (): DomainSummary => {
    // Read once before the checks run, so they share it; the summary takes its own time
    // afterwards.
    const now = nowIso();
    const items = look().map((check) => itemOf(check, domain, now));
    return compileDomainSummary(domain, title, description, items);
  };

function itemOf(check: Check, domain: OperationalDomain, now: string): GovernanceCheckItem {
  const { id, component, title, holds = true, details } = check;
  // With no fault, the `??` chains below fall through to the check's own text and then to the
  // defaults.
  const fault = holds ? undefined : check.otherwise;
  return {
    id,
    domain,
    component,
    title,
    status: fault?.status ?? "HEALTHY",
    severity: fault?.severity ?? "LOW",
    currentState: fault?.state ?? check.state,
    reason: fault?.reason ?? check.reason,
    detectedAt: now,
    lastCheckedAt: now,
    recommendedAction: fault?.action ?? check.action ?? normal,
    sourceEngine: component,
    blocksProduction: fault?.blocks ?? false,
    configurationRequired: fault?.configures ?? false,
    details,
  };
}

/**
 * Goes by status alone; severity plays no part.
 */
export const isCritical = ({ status }: { status: CheckStatus }): boolean =>
  status === "ACTION_REQUIRED" || status === "DEGRADED";

/**
 * The worst status present names the domain, whatever the score: critical before configuration
 * before warning. A domain with only DEGRADED faults therefore reads ACTION_REQUIRED.
 */
export function compileDomainSummary(
  domain: OperationalDomain,
  title: string,
  description: string,
  items: GovernanceCheckItem[],
): DomainSummary {
  const countOf = (status: CheckStatus) => items.filter((item) => item.status === status).length;
  const healthyCount = countOf("HEALTHY");
  const warningCount = countOf("WARNING");
  const configRequiredCount = countOf("CONFIGURATION_REQUIRED");
  const criticalCount = items.filter(isCritical).length;
  // The four counts cover each status exactly once. A new status must be given points here, or its
  // items would enlarge the divisor and add nothing. Three healthy checks and one warning make 370
  // points, and 370 / 4 = 92.5 rounds to 93.
  const points = healthyCount * 100 + warningCount * 70 + configRequiredCount * 50 + criticalCount * 20;
  return {
    domain,
    title,
    description,
    status: criticalCount
      ? "ACTION_REQUIRED"
      : configRequiredCount
        ? "CONFIGURATION_REQUIRED"
        : warningCount
          ? "WARNING"
          : "HEALTHY",
    score: items.length ? Math.round(points / items.length) : 100,
    totalChecks: items.length,
    healthyCount,
    warningCount,
    criticalCount,
    configRequiredCount,
    items,
    lastEvaluatedAt: nowIso(),
  };
}
