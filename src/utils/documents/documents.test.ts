import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { eventually } from "../../shared/testEventually.ts";
import { fillDisk, newBrowser, openTestWindow } from "./testBrowser.ts";

interface Bill {
  id: string;
  total: number;
  updatedAt?: string;
}
interface Shop {
  lastBillSequence: number;
  openingCash: number;
  bills: Bill[];
  customers: { id: string; totalUdhaar: number; payments: { id: string; amount: number }[] }[];
  stock: Record<string, { id: string; availableQty: number; name?: string }>;
  note?: string;
  mirrored?: Record<string, { credit: number }>;
  unsent?: Record<string, string>;
}

const blank = (): Shop => ({ lastBillSequence: 1000, openingCash: 0, bills: [], customers: [], stock: {} });
const key = "zr_biz_shop_v1";

const openWindow = (whileReadingAhead?: () => Promise<unknown>) =>
  openTestWindow(async () => {
    if (whileReadingAhead) {
      const { readAhead } = await import("./indexedStore.ts");
      readAhead();
      await whileReadingAhead();
    }
    const { defineBook } = await import("./index.ts");
    const { safeStorage } = await import("../safeStorage.ts");
    const { leaveBehind } = await import("./steps.ts");
    const { catchUp } = await import("./keeper.ts");
    const { lookForLeftovers } = await import("./exchange.ts");
    const book = defineBook<Shop>({
      keyOf: (businessId) => `zr_${businessId}_shop_v1`,
      isKey: (name) => /^zr_.+_shop_v1$/.test(name),
      blank,
      backup: "shop",
      reset: "never",
      totals: {
        openingCash: ["openingCash"],
        customers: ["totalUdhaar"],
        stock: ["availableQty"],
        mirrored: ["mirrored"],
      },
      complete: (found) => {
        if (!Array.isArray(found.bills)) throw new TypeError("no shop");
        return { ...blank(), ...found };
      },
    });
    return {
      safeStorage,
      leaveBehind,
      catchUp,
      lookForLeftovers,
      read: () => book.read("biz"),
      change: (edit: (shop: Shop) => void) => {
        const shop = structuredClone(book.read("biz"));
        edit(shop);
        return book.replace("biz", shop);
      },
      replace: (shop: Shop) => book.replace("biz", shop),
      exists: () => book.exists("biz"),
      subscribe: book.subscribe,
    };
  });
type Window = Awaited<ReturnType<typeof openWindow>>;

const addBill = (id: string) => (shop: Shop) => {
  shop.lastBillSequence += 1;
  shop.bills.unshift({ id, total: 10 });
};
const ids = (window: Window) => window.read().bills.map(({ id }) => id);
const manyBills = (count: number): Shop => ({
  ...blank(),
  bills: Array.from({ length: count }, (_, at) => ({ id: `old${at}`, total: at })),
});

beforeEach(newBrowser);
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

test("what was changed is there after the window closed, in documents and in their text form", async () => {
  const first = await openWindow();
  expect(first.exists()).toBe(false);
  first.replace({ ...manyBills(600), note: "Diwali" });
  first.change((shop) => {
    addBill("new")(shop);
    shop.bills.splice(300, 1);
    shop.stock.rice = { id: "rice", availableQty: 5 };
  });
  const written = first.read();
  expect(await first.whenSaved()).toEqual({ saved: true });

  const second = await openWindow();
  expect(second.exists()).toBe(true);
  expect(second.read()).toEqual(written);
  expect(JSON.parse(second.safeStorage.getItem(key)!)).toEqual(written);
  second.safeStorage.removeItem(key);
  expect(second.read()).toEqual(blank());
  await second.whenSaved();
  expect((await openWindow()).exists()).toBe(false);
});

