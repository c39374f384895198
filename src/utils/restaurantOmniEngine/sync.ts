/**
 * This device and the server: what changed here is pushed until the server has answered with success, what changed
 * elsewhere is pulled. One exchange at a time for each business; every answer brings the other devices' news too.
 */
import { deviceMs, nowMs } from "../../shared/clock.ts";
import { isAdminRoleCode, sanitizeAllowedModules } from "../../shared/staffModules.ts";
import { getCurrentUser, getStoredAuthToken } from "../apiBase.ts";
import { callServer } from "../callServer.ts";
import { callLimit, inTurn } from "../documents/index.ts";
import { OfflineSyncEngine } from "../offlineSyncEngine/index.ts";
import { deviceSyncOf, loadState } from "./books.ts";
import { mayWrite } from "./merge/rights.ts";
import type { DeviceSync } from "./merge/types.ts";
import { messageOf, recordOf } from "./merge/wire.ts";
import { offerEverything, type ServerAnswer, takeAnswer, takeOlder } from "./serverAnswers.ts";
import type { RestaurantOmniState } from "./types.ts";
import { tellOtherWindows, tellPulled, wasJustPulledElsewhere } from "./windows.ts";

const pushDelayMs = 300;
/** Every tap on an order is a change. The server serves each device 120 requests a minute, and money must get through. */
const shortestRestMs = 1_000;
const firstPauseMs = 2_000;
const longestPauseMs = 60_000;
const wholeMessage = 1_000_000;
/** A device that has been away for weeks sends its changes in portions: each is joined while other shops wait. */
const mostAtOnce = 1_000;
/** A connection that hangs must not keep the next exchange waiting for good. */
const longestExchangeMs = 60_000;

/** The line to the server for one business. */
interface Line {
  timer?: ReturnType<typeof setTimeout>;
  /** Exchanges wait for each other. */
  last: Promise<unknown>;
  isPushWanted: boolean;
  failures: number;
  /** When the last push began. */
  pushedAt: number;
  /** How many records go at once; fewer while the server refuses what is sent. */
  atOnce: number;
  /** How the device's clock was set when the server last told the time; nothing once it did not answer. */
  clockWhenTold?: number;
  pulling?: Promise<boolean>;
  isFetchingOlder?: Promise<void>;
  /** Counts the changes made here, so that an overtaken answer is recognised. */
  changes: number;
  /** Somebody is at the billing counter. */
  isBilling?: boolean;
}

const lines = new Map<string, Line>();

function lineOf(businessId: string): Line {
  let line = lines.get(businessId);
  if (!line) {
    line = {
      last: Promise.resolve(),
      isPushWanted: false,
      failures: 0,
      pushedAt: 0,
      atOnce: mostAtOnce,
      changes: 0,
    };
    lines.set(businessId, line);
  }
  return line;
}

/** Changes only when somebody sets the device's clock, or it sleeps. */
const clockSetting = (): number => deviceMs() - performance.now();

/** Whether the server has told this window the time, and the device's clock has run on undisturbed since. */
export const knowsTime = (businessId: string): boolean =>
  Math.abs(clockSetting() - (lineOf(businessId).clockWhenTold ?? Number.NaN)) < 60_000;

/** Whether this window belongs to a shop at the server, heard or not. */
export const isConnected = (): boolean => typeof window !== "undefined" && !!getStoredAuthToken();

/** Every change made here goes to the other windows and to the server. */
export function passOn(businessId: string): void {
  lineOf(businessId).changes++;
  tellOtherWindows(businessId);
  scheduleServerPush(businessId);
}

