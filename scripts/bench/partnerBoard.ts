/** The order board of a partner restaurant with 10,000 finished orders and 60 open ones, against that of a new one. */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { openBrowser, servePage } from "./support/browser.ts";
import { type Figure, median, ms } from "./support/figures.ts";

export default async (): Promise<Figure[]> => {
  const folder = mkdtempSync(join(tmpdir(), "bench-"));
  const served = await servePage(fileURLToPath(new URL("support/partnerPage.tsx", import.meta.url)));
  const browser = await openBrowser(folder);
  try {
    const page = await browser.newPage();
    await page.setViewportSize({ width: 1366, height: 768 });
    const open = async () => {
      await page.goto(served.url);
      await page.waitForFunction(() => window.partnerShop !== undefined);
    };
    await open();
    await page.evaluate(async () => {
      await window.partnerShop!.fill("new", 0, 0, 10);
      await window.partnerShop!.fill("busy", 10_000, 60, 300);
    });
    const boards: Record<"new" | "busy", number[]> = { new: [], busy: [] };
    for (let start = 0; start < 12; start++) {
      // Each board as the first one that is opened after a start.
      const shop = start % 2 ? "busy" : "new";
      await open();
      await page.waitForTimeout(1000);
      boards[shop].push(await page.evaluate((name) => window.partnerShop!.timeBoard(name), shop));
    }
    const orders: Record<"new" | "busy", number[]> = { new: [], busy: [] };
    for (let round = 0; round < 20; round++) {
      for (const shop of ["new", "busy"] as const) {
        orders[shop].push(await page.evaluate((name) => window.partnerShop!.timeOrder(name), shop));
      }
    }
    // Whatever else the machine does can only make it slower.
    const small = Math.min(...boards.new);
    const large = Math.min(...boards.busy);
    return [
      { what: "a new restaurant's order board", measured: ms(small), atMost: "" },
      {
        what: "with 60 open orders and 10,000 finished ones",
        measured: ms(large),
        atMost: "100 ms more",
        holds: large - small <= 100,
      },
      { what: "an order of dish 300 there, placed and saved", measured: ms(median(orders.busy)), atMost: "" },
      { what: "an order in the new restaurant", measured: ms(median(orders.new)), atMost: "" },
    ];
  } finally {
    await browser.close();
    await served.stop();
    rmSync(folder, { recursive: true, force: true });
  }
};
