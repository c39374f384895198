import { expect, test } from "vitest";
import {
  ALL_INDUSTRY_PROFILES,
  getIndustryProfile,
  INDUSTRY_FEATURE_HIGHLIGHTS,
  type IndustryDashboardState,
  type IndustryType,
} from "./index.ts";

const values = (industry: IndustryType, state?: IndustryDashboardState) =>
  getIndustryProfile(industry).dashboardMetrics.map((card) => card.calculateValue(state));

test("every kind of shop is described whole: four cards, six lines, a way in and out", () => {
  for (const { id, dashboardMetrics, sidebarNav, sampleInventory } of ALL_INDUSTRY_PROFILES) {
    expect([dashboardMetrics.length, INDUSTRY_FEATURE_HIGHLIGHTS[id].length], id).toEqual([4, 6]);
    expect([sidebarNav[0]?.id, sidebarNav.at(-1)?.id], id).toEqual(["dashboard", "settings"]);
    expect(sidebarNav.some((entry) => entry.id === "sales-pos") && sampleInventory.length >= 3, id).toBe(true);
  }
});

test("live figures show as they are, and what nothing feeds shows a sample", () => {
  const summary = { todaySales: 1234.5, invoiceCount: 3 };
  expect(values("KIRANA_GENERAL_RETAIL", { summary })[0]).toMatchObject({
    value: "₹1,234.5",
    subtext: "3 Bills Banaye",
  });
  expect(
    values("KIRANA_GENERAL_RETAIL", {})
      .map((card) => card.value)
      .slice(0, 3),
  ).toEqual(["₹38,400", "₹18,950", "₹42,800"]);
  expect(values("SWEETS_BAKERY_FOOD", { summary: { invoiceCount: 70 } })[0]?.subtext).toBe("70 Boxes Sold Today");

  const usedCars = [
    { totalCostPrice: 300_000, netMargin: -50_000 },
    { totalCostPrice: 0, netMargin: 10_000 },
  ];
  expect(values("USED_CAR_DEALER_AUTO", { usedCars }).map((card) => card.value)).toEqual([
    "2 Gaadiyan",
    "₹5.85 Lakh",
    "₹18.40 Lakh",
    "₹-40,000",
  ]);
  expect(values("USED_CAR_DEALER_AUTO", {})[1]?.value).toBe("₹48.50 Lakh");
});

test("a restaurant's cards read its own books and show nothing as nothing", () => {
  expect(values("RESTAURANT_CAFE_KESTRAVA")[0]).toMatchObject({ value: "₹0", subtext: "0 Bills" });
  expect(values("RESTAURANT_CAFE_KESTRAVA", { businessId: "new" })[1]?.value).toMatch(/^0 \/ \d+ Tables$/);
});
