/** The branches of a business, their billing counters, and the goods that travel between them. */
import { getBranchAuditLogs, logBranchAudit } from "./books.ts";
import {
  archiveBranch,
  createBranch,
  getActiveStoreContext,
  getBranchById,
  getDefaultBranch,
  listBranches,
  seedDefaultBranches,
  setActiveStoreContext,
  setBranchStatus,
  setDefaultBranch,
  updateBranch,
} from "./branches.ts";
import { createCounter, getCounterById, listCounters, updateCounter } from "./counters.ts";
import { getBranchPerformanceSummaries } from "./summaries.ts";
import {
  approveStockTransfer,
  createStockTransfer,
  dispatchStockTransfer,
  getStockTransferById,
  listStockTransfers,
  receiveStockTransfer,
} from "./transfers.ts";

export { BRANCHES_UPDATED_EVENT } from "./books.ts";
export type * from "./types.ts";

export const branchEngine = {
  seedDefaultBranches,
  listBranches,
  getBranchById,
  getDefaultBranch,
  createBranch,
  updateBranch,
  setDefaultBranch,
  setBranchStatus,
  archiveBranch,

  listCounters,
  getCounterById,
  createCounter,
  updateCounter,

  getActiveStoreContext,
  setActiveStoreContext,

  createStockTransfer,
  approveStockTransfer,
  dispatchStockTransfer,
  receiveStockTransfer,
  listStockTransfers,
  getStockTransferById,
  getBranchPerformanceSummaries,

  logBranchAudit,
  getBranchAuditLogs,
};
