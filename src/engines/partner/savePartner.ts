/**
 * A change for a person at a screen. The windows of a device take turns, so that each starts from what the one before it
 * did, and "saved" is said only once it is on disk.
 */
import { refused } from "../../shared/refused.ts";
import { RESTAURANT_SESSION_KEY } from "../../utils/authSession.ts";
import { NotSaved, savedOrNothing } from "../../utils/books/allOrNothing.ts";
import { inTurn } from "../../utils/documents/index.ts";
import { safeStorage } from "../../utils/safeStorage.ts";

const notSaved = refused(
  "NOT_SAVED",
  "Nothing was changed: this device could not save it. Make some room, then try again.",
);

export const savePartner = <Result>(post: () => Result): Promise<Result | typeof notSaved> =>
  inTurn("partner outlets", async () => {
    const session = safeStorage.getItem(RESTAURANT_SESSION_KEY);
    try {
      return await savedOrNothing(post);
    } catch (failure) {
      if (!(failure instanceof NotSaved)) throw failure;
      // Nobody stays signed in with an account that was not kept.
      if (session) safeStorage.setItem(RESTAURANT_SESSION_KEY, session);
      else safeStorage.removeItem(RESTAURANT_SESSION_KEY);
      return notSaved;
    }
  });
