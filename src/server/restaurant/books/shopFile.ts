/**
 * A shop's books as one JSON file, `{updatedAt, updatedBy, state}`. Earlier versions of this server wrote what changed
 * later into journals beside it; whoever reads the file takes them in.
 */
import { readdir, readFile, rename } from "node:fs/promises";
import { basename, dirname, join } from "node:path";
import { joinCopies } from "../../../utils/restaurantOmniEngine/merge/index.ts";
import { combined } from "../../../utils/restaurantOmniEngine/merge/wire.ts";
import type { RestaurantOmniState } from "../../../utils/restaurantOmniEngine/types.ts";

export interface ShopFile {
  updatedAt: string;
  updatedBy: string;
  state: RestaurantOmniState;
  storeId?: string;
  revision?: number;
}

interface JournalLine extends Omit<ShopFile, "state"> {
  revision: number;
  changes: Partial<RestaurantOmniState>;
}

/** The shop has a file that cannot be read; it must not pass for an empty shop. */
class DamagedBooks extends Error {}

export async function readShopFile(path: string): Promise<ShopFile | undefined> {
  const text = await readFile(path, "utf8").catch((error: NodeJS.ErrnoException) => {
    if (error.code === "ENOENT") return undefined;
    throw error;
  });
  if (text === undefined) return refuseWhenSetAside(path);
  const file = parse(text);
  if (!file) {
    const aside = `${path}.damaged-${Date.now()}`;
    await rename(path, aside);
    console.error(
      `[Restaurant] The books in ${path} are damaged and are kept as ${aside}. Put a good copy in its place.`,
    );
    return refuseWhenSetAside(path);
  }
  const lines = await readJournals(path, file.revision ?? 0);
  const last = lines.at(-1);
  if (!last) return file;
  const changes = combined(lines.map((line) => line.changes));
  const { state } = joinCopies(file.state, changes, { unsent: {}, keepsOrder: true });
  return { ...file, state, updatedAt: last.updatedAt, updatedBy: last.updatedBy, revision: last.revision };
}

function parse(text: string): ShopFile | undefined {
  try {
    const found = JSON.parse(text) as ShopFile | null;
    return found?.state && typeof found.state === "object" ? found : undefined;
  } catch {
    return undefined;
  }
}

/** Until somebody has decided about the damaged file, nothing may begin anew in its place. */
async function refuseWhenSetAside(path: string): Promise<undefined> {
  const names = await readdir(dirname(path)).catch(() => [] as string[]);
  const aside = names.find((name) => name.startsWith(`${basename(path)}.damaged-`));
  if (!aside) return undefined;
  throw new DamagedBooks(
    `This restaurant's books on the server are damaged (${aside}). Nothing was changed; your devices keep theirs.`,
  );
}

export async function journalsOf(path: string): Promise<string[]> {
  const names = await readdir(dirname(path)).catch(() => [] as string[]);
  const start = `${basename(path, ".json")}.journal-`;
  return names
    .filter((name) => name.startsWith(start))
    .sort()
    .map((name) => join(dirname(path), name));
}

async function readJournals(path: string, since: number): Promise<JournalLine[]> {
  const texts = await Promise.all((await journalsOf(path)).map((journal) => readFile(journal, "utf8")));
  const lines = texts
    .flatMap((text) => text.split("\n"))
    .flatMap((line): JournalLine[] => {
      try {
        return line ? [JSON.parse(line)] : [];
      } catch {
        // The power went while this line was written; nobody was told that it was saved.
        return [];
      }
    });
  return lines.filter(({ revision }) => revision > since).sort((a, b) => a.revision - b.revision);
}
