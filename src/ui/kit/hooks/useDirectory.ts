import { useEffect, useReducer, useState } from "react";

export interface Listing<C extends object, A> {
  /** What is searched and chosen at present. */
  criteria: C;
  /** Whether anything is typed or chosen: an empty list then says so, instead of inviting the first record. */
  isNarrowed: boolean;
  /** Another choice begins on its first page. */
  choose(changes: Partial<C>): void;
  /** The engine's answer for the present choice and page. */
  answer: A;
  page: number;
  goTo(page: number): void;
  /** Reads again, after a change that raises no event. */
  refresh(): void;
}

/**
 * What a directory looks for, and what its engine finds: `find` is asked at each drawing, so a change made in a dialog
 * over the list shows at once. `updatedEvents` are the window events (with blanks between them) at which it reads again.
 * When the last page loses its last record, the page before it is shown.
 */
export function useDirectory<C extends object, A extends { totalPages?: number }>(
  start: C,
  find: (criteria: C & { page: number }) => A,
  updatedEvents = "",
): Listing<C, A> {
  const [first] = useState(start);
  const [criteria, setCriteria] = useState(start);
  const [wanted, goTo] = useState(1);
  const [, refresh] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    const names = updatedEvents.split(" ").filter(Boolean);
    for (const name of names) window.addEventListener(name, refresh);
    return () => {
      for (const name of names) window.removeEventListener(name, refresh);
    };
  }, [updatedEvents]);

  let page = wanted;
  let answer = find({ ...criteria, page });
  const pages = answer.totalPages ?? 1;
  if (page > Math.max(1, pages)) {
    page = Math.max(1, pages);
    answer = find({ ...criteria, page });
  }
  return {
    criteria,
    isNarrowed: Object.entries(criteria).some(([name, value]) => value !== first[name as keyof C]),
    choose: (changes) => {
      setCriteria((before) => ({ ...before, ...changes }));
      goTo(1);
    },
    answer,
    page,
    goTo,
    refresh,
  };
}
