/** Two windows of one counter book at the same moment, before either has heard of the other. */
import { expect, test } from "vitest";
import { sumOf } from "../../shared/money.ts";
import { eventually } from "../../shared/testEventually.ts";
import { newBrowser, openTestWindow } from "../documents/testBrowser.ts";

const shop = "two_windows";
const openWindow = () => openTestWindow(async () => ({ counter: (await import("./index.ts")).DukanStoreEngine }));

test("both windows' bills, repayments and stock count once in the customer's khata, the drawer and on the shelf", async () => {
  newBrowser();
  const windows = [await openWindow(), await openWindow()] as const;
  const meet = async () => {
    await Promise.all(windows.map((window) => window.whenSaved()));
    const [till, office] = windows.map(
      ({ counter }) =>
        () =>
          counter.getState(shop),
    );
    await eventually(() => expect(till!()).toEqual(office!()));
  };
  const asha = { customerName: "Asha", customerPhone: "9000000001" };
  const sell = ({ counter }: (typeof windows)[number], price: number, cashPaid: number) => {
    const items = [{ id: "rice", name: "Rice", price, quantity: 1, gstRate: 0 }];
    const sale = { items, subTotal: price, gstTotal: 0, grandTotal: price, isGstBill: false };
    counter.addQuickBill(
      { ...asha, ...sale, paymentMode: "SPLIT", cashPaid, upiPaid: 0, udhaarAmount: price - cashPaid },
      shop,
    );
  };
  windows[0].counter.upsertStockItem({ id: "rice", name: "Rice", availableQty: 100 }, shop);
  sell(windows[0], 500, 0);
  await meet();

  for (let round = 1; round <= 5; round++) {
    for (const [at, window] of windows.entries()) {
      sell(window, 100 * round + at, 10);
      window.counter.collectUdhaarPayment(window.counter.getState(shop).customers[0]!.id, 90, "CASH", "", shop);
      window.counter.addPettyExpense(5, "PETROL", "", "GALLAH", undefined, shop);
    }
    await meet();
  }
  const { counter } = windows[0];
  const { customers, bills, stockOverrides } = counter.getState(shop);
  expect(bills).toHaveLength(11);
  expect(new Set(bills.map(({ billNumber }) => billNumber)).size).toBe(11);
  expect(customers).toHaveLength(1);
  expect(customers[0]!.totalUdhaar).toBe(sumOf(bills, ({ udhaarAmount }) => udhaarAmount) - 10 * 90);
  expect(customers[0]!.billHistory).toHaveLength(11);
  expect(stockOverrides.rice!.availableQty).toBe(100 - 11);
  expect(counter.getSummary(shop).netCashBalance).toBe(10 * (10 + 90 - 5));
});
