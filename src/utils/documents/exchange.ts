/**
 * One exchange with the indexed store: takes in what other windows saved, writes what this one changed. What a
 * closing window could not write any more it leaves behind, and the next one brings it in, exactly once.
 */
import { nowMs } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { groupedBy } from "../../shared/lists.ts";
import { openDocument } from "./definitions.ts";
import { hasIndexedStore, type Marks, type News, readNews, readStart, type Save, writeRows } from "./indexedStore.ts";
import {
  type Document,
  documentAt,
  forgetStore,
  joinChanges,
  put,
  type Saving,
  showBeginnings,
  startSaving,
  takeIn,
  unsavedDocuments,
} from "./inMemory.ts";
import { type Leftover, leftover, leftoversKey, windowOfKey } from "./leftovers.ts";
import { ordinaryStore } from "./ordinaryStore.ts";
import { setAsideDamaged } from "./texts.ts";

const windowId = newId("w");
let isLoaded = false;
let isBeginningThere = false;
let tellBegun = (): void => {};
/** Comes true when the books are there but for the bills of years. Never, where all of them come at once. */
export const beginningThere = new Promise<void>((resolve) => {
  tellBegun = resolve;
});
/** The last save of any window that this one knows of. */
let stamp = 0;
/** This window's own saves so far, also those that failed. */
let saves = 0;
let underway: Saving | null = null;

/** Whether everything stored is in memory, also where there is no indexed store to wait for. */
export const isStoreOpen = (): boolean => isLoaded || !hasIndexedStore();
/** Whether it is known which documents there are. */
export const isStoreKnown = (): boolean => isBeginningThere || isStoreOpen();
export const lastStamp = (): number => stamp;

/** Afterwards this window and the store agree, except for changes made meanwhile. Throws when the store refuses. */
export async function exchange(): Promise<void> {
  if (!isLoaded) await load();
  isLoaded = true;
  const found = isLeftoverDue ? findLeftovers() : [];
  if (unsavedDocuments().length === 0 && found.length === 0) {
    learn(await readNews(stamp));
    return;
  }
  // A window that closes during this save asks to be looked for again, and that must outlast it.
  const wasDue = isLeftoverDue;
  isLeftoverDue = false;
  const prepare = (news: News): Save => {
    learn(news);
    bringIn(found, news.marks);
    underway = startSaving();
    saves += 1;
    const windows = { ...recent(news.marks.windows), [windowId]: saves };
    for (const [owner, save] of broughtIn) windows[owner] = Math.max(windows[owner] ?? 0, save);
    return { rows: underway.rows, windows };
  };
  try {
    stamp = await writeRows(stamp, prepare);
    askToKeepBooks();
    underway?.isStored();
    // The ordinary store held older copies of texts that have outgrown it.
    for (const { key } of underway?.values.keys() ?? []) ordinaryStore.remove(key);
  } catch (failure) {
    isLeftoverDue ||= wasDue;
    throw failure;
  } finally {
    underway = null;
  }
  for (const { key, text } of found) if (ordinaryStore.get(key) === text) ordinaryStore.remove(key);
  if (hasLeft) leaveBehind();
}

/** The bills of years come last. Until then a book that has them shows only what stands beside them. */
async function load(): Promise<void> {
  const { rows, marks, years } = await readStart();
  if (!years) return learn({ rows, marks });
  const begun = rows.filter((row) => years.documents.has(row.document));
  learn({ rows: rows.filter((row) => !years.documents.has(row.document)), marks });
  showBeginnings(groupedBy(begun, (row) => row.document));
  isBeginningThere = true;
  tellBegun();
  const bills = await years.bills;
  // Other windows went on saving meanwhile. Nobody may see a bill without its goods, so all of it comes at once.
  const news = await readNews(marks.stamp);
  learn({ rows: begun.concat(bills), marks });
  learn(news);
}

let hasAsked = false;

/** Unasked, a browser may throw the books away when the device runs short of space. */
function askToKeepBooks(): void {
  if (!hasAsked) globalThis.navigator?.storage?.persist?.().catch(() => {});
  hasAsked = true;
}

function learn({ rows, marks }: News): void {
  // Somebody cleared the browser's data: what this window still holds is written anew.
  if (marks.stamp < stamp) forgetStore();
  left = left.filter(({ save, document, value }) => {
    const isStillOurs = save > (marks.windows[windowId] ?? 0);
    // Another window has brought in what this one left behind; it must not count twice.
    if (!isStillOurs) document.agreed = value;
    return isStillOurs;
  });
  takeIn(groupedBy(rows, (row) => row.document));
  stamp = marks.stamp;
}

/** Windows are told apart for a week; their ids begin with the time at which they opened. */
function recent(windows: Marks["windows"]): Marks["windows"] {
  const weekAgo = nowMs() - 7 * 24 * 3600 * 1000;
  return Object.fromEntries(Object.entries(windows).filter(([id]) => Number(id.split("_")[1]) > weekAgo));
}

let left: { save: number; document: Document; value: unknown }[] = [];
let hasLeft = false;

/** Puts unsaved changes where a closing window still can: into the ordinary store. Takes them back when all is saved. */
export function leaveBehind(): void {
  const changes: Leftover[] = [];
  left = [];
  const leave = (save: number, document: Document, from: unknown, value: unknown) => {
    if (from === value) return;
    const { key, stored } = document;
    // What was never saved is left whole: the next window may have nothing that parts of it could join.
    changes.push(stored.size > 0 ? leftover(save, key, from, value) : { save, key, from, to: value });
    left.push({ save, document, value });
  };
  for (const document of unsavedDocuments()) {
    const written = underway?.values.has(document) ? underway.values.get(document) : document.agreed;
    leave(saves, document, document.agreed, written);
    leave(saves + 1, document, written, document.value);
  }
  hasLeft = changes.length > 0;
  if (hasLeft) ordinaryStore.set(leftoversKey(windowId), JSON.stringify(changes));
  else ordinaryStore.remove(leftoversKey(windowId));
}

let isLeftoverDue = true;

/** The next exchange looks again for what closed windows left behind. */
export function lookForLeftovers(): void {
  isLeftoverDue = true;
}

interface Found {
  key: string;
  text: string;
  owner: string;
}

const findLeftovers = (): Found[] =>
  ordinaryStore.keys().flatMap((key) => {
    const owner = windowOfKey(key);
    if (!owner || owner === windowId) return [];
    const text = ordinaryStore.get(key);
    return text ? [{ key, text, owner }] : [];
  });

/** By window, how far its changes stand in this window's memory. */
const broughtIn = new Map<string, number>();

function bringIn(found: readonly Found[], marks: Marks): void {
  for (const { owner, key, text } of found) {
    const known = Math.max(marks.windows[owner] ?? 0, broughtIn.get(owner) ?? 0);
    const changes = readLeftovers(key, text).filter(({ save }) => save > known);
    for (const { key, from, to } of changes) {
      openDocument(key);
      const document = documentAt(key);
      put(key, joinChanges(document, from, to, document.value));
    }
    if (changes.length > 0) broughtIn.set(owner, Math.max(...changes.map(({ save }) => save)));
  }
}

function readLeftovers(key: string, text: string): Leftover[] {
  try {
    return JSON.parse(text) as Leftover[];
  } catch {
    setAsideDamaged(key, text);
    return [];
  }
}
