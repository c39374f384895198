/** Making an empty database takes seconds, copying one a moment: each test's own database begins as a copy. */
import { createHash } from "node:crypto";
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync } from "node:fs";
import { join, resolve } from "node:path";
import { connectPglite } from "../src/db/pglite.ts";

export async function setup(): Promise<void> {
  const template = resolve("node_modules/.cache/test-databases", fingerprint("src/db/migrations"));
  if (!existsSync(template)) {
    // Two test runs may make it at the same time; the first one to finish gives it its name.
    const draft = `${template}.${process.pid}`;
    mkdirSync(draft, { recursive: true });
    await (await connectPglite(draft)).close();
    if (existsSync(template)) rmSync(draft, { recursive: true });
    else renameSync(draft, template);
  }
  process.env.PGLITE_TEMPLATE = template;
}

function fingerprint(folder: string): string {
  const hash = createHash("sha256");
  for (const name of readdirSync(folder).sort()) {
    if (name.endsWith(".sql")) hash.update(readFileSync(join(folder, name)));
  }
  return hash.digest("hex").slice(0, 16);
}
