/**
 * The receipts of everything that offline pages have handed in, so that an entry sent again after a lost answer
 * counts once. With a database each is a row. Without one they stand in one file; when it has grown it is put away
 * under its date and a new one begins.
 */
import { existsSync, statSync } from "node:fs";
import { readdir, rename, rm } from "node:fs/promises";
import { basename, dirname, join } from "node:path";
import { isDatabaseConfigured, run } from "../../db/client.ts";
import { storableText } from "../../db/storableText.ts";
import { dataPath, readJsonFile, writeFileWhole } from "../jsonFiles.ts";

export interface Receipt {
  queueId: string;
  tenantId: string;
  type: string;
  label: string;
  createdAt: string;
  syncedAt: string;
  payload: unknown;
}

interface Deposit {
  receipts: Receipt[];
  settle(taken: { syncedIds: string[]; duplicateIds: string[] }): void;
  fail(error: unknown): void;
}

const longestFile = 2 * 1024 * 1024;
const filePath = () => dataPath("..", ".quenvo-offline-sync.json");

let waiting: Deposit[] = [];
let isWriting = false;

interface Taken {
  syncedIds: string[];
  duplicateIds: string[];
}

/** Answers once the receipts are on disk: a page drops what was acknowledged. */
export const deposit = (receipts: Receipt[]): Promise<Taken> =>
  isDatabaseConfigured ? addRows(receipts) : addToFile(receipts);

/** A page repeats an entry within days; what was handed in keeps this much room for each shop, the newest first. */
const keptDays = 90;
const sharePerShop = 20 * 1024 * 1024;
/** Small batches are many: of them only some look whether the share is used up. */
const isWorthALook = (size: number) => size > 50_000 || Math.random() < 0.01;

/** The page would send the same again for ever. */
const storable = (_name: string, value: unknown): unknown => (typeof value === "string" ? storableText(value) : value);

async function addRows(receipts: Receipt[]): Promise<Taken> {
  const sent = JSON.stringify(receipts, storable);
  const rows = await run<{ id: string }>(insertRows, [sent]);
  if (isWorthALook(sent.length)) await run(dropOldRows, [receipts[0]!.tenantId, keptDays, sharePerShop]);
  const added = new Set(rows.map(({ id }) => id));
  const taken: Taken = { syncedIds: [], duplicateIds: [] };
  // Of an entry that came twice in one call the second is the repeated one.
  for (const { queueId } of receipts) (added.delete(queueId) ? taken.syncedIds : taken.duplicateIds).push(queueId);
  return taken;
}

const insertRows = {
  name: "receipts insert",
  text: `insert into sync_receipt (shop, queue_id, synced_at, receipt)
    select receipt ->> 'tenantId', receipt ->> 'queueId', (receipt ->> 'syncedAt')::timestamptz, receipt
    from json_array_elements($1::json) receipt on conflict do nothing returning queue_id as id`,
};

const dropOldRows = {
  name: "receipts drop old",
  text: `delete from sync_receipt old using (
      select queue_id, sum(octet_length(receipt::text)) over (order by synced_at desc, queue_id) as room
      from sync_receipt where shop = $1) kept
    where old.shop = $1 and old.queue_id = kept.queue_id
      and (kept.room > $3 or old.synced_at < now() - $2 * interval '1 day')`,
};

function addToFile(receipts: Receipt[]): Promise<Taken> {
  return new Promise((settle, fail) => {
    waiting.push({ receipts, settle, fail });
    if (!isWriting) void writeWaiting();
  });
}

/** Whoever comes while the file is being written goes into the next writing together. */
async function writeWaiting(): Promise<void> {
  isWriting = true;
  while (waiting.length > 0) {
    const deposits = waiting;
    waiting = [];
    try {
      const log = await readLog();
      const taken = deposits.map(({ receipts }) => enter(log, receipts));
      const content = fileOf(log.current);
      await writeFileWhole(log.path, content);
      kept = { ...log, size: content.length };
      deposits.forEach(({ settle }, at) => {
        settle(taken[at]!);
      });
    } catch (error) {
      kept = undefined;
      for (const { fail } of deposits) fail(error);
    }
  }
  isWriting = false;
}

function enter({ current, earlier }: Log, receipts: Receipt[]) {
  const syncedIds: string[] = [];
  const duplicateIds: string[] = [];
  for (const receipt of receipts) {
    if (current.has(receipt.queueId) || earlier.has(receipt.queueId)) duplicateIds.push(receipt.queueId);
    else {
      current.set(receipt.queueId, entryOf(receipt));
      syncedIds.push(receipt.queueId);
    }
  }
  return { syncedIds, duplicateIds };
}

/** All shops together; without a database there are few. */
const mostFilesPutAway = 50;

async function dropOldFiles(path: string): Promise<void> {
  const start = basename(path, ".json");
  const putAway = (await readdir(dirname(path))).filter(
    (name) => name.startsWith(`${start}.`) && name !== basename(path),
  );
  for (const name of putAway.sort().slice(0, -mostFilesPutAway)) await rm(join(dirname(path), name), { force: true });
}

/** As it stands in the file, written out once: thousands of others go to disk with every new one. */
const entryOf = (receipt: Receipt): Buffer =>
  Buffer.from(`,\n  ${JSON.stringify(receipt.queueId)}: ${JSON.stringify(receipt, null, 2).replaceAll("\n", "\n  ")}`);

function fileOf(entries: Log["current"]): Buffer {
  const [first, ...others] = entries.values();
  if (!first) return Buffer.from("{}");
  return Buffer.concat([Buffer.from("{"), first.subarray(",".length), ...others, Buffer.from("\n}")]);
}

interface Log {
  path: string;
  current: Map<string, Buffer>;
  /** Ids of the file put away last: a page may still repeat what it sent just before. */
  earlier: ReadonlySet<string>;
  size: number;
}
let kept: Log | undefined;

async function readLog(): Promise<Log> {
  const path = filePath();
  if (kept?.path !== path || !existsSync(path) || statSync(path).size !== kept.size) {
    const stored = await readJsonFile<Record<string, Receipt>>(path, {});
    const isLog = typeof stored === "object" && stored !== null && !Array.isArray(stored);
    const size = existsSync(path) ? statSync(path).size : 0;
    const current = new Map<string, Buffer>();
    for (const [id, receipt] of Object.entries(isLog ? stored : {})) {
      current.set(id, entryOf({ ...receipt, queueId: id }));
    }
    kept = { path, current, earlier: new Set(), size };
  }
  if (kept.size <= longestFile) return kept;
  const date = new Date().toISOString().replace(/[:.]/g, "-");
  await rename(path, path.replace(/\.json$/, `.${date}.json`));
  await dropOldFiles(path);
  return { path, current: new Map(), earlier: new Set(kept.current.keys()), size: 0 };
}
