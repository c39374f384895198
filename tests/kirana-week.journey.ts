import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { addDays, type DayKey, istDayKey } from "../src/shared/days.ts";
import { formatInr, roundHalfUp, roundRupee } from "../src/shared/money.ts";
import { openView as openViewOf } from "./support/browser.ts";
import { startDay } from "./support/counterDay.ts";
import { signUpShop } from "./support/shop.ts";

const monday = addDays(istDayKey(Date.now()), -5);
const at = (day: number, time: string): string => `${addDays(monday, day) as DayKey}T${time}:00+05:30`;

/** What the grocer sells: name, unit, price. Each begins with 100 on the shelf. */
const goods: [name: string, unit: string, price: number][] = [
  ["Cheeni", "Kg", 45],
  ["Chawal", "Kg", 60],
  ["Toor Dal", "Kg", 160],
  ["Haldi", "Kg", 240],
  ["Besan", "Kg", 90],
  ["Maida", "Kg", 40],
  ["Sooji", "Kg", 44],
  ["Poha", "Kg", 56],
  ["Sarson Tel", "Litre", 150],
  ["Doodh", "Litre", 64],
  ["Ande", "Dozen", 84],
  ["Kele", "Dozen", 60],
  ["Chai Patti", "Pc", 140],
  ["Parle-G", "Pc", 10],
  ["Sabun", "Pc", 35],
  ["Namak", "Pc", 24],
  ["Agarbatti", "Pc", 20],
  ["Maggi", "Pc", 14],
  ["Bread", "Pc", 40],
  ["Diya", "Pc", 5],
];

/** The owner's own sums on paper. */
const notebook = {
  cash: 0,
  upi: 0,
  due: 0,
  stock: new Map(goods.map(([name]) => [name, 100])),
  sell(lines: [name: string, quantity: number][], purse: "cash" | "upi" | "due"): number {
    let worth = 0;
    for (const [name, quantity] of lines) {
      const price = goods.find(([known]) => known === name)![2];
      worth += roundHalfUp(price * quantity, 2);
      this.stock.set(name, roundHalfUp(this.stock.get(name)! - quantity, 3));
    }
    const total = roundRupee(worth * 1.05);
    this[purse] += total;
    return total;
  },
};

