/**
 * How a document lies in the indexed store: field by field, and each field in rows of neighbouring
 * records. A record keeps its place number for life, so that a bill more changes one row and
 * a comparison of references finds which.
 */
import { dequal } from "dequal/lite";
import { groupedBy } from "../../shared/lists.ts";
import { isMap } from "./records.ts";
import { firstAtOrAfter, type Laid, layInRows, type RecordRow } from "./rows.ts";
import type { RowLength } from "./types.ts";

type Shape = "list" | "map" | "one";

export interface StoredField extends Laid {
  shape: Shape;
  /** What readers see; as long as nothing in it changed, the same object. */
  value: unknown;
}

/** One document's fields by name; the one named "" tells which fields there are and holds the plain ones. */
export type StoredFields = ReadonlyMap<string, StoredField>;

/** What the indexed store holds. A row without items stays, so that other windows learn what has gone. */
export interface Row extends RecordRow {
  document: string;
  /** The field's name, under the word that stores on devices have for it. */
  strip: string;
  /** Grows with every save of any window: what is newer than the last one seen is news. */
  stamp: number;
  shape: Shape;
  /** Left out where it is the usual one. */
  rowLength?: number;
}

const usualLength = 256;

/** Stand among the plain fields for those that lie in rows of their own. */
const ownRows: Partial<Record<Shape, string>> = { list: "\u0000list", map: "\u0000map" };

/** Lays a document out again; what did not change since `before` stays the same object. No document has no fields. */
export function layOut(document: unknown, before: StoredFields, rowLength: RowLength = usualLength): StoredFields {
  const lengthOf = (field: string) => (typeof rowLength === "number" ? rowLength : (rowLength[field] ?? usualLength));
  const stored = new Map<string, StoredField>();
  if (document === undefined) return stored;
  const fields: [string, unknown][] = isMap(document) ? Object.entries(document) : [["", document]];
  const plain: unknown[] = [];
  for (const [field, value] of fields) {
    const shape = shapeOf(value);
    plain.push(ownRows[shape] ?? value);
    if (shape !== "one") stored.set(`.${field}`, layField(value, shape, before.get(`.${field}`), lengthOf(field)));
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
  for (const strip of new Set([...before.keys(), ...after.keys()])) {
    const old = before.get(strip) ?? nothing;
    const now = after.get(strip) ?? nothing;
    if (old === now) continue;
    const { rowLength } = now === nothing ? old : now;
    const field = { document, strip, shape: now.shape, ...(rowLength !== usualLength && { rowLength }) };
    for (const row of rowsToWrite(old, now)) rows.push({ ...field, ...row });
  }
  return rows;
}

function rowsToWrite(before: StoredField, after: StoredField): RecordRow[] {
  const known = new Set(before.rows);
  const filled = new Set(after.rows.map(({ row }) => row));
  const changed = after.rows.filter((row) => !known.has(row));
  const emptied = before.rows.filter(({ row }) => !filled.has(row)).map(({ row }) => emptyRow(row));
  const rows = changed.concat(emptied);
  // Somewhere has to stand that an empty field is a map now, or a list.
  return rows.length === 0 && before.shape !== after.shape ? [emptyRow(0)] : rows;
}

const emptyRow = (row: number): RecordRow => ({ row, items: [], names: null, places: [] });

/** Lays rows that were read from the store over the fields they belong to. */
export function withRows(before: StoredFields, news: readonly Row[]): StoredFields {
  const stored = new Map(before);
  for (const [strip, rows] of groupedBy(news, (row) => row.strip)) {
    const { shape, rowLength } = rows.reduce((latest, row) => (row.stamp > latest.stamp ? row : latest));
    const all = new Map((before.get(strip) ?? nothing).rows.map((row) => [row.row, row]));
    for (const row of rows) all.set(row.row, withKnownItems(row, all.get(row.row)));
    const filled = [...all.values()].filter(({ items }) => items.length > 0);
    stored.set(
      strip,
      fieldOf(
        shape,
        filled.toSorted((a, b) => a.row - b.row),
        rowLength,
      ),
    );
  }
  return stored;
}

/** A record that was read again and is no other stays the same object. */
function withKnownItems({ row, items, names, places }: Row, old: RecordRow | undefined): RecordRow {
  if (!old) return { row, items, names, places };
  const known = (item: unknown, at: number) => {
    const before = old.items[firstAtOrAfter(old.places, places[at]!)];
    return dequal(before, item) ? before : item;
  };
  return { row, items: items.map(known), names, places };
}

function fieldOf(shape: Shape, rows: readonly RecordRow[], rowLength = usualLength): StoredField {
  // Joined as whole arrays: going through a year of bills one by one takes the browser much longer.
  const items = ([] as unknown[]).concat(...rows.map((row) => row.items));
  const names = shape === "map" ? rows.flatMap((row) => row.names ?? []) : null;
  const value =
    shape === "list" ? items : names ? Object.fromEntries(names.map((name, at) => [name, items[at]])) : items[0];
  return { shape, value, items, names, rows, rowLength };
}

const nothing: StoredField = {
  shape: "list",
  value: undefined,
  items: [],
  names: null,
  rows: [],
  rowLength: usualLength,
};

const shapeOf = (value: unknown): Shape => (Array.isArray(value) ? "list" : isMap(value) ? "map" : "one");

function layField(value: unknown, shape: Shape, before: StoredField | undefined, rowLength: number): StoredField {
  if (before?.value === value && before?.shape === shape) return before;
  const names = shape === "map" ? Object.keys(value as object) : null;
  const items = shape === "map" ? Object.values(value as object) : shape === "list" ? (value as unknown[]) : [value];
  const old = { ...(before?.shape === shape ? before : nothing), rowLength: before?.rowLength ?? rowLength };
  return { shape, value, items, names, rows: layInRows({ items, names }, old), rowLength: old.rowLength };
}
