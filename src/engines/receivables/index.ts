/** Dues of registered customers: what is open, how late, collected how, and whom to remind. */
import { getAgingDistribution, getCustomerAgingSummary, getReceivablesSummary, queryReceivables } from "./aging.ts";
import {
  compareCollectionPeriods,
  forecastCollections,
  getCollectionsAnalytics,
  getCollectionTrend,
  getOutstandingTrend,
} from "./analytics.ts";
import { allocations, collections } from "./books.ts";
import {
  collectCustomerPayment,
  hasReceivablesPermission,
  reverseAndSave,
  reversePaymentCollection,
  spreadOldestFirst,
} from "./collections.ts";
import {
  addCollectionNote,
  getCollectionNotes,
  getCollectionQueue,
  getPromisesToPay,
  recordPromiseToPay,
  updatePromiseToPayStatus,
} from "./followUps.ts";
import { getReceivableByInvoice, rebuildReceivables } from "./khataDues.ts";
import { getPreviousPeriodWindow, resolveReceivablesPeriod } from "./periods.ts";
import {
  canSendPaymentReminder,
  getDefaultDunningStages,
  getDefaultReminderTemplates,
  getDunningStages,
  getReminderTemplates,
  renderReminderTemplate,
  saveDunningStages,
  saveReminderTemplates,
} from "./reminders.ts";
import {
  assessCustomerCreditRisk,
  getOldestOverdueInvoices,
  getTopOutstandingCustomers,
  getTopOverdueCustomers,
  getTopOverdueInvoices,
  listCustomerRiskProfiles,
} from "./risk.ts";
import {
  buildCustomerStatement,
  exportAgingReportCsv,
  exportCustomerRiskCsv,
  exportReceivablesCsv,
} from "./statement.ts";

export { agingFieldOf, agingOf } from "./aging.ts";
export { RECEIVABLES_UPDATED_EVENT } from "./books.ts";
export { agingNames } from "./statement.ts";
export type * from "./types.ts";

export const receivablesEngine = {
  rebuildReceivables,
  queryReceivables,
  getReceivableByInvoice,
  getReceivablesSummary,
  getCustomerAgingSummary,
  getAgingDistribution,

  hasReceivablesPermission,
  spreadOldestFirst,
  collectCustomerPayment,
  reversePaymentCollection,
  reverseAndSave,
  getPaymentAllocations: (businessId: string) => allocations.read(businessId),
  getPaymentCollections: (businessId: string) => collections.read(businessId),

  getCollectionQueue,
  addCollectionNote,
  getCollectionNotes,
  recordPromiseToPay,
  updatePromiseToPayStatus,
  getPromisesToPay,

  getReminderTemplates,
  getDefaultReminderTemplates,
  saveReminderTemplates,
  renderReminderTemplate,
  getDunningStages,
  getDefaultDunningStages,
  saveDunningStages,
  canSendPaymentReminder,

  resolveReceivablesPeriod,
  getPreviousPeriodWindow,
  getCollectionsAnalytics,
  getCollectionTrend,
  getOutstandingTrend,
  compareCollectionPeriods,
  forecastCollections,

  assessCustomerCreditRisk,
  listCustomerRiskProfiles,
  getTopOutstandingCustomers,
  getTopOverdueCustomers,
  getTopOverdueInvoices,
  getOldestOverdueInvoices,

  buildCustomerStatement,
  exportReceivablesCsv,
  exportAgingReportCsv,
  exportCustomerRiskCsv,
};
