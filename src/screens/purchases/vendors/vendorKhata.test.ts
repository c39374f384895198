/*
 * Checks the lists, sums and sentences of the khata helpers, partly against the real engines and
 * partly with plain numbers. The engine tests create a fresh shop id, so their records do not mix,
 * and the first one moves the shared clock to give payments their days.
 */
import { afterEach, expect, test } from "vitest";
import { RawMaterialSupplierEngine as khata } from "../../../engines/rawMaterials/rawMaterialSupplierEngine.ts";
import { supplierEngine } from "../../../engines/suppliers/index.ts";
import { setClock } from "../../../shared/clock.ts";
import { newId } from "../../../shared/ids.ts";
import { deletionText, foundPayments, noFilters, owedOnBills, paymentMessage, paymentTimeline } from "./vendorKhata.ts";

// Undoes the clock set by a test, so a pinned date does not leak into the next one.
afterEach(() => setClock());

test("a vendor's last five payments stand oldest first, and the last one is told in a sentence", () => {
  const shop = newId("vendors");
  // 06:00 UTC is 11:30 in India, well away from midnight, so the local day equals the day written
  // here.
  const at = (day: string) => setClock(Date.parse(`${day}T06:00:00Z`));
  at("2026-12-01");
  const bill = { supplierName: "Raju", supplierMobile: "9826011876", category: "Chicken Wala" };
  khata.addPurchaseEntry(shop, { ...bill, itemName: "Chicken", quantity: 10, unit: "Kg", purchaseAmount: 7000 });
  const [vendor] = khata.getState(shop).suppliers;
  // Seven payments from 200 to 800 add up to 3500, which leaves 3500 of the 7000 bill. Having more
  // than five also proves that the timeline drops the oldest two.
  for (let day = 2; day <= 8; day++) {
    at(`2026-12-0${day}`);
    khata.recordSupplierPayment(shop, { supplierId: vendor!.id, amount: day * 100, mode: "BANK_TRANSFER" });
  }
  const state = khata.getState(shop);
  const [summary] = khata.getSupplierSummaries(shop);
  const timeline = paymentTimeline(state, summary!);
  expect(timeline.map(({ voucher }) => voucher.amount)).toEqual([400, 500, 600, 700, 800]);
  expect(timeline.at(-1)!.remaining).toBe(3500);
  expect(paymentMessage(timeline.at(-1)!.voucher, state, "Sharma Dhaba")).toBe(
    "Namaste Raju, 2026-12-01 ko ₹7,000 ka 10 Kg Chicken udhaar liya tha. Aaj ₹800 (BANK TRANSFER) payment kar diya gaya hai. Ab baki balance ₹3,500 hai. - Sharma Dhaba",
  );
  // The same name and mobile as the khata vendor, now with 500 owed in the other supplier engine.
  // Voucher and state are unchanged, so the new wording can come only from this record.
  const raju = { name: "Raju", mobile: "9826011876", openingBalance: 500 };
  supplierEngine.createSupplier(shop, { id: "u1", name: "Asha" }, raju);
  expect(paymentMessage(timeline.at(-1)!.voucher, state, "Sharma Dhaba")).toContain(
    "Ab is khate mein baki balance ₹3,500 hai.",
  );
  // The clock still stands at 8 December. "7D" therefore runs from the 2nd to the 8th and takes in
  // all seven payments, and "chicken" matches through the category.
  const amounts = (changes: object) => foundPayments(state, { ...noFilters(), ...changes }).map(({ amount }) => amount);
  expect(amounts({ period: "TODAY" })).toEqual([800]);
  expect(amounts({ period: "7D", search: "chicken" })).toHaveLength(7);
  expect(amounts({ period: "CUSTOM", day: "2026-12-03" })).toEqual([300]);
  expect(amounts({ mode: "CASH" })).toEqual([]);
});

test("who deletes a purchase is told of the payment that stays", () => {
  const shop = newId("vendors");
  const buy = (paidNowAmount: number) =>
    khata.addPurchaseEntry(shop, {
      supplierName: "Verma Hardware",
      category: "General",
      itemName: "Kabza",
      unit: "Dozen",
      purchaseAmount: 500,
      purchaseDate: "2026-12-31",
      paidNowAmount,
    }).purchase;
  // One purchase with 200 paid at once and one with nothing paid, so both wordings are covered.
  const [paid, open] = [buy(200), buy(0)];
  const text = (entry: typeof paid) => deletionText(entry, khata.getState(shop));
  expect(text(paid)).toMatch(/^Verma Hardware, 31 Dec 2026\. Iski ₹200 ki kist likhi rahegi/);
  expect(text(open)).toBe("Verma Hardware, 31 Dec 2026");
});

// In the second row 2300 − 1407 = 893 was paid ahead, and 3386 − 893 = 2493 remains. In the third,
// 893 exceeds the 100 due and the result stops at 0.
test.each([
  ["nothing paid ahead", 3386, 1407, 300, 3386],
  ["more paid than the khata had", 3386, 1407, 2300, 2493],
  ["more paid than all together", 100, 1407, 2300, 0],
  ["no bills", undefined, 1407, 2300, 0],
])("beside a vendor's khata stands what is still to pay on bills: %s", (_, due, totalPurchased, totalPaid, owed) => {
  // An undefined `due` stands for a vendor with no office record at all, not for a record without
  // a balance.
  const office = due === undefined ? due : { netOutstanding: due };
  expect(owedOnBills(office, { totalPurchased, totalPaid })).toBe(owed);
});
