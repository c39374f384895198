/** Lets a suite try out what real people use, and leaves it as it was. */
import { keepSamples } from "../../utils/documents/index.ts";
import { safeStorage } from "../../utils/safeStorage.ts";

/** An engine, or whatever else holds state: copies it and answers the way to put it back. */
export interface KeepsState {
  keepState(): () => void;
}

let running: Promise<unknown> = Promise.resolve();
let isCaseOfAnother = false;

/**
 * Runs with the engines as they are and puts all of them back at the end, also after an error, and with them every book
 * of the sample businesses. Only one run is under way
 * in the page: a second start waits, or it would take the first one's inventions for what to put back.
 */
export async function withStatePutBack<Result>(
  engines: readonly KeepsState[],
  run: () => Result | Promise<Result>,
): Promise<Result> {
  const now = async () => {
    const putBack = [keepSamples(), ...engines.map((engine) => engine.keepState())];
    try {
      return await run();
    } finally {
      for (const restore of putBack.reverse()) restore();
    }
  };
  if (isCaseOfAnother) return now();
  const mine = running.then(now, now);
  running = mine.catch(() => undefined);
  return mine;
}

/** A suite that runs as a case of another belongs to that run and does not wait for it. */
export function asCase<Result>(start: () => Result): Result {
  const before = isCaseOfAnother;
  isCaseOfAnother = true;
  try {
    return start();
  } finally {
    isCaseOfAnother = before;
  }
}

/** Texts of the page's store under these keys, such as a visitor's choice about cookies. */
export const storedTexts = (...keys: string[]): KeepsState => ({
  keepState: () => {
    const texts = keys.map((key) => [key, safeStorage.getItem(key)] as const);
    return () => {
      for (const [key, text] of texts) text === null ? safeStorage.removeItem(key) : safeStorage.setItem(key, text);
    };
  },
});
