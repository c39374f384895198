/**
 * A posting for a person at a screen. The windows of a shop take turns, each with what the one before it booked: the
 * same goods are not sent back twice, nor the same dues collected. "Done" is said only once it is on disk.
 */
import { type Refusal, Refused, refused } from "../../shared/refused.ts";
import { inTurn } from "../documents/index.ts";
import { allOrNothing, NotSaved, savedOrNothing } from "./allOrNothing.ts";
import { answersOf } from "./answersBook.ts";
import { replayable } from "./replayable.ts";

const notSaved = refused(
  "NOT_SAVED",
  "Nothing was booked: this device could not save it. Make some room, then try again.",
);

/** The key, such as the one that `FormDialog` gives, books once: a second press gets the first answer. */
export const bookAndSave = <Result extends { success: boolean }>(
  businessId: string,
  key: string | undefined,
  post: () => Result,
): Promise<Result | Refusal> =>
  inTurn(`postings ${businessId}`, async () => {
    try {
      return await savedOrNothing(() =>
        replayable(key, answersOf<Result | Refusal>(businessId), () => outcomeOf(post)),
      );
    } catch (failure) {
      if (!(failure instanceof NotSaved)) throw failure;
      return notSaved;
    }
  });

/** An engine may throw its refusal half way. It has booked nothing then, and the screen gets an answer like any other. */
function outcomeOf<Result>(post: () => Result): Result | Refusal {
  try {
    return allOrNothing(post);
  } catch (failure) {
    if (failure instanceof Refused) return refused(failure.code, failure.message);
    throw failure;
  }
}
