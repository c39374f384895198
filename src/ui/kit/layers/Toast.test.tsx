import { act, render, screen } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import { showToast } from "../hooks/useToast.ts";
import { Toaster } from "./Toast.tsx";

afterEach(() => vi.useRealTimers());

test("the one toaster shows what screens and events say, each for its time", () => {
  vi.useFakeTimers();
  render(<Toaster />);
  act(() => {
    showToast("Bill saved", "success", 1000);
    window.dispatchEvent(new CustomEvent("quenvo:toast", { detail: "App band karne ke liye dobara Back dabayein" }));
    window.dispatchEvent(new CustomEvent("quenvo:toast", { detail: { not: "a text" } }));
  });
  expect(screen.getAllByRole("button", { name: "Close message" })).toHaveLength(2);
  act(() => void vi.advanceTimersByTime(600));
  act(() => showToast("Printer is off", "error", 5000));
  act(() => void vi.advanceTimersByTime(500));
  expect(screen.queryByText("Bill saved")).toBeNull(); // a later message does not prolong it
  expect(screen.getByRole("alert").textContent).toContain("Printer is off");
  act(() => void vi.advanceTimersByTime(5000));
  expect(screen.queryAllByRole("button")).toHaveLength(0);

  const news = "Table 5 was already billed on another till. Your bill KV-1289 is now void, so the order counts once.";
  act(() => void window.dispatchEvent(new CustomEvent("quenvo:toast", { detail: news })));
  act(() => void vi.advanceTimersByTime(6000));
  expect(screen.queryByText(news)).not.toBeNull();
  act(() => void vi.advanceTimersByTime(4000));
  expect(screen.queryByText(news)).toBeNull();
});
