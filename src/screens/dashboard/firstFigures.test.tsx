import "fake-indexeddb/auto";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { AUTH_SESSION_CACHE_KEY, STAFF_SESSION_STORAGE_KEY } from "../../utils/authSessionKeys.ts";
import { writeBeside, writeRows } from "../../utils/documents/indexedStore.ts";
import { type FirstFigures, showFirstFigures, whoseFigures } from "./firstFigures.ts";

const signIn = (id: string) =>
  localStorage.setItem(AUTH_SESSION_CACHE_KEY, JSON.stringify({ tenant: { id: "shop" }, user: { id, role: "OWNER" } }));
const cell = { label: "Galla", value: "₹500", tone: "plain", line: "Cash in drawer" } as const;
const save = (stamp: number) => writeRows(stamp, () => ({ rows: [], windows: {} }));

let root: HTMLElement;
beforeEach(async () => {
  document.body.innerHTML = '<div id="root"><p class="late"></p></div>';
  root = document.getElementById("root")!;
  signIn("asha");
  const figures: FirstFigures = {
    of: whoseFigures()!,
    place: { left: 0, top: 100, width: 800, pageWidth: innerWidth },
    sales: { label: "Sales", text: "₹1,200", parts: [] },
    cells: [cell, cell, cell, cell],
  };
  await writeBeside({ stamp: await save(0), value: figures });
});
afterEach(() => {
  localStorage.clear();
  vi.useRealTimers();
});

const isShown = () => document.body.textContent.includes("₹1,200");

test("the day's figures stand until the page has its own, or somebody taps into it", async () => {
  await showFirstFigures(root);
  expect(isShown()).toBe(true);
  root.innerHTML = "<main></main>";
  await Promise.resolve();
  expect(isShown()).toBe(true);
  root.querySelector("main")!.textContent = "Today";
  await Promise.resolve();
  expect(isShown()).toBe(false);
});

test.each<[string, () => unknown]>([
  ["on the next day", () => vi.useFakeTimers({ now: Date.now() + 86_400_000, toFake: ["Date"] })],
  ["to another person", () => signIn("ravi")],
  ["to staff", () => localStorage.setItem(STAFF_SESSION_STORAGE_KEY, "{}")],
  ["after another save", () => save(1)],
  ["once the page is there", () => root.replaceChildren()],
])("figures that may be wrong are not shown: %s", async (_, happen) => {
  await happen();
  await showFirstFigures(root);
  expect(isShown()).toBe(false);
});
