import type { GroupedReport } from "../../engines/suites/groupedSuite.ts";
import type { TimedReport } from "../../engines/suites/timedSuite.ts";
import type { SuiteLine } from "../../ui/kit/layers/SuiteFrame.tsx";

/** The rows of a suite whose cases say what they compared. */
export const groupedLines = (report: GroupedReport | undefined, detailsAre: string): SuiteLine[] =>
  (report?.results ?? []).map(({ id, name, group, passed, details, error }) => ({
    id,
    title: name,
    category: group,
    passed,
    details: [`${detailsAre} ${details}`, error && `Error: ${error}`].filter(Boolean).join("\n"),
  }));

/** The rows of a suite whose cases are timed; a passed one has nothing to add but its group. */
export const timedLines = (report: TimedReport | undefined): SuiteLine[] =>
  (report?.results ?? []).map(({ testId, name, group, passed, durationMs, errorMessage }) => ({
    id: testId,
    title: name,
    category: group,
    passed,
    time: `${durationMs}ms`,
    details: errorMessage,
  }));
