import { useCallback } from "react";
import { sentenceOf } from "../../shared/refused.ts";
import { useToast } from "../../ui/kit/hooks/useToast.ts";
import { restSpot } from "../../ui/kit/layers/restSpot.ts";

/** Does one step and says what came of it. Answers whether it was done; the engines' refusals are said as they come. */
export type Step = <Answer>(step: () => Answer, said?: string | ((answer: Answer) => string)) => boolean;

export function useSteps(): Step {
  const toast = useToast(4000, "legal");
  return useCallback(
    (step, said) => {
      // The key of the next step, or the next record, comes under the finger.
      restSpot();
      try {
        const answer = step();
        const words = typeof said === "function" ? said(answer) : said;
        if (words) toast.success(words);
        return true;
      } catch (error) {
        toast.error(sentenceOf(error));
        return false;
      }
    },
    [toast],
  );
}
