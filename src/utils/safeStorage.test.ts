/*
 * Runs the storage facade against a page without a store, one whose store refuses everything and
 * one whose store fills up. Each test sets up its globals first and only then loads the module, so
 * that the module meets them from the start.
 */
import { afterEach, expect, test, vi } from "vitest";

/**
 * Resetting the modules makes the import run afresh; otherwise texts and choices of an earlier
 * test would remain.
 */
const load = async () => {
  vi.resetModules();
  return (await import("./safeStorage.ts")).safeStorage;
};
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/**
 * Even reading a property such as `getItem` throws, before anything could be called.
 */
const refusing = new Proxy({} as Storage, {
  get() {
    throw new DOMException("denied", "SecurityError");
  },
});

test.each([
  ["no store at all", undefined],
  ["a store that refuses everything", { localStorage: refusing }],
])("%s: all six operations work in memory", async (_, window) => {
  vi.stubGlobal("localStorage", undefined);
  if (window) vi.stubGlobal("window", window);
  const storage = await load();
  storage.setItem("first", 5);
  storage.setItem("second", "x");
  // The number 5 comes back as the text "5", and an index past the end gives null.
  expect([storage.getItem("first"), storage.length, storage.key(0), storage.key(2)]).toEqual(["5", 2, "first", null]);
  storage.removeItem("first");
  expect([storage.getItem("first"), storage.key(0)]).toEqual([null, "second"]);
  storage.clear();
  expect(storage.length).toBe(0);
  // Code that uses the default store of the process reaches the same texts.
  if (!window) {
    localStorage.setItem("third", "y");
    expect(storage.getItem("third")).toBe("y");
  }
});

test("small texts stand in the page's own store, also for other windows; a full one loses nothing", async () => {
  const texts = new Map<string, string>([["old", "1"]]);
  const localStorage = {
    getItem: (key: string) => texts.get(key) ?? null,
    setItem: (key: string, text: string) => {
      // Three keys fit. After that each write is refused, even one to a key that is already there.
      if (texts.size > 2) throw new DOMException("full", "QuotaExceededError");
      texts.set(key, text);
    },
    removeItem: (key: string) => texts.delete(key),
    clear: () => texts.clear(),
    key: (at: number) => [...texts.keys()][at] ?? null,
    get length() {
      return texts.size;
    },
  };
  vi.stubGlobal("window", Object.assign(new EventTarget(), { localStorage }));
  const storage = await load();
  storage.setItem("theme", "dark");
  expect(texts.get("theme")).toBe("dark");
  storage.setItem("third", "3");
  // The store holds three keys by now and throws here, so the new text has to be kept elsewhere.
  storage.setItem("old", "2");
  expect(storage.getItem("old")).toBe("2");
  // "old" was written twice but counts once, and it keeps its first place.
  expect([storage.length, storage.key(0), storage.key(3)]).toEqual([3, "old", null]);
  storage.clear();
  expect([texts.size, storage.getItem("old")]).toEqual([0, null]);
});
