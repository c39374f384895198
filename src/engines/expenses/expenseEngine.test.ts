import { afterEach, beforeEach, expect, test } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { sumOf } from "../../shared/money.ts";
import { financialEngine } from "../../utils/financialEngine/index.ts";
import {
  type ExpenseDraftInput,
  type ExpenseFinalizeRequest,
  type ExpenseVoidRequest,
  expenseEngine,
} from "./index.ts";

const actor = { userId: "usr_asha", userName: "Asha", role: "OWNER" };
let shops = 0;
let shop = "";
beforeEach(() => {
  setClock(Date.parse("2027-01-15T10:00:00"));
  shop = `shop_expenses_${shops++}`;
});
afterEach(() => setClock());

const categoryOf = (code: string) => expenseEngine.listExpenseCategories(shop).find((row) => row.code === code)!.id;

function draft(input: ExpenseDraftInput = {}) {
  const made = expenseEngine.createExpenseDraft(shop, actor, {
    title: "Rent",
    categoryId: categoryOf("RENT"),
    expenseDate: "2027-01-15",
    grossAmount: 45000,
    taxRate: 18,
    ...input,
  });
  if (!made.success) throw new Error(made.error);
  return made.expense;
}

test.each<[ExpenseDraftInput, Partial<Record<string, number>>]>([
  [
    { grossAmount: 45000, taxRate: 18 },
    { cgstAmount: 4050, sgstAmount: 4050, grandTotal: 53100, paidAmount: 53100 },
  ],
  [
    { grossAmount: 10000, discountType: "PERCENTAGE", discountValue: 10, taxRate: 18, isInterState: true },
    { discountAmount: 1000, taxableAmount: 9000, igstAmount: 1620, grandTotal: 10620 },
  ],
  [
    { grossAmount: 100.4, taxRate: 5 },
    { cgstAmount: 2.51, grandTotal: 105, roundOff: -0.42 },
  ],
  [{ grossAmount: 100.5 }, { grandTotal: 101, roundOff: 0.5 }],
  [
    { grossAmount: 300, discountValue: 500 },
    { discountAmount: 300, grandTotal: 0 },
  ],
  [
    { grossAmount: 100, taxRate: 18, isTaxExempt: true },
    { taxRate: 0, taxAmount: 0, grandTotal: 100 },
  ],
  [
    { grossAmount: 100, paymentMethod: "CREDIT", paidAmount: 50 },
    { paidAmount: 0, outstandingAmount: 100 },
  ],
  [
    { grossAmount: 100, paidAmount: 500 },
    { paidAmount: 100, outstandingAmount: 0 },
  ],
])("%j comes to %j", (terms, totals) => {
  expect(expenseEngine.calculateExpenseTotals(terms)).toMatchObject(totals);
});

const money = () =>
  sumOf(financialEngine.getFinancialMovements(shop), ({ direction, amount }) =>
    direction === "IN" ? amount : -amount,
  );
const books = () => {
  const { auditLogs: _, ...snapshot } = expenseEngine.exportExpenseSnapshot(shop);
  return { ...snapshot, movements: financialEngine.getFinancialMovements(shop) };
};

