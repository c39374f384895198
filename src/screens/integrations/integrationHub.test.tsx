import { act, render, screen, within } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import { IntegrationConnectionManager } from "../../engines/integrations/index.ts";
import { KitProvider } from "../../ui/page/KitProvider.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import IntegrationHubScreen from "./IntegrationHubScreen.tsx";

const shop = "biz_hub_screen";
const actor = { email: "asha@example.in", role: "CLIENT_ADMIN" };
const props = { businessId: shop, shop: { businessName: "Asha Store" }, actor, openView: vi.fn() };

test("three letters find a service, keys alone connect it, and its card says when it wants a new sign-in", async () => {
  const drawn = render(<IntegrationHubScreen {...(props as unknown as ViewProps)} />, { wrapper: KitProvider });
  screen.getByText(/Connections are simulated/);
  await userEvent.type(screen.getByPlaceholderText("Search providers..."), "dri");
  const card = within(screen.getByRole("article"));
  card.getByRole("button", { name: "Connect Provider: Google Drive" }).focus();
  await userEvent.keyboard("{Enter}");
  (await screen.findByRole("button", { name: "Authorize & Connect" })).focus();
  await userEvent.keyboard("{Enter}");
  await card.findByText("Account: Asha Store Account");
  card.getByText("Connected");

  act(() => IntegrationConnectionManager.markReconnectRequired(shop, "google_drive", "Press Reconnect to go on."));
  drawn.rerender(<IntegrationHubScreen {...(props as unknown as ViewProps)} />);
  card.getByText("Press Reconnect to go on.");
  await userEvent.click(card.getByRole("button", { name: "Reconnect: Google Drive" }));
  expect(IntegrationConnectionManager.getConnection(shop, "google_drive")?.status).toBe("CONNECTED");
});
