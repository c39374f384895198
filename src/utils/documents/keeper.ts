/**
 * Keeps the documents on disk: saves every change at once and does not give up on a save that failed. Where there is
 * no indexed store the ordinary one gets the texts; a server keeps memory only.
 */
import { raiseEvent } from "../../shared/events.ts";
import { fetchBooksBy } from "./definitions.ts";
import { exchange, isStoreKnown, isStoreOpen, lastStamp, lookForLeftovers } from "./exchange.ts";
import { hasIndexedStore, packOldRows, writeBeside } from "./indexedStore.ts";
import { onChangeHere, startSaving, textOf, unsavedDocuments } from "./inMemory.ts";
import { windowOfKey } from "./leftovers.ts";
import { ordinaryStore } from "./ordinaryStore.ts";
import { leaveBehind } from "./steps.ts";
import type { SaveOutcome } from "./types.ts";

/** Everything stored is in memory afterwards. What a closed window left may be of a book that only `defineBooks` brings. */
export async function openDocuments(defineBooks?: () => Promise<unknown>): Promise<void> {
  if (!hasIndexedStore()) return;
  if (defineBooks) fetchBooksBy(defineBooks);
  watchPageAndWindows();
  await settle().catch(() => {});
  // What is not packed this time is packed after the next start.
  packOldRows(() => untilIdle(2000)).catch(() => {});
}

/**
 * Until the bills of years are there, books show what stands beside them: a bill can be begun, and whoever asks for old
 * ones, or wants to write one down, is refused.
 */
export const areBooksOpen = (): boolean => !isStoreKnown() || isStoreOpen();

/** However often it takes. */
export async function whenBooksOpen(): Promise<void> {
  while (!areBooksOpen()) await settle().catch(() => untilNextTry());
}

/** Not before the first screen has drawn, nor while somebody works. */
const untilIdle = (afterMs: number) =>
  new Promise<unknown>((goOn) => {
    setTimeout(() => (typeof requestIdleCallback === "undefined" ? goOn(0) : requestIdleCallback(goOn)), afterMs);
  });

let workOut: (() => unknown) | undefined;
let isBesideDue = false;

/**
 * Keeps what `read` works out of the books beside their rows, for the next start to show before it has read them. It is
 * worked out anew after each save; nothing is kept while `read` answers nothing.
 */
export function keepBeside(read: () => unknown): void {
  workOut = read;
  bringBesideUpToDate();
}

function bringBesideUpToDate(): void {
  if (!workOut || isBesideDue || !hasIndexedStore()) return;
  isBesideDue = true;
  void untilIdle(300).then(() => {
    isBesideDue = false;
    // Only then do books and stamp belong together; the end of a save under way leads here again.
    if (isSaving() || unsavedDocuments().length > 0) return;
    const value = workOut?.();
    if (value !== undefined) writeBeside({ stamp: lastStamp(), value }).catch(() => {});
  });
}

/**
 * Waits until what was changed so far is on disk; a screen says "saved" only after this said so. A store that does not
 * answer, because another window holds it or the browser hangs, counts as one that refuses: a queue is waiting.
 */
export async function whenSaved(): Promise<SaveOutcome> {
  if (isMemoryOnly() || unsavedDocuments().length === 0) return { saved: true };
  let limit: ReturnType<typeof setTimeout> | undefined;
  const silence = new Promise<never>((_, fail) => {
    limit = setTimeout(() => {
      showTrouble(explain(null));
      fail();
    }, longestSilenceMs);
  });
  try {
    await Promise.race([settle(), silence]);
    return { saved: true };
  } catch {
    return { saved: false, reason: trouble ?? notSaved };
  } finally {
    clearTimeout(limit);
  }
}

const longestSilenceMs = 10_000;

const isMemoryOnly = (): boolean => !hasIndexedStore() && (typeof window === "undefined" || !ordinaryStore.isThere());

// An operation changes several documents in one go; they are saved together.
onChangeHere(() => {
  if (!isMemoryOnly()) queueMicrotask(() => settle().catch(() => {}));
});

let settling: Promise<void> | null = null;

/** Whether this window has the store's attention, so that others may have to wait for it. */
export const isSaving = (): boolean => settling !== null;

/** Saves until nothing is unsaved. Throws when something could not be saved; it is then tried again by itself. */
function settle(): Promise<void> {
  // What changes once the last look is over begins a save of its own, so `saveAll` itself says that it is done.
  settling ??= Promise.resolve().then(saveAll);
  return settling;
}

