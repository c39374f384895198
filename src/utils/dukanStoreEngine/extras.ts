/** What two trades keep beside their bills: bought and sold cars, and repair jobs. */
import { newId } from "../../shared/ids.ts";
import { prepend } from "../../shared/lists.ts";
import { changeCounter, momentFor } from "./books.ts";
import type {
  BusinessCategory,
  MobileRepairJob,
  MobileRepairJobInput,
  UsedCarDeal,
  UsedCarDealInput,
} from "./types.ts";

export function setBusinessCategory(cat: BusinessCategory, tenantId?: string): void {
  changeCounter(tenantId, (books) => [
    books.businessCategory === cat ? books : { ...books, businessCategory: cat },
    undefined,
  ]);
}

export function addUsedCarDeal<Deal extends UsedCarDealInput>(deal: Deal, tenantId?: string): Deal & UsedCarDeal {
  return changeCounter(tenantId, (books) => {
    const totalCostPrice =
      deal.purchasePrice + deal.detailingPolishCost + deal.mechanicalRepairsCost + deal.accessoriesFittingCost;
    const netMargin = deal.salePrice - totalCostPrice;
    const sold = { ...deal, id: newId("car", 3), totalCostPrice, netMargin, createdAt: momentFor(books) };
    return [{ ...books, usedCars: prepend<UsedCarDeal>(sold, books.usedCars) }, sold];
  });
}

export function addMobileJob<Job extends MobileRepairJobInput>(job: Job, tenantId?: string): Job & MobileRepairJob {
  return changeCounter(tenantId, (books) => {
    const jobCardNumber = `JOB-${900 + books.mobileJobs.length + 1}`;
    const netProfit = job.totalCharge - job.sparePartsCost;
    const done = { ...job, id: newId("job", 3), jobCardNumber, netProfit, createdAt: momentFor(books) };
    return [{ ...books, mobileJobs: prepend<MobileRepairJob>(done, books.mobileJobs) }, done];
  });
}
