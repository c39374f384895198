/** What the set-up starts with: all that the shop has saved, and what its account tells where nobody has typed yet. */
import { type IndustryType, resolveIndustryType } from "../../../config/industryRegistry/counter.ts";
import type { BusinessProfile, PostalAddress } from "../../../utils/onboardingEngine/index.ts";

/** The wizard's business types by the kind of shop; the others are "Retail Store". */
const businessTypes: { readonly [Industry in IndustryType]?: string } = {
  MOBILE_ELECTRONICS: "MOBILE",
  KIRANA_GENERAL_RETAIL: "GROCERY",
  CLOTHING_GARMENTS: "GARMENTS",
  FOOTWEAR_SHOES: "FOOTWEAR",
  COSMETICS_BEAUTY: "COSMETICS",
  SALON_BEAUTY_PARLOUR: "SERVICES",
  REAL_ESTATE_BROKER: "SERVICES",
  BOUTIQUE_TAILORING: "SERVICES",
  SWEETS_BAKERY_FOOD: "BAKERY",
  RESTAURANT_CAFE_KESTRAVA: "RESTAURANT",
};

export function profileSoFar(account: BusinessProfile, saved: BusinessProfile | undefined): BusinessProfile {
  const shop: BusinessProfile = saved ?? {
    ...account,
    onboardingStatus: "IN_PROGRESS",
    currentOnboardingStep: 1,
    completedSteps: [],
  };
  const { businessName, legalBusinessName, ownerName, ownerEmail, ownerMobile, businessCategory } = account;
  const { taxSettings } = shop;
  const hasLegalName = taxSettings.legalName && taxSettings.legalName !== "My Quenvo";
  return {
    ...shop,
    businessName,
    legalBusinessName,
    ownerName,
    ownerEmail,
    ownerMobile,
    businessCategory,
    businessType: shop.completedSteps.includes(3)
      ? shop.businessType
      : (businessTypes[resolveIndustryType(businessCategory)] ?? "RETAIL"),
    address: shop.completedSteps.includes(5) ? shop.address : withoutStandIns(shop.address),
    taxSettings: hasLegalName ? taxSettings : { ...taxSettings, legalName: legalBusinessName },
  };
}

/** A sign-up asks for the town alone, and where no town or state is known "India" stands in for them. */
function withoutStandIns(address: PostalAddress): PostalAddress {
  const state = address.state === "India" ? "" : address.state;
  if (address.city !== "India") return { ...address, state };
  return { ...address, addressLine1: "", city: address.addressLine1, state };
}
