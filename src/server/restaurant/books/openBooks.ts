/**
 * A shop's books while somebody works on them: only the pieces that the work touches are read, joined with what arrives
 * by the rules that page and server share, and stored again in one step.
 */

import { nowIso, nowMs } from "../../../shared/clock.ts";
import { newId, randomBase36 } from "../../../shared/ids.ts";
import { listOf } from "../../../shared/lists.ts";
import { showKhata } from "../../../utils/restaurantOmniEngine/merge/figures.ts";
import {
  changesOfDocument,
  type JoinedBooks,
  joinCopies,
  withJoinedFields,
} from "../../../utils/restaurantOmniEngine/merge/index.ts";
import { type Counter, counters, listRules, recordLists } from "../../../utils/restaurantOmniEngine/merge/listRules.ts";
import { countedFrom } from "../../../utils/restaurantOmniEngine/merge/marks.ts";
import { type Rec, splitKey } from "../../../utils/restaurantOmniEngine/merge/records.ts";
import { normalizeExpiredQrSessionsInState, sessionsOf } from "../../../utils/restaurantOmniEngine/merge/session.ts";
import { fieldsThatTravelWith, headFieldsOf, messageOf } from "../../../utils/restaurantOmniEngine/merge/wire.ts";
import type {
  RestaurantBill,
  RestaurantOmniState,
  RestaurantTableSlot,
} from "../../../utils/restaurantOmniEngine/types.ts";
import { refuse } from "../../http/route.ts";
import { requireRoomToGrow } from "./growth.ts";
import { type Books, booksOf, idsOf, isHeadKey, keyOf, type Piece, pieceAt, pieceKeysOf, placeOf } from "./pieces.ts";
import { bookStore } from "./store.ts";
import {
  askAfter,
  askForDocument,
  askForSharedOrders,
  billsOfPart,
  dishesOn,
  isNote,
  keysFor,
  notesFor,
} from "./touched.ts";
import type { Ask, Change, Found, Head, PlacedPiece, Span } from "./types.ts";

/** Marks a change of the head alone. */
const lapse = "lapsesAt/";

const mostBillsOfPart = 300;

/** Somebody else has changed the books since they were read. */
export class Overtaken extends Error {}

const noRecords = () => Object.fromEntries(recordLists.map((list) => [list, []]));

export class OpenBooks {
  private readonly pieces = new Map<string, Piece>();
  private readonly asked = new Set<string>();
  private readonly changed = new Set<string>();
  private readonly replaced: Piece[] = [];
  /** Which of the staff changes them, if it is one. */
  member: string | undefined;
  private cleared: Record<string, string> = {};
  private shown: RestaurantOmniState | undefined;
  /** Keys of what changed after the revision that was asked for; missing when only the whole document tells. */
  readonly news: string[] | undefined;

  private constructor(
    readonly shop: string,
    /** Missing: the shop has no books yet. */
    readonly head: Head | undefined,
    private fields: Books,
    ask: Ask,
    found: Found,
    private readonly isForChange: boolean,
  ) {
    this.take(ask, found);
    const { since } = ask;
    if (since !== undefined && found.isKnown) {
      this.news = found.pieces.filter(({ revision }) => revision > since).map(keyOf);
    }
  }

  static async open(shop: string, ask: Ask, isForChange: boolean): Promise<OpenBooks> {
    const found = await bookStore().read(shop, ask);
    return new OpenBooks(shop, found.head, found.head?.fields ?? {}, ask, found, isForChange);
  }

  /** Reads more of the same books. */
  async load(ask: Ask): Promise<void> {
    const keys = ask.keys?.filter((key) => !this.asked.has(key) && !this.asked.has(`${splitKey(key).list}/*`));
    const lists = ask.lists?.filter((list) => !this.asked.has(`${list}/*`));
    if (!this.head || !(keys?.length || lists?.length || ask.places)) return;
    const asked = { ...ask, keys, lists };
    const found = await bookStore().read(this.shop, asked);
    this.requireSame(found.head);
    this.take(asked, found);
  }

  /** Reads part of a long list. */
  async loadSpan(list: string, span: Span): Promise<void> {
    for await (const { docs } of bookStore().walk(this.shop, list, span)) {
      await this.load({ keys: docs.map(({ id }) => `${list}/${id}`) });
    }
  }

  private requireSame(head: Head | undefined): void {
    if (this.isForChange && head?.revision !== this.head?.revision) throw new Overtaken();
  }

  private take({ keys = [], lists = [] }: Ask, { pieces }: Found): void {
    for (const key of keys) this.asked.add(key);
    for (const list of lists) this.asked.add(`${list}/*`);
    for (const piece of pieces) {
      const key = keyOf(piece);
      this.asked.add(key);
      // What was changed here since is newer.
      if (!this.changed.has(key)) this.pieces.set(key, piece);
    }
    this.shown = undefined;
  }

