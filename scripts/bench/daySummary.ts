/** The day's figures, which every screen asks for after each sale: in a new shop and in one with a year of bills. */
import type { Page } from "playwright-core";
import { busyYear } from "./support/busyYear.ts";
import { type Figure, median, ms } from "./support/figures.ts";
import { withShopPage } from "./support/shop.ts";

export default (): Promise<Figure[]> =>
  withShopPage(async (page) => {
    // The same goods and customers, but no bills yet.
    await page.evaluate((size) => window.shop!.fill("new", size), { ...busyYear, days: 0 });
    const rounds = [];
    for (let round = 0; round < 6; round++) {
      rounds.push({ empty: await timeSummaries(page, "new"), year: await timeSummaries(page, "year") });
    }
    const year = median(rounds.map((round) => round.year));
    const empty = median(rounds.map((round) => round.empty));
    const ratio = year / empty;
    return [
      { what: "the day's figures after a sale, year-old shop", measured: ms(year), atMost: "5 ms", holds: year <= 5 },
      { what: "the same in a new shop", measured: ms(empty), atMost: "" },
      {
        what: "the day's figures, year-old shop against a new one",
        measured: `${ratio.toFixed(1)} times`,
        atMost: "2 times",
        holds: ratio <= 2,
      },
    ];
  });

const timeSummaries = (page: Page, businessId: string): Promise<number> =>
  page.evaluate((shop) => {
    const { sell, engine } = window.shop!;
    const sales = 60;
    let time = 0;
    engine.getSummary(shop);
    // The browser's clock is coarse; over many sales its error evens out.
    for (let sale = 0; sale < sales; sale++) {
      sell(shop);
      const start = performance.now();
      engine.getSummary(shop);
      time += performance.now() - start;
    }
    return time / sales;
  }, businessId);
