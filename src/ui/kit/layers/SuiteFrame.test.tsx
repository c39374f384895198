import { render, screen, waitFor, within } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { StrictMode } from "react";
import { expect, test, vi } from "vitest";
import { KitProvider } from "../../page/KitProvider.tsx";
import { useSuite } from "../hooks/useSuite.ts";
import { SuiteFrame } from "./SuiteFrame.tsx";

const found = [
  { id: "T-1", title: "Bills add up", category: "Money", passed: true, message: "12 bills" },
  { id: "T-2", title: "Nobody sees another shop", category: "Tenants", passed: false, message: "Shop B was shown" },
];

function Suite({ run, delayMs }: { run(): typeof found; delayMs: number }) {
  const suite = useSuite(run, { startsItself: true, delayMs });
  return (
    <StrictMode>
      <KitProvider>
        <SuiteFrame
          suite={suite}
          title="Suite"
          run={{ label: "Run", again: "Run again", running: "Running" }}
          categories={{ label: "Category", all: "All" }}
          search={{ placeholder: "Search tests" }}
          lines={suite.report ?? []}
          empty={{ filtered: "Nothing fits." }}
        />
      </KitProvider>
    </StrictMode>
  );
}

test("a suite that starts itself runs once for each opening, and not when it closes at once", async () => {
  const run = vi.fn(() => found);
  const { unmount } = render(<Suite run={run} delayMs={30} />, { reactStrictMode: true });
  unmount();
  await new Promise((resolve) => setTimeout(resolve, 60));
  expect(run).not.toHaveBeenCalled();

  render(<Suite run={run} delayMs={1} />, { reactStrictMode: true });
  await screen.findByText("Bills add up");
  expect(run).toHaveBeenCalledOnce();
  const shown = () => within(screen.getByRole("list")).getAllByRole("listitem").length;
  await userEvent.click(screen.getByRole("button", { name: "Tenants" }));
  expect(shown()).toBe(1);
  await userEvent.click(screen.getByRole("button", { name: "All" }));
  await userEvent.type(screen.getByRole("searchbox"), " shop b ");
  expect(shown()).toBe(1);
  await userEvent.type(screen.getByRole("searchbox"), "x");
  screen.getByText("Nothing fits.");

  await userEvent.click(screen.getByRole("button", { name: "Run again" }));
  await waitFor(() => expect(run).toHaveBeenCalledTimes(2));
});

test("a run that breaks off says so, and leaves nothing of the one before it in sight", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const run = vi.fn(() => found);
  render(<Suite run={run} delayMs={1} />);
  await screen.findByText("Bills add up");
  run.mockImplementationOnce(() => {
    throw new Error("No memory left");
  });
  await userEvent.click(screen.getByRole("button", { name: "Run again" }));
  await screen.findByText("The run broke off");
  expect(screen.queryByText("Bills add up")).toBeNull();
  log.mockRestore();
});
