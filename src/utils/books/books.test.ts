/*
 * Runs the posting helpers against books made with `defineBook`, and checks what a book holds
 * afterwards. Two books of one shape, `shelf` and `ledger`, serve the tests of rollback and nested
 * steps; a business id that rises before each test keeps their documents apart. The replay test
 * needs only a map and a counter. The last test puts older documents into storage first, then
 * reads them through the back office definitions.
 */
import { beforeEach, expect, test } from "vitest";
import { defineBook } from "../documents/index.ts";
import { newBrowser, openTestWindow } from "../documents/testBrowser.ts";
import { allOrNothing } from "./allOrNothing.ts";
import { takeStep } from "./bookSteps.ts";
import { replayable } from "./replayable.ts";

interface Shelf {
  stock: { id: string; pieces: number }[];
  note?: string;
  log: string[];
}

/**
 * The area is part of both the key and the prefix test, so neither book takes the other's
 * documents for its own.
 */
const book = (area: string) =>
  defineBook<Shelf>({
    keyOf: (id) => `posting_${area}_${id}`,
    isKey: (key) => key.startsWith(`posting_${area}_`),
    blank: () => ({ stock: [], log: [] }),
    backup: "shop",
    reset: "never",
    afterFailure: ["log"],
  });
const shelf = book("shelf");
const ledger = book("ledger");
let shop = 0;
beforeEach(() => void shop++);

test("a posting that fails in its second book leaves the first as it was, but for what may stay", () => {
  const id = String(shop);
  shelf.advance(id, { stock: [{ id: "soap", pieces: 10 }], log: [] });
  const before = shelf.read(id);
  const post = () => {
    shelf.advance(id, { stock: [{ id: "soap", pieces: 4 }], note: "half done", log: ["tried"] });
    ledger.advance(id, { ...ledger.read(id), stock: [{ id: "due", pieces: 1 }] });
    throw new Error("The ledger is closed.");
  };
  expect(() => allOrNothing(post)).toThrow("The ledger is closed.");
  expect(shelf.read(id)).toEqual({ ...before, log: ["tried"] });
  // The ledger had no document before the posting, so taking back must leave none, not an empty
  // one.
  expect(ledger.exists(id)).toBe(false);
});

test("one key books once; a refused attempt may be repeated", () => {
  const known = new Map<string, { success: boolean; receipt?: number }>();
  // `set` needs its map as `this`; unbound, it would be called on `answers` and throw.
  const answers = { find: (key: string) => known.get(key), keep: known.set.bind(known) };
  let booked = 0;
  const collect = (key: string | undefined, isOpen = true) =>
    replayable(key, answers, () => (isOpen ? { success: true, receipt: ++booked } : { success: false }));
  // A refusal is not kept, so key "a" is still free to book below.
  expect(collect("a", false)).toEqual({ success: false });
  expect([collect("a"), collect("a")]).toEqual([
    { success: true, receipt: 1 },
    { success: true, receipt: 1, isIdempotentReplay: true },
  ]);
  // Without a key each call books. Receipt 2 also shows that the replay above did not run the
  // posting again.
  expect(collect(undefined)).toEqual({ success: true, receipt: 2 });
});

test("a step taken within another step of the same book keeps both changes", () => {
  const id = String(shop);
  // `state` was read before the inner step wrote, so its `log` is still empty. Saving the outer
  // result whole would lose "inner"; only `stock`, whose reference changed, goes in.
  const answer = takeStep(shelf, id, (state) => {
    takeStep(shelf, id, (inner) => [{ ...inner, log: ["inner"] }, undefined]);
    return [{ ...state, stock: [{ id: "soap", pieces: 1 }] }, "outer"];
  });
  expect([answer, shelf.read(id)]).toEqual(["outer", { stock: [{ id: "soap", pieces: 1 }], log: ["inner"] }]);
});

test("a stored document without a list reads as empty there, and older records have the fields of today", async () => {
  newBrowser();
  const cards = "tolvenu_gift_cards_v1_biz";
  const stored = { cards: [{ id: "c1" }, null, { id: "c2", note: "Diwali" }], owners: "Asha", open: "yes", extra: 1 };
  localStorage.setItem(cards, JSON.stringify(stored));
  localStorage.setItem("tolvenu_gifts_v1_biz", JSON.stringify([{ id: "g1" }, null]));
  const { giftCards, gifts } = await openTestWindow(async () => {
    const { defineBackOfficeBook } = await import("./backOfficeBook.ts");
    const { defineRecordList } = await import("./recordList.ts");
    interface GiftCards {
      cards: readonly { id: string; note: string }[];
      owners: readonly object[];
      sold: readonly object[];
      open: boolean;
    }
    const fate = { backup: "shop", reset: "never" } as const;
    return {
      giftCards: defineBackOfficeBook<GiftCards>({
        area: "gift_cards",
        updatedEvent: "gift-cards",
        begin: () => ({ cards: [], owners: [], sold: [], open: true }),
        older: { cards: { note: "" } },
        ...fate,
      }),
      gifts: defineRecordList<{ id: string; for: string }>({
        prefix: "tolvenu_gifts_v1_",
        older: { for: "anybody" },
        ...fate,
      }),
    };
  });
  const whole = [
    { id: "c1", note: "" },
    { id: "c2", note: "Diwali" },
  ];
  // "Asha" is no list and `sold` is missing, so both read as empty; "yes" is no boolean, so `open`
  // falls back to true. The unknown `extra` is carried along.
  expect(giftCards.read("biz")).toEqual({ cards: whole, owners: [], sold: [], open: true, extra: 1 });
  expect(gifts.read("biz")).toEqual([{ id: "g1", for: "anybody" }]);
});
