/** Gathers the figures for one question, and only those that the person may see. The assistant keeps none of its own. */
import { nowIso } from "../../../shared/clock.ts";
import { getBusinessProfile } from "../../../utils/onboardingEngine/index.ts";
import { branchEngine } from "../../branches/index.ts";
import { IndustryModuleEngine } from "../../industryModules/index.ts";
import { resolveReportPeriod } from "../../reports/periods.ts";
import { assertReportPermission } from "../../reports/rights.ts";
import { hasAiPermission } from "../rights.ts";
import type { AiDataContext, AiIntent, AiRequestContext } from "../types.ts";
import { onlineStore, restaurant } from "./channels.ts";
import type { Group } from "./group.ts";
import { cashFlow, expenses, gst } from "./money.ts";
import { forecasts, outlook } from "./outlook.ts";
import { receivables, suppliers } from "./people.ts";
import { profit, sales } from "./sales.ts";
import { inventory } from "./stock.ts";

export const groupOf: Readonly<Partial<Record<AiIntent, Group>>> = {
  SALES_QUERY: sales,
  BRANCH_QUERY: sales,
  PROFIT_QUERY: profit,
  INVENTORY_QUERY: inventory,
  CUSTOMER_QUERY: receivables,
  RECEIVABLE_QUERY: receivables,
  EXPENSE_QUERY: expenses,
  PURCHASE_QUERY: suppliers,
  SUPPLIER_QUERY: suppliers,
  PAYABLE_QUERY: suppliers,
  CASH_FLOW_QUERY: cashFlow,
  BUSINESS_HEALTH_QUERY: outlook,
  ANOMALY_QUERY: outlook,
  FORECAST_QUERY: forecasts,
  GST_QUERY: gst,
  ONLINE_STORE_QUERY: onlineStore,
  RESTAURANT_QUERY: restaurant,
};

const allBranches = "ALL_BRANCHES";

/** `question` as it was typed, for figures of whom or what it names. */
export function buildAiDataContext(intent: AiIntent, request: AiRequestContext, question = ""): AiDataContext {
  const { businessId, periodPreset = "THIS_MONTH", startDate, endDate } = request;
  const profile = getBusinessProfile(businessId);
  const branchId = request.branchId === allBranches ? undefined : request.branchId;
  const businessName = profile?.businessName || "Business Organization";
  const group = groupOf[intent];
  const isByBranch = !group || group.isByBranch;
  const branchName =
    (isByBranch && branchId && branchEngine.getBranchById(businessId, branchId)?.name) || "All Branches (Consolidated)";
  const industryType =
    IndustryModuleEngine.getIndustryConfig(businessId).primaryIndustry || profile?.businessCategory || "RETAIL";
  const periodLabel = periodPreset.replaceAll("_", " ");
  const about = { businessId, businessName, branchId: request.branchId, branchName, industryType, periodLabel };
  const noted = { branchId: request.branchId, timestamp: nowIso() };

  if (!group) {
    return {
      ...about,
      hasAccess: true,
      metrics: { businessName, industryType, branchName },
      sources: [
        {
          sourceEngine: "Tolvenu OS Core Meta Engine",
          sourceMetric: "Tenant Profile & Capabilities",
          periodLabel,
          ...noted,
        },
      ],
    };
  }
  if (!hasAiPermission(request, group.rights)) {
    return { ...about, hasAccess: false, accessDeniedReason: group.refusal, metrics: {}, sources: [] };
  }
  if (group.isReport) assertReportPermission(request.userRole);
  const period = resolveReportPeriod(periodPreset, startDate, endDate);
  return {
    ...about,
    hasAccess: true,
    metrics: { ...group.read({ businessId, period, request, branchId, question }) },
    sources: [{ ...group.source, periodLabel: group.standing ?? periodLabel, ...noted }],
  };
}
