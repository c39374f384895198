/**
 * A restaurant's document taken apart and put together again: a piece for each bill, ticket, dish, table, mark and field
 * of the header, under the key by which devices speak of it ("bills/rb_1", "restaurantMeta/phone"). What is small and
 * asked for in every exchange stands in the head.
 */
import { listOf } from "../../../shared/lists.ts";
import { joinedFields } from "../../../utils/restaurantOmniEngine/merge/index.ts";
import { recordLists, rulesOf } from "../../../utils/restaurantOmniEngine/merge/listRules.ts";
import { withoutApart } from "../../../utils/restaurantOmniEngine/merge/lists.ts";
import { countedFrom, own } from "../../../utils/restaurantOmniEngine/merge/marks.ts";
import { hasRecords, mirrorOf } from "../../../utils/restaurantOmniEngine/merge/mirrors.ts";
import { findById, prepareLookups, type Rec, splitKey } from "../../../utils/restaurantOmniEngine/merge/records.ts";
import { allKeysOf, categoryFieldsOf, headFields } from "../../../utils/restaurantOmniEngine/merge/wire.ts";
import type { RestaurantMeta, RestaurantOmniState } from "../../../utils/restaurantOmniEngine/types.ts";

export type Books = Partial<RestaurantOmniState>;

export interface Piece {
  list: string;
  /** Empty for a field that stands by itself. */
  id: string;
  doc: unknown;
}

export const keyOf = ({ list, id }: Pick<Piece, "list" | "id">): string => `${list}/${id}`;

export type HeadFields = Pick<Books, (typeof headFields)[number]>;
const isHeadField = new Set<string>(headFields);
/** Kept in the head; "lapsesAt" is the server's own. */
export const isHeadKey = (key: string): boolean => isHeadField.has(splitKey(key).list) || key === "lapsesAt/";
export const isRecordList = (list: string): boolean => rulesOf(list) !== undefined;

/** The key of every piece of a document; each of them is about to be looked up. */
export function pieceKeysOf(books: Books): string[] {
  for (const list of recordLists) prepareLookups(listOf<Rec>(books[list]));
  const others = Object.keys(books).filter((field) => field === "businessId" || !joinedFields.has(field));
  return [...allKeysOf(books), ...others.map((field) => `${field}/`)];
}

/** The piece under a key as the books have it now; nothing when there is none, or when the head has it. */
export function pieceAt(books: Books, key: string): Piece | undefined {
  const { list, id } = splitKey(key);
  const doc = docAt(books, list, id);
  return doc === undefined || isHeadField.has(list) ? undefined : { list, id, doc };
}

function docAt(books: Books, list: string, id: string): unknown {
  if (isRecordList(list)) {
    const record = findById(listOf<Rec>(books[list as "bills"]), id);
    return record && withoutApart(list, record);
  }
  if (list === "photos") return findById(listOf<Rec>(books.menu), id)?.imageUrl ?? null;
  if (list === "deletedIds") return own(books.deletedIds, id);
  if (list === "restaurantMeta") {
    const value = books.restaurantMeta?.[id as keyof RestaurantMeta];
    return value === undefined ? undefined : { value, at: own(books.restaurantMeta?.changedAt, id) };
  }
  if (list === "categories") return categoryFieldsOf(books);
  const mirror = mirrorOf(list);
  if (!mirror) return books[list as keyof Books];
  const book = books[mirror.name];
  return mirror.field ? findById(listOf<Rec>(book?.[mirror.field]), id) : book?.[id];
}

/** The ids that a list of records has; nothing for what is no list of records. */
export function idsOf(books: Books, list: string): Set<string> | undefined {
  const { name, field } = mirrorOf(list) ?? {};
  if (!isRecordList(list) && !field) return undefined;
  const records = name && field ? books[name]?.[field] : books[list as "bills"];
  return new Set(listOf<Rec>(records).map(({ id }) => id));
}

/** The document, or the part of it, that these pieces make; lists stand in the order of the pieces. */
export function booksOf(pieces: Iterable<Piece>): Books {
  const books: Record<string, unknown> = {};
  const photos: Piece[] = [];
  for (const piece of pieces) {
    const { list, id, doc } = piece;
    if (isRecordList(list)) pushTo(books, list, doc);
    else if (list === "photos") photos.push(piece);
    else if (list === "deletedIds") putInto(books, list, id, doc);
    else if (list === "restaurantMeta") {
      const { value, at } = doc as { value: unknown; at?: string };
      putInto(books, list, id, value);
      if (at) putInto(books.restaurantMeta as Record<string, unknown>, "changedAt", id, at);
    } else if (list === "categories") Object.assign(books, doc);
    else if (mirrorOf(list)) putIntoMirror(books, piece);
    else books[list] = doc;
  }
  if (photos.length > 0) showPhotos(books as Books, photos);
  return books as Books;
}

function pushTo(book: Record<string, unknown>, list: string, doc: unknown): void {
  const there = book[list];
  if (Array.isArray(there)) there.push(doc);
  else book[list] = [doc];
}

function putInto(books: Record<string, unknown>, field: string, id: string, value: unknown): void {
  books[field] ??= {};
  (books[field] as Record<string, unknown>)[id] = value;
}

/**
 * A list that was empty once is kept as a field, too. A data reset may have filled it: the records have pieces of their own,
 * and would count twice.
 */
function putIntoMirror(books: Books, { list, id, doc }: Piece): void {
  const { name, field } = mirrorOf(list)!;
  books[name] ??= {};
  const book = books[name];
  if (field) pushTo(book, field, doc);
  else if (!Array.isArray(doc)) book[id] = doc;
  else book[id] ??= hasRecords(doc) ? [] : [...doc];
}

function showPhotos(books: Books, photos: readonly Piece[]): void {
  const photoOf = new Map(photos.map(({ id, doc }) => [id, doc]));
  books.menu = listOf<Rec>(books.menu).map((dish) =>
    photoOf.has(dish.id) ? { ...dish, imageUrl: photoOf.get(dish.id) } : dish,
  ) as unknown as RestaurantOmniState["menu"];
}

/** These begin with the newest record. */
export const isNewestFirst = (list: string): boolean => rulesOf(list)?.order === "newest first";

/** Where a new piece stands in its list: by its time, or after those that came before it. */
export function placeOf({ list, doc }: Piece, revision: number, turn: number): number {
  const { order = "as they come" } = rulesOf(list) ?? {};
  if (order === "as they come") return revision * 4096 + Math.min(turn, 4095);
  return Date.parse(countedFrom(doc as Rec)) || 0;
}

/** Pieces come oldest first; lists that are empty by now are there, too. */
export function inDocumentOrder(books: Books, lists: readonly string[]): Books {
  const ordered: Record<string, unknown> = { ...books };
  for (const list of lists) {
    const records = ordered[list];
    if (isNewestFirst(list) && Array.isArray(records)) ordered[list] = [...records].reverse();
    if (records === undefined && isRecordList(list)) ordered[list] = [];
  }
  return ordered as Books;
}
