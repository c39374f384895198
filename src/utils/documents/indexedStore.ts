/** The browser's indexed store, without the small limit of the ordinary one: rows in, rows out, in one transaction. */
import { type DBSchema, type IDBPDatabase, type IDBPTransaction, openDB } from "idb";
import { windowOfKey } from "./leftovers.ts";
import { ordinaryStore } from "./ordinaryStore.ts";
import { type PackedRecords, packRecords, unpackRecords } from "./packedRecords.ts";
import type { Row } from "./storedFields.ts";

export interface Marks {
  /** Counts the saves of all windows. */
  stamp: number;
  /** The last save of each window, by the window's own count. */
  windows: Record<string, number>;
}

/** What other windows saved since, and the marks as they are now. */
export interface News {
  rows: Row[];
  marks: Marks;
}

/** A row as it lies in the store. Those of older programs hold their records as they are. */
type StoredRow = Row | (Omit<Row, "items"> & { packed: PackedRecords });

const pack = ({ items, ...row }: Row): StoredRow => ({ ...row, packed: packRecords(items) });
const unpack = (row: StoredRow): Row => {
  if (!("packed" in row)) {
    oldRows.push([row.document, row.strip, row.row]);
    return row;
  }
  const { packed, ...rest } = row;
  return { ...rest, items: unpackRecords(packed, row.places.length) };
};

const oldRows: Schema["rows"]["key"][] = [];

interface Schema extends DBSchema {
  rows: { key: [document: string, strip: string, row: number]; value: StoredRow; indexes: { stamp: number } };
  marks: { key: "saves" | "beside"; value: Marks | Beside };
}

/** What was worked out of the books as they were after the save of this stamp. */
interface Beside {
  stamp: number;
  value: unknown;
}

const stores: ("rows" | "marks")[] = ["rows", "marks"];
type Transaction = IDBPTransaction<Schema, ("rows" | "marks")[], "readonly" | "readwrite">;

let opened: Promise<IDBPDatabase<Schema>> | null = null;

export const hasIndexedStore = (): boolean => typeof indexedDB !== "undefined";

/** Whether a closed window has left changes that nobody has brought in yet. */
const isAnythingLeft = (): boolean => ordinaryStore.keys().some(windowOfKey);

/** What was kept beside the rows; nothing once any window has saved since, or has left changes that are to be saved. */
export async function readBeside(): Promise<unknown> {
  if (!hasIndexedStore() || isAnythingLeft()) return undefined;
  const { store } = (await database()).transaction("marks", "readonly");
  const [marks, beside] = await Promise.all([store.get("saves"), store.get("beside")]);
  return beside && beside.stamp === marks?.stamp ? (beside as Beside).value : undefined;
}

export async function writeBeside(beside: Beside): Promise<void> {
  await (await database()).put("marks", beside, "beside");
}

/** All there is, as a window finds it that opens. */
export interface Start extends News {
  /** The bills of years, which `rows` leaves out because they come behind it. Nothing where they are few. */
  years?: { documents: ReadonlySet<string>; bills: Promise<Row[]> };
}

let ahead: Promise<Start> | undefined;

/** Reads all there is before the program that needs it has arrived. */
export function readAhead(): void {
  if (!hasIndexedStore()) return;
  ahead = readAll();
  ahead.catch(() => {});
}

export function readStart(): Promise<Start> {
  const start = ahead ?? readAll();
  ahead = undefined;
  return start;
}

/** Everything that was saved after `stamp`. */
export const readNews = async (stamp: number): Promise<News> =>
  newsAfter(stamp, (await database()).transaction(stores, "readonly"));

export interface Save {
  rows: Omit<Row, "stamp">[];
  windows: Record<string, number>;
}

/**
 * Writes on top of what stands in the store: `prepare` gets the news inside the transaction and answers what to
 * write. Answers the new stamp once the rows are safe from a power cut.
 */
export async function writeRows(stamp: number, prepare: (news: News) => Save): Promise<number> {
  const transaction = (await database()).transaction(stores, "readwrite", { durability: "strict" });
  transaction.done.catch(() => {});
  const news = await newsAfter(stamp, transaction);
  const next = news.marks.stamp + 1;
  try {
    const { rows, windows } = prepare(news);
    const store = transaction.objectStore("rows");
    // Why a request failed is told by the transaction, for all of them at once.
    for (const row of rows) putRow(store, { ...row, stamp: next }).catch(() => {});
    transaction
      .objectStore("marks")
      .put({ stamp: next, windows }, "saves")
      .catch(() => {});
    transaction.commit();
  } catch (failure) {
    transaction.abort();
    throw failure;
  }
  await transaction.done;
  return next;
}

async function newsAfter(stamp: number, transaction: Transaction): Promise<News> {
  const store = transaction.objectStore("rows");
  const marks = await marksIn(transaction);
  if (marks.stamp === stamp) return { rows: [], marks };
  const isKnownStore = stamp > 0 && marks.stamp > stamp;
  if (!isKnownStore) return { rows: await readRows(store, rangesOf(await store.getAllKeys())), marks };
  const rows = await store.index("stamp").getAll(IDBKeyRange.lowerBound(stamp, true));
  return { rows: rows.map(unpack), marks };
}

