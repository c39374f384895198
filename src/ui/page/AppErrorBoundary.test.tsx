/*
 * Lets a child throw on demand inside the boundary and checks the card, the log entry and the way
 * back.
 */
import { render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { AppErrorBoundary } from "./AppErrorBoundary.tsx";

// Keeps the expected errors out of the test output and records them for the check below. The void
// matters: Vitest would take a returned function, which a spy is, for a cleanup.
beforeEach(() => void vi.spyOn(console, "error").mockImplementation(() => {}));
afterEach(() => vi.restoreAllMocks());

/**
 * Kept outside React so that a test can end the failure while the card is shown.
 */
let trouble: Error | undefined;

function Bills() {
  if (trouble) throw trouble;
  return <p>Bill list</p>;
}

test("a part that fails offers the way back, and its neighbour stays", async () => {
  // An empty message brings up the boundary's fallback text.
  trouble = new Error("");
  const onBackHome = vi.fn(() => {
    trouble = undefined;
  });
  render(
    <>
      <AppErrorBoundary onBackHome={onBackHome}>
        <Bills />
      </AppErrorBoundary>
      <p>Sidebar</p>
    </>,
  );
  expect(screen.getByText("Quenvo Recovery")).toBeTruthy();
  expect(screen.getByText("Unexpected rendering error occurred.")).toBeTruthy();
  expect(screen.getByText("Sidebar")).toBeTruthy();
  expect(console.error).toHaveBeenCalledWith("AppErrorBoundary caught error:", expect.any(Error), expect.anything());

  await userEvent.click(screen.getByRole("button", { name: "Back to Home" }));
  expect(onBackHome).toHaveBeenCalledOnce();
  // The callback cleared the error before the children were drawn again, so the retry succeeds.
  expect(screen.getByText("Bill list")).toBeTruthy();
});

test("the card names its area and shows the message", () => {
  trouble = new Error("items is undefined");
  render(
    <AppErrorBoundary contextLabel="Restaurant POS">
      <Bills />
    </AppErrorBoundary>,
  );
  expect(screen.getByText("Restaurant POS")).toBeTruthy();
  expect(screen.getByText("items is undefined")).toBeTruthy();
});
