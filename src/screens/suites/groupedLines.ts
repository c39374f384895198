import type { GroupedReport } from "../../engines/suites/groupedSuite.ts";
import type { TimedReport, TimedResult } from "../../engines/suites/timedSuite.ts";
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

/** The rows of a suite whose cases are timed. The search also finds a case by its group, which the details name. */
export const timedLines = (
  report: TimedReport | undefined,
  detailsOf: (result: TimedResult) => readonly (string | undefined)[],
): SuiteLine[] =>
  (report?.results ?? []).map((result) => ({
    id: result.testId,
    title: result.name,
    category: result.group,
    passed: result.passed,
    time: `${result.durationMs}ms`,
    details: detailsOf(result).filter(Boolean).join("\n"),
  }));
