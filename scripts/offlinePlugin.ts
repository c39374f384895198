/** Gives the built page a service worker that keeps every file of the build, so that a counter opens without a network. */
import { createHash } from "node:crypto";
import { existsSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join, sep } from "node:path";
import type { Plugin } from "vite";

const template = new URL("./serviceWorker.js", import.meta.url);
/** Nobody reads source maps or looks at the dining site's plates without a network. */
const leftOut = /\.map$|^images\/public\//;

export function offlinePage(): Plugin {
  let publicFolder = "public";
  return {
    name: "offline-page",
    apply: "build",
    configResolved: (config) => {
      publicFolder = config.publicDir;
    },
    writeBundle: ({ dir = "dist" }, bundle) => {
      // The folder may still hold an older build's files, so the list comes from the build itself.
      const files = [...Object.keys(bundle), ...listFiles(publicFolder)].filter((file) => !leftOut.test(file)).sort();
      const hash = createHash("sha256");
      for (const file of files) hash.update(file).update(readFileSync(join(dir, file)));
      const worker = readFileSync(template, "utf8")
        .replace('"BUILD"', JSON.stringify(hash.digest("hex").slice(0, 12)))
        .replace('["FILES"]', JSON.stringify(files.map((file) => `/${file}`)));
      writeFileSync(join(dir, "sw.js"), worker);
    },
  };
}

function listFiles(folder: string): string[] {
  if (!existsSync(folder)) return [];
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) =>
      join(entry.parentPath, entry.name)
        .slice(folder.length + 1)
        .split(sep)
        .join("/"),
    );
}
