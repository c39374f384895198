/** A posting that writes into several books happens whole or not at all. */
import type { Book } from "../documents/index.ts";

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
      book.change(businessId, (draft) => {
        for (const field of Object.keys(after)) if (!(field in before)) delete draft[field as keyof State];
        Object.assign(draft, before, kept);
      });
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
