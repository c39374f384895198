/*
 * Follows one card through scan rows, plan and import on a single shop, then checks the row
 * functions by themselves. The first two tests share that shop and depend on their order: the
 * second compares prices with the dishes the first has imported. The third needs no menu.
 */
import { expect, it } from "vitest";
import { RestaurantOmniEngine } from "../../../utils/restaurantOmniEngine/index.ts";
import { importPlan, itemOfRow, type RowPlan, rowsOfScan, type ScannedItem, withFullPrice } from "./scanRows.ts";

const shop = "scan_shop";
/**
 * Holds the awkward cases: one name in two categories, a missing category, the same dish in other
 * spelling, and a price that could not be read.
 */
const card: ScannedItem[] = [
  { name: "Paneer Tikka", category: "Starters", isVeg: true, supportsHalf: true, halfPrice: 180, fullPrice: 240 },
  { name: "Paneer Tikka", category: "Rolls", isVeg: true, fullPrice: 120 },
  { name: "Dal  Tadka", category: "", isVeg: true, fullPrice: 180 },
  { name: "dal tadka", category: "Main Course", isVeg: true, fullPrice: 190 },
  { name: "Fish Fry", category: "Tandoor", isVeg: false, fullPrice: null },
];

/**
 * Reads categories and menu afresh on each call, so the same card gives another plan after an
 * import.
 */
const plan = (items = card): RowPlan[] =>
  importPlan(rowsOfScan(items, 1, RestaurantOmniEngine.getCategories(shop)), RestaurantOmniEngine.getMenu(shop));
const importPlanned = (plans: readonly RowPlan[]) =>
  RestaurantOmniEngine.bulkImportMenuDishes(
    shop,
    plans.flatMap((row) => (row.is === "new" ? [row.item] : [])),
  );

it("never puts a dish on the menu twice, however often its card is imported", () => {
  // The roll is new despite its name, as its category differs. The blank category becomes "Main
  // Course", so the second dal repeats the first. Fish Fry counts as new with an assumed price of
  // 150.
  expect(plan().map(({ is }) => is)).toEqual(["new", "new", "new", "twice", "new"]);
  expect(importPlanned(plan())).toMatchObject({ addedCount: 4 });
  expect(RestaurantOmniEngine.getCategories(shop)).toContain("Tandoor");

  // The repeated dal at 190 brings no new rate; only the first one, at 180, is compared.
  expect(plan().map(({ is }) => is)).toEqual(["known", "known", "known", "twice", "known"]);
  importPlanned(plan());
  expect(RestaurantOmniEngine.getMenu(shop)).toHaveLength(4);

  // The shop keeps the dish in another category than the card does.
  const fish = RestaurantOmniEngine.getMenu(shop).find(({ name }) => name === "Fish Fry")!;
  // No namesake is left in "Tandoor", so the match comes from the second pass, which goes by name
  // alone.
  RestaurantOmniEngine.moveDishToCategory(shop, fish.id, "Starters");
  expect(plan().at(-1)).toMatchObject({ is: "known", dish: { id: fish.id } });
});

it("says which rates a newer card changes, and leaves half plates alone when the card has one price", () => {
  // The menu has 240 with 180 for half, 120 and 180. The 199.6 is rounded to 200 before it is
  // compared.
  const [tikka, roll, dal] = plan([
    { ...card[0]!, halfPrice: 200, fullPrice: 260 },
    { ...card[1]!, fullPrice: 120 },
    { ...card[2]!, fullPrice: 199.6 },
  ]);
  expect(tikka).toMatchObject({ is: "rates", rates: { fullPrice: 260, halfPrice: 200 } });
  expect(roll).toMatchObject({ is: "known" });
  expect(dal).toMatchObject({ is: "rates", rates: { fullPrice: 200 } });
  // Without half plates on the row, itemOfRow leaves the half price out, and only the full price
  // is to change.
  expect(plan([{ ...card[0]!, supportsHalf: false, fullPrice: 250 }])).toMatchObject([{ rates: { fullPrice: 250 } }]);
});

it("takes a corrected row as it stands", () => {
  const [row] = rowsOfScan(card, 1, ["Starters"]);
  // The row still holds "180" as its half price; the switched-off flag decides.
  expect(itemOfRow({ ...row!, supportsHalf: false })).not.toHaveProperty("halfPrice");
  expect(itemOfRow({ ...row!, makingCost: "" })).not.toHaveProperty("fullMakingCost");
  expect(itemOfRow({ ...row!, category: " " })).toMatchObject({ category: "Main Course" });
  expect(itemOfRow({ ...row!, name: " " })).toBeUndefined();
  expect(itemOfRow({ ...row!, fullPrice: "0" })).toBeUndefined();
  // The usual cost of 300 is 120, so it counts as assumed and follows the price to 16 for 40. A
  // cost of 90 was somebody's own and stays.
  expect(withFullPrice({ ...row!, fullPrice: "300", makingCost: "120" }, "40")).toMatchObject({ makingCost: "16" });
  expect(withFullPrice({ ...row!, fullPrice: "300", makingCost: "90" }, "40")).toEqual({ fullPrice: "40" });
  expect(rowsOfScan([{ name: "Soup", category: "STARTERS" }], 1, ["Starters"])).toMatchObject([
    { category: "Starters" },
  ]);
  // The unread price becomes 150 and its cost 60, while the missing half price stays empty instead
  // of being assumed.
  expect(rowsOfScan(card, 1, ["Starters"])[4]).toMatchObject({ fullPrice: "150", makingCost: "60", halfPrice: "" });
});
