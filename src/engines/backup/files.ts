/**
 * Whole copies of a shop's books. The documents of the page are all loaded before its first screen, and copies of years
 * would hold that up: where the browser has an indexed store they lie packed in one of their own.
 */
import { type DBSchema, type IDBPDatabase, openDB } from "idb";
import { NotSaved } from "../../utils/books/allOrNothing.ts";
import { whenSaved } from "../../utils/documents/index.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import { encodedPieces } from "./textPieces.ts";

interface Schema extends DBSchema {
  files: { key: string; value: ArrayBuffer };
}

/** Writes a value under a key and looks whether it is really there; answers the length of its text. */
export async function writeFile(key: string, value: unknown): Promise<number> {
  if (!hasOwnStore()) return writeText(key, value);
  const { bytes, length } = await packed(value);
  try {
    const store = await files();
    await store.put("files", bytes, key);
    if (!isSame(await store.get("files", key), bytes)) throw new NotSaved(noRoom);
  } catch {
    throw new NotSaved(noRoom);
  }
  return length;
}

export const noRoom = "This device has no room for the copy. Delete old copies or free some space, then try again.";

export async function readFile<Value>(key: string): Promise<Value | undefined> {
  const bytes = hasOwnStore() ? await (await files()).get("files", key) : undefined;
  if (bytes) {
    const text = new Blob([bytes]).stream().pipeThrough(new DecompressionStream("gzip"));
    return (await new Response(text).json()) as Value;
  }
  const text = safeStorage.getItem(key);
  return text === null ? undefined : (JSON.parse(text) as Value);
}

export async function removeFile(key: string): Promise<void> {
  if (hasOwnStore()) await (await files()).delete("files", key);
  safeStorage.removeItem(key);
}

const hasOwnStore = (): boolean => typeof indexedDB !== "undefined" && typeof CompressionStream !== "undefined";

async function writeText(key: string, value: unknown): Promise<number> {
  const text = JSON.stringify(value);
  safeStorage.setItem(key, text);
  const outcome = await whenSaved();
  if (outcome.saved && safeStorage.getItem(key) === text) return text.length;
  safeStorage.removeItem(key);
  throw new NotSaved(noRoom);
}

async function packed(value: unknown): Promise<{ bytes: ArrayBuffer; length: number }> {
  const zip = new CompressionStream("gzip");
  const result = new Response(zip.readable).arrayBuffer();
  const writer = zip.writable.getWriter();
  let length = 0;
  for await (const piece of encodedPieces(value)) {
    length += piece.length;
    await writer.write(piece.bytes);
  }
  await writer.close();
  return { bytes: await result, length };
}

function isSame(found: ArrayBuffer | undefined, written: ArrayBuffer): boolean {
  if (found?.byteLength !== written.byteLength) return false;
  const a = new Uint8Array(found);
  const b = new Uint8Array(written);
  return a.every((byte, at) => byte === b[at]);
}

let opened: Promise<IDBPDatabase<Schema>> | undefined;

function files(): Promise<IDBPDatabase<Schema>> {
  const forget = () => {
    opened = undefined;
  };
  opened ??= openDB<Schema>("QuenvoBackupFilesDB", 1, {
    upgrade: (db) => void db.createObjectStore("files"),
    terminated: forget,
  });
  opened.catch(forget);
  return opened;
}
