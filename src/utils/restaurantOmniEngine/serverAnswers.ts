/** What a device makes of the server's answers: the others' news, and what the server joined with its own. */

import { deviceMs, nowMs } from "../../shared/clock.ts";
import { listOf } from "../../shared/lists.ts";
import {
  changeRestaurant,
  deviceSyncOf,
  isMadeHere,
  isMadeTooEarly,
  loadState,
  putBooks,
  todayMarker,
} from "./books.ts";
import { mirrorKhata } from "./khataMirror.ts";
import { hasMoreSales } from "./merge/dishes.ts";
import { cashLists } from "./merge/drawerCash.ts";
import { changesOfDocument, type JoinedBooks, joinBooks, withJoinedFields } from "./merge/index.ts";
import { isBillEntry } from "./merge/khata.ts";
import { type RecordList, recordLists } from "./merge/lists.ts";
import { countedFrom, own } from "./merge/marks.ts";
import { findById, isSame, type Rec } from "./merge/records.ts";
import type { DeviceSync } from "./merge/types.ts";
import { allKeysOf } from "./merge/wire.ts";
import { keepOwnPicks } from "./ownPicks.ts";
import { tellOfNewBookingNumbers, tellOfPaidPlates, tellOfSecondBills } from "./secondBills.ts";
import type { MenuDish, RestaurantKot, RestaurantOmniState } from "./types.ts";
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
  const state = withRightTimes(loadState(businessId), answer, askedAt);
  const device = deviceSyncOf(state);
  const isTouched =
    Object.keys(device.unsent).length > 0 || [state.bills, state.kots, state.menu].some((list) => list.length > 0);
  if (!isTouched) {
    // Any shop learns here whether its device has the right date.
    const clock = clockOf(device, answer, askedAt);
    if (Object.keys(clock).length > 0) putBooks(businessId, { ...state, deviceSync: { ...device, ...clock } }, true);
    return;
  }
  const unsent = { ...marksFor(allKeysOf(state)), ...device.unsent };
  const { serverId, revision = 0 } = answer;
  const heard = { hasHeard: true, serverId, revision, unsent, ...clockOf(device, answer, askedAt) };
  putBooks(businessId, { ...state, deviceSync: { ...device, ...heard } }, true);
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
  putOnRightDay(businessId, answer, askedAt);
  const local = withRightTimes(loadState(businessId), answer, askedAt);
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
  const known = withoutMarksAhead(local, unsent, answer);
  const joined = joinBooks(isFirst && hasFloor ? withoutUntouched(known, unsent) : known, arrived, { unsent });
  const isNews = joined.changed.length > 0;
  const next: DeviceSync = {
    ...device,
    hasHeard: true,
    unsent,
    serverId: answer.serverId,
    revision: answer.revision ?? 0,
    ...clockOf(device, answer, askedAt),
  };
  if (isWhole) next.older = answer.older ?? undefined;
  // Numbers begin anew after a data reset.
  if (joined.changed.includes("clearedLists/")) delete next.billNumbers;
  else if (answer.billNumbers?.length) next.billNumbers = [...(next.billNumbers ?? []), ...answer.billNumbers];
  if (!isNews && isSame(next, local.deviceSync)) return false;

  const accountIds = khataIn(joined, next);
  const state = mirrorKhata(businessId, withWholeRecords({ ...joined.state, deviceSync: next }), { accountIds });
  putBooks(businessId, state, !isNews);
  keepOwnPicks(businessId, local, state);
  tellOfSecondBills(businessId, local, state);
  tellOfPaidPlates(businessId, local, state);
  tellOfNewBookingNumbers(businessId, local, state);
  if (isNews) alertOrders(businessId, local, listOf(arrived.kots), isFirst);
  return isNews;
}

