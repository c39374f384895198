/**
 * What travels: of every list only the records that changed, photos only when they did, and nothing that the other
 * side works out by itself. The same form goes up with a push and down with an answer.
 */

import { only } from "../../../shared/given.ts";
import { groupedBy, listOf } from "../../../shared/lists.ts";
import type { MirroredBook, RestaurantMeta, RestaurantOmniState } from "../types.ts";
import { categoryFields, counterNames, type RecordList, recordLists } from "./listRules.ts";
import { withoutApart } from "./lists.ts";
import { own } from "./marks.ts";
import { metaFieldsOf, pinFields } from "./meta.ts";
import { hasRecords, type MirrorName, mirrorOf, mirrors } from "./mirrors.ts";
import { findById, idsIn, prepareLookups, type Rec, splitKey } from "./records.ts";

export interface Message {
  changes: Partial<RestaurantOmniState>;
  /** The keys that found room; the rest goes with the next message. */
  keys: string[];
}

/** Short, and in every message. */
export const headFields = [...counterNames, "clearedLists"] as const;
export const headFieldsOf = only(...headFields);
export const categoryFieldsOf = only(...categoryFields);

/**
 * Tickets first: a table that arrives before its ticket would not know what is still open. The drawer's mark with its
 * clearance: what arrives between them would look cleared.
 */
const order = new Map<string, number>(recordLists.map((list, place) => [list, place]));
const drawerMark = "restaurantMeta/gallaClearedAtIso";
const placeOf = (key: string): number =>
  order.get(key.slice(0, key.indexOf("/"))) ?? (key === drawerMark ? order.get("gallaClearances")! + 0.5 : -1);

/** Whose ticket, order or bill it is. */
function tableOf(state: RestaurantOmniState, key: string): string | undefined {
  const { list, id } = splitKey(key);
  if (list === "tables") return id;
  const bill = list === "bills" ? findById(state.bills, id) : undefined;
  const [take] = bill?.takes ?? [];
  const ticket = list === "kots" ? id : (bill?.closedParts?.[0] ?? take?.ticket ?? take?.part);
  return ticket ? findById(state.kots, ticket)?.tableId : undefined;
}

/** A photo has a key of its own, and travels with its dish. */
export const recordOf = (key: string): string => (key.startsWith("photos/") ? `menu/${key.slice(7)}` : key);

/** The server looks for a deleted record in every list. */
const costOf = (key: string): number => (key.startsWith("deletedIds/") ? 10 : 1);

/**
 * The records behind these keys ("<list>/<id>"), up to about `limit` characters and as many as may go at once; at least
 * one always finds room. A table goes with its tickets and bills: the kitchen would cook what nobody is asked to pay, if
 * this device never came to send the rest.
 */
export function messageOf(
  state: RestaurantOmniState,
  asked: readonly string[],
  limit = Number.POSITIVE_INFINITY,
  atOnce = Number.POSITIVE_INFINITY,
): Message {
  const changes: Partial<RestaurantOmniState> = { clearedLists: {}, ...headFieldsOf(state) };
  if (asked.length > 20) for (const list of recordLists) prepareLookups(listOf<Rec>(state[list]));
  const changed = [...new Set([...asked, ...broughtBack(state, asked)].map(recordOf))];
  const photos = new Set(idsIn(asked, "photos"));
  const parts = groupedBy(
    asked.filter((key) => recordOf(key) !== key),
    recordOf,
  );
  const keys: string[] = [];
  const inOrder = changed.toSorted((a, b) => placeOf(a) - placeOf(b));
  const together = groupedBy(inOrder, (key) => (Number.isFinite(atOnce) && tableOf(state, key)) || key);
  let size = 0;
  let cost = 0;
  for (const group of together.values()) {
    const others = keys.length;
    for (const key of group) {
      const isFull = size > limit || cost >= atOnce;
      if (isFull && !(key === drawerMark && keys.at(-1)?.startsWith("gallaClearances/"))) {
        const isDivided = others > 0 && keys.length > others;
        return isDivided ? messageOf(state, keys.slice(0, others)) : { changes, keys };
      }
      cost += costOf(key);
      keys.push(key, ...(parts.get(key) ?? []));
      size += add(changes, state, key, photos);
    }
  }
  return { changes, keys };
}

