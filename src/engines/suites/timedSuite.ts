/** The form of the suites for security and data: a case returns or throws a sentence, and each is timed by the clock. */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { type KeepsState, withStatePutBack } from "./putBack.ts";
import { countPassed, runCases, type SuiteCase } from "./runCases.ts";

export interface TimedResult {
  testId: string;
  group: string;
  name: string;
  passed: boolean;
  durationMs: number;
  /** On failed cases only. */
  errorMessage?: string;
}

export interface TimedReport {
  timestamp: string;
  totalTests: number;
  passedCount: number;
  failedCount: number;
  durationMs: number;
  results: TimedResult[];
}

export type TimedGroup = readonly [
  group: string,
  cases: readonly (readonly [name: string, check: () => void | Promise<void>])[],
];

export function timedSuite(
  phase: number,
  engines: readonly KeepsState[],
  groups: readonly TimedGroup[],
  /** Numbers that no case carries. */
  skipped: readonly number[] = [],
) {
  let number = 0;
  const cases = groups.flatMap(([category, checks]) =>
    checks.map(([name, check]) => {
      do number++;
      while (skipped.includes(number));
      return { id: `TC-${phase}-${String(number).padStart(2, "0")}`, name, category, run: check };
    }),
  );

  const suite = {
    groups: groups.map(([group]) => group),
    count: cases.length,
    /** Of the last run. */
    cachedResults: [] as TimedResult[],
    getTestResults: (): TimedResult[] => suite.cachedResults,
    /**
     * Leaves the consoles, and everybody's records, as they were. Tests leave out the cases with a time limit, which one
     * pause of a busy machine breaks.
     */
    runAllTests: (leftOut: readonly string[] = []): Promise<TimedReport> =>
      withStatePutBack(engines, () => run(cases.filter(({ id }) => !leftOut.includes(id)))),
  };

  async function run(chosen: readonly SuiteCase[]): Promise<TimedReport> {
    const startedAt = nowMs();
    const results = await runCases(chosen, {
      clock: nowMs,
      row: ({ id, name, category, passed, ms, thrown }): TimedResult => ({
        testId: id,
        group: category,
        name,
        passed,
        durationMs: ms,
        ...(thrown && { errorMessage: thrown.message }),
      }),
    });
    suite.cachedResults = results;
    const { total, passed, failed } = countPassed(results.map((result) => result.passed));
    return {
      timestamp: nowIso(),
      totalTests: total,
      passedCount: passed,
      failedCount: failed,
      durationMs: nowMs() - startedAt,
      results,
    };
  }
  return suite;
}

/** For a case with a time limit: the fastest of three tries counts, since a slow counter PC pauses now and then. */
export async function fastestOfThree(work: () => unknown): Promise<number> {
  let fastest = Number.POSITIVE_INFINITY;
  for (let tries = 0; tries < 3; tries++) {
    const startedAt = performance.now();
    await work();
    fastest = Math.min(fastest, performance.now() - startedAt);
  }
  return Math.round(fastest);
}
