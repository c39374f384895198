/** What every counter book offers; where and how it is saved is the store's own business. */

export type RowLength = number | Readonly<Record<string, number>>;

/** The switches of the data reset by which a book can be emptied. */
export type ResetSwitch =
  | "clearBills"
  | "clearKots"
  | "clearUdhaar"
  | "clearExpenses"
  | "clearSuppliers"
  | "keepMenu"
  | "keepStaff"
  | "resetTables";

/** What becomes of a book when the shop is backed up, starts over, or a posting fails half way. */
export interface BookFate<Field extends string = string> {
  /** Whether it travels with the shop's backup, or the reason why it stays on this device. */
  backup: "shop" | { staysHere: string };
  /** The switch of the data reset that empties it. */
  reset: ResetSwitch | "never";
  /** Fields that a failed posting leaves as they are, such as counters whose numbers may have been printed. */
  afterFailure?: readonly Field[] | undefined;
}

/** Names of fields; a document that is no list has them by the list, or other field of its own, in which they stand. */
export type Totals = readonly string[] | { readonly [field: string]: readonly string[] | undefined };

/** How one kind of document is named, begins and is completed. */
export interface BookSpec<T extends object> extends BookFate<keyof T & string> {
  /** The storage key of a business's document, such as `zr_<businessId>_dukan_store_v1`. */
  keyOf(businessId: string): string;
  /** Recognises the key of any business, so that a stored text is known as this document before its engine asks. */
  isKey(key: string): boolean;
  blank(businessId: string): T;
  /**
   * Fills what an older or foreign document lacks. Parts that lack nothing keep their reference.
   * Throws when it is no such document at all: it is then kept under its key with "_damaged" added.
   */
  complete?(found: Record<string, unknown>, businessId: string): T;
  /**
   * Puts right what another window's changes and this one's do not come to field by field: a record that both changed
   * is neither the one in `mine` nor the one in `theirs`. `base` is what both began with; it and `mine` may hold changed
   * records only.
   */
  settle?(joined: T, mine: Partial<T>, theirs: T, base: Partial<T>): T;
  /**
   * Numbers that add up what happened, such as `{ customers: ["totalUdhaar"] }`: two windows may change one at the same
   * moment, and a payment in each lowers the due twice. Of every other number only the later change stays. Of a map that
   * is named here, all it holds is added up.
   */
  totals?: T extends readonly unknown[] ? readonly string[] : { readonly [Field in keyof T]?: readonly string[] };
  /**
   * How many records are saved together. The usual 256 suit lists that grow at one end; where single records change all
   * over a long list, as products and stock balances do, fewer write less. It counts from a document's first save on.
   * A map gives fields lengths of their own.
   */
  rowLength?: RowLength;
  /** A business that exists only to show the system: its document ends with the window and is never saved. */
  isSample?(businessId: string): boolean;
}

export interface Book<T extends object> {
  /** The document as an immutable value; the same reference until something changes it. Never write to it. */
  read(businessId: string): T;
  /**
   * Puts the next version in place, in memory at once and in the indexed store right after. It must be made from the
   * one that was read: what did not change is the same object in both.
   */
  advance(businessId: string, next: T): T;
  /** Puts a whole document in place (restore, merge with the server's copy). */
  replace(businessId: string, document: T): T;
  exists(businessId: string): boolean;
  /** Called after every change of this business's document, also by another window; answers the way to stop. */
  subscribe(listener: (businessId: string, document: T) => void): () => void;
}

/** Whether everything written so far stands safely in the store. */
export type SaveOutcome = { saved: true } | { saved: false; reason: string };
