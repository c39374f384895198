import { roundPaise } from "../../shared/money.ts";
import type { DukanState } from "./types.ts";

/** Puts cash in the drawer or takes it out, unless the record is older than the clearance that emptied it. */
export function moveDrawer(books: DukanState, change: number, recordTime: string): DukanState {
  const isCleared = !!books.gallaClearedAtIso && recordTime <= books.gallaClearedAtIso;
  if (isCleared || change === 0) return books;
  return { ...books, openingCash: Math.max(0, roundPaise(books.openingCash + change)) };
}
