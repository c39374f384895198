/** The reports of a back office with a year of 200 sales a day: opening each one, and asking for other days. */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { openBrowser, servePage } from "./support/browser.ts";
import { type Figure, ms } from "./support/figures.ts";

const reports = [
  ...[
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
  ],
];
const periods = ["Last Month", "This Month", "This Year"];

export default async (): Promise<Figure[]> => {
  const folder = mkdtempSync(join(tmpdir(), "bench-"));
  const served = await servePage(fileURLToPath(new URL("support/reportsPage.tsx", import.meta.url)));
  const browser = await openBrowser(folder);
  try {
    const page = await browser.newPage();
    // A phone shows all periods side by side.
    await page.setViewportSize({ width: 390, height: 800 });
    await page.goto(served.url);
    await page.waitForFunction(() => window.reportShop !== undefined);
    await page.evaluate(() => window.reportShop!.fillCounter("year"));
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
    return [
      { what: "73,000 sales: the first report after a start", measured: ms(first), atMost: "" },
      { what: `the slowest report (${report})`, measured: ms(opening), atMost: "300 ms", holds: opening <= 300 },
      { what: `sales of another period (${period})`, measured: ms(change), atMost: "150 ms", holds: change <= 150 },
    ];
  } finally {
    await browser.close();
    await served.stop();
    rmSync(folder, { recursive: true, force: true });
  }
};
