/**
 * How a document lies in the indexed store: field by field, and each field in rows of neighbouring
 * records. A record keeps its place number for life, so that a bill more changes one row and
 * a comparison of references finds which.
 */
import { dequal } from "dequal/lite";
import { groupedBy } from "../../shared/lists.ts";
import { placesFor } from "./places.ts";
import { isMap } from "./records.ts";

type Shape = "list" | "map" | "one";

export interface StoredField {
  shape: Shape;
  /** What readers see; as long as nothing in it changed, the same object. */
  value: unknown;
  items: readonly unknown[];
  /** The field names of a map, beside its items. */
  names: readonly string[] | null;
  /** Ascending, beside the items. */
  places: readonly number[];
  /** How many records at the start and at the end stand as they did before the last change. */
  untouched: readonly [head: number, tail: number];
  /** How many places one row has; the same for the life of a field. */
  rowLength: number;
}

/** One document's fields by name; the one named "" tells which fields there are and holds the plain ones. */
export type StoredFields = ReadonlyMap<string, StoredField>;

/** What the indexed store holds. A row without items stays, so that other windows learn what has gone. */
export interface Row {
  document: string;
  /** The field's name, under the word that stores on devices have for it. */
  strip: string;
  row: number;
  /** Grows with every save of any window: what is newer than the last one seen is news. */
  stamp: number;
  shape: Shape;
  items: unknown[];
  names: string[] | null;
  places: number[];
  /** Left out where it is the usual one. */
  rowLength?: number;
}

const usualLength = 256;
const rowAt = (place: number, { rowLength }: Pick<StoredField, "rowLength">): number => Math.floor(place / rowLength);

/** Stand among the plain fields for those that lie in rows of their own. */
const ownRows: Partial<Record<Shape, string>> = { list: "\u0000list", map: "\u0000map" };

/** Lays a document out again; what did not change since `before` stays the same object. No document has no fields. */
export function layOut(document: unknown, before: StoredFields, rowLength = usualLength): StoredFields {
  const stored = new Map<string, StoredField>();
  if (document === undefined) return stored;
  const fields: [string, unknown][] = isMap(document) ? Object.entries(document) : [["", document]];
  const plain: unknown[] = [];
  for (const [field, value] of fields) {
    const shape = shapeOf(value);
    plain.push(ownRows[shape] ?? value);
    if (shape !== "one") stored.set(`.${field}`, layField(value, shape, before.get(`.${field}`), rowLength));
  }
  const index = isMap(document) ? Object.fromEntries(fields.map(([field], at) => [field, plain[at]])) : plain[0];
  stored.set("", layField(index, isMap(document) ? "map" : "one", before.get(""), usualLength));
  return stored;
}

/** Puts a document together from its fields. */
export function putTogether(stored: StoredFields): unknown {
  const index = stored.get("");
  if (!index || index.items.length === 0) return undefined;
  const valueAt = (at: number): unknown => {
    const item = index.items[at];
    const isOwn = item === ownRows.list || item === ownRows.map;
    return isOwn ? (stored.get(`.${index.names?.[at] ?? ""}`)?.value ?? (item === ownRows.list ? [] : {})) : item;
  };
  return index.names ? Object.fromEntries(index.names.map((name, at) => [name, valueAt(at)])) : valueAt(0);
}

/** The rows that differ between two layouts of a document, as they shall stand in the store. */
export function changedRows(document: string, before: StoredFields, after: StoredFields): Omit<Row, "stamp">[] {
  const rows: Omit<Row, "stamp">[] = [];
  for (const name of new Set([...before.keys(), ...after.keys()])) {
    const old = before.get(name) ?? nothing;
    const now = after.get(name) ?? nothing;
    const { rowLength } = now === nothing ? old : now;
    for (const row of changedRowNumbers(old, now, rowLength)) {
      const from = firstAtOrAfter(now.places, row * rowLength);
      const to = firstAtOrAfter(now.places, (row + 1) * rowLength);
      rows.push({
        document,
        strip: name,
        row,
        shape: now.shape,
        items: now.items.slice(from, to),
        names: now.names?.slice(from, to) ?? null,
        places: now.places.slice(from, to),
        ...(rowLength !== usualLength && { rowLength }),
      });
    }
  }
  return rows;
}

