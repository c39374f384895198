/** What an owner tried out before the first real customer goes without a trace: goods, cash and credit stand as before it. */
import { toLocalDateKey } from "../../shared/days.ts";
import { isCounterBillCounted } from "./billRules.ts";
import { uncountBill } from "./bills.ts";
import { changeWithoutTrace, readBooks } from "./books.ts";
import { moveDrawer } from "./gallaRules.ts";
import type { DukanState, RecycleBinEntry } from "./types.ts";

export interface TestDataChoice {
  clearBills?: boolean;
  clearUdhaar?: boolean;
  clearExpenses?: boolean;
  /** Payments to vendors stand in their khata, too, and go with it. */
  clearSuppliers?: boolean;
}

/** Empties the chosen books of the counter; bill numbers go on from where they are. */
export function resetTestData(choice: TestDataChoice, tenantId?: string): void {
  changeWithoutTrace(tenantId, (before) => {
    let books = before;
    if (choice.clearBills) books = withoutBills(books);
    if (choice.clearUdhaar) books = withoutKhata(books);
    return withoutExpenses(books, choice);
  });
}

const without = (
  books: DukanState,
  kind: NonNullable<DukanState["lateChanges"]>[number]["kind"],
  types: readonly RecycleBinEntry["originalType"][],
): DukanState => ({
  ...books,
  recycleBin: books.recycleBin.filter(({ originalType }) => !types.includes(originalType)),
  ...(books.lateChanges && { lateChanges: books.lateChanges.filter((change) => change.kind !== kind) }),
});

function withoutBills(before: DukanState): DukanState {
  let books = before;
  for (const bill of before.bills) if (isCounterBillCounted(bill)) [books] = uncountBill(books, bill);
  return { ...without(books, "BILL", ["BILL"]), bills: [] };
}

function withoutKhata(before: DukanState): DukanState {
  let books = before;
  for (const payment of before.udhaarPayments) {
    if (payment.paymentMode === "CASH") books = moveDrawer(books, -payment.amountPaid, payment);
  }
  return { ...without(books, "PAYMENT", ["UDHAAR_DEBIT", "UDHAAR_PAYMENT"]), customers: [], udhaarPayments: [] };
}

/** Money put into the drawer goes with the expenses; salaries stay, as they do in the payroll. */
function withoutExpenses(before: DukanState, { clearExpenses, clearSuppliers }: TestDataChoice): DukanState {
  const isCleared = ({ note = "" }: { note?: string }) =>
    note.includes("(VPV-") ? clearSuppliers : !note.includes("(SAL-") && clearExpenses;
  const kept = { ...before, expenses: before.expenses.filter((expense) => !isCleared(expense)) };
  if (!clearExpenses) return kept;
  let books = without(without(kept, "EXPENSE", ["EXPENSE"]), "MONEY_IN", []);
  for (const entry of before.moneyInEntries) books = moveDrawer(books, -entry.amount, entry);
  return { ...books, moneyInEntries: [] };
}

/**
 * From then on the books are real: the drawer was cleared, a new day was begun, or bills stand on three days, those of
 * a restaurant's tables among them.
 */
export function hasClosedADay(tenantId?: string, tableBills: readonly { createdAt: string }[] = []): boolean {
  const { gallaClearances, gallaClearedAtIso, dayStartCutoffIso, bills } = readBooks(tenantId);
  if (gallaClearances.length > 0 || gallaClearedAtIso || dayStartCutoffIso) return true;
  return new Set([...bills, ...tableBills].map(({ createdAt }) => toLocalDateKey(createdAt))).size > 2;
}
