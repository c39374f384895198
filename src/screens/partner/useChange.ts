import { useCallback } from "react";
import { sentenceOf } from "../../shared/refused.ts";
import { refusalIn } from "../../ui/kit/hooks/useSaving.ts";
import { useToast } from "../../ui/kit/hooks/useToast.ts";

type Save = (change: () => unknown) => Promise<unknown>;

/**
 * For keys that change one record at a tap: answers whether it is done and on disk. A refusal is said in the engine's own
 * words, because a key that does nothing looks as if it had.
 */
export function useChange(save: Save): (change: () => unknown) => Promise<boolean> {
  const { error: say } = useToast(6000, "partner");
  return useCallback(
    async (change) => {
      try {
        const refusal = refusalIn(await save(change));
        if (refusal) say(refusal);
        return !refusal;
      } catch (failure) {
        say(sentenceOf(failure));
        return false;
      }
    },
    [save, say],
  );
}
