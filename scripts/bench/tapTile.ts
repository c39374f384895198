/** A tap on an item until the counted tile and the new total stand on the screen: 500 items, a year of bills. */
import { withPage } from "./support/browser.ts";
import { type Figure, median, ms, percentile } from "./support/figures.ts";

export default (): Promise<Figure[]> =>
  withPage(
    "tilesPage.tsx",
    async (page) => {
      await page.locator("[data-tile]").nth(23).waitFor();
      // From the event on, through React, layout and paint: a task after the frame's callbacks runs when it is painted.
      await page.evaluate(() => {
        const times: number[] = [];
        Object.assign(window, { tapTimes: times });
        window.addEventListener(
          "pointerup",
          ({ timeStamp }) =>
            requestAnimationFrame(() => {
              const { port1, port2 } = new MessageChannel();
              port1.onmessage = () => times.push(performance.now() - timeStamp);
              port2.postMessage(0);
            }),
          { capture: true },
        );
      });
      for (let tap = 0; tap < 60; tap++) {
        await page
          .locator("[data-tile]")
          .nth(tap % 24)
          .click();
        await page.waitForTimeout(30);
      }
      const times = await page.evaluate(() => (window as unknown as { tapTimes: number[] }).tapTimes);
      const warm = times.slice(10);
      const middle = median(warm);
      const slow = percentile(warm, 0.95);
      return [
        {
          what: "tap on one of 500 tiles until it is painted",
          measured: ms(middle),
          atMost: "50 ms",
          holds: middle <= 50,
        },
        { what: "the same, the slowest of twenty", measured: ms(slow), atMost: "" },
      ];
    },
    { isStyled: true },
  );
