/** Two tills of one shop write on, each before it has heard of the other, and one of them may die: nothing is lost or counted twice. */
import { expect, test } from "vitest";
import { sumOf } from "../../shared/money.ts";
import { diceOf, seedsOf } from "../../shared/testDice.ts";
import { eventually } from "../../shared/testEventually.ts";
import { fillDisk, newBrowser, openTestWindow } from "../documents/testBrowser.ts";
import type { DukanState, QuickBill, UdhaarAccount } from "./types.ts";

const openTill = () =>
  openTestWindow(async () => {
    const { DukanStoreEngine: counter } = await import("./index.ts");
    const { leaveBehind } = await import("../documents/steps.ts");
    const { lookForLeftovers } = await import("../documents/exchange.ts");
    const { catchUp } = await import("../documents/keeper.ts");
    return { counter, leaveBehind, lookForLeftovers, catchUp };
  });
type Counter = Awaited<ReturnType<typeof openTill>>["counter"];

const mobiles = ["9000000001", "9000000002", "9000000003"];
const fullShelf = 100_000;

test.each(seedsOf(3))("the books say what both tills have written (SEED=%i)", async (seed) => {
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

  const workAt = async (at: number, touched: Set<string>) => {
    for (let deed = 0; deed <= upTo(2); deed++) work(tills[at]!.counter, touched);
    await tills[at]!.whenSaved();
  };
  /** Closed before its last changes were on disk; the next window finds them, and may not be able to save them either. */
  const reopen = async (at: number) => {
    tills[at]!.leaveBehind();
    tills[at]!.close();
    tills[at] = await openTill();
  };
  const hear = async (at: number) => {
    tills[at]!.lookForLeftovers();
    await tills[at]!.catchUp();
  };

  for (let round = 0; round < 25; round++) {
    const touched = new Set<string>();
    const event = upTo(9);
    if (event <= 1) {
      const makeRoom = fillDisk();
      await workAt(event, touched);
      await reopen(event);
      makeRoom();
      await workAt(1 - event, touched);
    } else if (event === 2) {
      const makeRoom = fillDisk();
      for (let deeds = upTo(4); deeds >= 0; deeds--) {
        const at = upTo(1);
        await workAt(at, touched);
        if (upTo(2) === 0) await reopen(at);
        if (upTo(2) === 0) await hear(1 - at);
      }
      makeRoom();
    } else if (event === 3) {
      tills.push(await openTill());
      work(tills[2]!.counter, touched);
      tills[2]!.leaveBehind();
      tills.pop()!.close();
      await Promise.all([hear(0), hear(1)]);
    } else {
      await Promise.all([workAt(0, touched), workAt(1, touched)]);
    }
    const counter = await meet();
    expectBooksToFit(counter.getState(shop), credit, `after round ${round}`);
  }
});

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
