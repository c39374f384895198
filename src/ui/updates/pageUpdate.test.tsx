/*
 * Plays through one counter's day on fake timers: no reload without a new worker, none while a
 * bill is begun, and exactly one after the quiet time. `Bill` only reports whether something is
 * unfinished.
 */
import { render } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import { useUnfinished } from "../page/unfinished.ts";
import { followNewVersions } from "./pageUpdate.ts";

afterEach(() => vi.useRealTimers());

function Bill({ hasLines }: { hasLines: boolean }) {
  useUnfinished(hasLines);
  return null;
}

test("a counter takes a new version when nobody has touched it for a while, and never over a bill", () => {
  vi.useFakeTimers();
  // With a controller present, the first "controllerchange" counts as a new version and not as a
  // first installation.
  const workers = Object.assign(new EventTarget(), {
    controller: {},
    register: async () => ({ update: async () => undefined }),
  });
  const reload = vi.fn();
  const stop = followNewVersions(workers as unknown as ServiceWorkerContainer, reload);
  const minutes = (count: number) => vi.advanceTimersByTime(count * 60_000);
  minutes(60);
  expect(reload).not.toHaveBeenCalled();

  const { rerender } = render(<Bill hasLines />);
  workers.dispatchEvent(new Event("controllerchange"));
  minutes(60);
  expect(reload).not.toHaveBeenCalled();

  rerender(<Bill hasLines={false} />);
  minutes(6);
  // The touch starts the ten quiet minutes again: six more are too few, twelve are enough.
  window.dispatchEvent(new Event("pointerdown"));
  minutes(6);
  expect(reload).not.toHaveBeenCalled();
  minutes(6);
  expect(reload).toHaveBeenCalledTimes(1);
  stop();
});