/** Months from before this device was there. They tell nothing about how far it has heard. */
export function takeOlder(businessId: string, { state, older }: ServerAnswer): void {
  const local = loadState(businessId);
  const device = deviceSyncOf(local);
  const markToday = todayMarker(local);
  const arrived = { ...state, ...(state?.bills && { bills: markToday(state.bills) }) };
  const joined = joinBooks(local, arrived, { unsent: device.unsent });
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
  const there = new Map<string, string>(allKeysOf(whole).map((key) => [key, ""]));
  for (const list of recordLists) {
    for (const record of listOf<Rec>(whole[list])) there.set(`${list}/${record.id}`, record.updatedAt ?? "");
  }
  const changedAt = new Map<string, string>();
  for (const list of recordLists) {
    for (const record of listOf<Rec>(local[list])) changedAt.set(`${list}/${record.id}`, record.updatedAt ?? "");
  }
  // Plates sold leave the time of a dish alone, and so does taking it off sale.
  const isLaterHere = (dish: MenuDish, other = findById(whole.menu, dish.id)) =>
    hasMoreSales(dish, other) || (dish.availabilityChangedAt ?? "") > (other?.availabilityChangedAt ?? "");
  const changedHere = new Set(local.menu.filter((dish) => isLaterHere(dish)).map(({ id }) => `menu/${id}`));
  return allKeysOf(local).filter((key) => {
    const theirs = there.get(key);
    return theirs === undefined || (changedAt.get(key) ?? "") > theirs || changedHere.has(key);
  });
}

/**
 * The later mark of drawer and day holds. One that a wrong clock has set for a day to come gives way to the server's, or
 * this device alone would take the drawer for empty until then.
 */
function withoutMarksAhead(
  local: RestaurantOmniState,
  unsent: Record<string, string>,
  { state, serverNow = "" }: ServerAnswer,
): RestaurantOmniState {
  const { restaurantMeta: mine = {} } = local;
  const latest = Date.parse(serverNow) + 60_000;
  const isAhead = (field: "gallaClearedAtIso" | "dayStartCutoffIso") =>
    !!state?.restaurantMeta?.[field] &&
    own(unsent, `restaurantMeta/${field}`) === undefined &&
    Date.parse(mine[field] ?? "") > latest;
  const ahead = (["gallaClearedAtIso", "dayStartCutoffIso"] as const).filter(isAhead);
  if (ahead.length === 0) return local;
  return { ...local, restaurantMeta: { ...mine, ...Object.fromEntries(ahead.map((field) => [field, undefined])) } };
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
  for (const key of changed) {
    const [list, id = ""] = key.split("/");
    if (list === "khataCustomers") accounts.add(id);
    if (list === "khataEntries") accounts.add(findById(state.khataEntries, id)?.accountId ?? "");
  }
  return accounts;
}

/** Half the way there and back lies between the server's time and now. A second more or less is not worth a write. */
function clockOf(
  device: DeviceSync,
  answer: ServerAnswer,
  askedAt: number,
): Pick<DeviceSync, "clockOffset" | "heardHour"> {
  const serverMs = Date.parse(answer.serverNow ?? "");
  // A device that slept while it waited for the answer learns nothing from it about its clock.
  const hasSlept = deviceMs() - askedAt > 5 * 60_000;
  if (!Number.isFinite(serverMs) || hasSlept) return {};
  const offset = Math.round(serverMs - (askedAt + deviceMs()) / 2);
  // A server that comes back with an old clock would date new bills yesterday for good.
  const isOldNews = serverMs < (device.heardHour ?? 0) && Math.abs(offset) > 5 * 60_000;
  if (isOldNews) return {};
  const hour = Math.floor(serverMs / 3_600_000) * 3_600_000;
  const heard = hour === device.heardHour ? {} : { heardHour: hour };
  return Math.abs(offset - (device.clockOffset ?? 0)) > 1_000 ? { ...heard, clockOffset: offset } : heard;
}

/** How far the shop's time was behind here until this answer. */
function wrongBy(device: DeviceSync, answer: ServerAnswer, askedAt: number): number {
  const { clockOffset: known = 0 } = device;
  return (clockOf(device, answer, askedAt).clockOffset ?? known) - known;
}

/**
 * A device that begins before it has heard the server goes by its own clock. Where that ran ahead, what it booked was
 * dated in the future, and nobody else has seen it yet.
 */
