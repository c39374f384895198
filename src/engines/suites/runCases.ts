/**
 * How every verification suite runs: a table of cases against the live engines, one after the other, each guarded and
 * timed, none of which stops the run. The suite gives its rows the form that its screen and its downloads carry.
 */

export interface Outcome {
  passed: boolean;
  message?: string;
  details?: unknown;
  error?: string;
}

export interface SuiteCase {
  id: string;
  name: string;
  category?: string;
  /**
   * Answers what it found, or throws a sentence that says what does not hold. A case that answers nothing has passed,
   * and so has one that answers a text, which is then its message.
   */
  run(): Found | Promise<Found>;
}

// biome-ignore lint/suspicious/noConfusingVoidType: a case that only throws or returns needs no last line
type Found = Outcome | string | void;

/** For a case that says in a sentence what does not hold. */
export function expect(holds: unknown, otherwise: string): asserts holds {
  if (!holds) throw new Error(otherwise);
}

/** What is known of a case when it has run. */
export interface Verdict extends Outcome {
  id: string;
  name: string;
  category: string;
  /** By the suite's clock, not rounded. */
  ms: number;
  /** What the case threw, when it did. */
  thrown?: Error;
}

/** The row that most suites report. */
export interface CaseResult {
  id: string;
  name: string;
  category: string;
  status: "PASSED" | "FAILED";
  durationMs: number;
  message: string;
  details?: string;
}

/** As four suites of the back office write it: no details of a failed case, which always took two milliseconds. */
export const backOfficeRow = ({ id, name, category, passed, ms, message = "", details }: Verdict): CaseResult => ({
  id,
  name,
  category,
  status: passed ? "PASSED" : "FAILED",
  durationMs: passed ? Math.round(ms) : 2,
  message,
  ...(typeof details === "string" && { details }),
});

interface RunOptions<Row> {
  /** The row that the suite reports for a verdict. */
  row(verdict: Verdict): Row;
  /** High-resolution milliseconds unless the suite takes the wall clock. */
  clock?(): number;
  /** Told of each row as it comes. */
  onRow?(row: Row): void;
}

/** For cases that wait for nothing: the rows stand when this returns. */
export function runCasesAtOnce<Row>(cases: readonly SuiteCase[], options: RunOptions<Row>): Row[] {
  return cases.map((entry) => {
    const judge = begin(entry, options);
    try {
      return judge(entry.run() as Found);
    } catch (error) {
      return judge(undefined, error);
    }
  });
}

export async function runCases<Row>(cases: readonly SuiteCase[], options: RunOptions<Row>): Promise<Row[]> {
  const rows: Row[] = [];
  for (const entry of cases) {
    const judge = begin(entry, options);
    try {
      rows.push(judge(await entry.run()));
    } catch (error) {
      rows.push(judge(undefined, error));
    }
  }
  return rows;
}

function begin<Row>({ id, name, category = "" }: SuiteCase, options: RunOptions<Row>) {
  const { clock = () => performance.now(), row, onRow } = options;
  const startedAt = clock();
  return (found: Found, error?: unknown): Row => {
    const ms = clock() - startedAt;
    const thrown = error === undefined ? undefined : error instanceof Error ? error : new Error(String(error));
    const outcome = thrown
      ? { passed: false, message: thrown.message, thrown }
      : typeof found === "object"
        ? found
        : { passed: true, message: found || undefined };
    const made = row({ id, name, category, ms, ...outcome });
    onRow?.(made);
    return made;
  };
}

/** What a run comes to; the rate is a whole percentage, 0 when nothing ran. */
export function countPassed(passed: readonly boolean[]): {
  total: number;
  passed: number;
  failed: number;
  rate: number;
} {
  const total = passed.length;
  const good = passed.filter(Boolean).length;
  return { total, passed: good, failed: total - good, rate: total ? Math.round((good / total) * 100) : 0 };
}