const marksIn = async (transaction: Transaction): Promise<Marks> =>
  ((await transaction.objectStore("marks").get("saves")) as Marks | undefined) ?? { stamp: 0, windows: {} };

async function readAll(): Promise<Start> {
  const transaction = (await database()).transaction(stores, "readonly");
  const store = transaction.objectStore("rows");
  // Asking for both at once saves a way to the store and back.
  const [marks, keys] = await Promise.all([marksIn(transaction), store.getAllKeys()]);
  const ranges = rangesOf(keys);
  const years = ranges.filter(({ isBills }) => isBills);
  // What a closed window left behind must first be brought in, and for that everything has to be there.
  if (years.length < manyRanges || isAnythingLeft()) return { rows: await readRows(store, ranges), marks };
  const rows = await readRows(
    store,
    ranges.filter(({ isBills }) => !isBills),
  );
  const bills = readBehind(years);
  bills.catch(() => {});
  return { rows, marks, years: { documents: new Set(years.map(({ from }) => from[0])), bills } };
}

/** Neighbouring rows that are read together. */
interface Range {
  from: Schema["rows"]["key"];
  to: Schema["rows"]["key"];
  count: number;
  isBills: boolean;
}

const rowsAtOnce = 5;
/** About ten thousand bills: fewer are there before anybody could tap. */
const manyRanges = 8;

/** Years of bills do not fit into one answer of the browser. */
function rangesOf(keys: readonly Schema["rows"]["key"][]): Range[] {
  const ranges: Range[] = [];
  for (const key of keys) {
    const isBills = key[1] === ".bills";
    const last = ranges.at(-1);
    if (last?.isBills === isBills && last.count < rowsAtOnce) Object.assign(last, { to: key, count: last.count + 1 });
    else ranges.push({ from: key, to: key, count: 1, isBills });
  }
  return ranges;
}

type RowStore = { getAll(range: IDBKeyRange): Promise<StoredRow[]> };

const readRange = async (store: RowStore, { from, to }: Range): Promise<Row[]> =>
  (await store.getAll(IDBKeyRange.bound(from, to))).map(unpack);

/** The page unpacks one range while the browser fetches the next. */
const readRows = async (store: RowStore, ranges: readonly Range[]): Promise<Row[]> =>
  (await Promise.all(ranges.map((range) => readRange(store, range)))).flat();

/** A frame's worth at a time, so that a tap or a first drawing does not queue behind all of them. */
async function readBehind(ranges: readonly Range[]): Promise<Row[]> {
  const read: Promise<Row[]>[] = [];
  let rested = Number.NEGATIVE_INFINITY;
  for (const range of ranges) {
    // One is under way while the one before it is unpacked.
    await read.at(-2);
    if (performance.now() - rested > frameMs) {
      await breath();
      rested = performance.now();
    }
    const { store } = (await database()).transaction("rows", "readonly");
    read.push(readRange(store, range));
  }
  return (await Promise.all(read)).flat();
}

const frameMs = 16;

const breath = () =>
  new Promise<unknown>((goOn) => {
    if (typeof requestIdleCallback === "undefined" || document.hidden) goOn(0);
    else requestIdleCallback(goOn, { timeout: 400 });
  });

/**
 * Packs the rows that were found as an older program has left them, a few after each `pause`. Their records stay as they
 * are and so do their stamps: no window has to read them again.
 */
export async function packOldRows(pause: () => Promise<unknown>): Promise<void> {
  while (oldRows.length > 0) {
    await pause();
    const { store, done } = (await database()).transaction("rows", "readwrite");
    done.catch(() => {});
    for (const key of oldRows.splice(0, rowsAtOnce)) {
      const row = await store.get(key);
      if (row && !("packed" in row)) await store.put(pack(row));
    }
    await done;
  }
}

function putRow(store: { put(row: StoredRow): Promise<unknown> }, row: Row): Promise<unknown> {
  try {
    return store.put(pack(row));
  } catch {
    // A record may carry what no store keeps, such as a function; its text form leaves that out.
    return store.put({ ...row, items: JSON.parse(JSON.stringify(row.items)) });
  }
}

function database(): Promise<IDBPDatabase<Schema>> {
  const forget = () => {
    opened = null;
  };
  // The second version packs its rows: a window with an older program must not read them as they are.
  opened ??= openDB<Schema>("QuenvoDocumentsDB", 2, {
    upgrade(db, old) {
      if (old > 0) return;
      db.createObjectStore("rows", { keyPath: ["document", "strip", "row"] }).createIndex("stamp", "stamp");
      db.createObjectStore("marks");
    },
    // A window with a newer program waits until this one lets go; the next save opens the store again.
    blocking: (_old, _new, event) => {
      (event.target as IDBDatabase).close();
      forget();
    },
    terminated: forget,
  });
  opened.catch(forget);
  return opened;
}
