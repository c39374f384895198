/**
 * The industry registry as the first screen needs it. What only a few screens need is imported from its own file:
 * `billFields.ts`, `navigation.ts`, `sampleStock.ts`, `dashboardCards.ts`, `featureLines.ts`, `completeProfile.ts`.
 */
export { ALL_INDUSTRY_PROFILES, INDUSTRY_PROFILES } from "./profiles.ts";
export { DEFAULT_INDUSTRY, getIndustryProfile, resolveIndustryType } from "./resolve.ts";
export type {
  IndustryBillingField,
  IndustryColour,
  IndustryDashboardMetric,
  IndustryDashboardState,
  IndustryMetricValue,
  IndustryNavEntry,
  IndustryProfile,
  IndustrySampleItem,
  IndustryType,
} from "./types.ts";
