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

type Transaction = IDBPTransaction<Schema, ("rows" | "marks")[], "readonly" | "readwrite">;

let opened: Promise<IDBPDatabase<Schema>> | null = null;

export const hasIndexedStore = (): boolean => typeof indexedDB !== "undefined";

/** What was kept beside the rows; nothing once any window has saved since, or has left changes that are to be saved. */
export async function readBeside(): Promise<unknown> {
  if (!hasIndexedStore() || ordinaryStore.keys().some(windowOfKey)) return undefined;
  const { store } = (await database()).transaction("marks", "readonly");
  const [marks, beside] = await Promise.all([store.get("saves"), store.get("beside")]);
  return beside && beside.stamp === marks?.stamp ? (beside as Beside).value : undefined;
}

export async function writeBeside(beside: Beside): Promise<void> {
  await (await database()).put("marks", beside, "beside");
}

let ahead: Promise<News> | undefined;

/** Reads all there is before the program that needs it has arrived. The first who asks for everything gets this. */
export function readAhead(): void {
  if (!hasIndexedStore()) return;
  ahead = readNews(0);
  ahead.catch(() => {});
}

/** Everything that was saved after `stamp`; 0 reads all there is. */
export async function readNews(stamp: number): Promise<News> {
  if (stamp === 0 && ahead) {
    const news = ahead;
    ahead = undefined;
    return news;
  }
  return newsAfter(stamp, (await database()).transaction(["rows", "marks"], "readonly"));
}

export interface Save {
  rows: Omit<Row, "stamp">[];
  windows: Record<string, number>;
}

/**
 * Writes on top of what stands in the store: `prepare` gets the news inside the transaction and answers what to
 * write. Answers the new stamp once the rows are safe from a power cut.
 */
export async function writeRows(stamp: number, prepare: (news: News) => Save): Promise<number> {
  const transaction = (await database()).transaction(["rows", "marks"], "readwrite", { durability: "strict" });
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
  // At the start everything is news; asking for both at once saves a way to the store and back.
  const [marks = { stamp: 0, windows: {} }, allKeys] = await Promise.all([
    transaction.objectStore("marks").get("saves") as Promise<Marks | undefined>,
    stamp === 0 ? store.getAllKeys() : undefined,
  ]);
  if (marks.stamp === stamp) return { rows: [], marks };
  const isKnownStore = stamp > 0 && marks.stamp > stamp;
  if (isKnownStore) {
    const rows = await store.index("stamp").getAll(IDBKeyRange.lowerBound(stamp, true));
    return { rows: rows.map(unpack), marks };
  }

  // Years of bills do not fit into one answer of the browser. Small batches begin to arrive sooner, and the page
  // unpacks one while the browser fetches the next.
  const keys = allKeys ?? (await store.getAllKeys());
  const batches: Promise<Row[]>[] = [];
  for (let at = 0; at < keys.length; at += rowsAtOnce) {
    const last = keys[Math.min(at + rowsAtOnce, keys.length) - 1]!;
    batches.push(store.getAll(IDBKeyRange.bound(keys[at], last)).then((rows) => rows.map(unpack)));
  }
  return { rows: (await Promise.all(batches)).flat(), marks };
}

const rowsAtOnce = 5;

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
