/** Several windows of one browser in a test: each has its own memory, all share the two stores and the channel. */
import { IDBFactory } from "fake-indexeddb";
import "fake-indexeddb/auto";
import { vi } from "vitest";

/** A browser that nobody has used yet. */
export function newBrowser(): void {
  vi.stubGlobal("indexedDB", new IDBFactory());
  vi.stubGlobal("localStorage", textStore());
}

/** Modules that are imported afterwards, also by `load`, are the new window's own. */
export async function openTestWindow<Program>(load: () => Promise<Program>) {
  vi.resetModules();
  const documents = await import("./index.ts");
  const program = await load();
  await documents.openDocuments();
  return { ...documents, ...program };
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
