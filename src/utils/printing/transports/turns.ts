/** One slip after the other on each printer: two at once would mix on the paper, or the second would be refused. */
import { PrintFailure, within } from "./failure.ts";

const lastJob = new Map<string, Promise<unknown>>();

/** Every way to a printer has shorter limits of its own; this one keeps a lost answer from holding up the next bill. */
const longestJobMs = 90_000;

export async function inTurn<T>(printer: string, job: () => Promise<T>): Promise<T> {
  const before = lastJob.get(printer) ?? Promise.resolve();
  const limited = () =>
    within(
      longestJobMs,
      job(),
      new PrintFailure("The printer is not answering. Check the paper, then print again.", "maybe"),
    );
  const mine = before.then(limited, limited);
  lastJob.set(printer, mine);
  try {
    return await mine;
  } finally {
    if (lastJob.get(printer) === mine) lastJob.delete(printer);
  }
}
