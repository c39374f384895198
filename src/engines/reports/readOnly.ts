import { financialEngine } from "../../utils/financialEngine/index.ts";
import { salesEngine } from "../sales/index.ts";
import { buildDailySummaryReport } from "./dailySummary.ts";
import { buildExpenseReport } from "./expenses.ts";
import { buildInventoryReport } from "./inventory.ts";
import {
  buildCustomerReport,
  buildPayablesAgingReport,
  buildReceivablesAgingReport,
  buildSupplierReport,
} from "./parties.ts";
import { buildPaymentReport } from "./payments.ts";
import { buildPurchaseReport } from "./purchases.ts";
import { buildSalesReport } from "./sales.ts";

/** Draws up every report and looks whether the shop has the same sales, payments and money as before. */
export function verifyReportsReadOnly(businessId: string) {
  const count = () => [
    salesEngine.listInvoices(businessId).length,
    financialEngine.getPaymentRecords(businessId).length,
    financialEngine.getFinancialMovements(businessId).length,
  ];
  const [preCheckInvoices, preCheckPayments, preCheckMovements] = count();
  const filter = { businessId };
  buildSalesReport(filter);
  buildPurchaseReport(filter);
  buildInventoryReport(filter);
  buildExpenseReport(filter);
  buildPaymentReport(filter);
  buildCustomerReport(filter);
  buildReceivablesAgingReport(businessId);
  buildSupplierReport(filter);
  buildPayablesAgingReport(businessId);
  buildDailySummaryReport(businessId);
  const [postCheckInvoices, postCheckPayments, postCheckMovements] = count();
  return {
    isSafe:
      preCheckInvoices === postCheckInvoices &&
      preCheckPayments === postCheckPayments &&
      preCheckMovements === postCheckMovements,
    preCheckInvoices,
    preCheckPayments,
    preCheckMovements,
    postCheckInvoices,
    postCheckPayments,
    postCheckMovements,
  };
}
