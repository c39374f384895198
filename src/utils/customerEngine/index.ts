/** The back-office customers of each business and their khata. */

import { exportCustomerDirectoryCsv, exportCustomerLedgerCsv } from "./csv.ts";
import {
  archiveCustomer,
  createCustomer,
  createCustomerGroup,
  exportCustomerSnapshot,
  generateCustomerCode,
  getActiveCustomerGroups,
  getAllCustomers,
  getBusinessCustomers,
  getCustomerAuditLogs,
  getCustomerById,
  importCustomerSnapshot,
  previewCustomerMerge,
  queryCustomers,
  restoreCustomer,
  setWhatsAppConsent,
  updateCustomer,
  updateCustomerGroup,
} from "./customers.ts";
import {
  calculateCustomerLedgerBalance,
  getCustomerLedger,
  postCustomerLedgerEntry,
  recordCustomerLedgerAdjustment,
  refreshCustomerBalances,
  reverseCustomerLedgerEntry,
} from "./ledger.ts";

export { CUSTOMERS_UPDATED_EVENT } from "./customerBooks.ts";
export type * from "./types.ts";

export const customerEngine = {
  queryCustomers,
  getCustomerById,
  getBusinessCustomers,
  getAllCustomers,
  generateCustomerCode,
  createCustomer,
  updateCustomer,
  archiveCustomer,
  restoreCustomer,
  setWhatsAppConsent,
  previewCustomerMerge,

  getActiveCustomerGroups,
  createCustomerGroup,
  updateCustomerGroup,

  getCustomerLedger,
  calculateCustomerLedgerBalance,
  refreshCustomerBalances,
  postCustomerLedgerEntry,
  recordCustomerLedgerAdjustment,
  reverseCustomerLedgerEntry,

  exportCustomerDirectoryCsv,
  exportCustomerLedgerCsv,
  getCustomerAuditLogs,
  exportCustomerSnapshot,
  importCustomerSnapshot,
};
