/** Views that look back over a year of bills, each as the first one after a start, on a PC six times slower than this one. */
import { withPage } from "./support/browser.ts";
import { type Figure, ms } from "./support/figures.ts";

const openings = [
  ["Reports of a kirana", "kirana", "reports"],
  ["Daily Closing of a kirana", "kirana", "closing"],
  ["Daily Closing of a restaurant", "restaurant", "closing"],
  ["Bills of a restaurant", "restaurant", "bills"],
] as const;

export default (): Promise<Figure[]> =>
  withPage("openingPage.tsx", async (page, startAnew) => {
    const processor = await page.context().newCDPSession(page);
    await page.evaluate(() => window.yearOldShops!.fill());
    const figures: Figure[] = [];
    for (const [what, shop, view] of openings) {
      const times: number[] = [];
      for (let start = 0; start < 3; start++) {
        await startAnew();
        await page.waitForTimeout(1000);
        await processor.send("Emulation.setCPUThrottlingRate", { rate: 6 });
        times.push(await page.evaluate((opened) => window.yearOldShops!.timeOpening(...opened), [shop, view] as const));
        await processor.send("Emulation.setCPUThrottlingRate", { rate: 1 });
      }
      // Whatever else the machine does can only make it slower.
      const time = Math.min(...times);
      figures.push({
        what: `first opening, slow PC: ${what}`,
        measured: ms(time),
        atMost: "600 ms",
        holds: time <= 600,
      });
    }
    return figures;
  });
