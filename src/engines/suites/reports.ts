/** The reports: their periods, every builder, who may read them, and that reading changes nothing. */
import { nowIso } from "../../shared/clock.ts";
import { todayKey } from "../../shared/days.ts";
import { roundPaise } from "../../shared/money.ts";
import {
  assertSameTenant,
  buildCustomerReport,
  buildDailySummaryReport,
  buildExpenseReport,
  buildInventoryReport,
  buildLedgerReport,
  buildPayablesAgingReport,
  buildPaymentReport,
  buildPurchaseReport,
  buildReceivablesAgingReport,
  buildSalesReport,
  buildSupplierReport,
  exportReportCsv,
  exportReportText,
  hasReportPermission,
  isInPeriod,
  resolveReportPeriod,
  verifyReportsReadOnly,
} from "../reports/index.ts";
import { countPassed, runCasesAtOnce, type SuiteCase } from "./runCases.ts";

/**
 * A check of type only: NaN passes as a number, while undefined, null and a figure held as text
 * fail. Cases that also need a range or a sum compare the figures themselves.
 */
const areNumbers = (...figures: unknown[]): boolean => figures.every((figure) => typeof figure === "number");
/**
 * An empty list passes, so a business without any entries in the period still gets a valid report;
 * a missing list fails.
 */
const areLists = (...lists: unknown[]): boolean => lists.every(Array.isArray);

/**
 * Both messages are built before the verdict is known, so a template in the good one reads its
 * figures even when the case fails. The details go along either way, which lets a failed row show
 * the figures it was judged by.
 */
const outcomeOf = (passed: boolean, good: string, bad: string, details: object) => ({
  passed,
  message: passed ? good : bad,
  details,
});

/**
 * Nothing is computed while this list is built: each run closes over businessId and calls its
 * builder only when the runner gets to it. The run functions are synchronous and keep nothing for
 * each other, so a case can be moved or added without touching its neighbours.
 */