/** Shortly after the last change, so that a burst of taps is one push. What is sent is what is stored by then. */
export function scheduleServerPush(businessId: string): void {
  if (!isConnected()) return;
  const line = lineOf(businessId);
  line.isPushWanted = true;
  // While the server fails, a busy till must not put off the next try with every tap.
  if (line.failures > 0 && line.timer) return;
  const rest = Math.min(shortestRestMs, line.pushedAt + shortestRestMs - nowMs());
  pushAfter(businessId, line.failures > 0 ? pauseAfter(line.failures) : Math.max(pushDelayMs, rest));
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
  else {
    line.timer = setTimeout(() => {
      line.timer = undefined;
      void push(businessId);
    }, delayMs);
  }
}

const pauseAfter = (failures: number): number => Math.min(longestPauseMs, firstPauseMs * 2 ** (failures - 1));

/** Also between windows: two that take in the same news would both move the counter's khata. */
function exchange<Result>(businessId: string, work: () => Promise<Result>): Promise<Result> {
  const line = lineOf(businessId);
  const alone = () => inTurn(`restaurant-books ${businessId}`, work);
  const turn = line.last.then(alone, alone);
  line.last = turn.catch(() => undefined);
  return turn;
}

function push(businessId: string): Promise<void> {
  const line = lineOf(businessId);
  return exchange(businessId, async () => {
    // Whoever waited for this turn may have been served by the one before.
    if (!line.isPushWanted || !isConnected()) return;
    line.isPushWanted = false;
    line.pushedAt = nowMs();
    const isDone = await pushOnce(businessId, line).catch(() => false);
    line.failures = isDone ? 0 : line.failures + 1;
    tellWhatWaits(businessId, isDone);
    if (isDone && !hasUnsent(businessId)) return;
    line.isPushWanted = true;
    pushAfter(businessId, isDone ? pushDelayMs : pauseAfter(line.failures));
  });
}

/** One that the server does not take holds nobody up, but nobody may believe that it has arrived either. */
function tellWhatWaits(businessId: string, isPushed: boolean): void {
  const isAsked = isPushed ? () => false : isForThisSession();
  const { unsent } = deviceSyncOf(loadState(businessId));
  const isBehind = Object.keys(unsent).some((key) => keptBack.until.has(key) || isAsked(key));
  OfflineSyncEngine.noteBehind(businessId, isBehind, isPushed);
}

/** Whether the server still has to hear of something that whoever is signed in may tell it. */
export const hasUnsent = (businessId: string): boolean => unsentOf(loadState(businessId)).length > 0;

/** On a shared device a waiter's session does not bring what the cashier has booked: it goes when she signs in again. */
const unsentOf = ({ deviceSync }: RestaurantOmniState): string[] =>
  Object.keys(deviceSync?.unsent ?? {}).filter(isForThisSession());

function isForThisSession(): (key: string) => boolean {
  const user = getCurrentUser();
  const kept = keptBack.rights === rightsNow() ? keptBack.until : undefined;
  const isEverything = !user || isAdminRoleCode(user.role);
  const modules = isEverything ? [] : sanitizeAllowedModules(user.allowedModules, user.role);
  const now = nowMs();
  return (key) => !((kept?.get(recordOf(key)) ?? 0) > now) && (isEverything || mayWrite(key, modules));
}

/**
 * What the server did not take from this person, or could not take at all: none of the others waits for it. It is asked
 * again once somebody else is here, or with other rights, and after a while, as it may have been put right meanwhile.
 */
let keptBack: { rights: string; until: Map<string, number> } = { rights: "", until: new Map() };
const keptBackMs = 10 * 60_000;
const rightsNow = (): string => JSON.stringify([getStoredAuthToken(), getCurrentUser()?.allowedModules]);

function keepBack(keys: readonly string[]): void {
  const rights = rightsNow();
  if (keptBack.rights !== rights) keptBack = { rights, until: new Map() };
  for (const key of keys) keptBack.until.set(key, nowMs() + keptBackMs);
}

