/**
 * Books that a server kept in files before it had a database go into it once. Each shop's are compared with the file
 * after that, and the file is kept aside; one that cannot be read stays where it is, and is named.
 */
import { mkdir, rename } from "node:fs/promises";
import { join } from "node:path";
import { nowIso } from "../../../shared/clock.ts";
import { randomBase36 } from "../../../shared/ids.ts";
import { dataPath, readJsonFile } from "../../jsonFiles.ts";
import { writeSlugIndexEntry } from "../slugs.ts";
import { countPieces, databaseStore, fillIn } from "./databaseStore.ts";
import { fileStore } from "./fileStore.ts";
import { journalsOf, readShopFile, type ShopFile } from "./shopFile.ts";
import { takeApart } from "./takeApart.ts";

export async function takeRestaurantFilesIn(): Promise<void> {
  const folder = dataPath("omni_sync");
  const aside = dataPath("omni_sync_before_database");
  // The file's name is the cleaned id; shops' own ids need no cleaning.
  for (const shop of await fileStore.shops()) {
    const path = join(folder, `${shop}.json`);
    try {
      const file = await readShopFile(path);
      if (!file) continue;
      if (!(await databaseStore.read(shop)).head) await takeIn(shop, file);
      await mkdir(aside, { recursive: true, mode: 0o700 });
      for (const each of [path, ...(await journalsOf(path))])
        await rename(each, join(aside, each.slice(folder.length + 1)));
    } catch (error) {
      console.error(
        `[Restaurant] ${path} was not taken into the database and stays as it is:`,
        (error as Error).message,
      );
    }
  }
  await takeSlugsIn();
}

const piecesAtOnce = 1_000;

async function takeIn(shop: string, { state, updatedAt, updatedBy }: ShopFile): Promise<void> {
  const revision = Date.parse(updatedAt) || Date.now();
  const { pieces, ...rest } = takeApart(state, revision);
  // Everything before the head: books without one are not there yet, and the next start begins again.
  await databaseStore.remove(shop);
  for (let at = 0; at < pieces.length; at += piecesAtOnce) {
    await fillIn(shop, revision, pieces.slice(at, at + piecesAtOnce));
  }
  const stored = await countPieces(shop);
  if (stored !== pieces.length) throw new Error(`${pieces.length} records were written and ${stored} are there.`);
  const head = { storeId: randomBase36(10), updatedAt, updatedBy, ...rest, lapsesAt: nowIso() };
  await databaseStore.save(shop, undefined, { head, revision, pieces: [] });
}

async function takeSlugsIn(): Promise<void> {
  const path = dataPath("omni_sync", "_slugs.json");
  const slugs = await readJsonFile<Record<string, string>>(path, {});
  for (const [slug, shop] of Object.entries(slugs)) await writeSlugIndexEntry(slug, shop);
  if (Object.keys(slugs).length > 0) await rename(path, dataPath("omni_sync_before_database", "_slugs.json"));
}
