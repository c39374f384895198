/*
 * Gathers the seven domain evaluations and runs them on demand, keeping no result between calls.
 * Both functions walk the same object, so a new domain shows up in them once its evaluation is
 * entered there.
 */
import type { DomainSummary, OperationalDomain } from "../checks.ts";
import { evaluateCookieAnalyticsHealth } from "./cookieAnalytics.ts";
import { evaluateCorePlatformHealth } from "./corePlatform.ts";
import { evaluateCustomerTrustHealth } from "./customerTrust.ts";
import { evaluateIntegrationsHealth } from "./integrations.ts";
import { evaluateLegalComplianceHealth } from "./legalCompliance.ts";
import { evaluateSecurityAuditHealth } from "./securityAudit.ts";
import { evaluateWebsiteSeoHealth } from "./websiteSeo.ts";

/** In the order in which they are evaluated and shown. */
export const evaluations = {
  evaluateCorePlatformHealth,
  evaluateLegalComplianceHealth,
  evaluateCustomerTrustHealth,
  evaluateWebsiteSeoHealth,
  evaluateCookieAnalyticsHealth,
  evaluateIntegrationsHealth,
  evaluateSecurityAuditHealth,
};

/**
 * Object.values follows the order in which the keys are written, which carries the display order
 * into the result.
 */
export const getAllDomainSummaries = (): DomainSummary[] => Object.values(evaluations).map((evaluate) => evaluate());

/**
 * Evaluates all the domains to return one, so it costs as much as the full list.
 */
export const getDomainSummary = (domain: OperationalDomain): DomainSummary | undefined =>
  getAllDomainSummaries().find((summary) => summary.domain === domain);

/** Nobody measures these: they tell how the platform is built, and always say yes. */
export const fixedChecks: ReadonlySet<string> = new Set([
  "core_tenant_isolation",
  "legal_consent_engine",
  "trust_privacy_center",
  "analytics_pii_scrubber",
  "analytics_attribution_engine",
  "integ_provider_catalog",
  "integ_webhook_engine",
  "sec_legal_audit_logger",
  "sec_integration_audit_logger",
]);
