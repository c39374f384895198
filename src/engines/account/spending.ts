/** What left the shop's purses, line by line: the kharcha of the drawer, and what the back office paid. */
import { oncePerVersion, oncePerVersions } from "../../shared/lists.ts";
import type { ViewId } from "../../shared/views.ts";
import { type WayToPay, waysToPay } from "../../shared/waysToPay.ts";
import {
  type DukanState,
  DukanStoreEngine,
  isOwnersExpense,
  isUpiExpense,
  type OutsideMoney,
  type PettyExpense,
} from "../../utils/dukanStoreEngine/index.ts";
import { differencesOf } from "../../utils/lateChanges.ts";
import { outsideMoney } from "./money.ts";

export interface SpendingLine {
  id: string;
  createdAt: string;
  name: string;
  note: string;
  /** Below zero what came back. */
  amount: number;
  source: "Gallay Ka Cash" | "Owner Pocket" | (typeof waysToPay)[WayToPay]["label"];
  /** Written in the drawer, where it can be corrected; every other line leads to its paper. */
  entry?: PettyExpense;
  paper?: ViewId;
}

const ofDrawer = oncePerVersion((entry: PettyExpense): SpendingLine => {
  const { id, createdAt, categoryLabel, note = "", amount } = entry;
  const source = isUpiExpense(entry) ? "UPI" : isOwnersExpense(entry) ? "Owner Pocket" : "Gallay Ka Cash";
  return { id, createdAt, name: categoryLabel, note, amount, source, entry };
});

const papers = {
  PURCHASE: { name: "Purchase", paper: "purchases" },
  EXPENSE: { name: "Voucher", paper: "finance-expenses" },
  OTHER_OUT: { name: "Other", paper: "reports" },
} as const;

/** Where the money of a journal line is explained. */
export const paperOf = (purpose: OutsideMoney["purpose"]): ViewId =>
  purpose === "PURCHASE" || purpose === "EXPENSE" ? papers[purpose].paper : "reports";

const ofBackOffice = oncePerVersion((moved: OutsideMoney): SpendingLine[] => {
  const { id, createdAt, purpose, purse, way = purse, amount, text, label } = moved;
  if (purpose !== "PURCHASE" && purpose !== "EXPENSE" && purpose !== "OTHER_OUT") return [];
  const { name, paper } = papers[purpose];
  const source = purse === "CASH" ? "Gallay Ka Cash" : waysToPay[way].label;
  return [{ id, createdAt, name: label ?? name, note: text, amount: 0 - amount, source, paper }];
});

/** The part of a corrected entry that belongs to another day than the entry says. */
const ofChanges = oncePerVersion((changes: NonNullable<DukanState["lateChanges"]>): SpendingLine[] =>
  differencesOf(changes).flatMap(({ kind, text, at, isOwnDay, figures: { all = 0, cash = 0, upi = 0 } }, index) => {
    if (kind !== "EXPENSE" || all === 0) return [];
    const source = cash !== 0 ? "Gallay Ka Cash" : upi !== 0 ? "UPI" : "Owner Pocket";
    const note = isOwnDay ? "Baad mein badla gaya" : "Purane din ka kharcha badla";
    return [{ id: `late ${index}`, createdAt: at, name: text, note, amount: all, source }];
  }),
);

const lines = oncePerVersions(
  (
    expenses: DukanState["expenses"],
    moved: readonly OutsideMoney[],
    changes: NonNullable<DukanState["lateChanges"]>,
  ): readonly SpendingLine[] =>
    [...expenses.map(ofDrawer), ...moved.flatMap(ofBackOffice), ...ofChanges(changes)].sort((a, b) =>
      a.createdAt > b.createdAt ? -1 : Number(a.createdAt < b.createdAt),
    ),
);
const none: NonNullable<DukanState["lateChanges"]> = [];

/** Newest first. On each day they come to what the dashboard calls the day's kharcha. */
export function spendingOf(businessId: string): readonly SpendingLine[] {
  const { expenses, lateChanges = none } = DukanStoreEngine.getState(businessId);
  return lines(expenses, outsideMoney(businessId), lateChanges);
}
