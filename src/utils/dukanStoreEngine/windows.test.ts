/** Two windows of one counter book at the same moment, before either has heard of the other. */
import { expect, test } from "vitest";
import { sumOf } from "../../shared/money.ts";
import { eventually } from "../../shared/testEventually.ts";
import { fillDisk, newBrowser, openTestWindow } from "../documents/testBrowser.ts";

const shop = "two_windows";
const openWindow = () => openTestWindow(async () => ({ counter: (await import("./index.ts")).DukanStoreEngine }));

test("what both windows void or delete at the same moment is undone once: on the shelf, in the khata, in the drawer", async () => {
  newBrowser();
  const windows = [await openWindow(), await openWindow()] as const;
  const [{ counter }] = windows;
  const meet = async () => {
    await Promise.all(windows.map((window) => window.whenSaved()));
    await eventually(() => expect(windows[1].counter.getState(shop)).toEqual(counter.getState(shop)));
  };
  counter.upsertStockItem({ id: "rice", name: "Rice", price: 40, availableQty: 40 } as never, shop);
  const items = [{ id: "rice", name: "Rice", price: 100, quantity: 3 }];
  const sale = { customerName: "Asha", customerPhone: "9000000001", items, subTotal: 300, gstTotal: 0 };
  const credit = { paymentMode: "UDHAAR", cashPaid: 0, upiPaid: 0, udhaarAmount: 300 } as const;
  const sell = () => counter.addQuickBill({ ...sale, grandTotal: 300, isGstBill: false, ...credit }, shop).id;
  const voided = sell();
  const corrected = sell();
  const binned = sell();
  const [asha] = counter.getState(shop).customers;
  const payment = counter.collectUdhaarPayment(asha!.id, 70, "CASH", "", shop)!;
  const added = counter.addGallaMoneyIn(500, "", "", shop)!;
  await meet();

  for (const { counter: here } of windows) {
    here.voidQuickBill(voided, "wapas", "Owner", shop);
    here.updateQuickBill(corrected, { items: [{ ...items[0]!, quantity: 1 }] }, shop);
    here.softDeleteQuickBill(binned, "Owner", shop);
    here.softDeleteUdhaarPayment(payment.id, "Owner", shop);
    here.deleteGallaMoneyIn(added.id, shop);
  }
  await meet();
  const { stockOverrides, customers, openingCash } = counter.getState(shop);
  expect(stockOverrides.rice!.availableQty).toBe(39);
  expect(customers[0]).toMatchObject({ totalUdhaar: 100, totalUdhaarGiven: 100, totalPaid: 0 });
  expect([openingCash, counter.getSummary(shop).netCashBalance]).toEqual([0, 0]);
});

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
  const sell = ({ counter }: (typeof windows)[number], price: number, cashPaid: number, who = asha) => {
    const items = [{ id: "rice", name: "Rice", price, quantity: 1, gstRate: 0 }];
    const sale = { items, subTotal: price, gstTotal: 0, grandTotal: price, isGstBill: false };
    counter.addQuickBill(
      { ...who, ...sale, paymentMode: "SPLIT", cashPaid, upiPaid: 0, udhaarAmount: price - cashPaid },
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
      // Two people never press in the same millisecond.
      await new Promise((resume) => setTimeout(resume, 2));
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

  // Somebody new gets his first credit in both, and still has one khata that a void finds.
  for (const window of windows) {
    sell(window, 200, 0, { customerName: "Ravi", customerPhone: "9000000002" });
    await new Promise((resume) => setTimeout(resume, 2));
  }
  await meet();
  const ravis = () => counter.getState(shop).customers.filter(({ name }) => name === "Ravi");
  expect(ravis()).toMatchObject([{ totalUdhaar: 400, billHistory: [{}, {}] }]);
  for (const { id } of counter.getState(shop).bills.slice(0, 2)) counter.voidQuickBill(id, "wapas", "Owner", shop);
  expect(ravis()).toMatchObject([{ totalUdhaar: 0, totalUdhaarGiven: 0 }]);
});

test("what one window writes on a khata that the other one puts away, or is paid beyond its dues, is not lost", async () => {
  newBrowser();
  const windows = [await openWindow(), await openWindow()] as const;
  const [{ counter: till }, { counter: office }] = windows;
  const meet = async () => {
    await Promise.all(windows.map((window) => window.whenSaved()));
    await eventually(() => expect(office.getState(shop)).toEqual(till.getState(shop)));
  };
  const giveCredit = (counter: typeof till, amount: number) =>
    counter.addUdhaarDebit({ customerName: "Asha", customerPhone: "9000000001", amount }, shop)!;
  const { id } = giveCredit(till, 100);
  await meet();

  office.softDeleteUdhaarAccount(id, "Owner", shop);
  giveCredit(till, 200);
  await meet();
  till.restoreFromRecycleBin(till.getRecycleBin(shop)[0]!.id, shop);
  await meet();
  expect(till.getState(shop).customers).toMatchObject([{ totalUdhaar: 300, totalUdhaarGiven: 300 }]);

  const items = [{ id: "rice", name: "Rice", price: 80, quantity: 1 }];
  const sale = { items, subTotal: 80, gstTotal: 0, grandTotal: 80, isGstBill: false, customerName: "Asha" };
  const payment = { customerPhone: "9000000001", cashPaid: 0, upiPaid: 0, udhaarAmount: 80 };
  const bill = till.addQuickBill({ ...sale, ...payment, paymentMode: "UDHAAR" }, shop);
  const { id: binId } = till.softDeleteUdhaarAccount(id, "Owner", shop)!;
  await meet();
  till.restoreFromRecycleBin(binId, shop);
  office.voidQuickBill(bill.id, "wapas", "Owner", shop);
  await meet();
  expect(till.getState(shop).customers).toMatchObject([{ totalUdhaar: 300, billHistory: [] }]);

  giveCredit(till, 50);
  office.collectUdhaarPayment(id, 500, "CASH", "", shop);
  await meet();
  expect(till.getState(shop).customers).toMatchObject([{ totalUdhaar: 0, advance: 150 }]);
});

