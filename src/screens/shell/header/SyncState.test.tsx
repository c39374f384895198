import { render, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import { KitProvider } from "../../../ui/page/KitProvider.tsx";
import { PageProviders } from "../../../ui/page/providers/index.tsx";
import { storeAuthSession } from "../../../utils/apiBase.ts";
import { OfflineSyncEngine } from "../../../utils/offlineSyncEngine/index.ts";
import { SyncState } from "./SyncState.tsx";

test("tells of this shop's entries, and not of what another one has left on the device", async () => {
  storeAuthSession({ token: "t", user: { id: "u", role: "OWNER" }, tenant: { id: "ours" } });
  OfflineSyncEngine.enqueueOperation("BILL", "", {}, "theirs");
  const header = (
    <PageProviders>
      <KitProvider>
        <SyncState />
      </KitProvider>
    </PageProviders>
  );
  const { unmount } = render(header);
  expect(screen.getByRole("button", { name: /Sab is device par save hai/ })).toBeTruthy();
  unmount();
  OfflineSyncEngine.enqueueOperation("BILL", "", {}, "ours");
  render(header);
  expect(screen.getByRole("button", { name: /Sync ho raha hai/ })).toBeTruthy();
});
