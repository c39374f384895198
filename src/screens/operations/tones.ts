/** One colour for one word, in every console. A badge always shows the word as well. */
import type { BadgeTone } from "../../ui/kit/figures/StateBadge.tsx";

const tones: Record<BadgeTone, readonly string[]> = {
  red: [
    "CRITICAL",
    "TRIGGERED",
    "ACTION_REQUIRED",
    "CRITICAL_ISSUE",
    "BREACHED",
    "DEAD_LETTER",
    "FAILED",
    "FAILURE",
    "ERROR",
    "FAIL",
    "OPEN",
    "INVALID",
    "CRITICAL_RISK",
    "UNPROTECTED",
    "NON_COMPLIANT",
    "RESTRICTED",
    "BLOCKED",
    "REJECTED",
  ],
  orange: ["HIGH", "URGENT", "AT_RISK", "CONFIDENTIAL"],
  yellow: [
    "MEDIUM",
    "WARN",
    "WARNING",
    "ACKNOWLEDGED",
    "IN_PROGRESS",
    "INVESTIGATING",
    "MITIGATED",
    "CONFIGURATION_REQUIRED",
    "CONFIG_REQUIRED",
    "DEGRADED",
    "ADEQUATE",
    "RETRY_WAIT",
    "RETRYING",
    "RETRY_SCHEDULED",
    "PENDING",
    "SKIPPED",
    "REVIEW_REQUIRED",
  ],
  green: [
    "HEALTHY",
    "RESOLVED",
    "SUCCEEDED",
    "SUCCESS",
    "COMPLETED",
    "DELIVERED",
    "SENT",
    "OK",
    "PASS",
    "PASSED",
    "PUBLISHED",
    "ACTIVE",
    "SIGNED",
    "VALID",
    "EXCELLENT",
    "COMPLIANT",
    "SECURE",
    "READY",
    "VERIFIED",
    "CONFIGURED",
  ],
  blue: ["LOW", "GOOD", "QUEUED", "SCHEDULED", "PROCESSING", "RUNNING", "NOTICE", "INTERNAL", "ELIGIBLE"],
  purple: ["ESCALATED", "CONTAINED", "HELD", "LEGAL_HOLD", "BLOCKED_BY_LEGAL_HOLD"],
  accent: [],
  gray: [],
};

const toneOfWord = new Map(
  (Object.keys(tones) as BadgeTone[]).flatMap((tone) => tones[tone].map((word) => [word, tone] as const)),
);

/** The colour of a severity or status; a word that no console knows is grey. */
export const toneOf = (word: string): BadgeTone => toneOfWord.get(word) ?? "gray";

/** `CONFIGURATION_REQUIRED` as people read it: "CONFIGURATION REQUIRED". */
export const wordOf = (status: string): string => status.replaceAll("_", " ");
