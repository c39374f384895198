/** A year-old shop into its backup and its workbook and back, and how long that keeps the counter waiting. */
import { withPage } from "./support/browser.ts";
import { type Figure, ms } from "./support/figures.ts";

const titles = {
  written: "workbook of 73,000 bills: write",
  read: "the same: read",
  restored: "the same: put back on an empty device",
  packed: "package of 20,000 back-office sales: make",
  unpacked: "the same: restore into another shop",
};

export default (): Promise<Figure[]> =>
  withPage("backupPage.ts", async (page) => {
    await page.evaluate(() => window.backupShop!.fill("year", 20_000));
    const times = await page.evaluate(() => window.backupShop!.time("year"));
    if (times.bills !== 73_000 || times.status !== "COMPLETED") throw new Error(JSON.stringify(times));
    return Object.entries(titles).flatMap(([name, what]) => {
      const { took, halt } = times[name as keyof typeof titles];
      return [
        { what, measured: ms(took), atMost: "10 s", holds: took <= 10_000 },
        { what: "  longest halt of the page meanwhile", measured: ms(halt), atMost: "" },
      ];
    });
  });
