/** A posting that writes into several books happens whole or not at all. */
import { Refused } from "../../shared/refused.ts";
import { changesOf, takingBack, whenSaved } from "../documents/index.ts";

/**
 * Runs the posting. When it throws, every book is as before, whichever it wrote in, and the error goes on to the caller.
 * What a book names in `afterFailure` stays, such as a counter whose numbers may have been printed.
 */
export const allOrNothing = <Result>(post: () => Result): Result => changesOf(post, "keepFields")[0];

/** Thrown where the device has no room for a posting; the message is for whoever stands at the counter. */
export class NotSaved extends Refused {
  constructor(reason: string) {
    super("NOT_SAVED", reason);
  }
}

/**
 * Runs a posting that people are told of only once it is on disk. When it cannot be saved, what it changed is taken
 * back, and nothing else that happened meanwhile.
 */
export async function savedOrNothing<Result>(post: () => Result): Promise<Result> {
  const [result, changes] = changesOf(post, "putAllBack");
  const takeBack = takingBack(changes);
  const outcome = await whenSaved();
  if (outcome.saved) return result;
  takeBack();
  throw new NotSaved(outcome.reason);
}
