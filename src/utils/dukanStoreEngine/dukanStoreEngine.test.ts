import { afterEach, beforeEach, describe, expect, test } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { readQuantity } from "../../shared/units.ts";
import { storeAuthSession } from "../apiBase.ts";
import { writeJson } from "../documents/index.ts";
import { safeStorage } from "../safeStorage.ts";
import { DukanStoreEngine as counter } from "./index.ts";
import type { NewQuickBill, QuickBillItem } from "./types.ts";

let shop: string;
beforeEach(() => {
  shop = newId("shop");
  counter.setActiveTenant(shop);
});
afterEach(() => {
  setClock();
  safeStorage.clear();
});

const line = (id: string, price: number, quantity = 1, gstRate = 0): QuickBillItem => ({
  id,
  name: id,
  price,
  quantity,
  gstRate,
});
const sale = (grandTotal: number, more: Partial<NewQuickBill> = {}): NewQuickBill => ({
  customerName: "Ramesh",
  customerPhone: "9000000001",
  items: [line("rice", grandTotal)],
  subTotal: grandTotal,
  gstTotal: 0,
  grandTotal,
  paymentMode: "CASH",
  cashPaid: grandTotal,
  upiPaid: 0,
  udhaarAmount: 0,
  isGstBill: false,
  ...more,
});
const onCredit = (grandTotal: number, more: Partial<NewQuickBill> = {}) =>
  sale(grandTotal, { paymentMode: "UDHAAR", cashPaid: 0, udhaarAmount: grandTotal, ...more });
const accounts = () => counter.getState().customers.map(({ name, phone, totalUdhaar }) => [name, phone, totalUdhaar]);
const due = () => counter.getState().customers[0]?.totalUdhaar;

describe("bill numbers", () => {
  test("begin at 1001 and are never used again, not even after a deletion", () => {
    const third = [1, 2, 3].map(() => counter.addQuickBill(sale(10)))[2]!;
    counter.softDeleteQuickBill(third.id);
    expect([third.billNumber, counter.addQuickBill(sale(10)).billNumber]).toEqual(["BILL-1003", "BILL-1004"]);
  });

  test("go on after the bills of books that never counted them", () => {
    const bills = Array.from({ length: 5 }, (_, at) => ({ ...sale(10), id: `b${at}`, items: undefined }));
    writeJson("zr_old_shop_dukan_store_v1", {
      bills,
      expenses: "damaged",
      stockOverrides: { rice: null, oil: { id: "oil", availableQty: 4 }, bidi: { id: "bidi", name: 555 } },
      customers: [null, { id: "a", phone: 9826041200, totalUdhaar: 30, totalPaid: 20 }],
    });
    expect(counter.addQuickBill(sale(10), "old/shop").billNumber).toBe("BILL-1006");
    expect(counter.updateQuickBill("b0", { customerName: "Sita" }, "old_shop")?.grandTotal).toBe(10);
    const books = counter.getState("old_shop");
    expect([books.bills.length, books.expenses, books.customers[0]?.totalUdhaarGiven]).toEqual([6, [], 50]);
    expect(counter.getSummary("old_shop")).toMatchObject({ todaySales: 10, totalUdhaar: 30, stockCount: 2 });
    expect(books.stockOverrides.oil).toMatchObject({ name: "oil", category: "General", availableQty: 4 });
    expect([books.stockOverrides.bidi!.name, books.customers[0]!.phone]).toEqual(["555", "9826041200"]);
  });
});

test("a bill never books more than it comes to", () => {
  counter.addQuickBill(sale(100, { paymentMode: "SPLIT", cashPaid: 500, upiPaid: 20 }));
  counter.addQuickBill(onCredit(100, { cashPaid: 40 }));
  expect(counter.getSummary()).toMatchObject({ netCashBalance: 140, netUpiBalance: 0, totalUdhaar: 60 });
});

