/**
 * What every window of a device would do by itself and what must happen once: take in the server's news, print a
 * waiter's ticket. The windows do it one after the other, and each first learns what the one before it did.
 */
import { type DBSchema, type IDBPDatabase, openDB } from "idb";
import { nowMs } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { lookForLeftovers } from "./exchange.ts";
import { hasIndexedStore } from "./indexedStore.ts";
import { catchUp, isSaving, whenSaved } from "./keeper.ts";
import { ordinaryStore } from "./ordinaryStore.ts";

export function inTurn<Result>(name: string, work: () => Promise<Result>): Promise<Result> {
  const withOthersNews = () => {
    turns++;
    return catchUp()
      .then(work)
      .finally(whenSaved)
      .finally(() => turns--);
  };
  const locks = typeof navigator === "undefined" ? undefined : navigator.locks;
  if (locks) return withLock(locks, name, withOthersNews);
  return hasIndexedStore() ? withTicket(name, withOthersNews) : work();
}

/** How many this window has at the moment. */
let turns = 0;
/** How many dialogs are about to stop the page; until then nobody here asks for a turn. */
let stops = 0;
/** Those waiting for their turn. */
const requests = new Set<AbortController>();

async function withLock<Result>(locks: LockManager, name: string, work: () => Promise<Result>): Promise<Result> {
  for (;;) {
    while (stops > 0) await pause(stepMs);
    const request = new AbortController();
    requests.add(request);
    const begin = () => {
      requests.delete(request);
      return work();
    };
    try {
      return await (locks.request(name, { signal: request.signal }, begin) as Promise<Result>);
    } catch (failure) {
      if (!request.signal.aborted) throw failure;
    } finally {
      requests.delete(request);
    }
  }
}

const stepMs = 20;
const patienceMs = 500;
const longestPatienceMs = 1500;
const pause = (ms: number): Promise<void> => new Promise((resume) => setTimeout(resume, ms));

/**
 * Does what stops the whole page until somebody answers, such as a print dialog. First the page lets go of all that
 * other windows would wait for meanwhile: its turns, and the store of the documents.
 */
export async function standStill(act: () => void): Promise<void> {
  stops++;
  for (const request of requests) request.abort();
  let waitedMs = 0;
  do {
    if (waitedMs === patienceMs) for (const end of calls) end();
    await pause(stepMs);
    waitedMs += stepMs;
  } while ((turns > 0 || isSaving()) && waitedMs < longestPatienceMs);
  try {
    act();
  } finally {
    stops--;
  }
}

/** Ends each call to the server that is under way. */
const calls = new Set<() => void>();

/**
 * Ends a call to the server that takes too long. Phones freeze a page that nobody looks at, in the middle of its turn,
 * and every other window would wait until somebody opens it again: the call ends then as well, and with it the turn.
 */
export function callLimit(longestMs: number): AbortSignal {
  const call = new AbortController();
  const page = typeof document === "undefined" ? undefined : document;
  const end = () => {
    page?.removeEventListener("freeze", end);
    calls.delete(end);
    call.abort();
  };
  calls.add(end);
  page?.addEventListener("freeze", end);
  AbortSignal.timeout(longestMs).addEventListener("abort", end);
  return call.signal;
}

// Browsers have no locks for a page from a plain http address, as on a second PC in the shop's own network. There the
// window at work holds a ticket in a small store, and renews it until it is done. A window that closes over its work has
// no time for that store, and leaves a word in the ordinary one instead; the ticket of one that was killed runs out.

interface Tickets extends DBSchema {
  tickets: { key: string; value: { owner: string; until: number } };
}

const ticketMs = 15_000;
const askAgainMs = 50;
const leftKey = (owner: string): string => `left_${owner}`;

async function withTicket<Result>(name: string, work: () => Promise<Result>): Promise<Result> {
  const owner = newId("turn");
  // One that the browser only puts aside goes on with its work when somebody comes back to it.
  const leave = (event: PageTransitionEvent) => event.persisted || ordinaryStore.set(leftKey(owner), "");
  while (stops > 0 || !(await takeTicket(name, owner, ticketMs))) await pause(askAgainMs);
  const renewing = setInterval(() => void takeTicket(name, owner, ticketMs), ticketMs / 5);
  globalThis.addEventListener?.("pagehide", leave);
  try {
    return await work();
  } finally {
    clearInterval(renewing);
    await takeTicket(name, owner, 0);
    globalThis.removeEventListener?.("pagehide", leave);
  }
}

let opened: Promise<IDBPDatabase<Tickets>> | undefined;

/** Answers whether this is the window's turn, also when the store fails: the work matters more. */
async function takeTicket(name: string, owner: string, forMs: number): Promise<boolean> {
  try {
    opened ??= openDB<Tickets>("QuenvoTurnsDB", 1, { upgrade: (db) => void db.createObjectStore("tickets") });
    const { store, done } = (await opened).transaction("tickets", "readwrite");
    const there = await store.get(name);
    const leftMs = (there?.until ?? 0) - nowMs();
    // More is left than anybody asks for when the clock was set back.
    const hasLeft = !!there && ordinaryStore.get(leftKey(there.owner)) !== null;
    const isTaken = there?.owner !== owner && leftMs > 0 && leftMs <= ticketMs && !hasLeft;
    if (!isTaken) void store.put({ owner, until: nowMs() + forMs }, name);
    await done;
    if (hasLeft) {
      ordinaryStore.remove(leftKey(there.owner));
      // What it could not save belongs to what the next one must know.
      lookForLeftovers();
    }
    return !isTaken;
  } catch {
    opened = undefined;
    return true;
  }
}
