/** Which shop a restaurant's name on the web belongs to. The first holder keeps it. */
import { existsSync } from "node:fs";
import { eq } from "drizzle-orm";
import { db, isDatabaseConfigured, run } from "../../db/client.ts";
import { restaurantSlug } from "../../db/schema.ts";
import { cleanBizId } from "../../shared/ids.ts";
import { shopInMemory } from "../accounts/memoryStore.ts";
import { dataPath, onOtherFolder, readJsonFile, writeJsonFile } from "../jsonFiles.ts";

export const getSlugIndexFilePath = (): string => dataPath("omni_sync", "_slugs.json");

/** Every push says the shop's name again; whom a name belongs to never changes while the shop exists. */
const known = new Map<string, string>();
const mostKnown = 20_000;
let file: Promise<Map<string, string>> | undefined;
onOtherFolder(() => {
  known.clear();
  file = undefined;
});

const plainSlug = (slug: string): string =>
  String(slug ?? "")
    .trim()
    .toLowerCase();

export async function tenantOfSlug(slug: string): Promise<string | undefined> {
  const name = plainSlug(slug);
  if (!isDatabaseConfigured) return (await fileIndex()).get(name);
  const [holder] = await run<{ shop: string }>(findHolder, [name]);
  return holder?.shop;
}

const findHolder = { name: "slug holder", text: "select shop from restaurant_slug where slug = $1" };

/** Answers whether the shop holds the slug now. */
export async function writeSlugIndexEntry(slug: string, tenantId: string): Promise<boolean> {
  const name = plainSlug(slug);
  if (!name || !tenantId || name.length > 120) return false;
  if (known.get(name) === tenantId) return true;
  const holder = (await tenantOfSlug(name)) ?? (await claim(name, tenantId));
  if (holder !== tenantId) return false;
  if (known.size >= mostKnown) known.clear();
  known.set(name, tenantId);
  return true;
}

async function claim(name: string, tenantId: string): Promise<string | undefined> {
  const owner = shopInMemory(name);
  if (owner && owner !== tenantId) return undefined;
  // Another shop's id is its address, too.
  if (name !== tenantId.toLowerCase() && (await isShopId(name))) return undefined;
  if (isDatabaseConfigured) {
    await db.insert(restaurantSlug).values({ slug: name, shop: tenantId }).onConflictDoNothing();
    return tenantOfSlug(name);
  }
  (await fileIndex()).set(name, tenantId);
  await saveIndex();
  return tenantId;
}

async function isShopId(name: string): Promise<boolean> {
  if (!isDatabaseConfigured) return existsSync(dataPath("omni_sync", `${cleanBizId(name)}.json`));
  return (await run(findShop, [name])).length > 0;
}
const findShop = { name: "slug is a shop", text: "select shop from restaurant_books where shop = $1" };

export async function forgetSlugsOf(tenantId: string): Promise<void> {
  for (const [slug, holder] of known) if (holder === tenantId) known.delete(slug);
  if (isDatabaseConfigured) {
    await db.delete(restaurantSlug).where(eq(restaurantSlug.shop, tenantId));
    return;
  }
  const index = await fileIndex();
  for (const [slug, holder] of index) if (holder === tenantId) index.delete(slug);
  await saveIndex();
}

function fileIndex(): Promise<Map<string, string>> {
  file ??= readJsonFile<unknown>(getSlugIndexFilePath(), {}).then(
    (found) => new Map(Object.entries(found && typeof found === "object" && !Array.isArray(found) ? found : {})),
  );
  return file;
}

/** A name that could not be written down is claimed again with the next push. */
async function saveIndex(): Promise<void> {
  try {
    await writeJsonFile(getSlugIndexFilePath(), Object.fromEntries(await fileIndex()));
  } catch (error) {
    console.error("[Restaurant] The index of restaurant names could not be written:", error);
  }
}