describe("a correction", () => {
  test.each([
    [
      "two rates share the discount",
      { items: [line("a", 100, 1, 18), line("b", 100, 1, 5)], discountAmount: 20, isGstBill: true },
      [200.7, 200.7, 0, 0],
    ],
    ["a discount beyond the goods leaves nothing to pay", { discountAmount: 900 }, [0, 0, 0, 0]],
    ["cash never exceeds the bill", { paymentMode: "SPLIT", cashPaid: 900, upiPaid: 50 }, [500, 500, 0, 0]],
    [
      "UPI pays what cash leaves, to the paisa",
      { items: [line("a", 487.83)], paymentMode: "SPLIT", cashPaid: 299, upiPaid: 194 },
      [487.83, 299, 188.83, 0],
    ],
    [
      "a split leaves the rest on udhaar",
      { paymentMode: "SPLIT", cashPaid: 100, upiPaid: 150.5 },
      [500, 100, 150.5, 249.5],
    ],
  ] as const)("%s", (_, updates, figures) => {
    const { id } = counter.addQuickBill(sale(500));
    const bill = counter.updateQuickBill(id, updates)!;
    expect([bill.grandTotal, bill.cashPaid, bill.upiPaid, bill.udhaarAmount]).toEqual(figures);
  });

  test("of a name changes neither the total nor what was paid how", () => {
    const partPaid = { cashPaid: 40, udhaarAmount: 60.4, grandTotal: 100.4, subTotal: 100 };
    const { id } = counter.addQuickBill(onCredit(100, partPaid));
    expect(counter.updateQuickBill(id, { customerName: "Ramesh Lal" })).toMatchObject(partPaid);
    expect(due()).toBe(60.4);
    const taxed = counter.addQuickBill(sale(105, { isGstBill: true, isTaxInPrice: true, gstTotal: 5 }));
    expect(counter.updateQuickBill(taxed.id, { items: [line("a", 210, 1, 5)] })?.grandTotal).toBe(210);
    // Asked for in whole rupees: 105 and 5.25 of GST.
    const round = counter.addQuickBill(sale(110, { isGstBill: true, subTotal: 105, gstTotal: 5.25 }));
    expect(counter.updateQuickBill(round.id, { items: [line("a", 105, 3, 5)] })?.grandTotal).toBe(331);
  });

  test("of the customer takes the credit along", () => {
    const { id } = counter.addQuickBill(onCredit(500));
    counter.updateQuickBill(id, { customerName: "Sita", customerPhone: "9000000002" });
    expect(accounts()).toEqual([
      ["Sita", "9000000002", 500],
      ["Ramesh", "9000000001", 0],
    ]);
    // Also between two who share a mobile.
    const sita = counter.getState().customers[0]!.id;
    counter.updateUdhaarAccount(sita, { phone: "9000000001" });
    counter.updateQuickBill(id, { customerPhone: "9000000001" });
    expect(accounts().map(([, , owed]) => owed)).toEqual([500, 0]);
    counter.updateQuickBill(id, { customerName: "Ramesh" });
    expect(accounts().map(([, , owed]) => owed)).toEqual([0, 500]);
    // And to the namesake whose mobile the bill had lacked.
    counter.updateUdhaarAccount(sita, { name: "Ramesh", phone: "9000000003" });
    counter.updateQuickBill(id, { customerPhone: "" });
    counter.updateQuickBill(id, { customerPhone: "9000000003" });
    expect(accounts().map(([, , owed]) => owed)).toEqual([500, 0]);
    // Also where that one has no khata yet.
    counter.updateQuickBill(id, { customerPhone: "" });
    counter.updateQuickBill(id, { customerPhone: "9000000004" });
    expect(accounts()[0]).toEqual(["Ramesh", "9000000004", 500]);
  });
});

