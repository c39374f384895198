import { useCallback, useRef, useState } from "react";
import { sentenceOf } from "../../../shared/refused.ts";

/**
 * What a form's `onSave` answers: a sentence refuses and is shown, and so does an engine's answer with `success: false`;
 * anything else means it is done.
 */
export type SaveResult = unknown;

const failed = "That did not work. Please try again.";

/** The sentence of an answer that refuses; nothing for one that means it is done. */
export function refusalIn(answer: unknown): string | undefined {
  if (typeof answer === "string") return answer || undefined;
  if (typeof answer !== "object" || !answer || !("success" in answer) || answer.success !== false) return undefined;
  const { error, message } = answer as { error?: unknown; message?: unknown };
  return [message, error].find((text): text is string => typeof text === "string" && text !== "") ?? failed;
}

/** Runs a form's saving once at a time and keeps the sentence why it was refused. */
export function useSaving(): {
  isBusy: boolean;
  error: string | undefined;
  /** For a form that now asks something else. */
  clearError(): void;
  save(action: () => SaveResult): Promise<boolean>;
} {
  const isRunning = useRef(false);
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState<string>();
  const save = useCallback(async (action: () => SaveResult) => {
    if (isRunning.current) return false; // a second tap before the first is done
    isRunning.current = true;
    setBusy(true);
    setError(undefined);
    try {
      const refusal = refusalIn(await action());
      if (!refusal) return true;
      setError(refusal);
    } catch (failure) {
      setError(sentenceOf(failure));
    } finally {
      isRunning.current = false;
      setBusy(false);
    }
    return false;
  }, []);
  const clearError = useCallback(() => setError(undefined), []);
  return { isBusy, error, clearError, save };
}
