import { fireEvent, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { DEFAULT_INDUSTRY } from "../../../config/industryRegistry/counter.ts";
import { KitProvider } from "../../../ui/page/KitProvider.tsx";
import { describeIndustry, IndustryContext } from "../../../ui/page/useIndustry.ts";
import { storeAuthSession } from "../../../utils/apiBase.ts";
import { OfflineSyncEngine } from "../../../utils/offlineSyncEngine/index.ts";
import { RestaurantOmniEngine } from "../../../utils/restaurantOmniEngine/index.ts";
import { safeStorage } from "../../../utils/safeStorage.ts";
import { SyncState } from "./SyncState.tsx";

const header = (trade: string) => (
  <IndustryContext
    value={describeIndustry(trade, { setIndustry: () => {}, syncTenantIndustry: () => DEFAULT_INDUSTRY })}
  >
    <KitProvider>
      <SyncState />
    </KitProvider>
  </IndustryContext>
);

// A server that takes its time. Where none answers, the header says a moment after an entry that the shop is offline.
beforeEach(() => void vi.stubGlobal("fetch", () => new Promise(() => {})));
afterEach(() => vi.unstubAllGlobals());

test("says that all is with the server only once it has the restaurant's books, too", async () => {
  storeAuthSession({ token: "t", user: { id: "u", role: "OWNER" }, tenant: { id: "swad" } });
  // The server answers, but its database does not.
  let status = 503;
  const answer = { state: {}, isPartial: true, serverId: "s", revision: 1, serverNow: new Date().toISOString() };
  vi.stubGlobal("fetch", async () => Response.json({ ...answer, success: status === 200 }, { status }));
  render(header("Restaurant"));
  RestaurantOmniEngine.addDish("swad", { name: "Kulfi", fullPrice: 60 });
  await screen.findByRole("button", { name: /Sync ho raha hai/ });
  status = 200;
  await RestaurantOmniEngine.pullFromServer("swad");
  fireEvent.click(await screen.findByRole("button", { name: /Sab sync ho gaya/ }));
  await screen.findByText(/^Last sync: /);
});

test("tells a restaurant of its entries, and not of what another shop has left on the device", async () => {
  storeAuthSession({ token: "t", user: { id: "u", role: "OWNER" }, tenant: { id: "ours" } });
  OfflineSyncEngine.enqueueOperation("BILL", "", {}, "theirs");
  const { rerender } = render(header("Restaurant"));
  expect(screen.getByRole("button", { name: /Sab sync ho gaya/ })).toBeTruthy();
  OfflineSyncEngine.enqueueOperation("BILL", "", {}, "ours");
  rerender(header("Restaurant"));
  expect(await screen.findByRole("button", { name: /Sync ho raha hai/ })).toBeTruthy();
  // The bills of other shops go nowhere.
  rerender(header("Kirana / Retail"));
  expect(screen.getByRole("button", { name: /Sab is device par save hai/ })).toBeTruthy();
});

test.each(["Kirana / Retail", "Restaurant"])("calls nothing done on a device that is full (%s)", async (trade) => {
  storeAuthSession({ token: "t", user: { id: "u", role: "OWNER" }, tenant: { id: `full ${trade}` } });
  render(header(trade));
  const full = vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new DOMException("full", "QuotaExceededError");
  });
  safeStorage.setItem("zr_ours_list", `["${trade}"]`);
  await screen.findByRole("button", { name: /Abhi sab save nahi hua/ });
  full.mockRestore();
});