describe("udhaar", () => {
  test.each([
    ["correcting its name", (id: string) => void counter.updateQuickBill(id, { customerName: "Ramesh Lal" })],
    [
      "voiding it and taking that back",
      (id: string) => {
        counter.voidQuickBill(id, "Galti");
        counter.unvoidQuickBill(id);
      },
    ],
    [
      "deleting and restoring it",
      (id: string) => void counter.restoreFromRecycleBin(counter.softDeleteQuickBill(id)!.id),
    ],
  ])("a repaid bill stays repaid after %s", (_, touch) => {
    const { id } = counter.addQuickBill(onCredit(500, { grandTotal: 700, cashPaid: 200 }));
    counter.collectUdhaarPayment(counter.getState().customers[0]!.id, 500, "UPI");
    touch(id);
    expect(counter.getState().customers[0]).toMatchObject({ totalUdhaar: 0, totalPaid: 700, totalUdhaarGiven: 500 });
  });

  test("an account lists each bill with the credit that it has now", () => {
    const listed = () =>
      counter.getState().customers[0]!.billHistory.map(({ billNumber, udhaarAmount }) => [billNumber, udhaarAmount]);
    const first = counter.addQuickBill(onCredit(500));
    const { billNumber: second } = counter.addQuickBill(onCredit(300));
    counter.updateQuickBill(first.id, { paymentMode: "SPLIT", cashPaid: 400, udhaarAmount: 100 });
    expect(listed()).toEqual(
      expect.arrayContaining([
        [second, 300],
        [first.billNumber, 100],
      ]),
    );
    counter.voidQuickBill(first.id, "Galti");
    expect(listed()).toEqual([[second, 300]]);
    expect(counter.getState().customers[0]!.billItemNote).toContain(second);
    counter.unvoidQuickBill(first.id);
    expect(listed()).toHaveLength(2);
    counter.updateQuickBill(first.id, { paymentMode: "CASH", cashPaid: 500, udhaarAmount: 0 });
    expect(listed()).toEqual([[second, 300]]);
  });

  test("what is paid beyond the due is used by the next credit, and a deleted repayment gives back only what it took", () => {
    counter.addQuickBill(onCredit(500));
    const { id } = counter.getState().customers[0]!;
    const payment = counter.collectUdhaarPayment(id, 700, "CASH")!;
    expect([payment.remainingBalanceAfter, counter.getState().customers[0]!.advance]).toEqual([0, 200]);
    counter.addQuickBill(onCredit(300));
    expect(due()).toBe(100);
    counter.softDeleteUdhaarPayment(payment.id);
    expect(due()).toBe(800);
  });

  test("a corrected repayment moves the due by the difference, whatever was paid at the bill", () => {
    counter.addQuickBill(sale(100, { paymentMode: "SPLIT", cashPaid: 40, udhaarAmount: 60 }));
    const payment = counter.collectUdhaarPayment(counter.getState().customers[0]!.id, 20, "CASH")!;
    const corrected = counter.updateUdhaarPayment(payment.id, { amountPaid: 25, paymentMode: "UPI" });
    expect(corrected).toMatchObject({ remainingBalanceAfter: 35, note: "Udhaar Jama via UPI" });
    expect(counter.updateUdhaarAccount(payment.customerId, { totalUdhaarGiven: 70 })?.totalUdhaar).toBe(45);
  });

  test("two people of one name are two accounts, and a passing customer has none", () => {
    counter.addQuickBill(onCredit(500));
    counter.addUdhaarDebit({ customerName: "Ramesh", customerPhone: "90000 00002", amount: 105 });
    counter.addUdhaarDebit({ customerName: "R. Lal", customerPhone: "+91 9000000001", amount: 50 });
    counter.addQuickBill(onCredit(70, { customerName: "Walk-in Customer", customerPhone: undefined }));
    expect(accounts()).toEqual([
      ["Ramesh", "90000 00002", 105],
      ["Ramesh", "9000000001", 550],
    ]);
  });

  test("credit written off with its account is not revived by the bill", () => {
    const { id } = counter.addQuickBill(onCredit(500));
    counter.softDeleteUdhaarAccount(counter.getState().customers[0]!.id);
    counter.emptyRecycleBin();
    counter.updateQuickBill(id, { customerName: "Ramesh Lal" });
    counter.voidQuickBill(id, "Galti");
    counter.unvoidQuickBill(id);
    expect(accounts()).toEqual([]);
  });

  test("another counter's books move the mirror without touching cash", () => {
    const who = { customerName: "Ramesh", customerPhone: "9000000001" };
    counter.mirrorUdhaar({ ...who, credit: 300, paidAtBill: 50 });
    counter.mirrorUdhaar({ ...who, repaid: 300 });
    counter.reverseUdhaarDebit({ ...who, amount: 300 });
    counter.addUdhaarDebit({ ...who, amount: 300 });
    expect(counter.getState().customers[0]).toMatchObject({ totalUdhaar: 0, totalPaid: 350, totalUdhaarGiven: 300 });
    expect(counter.getSummary().netCashBalance).toBe(0);
  });
});

describe("stock", () => {
  test("sold beyond what the books knew, it stops at nothing, and a return puts all of it on the shelf", () => {
    counter.upsertStockItem({ id: "other::rice", name: "Basmati", availableQty: 3 });
    const stock = () => counter.getState().stockOverrides["other::rice"]!.availableQty;
    const { id } = counter.addQuickBill(sale(50, { items: [line("rice", 10, 5)] }));
    expect(stock()).toBe(0);
    counter.voidQuickBill(id, "Wapas");
    expect(stock()).toBe(5);
    counter.voidQuickBill(id, "Wapas, dobara");
    expect(stock()).toBe(5);
  });

  test("work lies on no shelf and had no cost, and goods sold beside it have both", () => {
    const item = { industryId: "SALON_BEAUTY_PARLOUR", buyingRate: 80, sellingRate: 100, availableQty: 10 };
    counter.upsertStockItem({ ...item, id: "haircut", name: "Haircut", unit: "Service" });
    counter.upsertStockItem({ ...item, id: "oil", name: "Hair Oil", unit: "Pc" });
    const bill = counter.addQuickBill(sale(200, { items: [line("haircut", 100), line("oil", 100)] }));
    expect(bill.items.map(({ cost }) => cost)).toEqual([0, 80]);
    expect(counter.getSummary()).toMatchObject({ stockCount: 1, stockValue: 9 * 80 });
  });

  test.each(["1/3", "1/7", "1/30"])("two strips sold in parts of %s run out", (part) => {
    counter.upsertStockItem({ id: "crocin", name: "Crocin", unit: "Strip", availableQty: 2 });
    const bill = sale(1, { items: [line("crocin", 30, readQuantity(part, "Strip"))] });
    for (let sold = 0; sold < 2 * Number(part.slice(2)); sold++) counter.addQuickBill(bill);
    expect(counter.getState().stockOverrides.crocin!.availableQty).toBe(0);
  });

  test("a step on an old screen moves what is there now", () => {
    const seen = counter.upsertStockItem({ id: "oil", name: "Oil", availableQty: 10 });
    counter.addQuickBill(sale(30, { items: [line("oil", 10, 3)] }));
    expect(counter.adjustStockItem(seen, 1).availableQty).toBe(8);
  });
});

