/** Records that were stored before a field was added get its value; those that lack nothing stay the same objects. */
export function withOlder<T extends object>(records: T[], older: Partial<T> = {}): T[] {
  const fields = Object.entries(older) as [keyof T, unknown][];
  const isOld = (record: T) => fields.some(([field]) => record[field] === undefined);
  const completed = (record: T): T => {
    const missing = fields.filter(([field]) => record[field] === undefined);
    return { ...record, ...Object.fromEntries(missing) };
  };
  return records.some(isOld) ? records.map((record) => (isOld(record) ? completed(record) : record)) : records;
}
