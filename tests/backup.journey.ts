/*
 * Takes a shop's bill from one browser page to another by way of the Excel backup. The first page
 * makes a sale and downloads the file; the second uploads it, confirms with the shop's name and
 * must still show the bill after a reload. The steps build on each other: the restore needs the
 * file, and the file needs the saved bill.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { openView } from "./support/browser.ts";
import { signUpShop } from "./support/shop.ts";

const button = (page: Page, name: string | RegExp) => page.getByRole("button", { name });

test("a counter's bills move to a new PC in their Excel file, after the typed word and not before", async () => {
  const folder = mkdtempSync(join(tmpdir(), "backup-"));
  try {
    const shop = await signUpShop("Kirana / Retail", "Gupta Kirana");
    const old = await shop.open("/app");
    await button(old, "Fast POS").first().click();
    await button(old, "New item").click();
    await old.getByLabel("Item name").fill("Chai Patti 250 g");
    await old.getByLabel("Price", { exact: true }).fill("140");
    await button(old, "Add to bill").click();
    await old.getByRole("button", { name: "Cash", exact: true }).click();
    await button(old, "Save & Print").click();
    await old.getByText("BILL-1001 saved", { exact: true }).waitFor();

    await openView(old, "Backup & Data");
    await old.getByRole("heading", { name: "1 bill ka backup baaki hai" }).waitFor();
    // Listening starts before the click; a download that began earlier would be missed.
    const saving = old.waitForEvent("download");
    await button(old, /^Back up bills/).click();
    const download = await saving;
    const file = join(folder, download.suggestedFilename());
    await download.saveAs(file);
    // With the bills saved, the reminder moves on to the stock.
    await old.getByRole("heading", { name: "Stock ka backup baaki hai" }).waitFor();
    expect(download.suggestedFilename()).toMatch(/^Gupta-Kirana-Full-Backup-.*\.xlsx$/);

    const fresh = await shop.open("/app");
    await openView(fresh, "Backup & Data");
    await fresh.getByLabel("Backup file").setInputFiles(file);
    await fresh.getByRole("heading", { name: /^Restore Today/ }).waitFor();
    const word = fresh.getByLabel(/^Type .* to restore$/);
    // Part of the name must be refused, and nothing restored yet.
    await word.fill("gupta");
    await button(fresh, "Restore").last().click();
    await fresh.getByRole("alert").filter({ hasText: "Confirmation token must exactly match" }).waitFor();
    // The shop is "Gupta Kirana", so small letters are accepted, and Enter does the same as the
    // button.
    await word.fill("gupta kirana");
    await word.press("Enter");
    await fresh.getByText("Restored 1 bill(s) and 0 customer Udhaari ledger(s) from Excel backup.").waitFor();

    // The reload shows that the restored bill was stored and not merely held by the page.
    await fresh.reload();
    await openView(fresh, "Bills History");
    await fresh.getByText("BILL-1001").first().waitFor();
  } finally {
    // Runs after a failure too, so no backup stays in the temporary folder.
    rmSync(folder, { recursive: true, force: true });
  }
});
