/** One contract for every kind of store: what is read, saved and refused is the same. */
import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, describe, expect, test, vi } from "vitest";
import { disconnectDatabase, openDatabase } from "../../../db/client.ts";
import { startPostgres } from "../../../db/testPostgres.ts";
import type { RestaurantOmniState } from "../../../utils/restaurantOmniEngine/types.ts";
import { dataPath, keepFilesIn } from "../../jsonFiles.ts";
import { readBooks, readOmniSnapshot, writeOmniSnapshot } from "../snapshots.ts";
import { keyOf } from "./pieces.ts";
import { bookStore } from "./store.ts";
import { takeRestaurantFilesIn } from "./takeFilesIn.ts";
import type { Change, PlacedPiece } from "./types.ts";

const folder = mkdtempSync(join(tmpdir(), "stores-"));
afterAll(() => rmSync(folder, { recursive: true, force: true }));

const bill = (id: string, place: number): PlacedPiece => ({ list: "bills", id, place, doc: { id, createdAt: place } });
const change = (revision: number, pieces: PlacedPiece[], more: Partial<Change> = {}): Change => ({
  head: {
    storeId: "s",
    updatedAt: "",
    updatedBy: "",
    fields: { nextBillNumber: revision },
    lists: { bills: revision },
  },
  revision,
  pieces,
  ...more,
});

describe.each(["files", "embedded database", "database server"])("on %s", (kind) => {
  let stop = async (): Promise<void> => undefined;
  beforeAll(async () => {
    keepFilesIn(join(folder, kind));
    if (kind === "files") return;
    const postgres = kind === "database server" ? await startPostgres() : undefined;
    await openDatabase(postgres?.url ?? `pglite:${join(folder, "postgres")}`);
    stop = async () => {
      await disconnectDatabase();
      await postgres?.stop();
    };
  });
  afterAll(() => stop());

  test("only who has seen the latest books may change them, and everybody reads what changed since", async () => {
    const store = bookStore();
    expect(await store.read("a")).toEqual({ pieces: [], isKnown: false });
    expect(await store.save("a", undefined, change(10, [bill("b1", 1), bill("b2", 2)]))).toBe(true);
    expect(await store.save("a", undefined, change(11, [bill("b3", 3)]))).toBe(false);
    const [first, second] = await Promise.all([11, 12].map((to) => store.save("a", 10, change(to, [bill("b3", 3)]))));
    expect([first, second].sort()).toEqual([false, true]);
    const { head } = await store.read("a");
    const note = { ...bill("n", 0), list: "billsOfPart", isSilent: true };
    await store.save("a", head!.revision, change(20, [bill("b1", 1), note], { removed: ["bills/b2"] }));

    const read = async (ask: Parameters<typeof store.read>[1]) => {
      const { pieces, isKnown } = await store.read("a", ask);
      return { keys: pieces.map(keyOf), isKnown };
    };
    expect(await read({ since: 10 })).toEqual({ keys: ["bills/b1", "bills/b3"], isKnown: true });
    expect(await read({ since: 20 })).toEqual({ keys: [], isKnown: true });
    // Nobody can have heard that here.
    expect((await read({ since: 15 })).isKnown).toBe(false);
    expect((await read({ keys: ["bills/b2", "bills/b3", "bills/constructor"] })).keys).toEqual(["bills/b3"]);
    expect((await read({ places: { list: "bills", at: [3] } })).keys).toEqual(["bills/b3"]);
    expect((await read({ lists: ["billsOfPart", "bills"] })).keys).toEqual(["billsOfPart/n", "bills/b1", "bills/b3"]);
    expect(await store.shops()).toEqual(["a"]);
    await store.remove("a");
    expect((await store.read("a")).head).toBeUndefined();
  });

  test("a long list comes whole and in order, also parts of it, and an emptied one keeps what was brought back", async () => {
    const store = bookStore();
    const bills = Array.from({ length: 1000 }, (_, at) => bill(`b${at}`, 1000 + Math.floor(at / 2)));
    await store.save("long", undefined, change(1, bills));
    const placesIn = async (span?: { from?: number; before?: number }) => {
      const places: number[] = [];
      for await (const { docs } of store.walk("long", "bills", span)) {
        for (const { text } of docs) places.push(JSON.parse(text).createdAt);
      }
      return places;
    };
    const all = await placesIn();
    expect(all).toEqual(bills.map(({ place }) => place).reverse());
    expect(await placesIn({ from: 1100, before: 1102 })).toEqual([1101, 1101, 1100, 1100]);
    expect(await store.latestBefore("long", ["bills", "kots"], 1300)).toBe(1299);
    const back = { list: "deletedIds", id: "b0", place: 0, doc: { at: "2020-01-01T00:00:00.000Z", deleted: false } };
    const cleared = { bills: new Date(1490).toISOString() };
    // Left in the drawer by a later clearance: every device has kept it.
    const later = { ...bill("b2", 1001), doc: { id: "b2", createdAt: 1001, countsFrom: new Date(1491).toISOString() } };
    await store.save("long", 1, change(2, [later]));
    await store.save("long", 2, change(3, [back], { cleared }));
    expect(await placesIn()).toHaveLength(18 + 2);
  });

  test("two tills that push at the same moment both find their bills there", async () => {
    const books = { tables: [], kots: [], menu: [], bills: [] } as unknown as RestaurantOmniState;
    await writeOmniSnapshot("busy", books, "test");
    const push = (id: string) => writeOmniSnapshot("busy", { bills: [{ id }] as RestaurantOmniState["bills"] }, "test");
    await Promise.all(Array.from({ length: 20 }, (_, at) => push(`b${at}`)));
    expect((await readBooks("busy", ["bills"])).bills).toHaveLength(20);
  });
});

