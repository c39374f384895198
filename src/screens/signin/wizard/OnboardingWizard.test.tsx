import { render, screen, waitFor } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import { KitProvider } from "../../../ui/page/KitProvider.tsx";
import type { ViewProps } from "../../../ui/page/view.ts";
import {
  auditLogsStore,
  buildFallbackProfile,
  getBusinessProfile,
  loadSavedProfileOverride,
  updateBusinessProfile,
} from "../../../utils/onboardingEngine/index.ts";
import OnboardingWizard from "./OnboardingWizard.tsx";

vi.mock(import("../../../ui/kit/fields/processLogoImage.ts"), () => ({
  processLogoImage: async () => ({
    colorDataUrl: "data:image/png,colour",
    monoDataUrl: "data:image/png,mono",
    width: 9,
    height: 9,
    byteLengthEstimate: 99,
  }),
}));

test("a logo is the shop's as soon as it is picked, and a step when it is saved; both are noted", async () => {
  updateBusinessProfile("wiz", { currentOnboardingStep: 11, onboardingStatus: "IN_PROGRESS" }, "asha@example.in");
  const view = { businessId: "wiz", shop: buildFallbackProfile("wiz"), openedWith: {}, openView: vi.fn() };
  render(
    <KitProvider>
      <OnboardingWizard {...(view as unknown as ViewProps<"onboarding-wizard">)} />
    </KitProvider>,
  );
  await userEvent.upload(screen.getByLabelText("Shop logo"), new File(["x"], "logo.png", { type: "image/png" }));
  await waitFor(() => expect(getBusinessProfile("wiz")?.monoLogoUrl).toBe("data:image/png,mono"));
  await userEvent.click(screen.getByRole("button", { name: "Save & next" }));
  await waitFor(() => expect(loadSavedProfileOverride("wiz")?.currentOnboardingStep).toBe(12));
  await userEvent.click(screen.getByRole("button", { name: "Back" }));
  await userEvent.click(screen.getByRole("button", { name: "Back" }));
  expect(document.activeElement, "typing goes on in the step").toBe(screen.getByLabelText("Bill number begins with"));
  expect(loadSavedProfileOverride("wiz")?.logoFileName).toBe("logo.png");
  const noted = auditLogsStore.filter(({ businessId }) => businessId === "wiz").map(({ action }) => action);
  expect(noted.slice(1)).toEqual(["LOGO_UPLOADED", "ONBOARDING_STEP_11_SAVED"]);
});
