/** The dining brand: who runs it, where it lives and how it introduces itself. Nothing in here is a secret. */
import { DEFAULT_LEGAL_ENTITY_CONFIG as company } from "../../config/legalEntity.ts";

/** Asked for at each use: a server reads its settings only after its modules have been loaded. */
export const publicDefaultOrigin = (): string => company.website.replace(/\/+$/, "");

export const FESTIQO_BRAND_CONFIG = {
  get companyName() {
    return company.legalEntityName;
  },
  get legalEntityName() {
    return company.legalEntityName;
  },
  brandName: "Festiqo by Quenvo",
  tagline: "Food near you, tables to book, and one till for the restaurants behind it",
  get shortDescription() {
    return `Festiqo helps people find food nearby and gives restaurants the counter to serve it; it is run by ${company.legalEntityName}.`;
  },
  get supportEmail() {
    return company.supportEmail;
  },
  get supportPhone() {
    return company.supportPhone;
  },
  get grievanceEmail() {
    return company.grievanceEmail;
  },
  get registeredAddress() {
    return company.registeredAddress;
  },
  get corporateWebsiteUrl() {
    return publicDefaultOrigin();
  },
  get publicPlatformUrl() {
    return publicDefaultOrigin();
  },
  copyrightYear: 2026,
};

/** A picture that the site serves itself. */
export const pictureUrl = (path: string): string => `${publicDefaultOrigin()}/${path}`;