test("a save writes the rows that changed and no others", async () => {
  const window = await openWindow();
  window.replace(manyBills(5000));
  await window.whenSaved();
  const put = vi.spyOn(IDBObjectStore.prototype, "put");
  const written = () =>
    put.mock.calls.splice(0).flatMap(([row]) => (row.strip === ".bills" ? [row.places.length] : []));

  window.change(addBill("new"));
  await window.whenSaved();
  expect(written()).toEqual([1]);
  window.change((shop) => {
    shop.bills.find(({ id }) => id === "old2000")!.total = 7;
    shop.bills.pop();
  });
  await window.whenSaved();
  expect(written()).toHaveLength(2);
  // The same books from outside, such as the server's copy, bring nothing new.
  window.replace(JSON.parse(JSON.stringify(window.read())));
  await window.whenSaved();
  expect(written()).toEqual([]);
});

test("rows that an older program saved are packed once the page is idle, and no bill made meanwhile is lost", async () => {
  const first = await openWindow();
  first.replace(manyBills(2000));
  await first.whenSaved();
  const { openDB } = await import("idb");
  const store = await openDB("QuenvoDocumentsDB");
  const { unpackRecords } = await import("./packedRecords.ts");
  for (const { packed, ...row } of await store.getAll("rows")) {
    await store.put("rows", { ...row, items: unpackRecords(packed, row.places.length) });
  }
  const isPacked = async () => (await store.getAll("rows")).map((row) => "packed" in row && !("items" in row));

  const second = await openWindow();
  expect(await isPacked()).not.toContain(true);
  const { packOldRows } = await import("./indexedStore.ts");
  let pauses = 0;
  await packOldRows(async () => {
    if (++pauses !== 2) return;
    first.change(addBill("meanwhile"));
    await first.whenSaved();
  });
  expect(await isPacked()).not.toContain(false);
  await second.catchUp();
  expect(second.read()).toEqual(first.read());
  expect((await openWindow()).read()).toEqual(first.read());
  store.close();
});

test("what is worked out of the books is there for the next start, unless anything was saved or left since", async () => {
  const till = await openWindow();
  const { keepBeside } = await import("./keeper.ts");
  const { readBeside } = await import("./indexedStore.ts");
  till.change(addBill("first"));
  keepBeside(() => till.read().bills.length);
  await eventually(async () => expect(await readBeside()).toBe(1));

  const office = await openWindow();
  office.change(addBill("second"));
  await office.whenSaved();
  expect(await readBeside()).toBeUndefined();
  await eventually(async () => expect(await readBeside()).toBe(2));

  office.change(addBill("third"));
  office.leaveBehind();
  expect(await readBeside()).toBeUndefined();
});

test("while years of bills are being read the rest is there, and nobody takes the book for one without bills", async () => {
  const till = await openWindow();
  till.replace({ ...manyBills(15_000), stock: { rice: { id: "rice", availableQty: 5 } } });
  await till.whenSaved();
  let goOn = (): void => {};
  const told = new Promise<void>((resolve) => {
    goOn = resolve;
  });
  vi.stubGlobal("document", { hidden: false });
  vi.stubGlobal("requestIdleCallback", (act: () => void) => void told.then(act));

  const opening = openWindow();
  await eventually(async () => expect((await import("./index.ts")).areBooksOpen()).toBe(false));
  const { areBooksOpen, whenBooksOpen, defineBook } = await import("./index.ts");
  const fate = { backup: "shop", reset: "never" } as const;
  const book = defineBook<Shop>({ keyOf: (id) => `zr_${id}_shop_v1`, isKey: () => false, blank, ...fate });
  expect(book.read("biz").stock).toEqual(till.read().stock);
  expect(() => book.read("biz").bills).toThrow("Purane bills abhi khul rahe hain");
  expect(() => book.advance("biz", blank())).toThrow("Purane bills abhi khul rahe hain");
  expect(() => book.replace("biz", blank())).toThrow("Purane bills abhi khul rahe hain");
  till.change((shop) => {
    addBill("meanwhile")(shop);
    shop.stock.rice!.availableQty -= 1;
  });
  await till.whenSaved();

  const isOpen = whenBooksOpen();
  goOn();
  await isOpen;
  expect(areBooksOpen()).toBe(true);
  expect(book.read("biz")).toEqual(till.read());
  expect((await opening).read()).toEqual(till.read());
});

