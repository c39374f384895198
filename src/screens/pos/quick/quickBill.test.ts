import { describe, expect, it } from "vitest";
import { counterItems, findItems } from "../items.ts";
import { withQuantity } from "../lines.ts";
import {
  billOf,
  customItem,
  dueOf,
  emptyDraft,
  nextDraft,
  type QuickDraft,
  quickItems,
  quickTotals,
  withMode,
  withOneMore,
} from "./quickBill.ts";

const taxed = { isGstBill: true, isTaxInPrice: false };
const item = (id: string, price: number, gstRate = 5) => ({ id, name: id, price, gstRate });
const cart = (...items: [price: number, quantity: number, gstRate?: number][]): QuickDraft => ({
  ...emptyDraft(taxed),
  lines: items.map(([price, quantity, gstRate], at) => ({ ...item(`item${at}`, price, gstRate), quantity })),
});

it("offers the counter's own stock before products of the same id, and finds both by name or barcode", () => {
  const stock = { id: "a", name: "Cheeni", sellingRate: 46, unit: "Kg", category: "Atta", buyingRate: 40 };
  const product = { name: "Tea Gold", status: "ACTIVE", sellingPrice: 290, taxConfig: { gstRate: 18 } };
  const items = quickItems(
    counterItems(
      [{ ...stock, availableQty: 5, minStockLevel: 5 }],
      [
        { ...product, id: "a" },
        { ...product, id: "b", barcode: "8901234567890" },
        { ...product, id: "c", status: "INACTIVE" },
      ],
    ),
  );
  expect(items).toEqual([
    { id: "a", name: "Cheeni", unit: "Kg", price: 46, gstRate: 5 },
    { id: "b", name: "Tea Gold", unit: "Pc", price: 290, gstRate: 18, barcode: "8901234567890" },
  ]);
  expect(findItems(items, " CHEE ").map(({ id }) => id)).toEqual(["a"]);
  expect(findItems(items, "8901234567890").map(({ id }) => id)).toEqual(["b"]);
});

describe("the cart", () => {
  it("counts one line up and down, and drops it at nothing", () => {
    const twice = withOneMore(withOneMore(withOneMore([], item("tea", 10)), item("milk", 34)), item("tea", 10));
    expect(twice.map(({ id, quantity }) => [id, quantity])).toEqual([
      ["tea", 2],
      ["milk", 1],
    ]);
    expect(withQuantity(twice, "milk", (quantity) => quantity - 1).map(({ id }) => id)).toEqual(["tea"]);
  });

  it("takes a custom item only with a name and a price", () => {
    const typed = (customName: string, customPrice: string, isGstBill = true, usualRate?: number) =>
      customItem({ ...emptyDraft({ ...taxed, isGstBill }), customName, customPrice }, "custom_1", usualRate);
    for (const [name, price] of [
      ["Ghee", "0"],
      ["Ghee", "-5"],
      ["Ghee", "abc"],
      ["  ", "20"],
    ] as const) {
      expect(typed(name, price), `${name} ${price}`).toBeUndefined();
    }
    expect(typed(" Ghee ", "450")).toEqual({ id: "custom_1", name: "Ghee", price: 450, gstRate: 5 });
    expect(typed("Ghee", "450", false)?.gstRate).toBe(0);
    expect(typed("Cable", "450", true, 18)?.gstRate).toBe(18);
  });

  it("comes to the paisa, each line taxed at its own rate", () => {
    // 245 + 136 + 340 + 184 = 905, 5 % of it 45.25; 33.33 at 5 % = 1.6665 and 99.99 at 18 % = 17.9982, together 19.6647.
    const cases: [QuickDraft, subTotal: number, gstTotal: number, grandTotal: number][] = [
      [cart([245, 1], [34, 4], [340, 1], [92, 2]), 905, 45.25, 950.25],
      [cart([33.33, 1], [33.33, 3, 18]), 133.32, 19.66, 152.98],
      [{ ...cart([33.33, 1], [33.33, 3, 18]), isGstBill: false }, 133.32, 0, 133.32],
      [cart([0.1, 3], [0.7, 1]), 1, 0.05, 1.05],
    ];
    for (const [draft, subTotal, gstTotal, grandTotal] of cases) {
      expect(quickTotals(draft)).toEqual({ subTotal, gstTotal, grandTotal });
    }
  });
});

describe("the payment", () => {
  const bill99 = { ...cart([99.5, 1]), isGstBill: false };

  it("starts a split at half in cash, and owes the rest", () => {
    const split = withMode(bill99, "SPLIT");
    expect([split.cash, dueOf(split)]).toEqual(["49", 50.5]);
    expect(dueOf({ ...split, upi: "50.5" })).toBe(0);
    expect(withMode({ ...bill99, upi: "20" }, "SPLIT").cash).toBe("");
  });

  it("books no more than the bill, whatever was handed over", () => {
    const paid = billOf({ ...bill99, mode: "SPLIT", cash: "500", upi: "20" });
    expect(paid).toMatchObject({ bill: { cashPaid: 99.5, upiPaid: 0, udhaarAmount: 0 } });
  });

  it("gives credit only to somebody with a name and a mobile", () => {
    const refusal = "₹99.50 Udhaar ke liye Customer Name aur 10-digit Mobile dalein!";
    const onCredit = (customerName: string, customerPhone: string) =>
      billOf({ ...bill99, mode: "UDHAAR", customerName, customerPhone });
    expect(onCredit("Ramesh", "91234 5678")).toEqual({ refusal });
    expect(onCredit(" ", "9123456789")).toEqual({ refusal });
    expect(onCredit("Ramesh", "+91 91234 56789")).toMatchObject({
      bill: { customerName: "Ramesh", udhaarAmount: 99.5, cashPaid: 0, upiPaid: 0 },
    });
  });

  it("leaves nothing of one customer for the next", () => {
    const done: QuickDraft = {
      ...bill99,
      mode: "SPLIT",
      cash: "500",
      upi: "20",
      customerName: "Ramesh",
      customerPhone: "9123456789",
      accountId: "cust_1",
      accountSearch: "ram",
      onWhatsApp: "sent",
    };
    expect(nextDraft(done)).toEqual({ ...emptyDraft({ ...taxed, isGstBill: false }), mode: "SPLIT" });
  });
});

it("names nobody on a walk-in bill", () => {
  const result = billOf({ ...cart([100, 1]), mode: "CASH" });
  expect(result).toMatchObject({ bill: { customerName: "Walk-in Customer (Grahak)", cashPaid: 105 } });
  expect("bill" in result && "customerPhone" in result.bill).toBe(false);
});
