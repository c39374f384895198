/*
 * Runs profileSoFar on one shop twice: with an untouched fallback profile, which must give way to
 * the account's names, trade and town, and with steps 3 and 5 completed, whose typed values must
 * stay.
 */
import { expect, test } from "vitest";
import { buildFallbackProfile } from "../../../utils/onboardingEngine/index.ts";
import { profileSoFar } from "./profileSoFar.ts";

test("a new shop is asked about itself and not about a sweet shop, and keeps what it has typed", () => {
  const account = {
    ...buildFallbackProfile("biz-1"),
    businessName: "Roop Saree",
    legalBusinessName: "Roop Traders",
    businessCategory: "CLOTHING_GARMENTS",
  };
  const address = { ...account.address, addressLine1: "Indore", city: "India", state: "India" };
  const first = profileSoFar(account, { ...buildFallbackProfile("biz-1"), address });
  expect(first).toMatchObject({
    businessName: "Roop Saree",
    businessType: "GARMENTS",
    businessCategory: "CLOTHING_GARMENTS",
    address: { addressLine1: "", city: "Indore", state: "" },
    taxSettings: { legalName: "Roop Traders" },
  });
  // Built on the first result, with the same address: now that step 5 counts as done, "India" is
  // kept as the city.
  const typed = { ...first, completedSteps: [1, 3, 5], businessType: "WHOLESALE", address };
  expect(profileSoFar(account, typed)).toMatchObject({ businessType: "WHOLESALE", address });
});
