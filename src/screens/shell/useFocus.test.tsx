import { fireEvent, render } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { useViewFocus } from "./useFocus.ts";

function View({ isBusy }: { isBusy: boolean }) {
  return (
    <main ref={useViewFocus("wizard")} tabIndex={-1}>
      <button type="button" disabled={isBusy} aria-busy={isBusy}>
        Next
      </button>
    </main>
  );
}

test("a key that saves for a while has the keyboard again when it is done", () => {
  vi.useFakeTimers();
  const page = render(<View isBusy={false} />);
  const key = page.getByRole("button");
  key.focus();
  fireEvent.click(key);
  // A browser does this by itself to a key that is disabled.
  key.blur();
  page.rerender(<View isBusy />);
  vi.advanceTimersByTime(2000);
  expect(document.activeElement).toBe(document.body);
  page.rerender(<View isBusy={false} />);
  vi.advanceTimersByTime(2000);
  expect(document.activeElement).toBe(key);
  vi.useRealTimers();
});
