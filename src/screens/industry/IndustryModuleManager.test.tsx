import { render, screen, within } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { beforeEach, expect, test, vi } from "vitest";
import { getIndustryConfig } from "../../engines/industryModules/configuration.ts";
import { KitProvider } from "../../ui/page/KitProvider.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import IndustryModuleManager from "./IndustryModuleManager.tsx";

const open = (roleCode = "OWNER") => {
  const props = { businessId: "b1", actor: { id: "u1", email: "asha@shop.example", roleCode }, openView: vi.fn() };
  render(
    <KitProvider>
      <IndustryModuleManager {...(props as unknown as ViewProps)} />
    </KitProvider>,
  );
  return userEvent.setup();
};
const card = (name: string) => within(screen.getByRole("heading", { name }).closest("article")!);

beforeEach(() => safeStorage.clear());

test("a module is found by its code, suspended with a reason, and taken up again", async () => {
  const user = open();
  await user.type(screen.getByRole("searchbox"), "gas_agency");
  expect(screen.getAllByRole("article")).toHaveLength(1);
  const gas = () => card("LPG Gas Agency & Cylinder Distribution");
  await user.click(gas().getByRole("button", { name: "Enable" }));
  await user.click(gas().getByRole("button", { name: /^Suspend Module/ }));

  const dialog = within(screen.getByRole("dialog"));
  await user.click(dialog.getByRole("button", { name: "Confirm Suspension" }));
  expect(await screen.findByText("Please provide a valid suspension reason.")).toBeTruthy();
  await user.type(dialog.getByRole("textbox"), "Licence check");
  await user.click(dialog.getByRole("button", { name: "Confirm Suspension" }));
  expect(gas().getByText("Suspended: Licence check")).toBeTruthy();
  await user.click(gas().getByRole("button", { name: "Reactivate" }));
  expect(getIndustryConfig("b1").installedModules.GAS_AGENCY?.status).toBe("ENABLED");
});

test("settings keep their kind, and a new version shows at once", async () => {
  const user = open();
  await user.click(card("Jewellery & Precious Metals").getByRole("button", { name: /^Configure/ }));
  const dialog = within(screen.getByRole("dialog"));
  const making = dialog.getByRole("textbox", { name: "Default Making Charge Percent" });
  await user.clear(making);
  await user.type(making, "8.5");
  await user.click(dialog.getByRole("switch"));
  await user.click(dialog.getByRole("button", { name: "Upgrade Version" }));
  expect(dialog.getByText("v0.6.0")).toBeTruthy();
  await user.click(dialog.getByRole("button", { name: "Save Settings" }));
  expect(getIndustryConfig("b1").installedModules.JEWELLERY).toMatchObject({
    version: "0.6.0",
    settings: { liveGoldRateEnabled: true, defaultMakingChargePercent: 8.5 },
  });
});

test("whoever may not change modules is told so, and nothing changes", async () => {
  const user = open("STAFF_CASHIER");
  await user.click(card("Hotel & Resort Management").getByRole("button", { name: "Enable" }));
  expect(await screen.findByText(/^PERMISSION_DENIED/)).toBeTruthy();
  expect(getIndustryConfig("b1").installedModules.HOTEL?.status).toBe("AVAILABLE");
});
