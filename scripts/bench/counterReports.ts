/** The same reports in a shop that has a year of bills from its counter and nothing else. */
import { timeReports } from "./support/reportTimes.ts";

export default () =>
  timeReports((page) => page.evaluate(() => window.reportShop!.fillCounter("year")), { opening: 300, period: 150 });
