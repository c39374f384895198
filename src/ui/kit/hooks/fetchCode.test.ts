import { afterEach, expect, test, vi } from "vitest";
import { fetchCode, OutdatedPage } from "./fetchCode.ts";

afterEach(() => vi.unstubAllGlobals());

const failing = (times: number) => {
  let asked = 0;
  return async () => {
    asked += 1;
    if (asked <= times) throw new TypeError("Failed to fetch");
    return "screen";
  };
};

test.each([
  ["one answer is lost", 1, true, "screen"],
  ["the line comes back a moment later", 2, false, "screen"],
  ["the server has newer files only", 9, true, OutdatedPage],
  ["there is no network", 9, false, TypeError],
])("a tap gets its screen unless it can't be had: %s", async (_, losses, isServerThere, outcome) => {
  vi.stubGlobal("fetch", async () => {
    if (!isServerThere) throw new TypeError("no network");
    return { ok: true };
  });
  const fetched = fetchCode(failing(losses));
  if (typeof outcome === "string") expect(await fetched).toBe(outcome);
  else await expect(fetched).rejects.toBeInstanceOf(outcome);
});
