/**
 * Stops people who try PIN after PIN: four digits are few. Wrong tries are counted for each sign-in name and address,
 * and for each address over all names. A try that is still being checked counts as wrong until it proves right;
 * further ones wait for its outcome, so that 300 requests at once get no more tries than 300 in a row.
 */
import { nowMs } from "../../shared/clock.ts";
import { Refusal, refuse } from "../http/route.ts";

const windowMs = 10 * 60 * 1000;
const failuresPerName = 10;
const failuresPerAddress = 30;

interface Tries {
  limit: number;
  failures: Failure[];
  running: number;
}
interface Failure {
  at: number;
  tried: ReadonlySet<string>;
}
const tries = new Map<string, Tries>();
let waiting: (() => void)[] = [];

/** Runs one try at a secret, which adds the ids of those whose secret it compares; a refusal is a wrong one. */
export async function countingGuesses<T>(
  name: string,
  address: string,
  attempt: (tried: Set<string>) => Promise<T>,
): Promise<T> {
  const tried = new Set<string>();
  const counts = [
    triesOf(JSON.stringify([address, name.toLowerCase()]), failuresPerName),
    triesOf(address, failuresPerAddress),
  ];
  for (;;) {
    for (const count of counts) refuseWhenSpent(count);
    if (counts.every((count) => count.failures.length + count.running < count.limit)) break;
    await new Promise<void>((resolve) => waiting.push(resolve));
  }
  for (const count of counts) count.running++;
  try {
    return await attempt(tried);
  } catch (error) {
    if (error instanceof Refusal) for (const count of counts) count.failures.push({ at: nowMs(), tried });
    throw error;
  } finally {
    for (const count of counts) count.running--;
    const woken = waiting;
    waiting = [];
    for (const wake of woken) wake();
  }
}

function refuseWhenSpent(count: Tries): void {
  count.failures = count.failures.filter(isRecent);
  const [oldest] = count.failures;
  if (oldest === undefined || count.failures.length < count.limit) return;
  const retryAfterSeconds = Math.ceil((oldest.at + windowMs - nowMs()) / 1000);
  const message = "Too many wrong attempts. Please wait a few minutes and try again.";
  refuse(429, "TOO_MANY_ATTEMPTS", message, { retryAfterSeconds });
}

/** A time far ahead comes from a clock that has been set back since. */
const isRecent = ({ at }: Failure): boolean => Math.abs(nowMs() - at) < windowMs;

function triesOf(key: string, limit: number): Tries {
  if (tries.size > 10_000) {
    for (const [each, { failures, running }] of tries) {
      if (running === 0 && !failures.some(isRecent)) tries.delete(each);
    }
  }
  const found = tries.get(key) ?? { limit, failures: [], running: 0 };
  tries.set(key, found);
  return found;
}

/** A new password begins without the old one's wrong tries: whoever forgot it has a queue waiting. */
export function forgiveGuesses(userId: string): void {
  for (const count of tries.values()) {
    // Whoever can set one password must not get more tries at the others from the same address.
    if (count.limit === failuresPerAddress) continue;
    count.failures = count.failures.filter(({ tried }) => !tried.has(userId));
  }
}

/** Tests begin with nobody under suspicion. */
export const forgetGuesses = (): void => tries.clear();
