import { createContext, useContext } from "react";
import {
  DEFAULT_INDUSTRY,
  INDUSTRY_WORDS,
  type IndustryType,
  type IndustryWords,
  resolveIndustryType,
  wordsOfTrade,
} from "../../config/industryRegistry/counter.ts";

export interface IndustryContextValue {
  activeIndustry: IndustryType;
  profile: IndustryWords;
  /** Tables, a kitchen and a menu; no other shop's screen speaks of them. */
  isRestaurant: boolean;
  /** Takes an industry code or any typed category. */
  setIndustry(category: string): void;
  /** Makes a shop's industry the page's own, and answers its code. */
  syncTenantIndustry(businessId: string, category: string): IndustryType;
  allIndustries: readonly IndustryWords[];
  getProfile(code: string): IndustryWords;
  currentUnit: string;
  units: readonly string[];
}

/** Takes the category that is stored of a shop. */
export function describeIndustry(
  category: string,
  actions: Pick<IndustryContextValue, "setIndustry" | "syncTenantIndustry">,
): IndustryContextValue {
  const activeIndustry = resolveIndustryType(category);
  const profile = wordsOfTrade(category);
  return {
    activeIndustry,
    profile,
    isRestaurant: activeIndustry === "RESTAURANT_CAFE_KESTRAVA",
    ...actions,
    allIndustries: Object.values(INDUSTRY_WORDS),
    getProfile: wordsOfTrade,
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
