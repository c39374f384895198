/** Hundreds of restaurants on one PostgreSQL server, and the servers before it. */
import { type ChildProcess, execFile, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";
import { db, disconnectDatabase, openDatabase, run } from "../../../src/db/client.ts";
import { role, session, tenant, tenantMember, user } from "../../../src/db/schema.ts";
import { startPostgres } from "../../../src/db/testPostgres.ts";
import { hashSessionToken } from "../../../src/server/accounts/secrets.ts";
import { countPieces, databaseStore, fillIn } from "../../../src/server/restaurant/books/databaseStore.ts";
import { takeApart } from "../../../src/server/restaurant/books/takeApart.ts";
import { tokenOf } from "./devices.ts";
import { booksOfRestaurant, type RestaurantSize } from "./restaurantBooks.ts";

/** Opens shops of one size, each with signed-in devices. */
export async function openShops(shops: readonly string[], size: RestaurantSize, devices = 3): Promise<void> {
  // Only the first shop's books are made here and sent piece by piece. The database copies them
  // for the others, so hundreds of shops cost little more than one, and all have the same books.
  const [first] = shops;
  if (!first) return;
  const ownerOf = (shop: string) => `owner_${shop}`;
  const owner = { fullName: "Asha", authProvider: "PASSWORD", status: "ACTIVE", signupSource: "WEB" } as const;
  await db.insert(user).values(shops.map((shop) => ({ ...owner, id: ownerOf(shop) })) as never);
  // One role, kept under the first shop, serves the owners of all shops.
  const [ownerRole] = await db
    .insert(role)
    .values({ name: "Owner", code: "OWNER", tenantId: first })
    .returning({ id: role.id });
  const places = shops.map((id) => ({
    id,
    slug: id,
    legalName: id,
    tradeName: id,
    industryType: "RESTAURANT" as const,
  }));
  await db.insert(tenant).values(places);
  await db
    .insert(tenantMember)
    .values(shops.map((tenantId) => ({ tenantId, userId: ownerOf(tenantId), roleId: ownerRole!.id })));
  const expiresAt = new Date(Date.now() + 90 * 24 * 3600 * 1000);
  // Only the hash is stored. It is made from the same token that devices.ts sends, so a device
  // counts as signed in without a call. workFor uses devices 0, 1 and 2 of each shop, so it needs
  // at least three here.
  const sessions = shops.flatMap((tenantId) =>
    Array.from({ length: devices }, (_, device) => ({
      userId: ownerOf(tenantId),
      tenantId,
      expiresAt,
      tokenHash: hashSessionToken(tokenOf(tenantId, device)),
    })),
  );
  // PostgreSQL takes at most 65,535 parameters in a statement and each row needs several. 400
  // shops with three devices make 1,200 sessions, which go in two parts.
  for (let at = 0; at < sessions.length; at += 1_000) await db.insert(session).values(sessions.slice(at, at + 1_000));

  const { fields, lists, pieces } = takeApart(booksOfRestaurant(first, size), Date.now());
  for (let at = 0; at < pieces.length; at += 2_000) await fillIn(first, 1, pieces.slice(at, at + 2_000));
  // Has to wait until the last piece of the first shop is in, or the copies would lack it. For a
  // single shop the list is empty and nothing is copied.
  await run(copyBooks, [first, shops.slice(1)]);
  // Each shop still needs a head of its own, the first one too. The pieces are left empty because
  // their rows are already in the table.
  for (const shop of shops) {
    const head = { storeId: "bench", updatedAt: new Date().toISOString(), updatedBy: "bench", fields, lists };
    await databaseStore.save(shop, undefined, { head, revision: Date.now(), pieces: [] });
  }
}

/**
 * Joins every record of the first shop with every other shop: 5,000 records and 299 shops make
 * 1,495,000 rows, with ids and revisions unchanged.
 */
const copyBooks = {
  name: "bench copy",
  text: `insert into restaurant_record select other.shop, r.list, r.id, r.revision, r.place, r.doc
    from restaurant_record r, unnest($2::text[]) other (shop) where r.shop = $1`,
};

/** Makes a restaurant older: its month happened every month before, too. */
export async function growOld(shop: string, months: number): Promise<number> {
  // The month that is there counts as the first, so 12 months add 11 copies and 1 adds none.
  for (let month = 1; month < months; month++) {
    await run(repeatMonth, [shop, month, month * 30 * 24 * 3600 * 1000]);
  }
  // Refreshes the statistics after so many new rows, so that the planner doesn't choose by the
  // size the table had before.
  await db.execute("analyze");
  return countPieces(shop);
}

/**
 * Month 2 turns an id x_7 into x_7_2, in the column and in the document alike, so that both still
 * agree. The pattern passes over ids that end in two numbers, so copies of earlier months are not
 * copied again. The shift needs bigint, as two months are already 5,184,000,000 ms.
 */
const repeatMonth = {
  name: "bench repeat",
  text: `insert into restaurant_record (shop, list, id, revision, place, doc)
    select shop, list, id || '_' || $2::int, revision, place - $3::bigint,
      replace(doc::text, '"id":"' || id || '"', '"id":"' || id || '_' || $2::int || '"')::json
    from restaurant_record where shop = $1 and list in ('bills', 'kots') and id !~ '_[0-9]+_[0-9]+$'`,
};

/**
 * The database is opened inside the try, so that PostgreSQL is stopped even if that fails. Our own
 * connections close first, before the server they lead to goes away.
 */
export async function withPostgres<T>(use: (address: string) => Promise<T>): Promise<T> {
  const postgres = await startPostgres({ isDurable: true });
  try {
    await openDatabase(postgres.url);
    return await use(postgres.url);
  } finally {
    await disconnectDatabase();
    await postgres.stop();
  }
}

export interface ServerProcess {
  url: string;
  pid: number;
  /** Processor time so far, in milliseconds. */
  cpu(): number;
  memoryMb(): number;
  kill(signal?: NodeJS.Signals): Promise<void>;
}

/** A server as it is started by hand, in a process and a folder of its own. */
export async function startServerProcess(databaseUrl: string, port = 0): Promise<ServerProcess> {
  // The script's path is relative, so the bench has to be started from the root of the project.
  // The folder lasts until kill removes it.
  const folder = mkdtempSync(join(tmpdir(), "bench-server-"));
  const child: ChildProcess = spawn(
    process.execPath,
    ["--import", "tsx", "scripts/bench/support/serveShops.ts", folder, String(port)],
    {
      env: {
        ...process.env,
        DATABASE_URL: databaseUrl,
        OTP_SECRET: "bench",
        VORNAXA_MASTER_SECRET: "bench",
        NODE_ENV: "production",
      },
      stdio: ["ignore", "pipe", "inherit"],
    },
  );
  // The first thing the child prints is taken as its address, so nothing else may go to its
  // standard output before. Its errors go straight to the terminal.
  const [line] = (await once(child.stdout!, "data")) as [Buffer];
  const pid = child.pid!;
  // Linux only. The name in brackets may hold spaces, so counting starts behind it, at the third
  // field of the file: index 11 is the time in user mode, 12 the time in the kernel and 21 the
  // pages in memory.
  const stat = () => readFileSync(`/proc/${pid}/stat`, "utf8").split(") ")[1]!.split(" ");
  return {
    url: String(line).trim(),
    pid,
    // Linux counts in ticks, usually 100 a second, so each is 10 ms: 250 and 50 ticks make 3,000
    // ms.
    cpu: () => (Number(stat()[11]) + Number(stat()[12])) * 10,
    // Taken as pages of 4,096 bytes: 50,000 of them are 204.8 MB.
    memoryMb: () => (Number(stat()[21]) * 4096) / 1e6,
    async kill(signal = "SIGKILL") {
      // A child that is already gone sends no further exit event, and waiting for one would never
      // end. The folder goes only once the process has ended, so that nothing is still writing
      // there.
      if (child.exitCode === null && child.signalCode === null) {
        child.kill(signal);
        await once(child, "exit");
      }
      rmSync(folder, { recursive: true, force: true });
    },
  };
}

const workingSeconds = 20;

/** Three devices of each shop at work, in a process of their own; answers how long they waited for each answer. */
export async function devicesAtWork({ url }: ServerProcess, shops: readonly string[]): Promise<number[]> {
  // The order is the one busyDevices.ts reads: address, seconds, then all the shops.
  const args = ["--import", "tsx", "scripts/bench/support/busyDevices.ts", url, String(workingSeconds), ...shops];
  // By default execFile stops a child that prints more than 1 MiB. Over 20 seconds a device gives
  // about nine times, so 300 shops print some 8,100 numbers.
  const { stdout } = await promisify(execFile)(process.execPath, args, { maxBuffer: 64 * 1024 * 1024 });
  return JSON.parse(stdout);
}
