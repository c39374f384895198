/**
 * The settings of a server started by hand: what the process was given holds over the file `.env`, and that over
 * the secrets drawn for the first start, which must stay the same or pending codes and signed links would end.
 */
import { randomBytes } from "node:crypto";
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { config, parse } from "dotenv";
import { writeFileWhole } from "./jsonFiles.ts";
import { secretsToDraw } from "./settings.ts";

export const readSettings = (): void => void config({ quiet: true });

export async function loadSecrets(dataFolder: string): Promise<void> {
  const file = join(dataFolder, "secrets.env");
  const kept = existsSync(file) ? parse(readFileSync(file)) : {};
  const missing = secretsToDraw.filter((name) => !process.env[name] && !kept[name]);
  if (missing.length > 0) {
    for (const name of missing) kept[name] = randomBytes(32).toString("hex");
    const lines = Object.entries(kept).map(([name, value]) => `${name}=${value}\n`);
    await writeFileWhole(file, lines.join(""));
  }
  for (const [name, value] of Object.entries(kept)) process.env[name] ||= value;
}
