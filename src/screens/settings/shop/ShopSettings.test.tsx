import { render, screen, waitFor } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { KitProvider } from "../../../ui/page/KitProvider.tsx";
import { getGstBillingConfig, getSavedGstBillingConfig } from "../../../utils/gstBilling.ts";
import { getBusinessProfile, updateBusinessProfile } from "../../../utils/onboardingEngine/index.ts";
import { ShopSettings } from "./ShopSettings.tsx";

let isAccepted = true;
beforeEach(() => {
  isAccepted = true;
  vi.stubGlobal("fetch", async () => Response.json({ success: isAccepted }, { status: isAccepted ? 200 : 403 }));
});
afterEach(() => vi.unstubAllGlobals());

const open = (businessId: string, mayEdit = true) =>
  render(
    <KitProvider>
      <ShopSettings businessId={businessId} mayEdit={mayEdit} />
    </KitProvider>,
  );

test("a shop that nobody has described yet opens, and what is typed outlives a change made elsewhere", async () => {
  const user = userEvent.setup();
  open("biz_blank");
  const name = screen.getByLabelText("Shop name");
  expect(name).toHaveProperty("value", "My Quenvo");
  await user.clear(name);
  await user.type(name, "Asha Kirana");
  updateBusinessProfile("biz_blank", { ownerMobile: "9826012345" }, "");
  isAccepted = false;
  await user.click(screen.getByRole("button", { name: "Save All Settings" }));
  expect((await screen.findByRole("alert")).textContent).toContain("Settings saved locally, but cloud sync");
  await waitFor(() =>
    expect(getBusinessProfile("biz_blank")).toMatchObject({ businessName: "Asha Kirana", ownerMobile: "9826012345" }),
  );
});

test("what is typed while the server takes its time waits for the next save", async () => {
  const user = userEvent.setup();
  let answer = () => {};
  vi.stubGlobal("fetch", () => new Promise((done) => (answer = () => done(Response.json({ success: true })))));
  open("biz_slow");
  await user.type(screen.getByLabelText("Tagline"), "Sabse sasta");
  await user.click(screen.getByRole("button", { name: "Save All Settings" }));
  await user.type(screen.getByLabelText("City"), "Indore");
  answer();
  await screen.findByText(/saved live/);
  expect(screen.getByLabelText("City")).toHaveProperty("value", "Indore");
  expect(getBusinessProfile("biz_slow")).toMatchObject({ tagline: "Sabse sasta", address: { city: "" } });
});

test("a co-admin reads the settings and changes none", async () => {
  open("biz_other", false);
  await userEvent.click(screen.getByRole("switch", { name: "New bills start with GST" }));
  expect(getGstBillingConfig("biz_other").gstEnabledDefault).toBe(false);
  expect(screen.getByLabelText("Shop name")).toHaveProperty("disabled", true);
  expect(screen.queryByRole("button", { name: "Clear test data" })).toBeNull();
});

test("a GST rate that is passed by or emptied stays what it was, since bills would go out without tax", async () => {
  const user = userEvent.setup();
  open("biz_rate");
  const rate = screen.getByLabelText("Usual GST rate");
  await user.click(rate);
  await user.tab();
  expect(getSavedGstBillingConfig("biz_rate")).toBeUndefined();
  await user.clear(rate);
  await user.type(rate, "12{Tab}");
  await user.clear(rate);
  await user.tab();
  expect(rate).toHaveProperty("value", "12");
  expect(getGstBillingConfig("biz_rate").defaultSlabPercent).toBe(12);
});

test("test data is cleared by the keyboard, and only what a shop of this kind has", async () => {
  const user = userEvent.setup();
  open("biz_trial");
  await user.click(screen.getByRole("button", { name: "Clear test data" }));
  const proof = await screen.findByLabelText("Your password, or RESET DATA");
  expect(screen.queryByRole("switch", { name: "Free all tables" })).toBeNull();
  await user.type(proof, "{Enter}");
  expect((await screen.findByRole("alert")).textContent).toContain("type RESET DATA to confirm");
  await user.type(proof, "RESET DATA{Enter}");
  await screen.findByText(/Ready for live billing/);
});
