/**
 * This device and the server: what changed here is pushed until the server has answered with success, what changed
 * elsewhere is pulled. One exchange at a time for each business; every answer brings the other devices' news too.
 */
import { nowMs } from "../../shared/clock.ts";
import { raiseEvent } from "../../shared/events.ts";
import { apiFetch, getStoredAuthToken } from "../apiBase.ts";
import { whenSaved } from "../documents/index.ts";
import { announce, changeBooks, deviceSyncOf, loadState, onChangeHere, putBooks, todayMarker } from "./books.ts";
import { mirrorKhata } from "./khataMirror.ts";
import { changesOfDocument, joinBooks, withJoinedFields } from "./merge/index.ts";
import { own } from "./merge/marks.ts";
import { isSame, listOf } from "./merge/records.ts";
import type { DeviceSync } from "./merge/types.ts";
import { allKeysOf, messageOf } from "./merge/wire.ts";
import type { RestaurantKot, RestaurantOmniState } from "./types.ts";
import { tellOtherWindows } from "./windows.ts";

export const QR_ORDER_ALERT_EVENT = "quenvo:qr-order-alert";

const pushDelayMs = 300;
const firstPauseMs = 2_000;
const longestPauseMs = 60_000;
const wholeMessage = 1_000_000;
/** A connection that hangs must not keep the next exchange waiting for good. */
const longestExchangeMs = 60_000;

/** What the server says about its copy, beside the documented fields. */
interface ServerAnswer {
  state?: Partial<RestaurantOmniState> | null;
  /** The answer holds only what changed since the revision that was named. */
  isPartial?: boolean;
  serverId?: string;
  revision?: number;
  serverNow?: string;
}

/** The line to the server for one business. */
interface Line {
  timer?: ReturnType<typeof setTimeout>;
  /** Exchanges wait for each other. */
  last: Promise<unknown>;
  isPushWanted: boolean;
  failures: number;
  messageLimit: number;
  pulling?: Promise<boolean>;
  /** Counts the changes made here, so that an overtaken answer is recognised. */
  changes: number;
}

const lines = new Map<string, Line>();

function lineOf(businessId: string): Line {
  let line = lines.get(businessId);
  if (!line) {
    line = { last: Promise.resolve(), isPushWanted: false, failures: 0, messageLimit: wholeMessage, changes: 0 };
    lines.set(businessId, line);
  }
  return line;
}

const isConnected = (): boolean => typeof window !== "undefined" && !!getStoredAuthToken();

onChangeHere((businessId) => {
  lineOf(businessId).changes++;
  tellOtherWindows(businessId);
  scheduleServerPush(businessId);
});

/** Shortly after the last change, so that a burst of taps is one push. What is sent is what is stored by then. */
export function scheduleServerPush(businessId: string): void {
  if (!isConnected()) return;
  const line = lineOf(businessId);
  line.isPushWanted = true;
  pushAfter(businessId, line.failures > 0 ? pauseAfter(line.failures) : pushDelayMs);
}

/** For money: at once. */
export function pushServerImmediate(businessId: string): void {
  if (!isConnected()) return;
  lineOf(businessId).isPushWanted = true;
  pushAfter(businessId, 0);
}

function pushAfter(businessId: string, delayMs: number): void {
  const line = lineOf(businessId);
  clearTimeout(line.timer);
  line.timer = undefined;
  if (delayMs <= 0) void push(businessId);
  else line.timer = setTimeout(() => void push(businessId), delayMs);
}

const pauseAfter = (failures: number): number => Math.min(longestPauseMs, firstPauseMs * 2 ** (failures - 1));

/** Also between windows: two that take in the same news at once would both move the counter's khata. */
function inTurn<Result>(businessId: string, work: () => Promise<Result>): Promise<Result> {
  const line = lineOf(businessId);
  const locks = typeof navigator === "undefined" ? undefined : navigator.locks;
  const alone = locks
    ? () => locks.request(`restaurant-books ${businessId}`, () => work().finally(whenSaved)) as Promise<Result>
    : work;
  const turn = line.last.then(alone, alone);
  line.last = turn.catch(() => undefined);
  return turn;
}

