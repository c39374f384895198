import { createContext, useContext } from "react";
import {
  ALL_INDUSTRY_PROFILES,
  DEFAULT_INDUSTRY,
  getIndustryProfile,
  type IndustryProfile,
  type IndustryType,
  resolveIndustryType,
} from "../config/industryRegistry/index.ts";

export interface IndustryContextValue {
  activeIndustry: IndustryType;
  profile: IndustryProfile;
  /** Takes an industry code or any typed category. */
  setIndustry(category: string): void;
  /** Makes a shop's industry the page's own, and answers its code. */
  syncTenantIndustry(businessId: string, category: string): IndustryType;
  allIndustries: readonly IndustryProfile[];
  getProfile(code: string): IndustryProfile;
  currentUnit: string;
  units: readonly string[];
}

export function describeIndustry(
  activeIndustry: IndustryType,
  actions: Pick<IndustryContextValue, "setIndustry" | "syncTenantIndustry">,
): IndustryContextValue {
  const profile = getIndustryProfile(activeIndustry);
  return {
    activeIndustry,
    profile,
    ...actions,
    allIndustries: ALL_INDUSTRY_PROFILES,
    getProfile: getIndustryProfile,
    currentUnit: profile.defaultUnit,
    units: profile.units,
  };
}

/** Filled by the page's industry provider; a screen outside it belongs to a general shop. */
export const IndustryContext = createContext<IndustryContextValue>(
  describeIndustry(DEFAULT_INDUSTRY, {
    setIndustry: () => {},
    syncTenantIndustry: (_businessId, category) => resolveIndustryType(category),
  }),
);

export const useIndustry = (): IndustryContextValue => useContext(IndustryContext);
