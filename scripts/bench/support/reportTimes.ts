import type { Page } from "playwright-core";
import { withPage } from "./browser.ts";
import { type Figure, ms } from "./figures.ts";

const reports = [
  "Sales",
  "Purchases",
  "Stock",
  "Kharcha",
  "Payments",
  "Customers",
  "Suppliers",
  "Cash book",
  "Analytics",
  "Day Summary",
];
const periods = ["Last Month", "This Month", "This Year"];

/** How long a reports screen takes to open each report of a year-old shop, and to go to other days, at most in ms. */
export const timeReports = (
  fill: (page: Page) => Promise<unknown>,
  atMost: { opening: number; period: number },
): Promise<Figure[]> =>
  withPage("reportsPage.tsx", async (page) => {
    // A phone shows all periods side by side.
    await page.setViewportSize({ width: 390, height: 800 });
    await fill(page);
    const first = await page.evaluate(() => window.reportShop!.timeOpening("year"));
    const tap = (name: string) => page.evaluate((name) => window.reportShop!.timeTap(name), name);

    // Whatever else the machine does can only make it slower.
    const least = async (names: readonly string[]) => {
      const times = new Map<string, number>();
      for (let round = 0; round < 3; round++) {
        for (const name of names)
          times.set(name, Math.min(times.get(name) ?? Number.POSITIVE_INFINITY, await tap(name)));
      }
      return [...times].reduce((most, one) => (one[1] > most[1] ? one : most));
    };
    const [report, opening] = await least(reports);
    await tap("Sales");
    const [period, change] = await least(periods);
    const held = (what: string, measured: number, most: number): Figure => ({
      what,
      measured: ms(measured),
      atMost: ms(most),
      holds: measured <= most,
    });
    return [
      { what: "73,000 sales: the first report after a start", measured: ms(first), atMost: "" },
      held(`the slowest report (${report})`, opening, atMost.opening),
      held(`sales of another period (${period})`, change, atMost.period),
    ];
  });
