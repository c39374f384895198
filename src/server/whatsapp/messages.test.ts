import { expect, test } from "vitest";
import { setClock } from "../../shared/clock.ts";
import type { WhatsAppMenuItem } from "../../shared/whatsapp.ts";
import { formatBrandedBillWhatsAppMessage } from "./customerMessages.ts";
import { parseCustomerOrderSelection } from "./menu.ts";
import { getDefaultTemplatesForTenant, renderTemplateButtonsBlock, rule } from "./templates.ts";

const buttonConfig = {
  callPhone: "9876543210",
  customTagline: "",
  shopAddress: "",
  customButtons: [],
  recentBotLogs: [],
  autoSendOnBill: true,
  autoSendOnVendorPayout: true,
  nightlyClosingEnabled: true,
  autoIncludeGbpReviewInBill: true,
  templates: getDefaultTemplatesForTenant(),
};

test("a bill leaves out what the shop has not said, prints India's time and takes names as they are", () => {
  setClock(Date.parse("2026-01-05T09:34:09Z"));
  const bill = { shopName: "Asha & Sons", billNumber: "B-1", customerName: "R$&J", items: [], grossTotal: 123456 };
  expect(formatBrandedBillWhatsAppMessage({ ...bill, buttonConfig }).split("\n")).toEqual([
    "*ASHA & SONS*",
    "",
    rule,
    "🧾 *Bill #B-1*",
    "🕒 5/1/2026, 3:04:09 pm",
    "",
    "👤 Customer: R$&J",
    rule,
    "• Counter Bill Item",
    rule,
    "*GRAND TOTAL: ₹1,23,456*",
    "✅ *Advance / Paid: ₹1,23,456* (PAID)",
    "🟢 *Balance Due: ₹0 (Fully Settled)*",
    rule,
    "🙏 *Thank you for visiting!*",
    rule,
    '🍽️ *🍽️ Order Food / Menu:* Reply *"Order Food"* to view Menu & Order',
  ]);
  setClock();
});

test("no link stands twice under a message", () => {
  const url = "https://shop.example.in";
  const button = { id: "1", type: "URL", label: "Shop", url: ` ${url} ` } as const;
  expect(renderTemplateButtonsBlock([button], [{ label: "Again", url }])).toEqual([`🔗 *Shop:* ${url}`]);
});

const menu = [1, 2, 3, 5].map(
  (index): WhatsAppMenuItem => ({ index, id: `d${index}`, name: "", category: "", price: 1, isVeg: true }),
);
test.each([
  ["1x2, 3x1", "1×2 3×1"],
  ["#1 x 2; #3*1", "1×2 3×1"],
  ["1×2 3X1", "1×2 3×1"],
  ["2x0 5x75", "2×1 5×50"],
  ["2x1, 2x3", "2×1"],
  ["order 2 5", "2×1 5×1"],
  ["menu_item_d3", "3×1"],
  ["1x23x1", ""],
  ["2x100", ""],
  ["Order 1234", ""],
  ["Menu_item_d3", ""],
  ["Order 2 baje tak chahiye", ""],
  [`${rule}\nExample: 1x2`, ""],
])("%j orders %j", (text, ordered) => {
  const lines = parseCustomerOrderSelection(text, menu).map(({ item, quantity }) => `${item.index}×${quantity}`);
  expect(lines.join(" ")).toBe(ordered);
});