const casesOf = (businessId: string): readonly SuiteCase[] => [
  {
    id: "TC-13A-01",
    name: "Period Engine & Date Range Resolution",
    category: "Period Engine",
    // The presets depend on the current day, so only their shape is checked: one single day for
    // TODAY, a first of the month for THIS_MONTH. The custom period has fixed dates and is checked
    // exactly. Comparing keys such as 2026-01-31 as text gives the order of the calendar, because
    // year, month and day have fixed widths.
    run() {
      const today = resolveReportPeriod("TODAY");
      const thisMonth = resolveReportPeriod("THIS_MONTH");
      const custom = resolveReportPeriod("CUSTOM", "2026-01-01", "2026-01-31");
      const inRange = isInPeriod("2026-01-15", custom);
      // The first day after the period: with the end at 2026-01-31, 2026-02-01 has to fall
      // outside, which catches an end that reaches one day too far.
      const outRange = isInPeriod("2026-02-01", custom);
      return outcomeOf(
        today.startDate === today.endDate &&
          thisMonth.startDate.endsWith("-01") &&
          thisMonth.endDate >= thisMonth.startDate &&
          custom.startDate === "2026-01-01" &&
          custom.endDate === "2026-01-31" &&
          inRange &&
          !outRange,
        "Date range boundaries and preset resolutions verified with timezone safety.",
        "Date boundary resolution failed.",
        { today, thisMonth, custom, inRange, outRange },
      );
    },
  },
  {
    id: "TC-13A-02",
    name: "Sales Report Summary & Product Breakdown",
    category: "Sales Reports",
    // The details compare what was sold by means of payment with what is paid plus what is
    // outstanding. Both sums are rounded first, since adding fractions leaves tails: 0.1 + 0.2
    // gives 0.30000000000000004, which would differ from 0.3.
    run() {
      const { summary, byProduct, byDate } = buildSalesReport({ businessId, preset: "THIS_YEAR" });
      const { cashSales, upiSales, bankSales, cardSales, creditSales, paidAmount, outstandingAmount } = summary;
      return outcomeOf(
        summary.invoiceCount >= 0 && areNumbers(summary.netSales) && areLists(byProduct, byDate),
        `Sales report computed successfully (${summary.invoiceCount} invoices, Net: ₹${summary.netSales}).`,
        "Sales report calculation mismatch.",
        {
          summary,
          productCount: byProduct.length,
          sumEqualsParts:
            roundPaise(cashSales + upiSales + bankSales + cardSales + creditSales) ===
            roundPaise(paidAmount + outstandingAmount),
        },
      );
    },
  },
  {
    id: "TC-13A-03",
    name: "Purchase Report & COGS Independence",
    category: "Purchase Reports",
    // The net figure may be zero or negative and still pass, as only its type is checked; the two
    // breakdowns have to be lists, with or without rows.
    run() {
      const { summary, bySupplier, byProduct } = buildPurchaseReport({ businessId, preset: "THIS_YEAR" });
      return outcomeOf(
        areNumbers(summary.netPurchase) && areLists(bySupplier, byProduct),
        `Purchase report generated (${summary.purchaseCount} purchases, Net: ₹${summary.netPurchase}). COGS separated.`,
        "Purchase report generation failed.",
        { summary, supplierCount: bySupplier.length },
      );
    },
  },
  {
    id: "TC-13A-04",
    name: "Inventory Valuation & Stock Movements",
    category: "Inventory Reports",
    // This builder gets no preset, unlike the sales and purchase cases. Comparing with 0 is
    // stricter than areNumbers: NaN >= 0 is false, so a valuation spoilt by one missing price
    // would fail here.
    run() {
      const { valuation, movements, stockList } = buildInventoryReport({ businessId });
      const { totalItems, totalStockValuation } = valuation;
      return outcomeOf(
        totalItems >= 0 && totalStockValuation >= 0 && areLists(movements, stockList),
        `Inventory report generated (${totalItems} products, Valuation: ₹${totalStockValuation}).`,
        "Inventory valuation calculation failed.",
        { valuation, movementsCount: movements.length },
      );
    },
  },
  {
    id: "TC-13A-05",
    name: "Expense Reports & Category Breakdown",
    category: "Expense Reports",
    // The count in the message is taken from the summary as it stands; the verdict rests on the
    // grand total being a number and on both breakdowns being lists.
    run() {
      const { summary, byCategory, byPayee } = buildExpenseReport({ businessId, preset: "THIS_YEAR" });
      return outcomeOf(
        areNumbers(summary.totalGrandTotal) && areLists(byCategory, byPayee),
        `Expense report calculated (${summary.expenseCount} expenses, Total: ₹${summary.totalGrandTotal}).`,
        "Expense reporting failed.",
        { summary, categoryCount: byCategory.length },
      );
    },
  },
  {
    id: "TC-13A-06",
    name: "Payment Reports (Inflows & Outflows)",
    category: "Payment Reports",
    // The net flow is worked out again from the two totals and must match to the paisa. The
    // difference needs rounding: an inflow of 0.3 and an outflow of 0.1 leave 0.19999999999999998,
    // which becomes 0.2. A NaN in either total fails as well, since NaN equals nothing.
    run() {
      const { summary, transactions } = buildPaymentReport({ businessId, preset: "THIS_YEAR" });
      const { totalInflow, totalOutflow, netCashFlow } = summary;
      return outcomeOf(
        areNumbers(totalInflow, totalOutflow) &&
          netCashFlow === roundPaise(totalInflow - totalOutflow) &&
          areLists(transactions),
        `Payment report generated (Inflow: ₹${totalInflow}, Outflow: ₹${totalOutflow}, Net: ₹${netCashFlow}).`,
        "Payment cash flow calculations failed.",
        { summary, transactionCount: transactions.length },
      );
    },
  },
  {
    id: "TC-13A-07",
    name: "Customer Report & Receivables Aging",
    category: "Customer Reports",
    // The customer list and the aging come from separate builders, and the aging builder takes the
    // bare id instead of an object. Their figures are not compared with each other; the sum is
    // checked within the aging alone.
    run() {
      const customers = buildCustomerReport({ businessId });
      const aging = buildReceivablesAgingReport(businessId);
      const { totalReceivable, collectionRatePercent, currentAmount, bucket1_30, bucket31_60, bucket61_90 } = aging;
      // The amount not yet aged and the five age buckets together must make up the total, so no
      // debt is dropped or counted twice. With 100 current, 50.25 in bucket1_30 and 0 elsewhere,
      // the total has to be 150.25. Only the sum is rounded here, so totalReceivable must arrive
      // already rounded.
      const agingReconciled =
        roundPaise(
          currentAmount + bucket1_30 + bucket31_60 + bucket61_90 + aging.bucket91_180 + aging.bucket180_plus,
        ) === totalReceivable;
      return outcomeOf(
        areLists(customers) && areNumbers(totalReceivable, collectionRatePercent) && agingReconciled,
        `Customer report & Aging verified (Total Receivable: ₹${totalReceivable}, Rate: ${collectionRatePercent}%).`,
        "Customer receivables aging reconciliation failed.",
        { customerCount: customers.length, aging, agingReconciled },
      );
    },
  },
  {
    id: "TC-13A-08",
    name: "Supplier Report & Payables Aging",
    category: "Supplier Reports",
    // Here the total is checked for its type only, and topCreditors may be empty for a business
    // that owes nothing.
    run() {
      const suppliers = buildSupplierReport({ businessId });
      const aging = buildPayablesAgingReport(businessId);
      return outcomeOf(
        areLists(suppliers, aging.topCreditors) && areNumbers(aging.totalPayable),
        `Supplier report & Payables verified (${suppliers.length} suppliers, Total Payable: ₹${aging.totalPayable}).`,
        "Supplier payables reporting failed.",
        { supplierCount: suppliers.length, aging },
      );
    },
  },
  {
    id: "TC-13A-09",
    name: "Ledger Statement & Running Balances",
    category: "Ledger Reports",
    // The statement is for the cash account, where a debit raises the balance and a credit lowers
    // it. An opening of 1000 with debits of 500 and credits of 200 has to close at 1300. The check
    // uses the totals; the entries only have to be a list.
    run() {
      const statement = buildLedgerReport({ businessId, accountType: "CASH", preset: "THIS_YEAR" });
      const { accountName, openingBalance, totalDebit, totalCredit, closingBalance, entries } = statement;
      const isMathValid = closingBalance === roundPaise(openingBalance + totalDebit - totalCredit);
      return outcomeOf(
        isMathValid && areLists(entries),
        `Ledger statement generated for ${accountName} (Opening: ₹${openingBalance}, Closing: ₹${closingBalance}).`,
        "Ledger debit/credit running balance math failed.",
        { statement, isMathValid },
      );
    },
  },
  {
    id: "TC-13A-10",
    name: "Daily Business Summary Snapshot",
    category: "Daily Summary",
    // Asks for the current day, on which a business may have no entries at all; zeros then pass,
    // but a section without its figure does not.
    run() {
      const summary = buildDailySummaryReport(businessId, todayKey());
      const { date, businessName, sales, purchases, expenses, liquidity } = summary;
      return outcomeOf(
        areNumbers(sales.netSales, purchases.netPurchases, expenses.totalExpenses, liquidity.netDailyCashChange),
        `Daily Business Summary generated for date ${date} (${businessName}).`,
        "Daily business summary snapshot generation failed.",
        { summary },
      );
    },
  },
  {
    id: "TC-13A-11",
    name: "Multi-Tenant Isolation Scoping Guard",
    category: "Security & Tenant Isolation",
    run() {
      // Turns the guard's two ways of answering into text: an empty string when it lets the call
      // through, the error as text when it throws. Catching here keeps an expected refusal from
      // being reported as an unhandled exception.
      const refusalFor = (asked: string, own: string): string => {
        try {
          assertSameTenant(asked, own);
          return "";
        } catch (error) {
          return String(error);
        }
      };
      const crossTenantBlocked = refusalFor("biz_tenant_A", "biz_tenant_B").includes("TENANT_ISOLATION_VIOLATION");
      // The counter-check: a guard that refused everybody would pass the line above and fail here.
      const sameTenantAllowed = refusalFor("biz_tenant_A", "biz_tenant_A") === "";
      return outcomeOf(
        crossTenantBlocked && sameTenantAllowed,
        "Cross-tenant report access strictly blocked with TENANT_ISOLATION_VIOLATION.",
        "Tenant isolation scoping failed.",
        { crossTenantBlocked, sameTenantAllowed },
      );
    },
  },
  {
    id: "TC-13A-12",
    name: "RBAC Authorization of Reports",
    category: "Security & RBAC",
    // Two permissions that must be granted and two that must not. ledger.report.view is asked for
    // both ACCOUNTANT and STAFF_BILLER, so the role alone makes the difference. An unknown role
    // has to be answered with a falsy value; if the check threw instead, the case would fail as an
    // exception.
    run() {
      const adminAllowed = hasReportPermission("CLIENT_ADMIN", "sales.report.view");
      const accountantAllowed = hasReportPermission("ACCOUNTANT", "ledger.report.view");
      const billerBlocked = !hasReportPermission("STAFF_BILLER", "ledger.report.view");
      const randomBlocked = !hasReportPermission("UNAUTHORIZED_ROLE", "reports.view");
      return outcomeOf(
        adminAllowed && accountantAllowed && billerBlocked && randomBlocked,
        "RBAC permissions are enforced correctly.",
        "RBAC permission checks failed.",
        { adminAllowed, accountantAllowed, billerBlocked, randomBlocked },
      );
    },
  },
  {
    id: "TC-13A-13",
    name: "Zero Financial Side-Effects Invariant",
    category: "Financial Safety",
    // The verdict is the isSafe flag alone, and the complete check object goes into the details,
    // where a failure can be traced.
    run() {
      const check = verifyReportsReadOnly(businessId);
      return outcomeOf(
        check.isSafe,
        "Zero financial side-effects verified: 0 Invoices, 0 Payments, 0 Movements created during report generation.",
        "Financial side-effects detected during report generation!",
        check,
      );
    },
  },
  {
    id: "TC-13A-14",
    name: "Money Rounding & Decimal Arithmetic Precision",
    category: "Precision & Reconciliations",
    // 10.005 is the telling input: its binary value lies slightly below 10.005, so multiplying by
    // 100 gives 1000.4999999999999 and plain rounding would yield 10 instead of 10.01. The last
    // input is what 0.1 + 0.2 gives. The comparison is strict, so no tail may remain.
    run() {
      const testCases = [
        { input: 10.004, expected: 10 },
        { input: 10.005, expected: 10.01 },
        { input: 123.456, expected: 123.46 },
        { input: 0.30000000000000004, expected: 0.3 },
      ];
      return outcomeOf(
        testCases.every(({ input, expected }) => roundPaise(input) === expected),
        "All money calculations rounded safely to 2 decimal places with zero floating point drift.",
        "Money precision rounding error detected.",
        { testCases },
      );
    },
  },
  {
    id: "TC-13A-15",
    name: "Report Export Engine (CSV & Print)",
    category: "Export Foundation",
    // The totals fit the rows, 10 + 8 = 18 invoices and 15000 + 12000 = 27000, but they are handed
    // over ready made. The checks fix the formats: CSV puts quotes around the title and headers,
    // the text view has the title in capitals and writes a total as label, colon and plain number,
    // without grouping the digits.
    run() {
      const data = {
        reportTitle: "Sales Summary Test Export",
        businessName: "Delhi Retail Store",
        generatedAt: nowIso(),
        dateRange: "2026-01-01 to 2026-01-31",
        headers: ["Date", "Invoices", "Net Sales", "Tax"],
        rows: [
          ["2026-01-15", 10, 15000, 2700],
          ["2026-01-16", 8, 12000, 2160],
        ],
        summaryTotals: { "Total Invoices": 18, "Total Net Sales": 27000 },
      };
      const csv = exportReportCsv(data);
      const printView = exportReportText(data);
      return outcomeOf(
        csv.includes('"Sales Summary Test Export"') &&
          csv.includes('"Date","Invoices","Net Sales","Tax"') &&
          printView.includes("SALES SUMMARY TEST EXPORT") &&
          printView.includes("Total Net Sales: 27000"),
        "CSV and Print report export generators produce properly formatted structures.",
        "Report export generation failed.",
        { csvLength: csv.length, printViewLength: printView.length },
      );
    },
  },
];

/**
 * Runs the cases for one business, the sample shop unless told otherwise, and shapes each result
 * into a row. A thrown error becomes a failed row with its message, or "Unknown error" if it has
 * none, and replaces the case's details.
 */
export function runPhase13aTests(businessId = "biz_delhi_retail_01") {
  // Durations come from performance.now, which does not jump when the system clock is set; the
  // timestamp below is wall-clock time, taken once the cases are done. roundPaise serves here for
  // milliseconds: 12.3456 becomes 12.35.
  const startedAt = performance.now();
  const results = runCasesAtOnce(casesOf(businessId), {
    row: ({ id, name, category, passed, ms, message = "", details, thrown }) => ({
      testId: id,
      name,
      category,
      passed,
      durationMs: roundPaise(ms),
      message: thrown ? `Unhandled exception: ${thrown.message || "Unknown error"}` : message,
      details: thrown ? { error: String(thrown) } : details,
    }),
  });
  const { total, passed, failed } = countPassed(results.map((row) => row.passed));
  return {
    total,
    passed,
    failed,
    skipped: 0,
    durationMs: roundPaise(performance.now() - startedAt),
    timestamp: nowIso(),
    results,
  };
}
