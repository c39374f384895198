/** Opens the running system in Chromium, as a person at the counter sees it. */
import { type Browser, type BrowserContextOptions, chromium, type Page } from "playwright-core";
import { afterAll, inject } from "vitest";
import { chromiumPath } from "../../scripts/bench/support/browser.ts";
import { clockAhead, moveClock } from "./clock.ts";

/** The sizes that every screen must work at. */
export const counterPc = { width: 1366, height: 768 };
export const phone = { width: 360, height: 740 };

/**
 * All journeys ask one server, from one machine. Each file says that it stands at an address of its own, as shops do, or
 * on a quick machine they would together ask more often than a stranger may.
 */
export const fromOwnAddress = { "X-Forwarded-For": `127.1.${(process.pid >> 8) & 255}.${process.pid & 255}` };

let browser: Promise<Browser> | undefined;

/**
 * A fresh browser profile at the given size, at a path of the running server. Two pages of one `context`
 * share what is stored, as two windows of one counter do.
 */
export async function openPage(path: string, size = counterPc, options: BrowserContextOptions = {}): Promise<Page> {
  browser ??= chromium.launch({ executablePath: chromiumPath(), args: ["--no-sandbox"] });
  const context = await (await browser).newContext({
    viewport: size,
    locale: "en-IN",
    timezoneId: "Asia/Kolkata",
    baseURL: inject("serverUrl"),
    // A page from elsewhere may not send it to the server.
    extraHTTPHeaders: path.startsWith("/") ? fromOwnAddress : {},
    ...options,
  });
  // A busy machine takes its time; only what never comes is a fault.
  context.setDefaultTimeout(90_000);
  // While a browser opens its print dialog it drops every tap, and here nobody sees that dialog.
  await context.addInitScript("window.print = () => void dispatchEvent(new Event('afterprint'))");
  await context.addInitScript(moveClock, clockAhead());
  await context.addInitScript(forgetNewerWords);
  const page = await context.newPage();
  await page.goto(path);
  return page;
}

/** Leaves the page what Chrome 92 offers: many a counter stands on a PC, and many a guest orders on a phone, of those years. */
function forgetNewerWords(): void {
  const newer: [owner: object, ...names: string[]][] = [
    [Array.prototype, "toSorted", "toReversed", "toSpliced", "with", "findLast", "findLastIndex"],
    [Array, "fromAsync"],
    [Object, "groupBy", "hasOwn"],
    [globalThis, "structuredClone"],
    [Map, "groupBy"],
    [Promise, "withResolvers", "try"],
    [Set.prototype, "union", "intersection", "difference", "isSubsetOf", "isSupersetOf", "isDisjointFrom"],
    [
      Object.getPrototypeOf(Object.getPrototypeOf([].values())),
      "map",
      "filter",
      "take",
      "drop",
      "some",
      "find",
      "toArray",
    ],
    [AbortSignal, "any", "timeout"],
    [URL, "parse", "canParse"],
    [URLSearchParams.prototype, "size"],
  ];
  for (const [owner, ...names] of newer) for (const name of names) Reflect.deleteProperty(owner, name);
}

/**
 * A second window of the same counter. It stands beside the first one: of two tabs in one window the browser draws only
 * one, and a click on the other waits a second or more. The script runs before those of the page.
 */
export async function openBeside(first: Page, path = "/app", script = ""): Promise<Page> {
  const opened = first.context().waitForEvent("page");
  await first.evaluate(() => void window.open("about:blank", "_blank", "popup,noopener"));
  const page = await opened;
  await page.addInitScript(script);
  await page.goto(path);
  return page;
}

/** Goes to a screen of the merchant app by its name, as the search offers it. */
export async function openView(page: Page, name: string): Promise<void> {
  await page.getByRole("navigation").first().waitFor();
  await page.keyboard.press("Control+k");
  const search = page.getByRole("dialog", { name: "Search" });
  await search.getByRole("combobox").fill(name);
  await search.getByRole("option", { name }).first().click();
}

afterAll(async () => {
  await (await browser)?.close();
  browser = undefined;
});
