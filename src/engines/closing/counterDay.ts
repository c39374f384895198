/**
 * A counter's day. Payments to staff and vendors left its purse as petty expenses; here they stand under their own
 * names again, each counted once.
 */
import { type DayEntries, type DaySpan, isWithin } from "../../utils/closing/index.ts";
import {
  type DukanState,
  isCounterBillCounted,
  isOwnersExpense,
  isUpiExpense,
  type PettyExpense,
} from "../../utils/dukanStoreEngine/index.ts";
import type { SalaryPayment } from "../../utils/payroll/index.ts";
import type { RawMaterialSupplierState } from "../kitchen/vendorKhataTypes.ts";

export function counterDay(
  books: DukanState,
  salaries: readonly SalaryPayment[],
  vendors: RawMaterialSupplierState,
  span: DaySpan,
): DayEntries {
  const spent = books.expenses.filter(({ createdAt }) => isWithin(span, createdAt));
  const salaryOf = (expense: PettyExpense) => paidAs(expense, "STAFF_SALARY", salaries);
  const voucherOf = (expense: PettyExpense) => paidAs(expense, "SAMAN_PURCHASE", vendors.payments);
  return {
    bills: books.bills
      .filter((bill) => isWithin(span, bill.createdAt) && isCounterBillCounted(bill))
      .map((bill) => ({
        line: {
          billNumber: bill.billNumber,
          tableLabel: "Counter",
          orderType: "COUNTER",
          customerName: bill.customerName || "Walk-in",
          itemsSummary: bill.items.map(({ quantity, name }) => `${quantity}x ${name}`).join(", "),
          grossTotal: bill.grandTotal,
          paymentMode: bill.paymentMode,
          createdAt: bill.createdAt,
        },
        makingCost: 0,
        paid: { cash: bill.cashPaid, upi: bill.upiPaid, card: 0, udhaar: bill.udhaarAmount },
        customerPhone: bill.customerPhone,
      })),
    recoveries: books.udhaarPayments
      .filter(({ paidAt }) => isWithin(span, paidAt))
      .map(({ customerName, paymentMode, amountPaid, remainingBalanceAfter, paidAt }) => ({
        customerName,
        mode: paymentMode,
        amount: amountPaid,
        remainingAfter: remainingBalanceAfter,
        at: paidAt,
      })),
    expenses: spent
      .filter((expense) => !salaryOf(expense) && !voucherOf(expense))
      .map((expense) => ({
        categoryLabel: expense.categoryLabel,
        note: expense.note ?? "",
        amount: expense.amount,
        paymentMode: purseOf(expense),
      })),
    rawPurchases: vendors.purchases
      .filter(({ purchaseDate }) => purchaseDate.slice(0, 10) === span.day)
      .map(({ supplierName, category, itemName, quantity, unit, purchaseAmount }) => ({
        ...{ supplierName, category, itemName, quantity, unit, amount: purchaseAmount },
      })),
    vendorPayouts: spent.flatMap((expense) => {
      const voucher = voucherOf(expense);
      if (!voucher) return [];
      const { voucherNumber, supplierName } = voucher;
      return { voucherNumber, supplierName, mode: purseOf(expense), amount: expense.amount };
    }),
    staffPayouts: spent.flatMap((expense) => {
      const slip = salaryOf(expense);
      if (!slip) return [];
      const { slipNumber, staffName, payType } = slip;
      return { slipNumber, staffName, payType, mode: purseOf(expense), amount: expense.amount };
    }),
    eventPayments: [],
    moneyIn: books.moneyInEntries
      .filter(({ createdAt }) => isWithin(span, createdAt))
      .map(({ amount, reason, addedBy, createdAt }) => ({ amount, reason, addedBy, at: createdAt })),
  };
}

/** A payout and its petty expense were booked in one moment. */
const paidAs = <Payout extends { createdAt: string }>(
  expense: PettyExpense,
  category: string,
  payouts: readonly Payout[],
): Payout | undefined =>
  expense.category === category ? payouts.find(({ createdAt }) => createdAt === expense.createdAt) : undefined;

const purseOf = (expense: PettyExpense): "CASH" | "UPI" | "OWNER" =>
  isUpiExpense(expense) ? "UPI" : isOwnersExpense(expense) ? "OWNER" : "CASH";
