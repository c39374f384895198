/**
 * What lint can't see: no screen imports another area's screen, every book stands where backup and reset find it, and
 * older phones can read the page.
 */
import { readdirSync, readFileSync } from "node:fs";
import { dirname, join, normalize, sep } from "node:path";

// What two areas share belongs into `src/ui`. Only the shell joins them.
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

// Backup and reset find the books by the names of their files (`src/engines/allBooks.ts`); another name would lose one.
const isFound = /[\\/](books|\w*Books?)\.ts$/;
const defines = /\bdefine(?:BackOfficeBook|Book|RecordList|Register)\b[\s\S]*(?:backup: "shop"|reset: "(?!never))/;
const hidden = readdirSync("src", { recursive: true })
  .map((name) => join("src", name))
  .filter((path) => /\.tsx?$/.test(path) && !/\.test\.tsx?$/.test(path))
  .filter((path) => !(isFound.test(path) && /^src[\\/](engines|utils)[\\/]/.test(path)))
  .filter((path) => defines.test(readFileSync(path, "utf8")));

if (hidden.length > 0) {
  console.error(
    `Backup and reset don't find these books. Define each in src/engines or src/utils, in a file called books.ts, …Book.ts or …Books.ts:\n${hidden.join("\n")}`,
  );
  process.exit(1);
}

// An iPhone of 2015 refuses a whole file over one look-behind or static block, and what imports it stays white.
const onlyServer = /^src[\\/](server|db)[\\/]|\.test\.tsx?$/;
const unreadable = readdirSync("src", { recursive: true })
  .map((name) => join("src", name))
  .filter((path) => /\.tsx?$/.test(path) && !onlyServer.test(path))
  .filter((path) => /\(\?<[=!]|^\s*static \{/m.test(readFileSync(path, "utf8")));

if (unreadable.length > 0) {
  console.error(
    `Safari before 16.4 can't read a look-behind, "(?<=" or "(?<!", nor a static block of a class:\n${unreadable.join("\n")}`,
  );
  process.exit(1);
}
