/** Opening the page's books: everything that a year-old shop has stored, into memory. */
import { type Figure, ms } from "./support/figures.ts";
import { withShopPage } from "./support/shop.ts";

export default (): Promise<Figure[]> =>
  withShopPage(async ({ page }) => {
    const times: number[] = [];
    for (let opening = 0; opening < 5; opening++) {
      await page.reload();
      await page.waitForFunction(() => window.shop !== undefined);
      times.push(await page.evaluate(() => window.shop!.openedInMs));
    }
    const opened = times.toSorted((a, b) => a - b)[2]!;
    return [
      { what: "load a year of books into memory", measured: ms(opened), atMost: "1000 ms", holds: opened <= 1000 },
    ];
  });
