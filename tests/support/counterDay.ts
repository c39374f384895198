/** A counter whose clock a journey sets, and whose printer it can read. */
import type { Page } from "playwright-core";
import { openBeside } from "./browser.ts";

interface CounterDay {
  /** Moves the counter's clock, as if the device had slept until then. */
  setClock(time: string): Promise<void>;
  /** Another window of this counter, opened now. */
  openAnew(): Promise<Page>;
  /** The slips so far, as text, the newest last. */
  slips(): Promise<string[]>;
}

/** The next pages of this context have both; a page that is open gets them when it is loaded again. */
export async function startDay(page: Page, time: string): Promise<CounterDay> {
  await page.context().addInitScript(
    `{
      const Clock = Date;
      // A window within the window, such as a slip, keeps the clock of the counter.
      const shift = () => top.clockShift ?? ${msUntil(time)};
      window.Date = class extends Clock {
        constructor(...parts) { parts.length ? super(...parts) : super(Clock.now() + shift()); }
        static now() { return Clock.now() + shift(); }
      };
      window.print = () => {
        (top.slips ??= []).push(document.body.innerText);
        dispatchEvent(new Event("afterprint"));
      };
    }`,
  );
  return {
    setClock: async (next) => {
      await page.evaluate(`clockShift = ${msUntil(next)}; dispatchEvent(new Event("focus"))`);
    },
    openAnew: async () => openBeside(page, "/app", `clockShift = ${await page.evaluate("clockShift")}`),
    slips: async () => (await page.evaluate("window.slips ?? []")) as string[],
  };
}

const msUntil = (time: string): number => Date.parse(time) - Date.now();
