/** Hundreds of restaurants on one PostgreSQL server, the servers before it, and the devices of the shops. */
import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { Agent, request } from "node:http";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { db, disconnectDatabase, openDatabase, run } from "../../../src/db/client.ts";
import { role, session, tenant, tenantMember, user } from "../../../src/db/schema.ts";
import { startPostgres } from "../../../src/db/testPostgres.ts";
import { hashSessionToken } from "../../../src/server/accounts/secrets.ts";
import { countPieces, databaseStore, fillIn } from "../../../src/server/restaurant/books/databaseStore.ts";
import { takeApart } from "../../../src/server/restaurant/books/takeApart.ts";
import { booksOfRestaurant, type RestaurantSize } from "./restaurantBooks.ts";

export const tokenOf = (shop: string, device: number): string => `zrs_bench_${shop}_${device}`;

/** Opens shops of one size, each with signed-in devices. */
export async function openShops(shops: readonly string[], size: RestaurantSize, devices = 3): Promise<void> {
  const [first] = shops;
  if (!first) return;
  const owner = `owner_${first}`;
  await db
    .insert(user)
    .values({ id: owner, fullName: "Asha", authProvider: "PASSWORD", status: "ACTIVE", signupSource: "WEB" } as never);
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
  await db.insert(tenantMember).values(shops.map((tenantId) => ({ tenantId, userId: owner, roleId: ownerRole!.id })));
  const expiresAt = new Date(Date.now() + 90 * 24 * 3600 * 1000);
  const sessions = shops.flatMap((tenantId) =>
    Array.from({ length: devices }, (_, device) => ({
      ...{ userId: owner, tenantId, expiresAt, tokenHash: hashSessionToken(tokenOf(tenantId, device)) },
    })),
  );
  for (let at = 0; at < sessions.length; at += 1_000) await db.insert(session).values(sessions.slice(at, at + 1_000));

  const { fields, lists, pieces } = takeApart(booksOfRestaurant(first, size), Date.now());
  for (let at = 0; at < pieces.length; at += 2_000) await fillIn(first, 1, pieces.slice(at, at + 2_000));
  await run(copyBooks, [first, shops.slice(1)]);
  for (const shop of shops) {
    const head = { storeId: "bench", updatedAt: new Date().toISOString(), updatedBy: "bench", fields, lists };
    await databaseStore.save(shop, undefined, { head, revision: Date.now(), pieces: [] });
  }
}

const copyBooks = {
  name: "bench copy",
  text: `insert into restaurant_record select other.shop, r.list, r.id, r.revision, r.place, r.doc
    from restaurant_record r, unnest($2::text[]) other (shop) where r.shop = $1`,
};

/** Makes a restaurant older: its month happened every month before, too. */
export async function growOld(shop: string, months: number): Promise<number> {
  for (let month = 1; month < months; month++) {
    await run(repeatMonth, [shop, month, month * 30 * 24 * 3600 * 1000]);
  }
  await db.execute("analyze");
  return countPieces(shop);
}

const repeatMonth = {
  name: "bench repeat",
  text: `insert into restaurant_record (shop, list, id, revision, place, doc)
    select shop, list, id || '_' || $2::int, revision, place - $3::bigint,
      replace(doc::text, '"id":"' || id || '"', '"id":"' || id || '_' || $2::int || '"')::json
    from restaurant_record where shop = $1 and list in ('bills', 'kots') and id !~ '_[0-9]+_[0-9]+$'`,
};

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
  const [line] = (await once(child.stdout!, "data")) as [Buffer];
  const pid = child.pid!;
  const stat = () => readFileSync(`/proc/${pid}/stat`, "utf8").split(") ")[1]!.split(" ");
  return {
    url: String(line).trim(),
    pid,
    cpu: () => (Number(stat()[11]) + Number(stat()[12])) * 10,
    memoryMb: () => (Number(stat()[21]) * 4096) / 1e6,
    async kill(signal = "SIGKILL") {
      if (child.exitCode === null && child.signalCode === null) {
        child.kill(signal);
        await once(child, "exit");
      }
      rmSync(folder, { recursive: true, force: true });
    },
  };
}

const agent = new Agent({ keepAlive: true, maxSockets: 400 });

export interface Answered {
  status: number;
  ms: number;
  bytes: number;
  text: string;
}

/** One call of a device; each shop calls from an address of its own. */
export function callAs(url: string, shop: string, device: number, path: string, body?: object): Promise<Answered> {
  const began = performance.now();
  const number = [...shop].reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) % 16_000_000, 7);
  return new Promise((resolve, reject) => {
    const sent = request(
      url + path,
      {
        agent,
        method: body ? "POST" : "GET",
        headers: {
          Authorization: `Bearer ${tokenOf(shop, device)}`,
          "x-tenant-id": shop,
          "Content-Type": "application/json",
          "x-forwarded-for": `49.${number >> 16}.${(number >> 8) & 255}.${number & 255}`,
        },
      },
      (response) => {
        const parts: Buffer[] = [];
        response.on("data", (part) => parts.push(part));
        response.on("error", reject);
        response.on("end", () => {
          const text = Buffer.concat(parts);
          const ms = performance.now() - began;
          resolve({ status: response.statusCode ?? 0, ms, bytes: text.length, text: text.toString() });
        });
      },
    );
    sent.on("error", reject);
    sent.end(body && JSON.stringify(body));
  });
}

export const median = (values: readonly number[]): number => percentile(values, 0.5);
export const percentile = (values: readonly number[], share: number): number =>
  values.toSorted((a, b) => a - b)[Math.min(values.length - 1, Math.floor(values.length * share))] ?? 0;
