/** Opening the real page: how soon a year-old shop's first screen answers, and how much the network brings. */
import type { BrowserContext, Page } from "playwright-core";
import { busyYear } from "./support/busyYear.ts";
import { type Figure, median, ms } from "./support/figures.ts";
import { type System, withSystem } from "./support/system.ts";

export default (): Promise<Figure[]> =>
  withSystem(async (system) => {
    const counter = await system.openBrowser();
    const merchantKb = await loadedKb(counter, `${system.url}/app`, answers);
    const guestKb = await loadedKb(await system.openBrowser(), `${system.url}/order/sharma-stores/T1`, rest);
    const strangerKb = await loadedKb(await system.openBrowser(), `${system.url}/`, rest, "everything");

    await system.fill(counter, busyYear);
    const starts: number[] = [];
    for (let start = 0; start < 5; start++) starts.push(await timeStart(counter, system));
    const opened = median(starts);
    return [
      {
        what: "page start until a year-old shop's first screen",
        measured: ms(opened),
        atMost: "1500 ms",
        holds: opened <= 1500,
      },
      {
        what: "script of a merchant's first screen, compressed",
        measured: `${merchantKb} KB`,
        atMost: "250 KB",
        holds: merchantKb <= 250,
      },
      {
        what: "script of a guest's table menu, compressed",
        measured: `${guestKb} KB`,
        atMost: "120 KB",
        holds: guestKb <= 120,
      },
      {
        what: "all that the web root loads before the first tap",
        measured: `${strangerKb} KB`,
        atMost: "150 KB",
        holds: strangerKb <= 150,
      },
    ];
  });

const rest = (page: Page): Promise<void> => page.waitForTimeout(3000);

/** The first view stands. What the page fetches afterwards is for the screens to come. */
const answers = async (page: Page): Promise<void> => {
  await page.waitForFunction(() => document.querySelector("main")?.textContent.trim());
};

async function timeStart(browser: BrowserContext, { url }: System): Promise<number> {
  const page = await browser.newPage();
  await page.goto(`${url}/app`, { waitUntil: "commit" });
  await answers(page);
  const time = await page.evaluate(() => performance.now());
  await page.close();
  return time;
}

async function loadedKb(
  browser: BrowserContext,
  url: string,
  isThere: (page: Page) => Promise<void>,
  what: "scripts" | "everything" = "scripts",
): Promise<number> {
  const page = await browser.newPage();
  const network = await browser.newCDPSession(page);
  const sizes = new Map<string, number>();
  network.on("Network.requestWillBeSent", ({ requestId, type, request }) => {
    // What stands inside a file came with it.
    const isFetched = !request.url.startsWith("data:");
    if (isFetched && (what === "everything" || type === "Script")) sizes.set(requestId, 0);
  });
  network.on("Network.loadingFinished", ({ requestId, encodedDataLength }) => {
    if (sizes.has(requestId)) sizes.set(requestId, encodedDataLength);
  });
  await network.send("Network.enable");
  await page.goto(url);
  await isThere(page);
  const needed = [...sizes.keys()];
  await page.waitForTimeout(1000);
  await page.close();
  return Math.round(needed.reduce((sum, script) => sum + sizes.get(script)!, 0) / 1024);
}
