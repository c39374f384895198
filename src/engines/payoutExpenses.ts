/** Money paid out to vendors and staff leaves the counter's purse as a petty expense, and returns when undone. */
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
  const source = mode === "UPI" || mode === "BANK_TRANSFER" ? "UPI" : "GALLAH";
  DukanStoreEngine.addPettyExpense(amount, category, note, source, createdAt, businessId);
  void StaffActivityEngine.logAction({
    businessId,
    actionType: activity.type,
    actionSummary: activity.summary,
    amount,
    tableOrRef: `${number} · ${activity.person}`,
  });
}

/** Moves the expense of a deleted payout to the recycle bin; one that was paid on another device isn't here. */
export function undoPayout(
  businessId: string,
  { number, person, category, createdAt }: Pick<Payout, "number" | "category" | "createdAt"> & { person: string },
): void {
  const expenses = DukanStoreEngine.getState(businessId).expenses.filter((expense) => expense.category === category);
  // Two devices without a network give the same number to two people.
  const isNamed = (expense: PettyExpense) => !!expense.note?.includes(`(${number}): ${person}`);
  const isOfThatMoment = (expense: PettyExpense) => expense.createdAt === createdAt;
  const expense =
    expenses.find((one) => isNamed(one) && isOfThatMoment(one)) ??
    expenses.find(isNamed) ??
    expenses.find(isOfThatMoment);
  if (expense) DukanStoreEngine.softDeletePettyExpense(expense.id, currentActor().label, businessId);
}