function push(businessId: string): Promise<void> {
  const line = lineOf(businessId);
  return inTurn(businessId, async () => {
    // Whoever waited for this turn may have been served by the one before.
    if (!line.isPushWanted || !isConnected()) return;
    line.isPushWanted = false;
    const isDone = await pushOnce(businessId, line).catch(() => false);
    line.failures = isDone ? 0 : line.failures + 1;
    if (isDone && !hasUnsent(businessId)) return;
    line.isPushWanted = true;
    pushAfter(businessId, isDone ? pushDelayMs : pauseAfter(line.failures));
  });
}

const hasUnsent = (businessId: string): boolean =>
  Object.keys(loadState(businessId).deviceSync?.unsent ?? {}).length > 0;

async function pushOnce(businessId: string, line: Line): Promise<boolean> {
  if (!loadState(businessId).deviceSync?.hasHeard) {
    const heard = await fetchNews(businessId, line);
    if (!heard.isHeard) return false;
  }
  const state = loadState(businessId);
  const { unsent, revision, serverId } = deviceSyncOf(state);
  // The server finds a shop's guests by its name on the web, so every push says it.
  const news = state.restaurantMeta?.slug ? ["restaurantMeta/slug", ...Object.keys(unsent)] : Object.keys(unsent);
  const { changes, keys } = messageOf(state, [...new Set(news)], line.messageLimit);

  const askedAt = nowMs();
  const response = await apiFetch("/api/tenants/omni-sync", {
    method: "POST",
    headers: { "Content-Type": "application/json", "x-tenant-id": businessId },
    body: JSON.stringify({ state: changes, changesOnly: true, since: cursorOf({ revision, serverId }) }),
    signal: AbortSignal.timeout(longestExchangeMs),
  });
  if (!response.ok) {
    if (response.status === 413) line.messageLimit = Math.max(50_000, line.messageLimit / 2);
    return false;
  }
  const answer = (await response.json().catch(() => ({}))) as ServerAnswer;
  const sent = Object.fromEntries(keys.map((key) => [key, unsent[key] ?? ""]));
  takeAnswer(businessId, answer, { sent, askedAt });
  return true;
}

const cursorOf = ({ serverId, revision }: Pick<DeviceSync, "serverId" | "revision">): string | undefined =>
  serverId ? `${serverId}.${revision}` : undefined;

/** For what the server works out from the books, such as a closing report: whether it has everything by now. */
export async function whenPushed(businessId: string): Promise<boolean> {
  if (!isConnected()) return false;
  const line = lineOf(businessId);
  do {
    line.isPushWanted = true;
    await push(businessId);
    if (line.failures > 0) return false;
  } while (hasUnsent(businessId));
  return true;
}

/** Fetches what other devices and guests have booked. Answers whether anything was new here. */
export function pullFromServer(businessId: string): Promise<boolean> {
  if (!isConnected()) return Promise.resolve(false);
  const line = lineOf(businessId);
  line.pulling ??= inTurn(businessId, async () => {
    const { isHeard, isNews } = await fetchNews(businessId, line);
    if (isHeard && hasUnsent(businessId)) {
      // The server is back, or this window was opened with changes that an earlier one could not send.
      line.failures = 0;
      scheduleServerPush(businessId);
    }
    return isNews;
  })
    .catch(() => false)
    .finally(() => {
      line.pulling = undefined;
    });
  return line.pulling;
}

