/**
 * A shop's books as the text of an answer, a few hundred records at a time: however many years it holds, the others are
 * served in between, and the server never has it whole.
 */

import { inPortions, stringifyInPieces } from "../../../db/longJson.ts";
import { letOthersIn } from "../../../db/longWork.ts";
import { dayMs } from "../../../shared/clock.ts";
import { istDayKey } from "../../../shared/days.ts";
import { listOf } from "../../../shared/lists.ts";
import { showKhata } from "../../../utils/restaurantOmniEngine/merge/figures.ts";
import { listRules, recordLists } from "../../../utils/restaurantOmniEngine/merge/listRules.ts";
import type { Rec } from "../../../utils/restaurantOmniEngine/merge/records.ts";
import type { KhataEntry } from "../../../utils/restaurantOmniEngine/merge/types.ts";
import type { RestaurantOmniState } from "../../../utils/restaurantOmniEngine/types.ts";
import { type Books, booksOf, inDocumentOrder } from "./pieces.ts";
import { bookStore } from "./store.ts";
import { isNote, ticketsOn } from "./touched.ts";
import type { Head, Span } from "./types.ts";

const growing: readonly string[] = recordLists.filter((list) => listRules[list].size === "by month");
const longLists = [...growing, "khataEntries", "khataCustomers"];

export type View = (books: Books) => Books;

/** Everything, with the accounts' figures, for callers who know only whole documents. */
export async function* wholeDocument(shop: string, head: Head, view: View): AsyncGenerator<string> {
  yield* shortLists(shop, head, view, Object.keys(head.lists));
  for (const list of growing) yield* listText(shop, head, list);
  const khataEntries: KhataEntry[] = [];
  yield* listText(shop, head, "khataEntries", {}, (texts) => {
    for (const text of texts) khataEntries.push(JSON.parse(text));
  });
  const { pieces } = await bookStore().read(shop, { lists: ["khataCustomers"] });
  if (head.lists.khataCustomers) {
    const books = { khataEntries, khataCustomers: listOf<Rec>(booksOf(pieces).khataCustomers).reverse() };
    const state = books as unknown as RestaurantOmniState;
    showKhata(state, new Set(state.khataCustomers.map(({ id }) => id)));
    yield ',"khataCustomers":';
    yield* stringifyInPieces(state.khataCustomers);
  }
  yield "}";
}

/** What a device that starts empty needs to work: everything but photos and what was over before this month. */
export async function* recentDocument(shop: string, head: Head, view: View): AsyncGenerator<string> {
  const from = recentSince(head);
  yield* shortLists(
    shop,
    head,
    view,
    Object.keys(head.lists).filter((list) => list !== "photos"),
  );
  for (const list of growing) {
    const older = list === "kots" ? await openTicketsBefore(shop, from) : [];
    yield* listText(shop, head, list, { from }, undefined, older);
  }
  for (const list of ["khataEntries", "khataCustomers"]) yield* listText(shop, head, list);
  yield "}";
}

/** This month, and a week of it at least. */
function recentSince(head: Head): number {
  const month = Date.parse(`${istDayKey(head.revision).slice(0, 7)}-01T00:00:00+05:30`);
  return Math.min(month, head.revision - 7 * dayMs);
}

async function openTicketsBefore(shop: string, from: number): Promise<string[]> {
  const { pieces } = await bookStore().read(shop, { lists: ["tables"] });
  const keys = listOf<RestaurantOmniState["tables"][number]>(booksOf(pieces).tables).flatMap(ticketsOn);
  const found = await bookStore().read(shop, { keys: keys.filter((key) => key.startsWith("kots/")) });
  const isOlder = ({ doc }: { doc: unknown }) => Date.parse((doc as Rec).createdAt) < from;
  return found.pieces.filter(isOlder).map(({ doc }) => JSON.stringify(doc));
}

export const firstOlder = "photos";

export interface Older {
  text: AsyncGenerator<string>;
  /** Names the next portion; missing when this was the last one. */
  next?: string;
}

/** What a new device fetches while it works: the photos, then month by month what was before. */
export async function olderPortion(shop: string, head: Head, asked: string): Promise<Older> {
  if (asked === firstOlder) {
    const text = withPhotos(shop);
    const before = recentSince(head);
    return {
      text,
      next: (await bookStore().latestBefore(shop, growing, before)) === undefined ? undefined : `${before}`,
    };
  }
  const before = Number(asked);
  const latest = Number.isSafeInteger(before) ? await bookStore().latestBefore(shop, growing, before) : undefined;
  if (latest === undefined) return { text: nothing() };
  const from = Math.max(0, latest - 30 * dayMs);
  const hasMore = (await bookStore().latestBefore(shop, growing, from)) !== undefined;
  return { text: monthText(shop, head, { from, before }), next: hasMore ? `${from}` : undefined };
}

async function* nothing(): AsyncGenerator<string> {
  yield "{}";
}

async function* monthText(shop: string, head: Head, span: Span): AsyncGenerator<string> {
  yield `{"businessId":${JSON.stringify(shop)}`;
  for (const list of growing) yield* listText(shop, head, list, span);
  yield "}";
}

async function* withPhotos(shop: string): AsyncGenerator<string> {
  const { pieces } = await bookStore().read(shop, { lists: ["menu", "photos"] });
  const menu = listOf<Rec>(booksOf(pieces).menu).filter((dish) => dish.imageUrl);
  yield '{"menu":[';
  for (let at = 0; at < menu.length; at++) {
    yield `${at ? "," : ""}${JSON.stringify(menu[at])}`;
    if (at % 20 === 19) await letOthersIn();
  }
  yield "]}";
}

/** The beginning of the document, with everything that stays short over the years. */
async function* shortLists(shop: string, head: Head, view: View, lists: readonly string[]): AsyncGenerator<string> {
  const short = lists.filter((list) => !longLists.includes(list) && !isNote(list));
  const { pieces } = await bookStore().read(shop, { lists: short });
  const books = view({ ...head.fields, ...inDocumentOrder(booksOf(pieces), short) });
  let text = "";
  for await (const portion of stringifyInPieces(Object.keys(books).length > 0 ? books : { businessId: shop })) {
    yield text;
    text = portion;
  }
  // It stays open for the long lists.
  yield text.slice(0, -1);
}

async function* listText(
  shop: string,
  head: Head,
  list: string,
  span: Span = {},
  see: (texts: string[]) => void = () => undefined,
  first: readonly string[] = [],
): AsyncGenerator<string> {
  if (!head.lists[list]) return;
  yield `,${JSON.stringify(list)}:[${first.join(",")}`;
  let comma = first.length > 0 ? "," : "";
  for await (const { docs } of bookStore().walk(shop, list, span)) {
    const texts = docs.map(({ text }) => text);
    see(texts);
    yield* inPortions(texts.map((text, at) => (at > 0 ? `,${text}` : comma + text)));
    comma = ",";
  }
  yield "]";
}