describe("the drawer", () => {
  const clear = () => counter.clearGallaWithPin(shop, "1234");

  test("is cleared only with the PIN, and begins again from nothing in the same instant", () => {
    expect(clear).toThrow("Invalid Admin Security PIN. Galla Cash cannot be cleared.");
    counter.setAdminSecurityPin(shop, "1234");
    setClock(Date.parse("2026-12-30T10:00:00Z"));
    counter.addQuickBill(sale(100.4));
    counter.addGallaMoneyIn(99.5, " ");
    expect(clear().clearedAmount).toBe(200);
    expect(counter.getSummary().netCashBalance).toBe(0);
    counter.addQuickBill(sale(30));
    expect(counter.getSummary()).toMatchObject({ netCashBalance: 30, todaySales: 130.4, allTimeInvoiceCount: 2 });
  });

  test("fills again after a clearance, also when a spreadsheet has written an old bill's date in its own way", () => {
    const bill = { ...sale(70), id: "b", billNumber: "BILL-1001", createdAt: "3/1/2026 10:15" };
    writeJson("zr_sheet_shop_dukan_store_v1", { bills: [bill] });
    counter.setAdminSecurityPin("sheet_shop", "1234");
    counter.clearGallaWithPin("sheet_shop", "1234");
    counter.addGallaMoneyIn(500, "", "", "sheet_shop");
    expect(counter.getSummary("sheet_shop").netCashBalance).toBe(500);
  });

  test("gives nothing back for a price that is put right after a clearance, on whatever lines the goods stand then", () => {
    counter.setAdminSecurityPin(shop, "1234");
    const { id } = counter.addQuickBill(sale(100, { items: [line("soap", 50, 2)] }));
    clear();
    counter.updateQuickBill(id, { items: [line("soap", 50), line("soap", 45)] });
    expect(counter.getSummary().netCashBalance).toBe(0);
    counter.updateQuickBill(id, { items: [line("soap", 45)] });
    expect(counter.getSummary().netCashBalance).toBe(-50);
    const { id: spice } = counter.addQuickBill(sale(100, { items: [line("kesar", 1000, 0.1)] }));
    clear();
    counter.updateQuickBill(spice, { items: [line("kesar", 1000, 0.096)] });
    expect(counter.getSummary().netCashBalance).toBe(-4);
  });

  test("does not lose today's cash when a record from before the clearance is corrected", () => {
    counter.setAdminSecurityPin(shop, "1234");
    const monday = counter.addGallaMoneyIn(1000, "Chhutta")!;
    counter.addQuickBill(onCredit(600));
    const repaid = counter.collectUdhaarPayment(counter.getState().customers[0]!.id, 600, "CASH")!;
    clear();
    counter.addGallaMoneyIn(500, "Chhutta");
    counter.deleteGallaMoneyIn(monday.id);
    counter.updateUdhaarPayment(repaid.id, { amountPaid: 200 });
    counter.restoreFromRecycleBin(counter.softDeleteUdhaarPayment(repaid.id)!.id);
    expect(counter.getSummary().netCashBalance).toBe(500);
  });

  test.each([
    ["GALLAH", "Gallay Ka Cash", -40, 0],
    ["UPI", "UPI", 0, -40],
    ["OWNER_PERSONAL", "Owner Pocket", 0, 0],
  ] as const)("an expense paid by %s is taken from the right purse", (source, paidBy, cash, upi) => {
    expect(counter.addPettyExpense(40, "KHATAI", undefined, source)).toMatchObject({
      paidBy,
      categoryLabel: "General Kharcha",
    });
    expect(counter.getSummary()).toMatchObject({
      netCashBalance: cash,
      netUpiBalance: upi,
      todayExpenses: 40,
      cashInHand: 0,
    });
  });
});

