/*
 * Checks that a shop with thousands of old bills can sell before these have been read. The test
 * signs up a shop, lets its page save once, and then writes the old bills straight into IndexedDB
 * in the page's own layout. From then on an init script holds back the reading of old bills until
 * `readBills` is called. In that gap a bill is begun, carried over a reload and finished, and it
 * has to appear once and under the next free number.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { leftoversKey } from "../src/utils/documents/leftovers.ts";
import { signUpShop } from "./support/shop.ts";

/**
 * 15,360 bills, which fill exactly 60 stored rows of 256.
 */
const sold = 60 * 256;

/** Waits until the page has saved something, and then nothing for a second. */
async function allSaved(page: Page): Promise<void> {
  const lastSave = () =>
    page.evaluate(async () => {
      const request = indexedDB.open("QuenvoDocumentsDB");
      await new Promise((done) => request.addEventListener("success", done));
      const asked = request.result.transaction("marks").objectStore("marks").get("saves");
      await new Promise((done) => asked.addEventListener("success", done));
      request.result.close();
      // Undefined as long as nothing has been saved, which keeps the loop below waiting.
      return (asked.result as { stamp: number } | undefined)?.stamp;
    });
  let last: number | undefined;
  let now = await lastSave();
  // Ends when two readings a second apart agree. With stamps 4, 5, 5 it waits twice; a single
  // reading is not enough, as `last` starts undefined.
  while (now === undefined || now !== last) {
    await page.waitForTimeout(1000);
    [last, now] = [now, await lastSave()];
  }
}

/** Years of bills and one item on the shelf, written as another window of this counter would have saved them. */
const growOld = (page: Page, shopId: string) =>
  page.evaluate(
    async ([document, count]) => {
      const request = indexedDB.open("QuenvoDocumentsDB");
      await new Promise((done) => request.addEventListener("success", done));
      const transaction = request.result.transaction(["rows", "marks"], "readwrite");
      const rows = transaction.objectStore("rows");
      const marks = transaction.objectStore("marks");
      // Only requests of this same transaction may be awaited here. IndexedDB commits a
      // transaction that has nothing left to do, and later writes would fail.
      const saves = await new Promise<{ stamp: number }>((done) => {
        const asked = marks.get("saves");
        asked.addEventListener("success", () => done(asked.result));
      });
      // One above the last save. Rows and mark carry the same new stamp, as one save would leave
      // them.
      const stamp = saves.stamp + 1;
      const createdAt = new Date().toISOString();
      for (let row = 0; row * 256 < count; row++) {
        // A bill's place in the whole list: row 2 holds places 512 to 767.
        const places = Array.from({ length: 256 }, (_, at) => row * 256 + at);
        // Newest first: place 0 is BILL-16360 and place 15,359 is BILL-1001.
        const items = places.map((place) => ({
          id: `b${place}`,
          billNumber: `BILL-${1000 + count - place}`,
          customerName: "Walk-in",
          items: [],
          subTotal: 10,
          discountAmount: 0,
          gstTotal: 0,
          grandTotal: 10,
          paymentMode: "CASH",
          cashPaid: 10,
          upiPaid: 0,
          udhaarAmount: 0,
          createdAt,
        }));
        rows.put({ document, strip: ".bills", row, items, names: null, places, stamp, shape: "list" });
      }
      const soap = { id: "soap", name: "Soap", category: "Ghar", sellingRate: 25, buyingRate: 20, availableQty: 9 };
      rows.put({
        document,
        strip: ".stockOverrides",
        row: 0,
        items: [{ ...soap, minStockLevel: 5, unit: "Pc" }],
        names: ["soap"],
        places: [0],
        stamp,
        shape: "map",
        rowLength: 16,
      });
      marks.put({ ...saves, stamp }, "saves");
      // The rows are there for other connections once the transaction is complete, so the caller
      // may reload after this.
      await new Promise((done) => transaction.addEventListener("complete", done));
      request.result.close();
    },
    [`zr_${shopId}_dukan_store_v1`, sold] as const,
  );

test("a bill is begun while years of bills are still being read, outlives its page, and is saved when they are there", async () => {
  const shop = await signUpShop();
  const page = await shop.open("/app");
  await page.getByText("Galla mein cash likhein").waitFor();
  // `growOld` reads the existing mark and adds to its stamp, so a first save must have happened.
  await allSaved(page);
  await growOld(page, shop.id);
  // Once through, so that nothing that the page itself does at its first start is still to be saved.
  await page.reload();
  await page.getByText(`Aaj ke Kul Bills: ${sold}`).first().waitFor();
  await allSaved(page);

  // The browser reads old bills when it has nothing better to do; here only once it is told to.
  await page.addInitScript((leftovers) => {
    const idle = globalThis.requestIdleCallback.bind(globalThis);
    const held: (() => void)[] = [];
    globalThis.requestIdleCallback = (act, options) => {
      // Idle work is told apart by its timeout: 400 is held back, anything else runs as usual. The
      // length that `push` returns serves as the handle.
      if (options?.timeout !== 400) return idle(act, options);
      return held.push(() => idle(act, options));
    };
    // Looked up before the page's own scripts run, so it tells what the previous page left behind.
    Object.assign(globalThis, {
      wasAnythingLeft: Object.keys(localStorage).some((name) => name.startsWith(leftovers)),
      readBills: () => {
        // The original function comes back first, so reading that asks for more idle time is not
        // held again.
        globalThis.requestIdleCallback = idle;
        for (const goOn of held) goOn();
      },
    });
  }, leftoversKey(""));
  /** What a closed page has left to be saved is brought in with all bills at once; then the page closes once more. */
  const reopen = async () => {
    // Repeats until a page starts with nothing left over, because only such a page still has its
    // old bills unread.
    do {
      await page.reload();
    } while (await page.evaluate("wasAnythingLeft"));
  };
  const key = (name: string | RegExp) => page.getByRole("button", { name }).first();
  const quick = page.getByRole("dialog");
  const generate = quick.getByRole("button", { name: /Generate Bill/ });
  await reopen();
  await key(/Naya Bill/).click();
  await quick.getByRole("button", { name: /^Soap/ }).click();
  await quick.getByRole("button", { name: /^Cash/ }).click();
  await generate.click();
  const waiting = quick.getByText("Books khul rahi hain, bill abhi save hoga …");
  await waiting.waitFor();

  await reopen();
  await key(/Naya Bill/).click();
  // The soap is still in the bill although nobody chose it on this page, so the draft has outlived
  // the reload.
  await quick.getByLabel("Quantity of Soap").waitFor();
  await generate.click();
  await waiting.waitFor();
  // As long as the old bills are unread, the bill must not be reported as made.
  expect(await quick.getByText("Bill Successfully Ban Gaya").count()).toBe(0);
  await page.evaluate("readBills()");
  // BILL-16361, the number after the newest old bill.
  await quick.getByText(`Invoice Number: BILL-${1001 + sold}`).waitFor();
  await quick.getByRole("button", { name: "Close" }).click();

  await page.reload();
  // The init script runs again after a reload, so reading is held back once more.
  await page.evaluate("readBills()");
  await page
    .getByText(`BILL-${1001 + sold}`)
    .first()
    .waitFor();
  // 15,361: the bill counts once, although Generate was pressed on two pages.
  await page
    .getByText(`Aaj ke Kul Bills: ${sold + 1}`)
    .first()
    .waitFor();
});
