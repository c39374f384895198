/** Several windows of one browser in a test: each has its own memory, all share the two stores and the channel. */
import { IDBFactory } from "fake-indexeddb";
import "fake-indexeddb/auto";
import { vi } from "vitest";

/** A browser that nobody has used yet. */
export function newBrowser(): void {
  vi.stubGlobal("indexedDB", new IDBFactory());
  vi.stubGlobal("localStorage", textStore());
}

/**
 * Modules that are imported afterwards, also by `load`, are the new window's own. Its timers go on for as long as the test
 * runs; `close` keeps what they do from the others, who would otherwise hear from a window that is gone.
 */
export async function openTestWindow<Program>(load: () => Promise<Program>) {
  vi.resetModules();
  const opening = vi.spyOn(indexedDB, "open");
  const documents = await import("./index.ts");
  const program = await load();
  await documents.openDocuments();
  const opened = opening.mock.results.map(({ value }) => value as IDBOpenDBRequest);
  opening.mockRestore();
  const close = () => {
    for (const { result } of opened) result.close();
  };
  return { ...documents, ...program, close };
}

/** Until the answer is called, this device has no room for anything more. */
export function fillDisk(): () => void {
  const full = vi.spyOn(IDBObjectStore.prototype, "put").mockImplementation(() => {
    throw new DOMException("full", "QuotaExceededError");
  });
  return () => full.mockRestore();
}

function textStore() {
  const texts = new Map<string, string>();
  return {
    getItem: (name: string) => texts.get(name) ?? null,
    setItem: (name: string, text: string) => void texts.set(name, text),
    removeItem: (name: string) => void texts.delete(name),
    clear: () => texts.clear(),
    key: (at: number) => [...texts.keys()][at] ?? null,
    get length() {
      return texts.size;
    },
  };
}
