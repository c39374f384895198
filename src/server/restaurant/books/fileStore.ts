/** Restaurants' books without a database: a JSON file for each shop, held in memory and written whole at each change. */

import { readdir, rm } from "node:fs/promises";
import { letOthersIn } from "../../../db/longWork.ts";
import { cleanBizId, randomBase36 } from "../../../shared/ids.ts";
import type { Clearable } from "../../../utils/restaurantOmniEngine/merge/types.ts";
import type { RestaurantOmniState } from "../../../utils/restaurantOmniEngine/types.ts";
import { dataPath, onOtherFolder, writeFileWhole } from "../../jsonFiles.ts";
import { takingTurns } from "../../turns.ts";
import { booksOf, inDocumentOrder, isNewestFirst, keyOf, type Piece } from "./pieces.ts";
import { journalsOf, readShopFile } from "./shopFile.ts";
import { takeApart } from "./takeApart.ts";
import { isNote } from "./touched.ts";
import type { Ask, BookStore, Change, Found, Head, Portion, Span } from "./types.ts";

interface Kept extends Piece {
  place: number;
  revision: number;
}

interface Shop {
  head?: Head;
  pieces: Map<string, Kept>;
  /** Revisions given by this process, and the one it began with. */
  given: Set<number>;
}

export const getOmniSyncFilePath = (shop: string): string => dataPath("omni_sync", `${cleanBizId(shop)}.json`);

const shops = new Map<string, Promise<Shop>>();
/** One write of a shop at a time. */
const inTurn = takingTurns();
onOtherFolder(() => forgetOpenShops());

/** For tests: the next read takes everything from disk, as after a restart. */
export const forgetOpenShops = (): void => shops.clear();

function open(shop: string): Promise<Shop> {
  const path = getOmniSyncFilePath(shop);
  let opened = shops.get(path);
  if (!opened) {
    opened = load(path);
    shops.set(path, opened);
    opened.catch(() => shops.delete(path));
  }
  return opened;
}

async function load(path: string): Promise<Shop> {
  const file = await readShopFile(path);
  if (!file) return { pieces: new Map(), given: new Set() };
  const { state, updatedAt, updatedBy, revision = Date.parse(updatedAt) || 1, storeId = randomBase36(10) } = file;
  const { fields, lists, pieces: placed } = takeApart(state, revision);
  const pieces = new Map(placed.map((piece) => [keyOf(piece), { ...piece, revision: piece.isSilent ? 0 : revision }]));
  const head: Head = { storeId, revision, updatedAt, updatedBy, fields, lists };
  // Whoever looks next confirms what has lapsed meanwhile.
  return { head: { ...head, lapsesAt: updatedAt }, pieces, given: new Set([revision]) };
}

const byId = (a: Kept, b: Kept) => (a.id < b.id ? -1 : 1);
const inOrder = (pieces: Kept[]): Kept[] => pieces.sort((a, b) => a.place - b.place || byId(a, b));

export const fileStore: BookStore = {
  async read(shop, { keys = [], lists = [], places, since }: Ask = {}) {
    const { head, pieces, given } = await open(shop);
    if (!head) return { pieces: [], isKnown: false };
    const found = new Set<Kept>();
    for (const key of keys) if (pieces.has(key)) found.add(pieces.get(key)!);
    if (lists.length > 0 || places || since !== undefined) {
      for (const piece of pieces.values()) {
        const isPlaced = places?.list === piece.list && places.at.includes(piece.place);
        if (lists.includes(piece.list) || isPlaced || piece.revision > (since ?? Number.MAX_VALUE)) found.add(piece);
      }
    }
    return { head, pieces: inOrder([...found]), isKnown: since !== undefined && given.has(since) } satisfies Found;
  },

  save: (shop, since, change) => inTurn(getOmniSyncFilePath(shop), () => store(shop, since, change)),

  async *walk(shop, list, { from = 0, before = Number.POSITIVE_INFINITY }: Span = {}) {
    const { pieces } = await open(shop);
    const isHere = (piece: Kept) => piece.list === list && piece.place >= from && piece.place < before;
    const found = inOrder([...pieces.values()].filter(isHere));
    if (isNewestFirst(list)) found.sort((a, b) => b.place - a.place || byId(a, b));
    for (let at = 0; at < found.length; at += 400) {
      const docs = found.slice(at, at + 400).map(({ id, doc }) => ({ id, text: JSON.stringify(doc) }));
      yield { docs } satisfies Portion;
      await letOthersIn();
    }
  },

  async latestBefore(shop, lists, place) {
    let latest: number | undefined;
    for (const piece of (await open(shop)).pieces.values()) {
      if (lists.includes(piece.list) && piece.place < place && piece.place > (latest ?? -1)) latest = piece.place;
    }
    return latest;
  },

  remove: (shop) =>
    inTurn(getOmniSyncFilePath(shop), async () => {
      const path = getOmniSyncFilePath(shop);
      for (const file of [path, ...(await journalsOf(path))]) await rm(file, { force: true });
      shops.delete(path);
    }),

  async shops() {
    const names = await readdir(dataPath("omni_sync")).catch(() => [] as string[]);
    return names.filter((name) => /^[^_.].*\.json$/.test(name)).map((name) => name.slice(0, -".json".length));
  },
};

/** The file first: what is not stored must not look stored. */
async function store(shop: string, since: number | undefined, change: Change): Promise<boolean> {
  const path = getOmniSyncFilePath(shop);
  const { head, pieces: before, given } = await open(shop);
  if (head?.revision !== since) return false;
  const pieces = new Map(before);
  for (const key of change.removed ?? []) pieces.delete(key);
  const changed = new Set(change.pieces.map(({ id }) => id));
  for (const [list, at] of Object.entries(change.cleared ?? {})) {
    for (const [key, piece] of pieces) {
      const mark = pieces.get(`deletedIds/${piece.id}`)?.doc as { at: string; deleted: boolean } | undefined;
      const isBack = mark && !mark.deleted && mark.at > at;
      const isOlder = piece.place <= Date.parse(at) && ((piece.doc as Clearable | null)?.countsFrom ?? "") <= at;
      if (piece.list === list && isOlder && !isBack && !changed.has(piece.id)) pieces.delete(key);
    }
  }
  for (const { isSilent, place, ...piece } of change.pieces) {
    const there = before.get(keyOf(piece));
    const revision = isSilent ? 0 : change.revision;
    pieces.set(keyOf(piece), { ...piece, revision, place: there?.place ?? place });
  }
  const next: Head = { ...change.head, revision: change.revision };
  const { storeId, revision, updatedAt, updatedBy } = next;
  const state = stateOf(next, pieces.values());
  await writeFileWhole(path, JSON.stringify({ updatedAt, updatedBy, state, storeId, revision }));
  for (const journal of await journalsOf(path)) await rm(journal, { force: true });
  shops.set(path, Promise.resolve({ head: next, pieces, given: given.add(revision) }));
  return true;
}

function stateOf({ fields, lists }: Head, pieces: Iterable<Kept>): RestaurantOmniState {
  const visible = inOrder([...pieces]).filter(({ list }) => !isNote(list));
  return { ...fields, ...inDocumentOrder(booksOf(visible), Object.keys(lists)) } as RestaurantOmniState;
}
