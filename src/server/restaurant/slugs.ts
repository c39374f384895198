/** Which shop a restaurant's name on the web belongs to. The first holder keeps it. */
import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { cleanBizId } from "../../shared/ids.ts";
import { shopInMemory } from "../accounts/memoryStore.ts";
import { dataPath } from "../jsonFiles.ts";

export const getSlugIndexFilePath = (): string => dataPath("omni_sync", "_slugs.json");

const known = new Map<string, Map<string, string>>();

function slugs(): Map<string, string> {
  const path = getSlugIndexFilePath();
  let index = known.get(path);
  if (!index) {
    index = new Map(Object.entries(readIndex(path)));
    known.set(path, index);
  }
  return index;
}

function readIndex(path: string): Record<string, string> {
  try {
    const found: unknown = existsSync(path) ? JSON.parse(readFileSync(path, "utf8")) : {};
    return found && typeof found === "object" && !Array.isArray(found) ? (found as Record<string, string>) : {};
  } catch {
    return {};
  }
}

export const readSlugIndex = (): Record<string, string> => Object.fromEntries(slugs());

const plainSlug = (slug: string): string =>
  String(slug ?? "")
    .trim()
    .toLowerCase();

export const tenantOfSlug = (slug: string): string | undefined => slugs().get(plainSlug(slug));

/** Answers whether the shop holds the slug now. */
export function writeSlugIndexEntry(slug: string, tenantId: string): boolean {
  const name = plainSlug(slug);
  if (!name || !tenantId || name.length > 120) return false;
  const holder = slugs().get(name);
  if (holder) return holder === tenantId;
  const owner = shopInMemory(name);
  if (owner && owner !== tenantId) return false;
  // Another shop's id is its address, too.
  const isOthersId = name !== tenantId.toLowerCase() && existsSync(dataPath("omni_sync", `${cleanBizId(name)}.json`));
  if (isOthersId) return false;
  slugs().set(name, tenantId);
  save();
  return true;
}

export function forgetSlugsOf(tenantId: string): void {
  const held = [...slugs()].filter(([, holder]) => holder === tenantId);
  for (const [slug] of held) slugs().delete(slug);
  if (held.length > 0) save();
}

function save(): void {
  const path = getSlugIndexFilePath();
  try {
    mkdirSync(dataPath("omni_sync"), { recursive: true, mode: 0o700 });
    writeFileSync(`${path}.new`, JSON.stringify(readSlugIndex()), { mode: 0o600 });
    renameSync(`${path}.new`, path);
  } catch (error) {
    console.error("[Restaurant] The index of restaurant names could not be written:", error);
  }
}
