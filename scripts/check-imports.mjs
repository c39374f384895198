/** No screen imports another area's screen: what two areas share belongs into `src/ui`. Only the shell joins them. */
import { readdirSync, readFileSync } from "node:fs";
import { dirname, join, normalize, sep } from "node:path";

const screens = normalize("src/screens");
const registry = join(screens, "shell", "registry.ts");
const areaOf = (path) => path.slice(screens.length + 1).split(sep)[0];
const imports = /(?:\bfrom|\bimport\(?)\s*["'](\.[^"']+)["']/g;

const faults = readdirSync(screens, { recursive: true })
  .map((name) => join(screens, name))
  .filter((path) => /\.tsx?$/.test(path) && path !== registry)
  .flatMap((path) =>
    [...readFileSync(path, "utf8").matchAll(imports)]
      .map(([, target]) => join(dirname(path), target))
      .filter((target) => target.startsWith(screens + sep) && areaOf(target) !== areaOf(path))
      .map((target) => `${path} imports ${target}`),
  );

if (faults.length > 0) {
  console.error(`A screen imports another area's screen; share it through src/ui instead:\n${faults.join("\n")}`);
  process.exit(1);
}
