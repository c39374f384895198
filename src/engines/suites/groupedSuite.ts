/** The form of the suites that try the operations engines: groups of cases, each of which says what it compared. */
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
  cases: readonly (readonly [name: string, check: () => GroupedOutcome | Promise<GroupedOutcome>])[],
];

export function groupedSuite(
  { phase, title, engines }: { phase: number; title: string; engines: readonly KeepsState[] },
  groups: readonly GroupOfCases[],
  /** Numbers that no case carries. */
  skipped: readonly number[] = [],
) {
  let number = 0;
  const testCases: readonly GroupedCase[] = groups.flatMap(([group, cases]) =>
    cases.map(([name, check]) => {
      do number++;
      while (skipped.includes(number));
      return { id: `TC-${phase}-${String(number).padStart(2, "0")}`, group, name, execute: () => guarded(check) };
    }),
  );

  async function run(): Promise<GroupedReport> {
    const results = await runCases(
      testCases.map(({ id, name, group, execute }) => ({ id, name, category: group, run: execute })),
      {
        row: ({ id, name, category, passed, details, thrown }): GroupedResult => ({
          id,
          name,
          group: category,
          passed,
          details: thrown ? "Exception thrown during test execution" : String(details),
          ...(!passed && { error: thrown?.message ?? "Assertion failed" }),
        }),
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

async function guarded(check: () => GroupedOutcome | Promise<GroupedOutcome>): Promise<GroupedOutcome> {
  try {
    return await check();
  } catch (error) {
    if (error instanceof Missing) return outcome(false, error.message);
    throw error;
  }
}
