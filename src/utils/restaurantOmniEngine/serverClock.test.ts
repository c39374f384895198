import { afterEach, expect, test } from "vitest";
import { nowMs, setClock } from "../../shared/clock.ts";
import { todayKey } from "../../shared/days.ts";
import { followServerClock } from "./books.ts";
import { takeAnswer } from "./serverAnswers.ts";

afterEach(() => setClock());

test("a till whose clock is a day behind shows the shop's day, and a server with an old clock moves nobody back", () => {
  const shop = "clock_shop";
  const noon = new Date(2026, 11, 30, 12).getTime();
  setClock(noon);
  const stop = followServerClock(shop);
  const hear = (serverNow: Date, revision: number) => {
    takeAnswer(shop, { state: {}, isPartial: true, revision, serverNow: serverNow.toISOString() }, { askedAt: noon });
    return todayKey();
  };
  expect(hear(new Date(2026, 11, 31, 12), 1)).toBe("2026-12-31");
  expect(nowMs()).toBe(noon + 24 * 3_600_000);
  expect(hear(new Date(2026, 10, 2, 12), 2)).toBe("2026-12-31");
  stop();
  expect(todayKey()).toBe("2026-12-30");
});

test("an answer that waited while the device slept sets no clock back", () => {
  const shop = "sleepy_shop";
  const four = new Date(2026, 11, 30, 4).getTime();
  const noon = new Date(2026, 11, 30, 12).getTime();
  const stop = followServerClock(shop);
  const serverNow = new Date(four).toISOString();
  for (const [at, wakes] of [four, noon].entries()) {
    setClock(wakes);
    takeAnswer(shop, { state: {}, isPartial: true, revision: at + 1, serverNow }, { askedAt: four });
    expect(nowMs()).toBe(wakes);
  }
  stop();
});
