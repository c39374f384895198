/**
 * What was changed and the store does not have yet, step by step. A window that closes, or that the store refuses, leaves
 * its own steps in the ordinary store. Whichever window finds them brings them in, each exactly once: stock and dues are
 * sums, and would count a step twice that came by two ways.
 */
import { newId } from "../../shared/ids.ts";
import { openDocument } from "./definitions.ts";
import type { Marks } from "./indexedStore.ts";
import { type Change, type Document, documentAt, joinChanges, put, takeIn, unsavedDocuments } from "./inMemory.ts";
import { type Leftover, leftover, leftoversKey, windowOfKey } from "./leftovers.ts";
import { ordinaryStore } from "./ordinaryStore.ts";
import type { Row } from "./storedFields.ts";
import { setAsideDamaged } from "./texts.ts";

const windowId = newId("w");

interface Step extends Change {
  /** The window that made the change; another one's has been brought in here. */
  owner: string;
  save: number;
  document: Document;
}

let steps: Step[] = [];
/** The number of the last step. It goes on from those of others that were brought in, so that what came later is higher. */
let last = 0;
/**
 * By document, up to where its changes stand in steps; without an entry, none does. Each save begins a new map: browsers
 * long hold on to what stood in one whose entries come and go, and here that is every version of every document.
 */
let covered = new Map<Document, unknown>();

/** Makes a step of what this window changed since its last one. A save writes all steps up to its own. */
export function noteStep(): number {
  last += 1;
  for (const document of unsavedDocuments()) {
    const from = covered.has(document) ? covered.get(document) : document.agreed;
    if (from !== document.value) addStep({ owner: windowId, save: last, document, from, to: document.value });
  }
  return last;
}

function addStep(step: Step): void {
  steps.push(step);
  covered.set(step.document, step.to);
}

/** How far each window's changes are in the store once this window's memory is there; who was last at it stands last. */
export function reachedWindows(windows: Marks["windows"]): Marks["windows"] {
  const reached = { ...windows };
  for (const { owner, save } of steps) {
    const before = reached[owner] ?? 0;
    delete reached[owner];
    reached[owner] = Math.max(before, save);
  }
  return reached;
}

/** All up to this step stands in the store, with what was brought in before it. */
export function stepsAreStored(save: number): void {
  steps = steps.filter((step) => step.owner === windowId && step.save > save);
  covered = new Map([...covered].filter(([document]) => steps.some((step) => step.document === document)));
}

/**
 * Lays news under the documents. Of steps that another window has saved the news tell, also of what it did with them, so
 * only the others are brought in anew. What a step changed cannot be taken off again: it may stand in a sum by now.
 */
export function learnRows(rows: ReadonlyMap<string, readonly Row[]>, windows: Marks["windows"]): void {
  const isStored = ({ owner, save }: Step) => save <= (windows[owner] ?? 0);
  const news = new Map(rows);
  for (const { document } of steps.filter(isStored)) news.set(document.key, rows.get(document.key) ?? []);
  if (news.size === 0) return;
  noteStep();
  steps = steps.filter((step) => !isStored(step));
  takeIn(news, changesOf);
  for (const key of news.keys()) {
    const document = documentAt(key);
    if (document.isUnsaved) covered.set(document, document.value);
    else covered.delete(document);
  }
}

/** What the store does not have of a document; steps that follow on each other are one change. */
function changesOf(document: Document): Change[] {
  const changes: Change[] = [];
  for (const { from, to } of steps.filter((step) => step.document === document)) {
    const before = changes.at(-1);
    if (before && before.to === from) before.to = to;
    else changes.push({ from, to });
  }
  return changes;
}

let hasLeft = false;

/**
 * Puts this window's steps where a closing window still can: into the ordinary store. Takes them back when all is saved.
 * Answers whether they are safe there.
 */
export function leaveBehind(): boolean {
  noteStep();
  const own = steps.filter(({ owner }) => owner === windowId);
  hasLeft = own.length > 0;
  if (hasLeft) return ordinaryStore.set(leftoversKey(windowId), JSON.stringify(own.map(asLeftover)));
  ordinaryStore.remove(leftoversKey(windowId));
  return true;
}

export function bringLeftUpToDate(): void {
  if (hasLeft) leaveBehind();
}

/** What was never saved is left whole: the next window may have nothing that parts of it could join. */
const asLeftover = ({ save, document: { key, stored }, from, to }: Step): Leftover =>
  stored.size > 0 ? leftover(save, key, from, to) : { save, key, from, to };

export interface Found {
  owner: string;
  key: string;
  text: string;
  changes: Leftover[];
}

/** What other windows have left. */
export const findLeftovers = (): Found[] =>
  ordinaryStore.keys().flatMap((key) => {
    const owner = windowOfKey(key);
    if (!owner || owner === windowId) return [];
    const text = ordinaryStore.get(key);
    return text ? [{ owner, key, text, changes: readLeftovers(key, text) }] : [];
  });

function readLeftovers(key: string, text: string): Leftover[] {
  try {
    return JSON.parse(text) as Leftover[];
  } catch {
    setAsideDamaged(key, text);
    return [];
  }
}

export function bringIn(found: readonly Found[], windows: Marks["windows"]): void {
  const reached = reachedWindows(windows);
  const news = found
    .flatMap(({ owner, changes }) => changes.map((change) => ({ owner, ...change })))
    .filter(({ owner, save }) => save > (reached[owner] ?? 0))
    // One window may have changed further what another had left.
    .sort((one, other) => one.save - other.save);
  if (news.length > 0) noteStep();
  for (const { owner, save, key, from, to } of news) {
    openDocument(key);
    const document = documentAt(key);
    const before = document.value;
    const joined = joinChanges(document, from, to, before);
    addStep({ owner, save, document, from: before, to: joined });
    last = Math.max(last, save);
    // Its book may answer with a change of its own.
    put(key, joined);
  }
}
