import type { GroupedReport } from "../../engines/suites/groupedSuite.ts";
import type { TimedReport, TimedResult } from "../../engines/suites/timedSuite.ts";
import { linesOf } from "../../ui/kit/layers/SuiteFrame.tsx";

/** The rows of a suite whose cases say what they compared. */
export const groupedLines = (report: GroupedReport | undefined, detailsAre: string) =>
  linesOf(report?.results, ({ group, details, error }) => ({
    category: group,
    details: [`${detailsAre} ${details}`, error && `Error: ${error}`].filter(Boolean).join("\n"),
  }));

/** The rows of a suite whose cases are timed. The search also finds a case by its group, which the details name. */
export const timedLines = (
  report: TimedReport | undefined,
  detailsOf: (result: TimedResult) => readonly (string | undefined)[],
) =>
  linesOf(report?.results, (result) => ({
    category: result.group,
    details: detailsOf(result).filter(Boolean).join("\n"),
  }));
