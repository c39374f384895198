/** What a device makes of the server's answers: the others' news, and what the server joined with its own. */

import { nowMs } from "../../shared/clock.ts";
import { listOf } from "../../shared/lists.ts";
import { deviceSyncOf, loadState, putBooks, todayMarker } from "./books.ts";
import { hearTime } from "./deviceTime.ts";
import { mirrorKhata } from "./khataMirror.ts";
import { knowsMoreOfSale } from "./merge/dishes.ts";
import { changesOfDocument, type JoinedBooks, joinCopies, withJoinedFields } from "./merge/index.ts";
import { recordLists } from "./merge/listRules.ts";
import { own } from "./merge/marks.ts";
import { metaFieldsOf, metaTimeOf } from "./merge/meta.ts";
import { findById, idsIn, isSame, type Rec } from "./merge/records.ts";
import type { DeviceSync } from "./merge/types.ts";
import { allKeysOf } from "./merge/wire.ts";
import { keepOwnPicks, withOwnParcels } from "./ownPicks.ts";
import { tellOfNewBookingNumbers, tellOfPaidPlates, tellOfSecondBills } from "./secondBills.ts";
import type { MenuDish, RestaurantBill, RestaurantKot, RestaurantOmniState, RestaurantTableSlot } from "./types.ts";
import { withWholeRecords } from "./wholeRecords.ts";
import { raiseInSight } from "./windows.ts";

export const QR_ORDER_ALERT_EVENT = "quenvo:qr-order-alert";

/** The server's copy of the books, or its news, and what it says about them. */
export interface ServerAnswer {
  state?: Partial<RestaurantOmniState> | null;
  /** The answer holds only what changed since the revision that was named. */
  isPartial?: boolean;
  serverId?: string;
  revision?: number;
  serverNow?: string;
  /** Bill numbers that nobody else gets. */
  billNumbers?: number[];
  /** Keys of records that the person who is signed in may not book; they wait here for somebody who may. */
  notTaken?: string[];
  /** Names what the answer leaves for later; null when nothing is left. */
  older?: string | null;
}

/**
 * The server has no copy yet: everything here is news to it. Books that nobody has touched stay here: the shop may be
 * no restaurant at all.
 */
export function offerEverything(businessId: string, answer: ServerAnswer, askedAt: number): void {
  hearTime(businessId, answer.serverNow, askedAt);
  const state = loadState(businessId);
  const device = deviceSyncOf(state);
  const isTouched =
    Object.keys(device.unsent).length > 0 || [state.bills, state.kots, state.menu].some((list) => list.length > 0);
  if (!isTouched) return;
  const unsent = { ...marksFor(allKeysOf(state)), ...device.unsent };
  const { serverId, revision = 0 } = answer;
  putBooks(businessId, { ...state, deviceSync: { ...device, hasHeard: true, serverId, revision, unsent } }, true);
}

const marksFor = (keys: readonly string[]): Record<string, string> =>
  Object.fromEntries(keys.map((key) => [key, "again"]));

export interface Exchange {
  /** What this exchange brought to the server, with the marks it had then. */
  sent?: Record<string, string>;
  askedAt: number;
}

/** Joins the server's news with the books as they stand now, and answers whether anything was new here. */
export function takeAnswer(businessId: string, answer: ServerAnswer, { sent = {}, askedAt }: Exchange): boolean {
  hearTime(businessId, answer.serverNow, askedAt);
  const local = loadState(businessId);
  const device = deviceSyncOf(local);
  // Another window has heard more since. What was sent is sent again, so that its joined form comes back, too.
  if (answer.serverId === device.serverId && (answer.revision ?? 0) < device.revision) return false;

  const isFirst = !device.hasHeard;
  const isWhole = !!answer.state?.tables && !answer.isPartial;
  const stillUnsent = Object.entries(device.unsent).filter(([key, mark]) => own(sent, key) !== mark);
  const hasFloor = isWhole && listOf(answer.state?.tables).length > 0;
  // Books that were begun without a floor, such as by a first order over WhatsApp, get this device's: the next device
  // takes what stands there for the whole floor.
  const lacking = isFirst ? (hasFloor ? [] : local.tables.map(({ id }) => `tables/${id}`)) : undefined;
  const unsent = {
    ...(isWhole && marksFor(lacking ?? newerHere(local, answer.state!))),
    ...Object.fromEntries(stillUnsent),
  };
  const arrived = arrivedIn(answer, local, isFirst);
  const joined = joinCopies(isFirst && hasFloor ? withoutUntouched(local, unsent) : local, arrived, { unsent });
  const isNews = joined.changed.length > 0;
  const next: DeviceSync = {
    ...device,
    hasHeard: true,
    unsent,
    serverId: answer.serverId,
    revision: answer.revision ?? 0,
  };
  if (isWhole) next.older = answer.older ?? undefined;
  const kept = device.billNumbers ?? [];
  const free = [...notGivenIn(arrived, kept), ...(answer.billNumbers ?? [])];
  // Numbers begin anew after a data reset.
  if (joined.changed.includes("clearedLists/")) delete next.billNumbers;
  else if (free.length > 0 || kept.length > 0) next.billNumbers = free;
  if (!isNews && isSame(next, local.deviceSync)) return false;

  const accountIds = khataIn(joined, next);
  const state = mirrorKhata(
    businessId,
    withWholeRecords(withOwnParcels(local, { ...joined.state, deviceSync: next })),
    { accountIds },
  );
  putBooks(businessId, state, !isNews);
  keepOwnPicks(businessId, local, state);
  tellOfSecondBills(businessId, local, state);
  tellOfPaidPlates(businessId, local, state);
  tellOfNewBookingNumbers(businessId, local, state);
  if (isNews) alertOrders(businessId, local, listOf(arrived.kots), isFirst);
  return isNews;
}

