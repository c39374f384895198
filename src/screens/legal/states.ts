/** Codes of legal and customers' records as people read them, and the colour that goes with each. */
import type { BadgeTone } from "../../ui/kit/figures/StateBadge.tsx";

const tones: Readonly<Record<string, BadgeTone>> = {
  ACTIVE: "green",
  PUBLISHED: "green",
  ACCEPTED: "green",
  COMPLETED: "green",
  RESOLVED: "green",
  APPROVED: "blue",
  DRAFT: "blue",
  IN_PROGRESS: "blue",
  INVESTIGATING: "blue",
  ACKNOWLEDGED: "blue",
  REQUESTED: "yellow",
  SUBMITTED: "yellow",
  UNDER_REVIEW: "yellow",
  WAITING_FOR_CUSTOMER: "yellow",
  DEACTIVATED: "yellow",
  HIGH: "orange",
  OPEN: "red",
  URGENT: "red",
};

export const toneOf = (code: string): BadgeTone => tones[code] ?? "gray";

/** "WAITING FOR CUSTOMER" */
export const badgeWord = (code: string): string => code.replaceAll("_", " ");

/** "Waiting for customer" */
export const asWords = (code: string): string => {
  const words = badgeWord(code).toLowerCase();
  return words.charAt(0).toUpperCase() + words.slice(1);
};

/** For a select. */
export const choicesOf = (codes: readonly string[]) => codes.map((value) => ({ value, label: asWords(value) }));