/** Whoever hears that a record is back may have thrown his own away, even if it never changed here. */
const broughtBack = (state: RestaurantOmniState, keys: readonly string[]): string[] =>
  idsIn(keys, "deletedIds").flatMap((id) => {
    const isBack = own(state.deletedIds, id)?.deleted === false;
    return isBack ? listsWith(state, id).map((list) => `${list}/${id}`) : [];
  });

/** The lists that hold a record of this id, those of the copied books, too. */
export function listsWith(state: Partial<RestaurantOmniState>, id: string): string[] {
  const copied = mirrors.flatMap((name) =>
    Object.entries(state[name] ?? {}).map(([field, records]) => [`${name}.${field}`, records] as const),
  );
  const lists = [...recordLists.map((list) => [list, state[list]] as const), ...copied];
  return lists.flatMap(([list, records]) => (findById(listOf<Rec>(records), id) ? list : []));
}

function add(
  changes: Partial<RestaurantOmniState>,
  state: RestaurantOmniState,
  key: string,
  photos: ReadonlySet<string>,
): number {
  const { list: group, id } = splitKey(key);
  const put = (field: string, value: unknown): number => {
    if (value === undefined) return 0;
    Object.assign(changes, { [field]: value });
    return typeof value === "object" ? JSON.stringify(value).length : 10;
  };

  if (order.has(group)) {
    const list = group as RecordList;
    const record = findById(listOf<Rec>(state[list]), id);
    if (!record) return 0;
    const sent = list === "menu" && photos.has(id) ? record : withoutApart(list, record);
    const there = (changes[list] ?? []) as Rec[];
    there.push(sent);
    Object.assign(changes, { [list]: there });
    return JSON.stringify(sent).length;
  }
  if (group === "deletedIds") {
    const mark = own(state.deletedIds, id);
    changes.deletedIds = { ...changes.deletedIds, ...(mark && { [id]: mark }) };
    return 60;
  }
  if (group === "restaurantMeta") return addHeaderField(changes, state, id as keyof RestaurantMeta);
  if (group === "categories") {
    const sent = categoryFieldsOf(state);
    Object.assign(changes, sent);
    return JSON.stringify(sent).length;
  }
  const mirror = mirrorOf(group);
  if (mirror) return addOfMirror(changes, state, mirror, id);
  return group in changes ? 0 : put(group, state[group as keyof RestaurantOmniState]);
}

/** The same PIN set once more changes only its time, and a time without its PIN would take the PIN away. */
const travelTogether: readonly (readonly (keyof RestaurantMeta)[])[] = [
  ["dayStartCutoffIso", "dayStartCutoffDateKey"],
  pinFields,
];

export const fieldsThatTravelWith = (field: string): readonly string[] =>
  travelTogether.find((fields) => (fields as readonly string[]).includes(field)) ?? [field];

function addHeaderField(
  changes: Partial<RestaurantOmniState>,
  state: RestaurantOmniState,
  field: keyof RestaurantMeta,
): number {
  const meta = state.restaurantMeta ?? {};
  const sent: RestaurantMeta = { ...changes.restaurantMeta, changedAt: { ...changes.restaurantMeta?.changedAt } };
  for (const name of fieldsThatTravelWith(field) as readonly (keyof RestaurantMeta)[]) {
    // A cleared value has to be said: a field that is left out stays as it is.
    Object.assign(sent, { [name]: meta[name] ?? null });
    const at = own(meta.changedAt, name);
    if (at) sent.changedAt![name] = at;
  }
  changes.restaurantMeta = sent;
  return String(meta[field] ?? "").length + 60;
}

