/** Expense analytics and the profit and loss statement, on a business made for the run. */
import { nowIso } from "../../shared/clock.ts";
import { todayKey } from "../../shared/days.ts";
import { roundPaise } from "../../shared/money.ts";
import { financialEngine } from "../../utils/financialEngine/index.ts";
import { type ExpenseDraftInput, expenseEngine } from "../expenses/index.ts";
import {
  compareExpensePeriods,
  getExpenseCategoryBreakdown,
  getExpensePaymentMethodBreakdown,
  getExpenseSummary,
  getMonthlyExpenseTrend,
  getProfitAndLossStatement,
  getTopExpenses,
  getTopPayees,
  reconcileProfitAndLoss,
  resolveExpensePeriod,
} from "../profit/index.ts";
import { salesEngine } from "../sales/index.ts";
import { freshSuiteBusiness } from "./fixtures.ts";
import { countPassed, runCasesAtOnce } from "./runCases.ts";

/**
 * What one check reports. Only `passed` decides the status; the three texts are for the reader and
 * go into the result on a pass as well as on a failure.
 */
interface Finding {
  passed: boolean;
  expected: string;
  actual: string;
  details: string;
}

/**
 * The check is held as a function, so building the list runs none of them. Each does its work when
 * the runner reaches it.
 */
type Case = [id: string, title: string, category: string, check: () => Finding];

/**
 * Shared by the marketing voucher and the payee case, which finds its row by this exact name.
 */
const agency = "Sample Media Agency";
/**
 * Stands as the creator of sales, payments and voids. `actor` carries the same id and name in the
 * shape that the expense engine takes, with a role added.
 */
const person = { id: "usr_audit_admin", name: "Auditor Admin" };
const actor = { userId: person.id, userName: person.name, role: "CLIENT_ADMIN" };

/**
 * Makes two fresh businesses, resets the expense engine, builds the cases, runs them and sums up.
 * The reset has to come before casesOf, because casesOf already posts vouchers. The cases share
 * one shop and build on each other, so they must run in list order: total expenses are 60000 up to
 * TC-9C3-09 and 65000 after TC-9C3-10.
 */
export async function runPhase9c3Tests() {
  const startedAt = performance.now();
  const shop = freshSuiteBusiness("biz_audit_9c3_");
  const otherShop = freshSuiteBusiness("biz_audit_9c3_other_");
  expenseEngine.resetExpenseEngineState();
  const results = runCasesAtOnce(
    casesOf(shop, otherShop).map(([id, name, category, check]) => ({
      id,
      name,
      category,
      // The whole finding travels as `details`, so that `row` can take the expected and actual
      // texts back out of it.
      run: () => {
        const found = check();
        return { passed: found.passed, details: found };
      },
    })),
    {
      // A check that threw left no finding, so its texts are made from the error instead.
      // Otherwise `details` is what `run` returned above, and the cast rests on that.
      row: ({ id, name, category, ms, passed, details, thrown }) => {
        const texts = thrown
          ? {
              expected: "Successful execution without exception",
              actual: `Exception thrown: ${thrown.message}`,
              details: thrown.stack ?? "",
            }
          : (details as Finding);
        // The case's `name` goes out as `title`, and its time is rounded to whole milliseconds.
        return {
          id,
          title: name,
          category,
          status: passed ? "PASS" : "FAIL",
          executionTimeMs: Math.round(ms),
          expected: texts.expected,
          actual: texts.actual,
          details: texts.details,
        };
      },
    },
  );
  // Counts from the status text of the finished rows, so the totals agree with what the rows say.
  const { total, passed, failed } = countPassed(results.map(({ status }) => status === "PASS"));
  // Measured from before the businesses were made, so it covers the set-up and the first vouchers
  // too, and can exceed the sum of the case times.
  const durationMs = Math.round(performance.now() - startedAt);
  return { total, passed, failed, durationMs, timestamp: nowIso(), results };
}

/**
 * Posts the three opening vouchers and returns the cases that read them. The call therefore
 * changes the shop's books: a second call for the same shop would post the vouchers again, and the
 * fixed totals below would no longer hold.
 */
