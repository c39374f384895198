import { act, createEvent, fireEvent, render, screen } from "@testing-library/react";
import { useState } from "react";
import { expect, test } from "vitest";
import { restMs } from "../layers/restSpot.ts";
import { MainButton } from "./MainButton.tsx";

function Steps() {
  const [step, setStep] = useState(1);
  return (
    <MainButton key={step} shortcut="F8" onClick={() => setStep(step + 1)}>
      Step {step}
    </MainButton>
  );
}

/** The moment is the press's own, however long this machine takes from one to the next. */
function pressF8(atMs: number): void {
  const press = createEvent.keyDown(document.body, { key: "F8" });
  Object.defineProperty(press, "timeStamp", { value: atMs });
  fireEvent(document.body, press);
}

test("a key that is pressed twice takes one step, and the next step waits for the next press", async () => {
  render(<Steps />);
  pressF8(1_000);
  await screen.findByText("Step 2");
  pressF8(1_000 + restMs - 1);
  // What a press does comes before anything that is waited for.
  await act(async () => {});
  screen.getByText("Step 2");
  pressF8(1_000 + 3 * restMs);
  expect(await screen.findByText("Step 3")).toBeTruthy();
});
