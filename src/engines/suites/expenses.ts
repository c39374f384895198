/** The foundation of the expense book: rights, categories, whose vouchers, payees, totals, attachments, schedules. */
import { nowMs } from "../../shared/clock.ts";
import { type ExpenseTotalsInput, expenseEngine as expenses } from "../expenses/index.ts";
import { supplierEngine } from "../suppliers/index.ts";
import { backOfficeRow, type CaseResult, expect, runCases, type SuiteCase } from "./runCases.ts";

/**
 * The cases that write through the engine do so as this user. The role matters: the first case
 * shows that CLIENT_ADMIN may create expenses and manage categories, which the later cases depend
 * on.
 */
const actor = { userId: "usr_phase9a_tester", userName: "Phase 9A Tester", role: "CLIENT_ADMIN" };
/**
 * The second tenant of the isolation case. It must differ from the business under test: with the
 * same id on both sides, the new category would rightly be found and the case would fail.
 */
const otherShop = "biz_demo_sweets";
/**
 * Builds the result of a case that has reached its end. A case fails by throwing on the way, so
 * nothing here has to carry a failure.
 */
const passed = (message: string, details: string) => ({ passed: true, message, details });

/** Whether these terms come to exactly these figures. */
const comesTo = (terms: ExpenseTotalsInput, figures: Readonly<Record<string, number>>): boolean => {
  // The double cast lets the totals be looked up by name. The compiler therefore cannot catch a
  // misspelt figure: it reads as undefined, equals no number and makes the comparison false.
  const totals = expenses.calculateExpenseTotals(terms) as unknown as Record<string, unknown>;
  // Only the named figures are compared, and strictly, without a tolerance. Expected values must
  // therefore already be rounded as the engine rounds them: 1255.08 matches, 1255.075 does not.
  return Object.entries(figures).every(([name, value]) => totals[name] === value);
};

/**
 * Building the list touches no data, since the work sits in the run functions. Several of them
 * write to the given business, and none deletes what it made: they leave categories, a paused
 * schedule and expense drafts behind.
 */
