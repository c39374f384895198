import { randomBytes } from "node:crypto";
import { mkdtempSync, readdirSync, rmSync, statSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { sumOf } from "../shared/money.ts";
import { tidyUp } from "./housekeeping.ts";
import { connectPglite } from "./pglite.ts";

test("a record of a long list is found by its id, and not by reading the list", async () => {
  const folder = mkdtempSync(join(tmpdir(), "tidy-"));
  const { run, close } = await connectPglite(join(folder, "postgres"));
  const ask = <Row>(text: string, values: readonly unknown[] = []) => run<Row>({ name: "", text }, values);
  await ask(`insert into restaurant_record (shop, list, id, revision, place, doc)
    select 'shop', 'bills', 'b' || n, n, n, '{}' from generate_series(1, 9000) n`);
  await tidyUp(ask);
  const plan = await ask(
    "explain select doc from restaurant_record where shop = 'shop' and list = 'bills' and id = 'b7'",
  );
  expect(JSON.stringify(plan)).toContain("restaurant_record_shop_list_id_pk");
  await close();
  rmSync(folder, { recursive: true });
});

test("an embedded database that is written to all day takes the room of its content, and not of its history", async () => {
  const folder = mkdtempSync(join(tmpdir(), "tidy-"));
  const { run, close } = await connectPglite(join(folder, "postgres"));
  const ask = <Row>(text: string, values: readonly unknown[] = []) => run<Row>({ name: "", text }, values);
  const write = `insert into shop_document (shop, area, doc) values ($1, 'notes', $2::json)
    on conflict (shop, area) do update set doc = $2::json`;
  for (let round = 0; round < 8; round++) {
    for (let at = 0; at < 40; at++)
      await ask(write, [`shop ${at % 4}`, JSON.stringify(randomBytes(20_000).toString("hex"))]);
    await tidyUp(ask, false);
  }
  const [table] = await ask<{ size: number }>("select pg_total_relation_size('shop_document') as size");
  // 8 × 40 notes of 40 KB were written, 13 MB; without tidying all of it is still there.
  expect(table!.size).toBeLessThan(4_000_000);
  const log = join(folder, "postgres/pg_wal");
  const pieces = readdirSync(log).map((name) => statSync(join(log, name)).blocks * 512);
  expect(sumOf(pieces, (size) => size)).toBeLessThan(16_000_000);
  await close();
  rmSync(folder, { recursive: true });
});
