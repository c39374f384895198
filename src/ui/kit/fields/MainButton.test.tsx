import { render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { useState } from "react";
import { expect, test } from "vitest";
import { MainButton } from "./MainButton.tsx";

function Steps() {
  const [step, setStep] = useState(1);
  return (
    <MainButton key={step} shortcut="F8" onClick={() => setStep(step + 1)}>
      Step {step}
    </MainButton>
  );
}

test("a key that is pressed twice takes one step, and the next step waits for the next press", async () => {
  render(<Steps />);
  await userEvent.keyboard("{F8}");
  await screen.findByText("Step 2");
  await userEvent.keyboard("{F8}");
  await new Promise((pass) => setTimeout(pass, 600));
  screen.getByText("Step 2");
  await userEvent.keyboard("{F8}");
  expect(await screen.findByText("Step 3")).toBeTruthy();
});
