/** What both kinds of store offer. Nothing is ever changed that somebody else has changed since it was read. */
import type { HeadFields, Piece } from "./pieces.ts";

export interface Head {
  /** Names this store of the books; a cursor of another one says nothing here. */
  storeId: string;
  /** Grows with every change, and is never smaller than the time, in milliseconds, at which it was given. */
  revision: number;
  updatedAt: string;
  updatedBy: string;
  fields: HeadFields;
  /** Every list that has or had pieces, with the revision of its last change. */
  lists: Record<string, number>;
  /** When the next guest's order can no longer be edited. */
  lapsesAt?: string;
}

/** Which pieces to read; whatever is named comes, each piece once. */
export interface Ask {
  keys?: readonly string[];
  lists?: readonly string[];
  /** Pieces of one list that stand at these places: bills by their times. */
  places?: { list: string; at: readonly number[] };
  /** What changed after a revision that a device has heard. */
  since?: number;
}

export interface ReadPiece extends Piece {
  /** Of its last change. */
  revision: number;
}

export interface Found {
  /** Missing: the shop has no books. */
  head?: Head;
  pieces: ReadPiece[];
  /** Whether the asked revision was ever given here; a device that heard another one has seen what is lost. */
  isKnown: boolean;
}

export interface Change {
  head: Omit<Head, "revision">;
  revision: number;
  pieces: readonly PlacedPiece[];
  /** Keys of pieces that are gone. */
  removed?: readonly string[];
  /** Lists that were emptied of what counts up to a time, except what was taken out of the recycle bin since or is in this change. */
  cleared?: Record<string, string>;
}

export interface PlacedPiece extends Piece {
  place: number;
  /** For the server's own use: no device hears of it. */
  isSilent?: boolean;
}

/** Part of a list, as it stands in a document; `docs` are JSON texts. */
export interface Portion {
  docs: { id: string; text: string }[];
}

export interface Span {
  /** Places, the first inclusive, the second not. */
  from?: number;
  before?: number;
}

export interface BookStore {
  /** One consistent look at a shop's books. */
  read(shop: string, ask?: Ask): Promise<Found>;
  /** Stores all of the change, or nothing and answers false when the books are no longer at revision `since`. */
  save(shop: string, since: number | undefined, change: Change): Promise<boolean>;
  /** A list from its beginning, in portions, however long it is. */
  walk(shop: string, list: string, span?: Span): AsyncIterable<Portion>;
  /** The place of the newest piece before another place in any of these lists. */
  latestBefore(shop: string, lists: readonly string[], place: number): Promise<number | undefined>;
  remove(shop: string): Promise<void>;
  /** Every shop that has books here. */
  shops(): Promise<string[]>;
}