test("a window that began to read before its program was there misses nothing saved meanwhile", async () => {
  const first = await openWindow();
  first.change(addBill("early"));
  await first.whenSaved();
  const second = await openWindow(async () => {
    await new Promise((done) => setTimeout(done, 50));
    first.change(addBill("meanwhile"));
    await first.whenSaved();
  });
  expect(ids(second)).toEqual(["meanwhile", "early"]);
});

test("two windows that write at once keep both bills, both payments and one line of numbers", async () => {
  const till = await openWindow();
  const office = await openWindow();
  till.change((shop) => {
    shop.customers.push({ id: "asha", totalUdhaar: 1000, payments: [] });
    shop.stock.rice = { id: "rice", availableQty: 10 };
  });
  await till.whenSaved();
  await eventually(() => expect(office.read().customers).toHaveLength(1));

  const collect = (window: Window, amount: number) =>
    window.change((shop) => {
      addBill(`bill${amount}`)(shop);
      shop.openingCash += amount;
      shop.stock.rice!.availableQty -= 1;
      shop.customers[0]!.totalUdhaar -= amount;
      Object.assign(shop.customers[0]!, { advance: amount, updatedAt: `2026-12-31T00:00:00.${amount}Z` });
      shop.customers[0]!.payments.unshift({ id: `paid${amount}`, amount });
    });
  collect(till, 400);
  collect(office, 300);
  await Promise.all([till.whenSaved(), office.whenSaved()]);

  await eventually(() => expect(till.read()).toEqual(office.read()));
  const shop = till.read();
  expect(shop).toMatchObject({ lastBillSequence: 1001, openingCash: 700, stock: { rice: { availableQty: 8 } } });
  expect(shop.customers[0]).toMatchObject({
    totalUdhaar: 300,
    // Another book may add it up; this one's definition does not say so.
    advance: 400,
    payments: [{ amount: 300 }, { amount: 400 }],
  });
  expect(ids(till).sort()).toEqual(["bill300", "bill400"]);
  expect((await openWindow()).read()).toEqual(shop);
});

test("a window whose turn it is knows what the one before it did, and both their sums stand", async () => {
  const till = await openWindow();
  const office = await openWindow();
  till.change((shop) => {
    shop.mirrored = { asha: { credit: 100 } };
  });
  await till.whenSaved();
  await office.catchUp();
  expect(office.read().mirrored).toEqual({ asha: { credit: 100 } });

  for (const [window, credit] of [
    [till, 30],
    [office, 5],
  ] as const) {
    window.change((shop) => {
      shop.mirrored!.asha!.credit += credit;
    });
  }
  await Promise.all([till.whenSaved(), office.whenSaved()]);
  await till.catchUp();
  expect(till.read().mirrored).toEqual({ asha: { credit: 135 } });
});

test("what every window would do by itself is done once", async () => {
  const windows = [await openWindow(), await openWindow(), await openWindow()];
  let printed = 0;
  const duty = async (window: Window) => {
    if (window.read().note === "printed") return;
    await new Promise((done) => setTimeout(done, 20));
    printed += 1;
    window.change((shop) => {
      shop.note = "printed";
    });
  };
  await Promise.all(windows.map((window) => window.inTurn("ticket", () => duty(window))));
  expect(printed).toBe(1);
});

test("a window that the browser freezes while it waits for the server leaves the turn to the next one", async () => {
  const page = new EventTarget();
  vi.stubGlobal("document", page);
  const hidden = await openWindow();
  const till = await openWindow();
  let limit: AbortSignal | undefined;
  const call = hidden.inTurn("news", async () => {
    limit = hidden.callLimit(600_000);
    await new Promise((_, fail) => limit?.addEventListener("abort", fail));
  });
  await eventually(() => expect(limit).toBeDefined());
  page.dispatchEvent(new Event("freeze"));
  await expect(call).rejects.toMatchObject({ type: "abort" });
  expect(await till.inTurn("news", async () => "taken in")).toBe("taken in");
});

