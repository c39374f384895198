import { afterEach, beforeEach, expect, test } from "vitest";
import { buildSalesReport } from "../../engines/reports/index.ts";
import { setClock } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import {
  DukanStoreEngine as counter,
  type NewQuickBill,
  type QuickBill,
  type QuickBillItem,
} from "../../utils/dukanStoreEngine/index.ts";
import { retailPreview as preview, type RetailDraft, retailDraft, withPicked } from "./retailBillEdit.ts";

const retailPreview = (bill: QuickBill, draft: RetailDraft) => preview(bill, draft, () => ({ gstRate: 12 }));

let shop: string;
beforeEach(() => {
  shop = newId("shop");
  counter.upsertStockItem({ id: "rice", name: "Rice", sellingRate: 100, availableQty: 50 }, shop);
});

afterEach(() => setClock());

/** Rice at ₹100, sold to Ramesh. */
const sell = (quantity: number, more: Partial<NewQuickBill> = {}): QuickBill => {
  const total = quantity * 100;
  return counter.addQuickBill(
    {
      customerName: "Ramesh",
      customerPhone: "9000000001",
      items: [{ id: "rice", name: "Rice", price: 100, quantity, gstRate: 0 }],
      subTotal: total,
      gstTotal: 0,
      grandTotal: total,
      paymentMode: "UDHAAR",
      cashPaid: 0,
      upiPaid: 0,
      udhaarAmount: total,
      isGstBill: false,
      ...more,
    },
    shop,
  );
};
const edit = (bill: QuickBill, changes: Partial<RetailDraft>) => {
  const { updates, refusal } = retailPreview(bill, { ...retailDraft(bill), ...changes });
  expect(refusal).toBeUndefined();
  return counter.updateQuickBill(bill.id, updates, shop)!;
};
const rice = (quantity: number) => [{ id: "rice", name: "Rice", price: 100, quantity, gstRate: 0 }];
const books = () => {
  const { stockOverrides, customers } = counter.getState(shop);
  return {
    shelf: stockOverrides.rice!.availableQty,
    owed: customers[0]?.totalUdhaar,
    drawer: counter.getSummary(shop).cashInHand,
  };
};

test("each correction moves shelf, khata and drawer exactly once", () => {
  let bill = sell(5);
  expect(books()).toEqual({ shelf: 45, owed: 500, drawer: 0 });
  bill = edit(bill, { items: rice(3) });
  expect(books()).toEqual({ shelf: 47, owed: 300, drawer: 0 });
  bill = edit(bill, { paymentMode: "SPLIT", cash: "120", upi: "80" });
  expect(books()).toEqual({ shelf: 47, owed: 100, drawer: 120 });
  bill = edit(bill, { customerName: "Ramesh Kumar" });
  expect(books()).toEqual({ shelf: 47, owed: 100, drawer: 120 });
  counter.voidQuickBill(bill.id, "Galat bill", "Asha", shop);
  expect(books()).toEqual({ shelf: 50, owed: 0, drawer: 0 });
  counter.unvoidQuickBill(bill.id, "Asha", shop);
  expect(books()).toEqual({ shelf: 47, owed: 100, drawer: 120 });
});

test.each([
  ["in per cent goes with the goods that come back", { invoiceNumber: "ZR-KAPDA-482913" }, 180],
  ["in rupees stays as it was given", {}, 170],
])("a discount %s", (_, register, total) => {
  const bill = sell(3, { discountAmount: 30, grandTotal: 270, udhaarAmount: 270, ...register });
  expect(edit(bill, { items: rice(2) }).grandTotal).toBe(total);
  expect(edit(bill, { items: rice(2), discount: "5" }).grandTotal).toBe(195);
});

test("a correction on the next day sells on that day only what it adds", () => {
  setClock(new Date(2026, 11, 27, 10).getTime());
  const dal = { id: "dal", name: "Dal", price: 100, quantity: 1, gstRate: 0 };
  const bill = sell(2, { isGstBill: true, items: [{ id: "rice", name: "Rice", price: 100, quantity: 1 }, dal] });
  setClock(new Date(2026, 11, 28, 10).getTime());
  const soldToday = () => buildSalesReport({ businessId: shop, preset: "TODAY" }).byProduct;
  const paid = edit(bill, { paymentMode: "CASH" });
  expect(soldToday()).toEqual([]);
  edit(paid, { items: paid.items.with(1, { ...dal, quantity: 2 }) });
  expect(soldToday()).toMatchObject([{ productName: "Dal", quantitySold: 1, netSales: 100 }]);
});

test("a split never books more than the bill", () => {
  const bill = edit(sell(10), { paymentMode: "SPLIT", cash: "600", upi: "600" });
  expect(bill).toMatchObject({ cashPaid: 600, upiPaid: 400, udhaarAmount: 0 });
});

test("the preview is what saving stores, and a rounded total stays while only the name changes", () => {
  const rounded = sell(1, { isGstBill: true, gstTotal: 5.25, grandTotal: 105, paymentMode: "CASH", udhaarAmount: 0 });
  const draft = { ...retailDraft(rounded), customerName: "Suresh" };
  expect(retailPreview(rounded, draft).after.grandTotal).toBe(105);
  expect(edit(rounded, draft)).toMatchObject({ customerName: "Suresh", grandTotal: 105 });
});

