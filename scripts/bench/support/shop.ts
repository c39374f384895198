import type { Page } from "playwright-core";
import { withPage } from "./browser.ts";
import { busyYear } from "./busyYear.ts";

/** A page with a year of a busy shop's books under the business id "year", saved and opened anew. */
export const withShopPage = <T>(use: (page: Page, startAnew: () => Promise<unknown>) => Promise<T>): Promise<T> =>
  withPage("shopPage.ts", async (page, startAnew) => {
    await page.evaluate((size) => window.shop!.fill("year", size), busyYear);
    await startAnew();
    return use(page, startAnew);
  });