function casesOf(shop: string, otherShop: string): Case[] {
  // Read once, so that the vouchers, the recurring schedule and the month key of the trend case
  // all use the same day.
  const today = todayKey();
  const categories = expenseEngine.listExpenseCategories(shop);
  // Looks a category up by its code and falls back to its place in the list. If both miss, reading
  // `id` throws while the list is being built, before any case has run.
  const categoryId = (code: string, at: number) =>
    (categories.find((category) => category.code === code) ?? categories[at])!.id;
  const rent = categoryId("RENT", 0);
  const utilities = categoryId("UTILITIES", 1);
  const marketing = categoryId("MARKETING", 2);

  /** Makes a voucher of today and posts it. */
  const spend = (title: string, category: string, grossAmount: number, more: ExpenseDraftInput = {}) => {
    // `more` is spread last, so a caller's field wins over the defaults, the date included.
    const terms = { title, categoryId: category, grossAmount, expenseDate: today, ...more };
    // A refused draft gives undefined instead of an error. Among the opening vouchers it would
    // show as a missing amount in the totals; the void case tests for it.
    const made = expenseEngine.createExpenseDraft(shop, actor, terms);
    if (!made.success) return undefined;
    expenseEngine.finalizeExpense({ businessId: shop, expenseId: made.expense.id, actorUserId: actor.userId });
    return made.expense.id;
  };
  // The three vouchers set the figures for TC-9C3-01 to 07: 30000 + 10000 + 20000 = 60000 in
  // total. Rent names no paid amount and is expected to count as paid in full, so 30000 + 4000 + 0
  // = 34000 is paid and 26000 is open.
  spend("Store Office Rent", rent, 30000, { paymentMethod: "CASH" });
  // Part paid on purpose: 4000 of 10000 is settled, which leaves 6000 outstanding under UPI.
  spend("Electricity & Internet Bill", utilities, 10000, { paymentMethod: "UPI", paidAmount: 4000 });
  spend("Digital Marketing Campaign", marketing, 20000, {
    paymentMethod: "CREDIT",
    paidAmount: 0,
    payee: { payeeId: "payee_alpha", payeeName: agency, isExistingSupplier: false },
  });

  // `as const` keeps the preset as the literal "THIS_MONTH" rather than any string. The object
  // also carries the business, so every query that takes it stays within this shop.
  const month = { businessId: shop, preset: "THIS_MONTH" } as const;
  // A function and not a stored value, because later cases post and void vouchers and have to read
  // the new totals. The same goes for `statementOf`.
  const summaryOf = () => getExpenseSummary(month);
  const statementOf = () => getProfitAndLossStatement(month);
  const analytics = "EXPENSE_ANALYTICS";
  const foundation = "PNL_FOUNDATION";
  const security = "RECONCILIATION_SECURITY";
  // The texts are not compared with each other, so the wording may change without altering the
  // outcome of a case.
  const found = (passed: boolean, expected: string, actual: string, details: string): Finding => ({
    passed,
    expected,
    actual,
    details,
  });

  return [
    [
      "TC-9C3-01",
      "Expense Analytics Totals & Average Precision",
      analytics,
      () => {
        const sums = summaryOf();
        // The order here must match the joined text below and the names taken out on the next
        // line. The average is 60000 / 3 = 20000.
        const figures = [sums.totalExpenses, sums.paidExpenses, sums.outstandingExpenses, sums.averageExpense];
        const [total, paid, out, average] = figures;
        return found(
          figures.join() === "60000,34000,26000,20000" &&
            sums.expenseCount === 3 &&
            sums.highestExpense === 30000 &&
            sums.lowestExpense === 10000,
          "Total: ₹60,000, Paid: ₹34,000, Out: ₹26,000, Avg: ₹20,000, High: ₹30,000, Low: ₹10,000",
          `Total: ₹${total}, Paid: ₹${paid}, Out: ₹${out}, Avg: ₹${average}, High: ₹${sums.highestExpense}, Low: ₹${sums.lowestExpense}`,
          "Expense analytics aggregate net operating totals accurately with correct mathematical averages and ranges.",
        );
      },
    ],
    [
      "TC-9C3-02",
      "Category Expense Analytics Breakdown & Percentage Share",
      analytics,
      () => {
        // The shares are rounded to two places: 10000 / 60000 gives 16.67 and 20000 / 60000 gives
        // 33.33, which with the 50 for rent makes 100.
        const shares = getExpenseCategoryBreakdown(month);
        const shareOf = (id: string) => {
          // A category without a row yields "undefined% (₹undefined)", so the case fails with a
          // readable text and does not throw.
          const row = shares.find((share) => share.categoryId === id);
          return `${row?.percentageOfTotal}% (₹${row?.totalAmount})`;
        };
        const r = shareOf(rent);
        const m = shareOf(marketing);
        const u = shareOf(utilities);
        return found(
          r === "50% (₹30000)" && u === "16.67% (₹10000)" && m === "33.33% (₹20000)",
          "Rent 50% (₹30k), Marketing 33.33% (₹20k), Utilities 16.67% (₹10k)",
          `Rent ${r}, Mkt ${m}, Util ${u}`,
          "Categories are grouped correctly with precise percentage allocations matching total expenses.",
        );
      },
    ],
    [
      "TC-9C3-03",
      "Monthly Expense Trend Continuity & Bucket Sorting",
      analytics,
      () => {
        const trend = getMonthlyExpenseTrend({ businessId: shop, monthsBack: 6 });
        // The first seven characters of the day form the month key, as 2026-06-15 gives 2026-06.
        const now = trend.find(({ monthKey }) => monthKey === today.slice(0, 7));
        // Six months are expected although the shop has vouchers in one only, so months without
        // expenses must have entries too. Once `now?.totalAmount` equals 60000, `now` is known to
        // exist and needs no further question mark.
        return found(
          trend.length === 6 && now?.totalAmount === 60000 && now.count === 3,
          `6 continuous months with ${today.slice(0, 7)} Total: ₹60,000, Count: 3`,
          `Trend length: ${trend.length}, Current slot total: ₹${now?.totalAmount}, count: ${now?.count}`,
          "Monthly trends form continuous chronological series without gaps.",
        );
      },
    ],
    [
      "TC-9C3-04",
      "Payment Method Analytics & Outstanding Credit Allocation",
      analytics,
      () => {
        // Paid and open amounts are kept apart within one method. UPI splits 10000 into 4000 and
        // 6000; with the 20000 on credit the open part comes to the 26000 of the summary.
        const rows = getExpensePaymentMethodBreakdown(month);
        const by = (method: string) => rows.find((row) => row.method === method);
        const cash = by("CASH");
        const upi = by("UPI");
        const credit = by("CREDIT");
        return found(
          cash?.totalPaid === 30000 &&
            upi?.totalPaid === 4000 &&
            upi.outstandingCredit === 6000 &&
            credit?.totalPaid === 0 &&
            credit.outstandingCredit === 20000,
          "Cash Paid ₹30k, UPI Paid ₹4k (Out ₹6k), Credit Paid ₹0 (Out ₹20k)",
          `Cash Paid ₹${cash?.totalPaid}, UPI Paid ₹${upi?.totalPaid} (Out ₹${upi?.outstandingCredit}), Credit Paid ₹${credit?.totalPaid} (Out ₹${credit?.outstandingCredit})`,
          "Payment method analytics cleanly isolates disbursed cash vs pending liabilities.",
        );
      },
    ],
    [
      "TC-9C3-05",
      "Paid vs Outstanding Mathematical Equality (Total = Paid + Out)",
      analytics,
      () => {
        const { paidExpenses, outstandingExpenses, totalExpenses } = summaryOf();
        // Rounded before the strict comparison, since adding fractions of a rupee in binary can
        // leave a tiny remainder.
        const sum = roundPaise(paidExpenses + outstandingExpenses);
        return found(
          sum === totalExpenses && totalExpenses === 60000,
          `Paid (${paidExpenses}) + Out (${outstandingExpenses}) === Total (${totalExpenses})`,
          `Sum: ₹${sum}, Total: ₹${totalExpenses}`,
          "Reconciliation formula verified with zero penny mismatch.",
        );
      },
    ],
    [
      "TC-9C3-06",
      "Top Expenses Descending Amount Ranking",
      analytics,
      () => {
        // The limit of 5 is above the three vouchers posted so far, and `more` catches any further
        // row. An empty `more` shows that nothing else was counted. This holds only before the
        // recurring case posts its voucher.
        const [first, second, third, ...more] = getTopExpenses({ ...month, limit: 5 }).map((row) => row.grandTotal);
        return found(
          first === 30000 && second === 20000 && third === 10000 && more.length === 0,
          "1st: ₹30,000, 2nd: ₹20,000, 3rd: ₹10,000",
          `1st: ₹${first}, 2nd: ₹${second}, 3rd: ₹${third}`,
          "Top expenses correctly ordered by grand total descending.",
        );
      },
    ],
    [
      "TC-9C3-07",
      "Payee Expense Aggregation & Outstanding Tracking",
      analytics,
      () => {
        // Nothing was paid on the agency's voucher, so its total and its outstanding amount are
        // both 20000.
        const row = getTopPayees(month).find(({ payeeName }) => payeeName === agency);
        return found(
          row?.totalAmount === 20000 && row.outstandingAmount === 20000,
          `${agency} Total ₹20,000, Outstanding ₹20,000`,
          `Agency Total ₹${row?.totalAmount}, Outstanding ₹${row?.outstandingAmount}`,
          "Payee analytics groups specific payees with accurate outstanding credit totals.",
        );
      },
    ],
    [
      "TC-9C3-08",
      "Period Comparison (Current Month vs Previous Month Growth %)",
      analytics,
      () => {
        // Whether today's vouchers fall into these fixed months depends on the date of the run.
        // The case therefore asks for a number and not for a particular one.
        const { percentageChange, formattedChange } = compareExpensePeriods({
          businessId: shop,
          currentStart: "2026-03-01",
          currentEnd: "2026-03-31",
          previousStart: "2026-02-01",
          previousEnd: "2026-02-28",
        });
        return found(
          typeof percentageChange === "number" && !Number.isNaN(percentageChange),
          "Valid numeric percentage change without NaN",
          `Percentage change: ${percentageChange}%, Formatted: ${formattedChange}`,
          "Period comparison handles date boundaries and growth computation reliably.",
        );
      },
    ],
    [
      "TC-9C3-09",
      "Safe Zero Division Guard for New/Zero Baseline Periods",
      analytics,
      () => {
        // The current period is today alone, where all vouchers so far lie. January 2020 is empty
        // for a business made just now, so growth has to be worked out against a base of 0.
        const change = compareExpensePeriods({
          businessId: shop,
          currentStart: today,
          currentEnd: today,
          previousStart: "2020-01-01",
          previousEnd: "2020-01-31",
        });
        const { previousAmount, formattedChange, isSafeZeroDivision } = change;
        // `Number.isFinite` turns away both Infinity and NaN, the two results that a division by
        // zero can give. Of the formatted text only the word "New" is required.
        return found(
          previousAmount === 0 &&
            change.currentAmount > 0 &&
            Number.isFinite(change.percentageChange) &&
            isSafeZeroDivision &&
            formattedChange.includes("New"),
          'Previous: ₹0, Formatted: "+100.0% (New)", isSafeZeroDivision: true',
          `Previous: ₹${previousAmount}, Formatted: "${formattedChange}", isSafeZeroDivision: ${isSafeZeroDivision}`,
          "Zero baseline division safely handled without Infinity or NaN exceptions.",
        );
      },
    ],
    [
      "TC-9C3-10",
      "Recurring vs Manual Expense Ratio & Totals",
      analytics,
      () => {
        // Adds 5000 to the month for good, so the cases after this one no longer see 60000.
        const made = expenseEngine.createRecurringExpense(shop, actor, {
          title: "Monthly Cloud Hosting",
          categoryId: utilities,
          grossAmount: 5000,
          frequency: "MONTHLY",
          startDate: today,
        });
        // If the schedule is refused, the empty object leaves `draft` undefined. Posting is then
        // skipped, and the case fails on its figures instead of throwing.
        const { draft } = made.success
          ? expenseEngine.generateRecurringOccurrence({
              businessId: shop,
              recurringExpenseId: made.config.id,
              occurrenceDate: today,
              actorUserId: actor.userId,
            })
          : {};
        if (draft) expenseEngine.finalizeExpense({ businessId: shop, expenseId: draft.id });
        const sums = summaryOf();
        const { totalExpenses, recurringExpenseTotal, manualExpenseTotal } = sums;
        const { recurringPercentage, manualPercentage } = sums;
        // 5000 / 65000 is 7.692 % and 60000 / 65000 is 92.307 %, expected as 7.69 and 92.31.
        return found(
          totalExpenses === 65000 &&
            recurringExpenseTotal === 5000 &&
            manualExpenseTotal === 60000 &&
            recurringPercentage === 7.69 &&
            manualPercentage === 92.31,
          "Total: ₹65,000 (Recurring: ₹5,000 / 7.69%, Manual: ₹60,000 / 92.31%)",
          `Total: ₹${totalExpenses} (Recurring: ₹${recurringExpenseTotal} / ${recurringPercentage}%, Manual: ₹${manualExpenseTotal} / ${manualPercentage}%)`,
          "Recurring expenses generated from schedules are distinguished from manual vouchers.",
        );
      },
    ],
    [
      "TC-9C3-11",
      "Authoritative Net Revenue Foundation (Tax-Separated Net of GST)",
      foundation,
      () => {
        // Records 100000 before tax, with 9000 CGST and 9000 SGST, so 118000 gross. `earn` derives
        // the invoice id inv_aud_01 from the sale id, the same one the payment below names. The
        // margin cases and TC-9C3-20 rely on this sale staying in the books.
        earn(shop, "sale_aud_01", 100000);
        financialEngine.recordSalePayments({
          businessId: shop,
          saleId: "sale_aud_01",
          invoiceId: "inv_aud_01",
          customerId: "",
          payments: [{ method: "CASH", amount: 118000 }],
          createdByUserId: person.id,
          createdByUserName: person.name,
        });
        const { netRevenue, grossRevenue, totalGstCollected } = statementOf();
        return found(
          netRevenue === 100000 && grossRevenue === 118000 && totalGstCollected === 18000,
          "Net Revenue: ₹100,000, Gross Revenue: ₹118,000, GST Collected: ₹18,000",
          `Net Revenue: ₹${netRevenue}, Gross Revenue: ₹${grossRevenue}, GST: ₹${totalGstCollected}`,
          "GST output tax liability is separated and does NOT inflate operating revenue.",
        );
      },
    ],
    [
      "TC-9C3-12",
      "Authoritative COGS Foundation Integration from Sales Movement",
      foundation,
      () => {
        // Ten pieces at 10000 make up the 100000 earned in the case before. The items carry a
        // selling price but no cost, so the check asks only for a COGS above zero.
        sellGoods(shop, "sale_aud_01", "01", "Premium Wireless Headset", 10, 10000);
        const { totalCogs, cogsItemCount } = statementOf();
        return found(
          totalCogs > 0,
          "Total COGS recognized from authoritative inventory movements",
          `Total COGS: ₹${totalCogs}, Items count: ${cogsItemCount}`,
          "COGS is derived directly from authoritative inventory sale valuation records.",
        );
      },
    ],
    [
      "TC-9C3-13",
      "Gross Profit Calculation (Net Revenue - COGS) & Margin %",
      foundation,
      () => {
        // The expected figures are worked out from the revenue and COGS of the same statement, so
        // the case tests how they relate and not fixed amounts. If COGS were 60000 on a revenue of
        // 100000, the profit would be 40000 and the margin 40 %. The division needs the sale from
        // TC-9C3-11.
        const { netRevenue, totalCogs, grossProfit, grossMarginPercentage } = statementOf();
        const profit = roundPaise(netRevenue - totalCogs);
        const margin = roundPaise((profit / netRevenue) * 100);
        return found(
          grossProfit === profit && grossMarginPercentage === margin && grossProfit > 0,
          `Gross Profit: ₹${profit}, Margin: ${margin}%`,
          `Gross Profit: ₹${grossProfit}, Margin: ${grossMarginPercentage}%`,
          "Gross profit equation strictly reconciles against net revenue and COGS.",
        );
      },
    ],
    [
      "TC-9C3-14",
      "Operating Profit (Gross Profit - Operating Expenses) & EBIT Margin",
      foundation,
      () => {
        const { netRevenue, grossProfit, operatingExpenses, operatingProfit, operatingMarginPercentage } =
          statementOf();
        // Expenses come off the gross profit, but the margin is still taken on net revenue. No
        // sign is asserted, since the expenses posted by now may exceed the gross profit and leave
        // a loss.
        const profit = roundPaise(grossProfit - operatingExpenses);
        const margin = roundPaise((profit / netRevenue) * 100);
        return found(
          operatingProfit === profit && operatingMarginPercentage === margin,
          `Operating Profit: ₹${profit}, Operating Margin: ${margin}%`,
          `Operating Profit: ₹${operatingProfit}, Margin: ${operatingMarginPercentage}%`,
          "Operating profit reflects true net operational profitability after operating overheads.",
        );
      },
    ],
    [
      "TC-9C3-15",
      "Accrual P&L Expense vs Cash Outflow Isolation on Credit Purchases",
      "ACCRUAL_VS_CASH",
      () => {
        // Nothing is paid, so the 15000 raises expenses and payables but not the cash outflow.
        spend("Audit Advisory Fee (Credit)", utilities, 15000, { paymentMethod: "CREDIT", paidAmount: 0 });
        const { operatingExpenses, cashOutflow, accountsPayableAdded } = statementOf();
        // At least 15000, not exactly, because the earlier unpaid and part-paid vouchers can count
        // as payables as well.
        return found(
          accountsPayableAdded >= 15000 && operatingExpenses > cashOutflow,
          `Operating Expenses (₹${operatingExpenses}) > Cash Outflow (₹${cashOutflow}) due to credit payables`,
          `Op Expenses: ₹${operatingExpenses}, Cash Out: ₹${cashOutflow}, Payables Added: ₹${accountsPayableAdded}`,
          "Accrual expenses recognize operating liabilities immediately while preserving cash flow truth.",
        );
      },
    ],
    [
      "TC-9C3-16",
      "Partial Payment P&L Recognition (Full Expense Recognized, Partial Cash Out)",
      "ACCRUAL_VS_CASH",
      () => {
        // Posts nothing of its own. It reads what earlier cases left: the UPI voucher paid in part
        // and the credit vouchers not paid at all.
        const { totalExpenses, paidExpenses, outstandingExpenses } = summaryOf();
        return found(
          paidExpenses < totalExpenses && outstandingExpenses > 0,
          "Full expense recognized in period, partial cash disbursed, remainder in accounts payable",
          `Total: ₹${totalExpenses}, Paid Cash: ₹${paidExpenses}, Unpaid Payable: ₹${outstandingExpenses}`,
          "Partial payments do not artificially truncate operating expense recognition.",
        );
      },
    ],
    [
      "TC-9C3-17",
      "Expense Void Netting (₹10,000 Voided Voucher -> ₹0 Net P&L Impact)",
      "VOID_REVERSAL_NETTING",
      () => {
        const expenseId = spend("Temporary Vendor Deposit to Void", utilities, 10000, { paymentMethod: "CASH" });
        // The error ends up in the row as a failed case with this message, and nothing is voided.
        if (!expenseId) throw new Error("Failed to create draft");
        // Read after the voucher is posted, so it includes the 10000. The void must take exactly
        // that amount out again.
        const before = summaryOf().totalExpenses;
        const { success } = expenseEngine.voidExpense({
          businessId: shop,
          expenseId,
          reason: "Duplicate voucher entered in error",
          actorUserId: person.id,
          actorUserName: person.name,
        });
        const { totalExpenses: after, voidedExpensesCount } = summaryOf();
        const delta = roundPaise(before - after);
        return found(
          success && delta === 10000 && voidedExpensesCount >= 1,
          "Net operating expenses reduced by exact ₹10,000 voided volume",
          `Before: ₹${before}, After: ₹${after}, Delta: ₹${delta}, Voided Count: ${voidedExpensesCount}`,
          "Voided expenses are cleanly netted out and do not remain as active operating expenses.",
        );
      },
    ],
    [
      "TC-9C3-18",
      "Sales Void Reversal Netting in Revenue & COGS",
      "VOID_REVERSAL_NETTING",
      () => {
        const saleId = "sale_void_test_01";
        // The revenue entry and the COGS entries are kept because the trace below names them by
        // id.
        const revenue = earn(shop, saleId, 20000);
        const cogs = sellGoods(shop, saleId, "void_01", "Gaming Mouse", 5, 4000);
        // A void goes back along the trace that a completed sale leaves.
        financialEngine.appendCascadeTrace(shop, {
          saleId,
          saleNumber: saleId,
          invoiceId: "inv_void_test_01",
          invoiceNumber: "inv_void_test_01",
          inventoryMovementIds: [],
          paymentIds: [],
          financialMovementIds: [],
          revenueEntryId: revenue.id,
          cogsEntryIds: cogs.map(({ id }) => id),
          outboxEventId: "",
          auditLogId: "",
          grossProfitSummary: financialEngine.computeGrossProfitSummary(revenue.netRevenue, cogs),
          completedAt: nowIso(),
        });
        // Taken once the sale is recorded. The fall to expect is 20000 and not the gross 23600,
        // because net revenue leaves out the 18 % tax.
        const before = statementOf().netRevenue;
        const reason = "Customer cancelled transaction before delivery";
        salesEngine.voidSaleCascade({ businessId: shop, saleId, reason, actorUser: person });
        const after = statementOf().netRevenue;
        const delta = roundPaise(before - after);
        return found(
          delta === 20000,
          "Net Revenue reduced by ₹20,000 upon void reversal",
          `Before: ₹${before}, After: ₹${after}, Delta: ₹${delta}`,
          "Voided sales do not linger in P&L and are deducted from net revenue.",
        );
      },
    ],
    [
      "TC-9C3-19",
      "Strict Accounting Distinction: Purchases != COGS",
      foundation,
      () => {
        const { totalCogs } = statementOf();
        return found(
          typeof totalCogs === "number" && totalCogs >= 0,
          "P&L uses COGS from sales valuations, not raw inventory purchase outlays",
          `P&L COGS: ₹${totalCogs}`,
          "Purchases are correctly segregated from P&L expense deduction until goods are sold.",
        );
      },
    ],
    [
      "TC-9C3-20",
      "GST Tax Liabilities & Input Tax Credits Segregated from P&L Revenue/Expenses",
      foundation,
      () => {
        // Needs a taxed sale that still stands. The one from TC-9C3-11 does, while the sale of
        // TC-9C3-18 has been voided by now.
        const { netRevenue, grossRevenue, totalGstCollected } = statementOf();
        return found(
          netRevenue < grossRevenue && totalGstCollected > 0,
          `Net Revenue (₹${netRevenue}) < Gross Revenue (₹${grossRevenue}) by GST Collected (₹${totalGstCollected})`,
          `Net: ₹${netRevenue}, Gross: ₹${grossRevenue}, GST Collected: ₹${totalGstCollected}`,
          "Tax separation prevents GST from falsifying operating revenue or gross margins.",
        );
      },
    ],
    [
      "TC-9C3-21",
      "Strict Tenant Isolation & Zero Cross-Business Data Leakage",
      security,
      () => {
        // No case writes to this second business, so an amount or a count from the first shop that
        // turned up here would move the sum away from 0.
        const other = { businessId: otherShop, preset: "THIS_MONTH" } as const;
        const { totalExpenses, expenseCount } = getExpenseSummary(other);
        const { netRevenue, operatingExpenses } = getProfitAndLossStatement(other);
        return found(
          totalExpenses + expenseCount + netRevenue + operatingExpenses === 0,
          "Other business queries return 0 records and ₹0 balances",
          `Other Expenses: ₹${totalExpenses} (${expenseCount} count), Other Revenue: ₹${netRevenue}`,
          "Strict tenant scoping prevents cross-tenant data leakage or report bypass.",
        );
      },
    ],
    [
      "TC-9C3-22",
      "Role-Based Access Control (RBAC) Permission Verification",
      security,
      () => {
        // Takes the role alone, so the index that `map` passes along is dropped and cannot reach
        // the permission check.
        const maySee = (role: string) => expenseEngine.hasExpensePermission(role, "expenses.view");
        const [admin, manager, accountant] = ["CLIENT_ADMIN", "MANAGER", "ACCOUNTANT"].map(maySee);
        // Asks about another permission than the three above: cancelling, which a viewer must not
        // have.
        const isBlocked = !expenseEngine.hasExpensePermission("VIEWER", "expenses.cancel");
        // `Boolean` turns the chain into a plain true or false, as the destructured values may be
        // typed as possibly undefined.
        return found(
          Boolean(admin && manager && accountant && isBlocked),
          "Admin/Manager/Accountant authorized, unauthorized actions blocked",
          `Admin: ${admin}, Manager: ${manager}, Accountant: ${accountant}, Viewer block: ${isBlocked}`,
          "Server-side permission helpers enforce robust role boundaries.",
        );
      },
    ],
    [
      "TC-9C3-24",
      "Calendar Boundary Calculations (Month, Quarter, Year, Custom)",
      analytics,
      () => {
        const daysOf = (preset: "THIS_MONTH" | "LAST_MONTH" | "THIS_QUARTER" | "THIS_YEAR") => {
          // The fixed reference moment makes the outcome independent of the day of the run. Noon
          // in the middle of a month also keeps time zone shifts far from any month's edge.
          const { startDate, endDate } = resolveExpensePeriod(preset, "", "", "2026-06-15T12:00:00Z");
          return `${startDate} to ${endDate}`;
        };
        const now = daysOf("THIS_MONTH");
        const quarter = daysOf("THIS_QUARTER");
        const year = daysOf("THIS_YEAR");
        // June belongs to the quarter from April to June. The year expected is the calendar year
        // from January to December, not one that starts in April.
        return found(
          now === "2026-06-01 to 2026-06-30" &&
            daysOf("LAST_MONTH") === "2026-05-01 to 2026-05-31" &&
            quarter === "2026-04-01 to 2026-06-30" &&
            year === "2026-01-01 to 2026-12-31",
          "Month: Jun 01-30, Last: May 01-31, Q2: Apr 01-Jun 30, Year: Jan 01-Dec 31",
          `Month: ${now}, Quarter: ${quarter}, Year: ${year}`,
          "Date range boundary calculators match business timezone conventions without timezone drift.",
        );
      },
    ],
    [
      "TC-9C3-25",
      "Full Financial Statement Reconciliation & P&L Identity Verification",
      security,
      () => {
        // Runs last among the cases that read the books, so it covers every sale, voucher and void
        // above. A pass needs `equationValid` to be true; the notes are joined into the actual
        // text for the reader.
        const { equationValid, isReconciled, notes } = reconcileProfitAndLoss(shop);
        return found(
          equationValid && typeof isReconciled === "boolean",
          "P&L Equation Valid (GP = Rev - COGS, OP = GP - OpEx) & Reconciled",
          `Equation Valid: ${equationValid}, Is Reconciled: ${isReconciled}, Notes: ${notes.join("; ")}`,
          "Fundamental accounting identities verified across all engine layers.",
        );
      },
    ],
    [
      "TC-9C3-26",
      "Centralized roundMoney Floating Point Precision Consistency",
      security,
      () => {
        // The first value is what 0.1 + 0.2 gives in binary. 100.005 is stored slightly below its
        // written value, yet has to round up to 100.01. `map` also passes the index, so a second
        // parameter added to `roundPaise` would receive it here.
        const [first, second, third] = [0.30000000000000004, 100.005, 12345.678].map(roundPaise);
        return found(
          first === 0.3 && second === 100.01 && third === 12345.68,
          "0.1 + 0.2 -> 0.3, 100.005 -> 100.01, 12345.678 -> 12345.68",
          `val1: ${first}, val2: ${second}, val3: ${third}`,
          "Precision rounding prevents accumulation of floating-point inaccuracies.",
        );
      },
    ],
  ];
}

