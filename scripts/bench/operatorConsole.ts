/** What the operator waits for when a hundred thousand shops have signed up. */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { sql } from "drizzle-orm";
import { db, disconnectDatabase, openDatabase } from "../../src/db/client.ts";
import { ensureOwnerRole } from "../../src/server/accounts/roles.ts";
import type { Call } from "../../src/server/http/route.ts";
import { platformConsoleRoutes } from "../../src/server/routes/platformConsole.ts";
import { type Figure, ms } from "./support/figures.ts";

const shops = 100_000;
const longestMs = 1_000;

export default async function measure(): Promise<Figure[]> {
  const folder = mkdtempSync(join(tmpdir(), "quenvo-bench-"));
  await openDatabase(`pglite:${join(folder, "postgres")}`);
  try {
    await signUpAll();
    const page = { limit: "50" };
    const figures = [
      await time("the first page of 100,000 shops", "GET /trial-leads", page),
      await time("a search among them, by the owner's name", "GET /trial-leads", { ...page, q: "owner 7777" }),
      await time("a search by a number as it is said", "GET /trial-leads", { ...page, q: "90000 07777" }),
      await time("one trade in one town", "GET /trial-leads", { ...page, city: "Town 7", category: "Kirana / Retail" }),
      await time(
        "a notice to 25,000 shops of a trade, until it is answered",
        "POST /crm/messages",
        {},
        {
          targetCategory: "Kirana / Retail",
          channel: "EMAIL",
          subject: "New rates",
          message: "From Monday on",
        },
      ),
    ];
    return figures;
  } finally {
    await disconnectDatabase();
    rmSync(folder, { recursive: true, force: true });
  }
}

async function time(what: string, at: string, query: object, body = {}): Promise<Figure> {
  const [method, path] = at.split(" ");
  const route = platformConsoleRoutes.find((known) => known.method === method && known.path.endsWith(path!))!;
  const began = performance.now();
  await route.handle({ query, body, params: {} } as unknown as Call);
  const measured = performance.now() - began;
  return { what, measured: ms(measured), atMost: ms(longestMs), holds: measured <= longestMs };
}

async function signUpAll(): Promise<void> {
  const { id } = await ensureOwnerRole();
  await db.execute(sql`
    insert into "user" (id, full_name, email, phone_number, created_at)
    select 'u' || n, 'Owner ' || n, 'owner' || n || '@example.in', '+91' || (9000000000 + n),
      now() - n * interval '1 minute' from generate_series(1, ${shops}::int) n`);
  await db.execute(sql`
    insert into tenant (id, slug, legal_name, trade_name, business_category, phone, address, created_at)
    select 't' || n, 'shop-' || n, 'Shop ' || n, 'Shop ' || n,
      (array['Kirana / Retail', 'Pharmacy / Medical', 'Electronics & Mobile', 'Restaurant / Cafe'])[n % 4 + 1],
      '+91' || (9000000000 + n), n || ' Main Road, Town ' || n % 500 || ', 160055',
      now() - n * interval '1 minute' from generate_series(1, ${shops}::int) n`);
  await db.execute(sql`
    insert into tenant_member (tenant_id, user_id, role_id)
    select 't' || n, 'u' || n, ${id} from generate_series(1, ${shops}::int) n`);
  await db.execute(sql`analyze`);
}
