import { act, render, screen } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import { setClock } from "../../../shared/clock.ts";
import { storeAuthSession } from "../../../utils/authSession.ts";
import { RestaurantOmniEngine } from "../../../utils/restaurantOmniEngine/index.ts";
import DateNotice from "./DateNotice.tsx";

afterEach(() => {
  setClock();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test("a kirana hears that its device has a wrong date until somebody puts it right", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "setInterval", "clearInterval", "Date", "performance"] });
  const serverNow = () => new Date().toISOString();
  vi.stubGlobal("fetch", async () => Response.json({ success: true, state: null, serverNow: serverNow() }));
  storeAuthSession({ token: "t", user: { id: "u", role: "OWNER" }, tenant: { id: "kirana" } } as never);
  setClock(() => Date.now() + 24 * 3_600_000);
  render(<DateNotice businessId="kirana" />);
  const pass = () => act(() => vi.advanceTimersByTimeAsync(6_000));
  await pass();
  expect(screen.queryByRole("alert")).toBeNull();
  void RestaurantOmniEngine.pullFromServer("kirana");
  await pass();
  expect(screen.getByRole("alert").textContent).toContain("Device ki date theek karein");
  setClock(() => Date.now());
  await pass();
  expect(screen.queryByRole("alert")).toBeNull();
  void RestaurantOmniEngine.pullFromServer("kirana");
  await pass();
  expect(screen.queryByRole("alert")).toBeNull();
});
