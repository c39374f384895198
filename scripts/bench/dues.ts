/** Who owes what in a shop with 5,000 customers and 100,000 invoices: its screens, and a payment that comes in. */
import { withPage } from "./support/browser.ts";
import { type Figure, median, ms } from "./support/figures.ts";

const screens = { directory: "customer directory", ageing: "receivables with their ageing", analytics: "analytics" };

export default (): Promise<Figure[]> =>
  withPage("duesPage.tsx", async (page, startAnew) => {
    await page.evaluate(async () => {
      await window.creditShop!.fill("small", 20, 100);
      await window.creditShop!.fill("large", 5000, 100_000);
    });
    const figures: Figure[] = [];
    for (const [name, title] of Object.entries(screens)) {
      const times: number[] = [];
      for (let start = 0; start < 3; start++) {
        // Each screen as the first one that is opened after a start.
        await startAnew();
        await page.waitForTimeout(1000);
        times.push(await page.evaluate((name) => window.creditShop!.timeOpening(name, "large"), name));
      }
      // Whatever else the machine does can only make it slower.
      const time = Math.min(...times);
      figures.push({ what: `${title}: 5,000 customers`, measured: ms(time), atMost: "1 s", holds: time <= 1000 });
    }
    // In turns, so that both shops meet the same pace of the machine.
    const rounds = [];
    for (let round = 0; round < 20; round++) {
      rounds.push(
        await page.evaluate(async () => ({
          small: await window.creditShop!.timeCollections("small", 5),
          large: await window.creditShop!.timeCollections("large", 5),
        })),
      );
    }
    const ratio = median(rounds.map(({ small, large }) => median(large) / median(small)));
    return [
      ...figures,
      { what: "collect a payment there", measured: ms(median(rounds.flatMap(({ large }) => large))), atMost: "" },
      { what: "the same in a small shop", measured: ms(median(rounds.flatMap(({ small }) => small))), atMost: "" },
      { what: "large against small", measured: `${ratio.toFixed(1)} times`, atMost: "1.5 times", holds: ratio <= 1.5 },
    ];
  });