  /** The ids under one of the server's own notes. */
  noted = (key: string): string[] => listOf<string>(this.pieces.get(key)?.doc);

  /** What has been read, as far as it goes. */
  get state(): RestaurantOmniState {
    this.shown ??= this.show();
    return this.shown;
  }
  private show(): RestaurantOmniState {
    const visible = [...this.pieces.values()].filter(({ list }) => !isNote(list));
    return { ...noRecords(), ...this.fields, ...booksOf(visible) } as RestaurantOmniState;
  }

  /** The first books of a shop, as they were sent. */
  begin(document: Books): void {
    const books = withJoinedFields(document as RestaurantOmniState);
    this.fields = headFieldsOf(books);
    for (const field of Object.keys(books)) this.changed.add(`${field}/`);
    this.put(books, pieceKeysOf(books));
  }

  /** Joins changes, in the words of the books, with what is there. */
  async join(arrived: Books): Promise<JoinedBooks> {
    await this.load({ keys: keysFor(arrived) });
    for (let known = -1; known < this.asked.size; ) {
      known = this.asked.size;
      if (this.head) await this.load(askAfter(this.state, arrived, this.head));
    }
    await this.loadSharedOrders(arrived);
    const joined = joinCopies(this.state, arrived);
    if (joined.changed.length === 0) return joined;
    this.noteClearings(joined.state);
    this.fields = headFieldsOf(joined.state);
    this.put(joined.state, joined.changed);
    return joined;
  }

  private async loadSharedOrders(arrived: Books): Promise<void> {
    const notes = [...this.pieces.values()].filter(({ list }) => list === billsOfPart);
    const others = askForSharedOrders(notes, arrived);
    if (others.length === 0) return;
    await this.load({ keys: others });
    await this.load({
      keys: dishesOn([...listOf<RestaurantBill>(this.state.bills), ...listOf<RestaurantBill>(arrived.bills)]),
    });
  }

  /** A whole document, or some of its lists, from a caller who knows only the plain fields and changed some of them. */
  async joinDocument(arrived: Books): Promise<JoinedBooks> {
    await this.load({ keys: keysFor(arrived) });
    await this.load(askForDocument(arrived));
    const state = { ...this.state };
    showKhata(state, new Set(listOf<Rec>(state.khataCustomers).map(({ id }) => id)));
    return this.join(changesOfDocument(state, arrived, nowIso(), () => newId("part")));
  }

  /** Guests' orders whose five minutes are over. */
  async confirmLapsed(): Promise<void> {
    if (!this.head?.lapsesAt || this.head.lapsesAt > nowIso()) return;
    await this.load({ lists: ["tables"] });
    await this.load(askAfter(this.state, {}, this.head));
    const confirmed = normalizeExpiredQrSessionsInState(this.state, nowMs());
    this.changed.add(lapse);
    this.put(confirmed.state, confirmed.changed);
  }

  /** Empties lists: what the clearing decides about is read, the long lists themselves are not. */
  async reset(clear: (state: RestaurantOmniState, now: string) => RestaurantOmniState): Promise<void> {
    const now = nowIso();
    const lists = Object.keys(this.head?.lists ?? {});
    const isShort = (list: string) => /^(tables|menu|categories|rawMaterialState.*)$/.test(list);
    await this.load({ lists: lists.filter(isShort) });
    // Records of a device whose clock is ahead: the time alone would not drop them.
    const dated = recordLists.filter((list) => listRules[list].isDated);
    for (const list of dated) await this.loadSpan(list, { from: Date.parse(now) + 1 });
    const before = this.state;
    const state = clear(before, now);
    this.noteClearings(state);
    this.fields = headFieldsOf(state);
    this.changed.add("clearedLists/");
    const isNewMark = ([id, mark]: [string, unknown]) => mark !== before.deletedIds?.[id];
    const marks = Object.entries(state.deletedIds ?? {}).filter(isNewMark);
    const suppliers = [...this.pieces.keys()].filter((key) => key.startsWith("rawMaterialState/"));
    const tables = listOf<Rec>(state.tables).map(({ id }) => `tables/${id}`);
    this.put(state, [...tables, "categories/", ...suppliers, ...marks.map(([id]) => `deletedIds/${id}`)]);
  }

  /** Numbers that nobody else gets. */
  takeNumbers(counter: Counter, count: number): number[] {
    if (!(count > 0)) return [];
    const first = Number(this.fields[counter]) || counters[counter].first;
    this.fields = { ...this.fields, [counter]: first + count };
    this.changed.add(`${counter}/`);
    this.shown = undefined;
    return Array.from({ length: count }, (_, at) => first + at);
  }

  /** Takes the books' new form; the keys say what is not as it was. */
  put(books: Books, keys: readonly string[]): void {
    for (const key of keys) {
      if (isHeadKey(key)) {
        this.changed.add(key);
        continue;
      }
      const piece = pieceAt(books, key);
      const before = this.pieces.get(key);
      if (before && !this.changed.has(key)) this.replaced.push(before);
      this.changed.add(key);
      this.asked.add(key);
      if (piece) this.pieces.set(key, piece);
      else this.pieces.delete(key);
      if (piece) this.note(piece, before);
    }
    this.dropMissing(books);
    this.shown = undefined;
  }

