/** Who wants to hear of something, in the order in which they asked. One that fails keeps nobody else from hearing. */
export interface Listeners<Event> {
  /** Answers the way to stop listening. */
  add(listener: (event: Event) => void): () => void;
  tell(event: Event): void;
}

export function listeners<Event>(): Listeners<Event> {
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
          console.error("A listener failed", error);
        }
      }
    },
  };
}
