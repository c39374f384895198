import { render, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import { DEFAULT_INDUSTRY } from "../../../config/industryRegistry/counter.ts";
import { KitProvider } from "../../../ui/page/KitProvider.tsx";
import { describeIndustry, IndustryContext } from "../../../ui/page/useIndustry.ts";
import { storeAuthSession } from "../../../utils/apiBase.ts";
import { OfflineSyncEngine } from "../../../utils/offlineSyncEngine/index.ts";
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
