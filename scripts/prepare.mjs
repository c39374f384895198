/** What every command needs before it begins: the folder of the project and its locked dependencies. */
import { spawnSync } from "node:child_process";
import { existsSync, readFileSync } from "node:fs";
import { fileURLToPath } from "node:url";

process.chdir(fileURLToPath(new URL("..", import.meta.url)));
refuseOldNode();

/** Runs a program with its output shown; a failure ends this one with the given sentence. */
export function run(program, args, sentence) {
  const { status, error } = spawnSync(program, args, { stdio: "inherit" });
  if (status === 0) return;
  console.error(`\n${sentence}${error ? ` (${error.message})` : ""}`);
  process.exit(1);
}

/** An older Node would fail much later, with a sentence that names something else. */
function refuseOldNode() {
  const least = JSON.parse(readFileSync("package.json", "utf8")).engines.node.replace(">=", "");
  const [major, minor] = process.versions.node.split(".").map(Number);
  const [leastMajor, leastMinor] = least.split(".").map(Number);
  if (major > leastMajor || (major === leastMajor && minor >= leastMinor)) return;
  console.error(
    `This is Node ${process.versions.node}. Install Node ${least} or newer, best the newest "LTS" of nodejs.org.`,
  );
  process.exit(1);
}

/** Exactly the versions of the lock file, only where something is missing or of another version. */
export function installDependencies() {
  if (areDependenciesInstalled()) return;
  console.log("Installing the locked dependencies …");
  // `ci` begins from nothing; an existing folder is only brought up to date.
  const how = existsSync("node_modules") ? ["install", "--no-save"] : ["ci"];
  // Electron's program is a download of its own, which only the machine that builds the installer needs.
  process.env.ELECTRON_SKIP_BINARY_DOWNLOAD ??= "1";
  const sentence = "The dependencies could not be installed. Is the npm registry reachable?";
  run("npm", [...how, "--include=dev", "--no-audit", "--no-fund"], sentence);
}

function areDependenciesInstalled() {
  const versions = (file) => (existsSync(file) ? JSON.parse(readFileSync(file, "utf8")).packages : {});
  const installed = versions("node_modules/.package-lock.json");
  // Packages for other systems are locked too and rightly absent here.
  return Object.entries(versions("package-lock.json")).every(
    ([path, { version, optional }]) => !path || optional || installed[path]?.version === version,
  );
}
