/** What each step of the set-up asks, and when it may be left. */
import type { BusinessProfile } from "../../../utils/onboardingEngine/index.ts";

const isFilled = (...texts: (string | undefined)[]): boolean => texts.every((text) => text?.trim());

/** The sentence that keeps a person on a step; none when it may be saved. */
export function findMissing(step: number, shop: BusinessProfile): string | undefined {
  const { address, taxSettings } = shop;
  switch (step) {
    case 2:
      return isFilled(shop.businessName, shop.legalBusinessName, shop.ownerName)
        ? undefined
        : "Please fill in Business Name, Legal Business Name, and Owner Name.";
    case 4:
      return isFilled(shop.ownerEmail, shop.ownerMobile)
        ? undefined
        : "Please provide a valid Owner Email and Mobile Number.";
    case 5:
      return isFilled(address.addressLine1, address.city, address.state, address.postalCode)
        ? undefined
        : "Please complete Address Line 1, City, State, and Postal Code.";
    case 6:
      return taxSettings.taxStatus !== "REGISTERED" || isFilled(taxSettings.gstin)
        ? undefined
        : "GSTIN is required when tax status is set to REGISTERED.";
    default:
      return undefined;
  }
}
