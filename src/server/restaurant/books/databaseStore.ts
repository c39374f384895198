/** Restaurants' books in PostgreSQL: what an exchange costs depends on what it touches, not on the age of the shop. */
import { run } from "../../../db/client.ts";
import type { Statement } from "../../../db/connection.ts";
import { mapInPieces } from "../../../db/longWork.ts";
import { splitKey } from "../../../utils/restaurantOmniEngine/merge/records.ts";
import { isNewestFirst } from "./pieces.ts";
import type { Ask, BookStore, Found, Head, PlacedPiece, Portion, Span } from "./types.ts";

interface Row {
  store_id: string;
  revision: number;
  updated_at: string;
  updated_by: string;
  head: Pick<Head, "fields" | "lists" | "lapsesAt">;
  pieces: [list: string, id: string, revision: number, doc: unknown][] | null;
  is_known?: boolean;
}

export const databaseStore: BookStore = {
  async read(shop, ask = {}) {
    const { statement, values } = lookFor(ask);
    const [row] = await run<Row>(statement, [shop, ...values]);
    if (!row) return { pieces: [], isKnown: false };
    const { store_id: storeId, revision, updated_at: updatedAt, updated_by: updatedBy, head } = row;
    return {
      head: { storeId, revision, updatedAt, updatedBy, ...head },
      pieces: (row.pieces ?? []).map(([list, id, revision, doc]) => ({ list, id, revision, doc })),
      isKnown: row.is_known ?? false,
    } satisfies Found;
  },

  async save(shop, since, { head, revision, pieces, removed = [], cleared = {} }) {
    const { storeId, updatedAt, updatedBy, ...rest } = head;
    const gone = removed.map(splitKey);
    const emptied = Object.entries(cleared);
    const values = [shop, since ?? null, storeId, revision, updatedAt, updatedBy, JSON.stringify(rest)];
    const lists = [gone.map(({ list }) => list), gone.map(({ id }) => id), await recordsOf(pieces, revision)];
    const times =
      emptied.length > 0
        ? [emptied.map(([list]) => list), emptied.map(([, at]) => at), pieces.map(({ id }) => id)]
        : [];
    const statement = saving(since === undefined, emptied.length > 0);
    return (await run(statement, [...values, ...lists, ...times])).length > 0;
  },

  async *walk(shop, list, { from = 0, before = Number.MAX_SAFE_INTEGER }: Span = {}) {
    const isDown = isNewestFirst(list);
    let first = from;
    let last = before - 1;
    for (;;) {
      const rows = await run<{ id: string; place: number; text: string }>(isDown ? down : up, [
        shop,
        list,
        first,
        last,
      ]);
      if (rows.length === 0) return;
      const end = rows.at(-1)!.place;
      rows.sort((a, b) => (isDown ? b.place - a.place : a.place - b.place) || (a.id < b.id ? -1 : 1));
      yield { docs: rows } satisfies Portion;
      if (isDown) last = end - 1;
      else first = end + 1;
    }
  },

  async latestBefore(shop, lists, place) {
    const [row] = await run<{ place: number | null }>(latest, [shop, lists, place]);
    return row?.place ?? undefined;
  },

  async remove(shop) {
    for (const statement of removing) await run(statement, [shop]);
  },

  shops: async () => (await run<{ shop: string }>(allShops, [])).map(({ shop }) => shop),
};

async function recordsOf(pieces: readonly PlacedPiece[], revision: number): Promise<string> {
  const records = await mapInPieces(pieces, ({ list, id, place, doc, isSilent }) =>
    JSON.stringify({ list, id, place, doc, revision: isSilent ? 0 : revision }),
  );
  return `[${records}]`;
}

/** For books that nobody sees yet, because their head is still missing. */
export const fillIn = async (shop: string, revision: number, pieces: readonly PlacedPiece[]): Promise<unknown> =>
  run(filling, [shop, await recordsOf(pieces, revision)]);

const filling: Statement = {
  name: "books fill",
  text: `insert into restaurant_record (shop, list, id, revision, place, doc)
    select $1, p.list, p.id, p.revision, p.place, p.doc
    from json_to_recordset($2::json) p (list text, id text, revision bigint, place bigint, doc json)
    on conflict (shop, list, id) do update set doc = excluded.doc`,
};

export async function countPieces(shop: string): Promise<number> {
  return (await run<{ count: number }>(counting, [shop]))[0]!.count;
}
const counting: Statement = {
  name: "books count",
  text: "select count(*) as count from restaurant_record where shop = $1",
};

