/** Questions to the assistant of a year-old shop, without a network: how soon one is on the screen, and its answer. */
import type { Page } from "playwright-core";
import { busyYear } from "./support/busyYear.ts";
import { type Figure, ms } from "./support/figures.ts";
import { withSystem } from "./support/system.ts";

/**
 * The order matters: the answer to the first question is a figure of its own.
 */
const questions = [
  "Aaj kitna hua?",
  "is mahine ka munafa",
  "business health score",
  "is saal ki bikri",
  "sales forecast",
];

export default (): Promise<Figure[]> =>
  withSystem(async (system) => {
    const browser = await system.openBrowser();
    await system.fill(browser, busyYear);
    const page = await browser.newPage();
    await page.goto(`${system.url}/app`);
    const search = page.getByRole("button", { name: /^Search/ }).first();
    await search.click();
    await page.getByPlaceholder("Search page, grahak, bill, item").fill("Business Assistant");
    await page.getByRole("option").filter({ hasText: "Business Assistant" }).first().click();
    await page.getByLabel("Question").waitFor();
    // Only now, because the page and the assistant had to be loaded from the server first.
    await browser.setOffline(true);
    // As long as it takes to type the first one.
    await page.waitForTimeout(3000);
    const times: { question: string; shown: number; answered: number }[] = [];
    // One after another, since each measurement counts the entries that the earlier questions left
    // in the log.
    for (const question of questions) times.push({ question, ...(await timeQuestion(page, question)) });
    // toSorted works on a copy, so times[0] remains the question asked first.
    const slowest = (what: "shown" | "answered") => times.toSorted((a, b) => b[what] - a[what])[0]!;
    const shown = slowest("shown");
    const answered = slowest("answered");
    return [
      {
        what: `a question is on the screen (${shown.question})`,
        measured: ms(shown.shown),
        atMost: "34 ms",
        holds: shown.shown <= 34,
      },
      { what: `its answer (first: ${times[0]!.question})`, measured: ms(times[0]!.answered), atMost: "" },
      {
        what: `the slowest answer (${answered.question})`,
        measured: ms(answered.answered),
        atMost: "200 ms",
        holds: answered.answered <= 200,
      },
    ];
  });

async function timeQuestion(page: Page, question: string): Promise<{ shown: number; answered: number }> {
  await page.getByLabel("Question").fill(question);
  await page.evaluate(() => {
    const log = document.querySelector('[role="log"]')!;
    // Entries without a role directly in the log. With 4 before, the fifth is the question and the
    // sixth its answer.
    const before = log.querySelectorAll(":scope > :not([role])").length;
    // Kept on window instead of returned: evaluate would wait for a returned promise, and Enter is
    // pressed only afterwards.
    window.asked = new Promise((resolve) => {
      let start = 0;
      let shown = 0;
      // In the capture phase on window, so the clock starts before the page's own key handlers do
      // their work.
      addEventListener("keydown", () => (start ||= performance.now()), { capture: true, once: true });
      // Looks once per frame. If question and answer appear in the same frame, both times are
      // practically equal.
      const look = () => {
        const count = log.querySelectorAll(":scope > :not([role])").length - before;
        if (count >= 1) shown ||= performance.now();
        if (count < 2) requestAnimationFrame(look);
        else resolve({ shown: shown - start, answered: performance.now() - start });
      };
      requestAnimationFrame(look);
    });
  });
  await page.keyboard.press("Enter");
  // This second call waits until the answer has appeared and brings the times out of the page.
  return page.evaluate(() => window.asked!);
}

declare global {
  interface Window {
    /**
     * Absent until the first question is timed, and replaced by each one after it.
     */
    asked?: Promise<{ shown: number; answered: number }>;
  }
}
