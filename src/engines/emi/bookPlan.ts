/** Books what concerns a plan, whole or not at all. An engine's refusal is an answer here, too. */
import { type Refusal, Refused, refused } from "../../shared/refused.ts";
import { bookAndSave } from "../../utils/books/bookAndSave.ts";

export const bookPlan = <Answer extends { success: boolean }>(
  businessId: string,
  key: string | undefined,
  post: () => Answer,
): Promise<Answer | Refusal> =>
  bookAndSave(businessId, key, post).catch((failure) => {
    if (failure instanceof Refused) return refused(failure.code, failure.message);
    throw failure;
  });
