/**
 * Changes a document through a draft. A draft of a record is made when somebody reads it, so searching a year
 * of bills would make one for each; here a search looks at the records themselves and drafts what it finds.
 */
import { create, isDraft } from "mutative";
import { unchangedEnds } from "./records.ts";

export function changeByRecipe<T extends object>(before: T, recipe: (draft: T) => void): T {
  const assigned = new Map<string | symbol, unknown>();
  const after = create(before, (draft) => {
    recipe(withQuickLists(before, draft as T, assigned));
  }) as T;
  const differing = [...assigned].filter(([field, value]) => after[field as keyof T] !== value);
  return differing.length > 0 ? { ...after, ...Object.fromEntries(differing) } : after;
}

/** Shorter lists gain nothing. */
const longFrom = 256;

function withQuickLists<T extends object>(before: T, draft: T, assigned: Map<string | symbol, unknown>): T {
  const lists = new Map<unknown, unknown>();
  return new Proxy(draft, {
    get(_, field) {
      if (assigned.has(field)) return assigned.get(field);
      const value = draft[field as keyof T];
      if (!Array.isArray(value) || value.length < longFrom || !isDraft(value)) return value;
      if (!lists.has(value)) lists.set(value, quickList(value));
      return lists.get(value);
    },
    set(_, field, value) {
      assigned.delete(field);
      // A new list made of old records goes in as it is; the draft would look through every record of it.
      const old = before[field as keyof T];
      if (Array.isArray(old) && Array.isArray(value) && value.length >= longFrom && !holdsDrafts(value, old)) {
        assigned.set(field, value);
      } else draft[field as keyof T] = (isDraft(value) && quickLists.get(value as object)) || value;
      return true;
    },
    deleteProperty(_, field) {
      assigned.delete(field);
      return delete draft[field as keyof T];
    },
  });
}

function holdsDrafts(value: unknown, known?: readonly unknown[]): boolean {
  if (typeof value !== "object" || value === null) return false;
  if (isDraft(value)) return true;
  if (!known || !Array.isArray(value)) return Object.values(value).some((part) => holdsDrafts(part));
  // Records that the document already had are no drafts.
  const [head, tail] = unchangedEnds({ items: known }, { items: value });
  const shift = known.length - value.length;
  for (let at = head; at < value.length - tail; at++) {
    if (value[at] !== known[at] && value[at] !== known[at + shift] && holdsDrafts(value[at])) return true;
  }
  return false;
}

type Test = (item: unknown, index: number, list: unknown[]) => unknown;

/** A draft's list whose searches look at the records without drafting them; only what is found becomes a draft. */
function quickList(list: unknown[]): unknown[] {
  const found = (at: number) => (at < 0 ? undefined : list[at]);
  const searches: Record<string, (test: Test, self?: unknown) => unknown> = {
    find: (test, self) => found(recordsOf(list).findIndex(test, self)),
    findLast: (test, self) => found(recordsOf(list).findLastIndex(test, self)),
    findIndex: (test, self) => recordsOf(list).findIndex(test, self),
    findLastIndex: (test, self) => recordsOf(list).findLastIndex(test, self),
    some: (test, self) => recordsOf(list).some(test, self),
    every: (test, self) => recordsOf(list).every(test, self),
    filter: (test, self) => {
      const hits: number[] = [];
      recordsOf(list).forEach((item, at, all) => {
        if (test.call(self, item, at, all)) hits.push(at);
      });
      return hits.map((at) => list[at]);
    },
  };
  const quick = new Proxy(list, {
    get(_, name) {
      if (typeof name === "string" && Object.hasOwn(searches, name)) return searches[name];
      const value = Reflect.get(list, name);
      return typeof value === "function" ? value.bind(list) : value;
    },
  });
  quickLists.set(quick, list);
  return quick;
}

/** The draft's own list behind each quick one. */
const quickLists = new WeakMap<object, unknown>();

/** The records of a draft's list as they are: drafts where somebody has read one, else the plain records. */
function recordsOf(list: unknown[]): unknown[] {
  const state = (list as unknown as Record<symbol, { copy?: unknown[]; original?: unknown[] } | undefined>)[draftState];
  return state?.copy ?? state?.original ?? list;
}

const draftState = Symbol.for("__MUTATIVE_PROXY_DRAFT__");
