/** The reports of the back office: each reads the books and changes none of them. */
export { buildDailySummaryReport, type DailySummaryReport } from "./dailySummary.ts";
export { buildExpenseReport, type ExpenseReport, vouchersBehind } from "./expenses.ts";
export { exportReportCsv, exportReportText, type ReportExportData } from "./exports.ts";
export { salesByHour } from "./hours.ts";
export { buildInventoryReport, type InventoryReport } from "./inventory.ts";
export { buildLedgerReport, type LedgerReport, type LedgerReportEntry } from "./ledger.ts";
export {
  buildCustomerReport,
  buildPayablesAgingReport,
  buildReceivablesAgingReport,
  buildSupplierReport,
  type CustomerReportRow,
  type PayablesAgingReport,
  type ReceivablesAgingReport,
  type SupplierReportRow,
} from "./parties.ts";
export { buildPaymentReport, type PaymentReport, type PaymentReportTransaction } from "./payments.ts";
export * from "./periods.ts";
export { buildPurchaseReport, type PurchaseReport, purchasesBehind } from "./purchases.ts";
export { verifyReportsReadOnly } from "./readOnly.ts";
export { paidOf, type ReportFilter } from "./records.ts";
export { assertReportPermission, assertSameTenant, hasReportPermission, type ReportRight } from "./rights.ts";
export { buildSalesReport, type SalesReport, salesBehind } from "./sales.ts";
