/** Two tills of one shop write on, each before it has heard of the other, and one of them may die: nothing is lost or counted twice. */
import { expect, test, vi } from "vitest";
import { sumOf } from "../../shared/money.ts";
import { diceOf, seedsOf } from "../../shared/testDice.ts";
import { eventually } from "../../shared/testEventually.ts";
import { newBrowser, openTestWindow } from "../documents/testBrowser.ts";
import type { DukanState, QuickBill, UdhaarAccount } from "./types.ts";

const openTill = () =>
  openTestWindow(async () => {
    const { DukanStoreEngine: counter } = await import("./index.ts");
    const { leaveBehind } = await import("../documents/exchange.ts");
    return { counter, leaveBehind };
  });
type Counter = Awaited<ReturnType<typeof openTill>>["counter"];

const mobiles = ["9000000001", "9000000002", "9000000003"];
const fullShelf = 100_000;

test.each(seedsOf(3))("the books say what both tills have written (SEED=%i)", { timeout: 120_000 }, async (seed) => {
  newBrowser();
  const { upTo, pick } = diceOf(seed);
  const shop = `tills-${seed}`;
  const tills = [await openTill(), await openTill()];
  const meet = async () => {
    await Promise.all(tills.map(({ whenSaved }) => whenSaved()));
    await eventually(() => expect(tills[1]!.counter.getState(shop)).toEqual(tills[0]!.counter.getState(shop)));
    return tills[0]!.counter;
  };
  tills[0]!.counter.upsertStockItem({ id: "rice", name: "Rice", availableQty: fullShelf }, shop);
  await meet();

  /** Given without a bill. */
  const credit: Record<string, number> = {};
  const amount = () => (4 + upTo(600)) / 4;
  const rice = (price: number) => [{ id: "rice", name: "Rice", price, quantity: 1 + upTo(3) }];
  const work = (counter: Counter, touched: Set<string>) => {
    const books = counter.getState(shop);
    /** Two people do not correct the same record in the same moment. */
    const one = <T extends { id: string }>(list: readonly T[]) => {
      const { id = "none" } = pick(list.filter((record) => !touched.has(record.id))) ?? {};
      touched.add(id);
      return id;
    };
    const deeds: (() => unknown)[] = [
      () => {
        const [price, paymentMode] = [amount(), pick(["CASH", "UPI", "UDHAAR"] as const)!];
        const paid = (mode: string) => (mode === paymentMode ? price : 0);
        const payment = { cashPaid: paid("CASH"), upiPaid: paid("UPI"), udhaarAmount: paid("UDHAAR"), paymentMode };
        const sale = { items: rice(price), subTotal: price, gstTotal: 0, grandTotal: price, isGstBill: false };
        counter.addQuickBill({ customerName: "Ravi", customerPhone: pick(mobiles)!, ...sale, ...payment }, shop);
      },
      () => counter.voidQuickBill(one(books.bills), "wapas", "Owner", shop),
      () => counter.unvoidQuickBill(one(books.bills), "Owner", shop),
      () => counter.softDeleteQuickBill(one(books.bills), "Owner", shop),
      () => counter.restoreFromRecycleBin(one(books.recycleBin), shop),
      () => {
        const paymentMode = pick(["CASH", "UDHAAR"] as const)!;
        counter.updateQuickBill(one(books.bills), { items: rice(amount()), paymentMode }, shop);
      },
      () => counter.collectUdhaarPayment(pick(books.customers)?.id ?? "none", amount(), "CASH", "", shop),
      () => counter.updateUdhaarPayment(one(books.udhaarPayments), { amountPaid: amount() }, shop),
      () => counter.softDeleteUdhaarPayment(one(books.udhaarPayments), "Owner", shop),
      () => counter.softDeleteUdhaarAccount(one(books.customers), "Owner", shop),
      () => {
        const [customerPhone, given] = [pick(mobiles)!, amount()];
        counter.addUdhaarDebit({ customerName: "Ravi", customerPhone, amount: given }, shop);
        credit[customerPhone] = (credit[customerPhone] ?? 0) + given;
      },
      () => counter.addGallaMoneyIn(1 + upTo(500), "", "Owner", shop),
      () => counter.addPettyExpense(amount(), "PETROL", "", "GALLAH", undefined, shop),
    ];
    pick(deeds)!();
  };

  for (let round = 0; round < 25; round++) {
    const touched = new Set<string>();
    const dying = upTo(7);
    for (const [at, till] of tills.entries()) {
      const disk = at === dying ? vi.spyOn(IDBObjectStore.prototype, "put").mockImplementation(refuse) : undefined;
      for (let deed = 0; deed <= upTo(2); deed++) work(till.counter, touched);
      if (!disk) continue;
      await till.whenSaved();
      till.leaveBehind();
      disk.mockRestore();
      tills[at] = await openTill();
    }
    const counter = await meet();
    expectBooksToFit(counter.getState(shop), credit, `after round ${round}`);
  }
});

const refuse = () => {
  throw new DOMException("full", "QuotaExceededError");
};

function expectBooksToFit(books: DukanState, credit: Record<string, number>, when: string): void {
  const binned = <T>(type: string) =>
    books.recycleBin.filter(({ originalType }) => originalType === type).map(({ payload }) => payload as T);
  const all = [...books.bills, ...binned<QuickBill>("BILL")];
  expect(new Set(all.map(({ billNumber }) => billNumber)).size, `numbers ${when}`).toBe(all.length);

  const counted = books.bills.filter(({ approvalStatus }) => approvalStatus !== "REJECTED");
  const sold = sumOf(counted, ({ items }) => sumOf(items, ({ quantity }) => quantity));
  expect(books.stockOverrides.rice!.availableQty, `shelf ${when}`).toBe(fullShelf - sold);

  const accounts = [...books.customers, ...binned<UdhaarAccount>("UDHAAR_DEBIT")];
  for (const mobile of mobiles) {
    const own = accounts.filter(({ phone }) => phone === mobile);
    const bought = counted.filter(({ customerPhone }) => customerPhone === mobile);
    const repaid = books.udhaarPayments.filter(({ customerPhone }) => customerPhone === mobile);
    expect(
      sumOf(own, ({ totalUdhaar, advance = 0 }) => totalUdhaar - advance),
      `khata ${when}`,
    ).toBe(
      (credit[mobile] ?? 0) +
        sumOf(bought, ({ udhaarAmount }) => udhaarAmount) -
        sumOf(repaid, ({ amountPaid }) => amountPaid),
    );
  }
  expect(
    books.customers.filter(({ totalUdhaar, advance = 0 }) => totalUdhaar > 0 && advance > 0),
    when,
  ).toEqual([]);
}
