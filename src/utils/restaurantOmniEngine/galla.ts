/** The restaurant's drawer: worked out from the cash of everything booked since it was last cleared. */

import { todayKey, toLocalDateKey } from "../../shared/days.ts";
import { trimmed } from "../../shared/given.ts";
import { newId } from "../../shared/ids.ts";
import { listOf } from "../../shared/lists.ts";
import { roundRupee, sumOf } from "../../shared/money.ts";
import { Refused } from "../../shared/refused.ts";
import { currentActor } from "../actor.ts";
import { hasAdminSecurityPin, verifyAdminSecurityPin } from "../adminSecurityPinEngine.ts";
import { clearedUpTo } from "../dukanStoreEngine/gallaRules.ts";
import { DukanStoreEngine } from "../dukanStoreEngine/index.ts";
import { lateSums } from "../lateChanges.ts";
import { inRupees, logActivity } from "./activity.ts";
import { changeRestaurant, loadState } from "./books.ts";
import { ledgersOf, otherCashSince } from "./ledgers.ts";
import { type CashList, cashInto, cashLists, movesCash } from "./merge/drawerCash.ts";
import { lateChangesIn } from "./merge/lateOrder.ts";
import { listRules } from "./merge/listRules.ts";
import { countedFrom } from "./merge/marks.ts";
import type { Rec } from "./merge/records.ts";
import type { CarriedGallaBalance, NewGallaMoneyIn } from "./payloads.ts";
import { pushServerImmediate } from "./sync.ts";
import type { RestaurantGallaClearance, RestaurantGallaMoneyIn, RestaurantOmniState } from "./types.ts";

export function addGallaMoneyIn(businessId: string, payload: NewGallaMoneyIn): RestaurantGallaMoneyIn {
  const amount = roundRupee(Number(payload.amount) || 0);
  if (amount <= 0) throw new Refused("INVALID", "Money In amount must be greater than zero.");
  const entry = changeRestaurant(businessId, (books) => {
    const actor = currentActor();
    return books.add("gallaMoneyInEntries", {
      id: newId("gmi", 3),
      amount,
      reason: trimmed(payload.reason) ?? "Added Cash into Galla",
      addedBy: trimmed(payload.addedBy) ?? actor.label,
      addedByRole: actor.role,
      actorLabel: actor.label,
      createdAt: books.now,
    });
  });
  pushServerImmediate(businessId);
  const summary = `Galla Money In: +${inRupees(amount)} (${entry.reason})`;
  logActivity(businessId, "BILL_CREATED", summary, "Galla Drawer", amount);
  return entry;
}

export function deleteGallaMoneyIn(businessId: string, entryId: string): void {
  changeRestaurant(businessId, (books) => books.remove("gallaMoneyInEntries", entryId));
  pushServerImmediate(businessId);
}

export function getCarriedGallaBalance(businessId: string): CarriedGallaBalance {
  const books = loadState(businessId);
  const gallaClearedAtIso = books.restaurantMeta?.gallaClearedAtIso;
  const { bills, expenses, khata, moneyIn, other } = ledgersOf(books);
  const sales = bills.sumsAfter(gallaClearedAtIso);
  const others = otherCashSince(businessId, books, gallaClearedAtIso);
  const outside = other.sumsAfter(gallaClearedAtIso);
  const inflow =
    sales.cash +
    paidBackSince(books, gallaClearedAtIso) +
    khata.sumsAfter(gallaClearedAtIso).cash +
    moneyIn.sumsAfter(gallaClearedAtIso).all +
    outside.cash -
    outside.cashSpent +
    sumOf(others, ({ cash }) => Math.max(0, cash));
  const outflow =
    expenses.sumsAfter(gallaClearedAtIso).cash - outside.cashSpent + sumOf(others, ({ cash }) => Math.max(0, -cash));
  const cashInflowSinceClear = roundRupee(inflow);
  const cashOutflowSinceClear = roundRupee(outflow);
  return {
    carriedGallaCash: cashInflowSinceClear - cashOutflowSinceClear,
    cashInflowSinceClear,
    cashOutflowSinceClear,
    gallaClearedAtIso,
    lastClearance: books.gallaClearances[0],
    pendingApprovalCash: roundRupee(sales.pendingCash),
  };
}

/** For bills whose own cash had been cleared before they were voided, or counted again. */
const paidBackSince = ({ lateChanges = [] }: RestaurantOmniState, clearedAt = ""): number =>
  lateSums(lateChangesIn(lateChanges), "BILL", ({ inDrawerAt, paidBackAt }) => {
    return clearedAt !== "" && inDrawerAt <= clearedAt && !!paidBackAt && paidBackAt > clearedAt;
  }).cash ?? 0;

