import { useDeferredValue, useSyncExternalStore } from "react";
import { allBooks } from "../../../engines/allBooks.ts";

let revision = 0;
const subscribe = (changed: () => void): (() => void) => {
  const count = () => {
    revision++;
    changed();
  };
  const stops = allBooks().map(({ book }) => book.subscribe(count));
  return () => {
    for (const stop of stops) stop();
  };
};

/** Another number after each change of any book, also by another window. What is worked out from it may take a moment. */
export const useBooksRevision = (): number => useDeferredValue(useSyncExternalStore(subscribe, () => revision));
