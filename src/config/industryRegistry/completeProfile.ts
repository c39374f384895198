/** Everything the registry knows of a kind of shop in one record; for lists and checks, not for the counter. */
import { INDUSTRY_BILLING_FIELDS } from "./billFields.ts";
import { INDUSTRY_DASHBOARD_CARDS } from "./dashboardCards.ts";
import { INDUSTRY_NAVIGATION } from "./navigation.ts";
import { getIndustryProfile } from "./resolve.ts";
import { INDUSTRY_SAMPLE_STOCK } from "./sampleStock.ts";
import type {
  IndustryBillingField,
  IndustryDashboardMetric,
  IndustryNavEntry,
  IndustryProfile,
  IndustrySampleItem,
  IndustryType,
} from "./types.ts";

export interface CompleteIndustryProfile extends IndustryProfile {
  billingFields: readonly IndustryBillingField[];
  dashboardMetrics: readonly IndustryDashboardMetric[];
  sidebarNav: readonly IndustryNavEntry[];
  sampleInventory: readonly IndustrySampleItem[];
}

export const getCompleteIndustryProfile = (industry: IndustryType): CompleteIndustryProfile => ({
  ...getIndustryProfile(industry),
  billingFields: INDUSTRY_BILLING_FIELDS[industry],
  dashboardMetrics: INDUSTRY_DASHBOARD_CARDS[industry],
  sidebarNav: INDUSTRY_NAVIGATION[industry],
  sampleInventory: INDUSTRY_SAMPLE_STOCK[industry],
});
