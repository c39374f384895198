/**
 * What every window of a device would do by itself and what must happen once: take in the server's news, print a
 * waiter's ticket. The windows do it one after the other, and each first learns what the one before it did.
 */
import { type DBSchema, type IDBPDatabase, openDB } from "idb";
import { nowMs } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { hasIndexedStore } from "./indexedStore.ts";
import { catchUp, whenSaved } from "./keeper.ts";

export function inTurn<Result>(name: string, work: () => Promise<Result>): Promise<Result> {
  const withOthersNews = () => catchUp().then(work).finally(whenSaved);
  const locks = typeof navigator === "undefined" ? undefined : navigator.locks;
  if (locks) return locks.request(name, withOthersNews) as Promise<Result>;
  return hasIndexedStore() ? withTicket(name, withOthersNews) : work();
}

/**
 * Ends a call to the server that takes too long. Phones freeze a page that nobody looks at, in the middle of its turn,
 * and every other window would wait until somebody opens it again: the call ends then as well, and with it the turn.
 */
export function callLimit(longestMs: number): AbortSignal {
  const call = new AbortController();
  const page = typeof document === "undefined" ? undefined : document;
  const end = () => {
    page?.removeEventListener("freeze", end);
    call.abort();
  };
  page?.addEventListener("freeze", end);
  AbortSignal.timeout(longestMs).addEventListener("abort", end);
  return call.signal;
}

// Browsers have no locks for a page from a plain http address, as on a second PC in the shop's own network. There the
// window at work holds a ticket in a small store, and renews it until it is done. A ticket of a closed window runs out.

interface Tickets extends DBSchema {
  tickets: { key: string; value: { owner: string; until: number } };
}

const ticketMs = 15_000;
const askAgainMs = 50;

async function withTicket<Result>(name: string, work: () => Promise<Result>): Promise<Result> {
  const owner = newId("turn");
  while (!(await takeTicket(name, owner, ticketMs))) await new Promise((resume) => setTimeout(resume, askAgainMs));
  const renewing = setInterval(() => void takeTicket(name, owner, ticketMs), ticketMs / 5);
  try {
    return await work();
  } finally {
    clearInterval(renewing);
    await takeTicket(name, owner, 0);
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
    const isTaken = there?.owner !== owner && leftMs > 0 && leftMs <= ticketMs;
    if (!isTaken) void store.put({ owner, until: nowMs() + forMs }, name);
    await done;
    return !isTaken;
  } catch {
    opened = undefined;
    return true;
  }
}
