/*
 * Picks the set of figures that suits the trade of a business. The industry configuration, or
 * failing that the business profile, decides the branch: healthcare and pharmacy get a fixed
 * answer without metrics, and other trades get cards worked out from their sales. Those cards set
 * units sold against the number of bills, and reversals against invoices listed. A business
 * without bills gets an empty list of cards.
 */
import { oncePerVersion } from "../../shared/lists.ts";
import { percentOf, roundPaise, sumOf } from "../../shared/money.ts";
import { financialEngine } from "../../utils/financialEngine/index.ts";
import { getBusinessProfile } from "../../utils/onboardingEngine/index.ts";
import { IndustryModuleEngine } from "../industryModules/index.ts";
import { countedSales } from "../reports/records.ts";
import { type SalesInvoice, salesEngine } from "../sales/index.ts";
import { unitsOf } from "./trends.ts";

export interface IndustryKpiMetric {
  key: string;
  label: string;
  /**
   * The cards built below send finished text with its unit, such as "2.5 items", so a reader
   * cannot count on a number here.
   */
  value: number | string;
  trend: "UP" | "FLAT";
  subtext: string;
}

export type IndustryAnalytics = ReturnType<typeof getIndustryKpiCards>;

/** Figures of the trade, as far as the books know them: nobody counts who walks in without buying. */
export function getIndustryKpiCards(businessId: string) {
  const { primaryIndustry, primaryDomain } = IndustryModuleEngine.getIndustryConfig(businessId);
  // An empty industry falls through to the profile's business type, and a missing profile leaves
  // an empty code, which the returns below replace with a default.
  const code: string = primaryIndustry || getBusinessProfile(businessId)?.businessType || "";
  // Either the domain or one of the two codes is enough. This branch returns before any sales are
  // read.
  if (primaryDomain === "HEALTHCARE" || code === "HEALTHCARE_CLINIC" || code === "PHARMACY") {
    return {
      industryCode: code || "HEALTHCARE_CLINIC",
      industryName: "Healthcare & Clinical Analytics",
      domain: "HEALTHCARE",
      metrics: [] as IndustryKpiMetric[],
      customInsights: ["Patient privacy safeguarded: Zero individual diagnosis or prescription logs exposed."],
    };
  }
  return {
    industryCode: code || "RETAIL",
    industryName: "Commercial Operations Intelligence",
    domain: primaryDomain || "GENERAL_COMMERCE",
    metrics: commerceMetrics(businessId),
    customInsights: [] as string[],
  };
}

const unitsOfSale = oncePerVersion(unitsOf);
const unitsOfAll = oncePerVersion((sales: readonly SalesInvoice[]) =>
  sales.reduce((sum, sale) => sum + unitsOfSale(sale), 0),
);

function commerceMetrics(businessId: string): IndustryKpiMetric[] {
  const sales = countedSales(businessId);
  // A record without billCount stands for one bill, while others may stand for several, so the
  // number of records is not the number of bills.
  const bills = sumOf(sales, ({ billCount = 1 }) => billCount);
  // Leaves before the division by bills below: 120 units over 48 bills make 2.5 items, but zero
  // bills would make no number at all.
  if (bills === 0) return [];
  const units = unitsOfAll(sales);
  // The share is by count and not by value, and it is measured against the engine's invoice list,
  // not against the counted sales used for the basket.
  const voided = percentOf(
    financialEngine.getSaleReversals(businessId).length,
    salesEngine.listInvoices(businessId).length,
  );
  return [
    {
      key: "basket_size",
      label: "Average Basket Size",
      value: `${roundPaise(units / bills)} items`,
      trend: "FLAT",
      subtext: "Items per transaction",
    },
    {
      key: "return_rate",
      label: "Customer Return Rate",
      value: `${voided}%`,
      trend: "FLAT",
      subtext: "Sales taken back",
    },
  ];
}
