/**
 * What a link needs to come back after a restart, one text a name: in the database, where any server finds it, else in
 * the shop's folder. "creds" is there as soon as the phone has agreed.
 */
import { readdir, readFile, rename, rm } from "node:fs/promises";
import { join } from "node:path";
import { isDatabaseConfigured, run } from "../../../db/client.ts";
import { isHeld } from "../../../db/leases.ts";
import { cleanBizId } from "../../../shared/ids.ts";
import { dataPath, writeFileWhole } from "../../jsonFiles.ts";

export interface LinkKeys {
  shop: string;
  /** Empty when there is none. */
  read(name: string): Promise<string>;
  /** An empty text removes the key. */
  write(name: string, text: string): Promise<void>;
  removeAll(): Promise<void>;
}

export const linkKeysOf = (shop: string): LinkKeys => (isDatabaseConfigured ? keyRows(shop) : keyFiles(shop));

export const isLinkSaved = async (shop: string): Promise<boolean> => (await linkKeysOf(shop).read("creds")) !== "";

/** Shops whose phone has agreed to a link that no server holds at the moment. */
export async function idleLinks(): Promise<string[]> {
  if (isDatabaseConfigured) return (await run<{ shop: string }>(statements.idle, [])).map(({ shop }) => shop);
  const folders = await readdir(dataPath("wa_sessions")).catch(() => [] as string[]);
  const saved = await Promise.all(folders.map(isLinkSaved));
  return folders.filter((_, at) => saved[at]);
}

/** One form for both, so that files can become rows. */
const plain = (name: string) => name.replaceAll("/", "__").replaceAll(":", "-");
const area = (name: string) => `wa_link/${plain(name)}`;

const keyRows = (shop: string): LinkKeys => ({
  shop,
  read: async (name) => (await run<{ text: string }>(statements.read, [shop, area(name)]))[0]?.text ?? "",
  write: async (name, text) => {
    await (text ? run(statements.write, [shop, area(name), text]) : run(statements.remove, [shop, area(name)]));
  },
  removeAll: async () => void (await run(statements.removeAll, [shop])),
});

const statements = {
  read: { name: "link read", text: "select doc::text as text from shop_document where shop = $1 and area = $2" },
  write: {
    name: "link write",
    text: `insert into shop_document (shop, area, doc) values ($1, $2, $3::json)
      on conflict (shop, area) do update set doc = excluded.doc`,
  },
  remove: { name: "link remove", text: "delete from shop_document where shop = $1 and area = $2" },
  removeAll: { name: "link remove all", text: "delete from shop_document where shop = $1 and area like 'wa_link/%'" },
  idle: {
    name: "link idle",
    text: `select shop from shop_document where area = 'wa_link/creds' and not exists (
      select from duty_lease where name = 'whatsapp ' || shop and ${isHeld})`,
  },
};

function keyFiles(shop: string): LinkKeys {
  const folder = dataPath("wa_sessions", cleanBizId(shop));
  const pathOf = (name: string) => join(folder, `${plain(name)}.json`);
  return {
    shop,
    read: (name) => readFile(pathOf(name), "utf8").catch(() => ""),
    write: (name, text) => (text ? writeFileWhole(pathOf(name), text) : rm(pathOf(name), { force: true })),
    removeAll: () => rm(folder, { recursive: true, force: true }),
  };
}

/** The folders of a server that has got a database. */
export async function takeLinksIn(): Promise<void> {
  const folders = await readdir(dataPath("wa_sessions")).catch(() => [] as string[]);
  for (const shop of folders) {
    const names = (await readdir(dataPath("wa_sessions", shop))).filter((name) => name.endsWith(".json"));
    for (const name of names) {
      const text = await readFile(dataPath("wa_sessions", shop, name), "utf8");
      await keyRows(shop).write(name.slice(0, -".json".length), text);
    }
  }
  if (folders.length > 0) await rename(dataPath("wa_sessions"), dataPath(`wa_sessions_before_database_${Date.now()}`));
}