function addOfMirror(
  changes: Partial<RestaurantOmniState>,
  state: RestaurantOmniState,
  { name, field }: { name: MirrorName; field: string },
  id: string,
): number {
  const book: MirroredBook = { ...changes[name] };
  if (field) {
    const record = findById(listOf<Rec>(state[name]?.[field]), id);
    if (!record) return 0;
    book[field] = [...listOf(book[field]), record];
    changes[name] = book;
    return JSON.stringify(record).length;
  }
  // A list that was first told of while it was empty: its records have keys of their own by now, and would go twice.
  if (hasRecords(state[name]?.[id])) return 0;
  book[id] = state[name]?.[id];
  changes[name] = book;
  return JSON.stringify(book[id] ?? "").length;
}

/** The key of everything that a document or a message holds. */
export function allKeysOf(state: Partial<RestaurantOmniState>): string[] {
  const keys = recordLists.flatMap((list) => listOf<Rec>(state[list]).map((record) => `${list}/${record.id}`));
  const photos = listOf<Rec>(state.menu).flatMap((dish) => (dish.imageUrl ? [`photos/${dish.id}`] : []));
  const deletions = Object.keys(state.deletedIds ?? {});
  const books = mirrors.flatMap((name) =>
    Object.entries(state[name] ?? {}).flatMap(([field, value]) =>
      Array.isArray(value) && value.some((entry) => entry?.id)
        ? value.map((entry: Rec) => `${name}.${field}/${entry.id}`)
        : [`${name}/${field}`],
    ),
  );
  return [
    ...keys,
    ...photos,
    ...metaFieldsOf(state.restaurantMeta).map((field) => `restaurantMeta/${field}`),
    ...deletions.map((id) => `deletedIds/${id}`),
    ...books,
    ...(state.menuCategories || state.customCategories ? ["categories/"] : []),
  ];
}

/** Several messages as one: of each record the last form, of everything else the last word. */
export function combined(messages: readonly Partial<RestaurantOmniState>[]): Partial<RestaurantOmniState> {
  const all: Partial<RestaurantOmniState> = {};
  const records = new Map<string, Map<string, Rec>>();
  for (const message of messages) {
    // A data reset takes the shop's own categories away, and says so by leaving them out.
    if (message.categoriesChangedAt && !message.menuCategories) delete all.menuCategories;
    for (const [field, value] of Object.entries(message)) {
      if (order.has(field)) {
        const list = records.get(field) ?? new Map<string, Rec>();
        records.set(field, list);
        for (const record of listOf<Rec>(value)) list.set(record.id, { ...photoOf(list.get(record.id)), ...record });
      } else if (field === "deletedIds" || field === "restaurantMeta") {
        const there = all[field] as RestaurantMeta | undefined;
        const changedAt = { ...there?.changedAt, ...(value as RestaurantMeta).changedAt };
        Object.assign(all, {
          [field]: { ...there, ...(value as object), ...(field === "restaurantMeta" && { changedAt }) },
        });
      } else if (mirrorOf(field)) {
        Object.assign(all, { [field]: combinedBook(all[field as MirrorName], value as MirroredBook) });
      } else {
        Object.assign(all, { [field]: value });
      }
    }
  }
  for (const [list, byId] of records) Object.assign(all, { [list]: [...byId.values()] });
  return all;
}

/** A later form may leave the photo out because it did not change. */
const photoOf = (record: Rec | undefined): Partial<Rec> =>
  record?.imageUrl === undefined ? {} : { imageUrl: record.imageUrl };

function combinedBook(there: MirroredBook = {}, next: MirroredBook): MirroredBook {
  const book: MirroredBook = { ...there };
  for (const [field, value] of Object.entries(next)) {
    const isList = Array.isArray(value) && value.every((entry) => entry?.id);
    book[field] = isList
      ? [...new Map([...listOf<Rec>(there[field]), ...value].map((record: Rec) => [record.id, record])).values()]
      : value;
  }
  return book;
}
