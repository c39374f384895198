import { expect, test } from "vitest";
import { DayLedger } from "./dayLedger.ts";
import { toLocalDateKey } from "./days.ts";

interface Sale {
  at: string;
  rupees: number;
}
const newLedger = () => new DayLedger((sale: Sale) => sale.at, { sales: ({ rupees }) => rupees });

test("following a list change by change gives what a fresh count gives, in the list's order", () => {
  const seed = Date.now() % 1_000_000;
  let state = seed;
  const upTo = (most: number) => {
    state = (state * 48_271 + 11) % 2_147_483_647;
    return state % (most + 1);
  };
  const sale = (): Sale => ({
    at: new Date(Date.UTC(2026, 11, 1 + upTo(6), upTo(23))).toISOString(),
    rupees: upTo(9999) / 100,
  });
  const following = newLedger();
  let list: readonly Sale[] = [];

  for (let step = 0; step < 500; step++) {
    const at = upTo(list.length);
    const cut = upTo(3);
    list = [...list.slice(0, at), ...Array.from({ length: upTo(3) }, sale), ...list.slice(at + cut)];
    const fresh = newLedger().follow(list);
    following.follow(list);
    const clearance = sale().at;
    expect(following.sums(), `seed ${seed}, step ${step}`).toEqual(fresh.sums());
    expect(following.sumsAfter(clearance)).toEqual(fresh.sums(list.filter((one) => one.at > clearance)));
    for (let day = 1; day <= 8; day++) {
      const key = `2026-12-0${day}`;
      expect(following.on(key), `seed ${seed}, step ${step}`).toEqual(
        list.filter((one) => toLocalDateKey(one.at) === key),
      );
    }
  }
});
