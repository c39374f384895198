/** The stock room of a shop with 20,000 products and 300,000 movements: searching it, and booking a purchase. */
import { withPage } from "./support/browser.ts";
import { type Figure, median, ms } from "./support/figures.ts";

export default (): Promise<Figure[]> =>
  withPage("stockPage.ts", async (page, startAnew) => {
    await page.evaluate(async () => {
      await window.stockRoom!.fill("empty", 8, 0);
      await window.stockRoom!.fill("full", 20_000, 300_000);
    });
    await startAnew();
    const [first] = await page.evaluate(() => window.stockRoom!.timeSearch("full", "chai patti"));
    // Typed a few times: each letter counts as it usually is, not as the machine once kept it waiting.
    const typed = await page.evaluate(() =>
      Array.from({ length: 5 }, () => window.stockRoom!.timeSearch("full", "besan 19")),
    );
    const letters = typed[0]!.map((_, at) => median(typed.map((times) => times[at]!)));
    // In turns, so that both shops meet the same pace of the machine.
    const rounds = [];
    for (let round = 0; round < 6; round++) {
      rounds.push(
        await page.evaluate(async () => ({
          empty: await window.stockRoom!.timePostings("empty", 6),
          full: await window.stockRoom!.timePostings("full", 6),
        })),
      );
    }
    const stored = (times: { stored: number }[]) => median(times.map((time) => time.stored));
    const engine = median(rounds.flatMap(({ full }) => full.map((time) => time.engine)));
    const full = median(rounds.map((round) => stored(round.full)));
    const empty = median(rounds.map((round) => stored(round.empty)));
    const ratio = median(rounds.map((round) => stored(round.full) / stored(round.empty)));
    const letter = median(letters);
    const slowest = Math.max(...letters);
    return [
      { what: "first search among 20,000 products", measured: ms(first!), atMost: "" },
      { what: "a letter more in that search", measured: ms(letter), atMost: "16 ms", holds: letter <= 16 },
      { what: "the same, the slowest letter", measured: ms(slowest), atMost: "33 ms", holds: slowest <= 33 },
      { what: "complete a purchase after 300,000 movements: engine", measured: ms(engine), atMost: "" },
      { what: "complete a purchase after 300,000 movements: on disk", measured: ms(full), atMost: "" },
      { what: "the same in an empty shop", measured: ms(empty), atMost: "" },
      { what: "full against empty", measured: `${ratio.toFixed(1)} times`, atMost: "2 times", holds: ratio <= 2 },
    ];
  });
