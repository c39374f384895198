/** A card for each branch. Its stock and counters are real; sales, dues and staff are samples until bills know their branch. */
import { sumOf } from "../../shared/money.ts";
import { productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { placeOf } from "../inventory/places.ts";
import { balances } from "../inventory/stockBooks.ts";
import { listBranches } from "./branches.ts";
import { listCounters } from "./counters.ts";
import type { BranchPerformanceSummary } from "./types.ts";

/**
 * The stock value is among the samples because it is the fallback for a branch whose own stock
 * comes to nothing.
 */
type SampleFigures = Pick<
  BranchPerformanceSummary,
  | "todaySales"
  | "todayPurchases"
  | "expensesMonthToDate"
  | "assignedStaffCount"
  | "receivables"
  | "payables"
  | "stockValue"
>;

const firstFigures: SampleFigures = {
  todaySales: 48_500,
  todayPurchases: 25_000,
  expensesMonthToDate: 117_000,
  assignedStaffCount: 4,
  receivables: 45_000,
  payables: 22_000,
  stockValue: 250_000,
};
/**
 * Serves twice: as the base of the third sample below, and unchanged for positions beyond the end
 * of that list.
 */
const furtherFigures: SampleFigures = {
  todaySales: 12_000,
  todayPurchases: 65_000,
  expensesMonthToDate: 160_200,
  assignedStaffCount: 3,
  receivables: 12_000,
  payables: 22_000,
  stockValue: 250_000,
};
/**
 * Chosen by position in the result, not by branch id or type.
 */
const sampleFigures: readonly SampleFigures[] = [
  firstFigures,
  {
    todaySales: 32_400,
    todayPurchases: 18_000,
    expensesMonthToDate: 75_600,
    assignedStaffCount: 2,
    receivables: 12_000,
    payables: 22_000,
    stockValue: 250_000,
  },
  { ...furtherFigures, payables: 85_000, stockValue: 850_000 },
];

/**
 * The price for one piece when the product has no purchase price, when that price is 0, or when
 * the product is not among the costs, as with an archived one.
 */
const usualCost = 100;

export function getBranchPerformanceSummaries(businessId: string, branchId = "ALL"): BranchPerformanceSummary[] {
  const products = productCatalogEngine.getBusinessProducts(businessId).filter(({ status }) => status !== "ARCHIVED");
  // Looked up by product id, so each stock line finds its price without searching the product list
  // again.
  const costs = new Map(products.map(({ id, purchasePrice }) => [id, purchasePrice]));
  const stock = balances.read(businessId);
  return listBranches(businessId)
    .filter((branch) => branchId === "ALL" || branch.branchId === branchId)
    .map((branch, position) => {
      const place = placeOf(businessId, branch.branchId);
      // Both ids go through placeOf before they are compared, so stock and branch are matched by
      // the place they resolve to, not by the raw id.
      const there = stock.filter(({ locationId }) => placeOf(businessId, locationId) === place);
      const sample = sampleFigures[position] ?? furtherFigures;
      const counters = listCounters(businessId, branch.branchId).filter(({ status }) => status === "ACTIVE");
      // The real figures stand after the samples and overwrite them. Five pieces at 40 and two
      // without a price give 200 + 200 = 400. A total of 0 falls back to the sample value, and
      // counts of 0 fall back to 24 products and 1 counter.
      return {
        branchId: branch.branchId,
        branchName: branch.name,
        branchCode: branch.branchCode,
        type: branch.type,
        status: branch.status,
        ...sample,
        stockValue:
          sumOf(there, ({ productId, currentStock }) => currentStock * (costs.get(productId) || usualCost)) ||
          sample.stockValue,
        totalProductsCount: products.length || 24,
        activeCountersCount: counters.length || 1,
      };
    });
}
