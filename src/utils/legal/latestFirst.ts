/** By an ISO time, as text: a long list is in order before anybody waits. Records of one moment keep their order. */
export const latestFirst = <T>(records: readonly T[], timeOf: (record: T) => string): T[] =>
  records.toSorted((a, b) => {
    const first = timeOf(a);
    const second = timeOf(b);
    return first === second ? 0 : first < second ? 1 : -1;
  });
