/*
 * Drives the whole module screen as a user would, by roles and visible names, then checks the
 * outcome in the engine's stored configuration and not just on the page. The first three tests
 * open a sample business, where the switches are drawn; the last signs in a shop, where they are
 * not. Storage is emptied before each test, because they share it.
 */
import { render, screen, within } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { beforeEach, expect, test, vi } from "vitest";
import { getIndustryKpiCards } from "../../engines/analytics/industryCards.ts";
import { getIndustryConfig } from "../../engines/industryModules/configuration.ts";
import { KitProvider } from "../../ui/page/KitProvider.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import { storeAuthSession } from "../../utils/authSession.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import IndustryModuleManager from "./IndustryModuleManager.tsx";

const sample = "biz_demo_1";
/**
 * Gives the view just the props that the screen uses, hence the cast. Whatever a test needs in
 * storage must be there before this call, since it renders at once.
 */
const open = (roleCode = "OWNER", businessId = sample) => {
  const props = { businessId, actor: { id: "u1", email: "asha@shop.example", roleCode }, openView: vi.fn() };
  render(
    <KitProvider>
      <IndustryModuleManager {...(props as unknown as ViewProps)} />
    </KitProvider>,
  );
  return userEvent.setup();
};
/**
 * Climbs from the module's heading to the article around it, so that buttons which bear the same
 * name on every card can be told apart.
 */
const card = (name: string) => within(screen.getByRole("heading", { name }).closest("article")!);

// Three tests use the same business id; without this, what one leaves in storage would meet the
// next.
beforeEach(() => safeStorage.clear());

test("a module is found by its code, suspended with a reason, and taken up again", async () => {
  const user = open();
  // Typed in small letters on purpose: the code is GAS_AGENCY, and the search must not care.
  await user.type(screen.getByRole("searchbox"), "gas_agency");
  expect(screen.getAllByRole("article")).toHaveLength(1);
  // A function, so that each step looks the card up anew after the page has changed.
  const gas = () => card("LPG Gas Agency & Cylinder Distribution");
  // Enabling has to come first, as the suspend button is drawn for an ENABLED module only.
  await user.click(gas().getByRole("button", { name: "Enable" }));
  await user.click(gas().getByRole("button", { name: /^Suspend Module/ }));

  const dialog = within(screen.getByRole("dialog"));
  // Confirmed without a reason first. The refusal must leave the dialog open, for the next steps
  // type into that same dialog.
  await user.click(dialog.getByRole("button", { name: "Confirm Suspension" }));
  expect(await screen.findByText("Please provide a valid suspension reason.")).toBeTruthy();
  await user.type(dialog.getByRole("textbox"), "Licence check");
  await user.click(dialog.getByRole("button", { name: "Confirm Suspension" }));
  expect(gas().getByText("Suspended: Licence check")).toBeTruthy();
  await user.click(gas().getByRole("button", { name: "Reactivate" }));
  expect(getIndustryConfig(sample).installedModules.GAS_AGENCY?.status).toBe("ENABLED");
});

test("settings keep their kind, and a new version shows at once", async () => {
  const user = open();
  await user.click(card("Jewellery & Precious Metals").getByRole("button", { name: /^Configure/ }));
  const dialog = within(screen.getByRole("dialog"));
  // The field's name is derived from the setting's key, `defaultMakingChargePercent`.
  const making = dialog.getByRole("textbox", { name: "Default Making Charge Percent" });
  await user.clear(making);
  // Typed key by key, so the text passes through "8." on its way; the stored value must still be
  // the number 8.5, not a string.
  await user.type(making, "8.5");
  await user.click(dialog.getByRole("switch"));
  // The upgrade takes effect before anything is saved: 0.5.0 becomes 0.6.0 in the open dialog, and
  // saving the settings afterwards must not undo it.
  await user.click(dialog.getByRole("button", { name: "Upgrade Version" }));
  expect(dialog.getByText("v0.6.0")).toBeTruthy();
  await user.click(dialog.getByRole("button", { name: "Save Settings" }));
  expect(getIndustryConfig(sample).installedModules.JEWELLERY).toMatchObject({
    version: "0.6.0",
    settings: { liveGoldRateEnabled: true, defaultMakingChargePercent: 8.5 },
  });
});

test("whoever may not change modules is told so, and nothing changes", async () => {
  const user = open("STAFF_CASHIER");
  // The button is there for a cashier too; the refusal comes when it is pressed, and the module
  // keeps the status it had.
  await user.click(card("Hotel & Resort Management").getByRole("button", { name: "Enable" }));
  expect(await screen.findByText(/^PERMISSION_DENIED/)).toBeTruthy();
  expect(getIndustryConfig(sample).installedModules.HOTEL?.status).toBe("AVAILABLE");
});

test("a grocer is one from the start, may choose his trade, and finds no switch from which nothing follows", async () => {
  // The shop's category is the only hint of its trade here: no primary industry has been chosen,
  // yet Grocery must already be marked as such.
  const tenant = { id: "kirana", businessCategory: "Kirana Store" };
  storeAuthSession({ token: "t", user: { id: "u1" }, tenant } as unknown as Parameters<typeof storeAuthSession>[0]);
  const user = open("OWNER", "kirana");
  expect(card("Grocery & Kirana").getByText("Primary")).toBeTruthy();
  // `queryByRole` returns null where `getByRole` would throw. "Set Primary" matches none of these
  // words, so that button may stay.
  expect(screen.queryByRole("button", { name: /Enable|Disable|Suspend|Configure/ })).toBeNull();
  await user.click(card("Pharmacy & Chemist").getByRole("button", { name: "Set Primary" }));
  // The choice has to reach beyond this screen: the analytics cards change their industry with it.
  expect(getIndustryKpiCards("kirana").industryName).toBe("Healthcare & Clinical Analytics");
});
