/** What a console shows of its engine, and how it acts on it. */

import { useCallback, useEffect, useRef, useState } from "react";
import { sentenceOf } from "../../shared/refused.ts";
import { useClock } from "../../ui/kit/hooks/useClock.ts";
import { refusalIn } from "../../ui/kit/hooks/useSaving.ts";
import { useToast } from "../../ui/kit/hooks/useToast.ts";
import { restSpot } from "../../ui/kit/layers/restSpot.ts";

interface ConsoleOptions {
  /** How often it reads again while somebody looks; without it only after an action. */
  everyMs?: number;
  /** Read anew when this changes: the chosen tenant, the actor. */
  scope?: string;
  /** Stands before the error of a failed read in the browser's log. */
  failed?: string;
}

/**
 * Does one step at a time, says what came of it, and reads again. A refusal and a thrown error are said alike.
 * Answers whether it is done.
 */
export type Act = <Answer>(
  step: () => Answer | Promise<Answer>,
  said?: string | ((answer: Answer) => string),
  refusedAs?: (reason: string) => string,
) => Promise<boolean>;

interface ConsoleState<Picture> {
  /** The last picture that could be read; none until the first one. */
  picture: Picture | undefined;
  isBusy: boolean;
  read(): void;
  act: Act;
}

/**
 * These engines change their records in place, so a picture is never compared with the one before: every read draws
 * anew. Some of their questions also write (a posture records a gauge), which is why nothing is read while drawing.
 */
export function useConsole<Picture>(
  read: () => Picture | Promise<Picture>,
  { everyMs = 0, scope = "", failed = "The console could not be read:" }: ConsoleOptions = {},
): ConsoleState<Picture> {
  const [shown, show] = useState<{ picture: Picture }>();
  const [isBusy, setBusy] = useState(false);
  const now = useClock(everyMs);
  const toast = useToast(4000, "operations-console");
  const latest = useRef({ read, failed, lastRead: 0, isBusy: false });
  useEffect(() => {
    latest.current.read = read;
  });

  const readNow = useCallback(async () => {
    const mine = ++latest.current.lastRead;
    try {
      const picture = await latest.current.read();
      // A slow answer never replaces a newer one.
      if (mine === latest.current.lastRead) show({ picture });
    } catch (error) {
      console.error(latest.current.failed, error);
    }
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the clock and the scope say when, not what
  useEffect(() => void readNow(), [readNow, now, scope]);

  const act: Act = useCallback(
    async (step, said, refusedAs = (reason) => reason) => {
      if (latest.current.isBusy) return false;
      // The key of the next step, or the next record, comes under the finger.
      restSpot();
      latest.current.isBusy = true;
      setBusy(true);
      let refusal: string | undefined;
      try {
        const answer = await step();
        refusal = refusalIn(answer);
        const words = typeof said === "function" ? (refusal ? "" : said(answer)) : said;
        if (!refusal && words) toast.success(words);
      } catch (error) {
        refusal = sentenceOf(error);
      }
      if (refusal) toast.error(refusedAs(refusal));
      latest.current.isBusy = false;
      setBusy(false);
      await readNow();
      return !refusal;
    },
    [readNow, toast],
  );

  return { picture: shown?.picture, isBusy, read: useCallback(() => void readNow(), [readNow]), act };
}
