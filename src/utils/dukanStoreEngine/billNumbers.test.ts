import { expect, test } from "vitest";
import { eventually } from "../../shared/testEventually.ts";
import { newBrowser, openTestWindow } from "../documents/testBrowser.ts";
import type { NewQuickBill } from "./types.ts";

const openWindow = () => openTestWindow(async () => (await import("./index.ts")).DukanStoreEngine);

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