test("a posting and its void are whole or leave nothing, wherever they break off", () => {
  const { id } = draft({ paymentMethod: "UPI", paidAmount: 5000, dueDate: "2027-01-20" });
  const finalize = (more?: Partial<ExpenseFinalizeRequest>) =>
    expenseEngine.finalizeExpense({ businessId: shop, expenseId: id, actorRole: "OWNER", ...more });
  for (const forceFailAtStage of ["PAYMENT", "MOVEMENT", "LEDGER", "PAYABLE", "OUTBOX", "AUDIT"] as const) {
    const before = books();
    expect(finalize({ forceFailAtStage })).toMatchObject({
      success: false,
      errorCode: "FINALIZATION_TRANSACTION_FAILED",
      error: `Simulated failure at ${forceFailAtStage} stage for rollback verification`,
    });
    expect(books()).toEqual(before);
  }

  expect(finalize()).toMatchObject({
    payments: [{ amount: 5000, paymentMethod: "UPI" }],
    financialMovements: [{ accountType: "UPI", direction: "OUT", amount: 5000 }],
    payable: { outstandingAmount: 48100, status: "PARTIAL", dueDate: "2027-01-20" },
  });
  expect(money()).toBe(-5000);
  expect(finalize().isIdempotentReplay).toBe(true);
  expect(money()).toBe(-5000);

  const undo = (more?: Partial<ExpenseVoidRequest>) =>
    expenseEngine.voidExpense({ businessId: shop, expenseId: id, reason: "Wrong month", ...more });
  for (const forceFailAtStage of ["REVERSAL_RECORD", "PAYMENT", "MOVEMENT", "LEDGER", "PAYABLE", "OUTBOX"] as const) {
    const before = books();
    expect(undo({ forceFailAtStage }).errorCode).toBe("REVERSAL_TRANSACTION_FAILED");
    expect(books()).toEqual(before);
  }
  expect(undo({ reason: " " }).errorCode).toBe("MISSING_VOID_REASON");
  expect(undo()).toMatchObject({
    expense: { status: "VOIDED", grandTotal: 53100 },
    reversalPayments: [{ status: "REVERSED" }],
    reversedPayable: { status: "VOIDED", outstandingAmount: 0 },
  });
  expect(money()).toBe(0);
  expect(sumOf(expenseEngine.listExpenseLedgerEntries(shop, id), ({ debit, credit }) => debit - credit)).toBe(0);
  expect([undo().errorCode, finalize().errorCode]).toEqual(["EXPENSE_ALREADY_VOIDED", "INVALID_STATUS"]);
});

test("payments may be split, but never come to more than the voucher", () => {
  const { id } = draft({ grossAmount: 5000, taxRate: 0 });
  const pay = (...payments: NonNullable<ExpenseFinalizeRequest["payments"]>) =>
    expenseEngine.finalizeExpense({ businessId: shop, expenseId: id, payments });
  expect(pay({ method: "CASH", amount: 4000 }, { method: "UPI", amount: 2000 })).toMatchObject({
    errorCode: "EXCESS_PAYMENT",
    error: "Paid amount (₹6000) cannot exceed grand total (₹5000).",
  });
  const nothingNow = draft({ grossAmount: 700, taxRate: 0 });
  expect(
    expenseEngine.finalizeExpense({
      businessId: shop,
      expenseId: nothingNow.id,
      payments: [{ method: "CREDIT", amount: 0 }],
    }),
  ).toMatchObject({ payments: [], payable: { outstandingAmount: 700, status: "UNPAID" } });
  expect(
    pay({ method: "CASH", amount: 3000 }, { method: "OTHER", amount: 2000 }, { method: "CARD", amount: 0 }),
  ).toMatchObject({ financialMovements: [{ accountType: "CASH" }, { accountType: "BANK" }], payable: undefined });
});

test("what a posted voucher left open is paid later, never more than that, and a void brings all of it back", () => {
  const { id } = draft({ grossAmount: 5000, taxRate: 0, paymentMethod: "UPI", paidAmount: 2000 });
  const pay = (method: "CASH" | "UPI", amount: number) =>
    expenseEngine.payExpenseDue({ businessId: shop, expenseId: id, method, amount });
  expect(pay("CASH", 100)).toMatchObject({ errorCode: "WRONG_STATE" });
  expenseEngine.finalizeExpense({ businessId: shop, expenseId: id });
  expect([pay("CASH", 3000.01), pay("CASH", 0)]).toMatchObject([{ errorCode: "INVALID" }, { errorCode: "INVALID" }]);
  expect(pay("CASH", 1000)).toMatchObject({ expense: { paidAmount: 3000, outstandingAmount: 2000 } });
  expect(expenseEngine.listExpensePayables(shop, id)).toMatchObject([{ outstandingAmount: 2000, status: "PARTIAL" }]);
  pay("UPI", 2000);
  expect(expenseEngine.listExpensePayables(shop, id)).toMatchObject([{ outstandingAmount: 0, status: "PAID" }]);
  expect(money()).toBe(-5000);
  expenseEngine.voidExpense({ businessId: shop, expenseId: id, reason: "Wrong month" });
  expect(money()).toBe(0);
});