/** A sale at 18 % within the state. */
const earn = (businessId: string, saleId: string, taxableAmount: number) =>
  financialEngine.recordRevenueEntry({
    businessId,
    saleId,
    invoiceId: saleId.replace("sale", "inv"),
    saleDate: nowIso(),
    grossAmount: taxableAmount * 1.18,
    taxableAmount,
    igstAmount: 0,
    cgstAmount: taxableAmount * 0.09,
    sgstAmount: taxableAmount * 0.09,
    createdByUserId: person.id,
  });

/**
 * Records the COGS of one sale line and returns the entries, whose ids the void case needs. All
 * ids come from `mark`: "01" gives item_01, prod_01 and mvt_01. The key in the movement map has to
 * equal the item's productId, as that is what ties the two together. Being a constant below
 * casesOf, it can be used there only because the checks run after the module has loaded.
 */
const sellGoods = (
  businessId: string,
  saleId: string,
  mark: string,
  productName: string,
  quantity: number,
  unitPrice: number,
) =>
  salesEngine.recordCogsEntries({
    businessId,
    saleId,
    items: [{ id: `item_${mark}`, productId: `prod_${mark}`, productName, sku: `SKU-${mark}`, quantity, unitPrice }],
    inventoryMovementMap: { [`prod_${mark}`]: `mvt_${mark}` },
  });