  /** The records of a list that were changed here, as they stood before. */
  before<Doc>(list: string): Doc[] {
    return this.replaced.flatMap((piece) => (piece.list === list ? (piece.doc as Doc) : []));
  }

  /** What a deletion or a clearing took away, or a full list dropped. */
  private dropMissing(books: Books): void {
    const left = new Map<string, Set<string> | undefined>();
    for (const [key, { list, id }] of this.pieces) {
      if (!left.has(list)) left.set(list, idsOf(books, list));
      if (left.get(list)?.has(id) ?? true) continue;
      this.pieces.delete(key);
      this.changed.add(key);
      if (list === "menu") this.changed.add(`photos/${id}`);
    }
  }

  /** A record that only changed is noted already, and its notes need not have been read. */
  private note(piece: Piece, before: Piece | undefined): void {
    const had = before ? notesFor(before) : [];
    for (const key of notesFor(piece).filter((each) => !had.includes(each))) {
      const known = this.noted(key);
      if (known.includes(piece.id)) continue;
      // Each bill is compared with all others of its order, and no party splits one that often.
      if (known.length >= mostBillsOfPart) refuse(413, "TOO_MANY_CHANGES", "One order is on too many bills.");
      this.pieces.set(key, { ...splitKey(key), doc: [...known, piece.id] });
      this.changed.add(key);
    }
  }

  private noteClearings({ clearedLists = {}, khataCustomers }: RestaurantOmniState): void {
    for (const [list, at] of Object.entries(clearedLists)) {
      if (at === this.head?.fields.clearedLists?.[list]) continue;
      this.cleared[list] = at;
      // One that was opened anew stands where it stood before, and would go with what is older.
      const isKept = (account: Rec) => list === "khataCustomers" && countedFrom(account) > at;
      for (const { id } of listOf<Rec>(khataCustomers).filter(isKept)) this.changed.add(`${list}/${id}`);
    }
  }

  /** What the books say under these keys, as it travels. */
  async messageOf(keys: readonly string[]): Promise<Books> {
    const more = keys.flatMap((key) => {
      const { list, id } = splitKey(key);
      if (list === "photos") return [`menu/${id}`];
      if (list === "restaurantMeta") return fieldsThatTravelWith(id).map((field) => `restaurantMeta/${field}`);
      const isBack = list === "deletedIds" && this.state.deletedIds?.[id]?.deleted === false;
      return isBack ? Object.keys(this.head?.lists ?? {}).map((name) => `${name}/${id}`) : [];
    });
    await this.load({ keys: more });
    return messageOf(this.state, keys).changes;
  }

  /** Under another name, nobody's cursor says anything any more. */
  renameStore(): void {
    this.storeId = randomBase36(10);
    this.changed.add(lapse);
  }
  private storeId: string | undefined;

  /** How the books stand after the work; without a change as they were. */
  saved: Head | undefined;

  /** False when somebody else was faster. */
  async save(updatedBy: string): Promise<boolean> {
    this.saved = this.head;
    if (this.changed.size === 0) return true;
    const revision = Math.max((this.head?.revision ?? 0) + 1, nowMs());
    const pieces: PlacedPiece[] = [];
    const removed: string[] = [];
    const lists = { ...this.head?.lists };
    let turn = 0;
    for (const key of this.changed) {
      if (isHeadKey(key)) continue;
      const piece = this.pieces.get(key);
      const { list } = splitKey(key);
      lists[list] = revision;
      if (piece) pieces.push({ ...piece, place: placeOf(piece, revision, turn++), isSilent: isNote(list) });
      else removed.push(key);
    }
    await requireRoomToGrow(this.shop, pieces, { replaced: this.replaced, member: this.member });
    const head = {
      storeId: this.storeId ?? this.head?.storeId ?? randomBase36(10),
      updatedAt: nowIso(),
      updatedBy,
      fields: headFieldsOf(this.fields),
      lists,
      lapsesAt: this.nextLapse(),
    };
    const change: Change = { head, revision, pieces, removed, cleared: this.cleared };
    this.saved = { ...head, revision };
    return bookStore().save(this.shop, this.head?.revision, change);
  }

  private nextLapse(): string | undefined {
    const isWhole = this.asked.has("tables/*") || !this.head;
    const open = listOf<RestaurantTableSlot>(this.state.tables)
      .flatMap((slot) => sessionsOf(slot))
      .filter(({ status }) => status === "EDITABLE")
      .map(({ editExpiresAt }) => editExpiresAt);
    const times = [...open, ...(isWhole ? [] : [this.head?.lapsesAt])].filter((time) => time && Date.parse(time));
    return times.sort()[0];
  }
}