test("a window that closes or crashes over its work leaves the turn to the others at once, without the browser's locks", async () => {
  // Newer versions of Node have them, too.
  vi.stubGlobal("navigator", {});
  const closing = await openWindow();
  const till = await openWindow();
  const open = vi.spyOn(indexedDB, "open");
  let isAtWork = false;
  void closing.inTurn("sale", () => {
    isAtWork = true;
    return new Promise(() => {});
  });
  await eventually(() => expect(isAtWork).toBe(true));
  const itsStores = open.mock.results.map(({ value }) => (value as IDBOpenDBRequest).result);
  const next = till.inTurn("sale", async () => ids(till));
  closing.change(addBill("last"));
  closing.leaveBehind();
  // The browser does this for a window that is gone.
  for (const store of itsStores) store.close();
  expect(await next).toEqual(["last"]);
  expect(localStorage.length).toBe(0);
});

/** As browsers have them on a safe address: first come, first served. */
function locksOfBrowser() {
  let last: Promise<unknown> = Promise.resolve();
  return {
    request: (_name: string, { signal }: { signal: AbortSignal }, work: () => Promise<unknown>) => {
      const mine = last.then(() => (signal.aborted ? Promise.reject(signal.reason) : work()));
      last = mine.catch(() => {});
      return mine;
    },
  };
}

test.each([
  ["locks", () => vi.stubGlobal("navigator", { locks: locksOfBrowser() })],
  ["tickets", () => {}],
])("a window whose print dialog stays open holds up no other one, with %s", async (_, begin) => {
  begin();
  const till = await openWindow();
  const office = await openWindow();
  let limit: AbortSignal | undefined;
  const call = till.inTurn("news", async () => {
    limit = till.callLimit(600_000);
    await new Promise((_, fail) => limit?.addEventListener("abort", fail));
  });
  call.catch(() => {});
  await eventually(() => expect(limit).toBeDefined());
  const atOffice = office.inTurn("news", async () => "taken in");
  const events: string[] = [];
  const next = till.inTurn("news", async () => events.push("next turn"));
  till.change(addBill("new"));
  await till.standStill(() => events.push(`dialog, ${limit?.aborted ? "nothing" : "the turn"} held`));
  expect(await atOffice).toBe("taken in");
  await next;
  expect(events).toEqual(["dialog, nothing held", "next turn"]);
});

test("a store that another window holds is told after a while, and the bill is saved once it is free", async () => {
  const till = await openWindow();
  till.change(addBill("first"));
  await till.whenSaved();
  let isHeld = true;
  const request = indexedDB.open("QuenvoDocumentsDB");
  await new Promise((opened) => request.addEventListener("success", opened));
  const rows = request.result.transaction("rows", "readwrite").objectStore("rows");
  const hold = () => isHeld && rows.count().addEventListener("success", hold);
  hold();

  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  till.change(addBill("second"));
  const outcome = till.whenSaved();
  await vi.advanceTimersByTimeAsync(10_000);
  vi.useRealTimers();
  expect(await outcome).toMatchObject({ saved: false });
  isHeld = false;
  expect(await till.whenSaved()).toEqual({ saved: true });
  expect(ids(await openWindow())).toEqual(["second", "first"]);
});

test("what one window has sent and another has changed again meanwhile still waits to be sent", async () => {
  const till = await openWindow();
  const office = await openWindow();
  till.change((shop) => {
    shop.unsent = { table1: "first", table2: "first" };
  });
  await till.whenSaved();
  await office.catchUp();
  office.change((shop) => {
    shop.unsent!.table1 = "second";
  });
  till.change((shop) => {
    shop.unsent = {};
  });
  await Promise.all([till.whenSaved(), office.whenSaved()]);
  await till.catchUp();
  expect(till.read().unsent).toEqual({ table1: "second" });
});

