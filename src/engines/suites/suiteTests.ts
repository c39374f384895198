import { describe, expect, test } from "vitest";

/** What the suites' rows have in common, whatever names each gives its fields. */
interface SuiteRow {
  id?: string;
  testId?: string;
  testName?: string;
  name?: string;
  title?: string;
  description?: string;
  passed?: boolean;
  status?: string;
  message?: string;
  error?: string;
  errorMessage?: string;
  details?: unknown;
  actual?: string;
}

type SuiteReport = readonly SuiteRow[] | { results: readonly SuiteRow[] };

/**
 * Runs a verification suite once, as its screen does, and makes a test of each of its cases. `failing` names the cases
 * that fail on a sound system; they are watched too, since one that passes all of a sudden is news.
 */
export async function suiteTests(name: string, run: () => unknown, failing: readonly string[] = []): Promise<void> {
  const report = (await run()) as SuiteReport;
  const rows = "results" in report ? report.results : report;
  describe(name, () => {
    for (const row of rows) {
      const title = titleOf(row);
      const isKnownToFail = failing.some((id) => title.startsWith(id));
      test(isKnownToFail ? `${title} (known to fail)` : title, () => {
        const isPassed = row.passed ?? ["PASSED", "PASS"].includes(row.status ?? "");
        const text = [row.message, row.error, row.errorMessage, row.actual, row.details].filter(Boolean).join("\n");
        expect(isPassed, text).toBe(!isKnownToFail);
      });
    }
  });
}

function titleOf(row: SuiteRow): string {
  const id = row.id ?? row.testId ?? "";
  const name = row.testName ?? row.name ?? row.title ?? row.description ?? "";
  return name.startsWith(id) ? name : `${id} ${name}`;
}
