/** All that the registry knows of each kind of shop, in one record each. */
import { INDUSTRY_BILLING_FIELDS } from "./billFields.ts";
import { INDUSTRY_DASHBOARD_CARDS } from "./dashboardCards.ts";
import { INDUSTRY_NAVIGATION } from "./navigation.ts";
import { INDUSTRY_SAMPLE_STOCK } from "./sampleStock.ts";
import type { IndustryProfile, IndustryType } from "./types.ts";
import { DEFAULT_INDUSTRY, INDUSTRY_WORDS } from "./words.ts";

export const ALL_INDUSTRY_PROFILES: readonly IndustryProfile[] = Object.values(INDUSTRY_WORDS).map((words) => ({
  ...words,
  billingFields: INDUSTRY_BILLING_FIELDS[words.id],
  dashboardMetrics: INDUSTRY_DASHBOARD_CARDS[words.id],
  sidebarNav: INDUSTRY_NAVIGATION[words.id],
  sampleInventory: INDUSTRY_SAMPLE_STOCK[words.id],
}));

export const INDUSTRY_PROFILES = Object.fromEntries(
  ALL_INDUSTRY_PROFILES.map((profile) => [profile.id, profile]),
) as Readonly<Record<IndustryType, IndustryProfile>>;

export const getIndustryProfile = (industry: IndustryType): IndustryProfile =>
  INDUSTRY_PROFILES[industry] ?? INDUSTRY_PROFILES[DEFAULT_INDUSTRY];
