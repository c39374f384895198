/** Copies of the supplier and payroll books: their lists join by id, whichever device each record comes from. */
import { listOf } from "../../../shared/lists.ts";
import type { MirroredBook } from "../types.ts";
import { heldOf, type JoinedBooks } from "./lists.ts";
import { isGone, type NewMarks, own } from "./marks.ts";
import { findById, isSame, laterRecord, type Rec, withoutRecords, withRecords } from "./records.ts";

export const mirrors = ["rawMaterialState", "staffPayrollState"] as const;
export type MirrorName = (typeof mirrors)[number];

/** "rawMaterialState.payments" is a list of the suppliers' book; whatever else the book has goes by its name alone. */
export function mirrorOf(list: string): { name: MirrorName; field: string } | undefined {
  const name = mirrors.find((each) => list.startsWith(each));
  return name && { name, field: list.slice(name.length + 1) };
}

export function joinMirror(
  joined: JoinedBooks,
  name: MirrorName,
  arrived: MirroredBook | null | undefined,
  marks: NewMarks | undefined,
  unsent?: Record<string, string>,
): void {
  const { state } = joined;
  if (!arrived && !(marks && state[name])) return;
  const book: MirroredBook = { ...state[name] };
  for (const field of new Set([...Object.keys(book), ...Object.keys(arrived ?? {})])) {
    if (field === "__proto__") continue;
    const ours = book[field];
    const theirs = arrived?.[field];
    if (hasRecords(ours) || hasRecords(theirs)) {
      const kept = withoutRecords(listOf<Rec>(ours), (record) => isGone(state, name, record));
      const news = listOf<Rec>(theirs).flatMap((record) => {
        if (!record?.id || isGone(state, name, record)) return [];
        const key = `${name}.${field}/${record.id}`;
        const there = findById(kept, record.id);
        const device = unsent && { isUnsent: own(unsent, key) !== undefined };
        const next = there ? heldOf(there, record, laterRecord, device) : record;
        if (!isSame(next, record)) joined.corrected.push(key);
        if (there && isSame(next, there)) return [];
        joined.changed.push(key);
        return [next];
      });
      book[field] = withRecords(kept, news);
    } else if (theirs !== undefined) {
      // Running numbers only grow.
      const next = typeof theirs === "number" && typeof ours === "number" ? Math.max(theirs, ours) : theirs;
      if (isSame(next, ours)) continue;
      book[field] = next;
      joined.changed.push(`${name}/${field}`);
    }
  }
  state[name] = book;
}

export const hasRecords = (value: unknown): value is Rec[] =>
  Array.isArray(value) && value.length > 0 && value.every((entry) => typeof entry?.id === "string");
