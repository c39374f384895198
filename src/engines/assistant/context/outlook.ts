import { getForecasts, getOutlook } from "../../analytics/dashboard.ts";
import { countedSales } from "../../reports/records.ts";
import type { Group } from "./group.ts";

export const outlook = {
  rights: ["reports.view", "analytics.view"],
  refusal: "You do not have permission to access Business Health & Predictive Analytics.",
  source: {
    sourceEngine: "Executive Intelligence",
    sourceMetric: "Business Health Matrix & Predictive Models",
    reportLink: "analytics-dashboard",
  },
  isReport: true,
  read({ businessId, period, request }) {
    const { preset, startDate, endDate } = period;
    const known = getOutlook({ businessId, preset, startDate, endDate }, request.userRole, businessId);
    const { healthScore, insights, anomalies, salesForecast7Days, salesForecast30Days, cashForecast30Days } = known;
    // A shop that has sold nothing yet is neither healthy nor ill.
    const isJudged = countedSales(businessId).length > 0;
    return {
      ...(isJudged && {
        healthScore: healthScore.score,
        healthGrade: healthScore.healthLevel,
        healthDimensions: healthScore.dimensions,
      }),
      anomalies,
      insights: isJudged ? insights : [],
      salesForecast7Days,
      salesForecast30Days,
      cashForecast30Days,
    };
  },
} as const satisfies Group;

export const forecasts = {
  ...outlook,
  read({ businessId, period, request }) {
    const { preset, startDate, endDate } = period;
    return getForecasts({ businessId, preset, startDate, endDate }, request.userRole);
  },
} as const satisfies Group;