function withRightTimes(state: RestaurantOmniState, answer: ServerAnswer, askedAt: number): RestaurantOmniState {
  if (state.deviceSync?.hasHeard) return state;
  const ahead = -wrongBy(deviceSyncOf(state), answer, askedAt);
  const now = Date.parse(answer.serverNow ?? "");
  if (!(ahead > 60_000)) return state;
  const right = (value: unknown): unknown => {
    if (Array.isArray(value)) return value.map(right);
    if (value && typeof value === "object") {
      return Object.fromEntries(Object.entries(value).map(([field, part]) => [field, right(part)]));
    }
    const isFuture =
      typeof value === "string" && /^\d{4}-\d\d-\d\dT.*Z$/.test(value) && Date.parse(value) > now + 60_000;
    return isFuture ? new Date(Date.parse(value) - ahead).toISOString() : value;
  };
  return right(state) as RestaurantOmniState;
}

const namesOfTimes = new Set(["createdAt", "clearedAt", "approvedAt", "dateIso", "at", "of"]);
const datedLists: readonly RecordList[] = [...cashLists, "gallaClearances", "kots"];

/**
 * Out of touch with the server a device goes by its own clock, which may have been put wrong, or right, since it last
 * heard. Money that was booked and food that was ordered then at a time that cannot be, later than now or before the
 * server's last word, is moved by what the clock was wrong: no kitchen cooks what seems to be yesterday's. Where it was
 * put right before anybody heard of it, nobody knows by how much: what was to come is taken to mean now, and what was
 * before the last word to follow it. Any other time stays, or honest bills would change their day.
 */
function putOnRightDay(businessId: string, answer: ServerAnswer, askedAt: number): void {
  const state = loadState(businessId);
  const device = deviceSyncOf(state);
  const { hasHeard, heardHour = 0, unsent } = device;
  const now = Date.parse(answer.serverNow ?? "");
  if (!hasHeard || !(now >= heardHour)) return;
  const offset = clockOf(device, answer, askedAt).clockOffset ?? device.clockOffset ?? 0;
  const behind = wrongBy(device, answer, askedAt);
  const latest = Math.max(now, deviceMs() + offset) + 60_000;
  const canBe = (ms: number) => ms >= heardHour && ms <= latest;
  const rightTime = (ms: number, isEarly: boolean): number => {
    if (canBe(ms)) return ms;
    if (canBe(ms + behind)) return ms + behind;
    return ms > latest ? now : isEarly ? heardHour : ms;
  };
  const right = (value: unknown, isEarly: boolean, name = ""): unknown => {
    if (value && typeof value === "object" && !Array.isArray(value)) {
      return Object.fromEntries(Object.entries(value).map(([field, part]) => [field, right(part, isEarly, field)]));
    }
    const ms = namesOfTimes.has(name) ? Date.parse(String(value)) : Number.NaN;
    const then = rightTime(ms, isEarly && name !== "of");
    return Number.isNaN(ms) || then === ms ? value : new Date(then).toISOString();
  };
  const clearings = [state.restaurantMeta?.gallaClearedAtIso, ...Object.values(state.clearedLists ?? {})];
  const sideOf = (record: Rec) => clearings.map((at = "") => countedFrom(record) > at).join();
  const redated = Object.entries(unsent).flatMap(([key, mark]) => {
    const list = isMadeHere(mark) ? datedLists.find((each) => key.startsWith(`${each}/`)) : undefined;
    const record = list && findById(listOf<Rec>(state[list]), key.slice(list.length + 1));
    // What was only corrected since was made by a clock that was right. An entry of a bill follows the bill.
    if (!list || !record || isBillEntry(record.id)) return [];
    const next = right(record, isMadeTooEarly(mark)) as Rec;
    if (isSame(next, record)) return [];
    // What went into the drawer before or after a clearance by the same clock stays there.
    if (list !== "gallaClearances" && sideOf(next) !== sideOf(record)) next.countsFrom = countedFrom(record);
    return [{ list, next }];
  });
  if (redated.length === 0) return;
  changeRestaurant(businessId, (books) => {
    books.forgetDays();
    for (const { list, next } of redated) books.put(list, next as never);
  });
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
