/**
 * Word that one screen leaves for the next: it is taken once. A screen that React mounts twice in a row, as it does
 * while developing, hears the same both times.
 */
export function takenOnce<T>(take: (businessId: string) => T | undefined): (businessId: string) => T | undefined {
  let last: { businessId: string; word: T } | undefined;
  return (businessId) => {
    const word = take(businessId);
    if (word === undefined) return last?.businessId === businessId ? last.word : undefined;
    const taken = { businessId, word };
    last = taken;
    setTimeout(() => {
      if (last === taken) last = undefined;
    }, 0);
    return word;
  };
}
