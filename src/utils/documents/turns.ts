/**
 * What every window of a device would do by itself and what must happen once: take in the server's news, print a
 * waiter's ticket. The windows do it one after the other, and each first learns what the one before it did.
 */
import { type DBSchema, deleteDB, type IDBPDatabase, openDB } from "idb";
import { newId } from "../../shared/ids.ts";
import { lookForLeftovers } from "./exchange.ts";
import { hasIndexedStore } from "./indexedStore.ts";
import { catchUp, isSaving, whenSaved } from "./keeper.ts";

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

// Browsers have no locks for a page from a plain http address, as on a second PC in the shop's own network. There a
// small store names the window that had the last turn, and while it works it keeps a store of its own open. A browser
// deletes a store only once nobody has it open any more, also when that window was closed or has crashed.

interface Turns extends DBSchema {
  tickets: { key: string; value: { owner: string } };
}

const storeOf = (turn: string): string => `Quenvo_${turn}`;

async function withTicket<Result>(name: string, work: () => Promise<Result>): Promise<Result> {
  const turn = newId("turn");
  const mine = await openDB(storeOf(turn), 1).catch(() => undefined);
  let before: string | undefined;
  do {
    if (before) await deleteDB(storeOf(before)).catch(() => {});
    while (stops > 0) await pause(stepMs);
    before = await takeTicket(name, turn, before);
  } while (before);
  // What the one before could not save, as it was closed, belongs to what this one must know.
  lookForLeftovers();
  try {
    return await work();
  } finally {
    mine?.close();
    void deleteDB(storeOf(turn)).catch(() => {});
  }
}

let opened: Promise<IDBPDatabase<Turns>> | undefined;

/** Answers whose end has to be waited for first; nobody's when the store fails, because the work matters more. */
async function takeTicket(name: string, turn: string, ended: string | undefined): Promise<string | undefined> {
  try {
    opened ??= openDB<Turns>("QuenvoTurnsDB", 1, { upgrade: (db) => void db.createObjectStore("tickets") });
    const { store, done } = (await opened).transaction("tickets", "readwrite");
    const last = (await store.get(name))?.owner;
    const isFree = !last || last === ended;
    if (isFree) void store.put({ owner: turn }, name);
    await done;
    return isFree ? undefined : last;
  } catch {
    opened = undefined;
    return undefined;
  }
}
