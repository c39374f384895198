/** Everything that was reported and what was done about it. It ends with the page. */
import { memoryOf } from "../../../utils/memory.ts";
import { DEFAULT_SECURITY_RULES } from "./rules.ts";
import type {
  ContainmentRecord,
  ForensicEvidence,
  SecurityEventRecord,
  SecurityFinding,
  SecurityRule,
} from "./types.ts";

interface SecurityState {
  rules: SecurityRule[];
  /** The lists begin with what is newest. */
  events: SecurityEventRecord[];
  findings: SecurityFinding[];
  containments: ContainmentRecord[];
  evidence: ForensicEvidence[];
}

export const memory = memoryOf(
  (): SecurityState => ({
    rules: structuredClone([...DEFAULT_SECURITY_RULES]),
    events: [],
    findings: [],
    containments: [],
    evidence: [],
  }),
);

/** A filter names what it wants; `null` asks for the records of no tenant, and an empty text for all of them. */
export function matching<Row extends object>(rows: readonly Row[], filter: Partial<NoInfer<Row>> = {}): Row[] {
  const wanted = (Object.entries(filter) as [keyof Row, unknown][]).filter(
    ([, value]) => value !== undefined && value !== "",
  );
  return rows.filter((row) => wanted.every(([field, value]) => row[field] === value));
}
