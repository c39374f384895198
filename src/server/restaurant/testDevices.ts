/**
 * For tests: several devices of one restaurant, each with its own memory, store and clock, and between them and the
 * server a network that delays, loses and refuses. Time passes only when the test says so.
 */
import { cpSync, mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Request, Response as ServerResponse } from "express";
import { expect, vi } from "vitest";
import type { RestaurantOmniState } from "../../utils/restaurantOmniEngine/types.ts";
import type { Call } from "../http/route.ts";
import { pieceAt } from "./books/pieces.ts";

export const shop = "annapurna";

// Each device keeps what it stores to itself: there is no store that the process shares.
Object.defineProperty(globalThis, "localStorage", { get: () => null, configurable: false });

export interface Dice {
  /** From 0 up to, but not including, 1. */
  roll(): number;
  upTo(most: number): number;
  pick<T>(list: readonly T[]): T | undefined;
}

export function diceOf(seed: number): Dice {
  let state = seed;
  const roll = () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
  const upTo = (most: number) => Math.floor(roll() * (most + 1));
  return { roll, upTo, pick: (list) => list[upTo(list.length - 1)] };
}

export interface Network {
  /** Shares of 1: requests that never arrive, answers that are lost on the way back, refusals. */
  lostRequests: number;
  lostAnswers: number;
  refusals: number;
  slowestMs: number;
}
export const goodNetwork: Network = { lostRequests: 0, lostAnswers: 0, refusals: 0, slowestMs: 0 };

type Engine = typeof import("../../utils/restaurantOmniEngine/index.ts");
type Server = typeof import("../routes/omniSync.ts") &
  typeof import("../shops/shopSettings.ts") &
  typeof import("./snapshots.ts") &
  typeof import("./guestOrders.ts") &
  typeof import("../http/failures.ts");

type Disk = readonly (readonly [key: string, text: string])[];

export interface Device {
  name: string;
  engine: Engine["RestaurantOmniEngine"];
  /** Whatever else the engine's module offers, as this device has loaded it. */
  modules(): Engine;
  counter: typeof import("../../utils/dukanStoreEngine/index.ts").DukanStoreEngine;
  copyDisk(): Disk;
  /** Runs the device on from what it had stored, now or when its disk was copied. */
  restart(disk?: Disk): Promise<void>;
  isOffline: boolean;
  /** Its clock may be put wrong or right at any moment. */
  clock: { aheadMs: number };
  sentBytes: number;
  receivedBytes: number;
}

/**
 * `database` is an address as in DATABASE_URL; without one the server keeps files. Whatever else a device runs than its books
 * is loaded anew with each of its starts.
 */
