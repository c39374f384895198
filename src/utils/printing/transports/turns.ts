/** One slip after the other on each printer: two at once would mix on the paper, or the second would be refused. */

const lastJob = new Map<string, Promise<unknown>>();

export async function inTurn<T>(printer: string, job: () => Promise<T>): Promise<T> {
  const before = lastJob.get(printer) ?? Promise.resolve();
  const mine = before.then(job, job);
  lastJob.set(printer, mine);
  try {
    return await mine;
  } finally {
    if (lastJob.get(printer) === mine) lastJob.delete(printer);
  }
}
