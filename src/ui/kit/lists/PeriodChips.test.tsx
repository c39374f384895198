import { render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { useState } from "react";
import { expect, test } from "vitest";
import type { Period } from "../hooks/days.ts";
import { PeriodChips } from "./PeriodChips.tsx";

function Days() {
  const [period, setPeriod] = useState<Period>("today");
  const [taps, setTaps] = useState(0);
  const choose = (next: Period) => {
    setPeriod(next === "custom" ? "today" : next);
    setTaps(taps + 1);
  };
  return <PeriodChips value={period} customDay="2026-12-31" label={`${taps} taps`} onChange={choose} />;
}

test("after a tap on Date a day can be chosen, also when that day was today's and the chips are drawn anew", async () => {
  render(<Days />);
  await userEvent.click(screen.getByRole("button", { name: "Date" }));
  expect(screen.getByLabelText("Choose a date")).toHaveProperty("type", "date");
});
