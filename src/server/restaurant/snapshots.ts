/**
 * The server's copy of every restaurant's books. Counters push to it and pull from it, guests order into it, the
 * WhatsApp bot, the settings and the closing report read and write it, all through these functions.
 *
 *     const { menu = [] } = await readBooks(shop, ["menu"]);
 *     const kot = await changeServerCopy(shop, "whatsapp_bot", async (books) => { … await books.join({ kots: [kot] }); return kot; });
 */
import { nowIso } from "../../shared/clock.ts";
import { showKhata } from "../../utils/restaurantOmniEngine/merge/figures.ts";
import type { ListsWith } from "../../utils/restaurantOmniEngine/merge/listRules.ts";
import { resetBooks } from "../../utils/restaurantOmniEngine/merge/reset.ts";
import type { RestaurantResetOptions } from "../../utils/restaurantOmniEngine/payloads.ts";
import type { RestaurantOmniState } from "../../utils/restaurantOmniEngine/types.ts";
import { takingTurns } from "../turns.ts";
import { OpenBooks, Overtaken } from "./books/openBooks.ts";
import { type Books, booksOf, inDocumentOrder, isNewestFirst } from "./books/pieces.ts";
import { bookStore } from "./books/store.ts";
import { isNote } from "./books/touched.ts";
import type { Ask, Head } from "./books/types.ts";
import { forgetSlugsOf, writeSlugIndexEntry } from "./slugs.ts";

export { forgetOpenShops, getOmniSyncFilePath } from "./books/fileStore.ts";
export type { Books } from "./books/pieces.ts";

export interface OmniSnapshotRecord {
  updatedAt: string;
  updatedBy: string;
  state: RestaurantOmniState;
}

/** Every change of a shop in this process waits for the one before; another process is noticed when saving. */
const inTurn = takingTurns();
const mostTries = 50;

/**
 * Works on a shop's books and stores what the work has joined into them, all or nothing. When another server was faster
 * the work is done again on the books as they are then, so it must change nothing else.
 */
export function changeServerCopy<T>(
  shop: string,
  updatedBy: string | undefined,
  work: (books: OpenBooks) => T | Promise<T>,
  ask: Ask = {},
): Promise<T> {
  return inTurn(shop, async () => {
    for (let tries = 1; ; tries++) {
      const books = await OpenBooks.open(shop, ask, true);
      try {
        await books.confirmLapsed();
        const result = await work(books);
        if (await books.save(updatedBy ?? books.head?.updatedBy ?? "staff")) {
          const slug = books.state.restaurantMeta?.slug;
          if (slug) await writeSlugIndexEntry(slug, shop);
          return result;
        }
      } catch (error) {
        if (!(error instanceof Overtaken)) throw error;
      }
      if (tries === mostTries) throw new Error(`The books of ${shop} changed ${mostTries} times under one change.`);
    }
  });
}

/** The books as far as the question goes, with guests' lapsed orders confirmed. */
export async function lookIntoBooks(shop: string, ask: Ask = {}): Promise<OpenBooks> {
  const books = await OpenBooks.open(shop, ask, false);
  if (!books.head?.lapsesAt || books.head.lapsesAt > nowIso()) return books;
  await changeServerCopy(shop, undefined, () => undefined);
  return OpenBooks.open(shop, ask, false);
}

type Field = keyof RestaurantOmniState | "photos" | "categories";

/** Some lists and fields of a shop's books, such as `menu` or `restaurantMeta`; dishes have their photos with `photos`. */
export async function readBooks(shop: string, fields: readonly Field[], known?: Head): Promise<Books> {
  const head = known ?? (await bookStore().read(shop)).head;
  if (!head) return {};
  const isWanted = (list: string) => fields.some((field) => list === field || list.startsWith(`${field}.`));
  const wanted = Object.keys(head.lists).filter(isWanted);
  const { pieces } = await bookStore().read(shop, { lists: wanted });
  return { ...head.fields, ...inDocumentOrder(booksOf(pieces), wanted) };
}

/** The whole books, or null. For an old and busy shop that is a lot: `readBooks` and `readBetween` read less. */
export async function readOmniSnapshot(shop: string): Promise<OmniSnapshotRecord | null> {
  const { head } = await lookIntoBooks(shop);
  if (!head) return null;
  const lists = Object.keys(head.lists).filter((list) => !isNote(list));
  const { pieces } = await bookStore().read(shop, { lists });
  const state = { ...head.fields, ...inDocumentOrder(booksOf(pieces), lists) } as RestaurantOmniState;
  if (state.khataCustomers) showKhata(state, new Set(state.khataCustomers.map(({ id }) => id)));
  return { updatedAt: head.updatedAt, updatedBy: head.updatedBy, state };
}

/** What a list holds of a span of time, such as one day's bills; nothing older or newer is read. */
export async function readBetween<List extends ListsWith<"isDated">>(
  shop: string,
  list: List,
  span: { from: number; before: number },
): Promise<NonNullable<RestaurantOmniState[List]>> {
  const found: unknown[] = [];
  for await (const { docs } of bookStore().walk(shop, list, span)) {
    for (const { text } of docs) found.push(JSON.parse(text));
  }
  return (isNewestFirst(list) ? found.reverse() : found) as NonNullable<RestaurantOmniState[List]>;
}

export async function hasBetween(shop: string, list: string, span: { from: number; before: number }): Promise<boolean> {
  for await (const { docs } of bookStore().walk(shop, list, span)) if (docs.length > 0) return true;
  return false;
}

/** Whether one of these lists has a record; a shop's books begin with all of them, also where it keeps others. */
export const hasRecordIn = async (shop: string, lists: readonly string[]): Promise<boolean> =>
  (await bookStore().latestBefore(shop, lists, Number.MAX_SAFE_INTEGER)) !== undefined;

/** Every shop that has restaurant books. */
export const listShopsWithBooks = (): Promise<string[]> => bookStore().shops();

/**
 * Joins a document, whole or in part, with the shop's books. It may come from a caller who knows only the plain
 * fields: fields it carries are taken over, lists are joined by id, and nothing is lost that it has not seen.
 * The answered state is what the books say about what arrived.
 */
export function writeOmniSnapshot(shop: string, incoming: Books, updatedBy: string): Promise<OmniSnapshotRecord> {
  return changeServerCopy(shop, updatedBy, async (books) => {
    if (books.head) await books.joinDocument(incoming);
    else books.begin(incoming);
    return { updatedAt: nowIso(), updatedBy, state: books.state };
  });
}

/** After the store was put back to an older state: every device compares its books with these. */
export const compareAnew = (shop: string): Promise<void> =>
  changeServerCopy(shop, undefined, (books) => books.renameStore());

/** The owner's clearing of test data; it travels to every device with the next pull. */
export const resetOmniSnapshot = (shop: string, options: RestaurantResetOptions, blank: Books): Promise<void> =>
  changeServerCopy(shop, "owner_reset", async (books) => {
    if (!books.head) books.begin(blank);
    await books.reset((state, now) => resetBooks(state, options, now));
  });

/** When a shop is deleted for good. */
export async function removeOmniSnapshot(shop: string): Promise<void> {
  await bookStore().remove(shop);
  await forgetSlugsOf(shop);
}