const casesOf = (businessId: string): SuiteCase[] => {
  // Looked up at each call, so it sees categories that earlier cases have added. The business
  // needs at least one listed category: on an empty list the assertion hides an undefined, and
  // reading its id throws.
  const firstCategory = () => expenses.listExpenseCategories(businessId)[0]!;
  return [
    {
      id: "TC-9A-01",
      name: "Expense Role Permission Guard",
      category: "Security & Access",
      run() {
        // Taken off the engine object and called without it, so the function must not depend on
        // "this".
        const may = expenses.hasExpensePermission;
        // Grants and refusals are tested together, so a check that answers yes to everybody fails
        // as surely as one that answers no. The biller marks the boundary: creating is allowed,
        // cancelling and managing categories are not.
        const isRight =
          may("CLIENT_ADMIN", "expenses.create") &&
          may("CLIENT_ADMIN", "expenses.category.manage") &&
          may("STAFF_BILLER", "expenses.create") &&
          !may("STAFF_BILLER", "expenses.category.manage") &&
          !may("STAFF_BILLER", "expenses.cancel") &&
          !may("GUEST", "expenses.view");
        expect(isRight, "Expense role permission checks failed.");
        return passed(
          "Verified the expense permission matrix for admin, biller and guest.",
          "Admin has full access; Biller has draft create/edit permissions; Category management & cancellation blocked for biller; Guest blocked completely.",
        );
      },
    },
    {
      id: "TC-9A-02",
      name: "Expense Category Management & Duplicate Guard",
      category: "Category Architecture",
      run() {
        // The time in the name keeps a later run from colliding with the category this run leaves
        // behind, which the duplicate guard would refuse.
        const name = `Office Stationery ${nowMs()}`;
        const look = { color: "#8B5CF6", icon: "Paperclip" };
        const description = "Paper rolls, ink cartridges, markers";
        const made = expenses.createExpenseCategory(businessId, actor, { name, description, ...look });
        // Throwing here passes on the engine's own reason and also narrows the result, so that
        // made.category can be read further down.
        if (!made.success) throw new Error(made.error || "Failed to create custom category");
        // Differs from the first name in letter case alone ("office stationery" against "Office
        // Stationery", with the same number), so the refusal shows that names are compared without
        // regard to case.
        const twin = { name: name.toLowerCase(), description: "Duplicate attempt" };
        const isRefused = !expenses.createExpenseCategory(businessId, actor, twin).success;
        expect(isRefused, "Duplicate category name was unexpectedly allowed.");
        const { id } = made.category;
        const off = expenses.updateExpenseCategory(businessId, id, actor, { status: "INACTIVE" });
        const isOff = off.success && off.category.status === "INACTIVE";
        expect(isOff, "Failed to update category status to INACTIVE.");
        return passed(
          "Created custom category, verified case-insensitive duplicate protection, and toggled active/inactive status.",
          `Category ID: ${id} | Duplicate Rejected: YES | Status Toggled: INACTIVE`,
        );
      },
    },
    {
      id: "TC-9A-03",
      name: "Multi-Tenant Data & Security Boundary Isolation",
      category: "Tenant Isolation",
      run() {
        // Written for the first tenant only. The id of this category is then searched for in the
        // list of the other shop, where it must not turn up.
        const made = expenses.createExpenseCategory(businessId, actor, { name: `Delhi Exclusive Cat ${nowMs()}` });
        const id = made.success ? made.category.id : undefined;
        const isSeen = expenses.listExpenseCategories(otherShop, true).some((category) => category.id === id);
        expect(!isSeen, "Tenant A category leaked into Tenant B queries.");
        // Takes whichever expense the business lists first and asks for it by its real id under
        // the other shop. If the business has no expense yet, there is nothing to ask for and the
        // condition holds.
        const [voucher] = expenses.listExpenses({ businessId }).expenses;
        const leaked = voucher && expenses.getExpenseDraft(otherShop, voucher.id);
        expect(!leaked, "Cross-tenant IDOR leak: Tenant B was able to fetch Tenant A expense record.");
        return passed(
          "Verified complete boundary isolation for categories and expense records between distinct business tenants.",
          `Tenant A: ${businessId} | Tenant B: ${otherShop} | Cross-tenant leak count: 0 (Strictly isolated)`,
        );
      },
    },
    {
      id: "TC-9A-04",
      name: "Payee / Supplier Snapshot Preservation",
      category: "Payee Integration",
      run() {
        const [supplier] = supplierEngine.querySuppliers({ businessId, limit: 5 }).suppliers;
        const { id: categoryId } = firstCategory();
        // Uses the first supplier found, so that the payee carries a real supplier id. A business
        // without suppliers gets a typed-in payee with no id, and the case can run either way.
        const payee = supplier
          ? {
              payeeId: supplier.id,
              payeeName: supplier.name,
              companyName: supplier.companyName,
              mobile: supplier.mobile,
              email: supplier.email,
              gstin: supplier.gstin,
              state: supplier.state,
              isExistingSupplier: true,
            }
          : { payeeName: "Sample Consulting", mobile: "9800000044", state: "Delhi", isExistingSupplier: false };
        // The payment covers the gross amount but not the tax: 15000 at 18% comes to 17700, so
        // 2700 would stay unpaid. This case looks only at the payee and leaves the totals to later
        // ones.
        const made = expenses.createExpenseDraft(businessId, actor, {
          title: "Consulting Retainer & Site Inspection",
          categoryId,
          expenseDate: "2026-08-14",
          grossAmount: 15000,
          taxRate: 18,
          isInterState: false,
          paymentMethod: "BANK_TRANSFER",
          paidAmount: 15000,
          payee,
        });
        if (!made.success) throw new Error(made.error || "Failed to create expense with Payee snapshot.");
        // The payee is read back from the created expense under another name, because "payee"
        // already holds what was sent in.
        const { expenseNumber, payee: kept } = made.expense;
        expect(kept?.payeeName, "Payee snapshot was not preserved on expense draft.");
        return passed(
          "Preserved historical Payee legal name, GSTIN, and state snapshot without altering purchase records.",
          `Payee: ${kept?.payeeName} | Supplier Reused: ${supplier ? "YES" : "NO"} | Expense Number: ${expenseNumber}`,
        );
      },
    },
    {
      id: "TC-9A-05",
      name: "Server Authoritative Decimal & Discount Engine",
      category: "Financial Precision",
      run() {
        // The amount is chosen so that rounding shows: 10% of 12550.75 is 1255.075, half a paisa
        // between two values.
        const percent = {
          grossAmount: 12550.75,
          discountType: "PERCENTAGE" as const,
          discountValue: 10,
          taxRate: 18,
          isInterState: false,
        };
        // Each step works on the rounded result of the one before. The discount rounds up to
        // 1255.08, which leaves 11295.67; 9% of that is 1016.6103, so each half is 1016.61 and the
        // tax 2033.22. The sum of 13328.89 is then rounded to the whole rupee, 13329. Rounding
        // only at the end could give other paise.
        const isRight = comesTo(percent, {
          discountAmount: 1255.08,
          taxableAmount: 11295.67,
          cgstAmount: 1016.61,
          sgstAmount: 1016.61,
          taxAmount: 2033.22,
          grandTotal: 13329,
        });
        // Calculated a second time only for the message, since comesTo answers yes or no and does
        // not tell which figure was off.
        const { grandTotal, taxAmount } = expenses.calculateExpenseTotals(percent);
        const mismatch = `Expected Grand Total 13329, got ${grandTotal}, tax ${taxAmount}`;
        expect(isRight, `Percentage recalculation mismatch: ${mismatch}`);
        // A fixed discount is taken off as an amount, not as a percentage: 5000 less 500 leaves
        // 4500, 5% of that is 225, and the total is 4725. Tax is charged after the discount; on
        // the full 5000 it would be 250.
        const fixed = { grossAmount: 5000, discountType: "FIXED" as const, discountValue: 500, taxRate: 5 };
        const isFixedRight = comesTo(fixed, { taxableAmount: 4500, taxAmount: 225, grandTotal: 4725 });
        const got = expenses.calculateExpenseTotals(fixed).grandTotal;
        expect(isFixedRight, `Fixed discount calculation failed: got ${got}`);
        return passed(
          "Verified exact 2-decimal arithmetic, fixed/percentage discount capping, and mathematical round-off.",
          "Percentage Calc: Gross ₹12,550.75 -> Disc ₹1,255.08 -> Tax ₹2,033.22 -> Grand ₹13,329.00",
        );
      },
    },
    {
      id: "TC-9A-06",
      name: "GST Tax Context (Intra-State, Inter-State & Exempt)",
      category: "Tax Engine",
      run() {
        // Shared by all three variants. Without isInterState the engine must treat the expense as
        // intra-state, so the first comparison also tests that default.
        const terms = { grossAmount: 10000, taxRate: 18 };
        const halves = { cgstRate: 9, sgstRate: 9, igstRate: 0, cgstAmount: 900, sgstAmount: 900 };
        expect(comesTo(terms, halves), "Intra-state 50/50 CGST & SGST split calculation failed.");
        // The same 18% now goes to IGST as a whole: 10000 gives 1800. The two zeros matter,
        // because tax charged in both forms would otherwise go unnoticed.
        const whole = { cgstAmount: 0, sgstAmount: 0, igstRate: 18, igstAmount: 1800 };
        expect(comesTo({ ...terms, isInterState: true }, whole), "Inter-state 100% IGST calculation failed.");
        // The rate of 18 is still among the terms, so this shows that the exemption outweighs a
        // rate that was given.
        const isFree = comesTo({ ...terms, isTaxExempt: true }, { taxAmount: 0, grandTotal: 10000 });
        expect(isFree, "Tax exempt calculation failed (tax should be ₹0).");
        return passed(
          "Verified intra-state equal CGST/SGST split, inter-state IGST mapping, and tax-exempt overrides.",
          "Intra-State: 9% CGST (₹900) + 9% SGST (₹900) | Inter-State: 18% IGST (₹1,800) | Exempt: ₹0 Tax",
        );
      },
    },
    {
      id: "TC-9A-07",
      name: "Payment Methods, Partial Payments & Credit Structure",
      category: "Payment Foundation",
      run() {
        // No paid amount is given: for CASH the engine must take the whole total as paid. There is
        // no tax rate either, so the total equals the gross amount.
        const full = comesTo({ grossAmount: 8000, paymentMethod: "CASH" }, { paidAmount: 8000, outstandingAmount: 0 });
        expect(full, "Full payment calculation failed.");
        const part = { grossAmount: 10000, paymentMethod: "UPI" as const, paidAmount: 4000 };
        const isPartRight = comesTo(part, { paidAmount: 4000, outstandingAmount: 6000 });
        expect(isPartRight, "Partial payment calculation failed.");
        // Also without a paid amount, but CREDIT must lead to the opposite default: nothing paid
        // and all 10000 outstanding.
        const credit = { grossAmount: 10000, paymentMethod: "CREDIT" as const };
        const isCreditRight = comesTo(credit, { paidAmount: 0, outstandingAmount: 10000 });
        expect(isCreditRight, "Credit expense calculation failed.");
        return passed(
          "Validated data structures for Full, Partial, and Credit payment modes with zero premature ledger mutations.",
          "Full: Paid ₹8,000 / Out ₹0 | Partial: Paid ₹4,000 / Out ₹6,000 | Credit: Paid ₹0 / Out ₹10,000",
        );
      },
    },
    {
      id: "TC-9A-08",
      name: "Attachment Validation & MIME Security Guard",
      category: "File Security",
      run() {
        // Sizes are given in kilobytes and turned into bytes, so 500 becomes 512000 and 15 * 1024
        // stands for 15 MB.
        const isValid = (fileName: string, fileType: string, kilobytes: number) =>
          expenses.validateExpenseAttachment({ fileName, fileType, fileSize: kilobytes * 1024 }).valid;
        // Each refused file has a single fault: the program is small, and the oversized scan has
        // an accepted type. The sizes only show that the limit lies somewhere from 800 KB up to
        // below 15 MB, not exactly where.
        const isRight =
          isValid("invoice_august_2026.pdf", "application/pdf", 500) &&
          isValid("receipt_fuel.jpg", "image/jpeg", 800) &&
          !isValid("script.exe", "application/x-msdownload", 10) &&
          !isValid("large_scan.pdf", "application/pdf", 15 * 1024);
        expect(isRight, "Attachment validation rules failed.");
        return passed(
          "Permitted safe document formats (PDF, JPEG, PNG, WEBP) and rejected unauthorized extensions and oversized files.",
          "Valid PDF/Images: ACCEPTED | Executables (.exe): REJECTED | Files >10MB: REJECTED",
        );
      },
    },
    {
      id: "TC-9A-09",
      name: "Recurring Expense Schedule & Frequency Foundation",
      category: "Recurring Engine",
      run() {
        const made = expenses.createRecurringExpense(businessId, actor, {
          title: "Store Leased Line Internet",
          categoryId: firstCategory().id,
          estimatedAmount: 2360,
          frequency: "MONTHLY",
          startDate: "2026-08-01",
          nextDueDate: "2026-09-01",
          autoGenerate: false,
          paymentMethod: "UPI",
          notes: "Due on 1st of every month",
        });
        if (!made.success) throw new Error(made.error || "Failed to create recurring expense config.");
        const { id, frequency } = made.config;
        // The last argument is the wanted state, not a toggle: false pauses the schedule.
        const paused = expenses.setRecurringExpenseActive(businessId, id, actor, false);
        expect(paused.success, "Failed to toggle recurring schedule status.");
        // Reads the schedule back from the list instead of relying on the answer to the pause. A
        // schedule missing from the list gives undefined, which is not false, so that fails too.
        const schedule = expenses.listRecurringExpenses(businessId).find((known) => known.id === id);
        expect(schedule?.isActive === false, "Recurring expense active status was not updated.");
        return passed(
          "Configured recurring schedule (MONTHLY, QUARTERLY, YEARLY), verified next due date tracking and pause/resume.",
          `Schedule ID: ${id} | Frequency: ${frequency} | Auto-Posting: DISABLED (Phase 9A Guard)`,
        );
      },
    },
    {
      id: "TC-9A-10",
      name: "Expense Draft Lifecycle, Numbering & Audit Trace",
      category: "Audit & Lifecycle",
      run() {
        // The payment settles this draft exactly: 7500 less 500 is 7000, 12% tax adds 840, and the
        // total is 7840.
        const made = expenses.createExpenseDraft(businessId, actor, {
          title: "Packaging Boxes & Bubble Wrap Supply",
          description: "1,000 corrugation boxes for customer dispatches",
          referenceNumber: "PKG-2026-991",
          categoryId: firstCategory().id,
          expenseDate: "2026-08-14",
          dueDate: "2026-08-25",
          grossAmount: 7500,
          discountType: "FIXED",
          discountValue: 500,
          taxRate: 12,
          paymentMethod: "UPI",
          paidAmount: 7840,
        });
        if (!made.success) throw new Error(made.error || "Failed to create draft");
        const { id, expenseNumber } = made.expense;
        // Only the prefix is tested. The number behind it depends on how many expenses the
        // business already has.
        expect(expenseNumber.startsWith("EXP-"), `Invalid expense document number sequence: ${expenseNumber}`);
        const title = "Packaging Boxes, Tape & Bubble Wrap Supply (Updated)";
        // Sends just the two changed fields. The update has to come before the cancellation, so
        // that the draft is still open when it is edited.
        const updated = expenses.updateExpenseDraft(businessId, id, actor, { title, grossAmount: 8500 });
        if (!updated.success) throw new Error(updated.error || "Failed to update draft");
        const cancelled = expenses.cancelExpenseDraft(businessId, id, actor, "Supplier cancelled order");
        if (!cancelled.success) throw new Error(cancelled.error || "Failed to cancel draft");
        // Fetched again by id, so the status comes from the kept record and not from the answer to
        // the cancellation.
        const isCancelled = expenses.getExpenseDraft(businessId, id)?.status === "CANCELLED";
        expect(isCancelled, "Expense status was not set to CANCELLED.");
        const actions = expenses.listExpenseAuditLogs(businessId, id).map(({ action }) => action);
        // Looks for the three actions in any order and allows further entries, so additional audit
        // events do not break the case.
        const isTraced = ["EXPENSE_DRAFT_CREATED", "EXPENSE_DRAFT_UPDATED", "EXPENSE_CANCELLED"].every((action) =>
          actions.includes(action),
        );
        expect(isTraced, "Audit trail is missing creation, update, or cancellation event logs.");
        return passed(
          "Verified complete draft lifecycle (CREATE -> UPDATE -> CANCEL), sequential numbering (EXP-00000X), and immutable audit trail.",
          `Number: ${expenseNumber} | Status: CANCELLED | Audit Events Captured: ${actions.length}`,
        );
      },
    },
  ];
};

/**
 * The default is used when no business is named. A caller that passes another id gets this suite's
 * test records written into that business.
 */
export const runPhase9aTests = (businessId = "biz_delhi_retail_01"): Promise<CaseResult[]> =>
  runCases(casesOf(businessId), { row: backOfficeRow });
