/**
 * A posting for a person at a screen. The windows of a shop take turns, each with what the one before it booked: the
 * same goods are not sent back twice, nor the same dues collected. "Done" is said only once it is on disk.
 */
import { refused } from "../../shared/refused.ts";
import { inTurn } from "../documents/index.ts";
import { NotSaved, savedOrNothing } from "./allOrNothing.ts";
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
): Promise<Result | typeof notSaved> =>
  inTurn(`postings ${businessId}`, async () => {
    try {
      return await savedOrNothing(() => replayable(key, answersOf<Result>(businessId), post));
    } catch (failure) {
      if (!(failure instanceof NotSaved)) throw failure;
      return notSaved;
    }
  });
