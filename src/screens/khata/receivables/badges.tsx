import {
  type AgingBucket,
  agingFieldOf,
  agingNames,
  type PriorityLevel,
  type Receivable,
  type ReceivableStatus,
  type RiskLevel,
} from "../../../engines/receivables/index.ts";
import { type BadgeTone, StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";

const statusTones: Readonly<Record<ReceivableStatus, BadgeTone>> = {
  OPEN: "blue",
  PARTIAL: "yellow",
  OVERDUE: "red",
  PAID: "green",
  VOIDED: "gray",
};

export const ReceivableStatusBadge = ({ receivable: { status } }: { receivable: Pick<Receivable, "status"> }) => (
  <StateBadge tone={statusTones[status]}>{status}</StateBadge>
);

export const AgingBadge = ({ bucket }: { bucket: AgingBucket }) => (
  <StateBadge tone={bucket === "CURRENT" ? "gray" : bucket === "1_30" ? "yellow" : "red"}>
    {agingNames[agingFieldOf[bucket]]}
  </StateBadge>
);

const priorityTones: Readonly<Partial<Record<string, BadgeTone>>> = { URGENT: "red", HIGH: "yellow", MEDIUM: "blue" };

/** How soon somebody must be called; an unknown word is no hurry. */
export const PriorityBadge = ({ level }: { level: PriorityLevel }) => (
  <StateBadge tone={priorityTones[level] ?? "gray"}>{priorityTones[level] ? level : "LOW"}</StateBadge>
);

const riskTones: Readonly<Record<RiskLevel, BadgeTone>> = {
  CRITICAL: "red",
  HIGH: "red",
  MEDIUM: "yellow",
  LOW: "gray",
};

export const RiskBadge = ({ level }: { level: RiskLevel }) => <StateBadge tone={riskTones[level]}>{level}</StateBadge>;
