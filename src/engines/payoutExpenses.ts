/** Money paid out to vendors and staff leaves the counter's purse as a petty expense, and returns when undone. */
import { isCashless } from "../shared/waysToPay.ts";
import { currentActor } from "../utils/actor.ts";
import { DukanStoreEngine, type PettyExpense } from "../utils/dukanStoreEngine/index.ts";
import { StaffActivityEngine, type StaffActivityType } from "../utils/staffActivityEngine.ts";

export interface Payout {
  /** The voucher's or slip's number; the expense's note says "(VPV-1001): Raju". */
  number: string;
  category: "SAMAN_PURCHASE" | "STAFF_SALARY";
  amount: number;
  mode: string;
  note: string;
  createdAt: string;
  activity: { type: StaffActivityType; summary: string; person: string };
}

export function bookPayout(businessId: string, payout: Payout): void {
  const { number, category, amount, mode, note, createdAt, activity } = payout;
  const source = isCashless(mode) ? "UPI" : "GALLAH";
  DukanStoreEngine.addPettyExpense(amount, category, note, source, createdAt, businessId);
  void StaffActivityEngine.logAction({
    businessId,
    actionType: activity.type,
    actionSummary: activity.summary,
    amount,
    tableOrRef: `${number} · ${activity.person}`,
  });
}

type PaidOut = Pick<Payout, "number" | "category" | "createdAt"> & { person: string };

const namedIn = (number: string, person: string): string => `(${number}): ${person}`;

/** Whether the expense is the drawer's side of this payment. */
export const isExpenseOf = (expense: PettyExpense, { number, person, category, createdAt }: PaidOut): boolean =>
  expense.category === category &&
  expense.createdAt === createdAt &&
  (expense.note ?? "").includes(namedIn(number, person));

/** Moves the expense of a deleted payout to the recycle bin; one that was paid on another device isn't here. */
export function undoPayout(
  businessId: string,
  { number, person, category, createdAt }: PaidOut,
  payment: { readonly id: string },
  deletedBy = currentActor().label,
): void {
  // The moment tells it: without a network two devices give the same number twice.
  const ofThatMoment = DukanStoreEngine.getState(businessId).expenses.filter(
    (expense) => expense.category === category && expense.createdAt === createdAt,
  );
  const isNamed = ({ note = "" }: PettyExpense) => note.includes(namedIn(number, person));
  const hasOwnWords = ({ note = "" }: PettyExpense) => !/\((VPV|SAL)-\d+\): /.test(note);
  const expense = ofThatMoment.find(isNamed) ?? ofThatMoment.find(hasOwnWords);
  if (expense) DukanStoreEngine.softDeletePettyExpense(expense.id, deletedBy, businessId, payment);
}