async function fetchNews(businessId: string, line: Line): Promise<{ isHeard: boolean; isNews: boolean }> {
  const nothing = { isHeard: false, isNews: false };
  for (let overtaken = 0; ; overtaken++) {
    const cursor = cursorOf(deviceSyncOf(loadState(businessId)));
    const changes = line.changes;
    const askedAt = nowMs();
    const response = await apiFetch(`/api/tenants/omni-sync${cursor ? `?since=${encodeURIComponent(cursor)}` : ""}`, {
      headers: { "x-tenant-id": businessId },
      signal: AbortSignal.timeout(longestExchangeMs),
    });
    if (!response.ok) return nothing;
    const answer = (await response.json()) as ServerAnswer | null;
    if (answer?.state === null) {
      offerEverything(businessId, answer);
      return { isHeard: true, isNews: false };
    }
    const isWhole = Array.isArray(answer?.state?.tables) && Array.isArray(answer.state.kots);
    if (!answer?.state || !(isWhole || answer.isPartial)) return nothing;
    // The till went on while the answer was on its way: it is thrown away and asked for again. A till that never
    // rests takes it after all; what is still to be sent is safe from it either way.
    if (line.changes !== changes && overtaken < 3) continue;
    return { isHeard: true, isNews: takeAnswer(businessId, answer, { askedAt }) };
  }
}

/** The server has no copy yet: everything here is news to it. */
function offerEverything(businessId: string, answer: ServerAnswer): void {
  const state = loadState(businessId);
  const device = deviceSyncOf(state);
  const unsent = { ...marksFor(allKeysOf(state)), ...device.unsent };
  const { serverId, revision = 0 } = answer;
  putBooks(businessId, { ...state, deviceSync: { ...device, hasHeard: true, serverId, revision, unsent } }, true);
  scheduleServerPush(businessId);
}

const marksFor = (keys: readonly string[]): Record<string, string> =>
  Object.fromEntries(keys.map((key) => [key, "again"]));

interface Exchange {
  /** What this exchange brought to the server, with the marks it had then. */
  sent?: Record<string, string>;
  askedAt: number;
}

/** Joins the server's news with the books as they stand now. */
function takeAnswer(businessId: string, answer: ServerAnswer, { sent = {}, askedAt }: Exchange): boolean {
  const local = loadState(businessId);
  const device = deviceSyncOf(local);
  const isFirst = !device.hasHeard;
  let unsent = Object.fromEntries(Object.entries(device.unsent).filter(([key, mark]) => own(sent, key) !== mark));

  // Another window of this device has heard more since.
  const isOld = answer.serverId === device.serverId && (answer.revision ?? 0) < device.revision;
  let arrived = isOld || !answer.state ? {} : answer.state;
  if (arrived.tables && !answer.isPartial) {
    const isPlain = answer.revision === undefined;
    const whole = arrived as RestaurantOmniState;
    if (!isPlain || isFirst) arrived = withJoinedFields(whole);
    else arrived = changesOfDocument(local, whole, new Date(nowMs()).toISOString(), () => `rest_${nowMs()}`);
    unsent = { ...missingThere(local, whole, isFirst), ...unsent };
  }

  // The day they were made on is over by now, or not here yet.
  const markToday = todayMarker(local);
  if (arrived.bills) arrived = { ...arrived, bills: markToday(arrived.bills) };
  if (arrived.kitchenExpenses) arrived = { ...arrived, kitchenExpenses: markToday(arrived.kitchenExpenses) };
  const base = isFirst && !answer.isPartial ? withoutUntouched(local, unsent) : local;
  const joined = joinBooks(base, arrived, { unsent });
  const isNews = joined.changed.length > 0;
  const next: DeviceSync = {
    ...device,
    hasHeard: true,
    unsent,
    ...(isOld ? {} : { serverId: answer.serverId, revision: answer.revision ?? 0 }),
    ...clockOf(device, answer, askedAt),
  };
  if (!isNews && isSame(next, local.deviceSync)) return false;

  const state = mirrorKhata(
    businessId,
    { ...joined.state, deviceSync: next },
    { accountIds: khataIn(joined.changed, joined.state, next) },
  );
  putBooks(businessId, state, !isNews);
  if (isNews) alertOrders(businessId, local, listOf(arrived.kots), isFirst);
  return isNews;
}