test("an edit meets the checks of a new voucher, and a number is never given twice", () => {
  const voucher = draft();
  const edit = (input: ExpenseDraftInput) => expenseEngine.updateExpenseDraft(shop, voucher.id, actor, input);
  const huge = { fileName: "bill.pdf", fileType: "application/pdf", fileSize: 12_000_000 };
  expect(edit({ title: " " })).toMatchObject({ error: "Expense title is required." });
  expect(edit({ expenseDate: "2027-02-31" })).toMatchObject({ success: false });
  expect(edit({ attachments: [huge] })).toMatchObject({ error: "File size exceeds 10MB limit." });
  expect(edit({ isTaxExempt: true })).toMatchObject({
    expense: { taxAmount: 0, grandTotal: 45000, paidAmount: 45000 },
  });
  expect(() => draft({ attachments: [huge] })).toThrow("File size exceeds 10MB limit.");
  expect([voucher.expenseNumber, draft().expenseNumber]).toEqual(["EXP-000001", "EXP-000003"]);
});

test("the month's rent is booked once, with its tax, and the 31st comes back after February", () => {
  draft({ expenseDate: "2026-12-31", recurringConfig: { frequency: "MONTHLY" } });
  expect(expenseEngine.listRecurringExpenses(shop)[0]).toMatchObject({ nextDueDate: "2027-01-31", anchorDay: 31 });
  expect(expenseEngine.runRecurringExpenseSweeper(shop, "2026-12-31").generatedDrafts).toBe(0);
  expect(expenseEngine.runRecurringExpenseSweeper(shop, "2027-04-01").generatedDrafts).toBe(3);
  const made = expenseEngine.listNonCancelledExpenses(shop).slice(1);
  expect(made.map(({ expenseDate }) => expenseDate)).toEqual(["2027-01-31", "2027-02-28", "2027-03-31"]);
  expect(made[0]).toMatchObject({ grandTotal: 53100, taxAmount: 8100, paidAmount: 0 });

  const [schedule] = expenseEngine.listRecurringExpenses(shop);
  const again = { businessId: shop, recurringExpenseId: schedule!.id, occurrenceDate: "2027-02-28" };
  expect(expenseEngine.generateRecurringOccurrence(again)).toMatchObject({
    isDuplicateBlocked: true,
    draft: { id: made[1]!.id },
  });
  expenseEngine.updateRecurringExpense(shop, schedule!.id, actor, { nextDueDate: "2027-05-15", endDate: "2027-06-15" });
  expect(expenseEngine.runRecurringExpenseSweeper(shop, "2028-12-31").generatedDrafts).toBe(2);
  expect(expenseEngine.listRecurringExpenses(shop)[0]).toMatchObject({
    nextDueDate: "2027-07-15",
    status: "COMPLETED",
  });
});

test.each([
  ["2026-12-30", "2027-01-05", "2027-02-05"],
  ["2027-01-31", "2027-02-28", "2027-03-31"],
])("a schedule of %s that is first due on %s is due again on %s", (startDate, nextDueDate, next) => {
  const rent = { title: "Rent", categoryId: categoryOf("RENT"), grossAmount: 500, startDate, nextDueDate };
  expenseEngine.createRecurringExpense(shop, actor, { ...rent, frequency: "MONTHLY" });
  expenseEngine.runRecurringExpenseSweeper(shop, nextDueDate);
  expect(expenseEngine.listRecurringExpenses(shop)[0]).toMatchObject({ nextDueDate: next, generationCount: 1 });
});

test("a restored book goes on numbering above what it holds", () => {
  draft();
  draft();
  const copy = `${shop}_new`;
  expenseEngine.importExpenseSnapshot(copy, expenseEngine.exportExpenseSnapshot(shop));
  expect(expenseEngine.nextExpenseNumber(copy)).toBe("EXP-000003");
  expect(expenseEngine.listNonCancelledExpenses(copy)[0]!.businessId).toBe(copy);
});
