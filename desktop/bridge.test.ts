/*
 * Runs the bridge over a road made of a zoom variable, a request that echoes its argument and a
 * map of listeners, so that the tests see both what the page gets and what would reach the
 * program. One test follows a zoom factor through its limits, the other a subscription from start
 * to stop.
 */
import { expect, test, vi } from "vitest";
import { type BridgeEvent, buildBridge } from "./bridge.ts";

function bridgeWith(listeners = new Map<BridgeEvent, (payload: unknown) => void>()) {
  let zoom = 1;
  const request = vi.fn(async (_name: string, argument?: unknown) => argument);
  const bridge = buildBridge({
    platform: "win32",
    request,
    getZoom: () => zoom,
    setZoom: (factor) => {
      zoom = factor;
    },
    listen: (event, listener) => {
      listeners.set(event, listener);
      // Deleting a missing key does nothing, so the second stop below changes nothing.
      return () => listeners.delete(event);
    },
  });
  return { bridge, request, listeners };
}

test.each([
  [2, 1.3],
  [0.5, 0.75],
  ["1.1", 1.1],
  ["large", 1],
  [0, 1],
  [undefined, 1],
])("zoom %s becomes %s at once, in the page and in the window", async (asked, applied) => {
  const { bridge, request } = bridgeWith();
  const answer = bridge.setZoomFactor(asked);
  expect(bridge.getZoomFactor()).toBe(applied);
  expect(await answer).toBe(applied);
  expect(request).toHaveBeenCalledWith("setZoomFactor", applied);
});

test("the page hears updates until it stops listening, and has no other way into the program", () => {
  const { bridge, listeners } = bridgeWith();
  const hear = vi.fn();
  const stop = bridge.onUpdateStatus(hear);
  listeners.get("update-status")?.({ status: "checking" });
  expect(hear).toHaveBeenCalledExactlyOnceWith({ status: "checking" });
  stop();
  stop();
  expect(listeners.size).toBe(0);
  // Text in place of a callback subscribes nothing, yet the answer can still be called.
  expect(bridge.onUpdateError("no function")()).toBeUndefined();
  expect(listeners.size).toBe(0);
  expect(Object.keys(bridge)).toHaveLength(30);
});
