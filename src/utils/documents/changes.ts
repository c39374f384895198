/**
 * What a posting changes, noted while it changes it. Documents are immutable, so the version from before is all that it
 * takes to go back, and no posting has to say which books it touches.
 */
import { isDemonstrationBusiness } from "../../shared/demonstration.ts";
import { type Document, put } from "./inMemory.ts";
import { join } from "./join.ts";

interface Change {
  /** As it stood; undefined where there was no such document. */
  value: unknown;
  isUnsaved: boolean;
  /** What its book read. */
  before: object;
  /** Fields that a failed posting leaves as they are. */
  kept: readonly string[];
}

export type Changes = Map<Document, Change>;

let noted: Changes | undefined;

/** What documents of sample businesses were before a trial changed them, for each trial under way. */
const trials = new Set<Map<Document, unknown>>();

/** Called by a document's book before each change. */
export function noteChange(businessId: string, document: Document, before: object, kept: readonly string[] = []): void {
  for (const trial of isDemonstrationBusiness(businessId) ? trials : []) {
    if (!trial.has(document)) trial.set(document, document.value);
  }
  if (!noted?.has(document))
    noted?.set(document, { value: document.value, isUnsaved: document.isUnsaved, before, kept });
}

/** Runs the posting and answers what it changed. When it throws, every document is as before; some may keep their fields. */
export function changesOf<Result>(post: () => Result, onFailure: "putAllBack" | "keepFields"): [Result, Changes] {
  const around = noted;
  const changes: Changes = new Map();
  noted = changes;
  try {
    return [post(), changes];
  } catch (error) {
    putBack(changes, onFailure === "keepFields");
    throw error;
  } finally {
    noted = around;
    for (const [document, change] of changes) if (!around?.has(document)) around?.set(document, change);
  }
}

function putBack(changes: Changes, keepsFields: boolean): void {
  const failed = [...changes].filter(([document, { value }]) => document.value !== value);
  const left = (keepsFields ? failed : []).flatMap(([document, { before, kept }]) => {
    const after = document.value as Record<string, unknown>;
    const fields = kept.filter((field) => after?.[field] !== (before as Record<string, unknown>)[field]);
    return fields.length > 0
      ? [[document, { ...before, ...Object.fromEntries(fields.map((field) => [field, after[field]])) }] as const]
      : [];
  });
  for (const [document, { value, isUnsaved }] of failed) Object.assign(document, { value, isUnsaved });
  // Whoever hears of it reads books that fit together again.
  for (const [document] of failed) document.announce?.();
  for (const [document, value] of left) put(document.key, value);
}

/** Answers the way to take the changes back later, with everything that was changed since left in place. */
export function takingBack(changes: Changes): () => void {
  const made = [...changes].map(([document, { before }]) => [document, before, document.value] as const);
  return () => {
    for (const [document, before, after] of made)
      put(document.key, join(after, before, document.value, document.totals));
  };
}

/** Answers the way to put back every book of the sample businesses that is changed from now on. Real ones stay alone. */
export function keepSamples(): () => void {
  const trial = new Map<Document, unknown>();
  trials.add(trial);
  return () => {
    trials.delete(trial);
    for (const [{ key }, value] of trial) put(key, value);
  };
}
