import { describe, expect, it } from "vitest";
import { correctedBill } from "../../../utils/dukanStoreEngine/billRules.ts";
import type { QuickBill } from "../../../utils/dukanStoreEngine/index.ts";
import type { CounterItem } from "../items.ts";
import {
  correctionOf,
  editing,
  emptyFastDraft,
  type FastDraft,
  fastBill,
  fastLines,
  fastTotals,
  nextFastDraft,
  restartedDraft,
  tapped,
  withCount,
} from "./fastBill.ts";

const item = (id: string, price: number): CounterItem => ({
  id,
  name: id,
  price,
  gstRate: 5,
  unit: "Pc",
  category: "",
});
const items = [item("tea", 105), item("ghee", 500), item("kaju", 245.5)];
const slab5 = { slabPercent: 5, splitCgstSgst: true, isInPrice: false };
const cart = (counts: FastDraft["counts"], more: Partial<FastDraft> = {}): FastDraft => ({
  ...emptyFastDraft(true),
  counts,
  ...more,
});
const totalsOf = (draft: FastDraft, gst = slab5) => fastTotals(fastLines(items, draft), draft, gst);
const billOf = (draft: FastDraft, gst = slab5) => fastBill(fastLines(items, draft), draft, gst);
const stored = (draft: FastDraft, more: Partial<QuickBill> = {}): QuickBill => {
  const result = billOf(draft);
  if ("refusal" in result) throw new Error(result.refusal);
  const made = { id: "bill_1", billNumber: "BILL-1001", createdAt: "2026-12-26T13:12:00.000Z" };
  return { ...result.bill, ...made, createdByName: "Asha", createdByRole: "OWNER", actorLabel: "Asha", ...more };
};

it("comes to whole rupees, with tax on what is left after the discount", () => {
  // 105 + 5.25 = 110.25 → 110; 500 − 50 = 450 + 22.50 = 472.50 → 473; 2 × 245.50 = 491 + 24.55 = 515.55 → 516.
  const cases: [FastDraft, pieces: number, itemsTotal: number, gstTotal: number, grandTotal: number][] = [
    [cart({ tea: 1 }), 1, 105, 5.25, 110],
    [cart({ ghee: 1 }, { discount: "50" }), 1, 500, 22.5, 473],
    [cart({ kaju: 2 }), 2, 491, 24.55, 516],
    [cart({ kaju: 1 }, { isGstOn: false }), 1, 245.5, 0, 246],
    [cart({ tea: 1 }, { discount: "900" }), 1, 105, 0, 0],
    [cart({ tea: 1 }, { discount: "abc" }), 1, 105, 5.25, 110],
  ];
  for (const [draft, pieces, itemsTotal, gstTotal, grandTotal] of cases) {
    expect(totalsOf(draft)).toMatchObject({ pieces, itemsTotal, gstTotal, grandTotal });
  }
});

it("splits in whole rupees, and needs to know who owes the rest", () => {
  const split = cart({ ghee: 1 }, { discount: "50", mode: "SPLIT", cash: "200.6", upi: "100" });
  expect(billOf(split)).toEqual({ refusal: "₹172 Udhaar ke liye Customer Name aur 10-digit Mobile dalein!" });
  const known = { ...split, customerName: "Sunita", customerPhone: "98930 22417" };
  expect(billOf(known)).toMatchObject({ bill: { cashPaid: 201, upiPaid: 100, udhaarAmount: 172, grandTotal: 473 } });
  expect(billOf({ ...split, cash: "500" })).toMatchObject({ bill: { cashPaid: 473, upiPaid: 0, udhaarAmount: 0 } });
});

it("writes down the tax rate that was charged", () => {
  const result = billOf(cart({ ghee: 2 }), { ...slab5, slabPercent: 18 });
  expect(result).toMatchObject({ bill: { gstTotal: 180, grandTotal: 1180, items: [{ gstRate: 18 }] } });
  expect(billOf(cart({ ghee: 2 }, { isGstOn: false }))).toMatchObject({ bill: { items: [{ gstRate: 0 }] } });

  // Soap has a rate of its own; tea is taxed as the shop usually does.
  const soap: CounterItem = { ...item("soap", 100), gstRate: 18, hasOwnRate: true };
  const draft = cart({ soap: 1, tea: 1 });
  expect(fastBill(fastLines([soap, item("tea", 100)], draft), draft, slab5)).toMatchObject({
    bill: { gstTotal: 23, grandTotal: 223, items: [{ gstRate: 18 }, { gstRate: 5 }] },
  });
});