async function pushOnce(businessId: string, line: Line): Promise<boolean> {
  // What was booked out of touch gets its right time before anybody else sees it.
  if (!knowsTime(businessId) || !loadState(businessId).deviceSync?.hasHeard) {
    const heard = await fetchNews(businessId, line);
    // Whose clock was set while the answer was on its way asks once more.
    if (!heard.isHeard || !knowsTime(businessId)) return false;
    // Neither side has any books yet.
    if (!loadState(businessId).deviceSync?.hasHeard) return true;
  }
  const state = loadState(businessId);
  const { unsent, revision, serverId } = deviceSyncOf(state);
  // The server finds a shop's guests by its name on the web, so every push says it.
  const slug = state.restaurantMeta?.slug ? ["restaurantMeta/slug"].filter(isForThisSession()) : [];
  const news = unsentOf(state);
  const asked = line.atOnce === mostAtOnce ? [...new Set([...slug, ...news])] : news;
  const { changes, keys } = messageOf(state, asked, wholeMessage, line.atOnce);

  const askedAt = deviceMs();
  const clockNow = clockSetting();
  const rights = rightsNow();
  const answer = await callServer<ServerAnswer>("/api/tenants/omni-sync", {
    businessId,
    body: {
      state: changes,
      changesOnly: true,
      since: cursorOf({ revision, serverId }),
      billNumbers: lackingNumbers(state, line),
    },
    signal: callLimit(longestExchangeMs),
  });
  if (!answer.success) {
    // Too much at once, or one record that can't be taken. Any other refusal is the server's own trouble: out of order,
    // the same records could mean something else.
    if (answer.httpStatus === 400 || answer.httpStatus === 413) return sendLess(businessId, line, keys);
    line.clockWhenTold = undefined;
    return false;
  }
  line.clockWhenTold = clockNow;
  line.atOnce = Math.min(mostAtOnce, line.atOnce * 2);
  // Whoever has signed in meanwhile may bring them at once.
  if (answer.notTaken && rights === rightsNow()) keepBack(answer.notTaken);
  const taken = keys.filter((key) => !answer.notTaken?.includes(recordOf(key)));
  const sent = Object.fromEntries(taken.map((key) => [key, unsent[key] ?? ""]));
  takeAnswer(businessId, answer, { sent, askedAt });
  return true;
}

/** Half as much each time, until the one is found that kept the day's bills waiting. */
async function sendLess(businessId: string, line: Line, refused: readonly string[]): Promise<boolean> {
  if (refused.length > 1 && line.atOnce > 1) {
    line.atOnce = Math.floor(Math.min(refused.length, line.atOnce) / 2);
    return pushOnce(businessId, line);
  }
  keepBack(refused);
  line.atOnce = mostAtOnce;
  return false;
}

const keptNumbers = 3;
/** For an evening without a network. */
const mostNumbers = 30;

/**
 * How many bill numbers a till would like to have; a device that does not bill takes none. While its numbers follow each
 * other no other till bills, and it keeps one more with each bill: beside others, so many would stand out of order.
 */
function lackingNumbers({ deviceSync }: RestaurantOmniState, { isBilling }: Line): number {
  const { billNumbers, unsent = {} } = deviceSync ?? {};
  const hasBilled = "nextBillNumber/" in unsent;
  if (!isBilling && !billNumbers && !hasBilled) return 0;
  const kept = billNumbers ?? [];
  const isAlone = kept.every((number, at) => number === kept[0]! + at);
  const wanted = hasBilled && isAlone ? Math.min(mostNumbers, kept.length + 2) : keptNumbers;
  return Math.max(wanted, keptNumbers) - kept.length;
}

