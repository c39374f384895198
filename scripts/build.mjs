/** Builds the server into `build/` and, where it is older than its sources, the page into `dist/`. */
import { existsSync } from "node:fs";
import { cp, readdir, readFile, rm, stat, utimes, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { promisify } from "node:util";
import { brotliCompress } from "node:zlib";
import * as esbuild from "esbuild";

const pageSources = ["src", "public", "index.html", "vite.config.ts", "package-lock.json", ".env"];
const stamp = "dist/.built";
const week = 7 * 24 * 60 * 60 * 1000;

try {
  await Promise.all([buildServer(), buildPage()]);
} catch (error) {
  console.error(error.message);
  process.exit(1);
}

async function buildServer() {
  await esbuild.build({
    entryPoints: {
      server: "scripts/serve.ts",
      databaseThread: "src/db/databaseThread.ts",
      dayBookThread: "src/server/closing/dayBook/dayBookThread.ts",
    },
    outdir: "build",
    bundle: true,
    platform: "node",
    target: "node20",
    format: "esm",
    packages: "external",
    sourcemap: true,
    logLevel: "warning",
  });
  await rm("build/migrations", { recursive: true, force: true });
  await cp("src/db/migrations", "build/migrations", { recursive: true });
  await cp("src/server/restaurant/menuCard/pdfReader.mjs", "build/pdfReader.mjs");
}

async function buildPage() {
  const began = new Date();
  const built = existsSync(stamp) ? (await stat(stamp)).mtimeMs : 0;
  if (built && !(await hasNewer(pageSources, built))) return;
  console.log("Building the page …");
  // A test runner's own setting would make this a page for developers: slower, and without its offline files.
  process.env.NODE_ENV = "production";
  const vite = await import("vite");
  await vite.build({ logLevel: "warn" });
  await finishAssets("dist/assets", began);
  // Dated to the beginning: what changed while it was built is stale again.
  await writeFile(stamp, "");
  await utimes(stamp, began, began);
}

/** Whether something below these paths changed after a time; a deleted file changes its folder. */
async function hasNewer(paths, time) {
  for (const path of paths) {
    const info = await stat(path).catch(() => undefined);
    if (!info) continue;
    if (info.mtimeMs > time) return true;
    if (
      info.isDirectory() &&
      (await hasNewer(
        (await readdir(path)).map((name) => join(path, name)),
        time,
      ))
    )
      return true;
  }
  return false;
}

/**
 * Packs the new files for the server to hand out as they are, a fifth smaller than when packed on the way.
 * Files of earlier builds stay for a week from the day on which they were replaced, because a counter that has its page
 * open still asks for them.
 */
async function finishAssets(folder, began) {
  const list = "dist/.replaced.json";
  const before = existsSync(list) ? JSON.parse(await readFile(list, "utf8")) : {};
  const replaced = {};
  await Promise.all(
    (await readdir(folder)).map(async (name) => {
      const file = join(folder, name);
      const { mtimeMs } = await stat(file);
      if (mtimeMs < began - 1000) {
        const since = before[name] ?? began.getTime();
        if (since < began - week) return rm(file);
        replaced[name] = since;
        return;
      }
      if (!/\.(js|css|svg|json|wasm)$/.test(name)) return;
      await writeFile(`${file}.br`, await promisify(brotliCompress)(await readFile(file)));
    }),
  );
  await writeFile(list, JSON.stringify(replaced));
}
