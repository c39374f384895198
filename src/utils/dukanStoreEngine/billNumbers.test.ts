import { expect, test, vi } from "vitest";
import { eventually } from "../../shared/testEventually.ts";
import { fillDisk, newBrowser, openTestWindow } from "../documents/testBrowser.ts";
import type { NewQuickBill } from "./types.ts";

const openWindow = () =>
  openTestWindow(async () => ({
    ...(await import("./index.ts")).DukanStoreEngine,
    ...(await import("../documents/steps.ts")),
  }));

const onCredit = (customerPhone: string): NewQuickBill => ({
  customerName: "Ramesh",
  customerPhone,
  items: [],
  subTotal: 50,
  gstTotal: 0,
  grandTotal: 50,
  paymentMode: "UDHAAR",
  cashPaid: 0,
  upiPaid: 0,
  udhaarAmount: 50,
  isGstBill: false,
});

test("two windows that ring up before they hear of each other never give two customers one number", async () => {
  newBrowser();
  const first = await openWindow();
  const second = await openWindow();
  const sold = [first, first, second, second].map((window, at) =>
    window.addQuickBill(onCredit(`900000000${at}`), "shop"),
  );
  await Promise.all([first.whenSaved(), second.whenSaved()]);
  await eventually(() => expect(first.getState("shop")).toEqual(second.getState("shop")));

  const { bills, customers, lastBillSequence } = first.getState("shop");
  const numbers = bills.map(({ billNumber }) => billNumber).sort();
  expect(numbers).toEqual(["BILL-1001", "BILL-1002", "BILL-1003", "BILL-1004"]);
  expect(lastBillSequence).toBe(4);
  for (const { id } of sold) {
    const { billNumber, customerPhone } = bills.find((bill) => bill.id === id)!;
    const account = customers.find(({ phone }) => phone === customerPhone)!;
    expect(account.billHistory.map((record) => record.billNumber)).toEqual([billNumber]);
    expect(account.billItemNote).toContain(billNumber);
  }
});

test("a closed window's bill gets a number of its own, also where it is found before the counter's code has come", async () => {
  newBrowser();
  const [till, closing] = [await openWindow(), await openWindow()];
  till.addQuickBill(onCredit("9000000001"), "shop");
  await till.whenSaved();
  const makeRoom = fillDisk();
  closing.addQuickBill(onCredit("9000000001"), "shop");
  await closing.whenSaved();
  closing.leaveBehind();
  closing.close();
  makeRoom();

  vi.resetModules();
  const { openDocuments } = await import("../documents/index.ts");
  await openDocuments(() => import("./books.ts"));
  const { DukanStoreEngine } = await import("./index.ts");
  const { bills, customers } = DukanStoreEngine.getState("shop");
  expect(bills.map(({ billNumber }) => billNumber).sort()).toEqual(["BILL-1001", "BILL-1002"]);
  expect(customers).toMatchObject([{ totalUdhaar: 100 }]);
});