/** A till gets its numbers before the first bill, or two new ones would both begin with the same. */
export function getReadyToBill(businessId: string): void {
  const line = lineOf(businessId);
  line.isBilling = true;
  if (lackingNumbers(loadState(businessId), line) > 0) pushServerImmediate(businessId);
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
  line.pulling ??= exchange(businessId, async () => {
    const { isHeard, isNews } = await fetchNews(businessId, line);
    if (isHeard) tellPulled(businessId);
    // What a push from here could not bring went from another window, or waits for somebody else to sign in.
    if (isHeard && !hasUnsent(businessId)) tellWhatWaits(businessId, false);
    // The server is back, or this window was opened with changes that an earlier one could not send. A push that fails goes
    // on trying, and says in the header that something is still to go.
    if (hasUnsent(businessId) && (isHeard || !line.timer)) {
      line.failures = 0;
      pushAfter(businessId, pushDelayMs);
      line.isPushWanted = true;
    }
    if (isHeard && olderOf(businessId)) fetchOlder(businessId);
    return isNews;
  })
    .catch(() => false)
    .finally(() => {
      line.pulling = undefined;
    });
  return line.pulling;
}

/**
 * The regular question. The windows of one device share its books and its session, which the server answers only so
 * often: what one of them has just fetched, the others need not ask for.
 */
export const followServer = (businessId: string): Promise<boolean> =>
  wasJustPulledElsewhere(businessId) ? Promise.resolve(false) : pullFromServer(businessId);

const betweenMonthsMs = 200;

/** One portion at a time, so that what is booked meanwhile has its turn. */
function fetchOlder(businessId: string): void {
  const line = lineOf(businessId);
  line.isFetchingOlder ??= (async () => {
    for (let older = olderOf(businessId); older && isConnected(); older = olderOf(businessId)) {
      const isTaken = await exchange(businessId, async () => {
        const path = `/api/tenants/omni-sync?older=${encodeURIComponent(older!)}`;
        const answer = await callServer<ServerAnswer>(path, { businessId, signal: callLimit(longestExchangeMs) });
        if (!answer.success || !answer.state || olderOf(businessId) !== older) return false;
        takeOlder(businessId, answer);
        return true;
      }).catch(() => false);
      // The next pull tries again.
      if (!isTaken) return;
      await new Promise((resolve) => setTimeout(resolve, betweenMonthsMs));
    }
  })().finally(() => {
    line.isFetchingOlder = undefined;
  });
}

const olderOf = (businessId: string): string | undefined => loadState(businessId).deviceSync?.older;

async function fetchNews(businessId: string, line: Line): Promise<{ isHeard: boolean; isNews: boolean }> {
  const nothing = { isHeard: false, isNews: false };
  for (let overtaken = 0; ; overtaken++) {
    const cursor = cursorOf(deviceSyncOf(loadState(businessId)));
    const changes = line.changes;
    const askedAt = deviceMs();
    const clockNow = clockSetting();
    // A device that starts empty gets what it needs to work, and the months before while it does.
    const since = cursor ? `?since=${encodeURIComponent(cursor)}` : "?recent=1";
    const answer = await callServer<ServerAnswer>(`/api/tenants/omni-sync${since}`, {
      businessId,
      signal: callLimit(longestExchangeMs),
    });
    if (!answer.success) {
      line.clockWhenTold = undefined;
      return nothing;
    }
    if (answer.state === null) {
      line.clockWhenTold = clockNow;
      offerEverything(businessId, answer, askedAt);
      return { isHeard: true, isNews: false };
    }
    const isWhole = Array.isArray(answer.state?.tables) && Array.isArray(answer.state.kots);
    if (!answer.state || !(isWhole || answer.isPartial)) return nothing;
    // The till went on while the answer was on its way: it is thrown away and asked for again. A till that never
    // rests takes it after all; what is still to be sent is safe from it either way.
    if (line.changes !== changes && overtaken < 3) continue;
    // Only an answer that is taken puts the shop's time right here.
    line.clockWhenTold = clockNow;
    return { isHeard: true, isNews: takeAnswer(businessId, answer, { askedAt }) };
  }
}

if (typeof window !== "undefined") {
  // Back in the network: what waited for the next try goes now.
  window.addEventListener("online", () => {
    for (const [businessId, line] of lines) if (line.isPushWanted) pushServerImmediate(businessId);
  });
}