/** Lays rows that were read from the store over the fields they belong to. */
export function withRows(before: StoredFields, rows: readonly Row[]): StoredFields {
  const stored = new Map(before);
  for (const [name, news] of groupedBy(rows, (row) => row.strip)) {
    const old = before.get(name) ?? nothing;
    const replaced = new Set(news.map((row) => row.row));
    const hasOld = old.places.length > 0;
    const withKnown = (row: Row) => row.items.map((item, at) => knownItem(old, row.places[at]!, item));
    const all = news.map((row) => (hasOld ? { ...row, items: withKnown(row) } : row));
    for (let from = 0, to = 0; from < old.places.length; from = to) {
      const row = rowAt(old.places[from]!, old);
      to = firstAtOrAfter(old.places, (row + 1) * old.rowLength);
      if (replaced.has(row)) continue;
      const cut = <T>(list: readonly T[]) => list.slice(from, to);
      all.push({
        ...news[0]!,
        row,
        items: cut(old.items),
        names: old.names && cut(old.names),
        places: cut(old.places),
      });
    }
    all.sort((a, b) => a.row - b.row);
    const { shape } = news.reduce((latest, row) => (row.stamp > latest.stamp ? row : latest));
    stored.set(name, fieldOf(shape, all));
  }
  return stored;
}

/** A record that was read again and is no other stays the same object. */
function knownItem(field: StoredField, place: number, item: unknown): unknown {
  const known = field.items[firstAtOrAfter(field.places, place)];
  return dequal(known, item) ? known : item;
}

function fieldOf(shape: Shape, rows: readonly Row[]): StoredField {
  // Joined as whole arrays: going through a year of bills one by one takes the browser much longer.
  const items = ([] as unknown[]).concat(...rows.map((row) => row.items));
  const places = ([] as number[]).concat(...rows.map((row) => row.places));
  const names = shape === "map" ? rows.flatMap((row) => row.names ?? []) : null;
  const value =
    shape === "list" ? items : names ? Object.fromEntries(names.map((name, at) => [name, items[at]])) : items[0];
  return { shape, value, items, names, places, untouched: [0, 0], rowLength: rows[0]?.rowLength ?? usualLength };
}

const nothing: StoredField = {
  shape: "list",
  value: undefined,
  items: [],
  names: null,
  places: [],
  untouched: [0, 0],
  rowLength: usualLength,
};

const shapeOf = (value: unknown): Shape => (Array.isArray(value) ? "list" : isMap(value) ? "map" : "one");

function layField(value: unknown, shape: Shape, before: StoredField | undefined, rowLength: number): StoredField {
  if (before?.value === value && before?.shape === shape) return before;
  const names = shape === "map" ? Object.keys(value as object) : null;
  const items = shape === "map" ? Object.values(value as object) : shape === "list" ? (value as unknown[]) : [value];
  const places = placesFor({ items, names }, before?.shape === shape ? before : nothing);
  return { shape, value, items, names, ...places, rowLength: before?.rowLength ?? rowLength };
}

function changedRowNumbers(before: StoredField, after: StoredField, rowLength: number): Set<number> {
  const rows = new Set<number>();
  if (before === after) return rows;
  if (before.shape !== after.shape)
    for (const place of [...before.places, ...after.places, 0]) rows.add(rowAt(place, { rowLength }));
  const [head, tail] = after.untouched;
  const oldEnd = before.places.length - tail;
  const nowEnd = after.places.length - tail;
  for (let old = head, now = head; old < oldEnd || now < nowEnd; ) {
    const oldPlace = old < oldEnd ? before.places[old]! : Number.POSITIVE_INFINITY;
    const nowPlace = now < nowEnd ? after.places[now]! : Number.POSITIVE_INFINITY;
    const isSame =
      oldPlace === nowPlace && before.items[old] === after.items[now] && before.names?.[old] === after.names?.[now];
    if (!isSame) rows.add(rowAt(Math.min(oldPlace, nowPlace), { rowLength }));
    if (oldPlace <= nowPlace) old++;
    if (nowPlace <= oldPlace) now++;
  }
  return rows;
}

function firstAtOrAfter(places: readonly number[], place: number): number {
  let low = 0;
  let high = places.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (places[middle]! < place) low = middle + 1;
    else high = middle;
  }
  return low;
}
