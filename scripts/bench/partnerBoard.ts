/** The order board of a partner restaurant with 10,000 finished orders and 60 open ones, against that of a new one. */
import { withPage } from "./support/browser.ts";
import { type Figure, median, ms } from "./support/figures.ts";

export default (): Promise<Figure[]> =>
  withPage("partnerPage.tsx", async (page, startAnew) => {
    await page.evaluate(async () => {
      await window.partnerShop!.fill("new", 0, 0, 10);
      await window.partnerShop!.fill("busy", 10_000, 60, 300);
    });
    const boards: Record<"new" | "busy", number[]> = { new: [], busy: [] };
    for (let start = 0; start < 12; start++) {
      // Each board as the first one that is opened after a start.
      const shop = start % 2 ? "busy" : "new";
      await startAnew();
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
  });