/** What the server's whole copy lacks without saying that it was deleted: it lost it, or never had it. */
function missingThere(
  local: RestaurantOmniState,
  whole: RestaurantOmniState,
  isFirst: boolean,
): Record<string, string> {
  if (isFirst) return {};
  const there = new Set(allKeysOf(whole));
  return marksFor(allKeysOf(local).filter((key) => !there.has(key)));
}

/** A new device opens with a blank floor; where the restaurant has one, that is the floor. */
function withoutUntouched(local: RestaurantOmniState, unsent: Record<string, string>): RestaurantOmniState {
  const tables = local.tables.filter((slot) => slot.updatedAt || own(unsent, `tables/${slot.id}`));
  return { ...local, tables };
}

/** The accounts whose due may have moved. */
function khataIn(changed: readonly string[], state: RestaurantOmniState, device: DeviceSync): ReadonlySet<string> {
  const accounts = new Set<string>();
  const areMarksNew = changed.some((key) => key.startsWith("deletedIds/") || key === "clearedLists/");
  if (areMarksNew) for (const id of Object.keys(device.mirrored ?? {})) accounts.add(id);
  const entries = new Set(changed.filter((key) => key.startsWith("khataEntries/")).map((key) => key.slice(13)));
  if (entries.size > 0) {
    for (const entry of state.khataEntries ?? []) if (entries.has(entry.id)) accounts.add(entry.accountId);
  }
  for (const key of changed) if (key.startsWith("khataCustomers/")) accounts.add(key.slice(15));
  return accounts;
}

/** Half the way there and back lies between the server's time and now. A second more or less is not worth a write. */
function clockOf(device: DeviceSync, answer: ServerAnswer, askedAt: number): Pick<DeviceSync, "clockOffset"> {
  const serverMs = Date.parse(answer.serverNow ?? "");
  if (!Number.isFinite(serverMs)) return {};
  const offset = Math.round(serverMs - (askedAt + nowMs()) / 2);
  return Math.abs(offset - (device.clockOffset ?? 0)) > 1_000 ? { clockOffset: offset } : {};
}

/** A guest's order rings once on this device; a new device does not ring for what was served long ago. */
function alertOrders(
  businessId: string,
  before: RestaurantOmniState,
  arrived: readonly RestaurantKot[],
  isFirst: boolean,
): void {
  const orders = arrived.filter((kot) => kot.orderSource === "QR_CUSTOMER" && !(isFirst && kot.status === "SERVED"));
  if (orders.length === 0) return;
  const known = new Set(before.kots.map((kot) => kot.id));
  for (const kot of orders) if (!known.has(kot.id)) raiseEvent(QR_ORDER_ALERT_EVENT, { businessId, kot });
}

/**
 * Puts a document in place that was changed outside the engine. It is joined with the books like any other copy:
 * what it lacks is not deleted by that.
 */
export function saveState(businessId: string, state: RestaurantOmniState, notify = true, pushRemote = true): void {
  const changed = changeBooks(
    businessId,
    (books) => {
      const changes = changesOfDocument(books.state, state, books.now, () => `part_${nowMs()}`);
      const joined = joinBooks(books.state, changes);
      Object.assign(books.state, joined.state);
      for (const key of joined.changed) books.mark(key);
      return joined.changed.length > 0;
    },
    { isSilent: !notify },
  );
  if (!changed && notify) announce(businessId);
  if (pushRemote) scheduleServerPush(businessId);
}

if (typeof window !== "undefined") {
  // Back in the network: what waited for the next try goes now.
  window.addEventListener("online", () => {
    for (const [businessId, line] of lines) if (line.isPushWanted) pushServerImmediate(businessId);
  });
}
