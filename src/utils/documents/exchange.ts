/**
 * One exchange with the indexed store: takes in what other windows saved, writes what this one changed. What a
 * closing window could not write any more it leaves behind, and the next one brings it in, exactly once.
 */
import { groupedBy } from "../../shared/lists.ts";
import { areBooksDefined } from "./definitions.ts";
import { hasIndexedStore, type Marks, type News, readNews, readStart, type Save, writeRows } from "./indexedStore.ts";
import { forgetStore, type Saving, showBeginnings, startSaving, unsavedDocuments } from "./inMemory.ts";
import { ordinaryStore } from "./ordinaryStore.ts";
import {
  bringIn,
  bringLeftUpToDate,
  type Found,
  findLeftovers,
  learnRows,
  noteStep,
  reachedWindows,
  stepsAreStored,
} from "./steps.ts";

let isLoaded = false;
let isBeginningThere = false;
let tellBegun = (): void => {};
/** Comes true when the books are there but for the bills of years. Never, where all of them come at once. */
export const beginningThere = new Promise<void>((resolve) => {
  tellBegun = resolve;
});
/** The last save of any window that this one knows of. */
let stamp = 0;

/** Whether everything stored is in memory, also where there is no indexed store to wait for. */
export const isStoreOpen = (): boolean => isLoaded || !hasIndexedStore();
/** Whether it is known which documents there are. */
export const isStoreKnown = (): boolean => isBeginningThere || isStoreOpen();
export const lastStamp = (): number => stamp;

/** Afterwards this window and the store agree, except for changes made meanwhile. Throws when the store refuses. */
export async function exchange(): Promise<void> {
  if (!isLoaded) await load();
  isLoaded = true;
  // A window that closes from here on asks to be looked for again, and that must outlast this save.
  const wasDue = isLeftoverDue;
  isLeftoverDue = false;
  const found = wasDue ? await findWithBooks() : [];
  if (unsavedDocuments().length === 0 && found.length === 0) {
    learn(await readNews(stamp));
    return;
  }
  let saving: Saving | undefined;
  let save = 0;
  const prepare = (news: News): Save => {
    learn(news);
    bringIn(found, news.marks.windows);
    save = noteStep();
    saving = startSaving();
    return { rows: saving.rows, windows: recent(reachedWindows(news.marks.windows)) };
  };
  try {
    stamp = await writeRows(stamp, prepare);
  } catch (failure) {
    isLeftoverDue ||= wasDue;
    throw failure;
  }
  askToKeepBooks();
  saving?.isStored();
  stepsAreStored(save);
  // The ordinary store held older copies of texts that have outgrown it.
  for (const { key } of saving?.values.keys() ?? []) ordinaryStore.remove(key);
  for (const { key, text } of found) if (ordinaryStore.get(key) === text) ordinaryStore.remove(key);
  bringLeftUpToDate();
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
  learnRows(
    groupedBy(rows, (row) => row.document),
    marks.windows,
  );
  stamp = marks.stamp;
}

/** The last ones that saved something. By their order and no clock: counters stay open for weeks, and clocks jump. */
const recent = (windows: Marks["windows"]): Marks["windows"] =>
  Object.fromEntries(Object.entries(windows).slice(-rememberedWindows));
const rememberedWindows = 100;

let isLeftoverDue = true;

/** The next exchange looks again for what closed windows left behind. */
export function lookForLeftovers(): void {
  isLeftoverDue = true;
}

/** What closed windows left, once the books that it belongs to are there: only these know how it is joined. */
async function findWithBooks(): Promise<Found[]> {
  const found = findLeftovers();
  const keys = found.flatMap(({ changes }) => changes.map(({ key }) => key));
  if (await areBooksDefined(keys)) return found;
  lookForLeftovers();
  return [];
}
