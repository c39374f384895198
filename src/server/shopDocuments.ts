/**
 * What the server keeps for a shop in one small document an area: in the database when there is one, else in the shop's
 * file. Whoever changes it works on its latest state, on whichever server.
 *
 *     const payroll = shopDocuments<Payroll>("staff_payroll", () => ({ payouts: [] }));
 *     const book = await payroll.read(tenantId);
 *     await payroll.change(tenantId, (before) => ({ ...before, payouts: [payout, ...before.payouts] }));
 */
import { mkdir, readdir, rename } from "node:fs/promises";
import { isDatabaseConfigured, run } from "../db/client.ts";
import type { Statement } from "../db/connection.ts";
import { refuse } from "./http/route.ts";
import { dataPath, type JsonFiles, jsonFiles, readJsonFile } from "./jsonFiles.ts";
import { takingTurns } from "./turns.ts";

export type ShopDocuments<T> = JsonFiles<T>;

const areas = new Set<string>();

export function shopDocuments<T>(
  area: string,
  blank: (businessId: string) => T,
  {
    isBrief = false,
    ...options
  }: { indent?: number /** Matters for minutes and needs no file. */; isBrief?: boolean } = {},
): ShopDocuments<T> {
  if (!isBrief) areas.add(area);
  const files = isBrief ? documentsInMemory(blank) : jsonFiles(area, blank, options);
  const rows = documentRows(area, blank);
  const store = () => (isDatabaseConfigured ? rows : files);
  return {
    read: (businessId) => store().read(businessId),
    write: (businessId, value) => store().write(businessId, value),
    change: (businessId, next) => store().change(businessId, next),
    remove: (businessId) => store().remove(businessId),
    list: () => store().list(),
  };
}

const mostTries = 50;
/**
 * Some 12,000 instalment contracts, more than a busy phone shop makes in ten years. Every change reads and writes the
 * whole, and somebody who only fills it would soon hold up all shops.
 */
const longest = 64 * 1024 * 1024;

function documentsInMemory<T>(blank: (businessId: string) => T): ShopDocuments<T> {
  const kept = new Map<string, T>();
  const read = (shop: string) => kept.get(shop) ?? blank(shop);
  return {
    read: async (shop) => read(shop),
    write: async (shop, value) => void kept.set(shop, value),
    change: async (shop, next) => {
      const changed = next(read(shop));
      kept.set(shop, changed);
      return changed;
    },
    remove: async (shop) => void kept.delete(shop),
    list: async () => [...kept.keys()],
  };
}

function documentRows<T>(area: string, blank: (businessId: string) => T): ShopDocuments<T> {
  const find = async (shop: string) => (await run<{ doc: T; version: number }>(statements.find, [shop, area]))[0];
  const inTurn = takingTurns();
  const change = (shop: string, next: (present: T) => T): Promise<T> => inTurn(shop, () => changeOnce(shop, next));
  const changeOnce = async (shop: string, next: (present: T) => T): Promise<T> => {
    for (let tries = 0; tries < mostTries; tries++) {
      const stored = await find(shop);
      const present = stored ? stored.doc : blank(shop);
      const changed = next(present);
      if (changed === present) return present;
      const text = JSON.stringify(changed ?? null);
      if (text.length > longest)
        refuse(413, "TOO_MUCH_STORED", "This shop has stored as much of this as there is room for.");
      const values = [shop, area, text];
      const taken = stored
        ? await run(statements.update, [...values, stored.version])
        : await run(statements.insert, values);
      if (taken.length > 0) return changed;
    }
    throw new Error(`The ${area} of ${shop} changed ${mostTries} times under one change.`);
  };
  return {
    read: async (shop) => (await find(shop))?.doc ?? blank(shop),
    write: async (shop, value) => void (await change(shop, () => value)),
    change,
    remove: async (shop) => void (await run(statements.remove, [shop, area])),
    list: async () => (await run<{ shop: string }>(statements.list, [area])).map(({ shop }) => shop),
  };
}

const statements = {
  find: { name: "document find", text: "select doc, version from shop_document where shop = $1 and area = $2" },
  insert: {
    name: "document insert",
    text: `insert into shop_document (shop, area, doc) values ($1, $2, $3::json)
      on conflict do nothing returning version`,
  },
  update: {
    name: "document update",
    text: `update shop_document set doc = $3::json, version = version + 1
      where shop = $1 and area = $2 and version = $4 returning version`,
  },
  remove: { name: "document remove", text: "delete from shop_document where shop = $1 and area = $2" },
  list: { name: "document list", text: "select shop from shop_document where area = $1 order by shop" },
} satisfies Record<string, Statement>;

/** The files of a server that has got a database; one that cannot be read stays where it is, and is named. */
export async function takeDocumentsIn(): Promise<void> {
  for (const area of areas) {
    const names = await readdir(dataPath(area)).catch(() => [] as string[]);
    for (const name of names.filter((each) => /^[^_.].*\.json$/.test(each))) {
      const doc = await readJsonFile<unknown>(dataPath(area, name), undefined);
      if (doc === undefined) continue;
      await run(statements.insert, [name.slice(0, -".json".length), area, JSON.stringify(doc)]);
      const aside = dataPath(`${area}_before_database`);
      await mkdir(aside, { recursive: true, mode: 0o700 });
      await rename(dataPath(area, name), dataPath(`${area}_before_database`, name));
    }
  }
}
