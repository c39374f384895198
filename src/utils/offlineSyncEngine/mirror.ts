/** A second copy of the offline queue in an indexed store of its own. Whatever fails here costs nothing. */
import { type IDBPDatabase, openDB } from "idb";
import { whenPainted } from "../whenPainted.ts";
import type { OfflineQueueItem } from "./types.ts";

export const IDB_NAME = "QuenvoOfflineDB";
export const IDB_STORE = "syncQueue";

let lastWrite: Promise<unknown> = Promise.resolve();

/** Writes what came and takes out what went, in the order of the calls. */
export function mirrorQueue(before: readonly OfflineQueueItem[], after: readonly OfflineQueueItem[]): Promise<unknown> {
  const stays = new Set(after.map(({ queueId }) => queueId));
  const known = new Set(before);
  lastWrite = Promise.all([lastWrite, whenPainted()]).then(() =>
    withMirror(async (mirror) => {
      const transaction = mirror.transaction(IDB_STORE, "readwrite");
      for (const item of after) if (!known.has(item)) void transaction.store.put(item);
      for (const { queueId } of before) if (!stays.has(queueId)) void transaction.store.delete(queueId);
      await transaction.done;
    }),
  );
  return lastWrite;
}

export const readMirror = async (): Promise<OfflineQueueItem[]> =>
  (await withMirror((mirror) => mirror.getAll(IDB_STORE))) ?? [];

let mirror: Promise<IDBPDatabase> | null = null;

async function withMirror<T>(act: (mirror: IDBPDatabase) => Promise<T>): Promise<T | undefined> {
  if (typeof indexedDB === "undefined") return undefined;
  try {
    mirror ??= openDB(IDB_NAME, 1, {
      upgrade(db) {
        if (!db.objectStoreNames.contains(IDB_STORE)) db.createObjectStore(IDB_STORE, { keyPath: "queueId" });
      },
      blocking: (_old, _new, event) => {
        (event.target as IDBDatabase).close();
        mirror = null;
      },
    });
    return await act(await mirror);
  } catch {
    mirror = null;
    return undefined;
  }
}
