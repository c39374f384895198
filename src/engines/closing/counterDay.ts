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
  type OutsideMoney,
  type PettyExpense,
} from "../../utils/dukanStoreEngine/index.ts";
import { type Difference, differencesOf } from "../../utils/lateChanges.ts";
import type { SalaryPayment } from "../../utils/payroll/index.ts";
import type { RawMaterialSupplierState } from "../rawMaterials/vendorKhataTypes.ts";

export function counterDay(
  books: DukanState,
  salaries: readonly SalaryPayment[],
  vendors: RawMaterialSupplierState,
  span: DaySpan,
  outside: readonly OutsideMoney[] = [],
): DayEntries {
  const moved = outside.filter(({ createdAt }) => isWithin(span, createdAt));
  const changes = differencesOf(books.lateChanges ?? []).filter(({ at }) => isWithin(span, at));
  const changesOf = (kind: Difference["kind"]) => changes.filter((change) => change.kind === kind);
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
      }))
      .concat(
        changesOf("BILL").map(({ text, at, figures, isOwnDay }) => ({
          line: {
            billNumber: text,
            tableLabel: "Counter",
            orderType: "COUNTER",
            customerName: "",
            itemsSummary: isOwnDay ? "Voided or changed on another day" : "Voided or changed today",
            grossTotal: figures.sales!,
            paymentMode: "SPLIT",
            createdAt: at,
          },
          makingCost: 0,
          paid: { cash: figures.cash!, upi: figures.upi!, card: 0, udhaar: figures.udhaar! },
          customerPhone: undefined,
          count: figures.count,
        })),
      ),
    recoveries: books.udhaarPayments
      .filter(({ paidAt }) => isWithin(span, paidAt))
      .map(({ customerName, paymentMode, amountPaid, remainingBalanceAfter, paidAt }) => ({
        customerName,
        mode: paymentMode,
        amount: amountPaid,
        remainingAfter: remainingBalanceAfter,
        at: paidAt,
      }))
      .concat(
        changesOf("PAYMENT").flatMap(({ text, at, figures }) => [
          { customerName: text, mode: "CASH" as const, amount: figures.cash!, remainingAfter: 0, at },
          { customerName: text, mode: "UPI" as const, amount: figures.upi!, remainingAfter: 0, at },
        ]),
        moved
          .filter(({ purpose }) => purpose === "COLLECTION" || purpose === "SALE")
          .map(({ text, purse, amount, createdAt }) => ({
            customerName: text,
            mode: purse,
            amount,
            remainingAfter: 0,
            at: createdAt,
          })),
      )
      .filter(({ amount }) => amount !== 0),
    expenses: spent
      .filter((expense) => !salaryOf(expense) && !voucherOf(expense))
      .map((expense) => ({
        categoryLabel: expense.categoryLabel,
        note: expense.note ?? "",
        amount: expense.amount,
        paymentMode: purseOf(expense) as string,
      }))
      .concat(
        changesOf("EXPENSE").flatMap(({ text, figures: { all, cash, upi } }) => [
          { categoryLabel: text, note: "Changed later", amount: cash!, paymentMode: "CASH" },
          { categoryLabel: text, note: "Changed later", amount: upi!, paymentMode: "UPI" },
          { categoryLabel: text, note: "Changed later", amount: all! - cash! - upi!, paymentMode: "OWNER" },
        ]),
        moved
          .filter(({ purpose }) => purpose === "PURCHASE" || purpose === "EXPENSE" || purpose === "OTHER_OUT")
          .map(({ text, purse, amount, purpose, label }) => ({
            categoryLabel: label ?? (purpose === "PURCHASE" ? "Purchase" : "Voucher"),
            note: text,
            amount: -amount,
            paymentMode: purse,
          })),
      )
      .filter(({ amount }) => amount !== 0),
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
    eventPayments: moved
      .filter(({ purpose }) => purpose === "OTHER_IN")
      .map(({ purse, amount }) => ({ mode: purse, amount })),
    moneyIn: books.moneyInEntries
      .filter(({ createdAt }) => isWithin(span, createdAt))
      .map(({ amount, reason, addedBy, createdAt }) => ({ amount, reason, addedBy, at: createdAt }))
      .concat(
        changesOf("MONEY_IN").map(({ text, at, figures }) => ({ amount: figures.all!, reason: text, addedBy: "", at })),
      ),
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
