/**
 * The server's copy of every restaurant's books. Counters push to it and pull from it, guests order into it, the
 * WhatsApp bot, the settings and the closing report read and write it, all through these functions.
 */
import { readdir } from "node:fs/promises";
import { nowIso, nowMs } from "../../shared/clock.ts";
import { cleanBizId, newId, randomBase36 } from "../../shared/ids.ts";
import { changesOfDocument, type JoinedBooks, joinBooks } from "../../utils/restaurantOmniEngine/merge/index.ts";
import { resetBooks } from "../../utils/restaurantOmniEngine/merge/reset.ts";
import { normalizeExpiredQrSessionsInState } from "../../utils/restaurantOmniEngine/merge/session.ts";
import { allKeysOf, combined, messageOf } from "../../utils/restaurantOmniEngine/merge/wire.ts";
import type { RestaurantResetOptions } from "../../utils/restaurantOmniEngine/payloads.ts";
import type { RestaurantOmniState } from "../../utils/restaurantOmniEngine/types.ts";
import { dataPath } from "../jsonFiles.ts";
import { type History, RevisionHistory } from "./revisions.ts";
import { type JournalLine, ShopFile } from "./shopFile.ts";
import { forgetSlugsOf, writeSlugIndexEntry } from "./slugs.ts";

export interface OmniSnapshotRecord {
  updatedAt: string;
  updatedBy: string;
  state: RestaurantOmniState;
}

/** What the file holds beside the shop's record. */
interface StoredCopy extends OmniSnapshotRecord {
  storeId?: string;
  revision?: number;
  history?: History;
}

interface Line extends JournalLine {
  updatedAt: string;
  updatedBy: string;
  keys: string[];
  changes: Partial<RestaurantOmniState>;
}

interface Shop {
  file: ShopFile<StoredCopy, Line>;
  record?: OmniSnapshotRecord;
  /** Names this store of the books; a cursor of another one says nothing here. */
  storeId: string;
  history: RevisionHistory;
}

const shops = new Map<string, Shop>();

/** For tests: the next read takes everything from disk, as after a restart. */
export const forgetOpenShops = (): void => shops.clear();

export const getOmniSyncFilePath = (tenantId: string): string => dataPath("omni_sync", `${cleanBizId(tenantId)}.json`);

/** The shops that have books here, by their cleaned ids. */
export async function listShopsWithBooks(): Promise<string[]> {
  const names = await readdir(dataPath("omni_sync")).catch(() => [] as string[]);
  return names.filter((name) => /^[^_.].*\.json$/.test(name)).map((name) => name.slice(0, -".json".length));
}

function shopOf(tenantId: string): Shop {
  const path = getOmniSyncFilePath(tenantId);
  let shop = shops.get(path);
  if (!shop) {
    shop = open(new ShopFile<StoredCopy, Line>(path));
    shops.set(path, shop);
  }
  return shop;
}

function open(file: Shop["file"]): Shop {
  const { copy, lines } = file.load();
  const changed = lines.map(({ revision, keys }): [number, string[]] => [revision, keys]);
  const shop: Shop = {
    file,
    storeId: copy?.storeId ?? randomBase36(10),
    history: new RevisionHistory(copy?.revision, copy?.history, changed),
  };
  if (!copy?.state) return shop;
  const { updatedAt, updatedBy } = lines.at(-1) ?? copy;
  const changes = combined(lines.map((line) => line.changes));
  const { state } = lines.length > 0 ? joinBooks(copy.state, changes, { unsent: {}, keepsOrder: true }) : copy;
  shop.record = { updatedAt, updatedBy, state };
  return shop;
}

/**
 * The shop's books as they stand, or null. Never write into the state, and read it again after waiting for anything:
 * its long lists grow where they are.
 */
export function readOmniSnapshot(tenantId: string): OmniSnapshotRecord | null {
  const shop = shopOf(tenantId);
  if (!shop.record) return null;
  const confirmed = normalizeExpiredQrSessionsInState(shop.record.state, nowMs());
  if (confirmed.changed.length > 0) {
    try {
      commit(shop, confirmed.state, confirmed.changed, shop.record.updatedBy);
    } catch (error) {
      console.error("[Restaurant] A lapsed guest order could not be confirmed on disk:", error);
      return { ...shop.record, state: confirmed.state };
    }
  }
  return shop.record;
}

/**
 * Joins a document, whole or in part, with the shop's books. It may come from a caller who knows only the plain
 * fields: fields it carries are taken over, lists are joined by id, and nothing is lost that it has not seen.
 */
export function writeOmniSnapshot(
  tenantId: string,
  incoming: Partial<RestaurantOmniState>,
  updatedBy: string,
): OmniSnapshotRecord {
  const stored = readOmniSnapshot(tenantId)?.state;
  if (!stored) return writeFirst(tenantId, incoming as RestaurantOmniState, updatedBy);
  const changes = changesOfDocument(stored, incoming, nowIso(), () => newId("part"));
  joinIntoSnapshot(tenantId, changes, updatedBy);
  return shopOf(tenantId).record!;
}

