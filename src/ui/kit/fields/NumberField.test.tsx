import { fireEvent, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { useState } from "react";
import { expect, test, vi } from "vitest";
import { MoneyField } from "./MoneyField.tsx";
import { asNumberText } from "./NumberField.tsx";

test.each([
  ["₹1,250.505", 2, false, "1250.50"],
  ["-0.4", 2, true, "-0.4"],
  ["-0.4", 2, false, "0.4"],
  ["1.2.5", 3, false, "1.25"],
  ["12.", 2, false, "12."],
  ["12.5", 0, false, "12."],
  ["abc", 2, false, ""],
])("%s is kept as a number", (typed, decimals, signed, expected) => {
  expect(asNumberText(typed, decimals, signed)).toBe(expected);
});

function PriceForm({ onScan, onSubmit }: { onScan(code: string): void; onSubmit(): void }) {
  const [price, setPrice] = useState("168");
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault();
        onSubmit();
      }}
    >
      <MoneyField label="Rate" value={price} onChange={setPrice} onScan={onScan} />
      <button type="submit">Save</button>
    </form>
  );
}

/** Types as fast as given; the clock of the events counts, not the test's. */
function typeWithGap(field: HTMLElement, text: string, gapMs: number): boolean {
  const press = (key: string, at: number) => {
    const event = new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true });
    Object.defineProperty(event, "timeStamp", { value: at });
    return fireEvent(field, event);
  };
  let at = 10_000;
  for (const [index, key] of [...text].entries()) {
    at += gapMs;
    press(key, at);
    fireEvent.change(field, { target: { value: text.slice(0, index + 1) } });
  }
  return press("Enter", at + gapMs);
}

test("a barcode read into a price leaves the price alone and does not send the form", () => {
  const onScan = vi.fn();
  render(<PriceForm onScan={onScan} onSubmit={vi.fn()} />);
  const field = screen.getByLabelText<HTMLInputElement>("Rate");
  expect(typeWithGap(field, "8901058000290", 8)).toBe(false); // Enter was taken
  expect(onScan).toHaveBeenCalledWith("8901058000290");
  expect(field.value).toBe("168");
  expect(typeWithGap(field, "125000", 120)).toBe(true);
  expect(field.value).toBe("125000");
});

test("the old number is selected on entering, so that typing replaces it, and Enter sends the form", async () => {
  const onSubmit = vi.fn();
  render(<PriceForm onScan={vi.fn()} onSubmit={onSubmit} />);
  const user = userEvent.setup({ delay: 60 });
  await user.tab();
  await user.keyboard("95{Enter}");
  expect(screen.getByLabelText<HTMLInputElement>("Rate").value).toBe("95");
  expect(onSubmit).toHaveBeenCalledOnce();
});