/** The statement for one kind of question; there are few kinds, and the database prepares each once. */
function lookFor({ keys, lists, places, since }: Ask): { statement: Statement; values: unknown[] } {
  const values: unknown[] = [];
  const next = (value: unknown) => `$${values.push(value) + 1}`;
  const looks: string[] = [];
  const records = "select list, id, place, revision, doc from restaurant_record r where r.shop = $1 and";
  let name = "books";
  if (keys?.length) {
    const asked = keys.map(splitKey);
    const wanted = `unnest(${next(asked.map(({ list }) => list))}::text[], ${next(asked.map(({ id }) => id))}::text[])`;
    // One look into the index for each key, whatever the planner thinks of the table's size.
    looks.push(`select r.* from ${wanted} wanted (list, id) cross join lateral (
      ${records} r.list = wanted.list and r.id = wanted.id limit 1) r`);
    name += " by key";
  }
  if (lists?.length) {
    looks.push(`${records} r.list = any(${next(lists)}::text[])`);
    name += " by list";
  }
  if (places) {
    looks.push(`${records} r.list = ${next(places.list)} and r.place = any(${next(places.at)}::bigint[])`);
    name += " by place";
  }
  let isKnown = "";
  if (since !== undefined) {
    const revision = next(since);
    looks.push(`${records} r.revision > ${revision}`);
    isKnown = `, coalesce((select g.revision = ${revision} from restaurant_revision g
      where g.shop = $1 and g.revision <= ${revision} order by g.revision desc limit 1), true) as is_known`;
    name += " since";
  }
  const pieces = looks.length
    ? `(select json_agg(json_build_array(p.list, p.id, p.revision, p.doc) order by p.place, p.id)
        from (${looks.join(" union all ")}) p)`
    : "null";
  const text = `select h.store_id, h.revision, h.updated_at, h.updated_by, h.head, ${pieces} as pieces${isKnown}
    from restaurant_books h where h.shop = $1`;
  return { statement: { name, text }, values };
}

/** All in one statement: it happens whole, and only while the books stand at the revision that was read. */
function saving(isNew: boolean, isClearing: boolean): Statement {
  const moved = isNew
    ? `insert into restaurant_books (shop, store_id, revision, updated_at, updated_by, head)
       select $1, $3, $4, $5, $6, $7::json where $2::bigint is null on conflict do nothing returning shop`
    : `update restaurant_books set store_id = $3, revision = $4, updated_at = $5, updated_by = $6, head = $7::json
       where shop = $1 and revision = $2 returning shop`;
  const cleared = `cleared as (
    delete from restaurant_record r using moved, unnest($11::text[], $12::text[]) emptied (list, at)
    where r.shop = $1 and r.list = emptied.list
      and r.id <> all($13::text[]) and r.place <= (extract(epoch from emptied.at::timestamptz) * 1000)::bigint
      and coalesce(r.doc ->> 'countsFrom', '') <= emptied.at
      and not exists (select from restaurant_record back where back.shop = $1 and back.list = 'deletedIds'
        and back.id = r.id and back.doc ->> 'deleted' = 'false' and back.doc ->> 'at' > emptied.at)),`;
  return {
    name: `books save${isNew ? " new" : ""}${isClearing ? " clearing" : ""}`,
    text: `with moved as (${moved}),
      given as (insert into restaurant_revision (shop, revision) select shop, $4 from moved),
      forgotten as (delete from restaurant_revision g using moved
        where g.shop = $1 and g.revision < $4::bigint - ${60 * 24 * 3_600_000}::bigint),
      gone as (delete from restaurant_record r using moved, unnest($8::text[], $9::text[]) removed (list, id)
        where r.shop = $1 and r.list = removed.list and r.id = removed.id),
      ${isClearing ? cleared : ""}
      kept as (insert into restaurant_record (shop, list, id, revision, place, doc)
        select moved.shop, p.list, p.id, p.revision, p.place, p.doc from moved,
          json_to_recordset($10::json) p (list text, id text, revision bigint, place bigint, doc json)
        on conflict (shop, list, id) do update set revision = excluded.revision, doc = excluded.doc)
      select shop from moved`,
  };
}

const portion = (name: string, direction: string): Statement => ({
  name,
  text: `select id, place, doc::text as text from restaurant_record
    where shop = $1 and list = $2 and place between $3 and $4
    order by place ${direction} fetch first 400 rows with ties`,
});
const up = portion("books walk up", "asc");
const down = portion("books walk down", "desc");

const latest: Statement = {
  name: "books latest before",
  text: `select max(found.place) as place from unnest($2::text[]) asked (list) cross join lateral (
    select place from restaurant_record where shop = $1 and list = asked.list and place < $3
    order by place desc limit 1) found`,
};
const allShops: Statement = { name: "books shops", text: "select shop from restaurant_books order by shop" };
const removing = ["restaurant_books", "restaurant_record", "restaurant_revision"].map((table) => ({
  name: `books remove ${table}`,
  text: `delete from ${table} where shop = $1`,
}));
