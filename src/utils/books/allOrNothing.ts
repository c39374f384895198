/** A posting that writes into several books happens whole or not at all. */
import { type Book, takeBack, whenSaved } from "../documents/index.ts";

/** A store that can keep its present state; what it answers puts that state back. */
export type KeepState = () => () => void;

/**
 * A business's document as one of the stores. Fields named in `except` stay as the failed attempt left them, such as
 * an audit list, or a counter whose numbers may have been printed.
 */
export const stateOf =
  <State extends object>(book: Book<State>, businessId: string, except: readonly (keyof State)[] = []): KeepState =>
  () => {
    const before = book.read(businessId);
    return () => {
      const after = book.read(businessId);
      if (after === before) return;
      const kept = Object.fromEntries(except.map((field) => [field, after[field]]));
      book.advance(businessId, except.length > 0 ? { ...before, ...kept } : before);
    };
  };

/** Runs the posting. When it throws, every store is as before, the last one first, and the error goes on to the caller. */
export function allOrNothing<Result>(stores: readonly KeepState[], post: () => Result): Result {
  const waysBack = stores.map((keep) => keep());
  try {
    return post();
  } catch (error) {
    for (const putBack of waysBack.reverse()) putBack();
    throw error;
  }
}

/** Thrown where the device has no room for a posting; the message is for whoever stands at the counter. */
export class NotSaved extends Error {}

/**
 * Runs a posting that people are told of only once it is on disk. When it cannot be saved, what it changed is taken
 * back, and nothing else that happened meanwhile.
 */
export async function savedOrNothing<Result>(
  // biome-ignore lint/suspicious/noExplicitAny: books of every kind take part in one posting
  books: readonly Book<any>[],
  businessId: string,
  post: () => Result,
): Promise<Result> {
  const before = books.map((book) => book.read(businessId));
  const result = post();
  const after = books.map((book) => book.read(businessId));
  const outcome = await whenSaved();
  if (outcome.saved) return result;
  for (const [at, book] of books.entries()) {
    book.advance(businessId, takeBack(before[at], after[at], book.read(businessId)));
  }
  throw new NotSaved(outcome.reason);
}
