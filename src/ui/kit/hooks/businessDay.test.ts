import { expect, test } from "vitest";
import { dayTitle, msUntilNextDay, rolledOver } from "./businessDay.ts";

test("midnight moves who looks at today, and leaves who looks at an earlier day", () => {
  const today = "2026-12-26";
  expect(rolledOver({ today, selected: today }, "2026-12-27")).toEqual({ today: "2026-12-27", selected: "2026-12-27" });
  const earlier = rolledOver({ today, selected: "2026-12-25" }, "2026-12-27");
  expect(dayTitle({ today, selected: "2026-12-25" })).toBe("Yesterday");
  expect(dayTitle(earlier)).toBe("25-12-2026");
  const late = new Date(2026, 11, 26, 23, 59, 59, 900).getTime();
  expect(msUntilNextDay(late - 59_000)).toBe(59_250);
  expect(msUntilNextDay(late)).toBe(1000);
});
