/** Whether the month made money, asked of books with 200,000 postings. */
import { withPage } from "./support/browser.ts";
import { type Figure, ms } from "./support/figures.ts";

export default (): Promise<Figure[]> =>
  withPage("profitPage.tsx", async (page, startAnew) => {
    await page.evaluate(() => window.soldShop!.fill(200_000));
    const times: number[] = [];
    for (let start = 0; start < 3; start++) {
      await startAnew();
      await page.waitForTimeout(1000);
      times.push(await page.evaluate(() => window.soldShop!.timeOpening()));
    }
    // Whatever else the machine does can only make it slower.
    const time = Math.min(...times);
    return [{ what: "profit and loss: 200,000 postings", measured: ms(time), atMost: "1 s", holds: time <= 1000 }];
  });
