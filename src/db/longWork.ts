/** What takes long is done in pieces, and between two of them all other requests have their turn. */

/**
 * Once is not enough: what waits for the network is followed by the first of these without a look at what else has come.
 */
export async function letOthersIn(): Promise<void> {
  await new Promise<void>((resolve) => setImmediate(resolve));
  await new Promise<void>((resolve) => setImmediate(resolve));
}

/** About as long as a till's request takes. */
const atOnceMs = 5;

/** `items.map(make)`, however many there are. */
export async function mapInPieces<Item, Made>(items: readonly Item[], make: (item: Item) => Made): Promise<Made[]> {
  const made: Made[] = [];
  let began = performance.now();
  for (const item of items) {
    if (performance.now() - began > atOnceMs) {
      await letOthersIn();
      began = performance.now();
    }
    made.push(make(item));
  }
  return made;
}
