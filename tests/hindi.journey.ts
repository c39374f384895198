import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { eventually } from "../src/shared/testEventually.ts";
import { signUpShop } from "./support/shop.ts";

/** Names of products and short words, which people write so in Hindi, too; what stands in quotes is the shop's own. */
const written =
  /\b(?:Android|Quenvo|Rezu|Vornaxa|Solutions|WhatsApp|Google|Zomato|Swiggy|POS|QR|UPI|GST|CGST|SGST|KOT|PDF|PIN|EMI|CRM|MRP|GSTIN|CSV|ID|Ctrl|EAN|ML|AC|KIRANA ZOVAZI EDITION|ml|gm|am|pm|xlsx|AM|PM|Sharma|Stores|Swad|Sangam|Asha|AS|owner@example\.in)\b/g;

const latinTexts = (page: Page): Promise<string[]> =>
  page.evaluate(() => {
    const found = new Set<string>();
    const walk = document.createTreeWalker(document.querySelector("#root")!, NodeFilter.SHOW_TEXT);
    for (let node = walk.nextNode(); node; node = walk.nextNode()) {
      const place = node.parentElement!;
      if (place.checkVisibility() && !place.closest("style, script, pre")) found.add(node.nodeValue!.trim());
    }
    for (const field of document.querySelectorAll("input")) found.add(field.placeholder);
    return [...found];
  });

test.each([
  [
    "Kirana / Retail",
    "Sharma Stores",
    [
      "डैशबोर्ड",
      "टच POS और बिलिंग",
      "पुराने बिल और रीसायकल बिन",
      "ग्राहक और खाता",
      "कैटलॉग और स्टॉक",
      "माल और स्टॉक",
      "खाते और रिपोर्ट",
      "दैनिक क्लोज़िंग",
    ],
  ],
  [
    "Restaurant, Cafe & Dhaba",
    "Swad Sangam",
    ["डैशबोर्ड", "टेबल और बिलिंग", "पुराने बिल और रीसायकल बिन", "ग्राहक और खाता", "खाते और रिपोर्ट", "दैनिक क्लोज़िंग"],
  ],
])(
  "whoever chooses Hindi reads menu, dashboard, billing, khata and the day's closing of a %s in one script",
  async (trade, name, views) => {
    const page = await (await signUpShop(trade, name)).open();
    await page.getByRole("button", { name: "Dashboard", exact: true }).first().waitFor();
    await page.evaluate(() => localStorage.setItem("quenvo_language_v1", "hi"));
    await page.reload();
    for (const view of views) {
      await page.getByRole("navigation").getByRole("button", { name: view }).first().click();
      await page.waitForLoadState("networkidle");
      // What came last is read as soon as it is there.
      await page.waitForTimeout(1000);
      const left = async () => (await latinTexts(page)).filter((text) => /[A-Za-z]{2}/.test(text.replace(written, "")));
      await eventually(async () => expect(await left(), view).toEqual([]));
    }
  },
);
