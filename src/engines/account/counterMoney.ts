/** The counter's money as the reports read all money. It stands in the counter's records: this only looks at them. */
import { oncePerVersion } from "../../shared/lists.ts";
import {
  type DukanState,
  isCounterBillCounted,
  isGoodsBought,
  isOwnersExpense,
  isUpiExpense,
  type PettyExpense,
  type QuickBill,
  type UdhaarPayment,
} from "../../utils/dukanStoreEngine/index.ts";
import type { FinancialMovement } from "../../utils/financialEngine/moneyBook.ts";
import { differencesOf } from "../../utils/lateChanges.ts";

/** OWNER_IN is cash that somebody put into the drawer, OWNER_OUT what was taken home when it was emptied. */
export type CounterFlow = "SALE" | "COLLECTION" | "EXPENSE" | "PURCHASE" | "OWNER_IN" | "OWNER_OUT";
export interface CounterMovement extends FinancialMovement {
  flow: CounterFlow;
}

interface Moved {
  id: string;
  at: string;
  flow: CounterFlow;
  reference: string;
  description: string;
  /** Below zero what was paid. */
  cash: number;
  upi: number;
}

export function movementsOf({ id, at, flow, reference, description, cash, upi }: Moved): CounterMovement[] {
  const movements: CounterMovement[] = [];
  for (const [accountType, amount] of [["CASH", cash] as const, ["UPI", upi] as const]) {
    if (!amount) continue;
    movements.push({
      id: `${id} ${accountType}`,
      businessId: "",
      accountType,
      direction: amount > 0 ? "IN" : "OUT",
      amount: Math.abs(amount),
      reference,
      description,
      createdAt: at,
      createdByUserId: "",
      createdByUserName: "",
      flow,
    });
  }
  return movements;
}

const ofBill = oncePerVersion((bill: QuickBill) => {
  if (!isCounterBillCounted(bill)) return [];
  const { id, createdAt, billNumber, customerName, cashPaid, upiPaid } = bill;
  const what = { reference: billNumber, description: customerName };
  return movementsOf({ id, at: createdAt, flow: "SALE", ...what, cash: cashPaid, upi: upiPaid });
});
const ofExpense = oncePerVersion((expense: PettyExpense) => {
  const { id, createdAt, categoryLabel, note = "", amount } = expense;
  const isUpi = isUpiExpense(expense);
  const cash = isUpi || isOwnersExpense(expense) ? 0 : -amount;
  const what = { reference: categoryLabel, description: note };
  const flow = isGoodsBought(expense) ? "PURCHASE" : "EXPENSE";
  return movementsOf({ id, at: createdAt, flow, ...what, cash, upi: isUpi ? -amount : 0 });
});
const ofPayment = oncePerVersion(({ id, paidAt, customerName, note, paymentMode, amountPaid }: UdhaarPayment) => {
  const [cash, upi] = paymentMode === "CASH" ? [amountPaid, 0] : [0, amountPaid];
  return movementsOf({
    id,
    at: paidAt,
    flow: "COLLECTION",
    reference: "Jama",
    description: customerName || note,
    cash,
    upi,
  });
});

const flows = { BILL: "SALE", EXPENSE: "EXPENSE", PAYMENT: "COLLECTION", MONEY_IN: "OWNER_IN" } as const;
/** What belongs to another day than its record says. */
export const lateMovements = oncePerVersion((changes: NonNullable<DukanState["lateChanges"]>) =>
  differencesOf(changes).flatMap(({ kind, text, at, figures }, index) => {
    const sign = kind === "EXPENSE" ? -1 : 1;
    const cash = sign * ((kind === "MONEY_IN" ? figures.all : figures.cash) ?? 0);
    const upi = sign * ((figures.upi ?? 0) + (figures.card ?? 0));
    const what = { reference: text, description: "Changed later" };
    return movementsOf({ id: `late ${index}`, at, flow: flows[kind], ...what, cash, upi });
  }),
);

export const moneyOfBills = oncePerVersion((bills: readonly QuickBill[]): readonly CounterMovement[] =>
  bills.flatMap(ofBill),
);
export const moneyBesideBills = oncePerVersion((books: DukanState): readonly CounterMovement[] => [
  ...books.expenses.flatMap(ofExpense),
  ...books.udhaarPayments.flatMap(ofPayment),
  ...books.moneyInEntries.flatMap(({ id, createdAt, reason, amount }) =>
    movementsOf({ id, at: createdAt, flow: "OWNER_IN", reference: "Galla", description: reason, cash: amount, upi: 0 }),
  ),
  ...lateMovements(books.lateChanges ?? none),
]);
const none: NonNullable<DukanState["lateChanges"]> = [];
