/** Ringing up a bill, in a shop that begins and in one with a year of bills: the engine alone, and until the bill is on disk. */
import { busyYear } from "./support/busyYear.ts";
import { type Figure, median, ms } from "./support/figures.ts";
import { withShopPage } from "./support/shop.ts";

export default (): Promise<Figure[]> =>
  withShopPage(async (page) => {
    await page.evaluate((size) => window.shop!.fill("new", size), { ...busyYear, days: 0 });
    // In turns, so that both shops meet the same pace of the machine.
    const rounds = [];
    for (let round = 0; round < 6; round++) {
      rounds.push(
        await page.evaluate(async () => ({
          empty: await window.shop!.timeSales("new", 10),
          year: await window.shop!.timeSales("year", 10),
        })),
      );
    }
    const empty = median(rounds.map(({ empty: { stored } }) => stored));
    const year = median(rounds.map(({ year: { stored } }) => stored));
    const engine = median(rounds.map(({ year: { engine: time } }) => time));
    const ratio = median(rounds.map((round) => round.year.stored / round.empty.stored));
    return [
      {
        what: "save a bill, year-old shop: until the engine answers",
        measured: ms(engine),
        atMost: "50 ms",
        holds: engine <= 50,
      },
      {
        what: "save a bill, year-old shop: until it is on disk",
        measured: ms(year),
        atMost: "50 ms",
        holds: year <= 50,
      },
      { what: "the same in a new shop", measured: ms(empty), atMost: "" },
      {
        what: "year-old shop against a new one",
        measured: `${ratio.toFixed(1)} times`,
        atMost: "2 times",
        holds: ratio <= 2,
      },
    ];
  });