describe("a saved bill", () => {
  const saved = cart(
    { tea: 2 },
    { customerName: "Sunita", customerPhone: "9893022417", tableLabel: "T-02", mode: "CASH" },
  );
  const done = { ...saved, savedBill: stored(saved) };

  it("is closed: the next tap begins the next customer's", () => {
    const next = tapped(done, "ghee");
    expect(next).toEqual({ ...emptyFastDraft(true), counts: { ghee: 1 }, tableLabel: "T-02", mode: "CASH" });
  });

  it("leaves neither its customer nor their khata to the next bill; an emptied cart keeps who stands there", () => {
    const nobody = { counts: {}, customerName: "", customerPhone: "", accountId: "" };
    const sunita = { customerName: "Sunita", customerPhone: "9893022417" };
    expect(restartedDraft({ ...saved, accountId: "khata" })).toMatchObject({ ...nobody, ...sunita });
    expect(restartedDraft({ ...done, accountId: "khata" })).toMatchObject(nobody);
    // Nor what only their bill was without.
    expect(nextFastDraft({ ...done, isGstOn: false })).toMatchObject({ ...nobody, isGstOn: true });
  });
});

describe("an edited bill", () => {
  const old = stored(cart({ ghee: 1, tea: 1 }, { customerName: "" }), {
    // Rung up elsewhere, to the paisa: 605 + 5 % = 635.25.
    gstTotal: 30.25,
    grandTotal: 635.25,
    upiPaid: 635.25,
  });

  it("comes back with its own prices, also for what the shop no longer sells", () => {
    const dearer = [item("tea", 120)];
    const draft = editing(emptyFastDraft(false), old, dearer, 5);
    expect(fastLines(dearer, draft).map(({ id, price, category }) => [id, price, category])).toEqual([
      ["tea", 105, ""],
      ["ghee", 500, "Edited Bill"],
    ]);
    expect(draft).toMatchObject({ customerName: "", isGstOn: true, mode: "UPI", editedBill: old });
  });

  it("keeps tax and total until something sold changes, and then asks for what the books will say", () => {
    const draft = editing(emptyFastDraft(true), old, items, 5);
    const renamed = { ...draft, customerName: "Sunita" };
    expect(totalsOf(renamed, { ...slab5, slabPercent: 18 })).toMatchObject({ gstTotal: 30.25, grandTotal: 635.25 });
    expect(billOf(renamed, { ...slab5, slabPercent: 18 })).toMatchObject({ bill: { items: old.items } });
    const more = withCount(renamed, "tea", (count) => count + 1);
    expect(totalsOf(more)).toMatchObject({ itemsTotal: 710, gstTotal: 35.5, grandTotal: 745.5 });
    const result = billOf(more);
    const updates = "bill" in result ? correctionOf(result.bill) : {};
    const corrected = correctedBill({ ...old, customerPhone: "9893022417" }, updates, old.createdAt);
    expect(corrected).toMatchObject({ grandTotal: 745.5, upiPaid: 745.5, customerPhone: "" });
  });

  it("comes to whole rupees again, also when its first total needed no rounding", () => {
    const sold = stored(cart({ ghee: 1 }));
    const more = withCount(editing(emptyFastDraft(true), sold, items, 5), "kaju", () => 1);
    const result = billOf(more);
    const corrected = correctedBill(sold, "bill" in result ? correctionOf(result.bill) : {}, sold.createdAt);
    // 500 and 245.50 with 5 % are 782.78.
    expect([sold, totalsOf(more), corrected].map(({ grandTotal }) => grandTotal)).toEqual([525, 783, 783]);
  });

  it("takes its discount in per cent off what the customer keeps, until another one is typed", () => {
    const sold = stored(cart({ ghee: 2 }, { discount: "100" }), { invoiceNumber: "ZR-KIRANA-482913" });
    const draft = withCount(editing(emptyFastDraft(true), sold, items, 5), "ghee", () => 1);
    expect(totalsOf(draft)).toMatchObject({ discount: 50, grandTotal: 473 });
    const afterReload = { ...emptyFastDraft(true), ...JSON.parse(JSON.stringify(draft)) };
    expect(totalsOf(afterReload)).toMatchObject({ discount: 50, grandTotal: 473 });
    expect(totalsOf({ ...draft, discount: "" })).toMatchObject({ discount: 0, grandTotal: 525 });
  });

  it("goes on with what each line cost and was taxed at, also where one thing was sold at two prices", () => {
    const [tea, ghee] = old.items;
    const sold = { ...old, items: [tea!, ghee!, { ...tea!, price: 110 }], gstTotal: 35.75, grandTotal: 750.75 };
    const draft = withCount(editing(emptyFastDraft(true), sold, items, 18), "kaju", () => 2);
    const result = fastBill(fastLines(items, draft), draft, { ...slab5, slabPercent: 18 });
    expect(result).toMatchObject({
      // 715 at 5 % and 491 at today's 18 %.
      bill: { gstTotal: 124.13, grandTotal: 1330.13 },
    });
    const lines = "bill" in result ? result.bill.items.map(({ id, price, quantity }) => [id, price, quantity]) : [];
    expect(lines.toSorted()).toEqual([
      ["ghee", 500, 1],
      ["kaju", 245.5, 2],
      ["tea", 105, 1],
      ["tea", 110, 1],
    ]);
  });

  it("goes on at the rate of the whole bill where its lines name none, and so do the books", () => {
    const lines = old.items.map(({ gstRate: _, ...line }) => line);
    const sold = { ...old, items: lines, gstTotal: 108.9, grandTotal: 713.9 };
    const draft = withCount(editing(emptyFastDraft(true), sold, items, 5), "tea", () => 2);
    const result = billOf(draft);
    const corrected = correctedBill(sold, "bill" in result ? correctionOf(result.bill) : {}, sold.createdAt);
    // 710 at 18 %
    for (const { gstTotal, grandTotal } of [totalsOf(draft), corrected])
      expect([gstTotal, grandTotal]).toEqual([127.8, 837.8]);
    const renamed = { ...editing(emptyFastDraft(true), sold, items, 5), customerName: "Sunita" };
    expect(billOf(renamed)).toMatchObject({ bill: { items: lines, gstTotal: 108.9, grandTotal: 713.9 } });
  });

  it("leaves batch, IMEI and cost on every line, also when one more of the same thing comes onto the bill", () => {
    const strip = { ...old.items[0]!, id: "ghee", name: "Old name", cost: 300, industryData: { batchNo: "B-1" } };
    const batches = [
      { ...strip, detail: "Batch B-1" },
      { ...strip, detail: "Batch B-2", quantity: 2 },
    ];
    const sold = { ...old, items: batches };
    const draft = tapped(editing(emptyFastDraft(true), sold, items, 5), "ghee");
    const result = fastBill(fastLines(items, draft), draft, slab5);
    const fresh = { id: "ghee", name: "ghee", price: 500, quantity: 1, unit: "Pc", gstRate: 5 };
    expect(result).toMatchObject({ bill: { items: [fresh, ...batches] } });
  });

  it("taxes a thing that was sold by its IMEI like the others of its name, once the bill is to have GST", () => {
    const phone = { ...item("phone", 11800), gstRate: 18, hasOwnRate: true, isTaxInPrice: true } as const;
    const line = { id: "phone", name: "phone", price: 11800, quantity: 1, unit: "Pc", gstRate: 0, detail: "IMEI 35" };
    const sold = { ...old, items: [line], gstTotal: 0, grandTotal: 11800, isGstBill: false };
    const draft = { ...editing(emptyFastDraft(true), sold, [phone], 5), isGstOn: true };
    expect(fastTotals(fastLines([phone], draft), draft, slab5)).toMatchObject({ gstTotal: 1800, grandTotal: 11800 });
  });
});