describe("the day", () => {
  test("begins at local midnight, or where the owner began it anew; the drawer carries on", () => {
    const at = (hour: number, minute = 0, day = 30) => setClock(new Date(2026, 11, day, hour, minute).getTime());
    at(23, 59, 29);
    counter.addQuickBill(sale(1));
    at(9);
    counter.addQuickBill(sale(10));
    at(15);
    counter.startNewDashboardDay(shop);
    counter.addQuickBill(sale(100));
    expect(counter.getSummary()).toMatchObject({ todaySales: 100, invoiceCount: 1, netCashBalance: 111 });
    // The morning stands with yesterday until midnight.
    expect(counter.getSummary(shop, "2026-12-29")).toMatchObject({ todaySales: 11, invoiceCount: 2 });
    at(0, 0, 31);
    expect(counter.getSummary(shop, "2026-12-29").todaySales).toBe(1);
    expect(counter.getSummary().todaySales).toBe(0);
    expect(counter.getSummary(shop, "2026-12-30").todaySales).toBe(110);
  });

  test("neither gives back nor sells an older bill that is voided by mistake and restored", () => {
    const at = (day: number) => setClock(new Date(2026, 11, day, 9).getTime());
    at(29);
    const { id } = counter.addQuickBill(sale(400));
    at(30);
    counter.voidQuickBill(id, "Galat bill");
    expect(counter.getSummary()).toMatchObject({ cashSales: 0, todayRefunds: 400, netCashBalance: 0 });
    counter.unvoidQuickBill(id, "Owner");
    expect(counter.getSummary()).toMatchObject({ cashSales: 0, todayRefunds: 0, netCashBalance: 400 });
  });
});

describe("the recycle bin", () => {
  test("keeps bills for good and hands foreign records to their own engine", () => {
    const entry = (originalType: string) =>
      counter.pushToRecycleBin({
        originalId: "x",
        originalType,
        businessId: shop,
        title: "",
        subtitle: "",
        amount: 1,
        deletedBy: "Owner",
        payload: { id: "x" },
      });
    const restaurantBill = entry("RESTAURANT_BILL");
    const dish = entry("MENU_ITEM");
    counter.softDeleteQuickBill(counter.addQuickBill(sale(10)).id);
    expect(counter.restoreFromRecycleBin(dish.id)).toBe(false);
    counter.registerExternalRestoreHandler("MENU_ITEM", ({ originalId }) => originalId === "x");
    expect(counter.restoreFromRecycleBin(dish.id)).toBe(true);
    entry("MENU_ITEM");
    counter.emptyRecycleBin();
    expect(counter.getRecycleBin().map(({ originalType }) => originalType)).toEqual(["BILL", "RESTAURANT_BILL"]);
    expect(counter.permanentlyDeleteFromRecycleBin(restaurantBill.id)).toBe(false);
  });
});

test("a void needs a reason and names who did it", () => {
  const { id } = counter.addQuickBill(sale(10));
  expect(() => counter.voidQuickBill(id, "  ")).toThrow("Void reason note is required for audit trail.");
  expect(counter.getSummary().todaySales).toBe(10);
  const user = { id: "u1", role: "staff_cashier", fullName: " Meena " };
  storeAuthSession({ token: "t", user, tenant: { id: shop } });
  expect(counter.voidQuickBill(id, "Galat")).toMatchObject({ voidedBy: "Staff (Meena)", approvalStatus: "REJECTED" });
  expect(counter.addQuickBill(sale(10)).createdByRole).toBe("STAFF");
});

test("the credit of a bill that an earlier version voided is owed by nobody", () => {
  const bill = { ...onCredit(90), id: "b1", billNumber: "BILL-1001", createdAt: "2026-11-02T10:00:00.000Z" };
  const record = { billNumber: bill.billNumber, dateIso: bill.createdAt, udhaarAmount: 90 };
  const other = { ...record, billNumber: "BILL-1002", note: "BILL-1002 · Chawal" };
  const account = { id: "a", name: "Ramesh", phone: "", totalUdhaar: 90, billHistory: [record, other] };
  const books = { bills: [{ ...bill, approvalStatus: "REJECTED" }], customers: [account] };
  writeJson(`zr_${shop}_dukan_store_v1`, books);
  expect(counter.getState().customers).toMatchObject([{ totalUdhaar: 90, billHistory: [other] }]);
});