const seed = Number(process.env.SEED ?? Date.now() % 1_000_000);
test.each([seed, seed + 1, seed + 2, seed + 3])(
  "windows end with the same books, whatever they do (SEED=%i)",
  async (start) => {
    let state = start;
    const dice = (sides: number) => {
      state = (state * 48271 + 11) % 2147483647;
      return state % sides;
    };
    const windows = [await openWindow(), await openWindow(), await openWindow()];
    const alive = new Set<string>();
    let pieces = 0;
    for (let step = 0; step < 150; step++) {
      const window = windows[dice(3)]!;
      const own = ids(window).filter((id) => alive.has(id));
      const some = own[dice(own.length || 1)];
      window.change((shop) => {
        const what = dice(8);
        if (what === 0 && some) {
          shop.bills = shop.bills.filter(({ id }) => id !== some);
          alive.delete(some);
        } else if (what === 1 && some) shop.bills.find(({ id }) => id === some)!.total += 1;
        else if (what === 2) shop.bills.reverse();
        else if (what === 3) {
          shop.stock.rice ??= { id: "rice", availableQty: 0 };
          shop.stock.rice.availableQty += 1;
          pieces += 1;
        } else if (what === 4) shop.stock[`s${dice(400)}`] = { id: "x", availableQty: 1, name: `${step}` };
        else {
          const bills = Array.from({ length: what === 5 ? 90 : 1 }, (_, at) => ({ id: `b${step}_${at}`, total: 0 }));
          for (const { id } of bills) alive.add(id);
          shop.bills.splice([0, shop.bills.length, dice(shop.bills.length + 1)][dice(3)]!, 0, ...bills);
        }
      });
      if (dice(3) === 0) await window.whenSaved();
      if (dice(9) === 0) windows[dice(3)] = await window.whenSaved().then(() => openWindow());
    }
    await Promise.all(windows.map((window) => window.whenSaved()));
    const reopened = await openWindow();
    for (const window of windows) await eventually(() => expect(window.read()).toEqual(reopened.read()));
    expect(ids(reopened).sort()).toEqual([...alive].sort());
    expect(reopened.read().stock.rice?.availableQty ?? 0).toBe(pieces);
  },
);

test("a full store is told, keeps the bill readable, and the bill is saved once there is room", async () => {
  const window = await openWindow();
  const troubles: (string | null)[] = [];
  window.onSavingTrouble(() => troubles.push(window.savingTrouble()));
  const makeRoom = fillDisk();
  window.change(addBill("while full"));
  expect(await window.whenSaved()).toEqual({ saved: false, reason: expect.stringContaining("full") });
  expect(ids(window)).toEqual(["while full"]);
  expect(ids(await openWindow())).toEqual([]);

  makeRoom();
  await eventually(() => expect(window.savingTrouble()).toBeNull());
  expect(troubles).toEqual([expect.stringContaining("full"), null]);
  expect(ids(await openWindow())).toEqual(["while full"]);
});

test("unreadable books are set aside before anything replaces them", async () => {
  const damaged = ['{"bills":[{"id":"b1"', '{"bills":"none"}', "[1]"];
  for (const text of damaged) {
    localStorage.setItem(key, text);
    const window = await openWindow();
    expect(window.read()).toEqual(blank());
    window.change(addBill("after"));
    await window.whenSaved();
    window.safeStorage.removeItem(key);
    await window.whenSaved();
  }
  const window = await openWindow();
  const aside = ["_damaged", "_damaged_2", "_damaged_3"].map((end) => window.safeStorage.getItem(`${key}${end}`));
  expect(aside).toEqual(damaged);

  window.safeStorage.setItem("quenvo_small_v1", "{oops");
  expect(window.readJson("quenvo_small_v1", "blank")).toBe("blank");
  expect(window.safeStorage.getItem("quenvo_small_v1_damaged")).toBe("{oops");
});

