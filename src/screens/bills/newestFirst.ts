/**
 * Joins lists by time, newest first. Times are ISO texts, which sort as they stand. The books keep their lists in this
 * order but for a few restored records, so that mostly one pass is enough, and a list on its own stays the same object.
 */
export function newestFirst<T>(lists: readonly (readonly T[])[], timeOf: (record: T) => string): readonly T[] {
  return lists.map((list) => sorted(list, timeOf)).reduce((a, b) => merged(a, b, timeOf));
}

function sorted<T>(list: readonly T[], timeOf: (record: T) => string): readonly T[] {
  const isInOrder = list.every((record, at) => at === 0 || timeOf(list[at - 1]!) >= timeOf(record));
  if (isInOrder) return list;
  return list.toSorted((a, b) => (timeOf(a) < timeOf(b) ? 1 : timeOf(a) > timeOf(b) ? -1 : 0));
}

function merged<T>(a: readonly T[], b: readonly T[], timeOf: (record: T) => string): readonly T[] {
  if (!a.length || !b.length) return a.length ? a : b;
  const all: T[] = [];
  let inA = 0;
  let inB = 0;
  while (inA < a.length && inB < b.length) {
    all.push(timeOf(a[inA]!) >= timeOf(b[inB]!) ? a[inA++]! : b[inB++]!);
  }
  return all.concat(a.slice(inA), b.slice(inB));
}
