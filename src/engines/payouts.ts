/**
 * Payments to suppliers and staff stand twice: in the khata of whoever got them, and as an expense in the drawer. Whichever
 * side a person deletes, brings back or puts right, the other one follows.
 */
import { DukanStoreEngine, type PettyExpense } from "../utils/dukanStoreEngine/index.ts";
import type { SalaryPayment } from "../utils/payroll/index.ts";
import { isExpenseOf } from "./payoutExpenses.ts";
import { RawMaterialSupplierEngine, type SupplierPaymentVoucher } from "./rawMaterials/rawMaterialSupplierEngine.ts";
import { StaffPayrollEngine } from "./staff/staffPayrollEngine.ts";

const findExpense = (businessId: string, expenseId: string): PettyExpense | undefined =>
  DukanStoreEngine.getState(businessId).expenses.find(({ id }) => id === expenseId);

function paymentsOf(businessId: string, expense: PettyExpense) {
  const vendor = RawMaterialSupplierEngine.getState(businessId).payments.find((payment) => {
    const { voucherNumber: number, supplierName: person } = payment;
    return isExpenseOf(expense, { number, person, category: "SAMAN_PURCHASE", createdAt: payment.createdAt });
  });
  if (vendor || expense.category !== "STAFF_SALARY") return { vendor, salary: undefined };
  const salary = StaffPayrollEngine.getState(businessId).payments.find((payment) => {
    const { slipNumber: number, staffName: person } = payment;
    return isExpenseOf(expense, { number, person, category: "STAFF_SALARY", createdAt: payment.createdAt });
  });
  return { vendor, salary };
}

/** Moves an expense of the drawer to the recycle bin; what it paid is owed again. */
export function deleteDrawerExpense(businessId: string, expenseId: string, deletedBy: string): boolean {
  const expense = findExpense(businessId, expenseId);
  if (!expense) return false;
  const { vendor, salary } = paymentsOf(businessId, expense);
  if (vendor) RawMaterialSupplierEngine.deletePaymentEntry(businessId, vendor.id);
  else if (salary) StaffPayrollEngine.deleteSalaryPayment(businessId, salary.id);
  // A payment that another window has deleted meanwhile leaves the expense to us.
  if (findExpense(businessId, expenseId)) DukanStoreEngine.softDeletePettyExpense(expenseId, deletedBy, businessId);
  return true;
}

/** After an expense of the drawer was brought back or corrected. */
export function followDrawerExpense(businessId: string, expenseId: string): void {
  const expense = findExpense(businessId, expenseId);
  if (!expense) return;
  const { vendor, salary } = paymentsOf(businessId, expense);
  const { amount, payout, category } = expense;
  if (vendor && vendor.amount !== amount) RawMaterialSupplierEngine.putPayment(businessId, { ...vendor, amount });
  if (salary && salary.amount !== amount) StaffPayrollEngine.putSalaryPayment(businessId, { ...salary, amount });
  if (vendor || salary || !payout) return;
  if (category === "STAFF_SALARY")
    StaffPayrollEngine.putSalaryPayment(businessId, { ...(payout as SalaryPayment), amount });
  else RawMaterialSupplierEngine.putPayment(businessId, { ...(payout as SupplierPaymentVoucher), amount });
}
