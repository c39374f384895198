/** The suppliers of each business and what the shop owes them. Customers are in `src/utils/customerEngine`. */
import { exportSupplierDirectoryCsv, importSuppliers, readSupplierImportCsv } from "./csv.ts";
import {
  calculateSupplierLedgerBalance,
  getSupplierLedger,
  postSupplierLedgerEntry,
  recomputeSupplierRunningBalances,
  refreshSupplierBalances,
} from "./ledger.ts";
import {
  archiveSupplier,
  createSupplier,
  createSupplierGroup,
  exportSupplierSnapshot,
  findDuplicateSuppliers,
  generateSupplierCode,
  getActiveSupplierGroups,
  getBusinessSuppliers,
  getSupplierAuditLogs,
  getSupplierById,
  importSupplierSnapshot,
  linkSupplierToCustomer,
  querySuppliers,
  restoreSupplier,
  updateSupplier,
  updateSupplierGroup,
} from "./suppliers.ts";

export { supplierImportColumns } from "./csv.ts";
export { SUPPLIERS_UPDATED_EVENT } from "./supplierBooks.ts";
export type * from "./types.ts";

export const supplierEngine = {
  querySuppliers,
  getSupplierById,
  getBusinessSuppliers,
  generateSupplierCode,
  findDuplicateSuppliers,
  createSupplier,
  updateSupplier,
  archiveSupplier,
  restoreSupplier,
  linkSupplierToCustomer,

  getActiveSupplierGroups,
  createSupplierGroup,
  updateSupplierGroup,

  getSupplierLedger,
  calculateSupplierLedgerBalance,
  refreshSupplierBalances,
  recomputeSupplierRunningBalances,
  postSupplierLedgerEntry,

  exportSupplierDirectoryCsv,
  readSupplierImportCsv,
  importSuppliers,
  getSupplierAuditLogs,
  exportSupplierSnapshot,
  importSupplierSnapshot,
};