test("what a closing window could not save comes with the next one, and counts once", async () => {
  const office = await openWindow();
  office.replace({ ...blank(), stock: { rice: { id: "rice", availableQty: 10 } } });
  await office.whenSaved();
  const sell = (window: Window, id: string) =>
    window.change((shop) => {
      addBill(id)(shop);
      shop.stock.rice!.availableQty -= 1;
    });

  // This window dies in the middle of a save that succeeds, with one more bill behind it.
  const till = await openWindow();
  sell(till, "underway");
  const saving = till.whenSaved();
  await eventually(() => expect(JSON.stringify(leftBy(till))).toContain("underway"));
  sell(till, "behind");
  till.leaveBehind();
  const left = [...Array(localStorage.length).keys()]
    .map((at) => localStorage.key(at)!)
    .find((name) => /unsaved/.test(name))!;
  const text = localStorage.getItem(left)!;
  await saving;
  localStorage.setItem(left, text);

  const next = await openWindow();
  expect(ids(next)).toEqual(["behind", "underway"]);
  expect(next.read().stock.rice!.availableQty).toBe(8);
  expect(localStorage.getItem(left)).toBeNull();
  await eventually(() => expect(till.read()).toEqual(next.read()));
});

test("a page whose books the next version has taken over asks to be reloaded, and each of its changes counts once there", async () => {
  // A word from the windows of other tests would open the books again, just when they are handed over.
  vi.stubGlobal("BroadcastChannel", undefined);
  const old = await openWindow();
  old.change((shop) => {
    shop.stock.rice = { id: "rice", availableQty: 10 };
  });
  await old.whenSaved();
  const browser = indexedDB;
  const open = (name: string, version?: number) => browser.open(name, version === 2 ? 3 : version);
  vi.stubGlobal("indexedDB", { open });
  const next = await openWindow();
  vi.stubGlobal("indexedDB", browser);

  for (let sold = 1; sold <= 3; sold++) {
    old.change((shop) => {
      addBill(`b${sold}`)(shop);
      shop.stock.rice!.availableQty -= 1;
    });
    expect(await old.whenSaved()).toMatchObject({ saved: false, reason: expect.stringContaining("Reload this page") });
    // The second one is still where it was left when the third comes.
    if (sold === 2) continue;
    next.lookForLeftovers();
    await next.catchUp();
  }
  expect(old.isPageOutdated()).toBe(true);
  expect(ids(next)).toEqual(["b3", "b2", "b1"]);
  expect(next.read().stock.rice!.availableQty).toBe(7);
});

test("of a list of years a closing window leaves only what is new, and the next one puts it in its place", async () => {
  const openLedger = () =>
    openTestWindow(async () => {
      const { addTo, defineRecordList } = await import("../books/recordList.ts");
      const { leaveBehind } = await import("./steps.ts");
      const list = defineRecordList<{ id: string }>({ prefix: "ledger_", backup: "shop", reset: "never" });
      return { list, leaveBehind, add: (id: string) => addTo(list, "biz", [{ id }]) };
    });
  const years = Array.from({ length: 3000 }, (_, at) => ({ id: `entry${at}` }));
  const first = await openLedger();
  first.list.replace("biz", years);
  await first.whenSaved();
  const makeRoom = fillDisk();
  first.add("paid");
  await first.whenSaved();
  first.leaveBehind();
  expect(localStorage.getItem(localStorage.key(0)!)!.length).toBeLessThan(500);

  makeRoom();
  const next = await openLedger();
  expect(next.list.read("biz")).toEqual([...years, { id: "paid" }]);
});

function leftBy(window: Window): unknown {
  window.leaveBehind();
  return [...Array(localStorage.length).keys()].map((at) => localStorage.getItem(localStorage.key(at)!));
}
