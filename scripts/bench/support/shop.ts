import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import type { Page } from "playwright-core";
import { openBrowser, servePage } from "./browser.ts";
import { busyYear } from "./busyYear.ts";

/** A page with a year of a busy shop's books under the business id "year", saved and opened anew. */
export async function withShopPage<T>(use: (opened: { page: Page }) => Promise<T>): Promise<T> {
  const folder = mkdtempSync(join(tmpdir(), "bench-"));
  const served = await servePage(fileURLToPath(new URL("shopPage.ts", import.meta.url)));
  const browser = await openBrowser(folder);
  try {
    const page = await browser.newPage();
    await page.goto(served.url);
    await page.waitForFunction(() => window.shop !== undefined);
    await page.evaluate((size) => window.shop!.fill("year", size), busyYear);
    await page.reload();
    await page.waitForFunction(() => window.shop !== undefined);
    return await use({ page });
  } finally {
    await browser.close();
    await served.stop();
    rmSync(folder, { recursive: true, force: true });
  }
}
