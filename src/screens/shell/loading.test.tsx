import { afterEach, expect, test, vi } from "vitest";

const modules = import.meta.glob([
  "../../{shared,utils,engines,ui,screens}/**/*.{ts,tsx}",
  "!../../**/*.{test,suite}.{ts,tsx}",
  "!../../**/test*.{ts,tsx}",
]);

/** It tells a visitor's consent to the page's measuring tag before anything else can be measured. */
const speaksFirst = "engines/measurement/analyticsTag.ts";

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

test("a module that is loaded says what it listens to, and stores, asks, starts and tells nothing", async () => {
  const done: string[] = [];
  const note = (what: string) => () => {
    const places = [...(new Error().stack ?? "").matchAll(/\/src\/([^?:)]+)/g)].map(([, place]) => place!);
    const by = places.find((place, index) => index > 0 && !place.startsWith("shared/"));
    if (by && !places.includes(speaksFirst)) done.push(`${what}: ${by}`);
    return undefined as never;
  };
  vi.stubGlobal("fetch", note("asks"));
  vi.spyOn(Storage.prototype, "setItem").mockImplementation(note("stores"));
  vi.spyOn(Storage.prototype, "removeItem").mockImplementation(note("removes"));
  vi.spyOn(window, "dispatchEvent").mockImplementation(note("tells"));
  vi.spyOn(globalThis, "setInterval").mockImplementation(note("starts"));

  for (const load of Object.values(modules)) await load();
  expect(done).toEqual([]);
});
