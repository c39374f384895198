/** Looks through years of records without holding up the typing: the first hits stand at once, the rest follow. */
import { useEffect, useMemo, useReducer, useRef } from "react";

const sliceMs = 8;
const rowsPerLook = 256;

type Matches<T> = (record: T) => boolean;

export function useFound<T>(records: readonly T[], matches: Matches<T> | undefined): readonly T[] {
  const search = useMemo(() => (matches ? new Search(records, matches) : undefined), [records, matches]);
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    if (!search || search.isDone) return;
    const timer = setInterval(() => {
      search.look();
      redraw();
      if (search.isDone) clearInterval(timer);
    });
    return () => clearInterval(timer);
  }, [search]);

  // A bill rung up meanwhile starts the search anew; until it is through, the list keeps its length and its place.
  const whole = useRef<Search<T>>(undefined);
  if (!search) return records;
  if (search.isDone) whole.current = search;
  return whole.current?.matches === matches ? whole.current!.found : search.found;
}

class Search<T> {
  found: readonly T[] = [];
  private at = 0;

  constructor(
    private readonly records: readonly T[],
    readonly matches: Matches<T>,
  ) {
    this.look();
  }

  get isDone(): boolean {
    return this.at >= this.records.length;
  }

  look(): void {
    const until = performance.now() + sliceMs;
    const hits: T[] = [];
    do {
      const end = Math.min(this.at + rowsPerLook, this.records.length);
      for (; this.at < end; this.at++) {
        const record = this.records[this.at]!;
        if (this.matches(record)) hits.push(record);
      }
    } while (!this.isDone && performance.now() < until);
    if (hits.length) this.found = this.found.concat(hits);
  }
}
