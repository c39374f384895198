/** What one restaurant with a year of bills costs the server and the wire when one more is settled. */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { disconnectDatabase, openDatabase } from "../../src/db/client.ts";
import type { Call } from "../../src/server/http/route.ts";
import { keepFilesIn, writeJsonFile } from "../../src/server/jsonFiles.ts";
import { takeRestaurantFilesIn } from "../../src/server/restaurant/books/takeFilesIn.ts";
import { getOmniSyncFilePath, readBooks } from "../../src/server/restaurant/snapshots.ts";
import { omniSyncRoutes } from "../../src/server/routes/omniSync.ts";
import { type Figure, ms } from "./support/figures.ts";
import { billAt, billsADay, booksOfRestaurant, ticketAt } from "./support/restaurantBooks.ts";

const shop = "year";
const year = { days: 365, dishes: 500, photos: 100 };

export default async function measure(): Promise<Figure[]> {
  const folder = mkdtempSync(join(tmpdir(), "quenvo-bench-"));
  try {
    keepFilesIn(folder);
    await openDatabase(`pglite:${join(folder, "postgres")}`);
    const file = { updatedAt: new Date().toISOString(), updatedBy: "bench", state: booksOfRestaurant(shop, year) };
    await writeJsonFile(getOmniSyncFilePath(shop), file);
    await takeRestaurantFilesIn();
    // The first exchange after a start reads and indexes the books.
    await settleOne(0);
    const pushes = [];
    for (let bill = 1; bill <= 100; bill++) pushes.push(await settleOne(bill));
    const cpu = pushes.map((push) => push.cpu).sort((a, b) => a - b)[50]!;
    const sent = Math.max(...pushes.map((push) => push.bytes));
    const quiet = JSON.stringify(await call("GET", {}, { since: cursor })).length;
    return [
      { what: "a push after one bill, server's CPU", measured: ms(cpu), atMost: "10 ms", holds: cpu <= 10 },
      { what: "the same, up and down the wire", measured: kb(sent), atMost: "10 KB", holds: sent <= 10_000 },
      { what: "a pull with nothing new", measured: kb(quiet), atMost: "1 KB", holds: quiet <= 1_000 },
    ];
  } finally {
    await disconnectDatabase();
    rmSync(folder, { recursive: true, force: true });
  }
}

const kb = (bytes: number): string => `${(bytes / 1_000).toFixed(1)} KB`;
/** How far the device has heard. */
let cursor = "";

async function call(method: string, body: object, query = {}, response = {}): Promise<Record<string, unknown>> {
  const route = omniSyncRoutes.find((known) => known.method === method)!;
  const tenant = { tenantId: shop, userId: "owner", userRole: "OWNER", isPrimaryOwner: true, allowedModules: [] };
  const answer = await route.handle({ tenant, body, query, request: { get() {} }, response } as unknown as Call);
  return { success: true, ...answer };
}

/** As a caller who asks for everything hears it; only the beginning of the answer is looked at. */
async function cursorNow(): Promise<string> {
  const texts: string[] = [];
  const response = { set() {}, type() {}, on() {}, write: (text: string) => texts.push(text), end() {} };
  await call("GET", {}, { recent: "1" }, response);
  const { serverId, revision } = JSON.parse(`${texts[0]}0}`);
  return `${serverId}.${revision}`;
}

/** A bill with its ticket, its table and the plates it took, as a device sends them. */
async function settleOne(number: number): Promise<{ cpu: number; bytes: number }> {
  const { tables = [], menu = [] } = await readBooks(shop, ["tables", "menu"]);
  if (!cursor) cursor = await cursorNow();
  const at = new Date().toISOString();
  const sold = menu.slice(0, 3).map(({ imageUrl: _, ...dish }) => ({ ...dish, stockQty: 25 - (number % 20) }));
  const state = {
    bills: [billAt(year.days * billsADay + number, at)],
    kots: [ticketAt(year.days * billsADay + number, at)],
    tables: [{ ...tables[4]!, freedAt: at, updatedAt: at }],
    menu: sold,
  };
  const message = JSON.stringify({ state, changesOnly: true, since: cursor });
  const before = process.cpuUsage();
  const answered = await call("POST", JSON.parse(message));
  const answer = JSON.stringify(answered);
  const { user, system } = process.cpuUsage(before);
  cursor = `${answered.serverId}.${answered.revision}`;
  return { cpu: (user + system) / 1_000, bytes: message.length + answer.length };
}