test("what comes onto a GST bill carries its own tax, and what that bill has sold goes on as it was taxed", () => {
  const picked = { id: "oil", name: "Oil", price: 200, quantity: 1, gstRate: 0 };
  const after = (bill: QuickBill, changes: Partial<RetailDraft>) =>
    retailPreview(bill, { ...retailDraft(bill), ...changes }).after;
  const untaxed = sell(1, { isGstBill: true });
  const added = withPicked(withPicked(untaxed.items, picked), picked);
  // 400 × 12 % on the oil alone.
  expect(after(untaxed, { items: added })).toMatchObject({ gstTotal: 48, grandTotal: 548 });
  const [line] = untaxed.items;
  const taxed = sell(1, { items: [{ ...line!, gstRate: 5 }], isGstBill: true, gstTotal: 5, grandTotal: 105 });
  // One more, which costs 120 by now.
  const dearer = withPicked(taxed.items, { ...line!, price: 120 });
  expect(after(taxed, { items: dearer })).toMatchObject({ gstTotal: 11, grandTotal: 231 });
  expect(after(sell(1), { isGstBill: true }).grandTotal).toBe(112);
});

test("a bill whose lines name no tax rate goes on at the one that it was charged", () => {
  const item = (id: string, price: number): QuickBillItem => ({ id, name: id, price, quantity: 1 });
  const after = (bill: QuickBill, items: readonly QuickBillItem[], more: Partial<RetailDraft> = {}) =>
    retailPreview(bill, { ...retailDraft(bill), items, ...more }).after;
  const old = sell(1, {
    items: [item("rice", 99.5)],
    isGstBill: true,
    subTotal: 99.5,
    gstTotal: 17.91,
    grandTotal: 117.41,
  });
  const two = [{ ...old.items[0]!, quantity: 2 }];
  expect(after(old, old.items, { customerName: "Suresh" })).toMatchObject({ gstTotal: 17.91, grandTotal: 117.41 });
  expect(after(old, two)).toMatchObject({ gstTotal: 35.82, grandTotal: 234.82, items: [{ gstRate: 18 }] });
  expect(after(old, old.items, { discount: "9.5" })).toMatchObject({ gstTotal: 16.2, grandTotal: 106.2 });
  // What comes onto it has a rate of its own, also after the first correction.
  const more = edit(old, { items: withPicked(old.items, item("oil", 100)) });
  expect(more).toMatchObject({ gstTotal: 29.91, grandTotal: 229.41 });
  expect(after(more, [...two, item("oil", 100)])).toMatchObject({ gstTotal: 47.82 });

  const inPrice = { isGstBill: true, isTaxInPrice: true, subTotal: 84.75, gstTotal: 15.25, grandTotal: 100 };
  const marked = sell(1, { ...inPrice, items: [item("rice", 100)] });
  expect(after(marked, [item("rice", 1000)])).toMatchObject({ gstTotal: 152.54, grandTotal: 1000 });
  // Soap at 18 % and rice at 5 %: nobody knows which of them bore what.
  const mixed = { isGstBill: true, subTotal: 200, gstTotal: 23, grandTotal: 223 };
  const both = sell(1, { ...mixed, items: [item("rice", 100), item("soap", 100)] });
  expect(after(both, [item("rice", 100)])).toMatchObject({ gstTotal: 11.5, grandTotal: 111.5 });
});

test("one more, and one less again, comes to what a bill without tax rates was", () => {
  const weighed = (price: number, quantity: number): QuickBillItem => ({ id: `${price}`, name: "", price, quantity });
  const several = [weighed(10, 0.25), weighed(250, 1.375), weighed(37.25, 0.25)];
  const bills: Partial<QuickBill>[] = [
    { items: several, subTotal: 355.56, discountAmount: 9.5, gstTotal: 41.28, grandTotal: 387.34 },
    // In whole rupees, which 1.25 kg come to by themselves.
    { items: [weighed(10, 0.25)], subTotal: 2.5, gstTotal: 0.3, grandTotal: 3 },
    // The discount was taken off the stored sum already.
    { items: [weighed(1000, 1)], subTotal: 900, discountAmount: 100, gstTotal: 162, grandTotal: 1062 },
  ];
  for (const fields of bills) {
    const bill = sell(1, { isGstBill: true, ...fields });
    const { gstTotal, grandTotal } = bill;
    const changed = (before: QuickBill, by: number) => {
      const [first, ...others] = before.items;
      const items = [{ ...first!, quantity: first!.quantity + by }, ...others];
      return retailPreview(before, { ...retailDraft(before), items }).after;
    };
    expect(changed(changed(bill, 1), -1)).toMatchObject({ gstTotal, grandTotal });
  }
});

test("a bill without lines and credit that nobody owes are refused", () => {
  const bill = sell(1, { customerName: "Walk-in Guest", customerPhone: "", paymentMode: "CASH", udhaarAmount: 0 });
  const refusal = (changes: Partial<RetailDraft>) => retailPreview(bill, { ...retailDraft(bill), ...changes }).refusal;
  expect(refusal({ items: [] })).toMatch(/Add at least 1 item/);
  expect(refusal({ paymentMode: "UDHAAR" })).toMatch(/Select a Regular Udhaar Khata customer/);
  expect(refusal({ paymentMode: "UDHAAR", customerName: "Ramesh" })).toBeUndefined();
});
