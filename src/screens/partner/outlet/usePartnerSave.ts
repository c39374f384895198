import { useCallback, useState } from "react";
import { savePartner } from "../../../engines/partner/savePartner.ts";
import { useSaving } from "../../../ui/kit/hooks/useSaving.ts";

export interface PartnerSave {
  isBusy: boolean;
  /** Why the last try was refused, in the engine's own words. */
  error: string | undefined;
  /** What the last try did. */
  done: string;
  say(done: string): void;
  /** Answers whether it is on disk; only then `done` is said. */
  save(change: () => unknown, done: string): Promise<boolean>;
}

/** One change of an outlet at a time, with what became of it. Screens follow the outlet itself, not the answer. */
export function usePartnerSave(): PartnerSave {
  const { isBusy, error, save: saveOnce, clearError } = useSaving();
  const [done, setDone] = useState("");
  const say = useCallback(
    (text: string) => {
      clearError();
      setDone(text);
    },
    [clearError],
  );
  const save = useCallback(
    async (change: () => unknown, text: string) => {
      setDone("");
      const isSaved = await saveOnce(() => savePartner(change));
      if (isSaved) setDone(text);
      return isSaved;
    },
    [saveOnce],
  );
  return { isBusy, error, done, say, save };
}
