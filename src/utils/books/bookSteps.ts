import { prepend } from "../../shared/lists.ts";
import type { Book } from "../documents/index.ts";

/** One step of a book: from its present state to the next, and what the caller wants to know of it. */
export type Step<State, Result> = (state: State) => readonly [after: State, result: Result];

/** Takes a step and saves what it changed. A step that throws or answers the same state changes nothing. */
export function takeStep<State extends object, Result>(
  book: Book<State>,
  businessId: string,
  step: Step<State, Result>,
): Result {
  const before = book.read(businessId);
  const [after, result] = step(before);
  if (after === before) return result;
  const now = book.read(businessId);
  // A step may have called another one of the same book: only its own changes go in.
  book.advance(businessId, now === before ? after : { ...now, ...changedFields(before, after) });
  return result;
}

/** Only the fields that are new: the store finds what to save by looking for unchanged references. */
function changedFields<State extends object>(before: State, after: State): Partial<State> {
  const fields = Object.entries(after).filter(([field, value]) => before[field as keyof State] !== value);
  return Object.fromEntries(fields) as Partial<State>;
}

/** The state with a line on top of its log. */
export const withLog = <State extends { auditLogs: readonly Log[] }, Log>(state: State, log: Log): State => ({
  ...state,
  auditLogs: prepend(log, state.auditLogs),
});
