/** Who wants to hear of something, in the order in which they asked. One that fails keeps nobody else from hearing. */
export interface Listeners<Event> {
  /** Answers the way to stop listening. */
  add(listener: (event: Event) => void): () => void;
  tell(event: Event): void;
}

/** `failure` is written before the error of a listener that throws. */
export function listeners<Event>(failure = "A listener failed"): Listeners<Event> {
  const all = new Set<(event: Event) => void>();
  return {
    add: (listener) => {
      all.add(listener);
      return () => void all.delete(listener);
    },
    tell: (event) => {
      for (const listener of [...all]) {
        try {
          listener(event);
        } catch (error) {
          console.error(failure, error);
        }
      }
    },
  };
}
