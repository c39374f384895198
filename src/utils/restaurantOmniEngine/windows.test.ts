/** Two windows of one counter that work at the same moment, before either has heard of the other. */
import { beforeEach, expect, test } from "vitest";
import { sumOf } from "../../shared/money.ts";
import { eventually } from "../../shared/testEventually.ts";
import { newBrowser, openTestWindow } from "../documents/testBrowser.ts";
import { line } from "./testRestaurant.ts";

const shop = "two_windows";

/**
 * The engines are imported inside the callback, so that they load while the window is being opened
 * and not once for the whole test.
 */
const openWindow = () =>
  openTestWindow(async () => {
    const { RestaurantOmniEngine: restaurant } = await import("./index.ts");
    const { DukanStoreEngine: counter } = await import("../dukanStoreEngine/index.ts");
    return { counter, restaurant, table: () => restaurant.getTables(shop).find(({ id }) => id === "T5")! };
  });
type Window = Awaited<ReturnType<typeof openWindow>>;

let till: Window;
let office: Window;
// Each test starts with one dal at 200 on T5, ordered at the till. Waiting for the office to show
// it matters: otherwise the office could act on a table it still believes empty.
beforeEach(async () => {
  newBrowser();
  [till, office] = [await openWindow(), await openWindow()];
  till.restaurant.sendKotToKitchen(shop, "T5", [line("dal", 200)]);
  await till.whenSaved();
  await eventually(() => expect(office.table().activeItems).toHaveLength(1));
});

/**
 * Both windows save first, then their restaurant books must become equal. An assertion made before
 * that could see only one window's half.
 */
const meet = async () => {
  await Promise.all([till.whenSaved(), office.whenSaved()]);
  await eventually(() => expect(till.restaurant.getState(shop)).toEqual(office.restaurant.getState(shop)));
};

test("what both order for one table is on its bill", async () => {
  till.restaurant.sendKotToKitchen(shop, "T5", [line("naan", 40, 2)]);
  office.restaurant.sendKotToKitchen(shop, "T5", [line("kulfi", 60)]);
  await meet();
  expect(
    till
      .table()
      .activeItems.map(({ name, qty }) => `${name}×${qty}`)
      .sort(),
  ).toEqual(["dal×1", "kulfi×1", "naan×2"]);
  // 200 for the dal, 2 × 40 for the naan and 60 for the kulfi make 340.
  expect(till.restaurant.settleTableBill(shop, "T5", "CASH").grossTotal).toBe(340);
});

test("a table settled in one window is free, also when the other was just ordering for it", async () => {
  till.restaurant.settleTableBill(shop, "T5", "CASH");
  // Nothing is awaited between these two calls, so the office orders while it has not yet heard of
  // the settlement.
  office.restaurant.sendKotToKitchen(shop, "T5", [line("kulfi", 60)]);
  await meet();
  // The dal left with the bill of 200; the kulfi alone occupies the table anew.
  expect(till.table()).toMatchObject({ status: "OCCUPIED", activeItems: [{ name: "kulfi", qty: 1 }] });
  expect(till.restaurant.getBills(shop)).toMatchObject([{ grossTotal: 200 }]);
});

test("credit and repayments that both book for one diner stand once in the restaurant's and the counter's khata", async () => {
  const guest = { customerName: "Asha", customerPhone: "9000000003" };
  till.restaurant.settleTableBill(shop, "T5", "UDHAAR", guest);
  await meet();
  const windows = [till, office].entries();
  // The loop awaits nothing, so the second window books without the first one's news. The till
  // adds 100 on T1, the office 200 on T2, and each takes a repayment of 30.
  for (const [at, { restaurant }] of windows) {
    const table = `T${at + 1}`;
    restaurant.sendKotToKitchen(shop, table, [line("dal", 100 * (at + 1))]);
    restaurant.settleTableBill(shop, table, "UDHAAR", guest);
    restaurant.recordKhataPayment(shop, restaurant.getKhataCustomers(shop)[0]!.id, 30);
  }
  await meet();
  // The 200 from T5, both new credits and both repayments give 440.
  const due = 200 + 100 + 200 - 2 * 30;
  for (const { restaurant, counter } of [till, office]) {
    expect(restaurant.getKhataCustomers(shop)).toMatchObject([{ totalUdhaar: due }]);
    expect(counter.getState(shop).customers).toMatchObject([{ totalUdhaar: due }]);
  }
  // The next movement starts from the same figures.
  office.restaurant.recordKhataPayment(shop, office.restaurant.getKhataCustomers(shop)[0]!.id, 40);
  expect(office.counter.getState(shop).customers).toMatchObject([{ totalUdhaar: due - 40 }]);
});

/**
 * The seed stands in the test's title, so a failing run can be repeated through SEED. Zero counts
 * as not set and falls back to the clock.
 */
const seed = Number(process.env.SEED) || Date.now() % 1_000_000;
test(`whatever both do at once, each plate is on a table or on a bill, and both khatas agree (SEED=${seed})`, async () => {
  let state = seed;
  // Answers a whole number from 0 up to and including `most`. Once the state is below the modulus,
  // its product stays under 2^53 and is therefore exact.
  const upTo = (most: number) => {
    state = (state * 48_271 + 11) % 2_147_483_647;
    return state % (most + 1);
  };
  const guest = { customerName: "Asha", customerPhone: "9000000003" };
  const plates = (orders: readonly (readonly { qty: number }[])[]) => sumOf(orders.flat(), ({ qty }) => qty);
  // Starts at one for the dal that `beforeEach` has already ordered.
  let ordered = 1;
  for (let round = 0; round < 40; round++) {
    // A person settles in one window while the other goes on ordering.
    const settling = upTo(3);
    // With `settling` at 0 the till settles, with 1 the office, and with 2 or 3 nobody does. A
    // window that is not settling orders in four of five cases, and otherwise repays 5 if more
    // than 10 is owed.
    for (const [at, { restaurant }] of [till, office].entries()) {
      const table = `T${1 + upTo(2)}`;
      const [account] = restaurant.getKhataCustomers(shop);
      const isServed = restaurant.getTables(shop).find(({ id }) => id === table)!.activeItems.length > 0;
      if (settling === at) {
        if (isServed) restaurant.settleTableBill(shop, table, upTo(1) ? "CASH" : "UDHAAR", guest);
      } else if (upTo(4) > 0) {
        restaurant.sendKotToKitchen(shop, table, [line(["dal", "naan"][upTo(1)]!, 10 + upTo(9))]);
        ordered += 1;
      } else if (account && account.totalUdhaar > 10) restaurant.recordKhataPayment(shop, account.id, 5);
    }
    await meet();
    const { tables, bills, khataCustomers } = till.restaurant.getState(shop);
    // Settling moves plates from a table to a bill, so the sum of both must equal what was
    // ordered. A lost order makes it too small, one booked twice too large.
    expect(plates([...tables.map((slot) => slot.activeItems), ...bills.map(({ items }) => items)])).toBe(ordered);
    const dues = [khataCustomers, till.counter.getState(shop).customers].map((accounts) =>
      sumOf<{ totalUdhaar: number }>(accounts, ({ totalUdhaar }) => totalUdhaar),
    );
    expect(dues[0]).toBe(dues[1]);
  }
});
