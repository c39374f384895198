/** Whether the month made money, asked of books with 200,000 postings. */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { openBrowser, servePage } from "./support/browser.ts";
import { type Figure, ms } from "./support/figures.ts";

export default async (): Promise<Figure[]> => {
  const folder = mkdtempSync(join(tmpdir(), "bench-"));
  const served = await servePage(fileURLToPath(new URL("support/profitPage.tsx", import.meta.url)));
  const browser = await openBrowser(folder);
  try {
    const page = await browser.newPage();
    const open = async () => {
      await page.goto(served.url);
      await page.waitForFunction(() => window.soldShop !== undefined);
    };
    await open();
    await page.evaluate(() => window.soldShop!.fill(200_000));
    const times: number[] = [];
    for (let start = 0; start < 3; start++) {
      await open();
      await page.waitForTimeout(1000);
      times.push(await page.evaluate(() => window.soldShop!.timeOpening()));
    }
    // Whatever else the machine does can only make it slower.
    const time = Math.min(...times);
    return [{ what: "profit and loss: 200,000 postings", measured: ms(time), atMost: "1 s", holds: time <= 1000 }];
  } finally {
    await browser.close();
    await served.stop();
    rmSync(folder, { recursive: true, force: true });
  }
};