async function saveAll(): Promise<void> {
  clearTimeout(nextTry);
  try {
    do {
      isNewsDue = false;
      if (hasIndexedStore()) {
        await exchange();
        // Now and not after the last change: somebody who goes on working would keep it from the others, and a window may
        // close meanwhile.
        tellOtherWindows();
      } else writeTexts();
    } while (isNewsDue || unsavedDocuments().length > 0);
  } catch (failure) {
    // The next version of the program has taken the store over. It finds there what this window can't save any more.
    isOutdated = (failure as Error | null)?.name === "VersionError" && leaveBehind();
    nextTry = setTimeout(() => settle().catch(() => {}), pausesMs[Math.min(failures++, pausesMs.length - 1)]);
    (nextTry as { unref?(): void }).unref?.();
    settling = null;
    showTrouble(explain(failure));
    throw failure;
  }
  settling = null;
  failures = 0;
  showTrouble(null);
}

let isNewsDue = false;

/** Fetches what other windows saved. Whoever works in turn with them waits for it before the first look. */
export async function catchUp(): Promise<void> {
  if (isMemoryOnly()) return;
  isNewsDue = true;
  await settle().catch(() => {});
}

const untilNextTry = () => new Promise((goOn) => setTimeout(goOn, pausesMs[0]));
const pausesMs = [1000, 2000, 5000, 10_000, 30_000];
let failures = 0;
let nextTry: ReturnType<typeof setTimeout> | undefined;

function writeTexts(): void {
  const saving = startSaving();
  const refused = [...saving.values.keys()].filter(({ key, value }) => {
    if (value !== undefined) return !ordinaryStore.set(key, textOf(value));
    ordinaryStore.remove(key);
    return false;
  });
  if (refused.length > 0) throw new DOMException("The ordinary store is full", "QuotaExceededError");
  saving.isStored();
}

let trouble: string | null = null;
let isOutdated = false;

/** Whether this page is older than the books, so that only its next version can save. What was entered waits for that. */
export const isPageOutdated = (): boolean => isOutdated;
const troubleListeners = new Set<() => void>();

/** Why changes are not on disk yet, for a notice that stays while it lasts; null when all is well. */
export const savingTrouble = (): string | null => trouble;

export function onSavingTrouble(listener: () => void): () => void {
  troubleListeners.add(listener);
  return () => troubleListeners.delete(listener);
}

const notSaved = "The last entries are not saved yet. Keep this page open, it keeps trying.";

function explain(failure: unknown): string {
  if (isOutdated) return "A new version has begun. Reload this page to go on: your last entries come along.";
  const { name = "", message = "" } = (failure ?? {}) as Partial<Error>;
  // Chromium calls it an unknown error and says the rest in words.
  if (name === "SecurityError" || /denied permission/.test(message)) {
    return "This browser blocks the shop's books. Allow cookies for this page, then reload it, before you bill.";
  }
  if (!isStoreOpen()) return "The saved books did not open. Restart the browser before you bill.";
  return name === "QuotaExceededError" ? `This device is full. ${notSaved}` : notSaved;
}

function showTrouble(reason: string | null): void {
  if (reason === trouble) return;
  trouble = reason;
  raiseEvent("quenvo:toast", reason ?? "All entries are saved again.");
  for (const listener of troubleListeners) listener();
}

const ownSaveMs = 150;

let channel: BroadcastChannel | null = null;
let lastTold = 0;
let isWatching = false;

/** The others fetch the changed rows from the store; a window that slept finds them there as well. */
function tellOtherWindows(): void {
  if (lastStamp() === lastTold) return;
  lastTold = lastStamp();
  bringBesideUpToDate();
  channel?.postMessage(lastTold);
}

function watchPageAndWindows(): void {
  if (isWatching) return;
  isWatching = true;
  if (typeof BroadcastChannel !== "undefined") {
    channel = new BroadcastChannel("quenvo_documents_v1");
    (channel as { unref?(): void }).unref?.();
    channel.onmessage = ({ data }) => {
      if (data !== lastStamp()) catchUp();
    };
  }
  if (typeof window === "undefined") return;

  document.addEventListener("visibilitychange", () => {
    if (document.visibilityState === "hidden") leaveBehind();
    else lookAround();
  });
  window.addEventListener("pagehide", leaveBehind);
  window.addEventListener("pageshow", lookAround);
  window.addEventListener("beforeunload", (event) => {
    if (trouble && !isOutdated) event.preventDefault();
  });
  window.addEventListener("storage", ({ key, newValue }) => {
    if (!newValue || !windowOfKey(key ?? "")) return;
    // A window that is only hidden saves by itself in a moment; one that closed needs this one, and what it did last may
    // be a cancelled dish that somebody is about to cook.
    setTimeout(lookAround, ownSaveMs);
  });
}

/** Also for what a window left that closed while this one slept. */
function lookAround(): void {
  lookForLeftovers();
  void catchUp();
}
