/** The form of the suites that try the platform's own engines: groups of cases, each of which says what it compared. */
import { nowIso } from "../../shared/clock.ts";
import { type KeepsState, withStatePutBack } from "./putBack.ts";
import { countPassed, runCases } from "./runCases.ts";

interface GroupedOutcome {
  passed: boolean;
  /** One line with the values that were compared. */
  details: string;
}

export interface GroupedCase {
  id: string;
  group: string;
  name: string;
  /** What it promises, in a sentence. */
  description?: string;
  execute(): Promise<GroupedOutcome>;
}

export interface GroupedResult extends Pick<GroupedCase, "id" | "name" | "group">, GroupedOutcome {
  /** On failed cases only. */
  error?: string;
}

export interface GroupedReport {
  phase: string;
  title: string;
  timestamp: string;
  totalTests: number;
  passedCount: number;
  failedCount: number;
  results: GroupedResult[];
}

/** A case that needs a record which is not there throws the outcome that it comes to. */
class Missing extends Error {}

export function found<Record>(record: Record, otherwise: string): NonNullable<Record> {
  if (record === null || record === undefined) throw new Missing(otherwise);
  return record;
}

export const outcome = (passed: unknown, ...compared: unknown[]): GroupedOutcome => ({
  passed: Boolean(passed),
  details: compared.map((value) => (typeof value === "string" ? value : JSON.stringify(value))).join(" · "),
});

/** What an operation answered, for the details of a case: its refusal or that it went through. */
export const saidBy = (answer: { success: boolean; error?: string }): string =>
  answer.error || `success ${answer.success}`;

export type GroupOfCases = readonly [
  group: string,
  cases: readonly (readonly [
    name: string,
    check: () => GroupedOutcome | Promise<GroupedOutcome>,
    description?: string,
  ])[],
];

interface SuiteOptions {
  phase: number;
  title: string;
  engines: readonly KeepsState[];
  /** Before the first case, such as putting engines back to what they are seeded with. */
  begin?(): void;
  /** The details of a case that threw, and the error of one that only failed. */
  says?: { thrown: string; failed?: string };
}

export function groupedSuite(
  { phase, title, engines, begin, says = operationsWords }: SuiteOptions,
  groups: readonly GroupOfCases[],
  /** Numbers that no case carries. */
  skipped: readonly number[] = [],
) {
  let number = 0;
  const testCases: readonly GroupedCase[] = groups.flatMap(([group, cases]) =>
    cases.map(([name, check, description]) => {
      do number++;
      while (skipped.includes(number));
      const id = `TC-${phase}-${String(number).padStart(2, "0")}`;
      return { id, group, name, ...(description && { description }), execute: () => guarded(check) };
    }),
  );

  async function run(): Promise<GroupedReport> {
    begin?.();
    const results = await runCases(
      testCases.map(({ id, name, group, execute }) => ({ id, name, category: group, run: execute })),
      {
        row: ({ id, name, category, passed, details, thrown }): GroupedResult => {
          const error = passed ? undefined : (thrown?.message ?? says.failed);
          return {
            id,
            name,
            group: category,
            passed,
            details: thrown ? says.thrown : String(details),
            ...(error && { error }),
          };
        },
      },
    );
    const { total, passed, failed } = countPassed(results.map((result) => result.passed));
    return {
      phase: `Phase ${phase}`,
      title,
      timestamp: nowIso(),
      totalTests: total,
      passedCount: passed,
      failedCount: failed,
      results,
    };
  }

  return {
    testCases,
    groups: groups.map(([group]) => group),
    getTestCount: (): number => testCases.length,
    /** Leaves the consoles as they were. */
    runAllTests: (): Promise<GroupedReport> => withStatePutBack(engines, run),
  };
}

const operationsWords = { thrown: "Exception thrown during test execution", failed: "Assertion failed" };
/** For the suites of the website and its measurement, whose rows carry an error only when a case threw. */
export const websiteWords = { thrown: "Unexpected test runner exception" };

async function guarded(check: () => GroupedOutcome | Promise<GroupedOutcome>): Promise<GroupedOutcome> {
  try {
    return await check();
  } catch (error) {
    if (error instanceof Missing) return outcome(false, error.message);
    throw error;
  }
}
