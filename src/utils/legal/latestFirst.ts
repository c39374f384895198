/** By an ISO time, as text: a long list is in order before anybody waits. Records of one moment keep their order. */
export const latestFirst = <T>(records: readonly T[], timeOf: (record: T) => string): T[] =>
  records.toSorted((a, b) => {
    const [first, second] = [timeOf(a), timeOf(b)];
    return first === second ? 0 : first < second ? 1 : -1;
  });
