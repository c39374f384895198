/** `npm run suites [name]`: every verification suite against the real engines, without a browser, one line each. */

import { spawnSync } from "node:child_process";
import { readFileSync, rmSync } from "node:fs";

const report = "test-results/suites.json";
rmSync(report, { force: true });
const chosen = process.argv.slice(2);
const run = spawnSync(
  process.execPath,
  [
    "node_modules/vitest/vitest.mjs",
    "run",
    "--project",
    "suites",
    "--silent",
    "--reporter=json",
    `--outputFile=${report}`,
    ...chosen,
  ],
  { stdio: ["ignore", "ignore", "inherit"] },
);

const suites = new Map();
const faults = [];
for (const file of JSON.parse(readFileSync(report, "utf8")).testResults) {
  if (!file.assertionResults.length) faults.push(`${file.name}\n${file.message}`);
  for (const { ancestorTitles, title, status, failureMessages } of file.assertionResults) {
    const suite = ancestorTitles[0];
    const counts = suites.get(suite) ?? { passed: 0, failed: 0, known: 0 };
    counts[status !== "passed" ? "failed" : title.endsWith("(known to fail)") ? "known" : "passed"] += 1;
    suites.set(suite, counts);
    if (status !== "passed") faults.push(`${suite}: ${title}\n${failureMessages.join("\n").split("\n    at ")[0]}`);
  }
}
const width = Math.max(...[...suites.keys()].map(({ length }) => length));
const inOrder = [...suites].sort(([a], [b]) => a.localeCompare(b, "en", { numeric: true }));
for (const [name, { passed, failed, known }] of inOrder) {
  const counts = `${String(passed).padStart(3)} passed  ${String(failed).padStart(3)} failed`;
  console.log(`${name.padEnd(width)}  ${counts}${known ? `  ${known} known to fail` : ""}`);
}
if (faults.length) console.error(`\n${faults.join("\n\n")}`);
process.exit(run.status ?? 1);
