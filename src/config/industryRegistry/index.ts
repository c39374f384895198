/**
 * The industry registry: fifteen kinds of shop, and what the program says, asks and shows because of them.
 * What the first screen needs imports from `counter.ts`, because this brings the restaurant's books along.
 */
export { INDUSTRY_FEATURE_HIGHLIGHTS } from "./featureLines.ts";
export { ALL_INDUSTRY_PROFILES, getIndustryProfile, INDUSTRY_PROFILES } from "./profiles.ts";
export { resolveIndustryType } from "./resolve.ts";
export type {
  DetailMoney,
  IndustryBillingField,
  IndustryColour,
  IndustryDashboardMetric,
  IndustryDashboardState,
  IndustryMetricValue,
  IndustryNavEntry,
  IndustryProfile,
  IndustrySampleItem,
  IndustryType,
  IndustryWords,
} from "./types.ts";
