/** The reports of a back office with a year of 200 sales a day: opening each one, and asking for other days. */
import { timeReports } from "./support/reportTimes.ts";

export default () =>
  timeReports((page) => page.evaluate(() => window.reportShop!.fill("year", 365, 200)), { opening: 1000, period: 300 });
