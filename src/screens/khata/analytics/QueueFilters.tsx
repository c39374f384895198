import { Select } from "@mantine/core";
import type { PriorityLevel, RiskLevel } from "../../../engines/receivables/index.ts";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import styles from "./Analytics.module.css";

export interface QueueCriteria {
  search: string;
  riskLevel: RiskLevel | "ALL";
  priorityLevel: PriorityLevel | "ALL";
}

interface QueueFiltersProps {
  value: QueueCriteria;
  onChange(value: QueueCriteria): void;
}

const priorities: readonly (PriorityLevel | "ALL")[] = ["ALL", "URGENT", "HIGH", "MEDIUM", "LOW"];
const risks: readonly (RiskLevel | "ALL")[] = ["ALL", "CRITICAL", "HIGH", "MEDIUM", "LOW"];

const choices = (levels: readonly string[], every: string, name: string) =>
  levels.map((value) => ({ value, label: value === "ALL" ? every : `${value} ${name}` }));

export const QueueFilters = ({ value, onChange }: QueueFiltersProps) => (
  <div className={styles.filters} role="search">
    <SearchBox
      value={value.search}
      placeholder="Search customer name or code..."
      onChange={(search) => onChange({ ...value, search })}
    />
    <Select
      aria-label="Priority"
      allowDeselect={false}
      data={choices(priorities, "All Priorities", "priority")}
      value={value.priorityLevel}
      onChange={(level) => onChange({ ...value, priorityLevel: level as QueueCriteria["priorityLevel"] })}
    />
    <Select
      aria-label="Risk"
      allowDeselect={false}
      data={choices(risks, "All Risk Levels", "risk")}
      value={value.riskLevel}
      onChange={(level) => onChange({ ...value, riskLevel: level as QueueCriteria["riskLevel"] })}
    />
  </div>
);