test("credit that one window gives while the other restores a copy from before the customer stays owed", async () => {
  newBrowser();
  const open = () =>
    openTestWindow(async () => ({
      counter: (await import("./index.ts")).DukanStoreEngine,
      restore: (await import("./books.ts")).restoreBooks,
    }));
  const windows = [await open(), await open()] as const;
  const [{ counter: till }, { counter: office, restore }] = windows;
  const meet = async () => {
    await Promise.all(windows.map((window) => window.whenSaved()));
    await eventually(() => expect(office.getState(shop)).toEqual(till.getState(shop)));
  };
  const before = structuredClone(office.getState(shop));
  const giveCredit = (amount: number) =>
    till.addUdhaarDebit({ customerName: "Asha", customerPhone: "9000000001", amount }, shop);
  giveCredit(100);
  const items = [{ id: "rice", name: "Rice", price: 80, quantity: 1 }];
  const sale = { items, subTotal: 80, gstTotal: 0, grandTotal: 80, isGstBill: false, customerName: "Ravi" };
  const payment = { customerPhone: "9000000002", cashPaid: 0, upiPaid: 0, udhaarAmount: 80 };
  const { id } = till.addQuickBill({ ...sale, ...payment, paymentMode: "UDHAAR" }, shop);
  await meet();
  restore(shop, before);
  giveCredit(50);
  // The bill itself went with the restore.
  till.updateQuickBill(id, { items: [{ ...items[0]!, quantity: 2 }] }, shop);
  await meet();
  expect(till.getState(shop).customers).toMatchObject([{ totalUdhaar: 50, totalUdhaarGiven: 50 }]);
});

const openTill = () =>
  openTestWindow(async () => {
    const { DukanStoreEngine: counter } = await import("./index.ts");
    return { counter, ...(await import("../documents/steps.ts")), ...(await import("../documents/exchange.ts")) };
  });

test("what a window left that closed on a full device counts once, though two others have found it", async () => {
  newBrowser();
  const [closing, other] = [await openTill(), await openTill()];
  const sell = ({ counter }: typeof other, price: number) => {
    const items = [{ id: "rice", name: "Rice", price, quantity: 1 }];
    const credit = { paymentMode: "UDHAAR", cashPaid: 0, upiPaid: 0, udhaarAmount: price } as const;
    const sale = { items, subTotal: price, gstTotal: 0, grandTotal: price, isGstBill: false, ...credit };
    counter.addQuickBill({ customerName: "Ravi", customerPhone: "9000000002", ...sale }, shop);
  };
  const makeRoom = fillDisk();
  sell(closing, 2);
  sell(other, 30);
  closing.leaveBehind();
  closing.close();
  const next = await openTill();
  other.lookForLeftovers();
  expect(await other.whenSaved()).toMatchObject({ saved: false });
  sell(other, 400);
  sell(next, 5000);
  makeRoom();
  expect([await next.whenSaved(), await other.whenSaved()]).toEqual([{ saved: true }, { saved: true }]);

  await eventually(() => expect(next.counter.getState(shop)).toEqual(other.counter.getState(shop)));
  const { bills, customers } = next.counter.getState(shop);
  expect(bills).toHaveLength(4);
  expect(customers).toMatchObject([{ totalUdhaar: 5432, billHistory: [{}, {}, {}, {}] }]);
  for (const { id } of bills) next.counter.voidQuickBill(id, "wapas", "Owner", shop);
  expect(next.counter.getState(shop).customers).toMatchObject([{ totalUdhaar: 0, billHistory: [] }]);
});

test("a khata that a closing window took out of the bin stays apart from the customer's newer one, and whole", async () => {
  newBrowser();
  const [closing, other] = [await openTill(), await openTill()];
  const give = (amount: number, customerPhone = "9000000002") =>
    other.counter.addUdhaarDebit({ customerName: "Ravi", customerPhone, amount }, shop)!.id;
  const older = give(1000);
  const payment = other.counter.collectUdhaarPayment(older, 300, "CASH", "", shop)!;
  const { id: binId } = other.counter.softDeleteUdhaarAccount(older, "Owner", shop)!;
  const newer = give(50);
  const namesake = give(7, "9000000003");
  await other.whenSaved();
  await eventually(() => expect(closing.counter.getState(shop)).toEqual(other.counter.getState(shop)));

  const makeRoom = fillDisk();
  closing.counter.restoreFromRecycleBin(binId, shop);
  closing.leaveBehind();
  closing.close();
  makeRoom();
  other.counter.updateUdhaarPayment(payment.id, { amountPaid: 100 }, shop);
  await other.whenSaved();
  const { counter } = await openTill();
  const dues = counter.getState(shop).customers.map(({ id, totalUdhaar }) => [id, totalUdhaar]);
  expect(Object.fromEntries(dues)).toEqual({ [older]: 900, [newer]: 50, [namesake]: 7 });
});
