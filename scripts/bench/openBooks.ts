/** Opening the page's books: everything that a year-old shop has stored, into memory. */
import { type Figure, median, ms } from "./support/figures.ts";
import { withShopPage } from "./support/shop.ts";

export default (): Promise<Figure[]> =>
  withShopPage(async (page, startAnew) => {
    const times: number[] = [];
    for (let opening = 0; opening < 5; opening++) {
      await startAnew();
      times.push(await page.evaluate(() => window.shop!.openedInMs));
    }
    const opened = median(times);
    return [
      { what: "load a year of books into memory", measured: ms(opened), atMost: "1000 ms", holds: opened <= 1000 },
    ];
  });