test("a kirana's week agrees with the owner's notebook, on two devices and after a restore", async () => {
  const folder = mkdtempSync(join(tmpdir(), "week-"));
  try {
    const shop = await signUpShop("Kirana / Retail", "Gupta Kirana");
    const page = await shop.open("/terms");
    const day = await startDay(page, at(0, "09:00"));
    await page.goto("/app");
    const button = (name: string | RegExp, where: Page = page) => where.getByRole("button", { name, exact: true });
    const openView = (name: string, where: Page = page) => openViewOf(where, name);
    const figures = async (where: Page = page) =>
      (await where.getByRole("region", { name: "The day's figures" }).innerText()).replace(/\s+/g, " ");
    const agrees = async (where: Page = page) => {
      await button("Dashboard", where).first().click();
      for (const sum of [
        `Galla ${formatInr(notebook.cash)}`,
        `UPI ${formatInr(notebook.upi)}`,
        `Udhaar baaki ${formatInr(notebook.due)}`,
      ]) {
        await expect.poll(() => figures(where)).toContain(sum);
      }
    };

    // Monday: the shop is described once, the shelf filled, and sold in the weights that people ask for.
    await openView("Shop Profile & Business Settings");
    for (const [label, text] of [
      ["Shop no. and street", "5 MG Road"],
      ["Area or landmark", "Palasia"],
      ["City", "Indore"],
      ["State", "Madhya Pradesh"],
      ["PIN code", "452001"],
      ["GSTIN", "23ABCDE1234F1Z5"],
      ["FSSAI number", "10020011000123"],
      ["Note at the end", "Saman 7 din mein badlein."],
    ] as const) {
      await page.getByRole("textbox", { name: label, exact: true }).fill(text);
    }
    await button("Save All Settings").click();
    await page.getByText(/saved live across/).waitFor();

    await button("Fast POS").click();
    await button("New item").click();
    for (const [name, unit, price] of goods) {
      await page.getByLabel("Item name").fill(name);
      await page.getByLabel("Price", { exact: true }).fill(String(price));
      await page.getByLabel("Unit", { exact: true }).selectOption(unit);
      await button("Save, agla item").click();
    }
    await page.keyboard.press("Escape");

    let number = 1000;
    /** Somebody new is typed with a mobile, who has a khata is picked. */
    const ring = async (
      lines: [name: string, typed?: string][],
      mode: string,
      person?: [name: string, mobile?: string],
    ) => {
      for (const [name, typed] of lines) {
        await page.getByRole("group", { name: "Tiles" }).getByRole("button", { name }).first().click();
        if (!typed) continue;
        const quantity = page.getByRole("group", { name: `Quantity of ${name}` });
        await quantity.getByTitle("Type the quantity").click();
        await page.getByLabel(`How much ${name}`).fill(typed);
        await page.keyboard.press("Enter");
      }
      await button(mode).click();
      if (person?.[1]) {
        await page.getByPlaceholder("Customer name").fill(person[0]);
        await page.getByPlaceholder("Mobile").fill(person[1]);
      } else if (person) {
        const khatas = page.getByRole("region", { name: "Udhaar customer" });
        await khatas.getByRole("button", { name: person[0] }).click();
      }
      await button("Save & Print").click();
      await page.getByText(`BILL-${++number} saved`, { exact: true }).waitFor();
    };
    const first = notebook.sell(
      [
        ["Cheeni", 0.25],
        ["Chawal", 1.5],
        ["Ande", 0.5],
      ],
      "cash",
    );
    await ring(
      [
        ["Cheeni", "250g"],
        ["Chawal", "1,5"],
        ["Ande", "0.5"],
      ],
      "Cash",
    );
    const second = notebook.sell(
      [
        ["Sarson Tel", 0.5],
        ["Parle-G", 1],
      ],
      "upi",
    );
    await ring([["Sarson Tel", "500 ml"], ["Parle-G"]], "UPI");
    const third = notebook.sell([["Toor Dal", 2]], "due");
    await ring([["Toor Dal", "2"]], "Udhaar", ["Meena Joshi", "9826041211"]);
    await expect.poll(async () => (await day.slips()).length).toBe(3);
    // What nobody can read is asked about, and bills nothing.
    await page.getByRole("group", { name: "Tiles" }).getByRole("button", { name: "Haldi" }).click();
    await page.getByTitle("Type the quantity").click();
    await page.getByLabel("How much Haldi").fill("2x");
    await button("Save & Print").click();
    expect(await page.getByLabel("How much Haldi").getAttribute("aria-invalid")).toBe("true");
    await page.getByLabel("How much Haldi").fill("0");
    await page.keyboard.press("Enter");

    const slips = await day.slips();
    expect(slips.map((slip) => /Grand Total\s*:\s*(\S+)/.exec(slip)?.[1])).toEqual(
      [first, second, third].map((total) => formatInr(total)),
    );
    expect(slips[0]).toMatch(/0\.25 Kg/);
    expect(slips[0]).toMatch(/5 MG Road, Palasia, Indore, Madhya Pradesh, 452001/);
    expect(slips.join()).not.toMatch(/Table|Parcel/);
    await agrees();

    // Tuesday: goods from two suppliers, and Monday's first bill comes back.
    await day.setClock(at(1, "10:00"));
    const buy = async (supplier: string, mobile: string, item: string, [quantity, rate, paid]: number[]) => {
      await button("Dashboard").first().click();
      await button("Rashan").click();
      expect(await page.getByLabel("Supplier Name").inputValue()).toBe("");
      await page.getByLabel("Supplier Name").fill(supplier);
      await page.getByLabel("Mobile (Optional)").fill(mobile);
      await page.getByLabel("Product / Samaan Name").fill(item);
      await page.getByLabel("Qty").fill(String(quantity));
      await page.getByLabel("Rate (₹)").fill(String(rate));
      await page.getByLabel("Paid Now").fill(String(paid));
      await button("Save Rashan Entry").click();
    };
    await buy("Jain Traders", "9826041301", "Cheeni", [50, 40, 150]);
    await page.getByText(/Bill ₹2,000 \(Udhaar ₹1,850\) · Stock updated/).waitFor();
    notebook.cash -= 150;
    notebook.stock.set("Cheeni", notebook.stock.get("Cheeni")! + 50);
    await buy("Gupta Agency", "9826041301", "Kaju", [2, 700, 0]);
    await page.getByText(/Jain Traders ka number hai, Gupta Agency ka nahi/).waitFor();
    await page.getByLabel("Mobile (Optional)").fill("9826041302");
    await button("Save Rashan Entry").click();
    await page.getByText(/Stock mein nahi mila: Kaju/).waitFor();

    await openView("Bills History");
    await button("Void BILL-1001").click();
    await page.getByLabel(/^Create Admin Security PIN/).fill("2580");
    await page.getByLabel(/^Confirm Admin Security PIN/).fill("2580");
    await button("Save PIN & Proceed").click();
    await page.getByLabel("Reason").fill("Sab wapas");
    await page.getByRole("dialog").getByRole("button", { name: "Void BILL-1001" }).click();
    await button("Restore BILL-1001").waitFor();
    notebook.cash -= first;
    for (const [name, back] of [
      ["Cheeni", 0.25],
      ["Chawal", 1.5],
      ["Ande", 0.5],
    ] as const) {
      notebook.stock.set(name, notebook.stock.get(name)! + back);
    }
    await agrees();

    // Wednesday: Meena pays a part, and her next slip says what she owes in all.
    await day.setClock(at(2, "11:00"));
    await button("Udhaar").click();
    await page.getByPlaceholder("Naam ya mobile likhein").click();
    await page.getByRole("option", { name: /^Meena Joshi/ }).click();
    await page.getByLabel("Kitna Paisa Mila (₹)").fill("200");
    await button("Khata Jama Karein (₹200) →").click();
    await page.getByText("Meena Joshi ke khate se ₹200 jama ho gaya hai.").waitFor();
    notebook.cash += 200;
    notebook.due -= 200;
    await agrees();
    await button("Fast POS").click();
    notebook.sell([["Chai Patti", 1]], "due");
    await ring([["Chai Patti"]], "Udhaar", ["Meena Joshi"]);
    const khataOnSlip = async () => /Khata Baaki :\s*(\S+)/.exec((await day.slips()).at(-1) ?? "")?.[1];
    await expect.poll(khataOnSlip).toBe(formatInr(notebook.due));
    await agrees();

    // Friday: a second device knows the shop, and changes only what is typed there.
    await day.setClock(at(4, "09:00"));
    const other = await shop.open("/app");
    await openView("Shop Profile & Business Settings", other);
    for (const [label, text] of [
      ["Area or landmark", "Palasia"],
      ["City", "Indore"],
      ["PIN code", "452001"],
      ["GSTIN", "23ABCDE1234F1Z5"],
      ["FSSAI number", "10020011000123"],
    ] as const) {
      await expect.poll(() => other.getByRole("textbox", { name: label, exact: true }).inputValue()).toBe(text);
    }
    await other.getByLabel("Tagline").fill("Sabse sasta");
    await button("Save All Settings", other).click();
    await other.getByText(/saved live across/).waitFor();
    const { body } = await shop.call("GET /api/tenants/settings");
    expect(body).toMatchObject({
      gstin: "23ABCDE1234F1Z5",
      fssai: "10020011000123",
      tagline: "Sabse sasta",
      address: "5 MG Road, Palasia, Indore, Madhya Pradesh, 452001",
    });

    // Saturday: both copies are taken here, and put back there.
    await day.setClock(at(5, "20:00"));
    await openView("Backup & Data");
    const keep = async (key: RegExp) => {
      const saving = page.waitForEvent("download");
      await page.getByRole("button", { name: key }).click();
      const download = await saving;
      const file = join(folder, download.suggestedFilename());
      await download.saveAs(file);
      return file;
    };
    const bills = await keep(/^Back up bills/);
    const stock = await keep(/^Back up stock/);
    await page.getByRole("heading", { name: "Sab safe hai" }).waitFor();

    await openView("Backup & Data", other);
    for (const file of [stock, bills]) {
      await other.getByLabel("Backup file").setInputFiles(file);
      await other.getByLabel("Type Gupta Kirana to restore").fill("gupta kirana");
      await other.keyboard.press("Enter");
      await other
        .getByText(/^Restored \d+/)
        .first()
        .waitFor();
      await other.getByLabel("Type Gupta Kirana to restore").waitFor({ state: "detached" });
    }
    await agrees(other);
    await openView("Inventory & Stock", other);
    for (const name of ["Cheeni", "Chawal", "Ande", "Sarson Tel", "Toor Dal", "Chai Patti"]) {
      const unit = goods.find(([known]) => known === name)![1];
      await other
        .getByRole("row", { name })
        .getByRole("button", { name: `${notebook.stock.get(name)} ${unit}` })
        .waitFor();
    }
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
});
