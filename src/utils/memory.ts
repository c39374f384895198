/** The state of an engine whose records live in memory and end with the page or the process. */
export interface Memory<State extends object> {
  /** Read it anew each time: after `keepState` or `beginAnew` it is another object. */
  now: State;
  /** Copies the state and answers the way to put it back, for suites that try out what real people use. */
  keepState(): () => void;
  beginAnew(): void;
}

export function memoryOf<State extends object>(begin: () => State): Memory<State> {
  const memory: Memory<State> = {
    now: begin(),
    keepState: () => {
      // One copy of the whole: a record that stands in two lists stays one record.
      const copy = structuredClone(memory.now);
      return () => {
        memory.now = copy;
      };
    },
    beginAnew: () => {
      memory.now = begin();
    },
  };
  return memory;
}
