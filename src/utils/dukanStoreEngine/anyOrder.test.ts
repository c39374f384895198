/** Whatever people do at the counter, and in whatever order: the books say what the surviving records say. */
import { isDeepStrictEqual } from "node:util";
import { afterEach, expect, test } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { phoneKey } from "../../shared/phones.ts";
import { diceOf, seedsOf } from "../../shared/testDice.ts";
import { DukanStoreEngine as counter } from "./index.ts";
import type { QuickBillItem, UdhaarAccount } from "./types.ts";

afterEach(() => setClock());

const people = ["9000000001", "9000000002", "9000000003"].map((customerPhone) => ({
  customerName: "Ramesh",
  customerPhone,
}));
const goods = ["rice", "oil", "soap"];
const fullShelf = 1_000_000;
const toPaise = (amount: number) => Math.round(amount * 100);

test.each(seedsOf(12))("stock, udhaar and drawer equal the surviving records (SEED=%i)", (seed) => {
  const { upTo, pick } = diceOf(seed);
  const shop = `shop-${seed}`;
  let now = Date.parse("2026-12-30T05:00:00Z");
  setClock(() => now);
  counter.setAdminSecurityPin(shop, "4321");
  for (const id of goods) counter.upsertStockItem({ id, name: id, availableQty: fullShelf }, shop);

  const cleared = new Set<string>();
  /** Cash for goods that came back on bills whose own had been cleared before. */
  let paidBack = 0;
  const turn = (id: string, deed: () => unknown) => {
    const sold = () => {
      const one = counter.getState(shop).bills.find((known) => known.id === id && known.approvalStatus !== "REJECTED");
      const goods = one?.items.map(({ name, quantity }) => `${quantity} ${name}`).toSorted();
      return { cash: toPaise(one?.cashPaid ?? 0), goods };
    };
    const before = sold();
    deed();
    const after = sold();
    if (cleared.has(id) && !isDeepStrictEqual(before.goods, after.goods)) paidBack += after.cash - before.cash;
  };
  const shelfMoves: Record<string, number> = {};
  const directCredit: Record<string, number> = {};
  const amount = () => (1 + upTo(60_000)) / 100;
  const person = () => pick(people)!;
  const items = (): QuickBillItem[] =>
    Array.from({ length: 1 + upTo(2) }, () => {
      const id = pick(goods)!;
      return { id, name: id, price: amount(), quantity: 1 + upTo(4), gstRate: pick([0, 5, 18]) };
    });
  const payment = (total: number) => {
    const cashPaid = Math.min(total, amount());
    const udhaarAmount = Math.round((total - cashPaid) * 100) / 100;
    return pick([
      { paymentMode: "CASH" as const, cashPaid: total, upiPaid: 0, udhaarAmount: 0 },
      { paymentMode: "UDHAAR" as const, cashPaid: 0, upiPaid: 0, udhaarAmount: total },
      { paymentMode: "SPLIT" as const, cashPaid, upiPaid: 0, udhaarAmount },
    ])!;
  };
  const bill = () => pick(counter.getState(shop).bills)?.id ?? "none";
  const account = () => pick(counter.getState(shop).customers)?.id ?? "none";
  const repayment = () => pick(counter.getState(shop).udhaarPayments)?.id ?? "none";

  const deeds: (() => unknown)[] = [
    () => {
      const grandTotal = amount();
      const sale = { items: items(), subTotal: grandTotal, gstTotal: 0, grandTotal, isGstBill: false };
      counter.addQuickBill({ ...person(), ...sale, ...payment(grandTotal) }, shop);
    },
    () => {
      const id = bill();
      const changes = { items: items(), isGstBill: upTo(1) === 1, discountAmount: upTo(50) };
      turn(id, () => counter.updateQuickBill(id, changes, shop));
    },
    () => {
      // The fast counter hands a bill's lines back in its own order.
      const one = pick(counter.getState(shop).bills);
      const changes = { items: one?.items.toReversed() ?? [], discountAmount: upTo(50) };
      if (one) turn(one.id, () => counter.updateQuickBill(one.id, changes, shop));
    },
    () => counter.updateQuickBill(bill(), payment(amount()), shop),
    () => counter.updateQuickBill(bill(), person(), shop),
    () => {
      const id = bill();
      turn(id, () => counter.voidQuickBill(id, "Galat bill", "Owner", shop));
    },
    () => {
      const id = bill();
      turn(id, () => counter.unvoidQuickBill(id, "Owner", shop));
    },
    () => counter.softDeleteQuickBill(bill(), "Owner", shop),
    () => counter.restoreFromRecycleBin(pick(counter.getRecycleBin(shop))?.id ?? "none", shop),
    () => counter.collectUdhaarPayment(account(), amount(), pick(["CASH", "UPI"] as const)!, "", shop),
    () => counter.updateUdhaarPayment(repayment(), { amountPaid: amount(), paymentMode: pick(["CASH", "UPI"]) }, shop),
    () => counter.softDeleteUdhaarPayment(repayment(), "Owner", shop),
    () => counter.softDeleteUdhaarAccount(account(), "Owner", shop),
    () => {
      const who = person();
      const credit = amount();
      counter.addUdhaarDebit({ ...who, amount: credit }, shop);
      directCredit[who.customerPhone] = (directCredit[who.customerPhone] ?? 0) + toPaise(credit);
    },
    () => counter.addGallaMoneyIn(upTo(500), "", "Owner", shop),
    () => counter.deleteGallaMoneyIn(pick(counter.getState(shop).moneyInEntries)?.id ?? "none", shop),
    () => {
      const laterDay = new Date(now + upTo(40) * 86_400_000).toISOString();
      counter.addPettyExpense(
        amount(),
        "PETROL",
        "",
        pick(["GALLAH", "UPI"] as const),
        pick([undefined, laterDay]),
        shop,
      );
    },
    () => counter.softDeletePettyExpense(pick(counter.getState(shop).expenses)?.id ?? "none", "Owner", shop),
    () => {
      if (upTo(4) > 0) return;
      counter.clearGallaWithPin(shop, "4321");
      const { bills, expenses, udhaarPayments, moneyInEntries, recycleBin } = counter.getState(shop);
      for (const { id } of [bills, expenses, udhaarPayments, moneyInEntries].flat()) cleared.add(id);
      for (const { originalId } of recycleBin) cleared.add(originalId);
      paidBack = 0;
    },
    // Somebody puts the PC's clock right, or wrong.
    () => {
      now += (upTo(60) - 30) * 3_600_000;
    },
    () => {
      const id = pick(goods)!;
      const pieces = upTo(20) - 10;
      counter.adjustStockItem(counter.getState(shop).stockOverrides[id]!, pieces, shop);
      shelfMoves[id] = (shelfMoves[id] ?? 0) + pieces;
    },
  ];

  for (let step = 0; step < 300; step++) {
    now += upTo(2);
    pick(deeds)!();
    const books = counter.getState(shop);
    const counted = books.bills.filter(({ approvalStatus }) => approvalStatus !== "REJECTED");

    for (const id of goods) {
      const sold = counted.flatMap((one) => one.items.filter((item) => item.id === id));
      const left = sold.reduce((sum, item) => sum - item.quantity, fullShelf + (shelfMoves[id] ?? 0));
      expect(books.stockOverrides[id]!.availableQty, `${id} after step ${step}`).toBe(left);
    }

    const binned = books.recycleBin.filter(({ originalType }) => originalType === "UDHAAR_DEBIT");
    const accounts = [...books.customers, ...binned.map(({ payload }) => payload as UdhaarAccount)];
    for (const { customerPhone } of people) {
      const own = accounts.filter(({ phone }) => phoneKey(phone) === customerPhone);
      const credit = counted.filter((one) => one.customerPhone === customerPhone);
      const repaid = books.udhaarPayments.filter(({ customerId }) => own.some(({ id }) => id === customerId));
      const due =
        credit.reduce((sum, one) => sum + toPaise(one.udhaarAmount), directCredit[customerPhone] ?? 0) -
        repaid.reduce((sum, one) => sum + toPaise(one.amountPaid), 0);
      const balance = own.reduce((sum, one) => sum + toPaise(one.totalUdhaar) - toPaise(one.advance ?? 0), 0);
      expect(balance, `${customerPhone} after step ${step}`).toBe(due);
    }

    const isInDrawer = ({ id }: { id: string }) => !cleared.has(id);
    const cash = [
      ...counted.filter(isInDrawer).map((one) => one.cashPaid),
      ...books.moneyInEntries.filter(isInDrawer).map((one) => one.amount),
      ...books.udhaarPayments
        .filter((one) => isInDrawer(one) && one.paymentMode === "CASH")
        .map((one) => one.amountPaid),
      ...books.expenses.filter((one) => isInDrawer(one) && one.paymentSource === "GALLAH").map((one) => -one.amount),
    ];
    const drawer = cash.reduce((sum, one) => sum + toPaise(one), paidBack);
    expect(toPaise(counter.getSummary(shop).netCashBalance), `drawer after step ${step}`).toBe(drawer);
  }
});