export function clearGallaWithPin(
  businessId: string,
  pin: string,
  note = "PIN-verified Galla drawer clearance",
): { clearedAmount: number; clearedAt: string } {
  if (!hasAdminSecurityPin(businessId) || !verifyAdminSecurityPin(businessId, pin)) {
    throw new Refused("INVALID", "Invalid Admin Security PIN. Galla Cash cannot be cleared.");
  }
  const { deviceSync, restaurantMeta: marks, ...books } = loadState(businessId);
  // Somebody may ring up everything at the quick counter, and have no bill.
  const months = cashLists
    .filter((list) => listRules[list].size === "by month")
    .map((list) => listOf<Rec>(books[list]));
  const [oldest = "none yet"] = months.flatMap((records) => records.at(-1)?.createdAt ?? []).sort();
  if (deviceSync?.older && (marks?.gallaClearedAtIso ?? "") < oldest) {
    throw new Refused("INVALID", "Older months are still arriving on this device. Please clear the Galla in a minute.");
  }
  const clearedAmount = getCarriedGallaBalance(businessId).carriedGallaCash;
  const actor = currentActor();
  const clearedAt = changeRestaurant(businessId, (books) => {
    books.add("gallaClearances", {
      id: newId("rgclr", 3),
      clearedAmount,
      clearedAt: books.now,
      clearedBy: actor.label,
      note: trimmed(note) ?? "PIN-verified Galla drawer clearance",
      ...whatIsInDrawer(businessId, books.state),
    });
    // A voucher's cost may be dated ahead; its money stands apart, on the day on which it moved.
    const isMoney = (list: CashList) => (record: Rec) => list !== "otherMoney" || cashInto(list, record) !== 0;
    const times = cashLists.flatMap((list) => listOf<Rec>(books.state[list]).filter(isMoney(list)).map(countedFrom));
    const before = books.state.restaurantMeta?.gallaClearedAtIso ?? "";
    books.setMeta({ gallaClearedAtIso: clearedUpTo(books.now, [before, ...times]) });
    return books.now;
  });
  DukanStoreEngine.followClearance(loadState(businessId).restaurantMeta?.gallaClearedAtIso, businessId);
  pushServerImmediate(businessId);
  const summary = `PIN-Verified Galla Clearance: ${inRupees(clearedAmount)} cleared from Galla Cashbook by ${actor.label}`;
  logActivity(businessId, "EXPENSE_ADDED", summary, "Galla Cashbook", clearedAmount);
  return { clearedAmount, clearedAt };
}

const mostNamed = 1_000;

/** By name: others may clear the drawer at the same moment, and have not heard of all that is in it. */
function whatIsInDrawer(businessId: string, state: RestaurantOmniState): Partial<RestaurantGallaClearance> {
  const clearedAt = state.restaurantMeta?.gallaClearedAtIso ?? "";
  const moved = cashLists
    .flatMap((list) =>
      listOf<Rec>(state[list])
        .filter((record) => countedFrom(record) > clearedAt && movesCash(list, record))
        .map((record) => ({ key: `${list}/${record.id}`, at: countedFrom(record), cash: cashInto(list, record) })),
    )
    .sort((a, b) => (a.at < b.at ? 1 : -1));
  const [older] = moved.slice(mostNamed);
  const unsent = state.deviceSync?.unsent ?? {};
  const isNamed = ({ key, at }: { key: string; at: string }) => !older || at > older.at || key in unsent;
  const cash = sumOf(moved, (each) => (isNamed(each) ? 0 : each.cash));
  return {
    counted: moved.filter(isNamed).map(({ key }) => key),
    ...(older && { countedBefore: { upTo: older.at, cash } }),
    otherCash: Object.fromEntries(otherCashSince(businessId, state, clearedAt).map((each) => [each.key, each.cash])),
  };
}

export function startNewDashboardDay(
  businessId: string,
  actorName = "Owner",
): { dayStartCutoffIso: string; dateKey: string } {
  const started = changeRestaurant(businessId, (books) => {
    const dateKey = toLocalDateKey(books.now) || todayKey();
    books.setMeta({ dayStartCutoffIso: books.now, dayStartCutoffDateKey: dateKey });
    return { dayStartCutoffIso: books.now, dateKey };
  });
  pushServerImmediate(businessId);
  DukanStoreEngine.startNewDashboardDay(businessId, actorName);
  return started;
}