export async function openRestaurant(
  dice: Dice,
  database = "",
  loadMore: (device: string) => Promise<unknown> = async () => undefined,
) {
  const folder = mkdtempSync(join(tmpdir(), "quenvo-devices-"));
  const databaseUrl = database === "pglite:" ? `pglite:${join(folder, "postgres")}` : database;
  vi.useFakeTimers({
    now: Date.parse("2026-12-30T06:00:00Z"),
    toFake: ["setTimeout", "clearTimeout", "setInterval", "clearInterval", "Date", "performance"],
  });
  vi.stubGlobal("window", new EventTarget());
  vi.stubGlobal("BroadcastChannel", undefined);
  // Newer releases of Node have a browser's locks, and one set of them for all devices of the process.
  vi.stubGlobal("navigator", undefined);
  vi.stubGlobal("crypto", cryptoOf(diceOf(dice.upTo(1e9))));
  const network: Network = { ...goodNetwork };
  const devices = new Map<string, Device>();
  /** What the server itself failed at; the network's failures are no failures of the program. */
  const failures: unknown[] = [];
  const unnamed: string[] = [];
  let serving = 0;

  if (database.startsWith("postgres:")) await emptyTables(database);
  let stopServer = async (): Promise<void> => undefined;
  let server = await startServer();
  async function startServer(): Promise<Server> {
    await stopServer();
    vi.resetModules();
    const { keepFilesIn } = await import("../jsonFiles.ts");
    keepFilesIn(folder);
    if (databaseUrl) {
      const { openDatabase, disconnectDatabase } = await import("../../db/client.ts");
      // The embedded database would take this process for a browser.
      const { window: page } = globalThis;
      Reflect.deleteProperty(globalThis, "window");
      await openDatabase(databaseUrl);
      if (page) Object.assign(globalThis, { window: page });
      stopServer = disconnectDatabase;
    }
    readWholeBooksToo(await import("./books/openBooks.ts"), unnamed);
    // The accounts are another store.
    const { accounts } = await import("../accounts/store.ts");
    vi.spyOn(accounts(), "changeTenant").mockResolvedValue({} as never);
    return {
      ...(await import("../routes/omniSync.ts")),
      ...(await import("../shops/shopSettings.ts")),
      ...(await import("./snapshots.ts")),
      ...(await import("./guestOrders.ts")),
      ...(await import("../http/failures.ts")),
    };
  }

  const travel = () => new Promise((resolve) => setTimeout(resolve, dice.upTo(network.slowestMs)));
  const fails = (share: number) => dice.roll() < share;

  vi.stubGlobal("fetch", async (url: string, options: RequestInit = {}) => {
    const device = devices.get(new Headers(options.headers).get("Authorization")?.replace("Bearer ", "") ?? "");
    if (!url.includes("/omni-sync") && !url.includes("/tenants/settings")) return new Response("{}", { status: 404 });
    await travel();
    if (!device || device.isOffline || fails(network.lostRequests)) throw new TypeError("Failed to fetch");
    if (fails(network.refusals)) return new Response("{}", { status: dice.pick([429, 500, 503]) });
    device.sentBytes += String(options.body ?? "").length;
    serving++;
    const answer = await serve(url, options).catch((error) => {
      failures.push((error as Error).stack);
      return refusalOf(error);
    });
    serving--;
    device.receivedBytes += (await answer.clone().text()).length;
    await travel();
    if (device.isOffline || fails(network.lostAnswers)) throw new TypeError("Failed to fetch");
    return answer;
  });

  function refusalOf(error: Error): Response {
    let answered = 500;
    const response = {
      status(status: number) {
        answered = status;
        return { json() {} };
      },
    };
    server.answerFailure(error, { get() {} } as unknown as Request, response as unknown as ServerResponse);
    return new Response("{}", { status: answered });
  }

  async function serve(url: string, options: RequestInit): Promise<Response> {
    const method = options.method ?? "GET";
    const streamed: string[] = [];
    const settings = { GET: server.readShopSettings, POST: server.handleUpdateTenantProfileOrSettings };
    const handle = url.includes("/tenants/settings")
      ? settings[method as "GET"]
      : server.omniSyncRoutes.find((known) => known.method === method)!.handle;
    const call = {
      tenant: { tenantId: shop, userId: "u1", userRole: "OWNER", isPrimaryOwner: true, allowedModules: [] },
      body: options.body ? JSON.parse(String(options.body)) : {},
      query: Object.fromEntries(new URL(url, "http://shop.test").searchParams),
      request: { get: () => undefined },
      response: {
        set() {},
        type() {},
        on() {},
        write: (text: string) => !!streamed.push(text),
        end: (text: string) => streamed.push(text),
        destroy: (error: Error) => failures.push(error),
      },
    } as unknown as Call;
    const answer = await handle(call);
    return new Response(answer ? JSON.stringify(answer) : streamed.join(""));
  }

  async function start(name: string, clock: Device["clock"], stored: readonly (readonly [string, string])[]) {
    vi.resetModules();
    const { setClock } = await import("../../shared/clock.ts");
    setClock(() => Date.now() + clock.aheadMs);
    const { safeStorage } = await import("../../utils/safeStorage.ts");
    safeStorage.clear();
    for (const [key, text] of stored) safeStorage.setItem(key, text);
    const { storeAuthSession } = await import("../../utils/authSession.ts");
    storeAuthSession({
      token: name,
      user: { id: name, role: "OWNER", fullName: name },
      tenant: { id: shop },
    } as unknown as Parameters<typeof storeAuthSession>[0]);
    const restaurantEngine = await import("../../utils/restaurantOmniEngine/index.ts");
    const engine = restaurantEngine.RestaurantOmniEngine;
    const { DukanStoreEngine: counter } = await import("../../utils/dukanStoreEngine/index.ts");
    await loadMore(name.replace(/#.*/, ""));
    const dump = () =>
      Array.from({ length: safeStorage.length }, (_, at) => safeStorage.key(at)!).map(
        (key) => [key, safeStorage.getItem(key) ?? ""] as const,
      );
    return { engine, counter, dump, modules: restaurantEngine };
  }

  return {
    network,
    devices,
    failures,
    async openDevice(name: string, aheadMs = 0): Promise<Device> {
      const clock = { aheadMs };
      let running = await start(name, clock, []);
      let generation = 0;
      const device: Device = {
        name,
        engine: running.engine,
        counter: running.counter,
        modules: () => running.modules,
        isOffline: false,
        clock,
        sentBytes: 0,
        receivedBytes: 0,
        copyDisk: () => running.dump(),
        async restart(stored = running.dump()) {
          // What the old run still had on its way reaches nobody any more.
          devices.delete(name + (generation ? `#${generation}` : ""));
          generation++;
          running = await start(`${name}#${generation}`, clock, stored);
          Object.assign(device, { engine: running.engine, counter: running.counter });
          devices.set(`${name}#${generation}`, device);
        },
      };
      devices.set(name, device);
      return device;
    },
    async restartServer() {
      // Two servers on one folder would be another story.
      while (serving > 0) await ioTurn();
      server = await startServer();
    },
    /** Keeps the server's books as they are now; the answer puts them back, as after a failed disk. */
    async backUpServer() {
      while (serving > 0) await ioTurn();
      if (databaseUrl) return backUpTables();
      const copy = mkdtempSync(join(tmpdir(), "quenvo-backup-"));
      cpSync(folder, copy, { recursive: true });
      return async () => {
        while (serving > 0) await ioTurn();
        rmSync(folder, { recursive: true });
        cpSync(copy, folder, { recursive: true });
        rmSync(copy, { recursive: true });
        server = await startServer();
      };
    },
    /** A counter of an older version fetches the whole document, changes it and sends it back whole. */
    async actAsOldCounter(change: (state: RestaurantOmniState) => void) {
      serving++;
      const { state } = await (await serve("/omni-sync", {})).json();
      if (state) {
        change(state);
        await serve("/omni-sync", { method: "POST", body: JSON.stringify({ state }) });
      }
      serving--;
    },
    /** A guest at the table orders on the phone; his page reaches the server itself. */
    async orderAsGuest(tableId: string, items: { dishId: string; qty: number }[]) {
      serving++;
      return server.placeOrder(shop, tableId, { items }).finally(() => serving--);
    },
    async changeAsGuest(
      tableId: string,
      sessionId: string,
      items: { dishId: string; portion?: string; qty: number }[],
    ) {
      serving++;
      await server.editOrder(shop, tableId, { items, sessionId }).finally(() => serving--);
    },
    serverState: async () => (await server.readOmniSnapshot(shop))?.state,
    /** Lets time pass, with everything that happens in it. */
    async pass(ms: number) {
      for (let left = ms; left >= 0; left -= 200) {
        await vi.advanceTimersByTimeAsync(Math.min(200, Math.max(left, 0)));
        // The server's disk keeps real time.
        do await ioTurn();
        while (serving > 0);
      }
    },
    async close() {
      await stopServer();
      vi.useRealTimers();
      vi.unstubAllGlobals();
      rmSync(folder, { recursive: true, force: true });
      expect(unnamed, "what a push has not read, and the joining looks at").toEqual([]);
    },
  };
}

/**
 * A push reads only the records that it touches. Here each is joined with the whole books, too: where that ends otherwise,
 * the joining looks at a record that nobody has named.
 */
function readWholeBooksToo({ OpenBooks }: typeof import("./books/openBooks.ts"), unnamed: string[]): void {
  const join = OpenBooks.prototype.join;
  const copyOf = (books: object) =>
    Object.fromEntries(
      Object.entries(books).map(([name, value]) => [
        name,
        value instanceof Map ? new Map(value) : value instanceof Set ? new Set(value) : value,
      ]),
    );
  OpenBooks.prototype.join = async function (arrived) {
    const whole = Object.assign(Object.create(OpenBooks.prototype), copyOf(this)) as typeof this;
    const lists = Object.keys(this.head?.lists ?? {});
    await whole.load({ lists });
    const expected = await join.call(whole, structuredClone(arrived));
    const joined = await join.call(this, arrived);
    for (const part of ["changed", "corrected"] as const) {
      for (const key of new Set([...joined[part], ...expected[part]])) {
        const [inPart, inWhole] = [joined, expected].map(
          (each) => each[part].includes(key) && withoutNewIds(JSON.stringify(pieceAt(each.state, key))),
        );
        if (inPart !== inWhole) unnamed.push(`${key} is ${part} otherwise in the whole books:\n${inPart}\n${inWhole}`);
      }
    }
    return joined;
  };
}

/** The joining names the changes of a ticket that it makes itself, each time anew. */
const withoutNewIds = (text = ""): string => text.replace(/"kc_\w+"/g, '"kc"');

/** Ids fall alike for one seed: of two records made in one millisecond, the ids may decide which stands first. */
const cryptoOf = (dice: Dice): Crypto =>
  new Proxy(globalThis.crypto, {
    get(real, name: keyof Crypto) {
      if (name === "getRandomValues") return (bytes: Uint8Array) => bytes.map(() => dice.upTo(255));
      const value = real[name];
      return typeof value === "function" ? value.bind(real) : value;
    },
  });

const tables = ["restaurant_books", "restaurant_record", "restaurant_revision", "restaurant_slug"];

async function emptyTables(databaseUrl: string): Promise<void> {
  const { db, disconnectDatabase, openDatabase } = await import("../../db/client.ts");
  await openDatabase(databaseUrl);
  await db.execute(`truncate ${tables.join()}`);
  await disconnectDatabase();
}

async function backUpTables(): Promise<() => Promise<void>> {
  const { db } = await import("../../db/client.ts");
  for (const table of tables) await db.execute(`create table backup_${table} as table ${table}`);
  return async () => {
    const { db: present } = await import("../../db/client.ts");
    for (const table of tables) {
      await present.execute(`delete from ${table}`);
      await present.execute(`insert into ${table} select * from backup_${table}`);
      await present.execute(`drop table backup_${table}`);
    }
  };
}

const ioTurn = () => new Promise((resolve) => setImmediate(resolve));
