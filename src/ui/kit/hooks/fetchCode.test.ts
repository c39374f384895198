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

const there = async () => ({ ok: true });
const busy = () => Promise.reject(new DOMException("no answer yet", "TimeoutError"));
const away = () => Promise.reject(new TypeError("no network"));

test.each([
  ["one answer is lost", 1, there, "screen"],
  ["a busy server loses two", 2, busy, "screen"],
  ["the server has newer files only", 9, there, OutdatedPage],
  ["there is no network", 1, away, TypeError],
])("a tap gets its screen unless it can't be had: %s", async (_, losses, server, outcome) => {
  vi.stubGlobal("fetch", server);
  const fetched = fetchCode(failing(losses));
  if (typeof outcome === "string") expect(await fetched).toBe(outcome);
  else await expect(fetched).rejects.toBeInstanceOf(outcome);
});