/** Joins changes with the shop's present books and stores the result; throws, with nothing changed, when it cannot. */
export function joinIntoSnapshot(
  tenantId: string,
  changes: Partial<RestaurantOmniState>,
  updatedBy: string,
): JoinedBooks {
  const shop = shopOf(tenantId);
  const joined = joinBooks(shop.record!.state, changes, { writesInPlace: true });
  try {
    if (joined.changed.length > 0) commit(shop, joined.state, joined.changed, updatedBy);
  } catch (error) {
    for (const takeBack of joined.undo?.reverse() ?? []) takeBack();
    throw error;
  }
  rememberSlug(tenantId, joined.state);
  return joined;
}

export function writeFirst(tenantId: string, state: RestaurantOmniState, updatedBy: string): OmniSnapshotRecord {
  const shop = shopOf(tenantId);
  const record: OmniSnapshotRecord = { updatedAt: nowIso(), updatedBy: updatedBy || "staff", state };
  const revision = shop.history.next();
  shop.file.writeFirst({ ...record, storeId: shop.storeId, revision });
  Object.assign(shop, { record, history: new RevisionHistory(revision) });
  rememberSlug(tenantId, state);
  return record;
}

function rememberSlug(tenantId: string, state: RestaurantOmniState): void {
  if (state.restaurantMeta?.slug) writeSlugIndexEntry(state.restaurantMeta.slug, tenantId);
}

function commit(shop: Shop, state: RestaurantOmniState, keys: string[], updatedBy: string): void {
  const changed = [...new Set(keys)];
  const revision = shop.history.next();
  const line = { revision, updatedAt: nowIso(), updatedBy: updatedBy || "staff", keys: changed };
  // On disk first: what is not stored must not look stored.
  shop.file.append({ ...line, changes: messageOf(state, changed).changes });
  shop.record = { updatedAt: line.updatedAt, updatedBy: line.updatedBy, state };
  shop.history.add(revision, changed);
  if (shop.file.isDueForCopy) writeCopy(shop);
}

/** Goes on beside the shop's work; without it the journal just grows longer. */
function writeCopy({ file, record, storeId, history }: Shop): void {
  const copy: StoredCopy = { ...record!, storeId, revision: history.revision, history: history.forDisk() };
  file.rewrite(copy, piecesOf).catch((error) => {
    console.error("[Restaurant] A new copy of the books could not be written; the journal goes on:", error);
  });
}

/** The copy as JSON text in pieces of a few hundred records, so that other shops are served in between. */
function* piecesOf({ state, ...rest }: StoredCopy): Generator<string> {
  yield `${JSON.stringify(rest).slice(0, -1)},"state":{`;
  let comma = "";
  for (const [field, value] of Object.entries(state)) {
    if (value === undefined) continue;
    yield `${comma}${JSON.stringify(field)}:`;
    comma = ",";
    if (!Array.isArray(value) || value.length < 500) {
      yield JSON.stringify(value);
      continue;
    }
    for (let at = 0; at < value.length; at += 500) {
      yield `${at === 0 ? "[" : ","}${JSON.stringify(value.slice(at, at + 500)).slice(1, -1)}`;
    }
    yield "]";
  }
  yield "}}";
}

/** Settles once what was written so far would survive a power cut. */
export const whenSnapshotSafe = (tenantId: string): Promise<void> => shopOf(tenantId).file.safe();

/** Where a device stands that has heard everything up to now. */
export function cursorOf(tenantId: string): { serverId: string; revision: number } {
  const { storeId, history } = shopOf(tenantId);
  return { serverId: storeId, revision: history.revision };
}

/** What changed since a cursor ("<store>.<revision>"); nothing when only the whole document tells. */
export function changedSince(tenantId: string, cursor: string | undefined): string[] | undefined {
  const shop = shopOf(tenantId);
  const [storeId, since] = (cursor ?? "").split(".");
  if (storeId !== shop.storeId) return undefined;
  const changed = shop.history.since(Number(since));
  if (changed !== "unknown") return changed;
  // The device has heard what this store does not know: it was put back to an older state. Everybody compares anew.
  shop.storeId = randomBase36(10);
  if (shop.record) writeCopy(shop);
  return undefined;
}

/** The owner's clearing of test data; it travels to every device with the next pull. */
export function resetOmniSnapshot(tenantId: string, options: RestaurantResetOptions): OmniSnapshotRecord | null {
  const stored = readOmniSnapshot(tenantId)?.state;
  if (!stored) return null;
  const state = resetBooks(stored, options, nowIso());
  const shop = shopOf(tenantId);
  commit(
    shop,
    state,
    [...allKeysOf(state).filter((key) => !key.startsWith("photos/")), "clearedLists/"],
    "owner_reset",
  );
  return shop.record!;
}

/** When a shop is deleted for good. */
export function removeOmniSnapshot(tenantId: string): void {
  shopOf(tenantId).file.remove();
  shops.delete(getOmniSyncFilePath(tenantId));
  forgetSlugsOf(tenantId);
}
