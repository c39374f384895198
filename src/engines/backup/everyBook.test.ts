/** Whoever adds a book can't lose it: backup, restore and reset know it from its definition alone. */
import { beforeEach, expect, test, vi } from "vitest";
import { newBrowser, openTestWindow } from "../../utils/documents/testBrowser.ts";
import { computeBackupChecksum } from "./checksum.ts";
import type { BackupPackage } from "./types.ts";

const shop = "biz_asha_kirana";

interface GiftCards {
  cards: readonly { id: string; businessId: string; balance: number; note: string }[];
  counters: Readonly<Record<string, number>>;
}
const card = { id: "card_1", businessId: shop, balance: 500, note: "Diwali" };

/** A window of a program to which somebody has added gift cards; this is all that he wrote. */
const openWindow = () =>
  openTestWindow(async () => {
    const { defineBackOfficeBook } = await import("../../utils/books/backOfficeBook.ts");
    const giftCards = defineBackOfficeBook<GiftCards>({
      area: "gift_cards",
      updatedEvent: "tolvenu:gift-cards-updated",
      backup: "shop",
      reset: "clearBills",
      afterFailure: ["counters"],
      older: { cards: { note: "" } },
      begin: () => ({ cards: [], counters: {} }),
    });
    return {
      giftCards,
      ...(await import("../allBooks.ts")),
      ...(await import("../../utils/documents/records.ts")),
      ...(await import("./index.ts")),
      ...(await import("./createBackup.ts")),
      ...(await import("./testShop.ts")),
    };
  });
type Program = Awaited<ReturnType<typeof openWindow>>;

beforeEach(() => {
  newBrowser();
  vi.spyOn(console, "error").mockImplementation(() => {});
});

async function backUp(program: Program, businessId = shop): Promise<BackupPackage> {
  const { metadata } = await program.createBackup({ businessId });
  return (await program.backupStorage.getBackup(metadata.backupId, businessId))!;
}

const restore = (program: Program, backupPackage: BackupPackage, targetBusinessId = shop) =>
  program.executeRestore({ backupPackage, targetBusinessId, confirmationToken: targetBusinessId, actorRole: "OWNER" });

function altered(backup: BackupPackage, change: (copy: BackupPackage) => void): BackupPackage {
  const copy = structuredClone(backup);
  change(copy);
  const { metadata, ...body } = copy;
  return { ...copy, metadata: { ...metadata, checksum: computeBackupChecksum(body) } };
}

test("a new book comes back on an empty device, survives a restore that breaks off, and a reset empties it", async () => {
  const program = await openWindow();
  program.giftCards.advance(shop, { cards: [card], counters: { card: 1 } });
  const backup = await backUp(program);

  newBrowser();
  const other = await openWindow();
  expect(await restore(other, backup)).toMatchObject({ status: "COMPLETED" });
  expect((await openWindow()).giftCards.read(shop)).toEqual({ cards: [card], counters: { card: 1 } });
  expect(await restore(other, backup, "biz_second_shop")).toMatchObject({ status: "COMPLETED" });
  expect(other.giftCards.read("biz_second_shop").cards).toEqual([{ ...card, businessId: "biz_second_shop" }]);

  const sold = { cards: [card, { ...card, id: "card_2" }], counters: { card: 2 } };
  other.giftCards.advance(shop, sold);
  const damaged = altered(backup, ({ receivables }) => (receivables.collectionNotes as unknown[]).push(null));
  expect(await restore(other, damaged)).toMatchObject({ status: "ROLLED_BACK" });
  expect(other.giftCards.read(shop)).toEqual(sold);

  // A package from before there were such books says nothing of them.
  const older = altered(backup, ({ industry }) => Object.assign(industry, { otherBooks: undefined }));
  expect(await restore(other, older)).toMatchObject({ status: "COMPLETED" });
  expect(other.giftCards.read(shop)).toEqual(sold);

  other.emptyBooks(shop, { clearBills: false, clearUdhaar: true });
  expect(other.giftCards.read(shop)).toEqual(sold);
  other.emptyBooks(shop, { clearBills: true });
  expect(other.giftCards.read(shop)).toEqual({ cards: [], counters: { card: 2 } });
  await restore(other, backup);
  expect(other.giftCards.read(shop)).toEqual({ cards: [card], counters: { card: 2 } });
});