test("files of a server that gets a database go into it once, damaged ones are named and stop nobody", async () => {
  keepFilesIn(join(folder, "old"));
  mkdirSync(dataPath("omni_sync"), { recursive: true });
  const first = { id: "b1", createdAt: "2026-12-30T04:00:00.000Z" };
  const second = { id: "b2", createdAt: "2026-12-30T04:30:00.000Z" };
  const state = { tables: [], kots: [], bills: [first], restaurantMeta: { slug: "anna" }, nextBillNumber: 1005 };
  const file = { updatedAt: "2026-12-30T05:00:00.000Z", updatedBy: "OWNER", state, revision: 5 };
  writeFileSync(dataPath("omni_sync", "anna.json"), JSON.stringify(file));
  const line = { ...file, state: undefined, revision: 6, keys: ["bills/b2"], changes: { bills: [second] } };
  // The power went while the second line was written.
  writeFileSync(dataPath("omni_sync", "anna.journal-1"), `${JSON.stringify(line)}\n{"revision":7,"chan`);
  writeFileSync(dataPath("omni_sync", "torn.json"), '{"updatedAt":"2026');
  const complaint = vi.spyOn(console, "error").mockImplementation(() => {});

  // Without a database, too, a torn file is no empty shop.
  await expect(readOmniSnapshot("torn")).rejects.toThrow("are damaged");
  await expect(writeOmniSnapshot("torn", state as never, "test")).rejects.toThrow("are damaged");
  expect((await readOmniSnapshot("anna"))?.state.bills.map(({ id }) => id)).toEqual(["b2", "b1"]);

  await openDatabase(`pglite:${join(folder, "new")}`);
  await takeRestaurantFilesIn();
  await takeRestaurantFilesIn();
  expect((await readOmniSnapshot("anna"))?.state).toMatchObject({ ...state, bills: [second, first] });
  expect(readdirSync(dataPath("omni_sync"))).toEqual([expect.stringContaining("torn.json.damaged-")]);
  expect(readdirSync(dataPath("omni_sync_before_database")).sort()).toEqual(["anna.json"]);
  expect(complaint).toHaveBeenCalled();
  await disconnectDatabase();
});
