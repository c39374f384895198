/*
 * Holds the helpers under the suites to their promises: a case's outcome becomes a row whatever
 * the case does, stored texts and sample books come back as they were, and fixtures stay apart
 * from real shops. The tests use the actual storage and books, so the state one leaves behind is
 * there for the next.
 */
import { expect, test } from "vitest";
import { nextNumber } from "../../utils/books/nextNumber.ts";
import { type PaymentRecord, payments } from "../../utils/financialEngine/saleBooks.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import { changePurchases, readPurchases } from "../purchases/purchaseBook.ts";
import { fixtureMobile, freshSuiteBusiness, sampleSecret, suiteBusiness } from "./fixtures.ts";
import { asCase, storedTexts, withStatePutBack } from "./putBack.ts";
import { runCases } from "./runCases.ts";

test("a failing case keeps its reason and stops nobody", async () => {
  const rows = await runCases(
    [
      { id: "1", name: "throws", run: () => Promise.reject(new Error("No stock.")) },
      { id: "2", name: "answers", run: () => ({ passed: false, message: "Wrong total" }) },
      { id: "3", name: "says nothing", run: () => undefined },
    ],
    { row: ({ id, passed, message }) => `${id} ${passed} ${message}` },
  );
  // A rejected promise becomes a failed row with the error's message, and a case that returns
  // nothing counts as passed, with no message.
  expect(rows).toEqual(["1 false No stock.", "2 false Wrong total", "3 true undefined"]);
});

test("what a suite changed is put back, a second suite waits for it, and a suite within it does not", async () => {
  safeStorage.setItem("consent", "refused");
  const seen: (string | null)[] = [];
  const suite = (choice: string, inner?: () => Promise<unknown>) => () =>
    withStatePutBack([storedTexts("consent", "none")], async () => {
      seen.push(safeStorage.getItem("consent"));
      safeStorage.setItem("consent", choice);
      safeStorage.setItem("none", choice);
      await new Promise((resolve) => setTimeout(resolve, 5));
      // Marks the inner suite as part of the running one. Without it the inner would wait for the
      // outer, which is itself waiting here for the inner.
      await (inner && asCase(inner));
      // Breaking off shows that the state is put back after a failure too.
      throw new Error("breaks off");
    }).catch(() => undefined);
  await Promise.all([suite("accepted", suite("inner"))(), suite("second")()]);
  // The first suite finds "refused", the inner one finds "accepted" from its outer suite, and the
  // second, which waited, finds "refused" again.
  expect(seen).toEqual(["refused", "accepted", "refused"]);
  // The key "none" was absent before, so putting it back means removing it.
  expect([safeStorage.getItem("consent"), safeStorage.getItem("none")]).toEqual(["refused", null]);
});

test("a suite's sales in a sample business are gone afterwards, a real shop's stay", async () => {
  const books = (businessId: string) => [payments.read(businessId).length, readPurchases(businessId).counters.bill];
  const sample = freshSuiteBusiness("biz_audit_");
  const real = "biz_real_shop";
  await withStatePutBack([], () => {
    for (const businessId of [sample, real]) {
      payments.advance(businessId, [{ id: "p1" } as PaymentRecord]);
      changePurchases(businessId, (state) => nextNumber(state, "bill"));
    }
  });
  // The sample loses its payment and its bill counter; the real shop keeps one payment and a
  // counter of 1.
  expect([books(sample), books(real)]).toEqual([
    [0, undefined],
    [1, 1],
  ]);
  expect(payments.exists(sample)).toBe(false);
});

test("fixtures never meet a real shop or each other", () => {
  expect(suiteBusiness("shop_77")).toBe("biz_delhi_retail_01");
  expect(suiteBusiness("biz_test_1")).toBe("biz_test_1");
  const drawn = Array.from({ length: 200 }, fixtureMobile);
  expect(new Set(drawn).size).toBe(200);
  expect(drawn.every((mobile) => /^9\d{9}$/.test(mobile))).toBe(true);
  expect(freshSuiteBusiness("biz_audit_10a_")).not.toBe(freshSuiteBusiness("biz_audit_10a_"));
  expect(sampleSecret("cardNumber")).toHaveLength(16);
});
