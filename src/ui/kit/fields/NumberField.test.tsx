/*
 * Checks how typed text becomes a number in the money and quantity fields, and what keeps a
 * misread one out of a price or a bill. The table calls `asNumberText` directly; the other tests
 * drive rendered fields whose state sits in a small parent, as with a real caller. A scan differs
 * from typing by the time between keys, so one test sets the event times itself and another lets
 * user-event wait.
 */
import { fireEvent, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { useState } from "react";
import { expect, test, vi } from "vitest";
import { Toaster } from "../layers/Toast.tsx";
import { MainButton } from "./MainButton.tsx";
import { MoneyField } from "./MoneyField.tsx";
import { asNumberText } from "./NumberField.tsx";
import { QtyStepper } from "./QtyStepper.tsx";
import { QuantityField } from "./QuantityField.tsx";

// Digits past the allowed decimals are cut, not rounded. A second point is dropped: "1.2.5" splits
// into 1, 2 and 5 and comes out as 1.25.
test.each([
  ["₹1,250.505", 2, false, "1250.50"],
  ["1,5", 2, false, "1.5"],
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
    // False when a handler called preventDefault, which tells the test whether Enter was taken.
    return fireEvent(field, event);
  };
  let at = 10_000;
  for (const [index, key] of [...text].entries()) {
    at += gapMs;
    // The key comes before the change, as in a browser: the scanner guard notes the old value on a
    // keydown, before the first digit replaces it.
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
  // The digits did pass through onChange; Enter then put back the 168 noted when the code began.
  expect(field.value).toBe("168");
  expect(typeWithGap(field, "125000", 120)).toBe(true);
  expect(field.value).toBe("125000");
});

function Sugar({ onBill }: { onBill(kilos: number): void }) {
  const [kilos, setKilos] = useState(1);
  const [bought, setBought] = useState("");
  return (
    <>
      <QtyStepper label="Cheeni" qty={kilos} unit="Kg" onStep={vi.fn()} onType={setKilos} />
      <QuantityField label="Bought" unit="Kg" value={bought} onChange={setBought} />
      <output>{bought}</output>
      <MainButton onClick={() => onBill(kilos)}>Bill</MainButton>
      <Toaster />
    </>
  );
}

test("a weight is typed as people say it, and what nobody can read holds up the bill", async () => {
  const onBill = vi.fn();
  render(<Sugar onBill={onBill} />);
  const bill = screen.getByRole("button", { name: "Bill" });
  // Clicking the button first blurs the open input, and that blur hands the quantity to `kilos`
  // before `onBill` reads it.
  const sell = async (typed: string) => {
    await userEvent.click(screen.getByTitle("Type the quantity"));
    await userEvent.keyboard(typed);
    await userEvent.click(bill);
  };
  await sell("250g");
  expect(onBill).toHaveBeenLastCalledWith(0.25);
  await sell("1,5");
  expect(onBill).toHaveBeenLastCalledWith(1.5);
  await sell("2x");
  // Still the two sales from before: `MainButton` finds the unread field, focuses it and skips its
  // onClick.
  expect(onBill).toHaveBeenCalledTimes(2);
  expect(document.activeElement).toBe(screen.getByLabelText("How much Cheeni"));
  screen.getByText("Cheeni: Kitna? Jaise 1.5 ya 250 g.");
  // Getting the focus back selected "2x", so this 2 replaces it.
  await userEvent.keyboard("2");
  await userEvent.click(bill);
  expect(onBill).toHaveBeenLastCalledWith(2);

  const bought = screen.getByLabelText<HTMLInputElement>("Bought");
  await userEvent.type(bought, "1,5");
  expect(bought.value).toBe("1,5");
  expect(screen.getByText("1.5").tagName).toBe("OUTPUT");
  await userEvent.type(bought, " litre");
  await userEvent.tab();
  // The field shows this only once it is left, here by Tab.
  screen.getByText("Kitna? Jaise 1.5 ya 250 g.");
  await userEvent.click(bill);
  expect(onBill).toHaveBeenCalledTimes(3);
});

test("the old number is selected on entering, so that typing replaces it, and Enter sends the form", async () => {
  const onSubmit = vi.fn();
  render(<PriceForm onScan={vi.fn()} onSubmit={onSubmit} />);
  // A real wait of 60 ms between keys, so that Enter ends typing and not a code.
  const user = userEvent.setup({ delay: 60 });
  await user.tab();
  await user.keyboard("95{Enter}");
  expect(screen.getByLabelText<HTMLInputElement>("Rate").value).toBe("95");
  expect(onSubmit).toHaveBeenCalledOnce();
});
