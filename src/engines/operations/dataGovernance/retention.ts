/** How long each kind of record has to stay, and which of them may go. */
import { nowIso } from "../../../shared/clock.ts";
import { newId } from "../../../shared/ids.ts";
import { refuse } from "../../../utils/legal/rights.ts";
import type { PlatformActor } from "../actors.ts";
import { BackgroundJobEngine } from "../jobs/index.ts";
import { ObservabilityEngine } from "../observability/index.ts";
import { isLegalHoldActive } from "./holds.ts";
import { memory } from "./memory.ts";
import { demand } from "./rights.ts";
import type { RetentionEvaluation, RetentionFinding, RetentionPolicy } from "./types.ts";

/**
 * The array is new, but its members are the stored policies themselves.
 */
export const getRetentionPolicies = (): RetentionPolicy[] => [...memory.now.policies.values()];

/**
 * Replaces the policy with a changed copy under the same id. All checks come before the
 * replacement, so a refused change leaves the old one in force.
 */
export function updateRetentionPolicy(
  policyId: string,
  changes: Partial<RetentionPolicy>,
  actor: PlatformActor,
): RetentionPolicy {
  demand(actor, "retention_manage", "Updating retention policies requires retention.manage clearance.");
  const { policies } = memory.now;
  const old = policies.get(policyId);
  if (!old) return refuse("POLICY_NOT_FOUND", `Retention policy '${policyId}' not found.`);
  const years = changes.retentionDurationYears;
  // Written as "not at least 8" so that NaN is refused along with 7, while 8 passes. Changes that
  // leave the duration out skip the check.
  if (old.jurisdiction === "INDIA_GST_INCOMETAX" && years !== undefined && !(years >= 8)) {
    const law = "Indian GST and corporate tax records cannot have retention below 8 years.";
    refuse("STATUTORY_VIOLATION", law);
  }
  // The id, version and date stand after the changes and so win over them: a caller who sends
  // version 9 for a policy at 1 still gets 2.
  const policy = { ...old, ...changes, policyId, version: old.version + 1, effectiveDate: nowIso() };
  policies.set(policyId, policy);
  return policy;
}

type Sample = Pick<RetentionFinding, "recordId" | "domain" | "policyId"> & { yearsOld: number };

const ofCustomers = { domain: "CUSTOMER_CONTACT", policyId: "RET_CUSTOMER_PII_03" } as const;
const ofTax = { domain: "TAX_IDENTIFIERS", policyId: "RET_TAX_INVOICES_01" } as const;

/** Stand for every shop's records: nothing here looks into the books. */
const samples: readonly Sample[] = [
  { recordId: "rec_inv_2019_01", ...ofTax, yearsOld: 7 },
  { recordId: "rec_inv_2017_02", ...ofTax, yearsOld: 9 },
  { recordId: "rec_cust_pii_01", ...ofCustomers, yearsOld: 4 },
  { recordId: "rec_cust_pii_02", ...ofCustomers, yearsOld: 1 },
];

/** Looks and counts; neither a dry run nor a live one deletes anything. */
export function evaluateRetention(tenantId: string, isDryRun: boolean, actor: PlatformActor): RetentionEvaluation {
  // Viewing is enough, as nothing is removed. The tenant decides which holds count and labels the
  // result; the samples are the same for every shop.
  demand(actor, "view", "Evaluating retention requires data_governance.view permission.");
  const evaluation: RetentionEvaluation = {
    evaluationId: newId("reteval", 4),
    tenantId,
    evaluatedAt: nowIso(),
    recordsDiscovered: samples.length,
    eligibleForDeletion: 0,
    statutoryRetainRequired: 0,
    blockedByLegalHold: 0,
    reviewRequired: 0,
    isDryRun: isDryRun ?? true,
    findings: [],
  };
  for (const { recordId, domain, policyId, yearsOld } of samples) {
    // The policy is looked up at each evaluation, so a changed duration shows in the next one.
    const { status, reason, counted } = judge(tenantId, recordId, yearsOld, memory.now.policies.get(policyId));
    // The judgement names the counter to raise. Records that name none still appear in the
    // findings, so the counters may add up to less than the number discovered.
    if (counted) evaluation[counted]++;
    evaluation.findings.push({ recordId, domain, policyId, status, reason });
  }
  const { eligibleForDeletion } = evaluation;
  const gauge = "retention_evaluation_eligible_records";
  ObservabilityEngine.setGauge(gauge, eligibleForDeletion, "count", { tenantId }, tenantId);
  return evaluation;
}

interface Judgement extends Pick<RetentionFinding, "status" | "reason"> {
  /**
   * Left out for a record that is merely inside its window, with no statutory hold behind it.
   */
  counted?: "eligibleForDeletion" | "statutoryRetainRequired" | "blockedByLegalHold" | "reviewRequired";
}

/**
 * The first rule that fits decides, so the order matters. A legal hold comes before everything,
 * even an elapsed window or an unknown policy; age is only weighed once a policy is found.
 */
function judge(tenantId: string, recordId: string, yearsOld: number, policy: RetentionPolicy | undefined): Judgement {
  if (isLegalHoldActive(tenantId, recordId)) {
    const reason = "Active legal hold blocks retention expiration.";
    return { status: "LEGAL_HOLD", reason, counted: "blockedByLegalHold" };
  }
  if (!policy) {
    const reason = "Unknown retention policy reference; fails closed to prevent accidental deletion.";
    return { status: "REVIEW_REQUIRED", reason, counted: "reviewRequired" };
  }
  const years = policy.retentionDurationYears;
  // Under a statutory policy of 8 years, a record 7 years old stops here, while one of 8 or 9 goes
  // on and is eligible.
  if (policy.deletionEligibility === "STATUTORY_HOLD_REQUIRED" && yearsOld < years) {
    const reason = `Statutory 8-year GST requirement holds record until ${years} years elapsed.`;
    return { status: "STATUTORY_RETAIN", reason, counted: "statutoryRetainRequired" };
  }
  if (yearsOld >= years) {
    const reason = `Retention window (${years}y) elapsed. Eligible for authorized erasure.`;
    return { status: "ELIGIBLE", reason, counted: "eligibleForDeletion" };
  }
  // With a window of 3 years and no statutory hold, a record 1 year old ends here.
  return { status: "STATUTORY_RETAIN", reason: "Within active retention window." };
}

/**
 * The job runs without a person, so it brings an actor of its own to pass the permission check.
 */
const sweeper: PlatformActor = {
  id: "usr_sys_retention_worker",
  name: "System Retention Worker",
  role: "SUPER_ADMIN",
  permissions: ["data_governance.view", "retention.manage"],
};

/** The jobs' own handler of this type knows no policies. */
export function registerBackgroundJobHandler(): void {
  // The job looks as a dry run and reports the totals without the single findings. A job that
  // names no tenant is evaluated for the demo shop.
  BackgroundJobEngine.registerHandler("DATA_RETENTION_SWEEP", async ({ tenantId }) => {
    const { evaluationId, recordsDiscovered, eligibleForDeletion, statutoryRetainRequired, blockedByLegalHold } =
      evaluateRetention(tenantId || "biz_delhi_retail_01", true, sweeper);
    return {
      success: true,
      resultMetadata: {
        evaluationId,
        recordsDiscovered,
        eligibleForDeletion,
        statutoryRetainRequired,
        blockedByLegalHold,
      },
    };
  });
}

// Runs on loading, so importing the register is enough to have the sweep judged by its policies.
registerBackgroundJobHandler();
