/*
 * Checks that a copy of the books asked for during the program's start holds everything, even when
 * the books open slowly. One window stores many bills, a second is held back while opening, and
 * the copy is requested in between.
 */
import { afterEach, expect, test, vi } from "vitest";
import { eventually } from "../../shared/testEventually.ts";
import { newBrowser, openTestWindow } from "../../utils/documents/testBrowser.ts";

afterEach(() => vi.unstubAllGlobals());

const openCounter = () =>
  openTestWindow(async () => {
    const { DukanStoreEngine } = await import("../../utils/dukanStoreEngine/index.ts");
    const { safeStorage } = await import("../../utils/safeStorage.ts");
    return { DukanStoreEngine, safeStorage };
  });

test("a copy taken while the program starts waits for the bills of years", async () => {
  newBrowser();
  const till = await openCounter();
  const bills = Array.from({ length: 15_000 }, (_, at) => ({ id: `b${at}`, billNumber: `BILL-${at}` }));
  till.safeStorage.setItem(
    "zr_biz_dukan_store_v1",
    JSON.stringify({ ...till.DukanStoreEngine.getState("biz"), bills }),
  );
  // The second window can find the bills only once they are stored.
  await till.whenSaved();
  let goOn = () => {};
  const told = new Promise<void>((resolve) => {
    goOn = resolve;
  });
  vi.stubGlobal("document", { hidden: false });
  // Idle work waits for goOn, which keeps the second window's books closed for as long as the test
  // needs.
  vi.stubGlobal("requestIdleCallback", (act: () => void) => void told.then(act));
  void openCounter();
  await eventually(async () => expect((await import("../../utils/documents/index.ts")).areBooksOpen()).toBe(false));
  const { copyOfBooks, exportLocalStorageSnapshot } = await import("./clientSnapshot.ts");
  // The immediate export can't wait, so it is empty here; copyOfBooks is called before goOn and
  // settles later.
  expect(exportLocalStorageSnapshot().entries).toEqual({});
  const copy = copyOfBooks();
  goOn();
  // Counting from 0, this is the last of the 15,000 bills.
  expect(Object.values((await copy).entries).join()).toContain("BILL-14999");
});
