/**
 * A counter's day. Payments to staff and vendors left its purse as petty expenses; here they stand under their own
 * names again, each counted once.
 */
import { soldText } from "../../shared/units.ts";
import { isCashless } from "../../shared/waysToPay.ts";
import {
  besideRecords,
  type ClosingVendorPayout,
  type DayBill,
  type DayEntries,
  type DayExpense,
  type DayRecovery,
  type DaySpan,
  isWithin,
  type MovedMoney,
} from "../../utils/closing/index.ts";
import {
  costOfBill,
  type DukanState,
  isCounterBillCounted,
  isGoodsBought,
  isOwnersExpense,
  isUpiExpense,
  type OutsideMoney,
  type OutsideSale,
  type PettyExpense,
} from "../../utils/dukanStoreEngine/index.ts";
import type { SalaryPayment } from "../../utils/payroll/index.ts";
import type { RawMaterialSupplierState } from "../rawMaterials/vendorKhataTypes.ts";

export function counterDay(
  books: DukanState,
  salaries: readonly SalaryPayment[],
  vendors: RawMaterialSupplierState,
  span: DaySpan,
  moved: readonly OutsideMoney[],
  invoices: readonly OutsideSale[],
): DayEntries {
  // The money of an invoice stands with its sale.
  const outside = [...moved.filter(({ purpose }) => purpose !== "SALE").map(asMoved), ...invoices];
  const beside = besideRecords(books.lateChanges ?? [], outside, (time) => isWithin(span, time));
  const spent = books.expenses.filter(({ createdAt }) => isWithin(span, createdAt));
  const salaryOf = (expense: PettyExpense) => paidAs(expense, "STAFF_SALARY", salaries);
  const voucherOf = (expense: PettyExpense) => paidAs(expense, "SAMAN_PURCHASE", vendors.payments);
  return {
    bills: books.bills
      .filter((bill) => isWithin(span, bill.createdAt) && isCounterBillCounted(bill))
      .map(
        (bill): DayBill => ({
          line: {
            billNumber: bill.billNumber,
            tableLabel: "Counter",
            orderType: "COUNTER",
            customerName: bill.customerName || "Walk-in",
            itemsSummary: bill.items.map(soldText).join(", "),
            grossTotal: bill.grandTotal,
            paymentMode: bill.paymentMode,
            createdAt: bill.createdAt,
          },
          gst: bill.gstTotal || 0,
          makingCost: costOfBill(bill),
          paid: { cash: bill.cashPaid, upi: bill.upiPaid, card: 0, udhaar: bill.udhaarAmount },
          customerPhone: bill.customerPhone,
        }),
      )
      .concat(beside.bills),
    recoveries: books.udhaarPayments
      .filter(({ paidAt }) => isWithin(span, paidAt))
      .map(
        ({ customerName, paymentMode, amountPaid, remainingBalanceAfter, paidAt }): DayRecovery => ({
          customerName,
          mode: paymentMode,
          amount: amountPaid,
          remainingAfter: remainingBalanceAfter,
          at: paidAt,
        }),
      )
      .concat(beside.recoveries),
    expenses: spent
      .filter((expense) => !salaryOf(expense) && !voucherOf(expense))
      .map(
        (expense): DayExpense => ({
          categoryLabel: expense.categoryLabel,
          note: expense.note ?? "",
          amount: expense.amount,
          paymentMode: purseOf(expense),
          running: isGoodsBought(expense) ? 0 : expense.amount,
        }),
      )
      .concat(beside.expenses),
    rawPurchases: vendors.purchases
      .filter(({ purchaseDate }) => purchaseDate.slice(0, 10) === span.day)
      .map(({ supplierName, category, itemName, quantity, unit, purchaseAmount }) => ({
        supplierName,
        category,
        itemName,
        quantity,
        unit,
        amount: purchaseAmount,
      })),
    vendorPayouts: spent
      .flatMap((expense): ClosingVendorPayout[] => {
        const voucher = voucherOf(expense);
        if (!voucher) return [];
        const { voucherNumber, supplierName, mode } = voucher;
        return [{ voucherNumber, supplierName, mode: wayOf(expense, mode), amount: expense.amount }];
      })
      .concat(beside.vendorPayouts),
    staffPayouts: spent.flatMap((expense) => {
      const slip = salaryOf(expense);
      if (!slip) return [];
      const { slipNumber, staffName, payType, mode } = slip;
      return { slipNumber, staffName, payType, mode: wayOf(expense, mode), amount: expense.amount };
    }),
    otherReceipts: beside.otherReceipts,
    moneyIn: books.moneyInEntries
      .filter(({ createdAt }) => isWithin(span, createdAt))
      .map(({ amount, reason, addedBy, createdAt }) => ({ amount, reason, addedBy, at: createdAt }))
      .concat(beside.moneyIn),
  };
}

const asMoved = ({ purse, amount, ...money }: OutsideMoney): MovedMoney => ({
  ...money,
  cash: purse === "CASH" ? amount : 0,
  upi: purse === "UPI" ? amount : 0,
});

/** A payout and its petty expense were booked in one moment. */
const paidAs = <Payout extends { createdAt: string }>(
  expense: PettyExpense,
  category: string,
  payouts: readonly Payout[],
): Payout | undefined =>
  expense.category === category ? payouts.find(({ createdAt }) => createdAt === expense.createdAt) : undefined;

const purseOf = (expense: PettyExpense): "CASH" | "UPI" | "OWNER" =>
  isUpiExpense(expense) ? "UPI" : isOwnersExpense(expense) ? "OWNER" : "CASH";

/** The expense knows the purse alone, and the slip also by which way it left the bank. */
const wayOf = (expense: PettyExpense, onSlip: string): string =>
  isUpiExpense(expense) && isCashless(onSlip) ? onSlip : purseOf(expense);