/** A till whose disk was put back as it once was still keeps the numbers that it has given since. */
function notGivenIn({ bills, tables }: Partial<RestaurantOmniState>, numbers: readonly number[]): readonly number[] {
  if (numbers.length === 0) return numbers;
  const given = [
    ...listOf<RestaurantBill>(bills).map(({ billNumber }) => billNumber),
    ...listOf<RestaurantTableSlot>(tables).map(({ lastBillNumber }) => lastBillNumber),
  ];
  const sequences = new Set(given.map((number) => String(number).replace(/^[A-Z]+-/, "")));
  return numbers.filter((number) => !sequences.has(String(number)));
}

/** Months from before this device was there. They tell nothing about how far it has heard. */
export function takeOlder(businessId: string, { state, older }: ServerAnswer): void {
  const local = loadState(businessId);
  const device = deviceSyncOf(local);
  const markToday = todayMarker(local);
  const arrived = { ...state, ...(state?.bills && { bills: markToday(state.bills) }) };
  const joined = joinCopies(local, arrived, { unsent: device.unsent });
  putBooks(businessId, { ...joined.state, deviceSync: { ...device, older: older ?? undefined } });
}

/** The arrived records in the words of the books; which of them are today's is for this device to say. */
function arrivedIn(answer: ServerAnswer, local: RestaurantOmniState, isFirst: boolean): Partial<RestaurantOmniState> {
  let arrived = answer.state ?? {};
  if (arrived.tables && !answer.isPartial) {
    const whole = arrived as RestaurantOmniState;
    const knowsRevisions = answer.revision !== undefined;
    arrived =
      knowsRevisions || isFirst
        ? withJoinedFields(whole)
        : changesOfDocument(local, whole, new Date(nowMs()).toISOString(), () => `rest_${nowMs()}`);
  }
  const markToday = todayMarker(local);
  return {
    ...arrived,
    ...(arrived.bills && { bills: markToday(arrived.bills) }),
    ...(arrived.kitchenExpenses && { kitchenExpenses: markToday(arrived.kitchenExpenses) }),
  };
}

/** What the server's whole copy lacks, or has in an older form: it was put back to an earlier state. */
function newerHere(local: RestaurantOmniState, whole: Partial<RestaurantOmniState>): string[] {
  const there = timesIn(whole);
  const isLaterHere = (dish: MenuDish) => knowsMoreOfSale(dish, findById(whole.menu, dish.id));
  const changedHere = new Set(local.menu.filter(isLaterHere).map(({ id }) => `menu/${id}`));
  return [...timesIn(local)].flatMap(([key, changedAt]) => {
    const theirs = there.get(key);
    return theirs === undefined || changedAt > theirs || changedHere.has(key) ? [key] : [];
  });
}

/** When everything in the books was last changed, by its key; empty where nothing says so. */
function timesIn(books: Partial<RestaurantOmniState>): Map<string, string> {
  const times = new Map<string, string>(allKeysOf(books).map((key) => [key, ""]));
  for (const list of recordLists) {
    for (const record of listOf<Rec>(books[list])) times.set(`${list}/${record.id}`, record.updatedAt ?? "");
  }
  for (const [id, { at }] of Object.entries(books.deletedIds ?? {})) times.set(`deletedIds/${id}`, at);
  for (const field of metaFieldsOf(books.restaurantMeta)) {
    times.set(`restaurantMeta/${field}`, metaTimeOf(books.restaurantMeta!, field));
  }
  if (times.has("categories/")) times.set("categories/", books.categoriesChangedAt ?? "");
  return times;
}

/** A new device opens with a blank floor; where the restaurant has one, that is the floor. */
function withoutUntouched(local: RestaurantOmniState, unsent: Record<string, string>): RestaurantOmniState {
  const tables = local.tables.filter((slot) => slot.updatedAt || own(unsent, `tables/${slot.id}`));
  return { ...local, tables };
}

/** The accounts whose due may have moved. */
function khataIn({ changed, leftAccounts, state }: JoinedBooks, device: DeviceSync): ReadonlySet<string> {
  const accounts = new Set(leftAccounts);
  const areMarksNew = changed.some((key) => key.startsWith("deletedIds/") || key === "clearedLists/");
  if (areMarksNew) for (const id of Object.keys(device.mirrored ?? {})) accounts.add(id);
  for (const id of idsIn(changed, "khataCustomers")) accounts.add(id);
  for (const id of idsIn(changed, "khataEntries")) accounts.add(findById(state.khataEntries, id)?.accountId ?? "");
  return accounts;
}

/** A guest's order rings once on this device; a new device does not ring for what was served long ago. */
function alertOrders(
  businessId: string,
  before: RestaurantOmniState,
  arrived: readonly RestaurantKot[],
  isFirst: boolean,
): void {
  for (const kot of arrived) {
    if (kot.orderSource !== "QR_CUSTOMER" || (isFirst && kot.status === "SERVED")) continue;
    if (!findById(before.kots, kot.id)) raiseInSight(QR_ORDER_ALERT_EVENT, { businessId, kot });
  }
}