/** Every book that travels, as JSON keeps it. Stock movements stand in two lists, of which the short one joins the long one now and then. */
function documentsOf(program: Program, businessId = shop): Record<string, unknown> {
  const documents: Record<string, unknown> = {};
  for (const { name, book, backup } of program.allBooks()) {
    if (backup !== "shop") continue;
    const document = JSON.parse(JSON.stringify(book.read(businessId)));
    const one = name.replace("_newest", "");
    documents[one] = Array.isArray(documents[one]) ? [documents[one], document].flat() : document;
  }
  return documents;
}

/** Puts a record into each list that the shop's day has left empty. */
function fillEmptyLists(program: Program, businessId = shop): void {
  const own = { id: "record_1", businessId, name: "Asha", updatedAt: "2026-11-09T10:00:00.000Z" };
  const record = { ...own, note: "", date: "2026-11-09", weeklySalary: 0 };
  for (const { book, backup } of program.allBooks()) {
    if (backup !== "shop") continue;
    const document = book.read(businessId);
    if (Array.isArray(document)) {
      if (document.length === 0) book.advance(businessId, [record]);
      continue;
    }
    const empty = Object.keys(document).filter(
      (field) => Array.isArray(document[field]) && document[field].length === 0,
    );
    book.advance(businessId, { ...document, ...Object.fromEntries(empty.map((field) => [field, [record]])) });
  }
}

test("of a shop with a record in every book, only what stays on its device is missing on the next one", async () => {
  const program = await openWindow();
  program.bookOneDay(shop);
  // Two windows that add to one list must be able to tell its records apart.
  const lists = program.allBooks().flatMap(({ name, book }) => {
    const document = book.read(shop);
    const fields = Array.isArray(document) ? [[name, document] as const] : Object.entries(document);
    return fields.flatMap(([field, list]) => (Array.isArray(list) ? [[`${name} ${field}`, list] as const] : []));
  });
  expect(lists.filter(([, list]) => !program.hasIdentities(list)).map(([name]) => name)).toEqual([]);

  fillEmptyLists(program);
  const before = documentsOf(program);
  const backup = await backUp(program);
  newBrowser();
  const other = await openWindow();
  expect(await restore(other, backup)).toMatchObject({ status: "COMPLETED" });
  const after = documentsOf(other);
  for (const [name, document] of Object.entries(before)) expect.soft(after[name], name).toEqual(document);
  expect(after.tolvenu_staff_roles_v1_shop).toMatchObject({ roles: expect.anything(), employees: expect.anything() });
  expect(after.tolvenu_hardware_v1_shop).toBeDefined();

  // In another shop nothing still says that it belongs to this one, and one that breaks off there leaves it untouched.
  const second = "biz_second_shop";
  const unnamed = altered(backup, ({ inventory }) => Object.assign(inventory.movements[0]!, { businessId: undefined }));
  expect(await restore(other, unnamed, second)).toMatchObject({ status: "COMPLETED" });
  expect(other.readBody(second).inventory.movements[0]).toMatchObject({ businessId: second });
  const foreign = Object.entries(documentsOf(other, second)).filter(([, document]) =>
    JSON.stringify(document).includes(`"businessId":"${shop}"`),
  );
  expect(foreign.map(([name]) => name)).toEqual([]);
  fillEmptyLists(other, second);
  const own = documentsOf(other, second);
  const damaged = altered(backup, ({ auditLogs }) => (auditLogs.salesAudits as unknown[]).push(null));
  expect(await restore(other, damaged, second)).toMatchObject({ status: "ROLLED_BACK" });
  expect(documentsOf(other, second)).toEqual(own);
});
