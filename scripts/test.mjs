/** `npm test`: installs what is missing, then runs everything that says whether the tree is sound. */
import { spawn } from "node:child_process";
import { existsSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { installDependencies, run } from "./prepare.mjs";

installDependencies();
installPrograms();

const report = "test-results/report.json";
rmSync(report, { force: true });
const checks = [
  await succeeds("Lint", "node_modules/.bin/biome", "check", ".", "--diagnostic-level=error"),
  await succeeds("Imports", process.execPath, "scripts/check-imports.mjs"),
  await succeeds("Types", "node_modules/.bin/tsc", "-p", "."),
];
const reporters = ["--reporter=default", "--silent=passed-only", "--reporter=json", `--outputFile.json=${report}`];
const isWhole = await succeeds("Tests", "node_modules/.bin/vitest", "run", ...reporters);

const { passed, failed } = countTests();
const fine = checks.filter(Boolean).length;
const allFailed = checks.length - fine + failed;
// A run can break outside its tests: an error nobody caught, a journey server that never came up.
const broken = !isWhole && failed === 0 ? 1 : 0;
console.log(`\n${fine + passed} passed, ${allFailed + broken} failed`);
process.exit(allFailed + broken > 0 ? 1 : 0);

function countTests() {
  if (!existsSync(report)) return { passed: 0, failed: 0 };
  const { numPassedTests, numFailedTests, testResults } = JSON.parse(readFileSync(report, "utf8"));
  const unreadable = testResults.filter(
    ({ status, assertionResults }) => status === "failed" && !assertionResults.length,
  );
  return { passed: numPassedTests, failed: numFailedTests + unreadable.length };
}

function succeeds(what, program, ...args) {
  console.log(`\n${what}`);
  return new Promise((resolve) => {
    const child = spawn(program, args, { stdio: "inherit" });
    child.on("error", (error) => resolve(void console.error(error.message)));
    child.on("exit", (code) => resolve(code === 0));
  });
}

/** Chromium for the journeys, PostgreSQL for the repositories; both come from the system's own packages. */
function installPrograms() {
  const versions = existsSync("/usr/lib/postgresql") ? readdirSync("/usr/lib/postgresql") : [];
  const isThere = {
    chromium: ["/usr/bin/chromium", "/usr/bin/chromium-browser", "/usr/bin/google-chrome", process.env.CHROMIUM_PATH],
    // The client alone, which many machines have, starts no server.
    postgresql: [
      ...versions.map((version) => `/usr/lib/postgresql/${version}/bin/initdb`),
      ...process.env.PATH.split(":").map((folder) => `${folder}/initdb`),
    ],
  };
  const missing = Object.keys(isThere).filter((name) => !isThere[name].some((path) => path && existsSync(path)));
  if (missing.length === 0) return;
  const command = `apt-get install -y --no-install-recommends ${missing.join(" ")}`;
  if (process.getuid?.() !== 0 || !existsSync("/usr/bin/apt-get")) {
    console.error(`The tests need ${missing.join(" and ")}. Install with: sudo ${command}`);
    process.exit(1);
  }
  console.log(`Installing ${missing.join(" and ")} …`);
  process.env.DEBIAN_FRONTEND = "noninteractive";
  run("apt-get", ["update", "-qq"], "The system's package list could not be read.");
  run("apt-get", command.split(" ").slice(1), `${missing.join(" and ")} could not be installed.`);
}
