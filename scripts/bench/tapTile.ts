/** A tap on an item until the counted tile and the new total stand on the screen: 500 items, a year of bills. */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { openBrowser, servePage } from "./support/browser.ts";
import { type Figure, ms } from "./support/figures.ts";

export default async (): Promise<Figure[]> => {
  const folder = mkdtempSync(join(tmpdir(), "bench-"));
  const served = await servePage(fileURLToPath(new URL("support/tilesPage.tsx", import.meta.url)));
  const browser = await openBrowser(folder);
  try {
    const page = await browser.newPage();
    await page.setViewportSize({ width: 1366, height: 768 });
    await page.goto(served.url);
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
    const sorted = times.slice(10).toSorted((a, b) => a - b);
    const [middle = 0, slow = 0] = [0.5, 0.95].map((share) => sorted[Math.floor(sorted.length * share)]);
    return [
      {
        what: "tap on one of 500 tiles until it is painted",
        measured: ms(middle),
        atMost: "50 ms",
        holds: middle <= 50,
      },
      { what: "the same, the slowest of twenty", measured: ms(slow), atMost: "" },
    ];
  } finally {
    await browser.close();
    await served.stop();
    rmSync(folder, { recursive: true, force: true });
  }
};
