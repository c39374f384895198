import { useCallback, useEffect, useRef, useState } from "react";

/** One request at a time: busy while it runs, and the sentence to show when it fails. Typed values stay untouched. */
export function useRequest() {
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState("");
  const isRunning = useRef(false);
  const isOpen = useRef(true);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);

  const run = useCallback(async (request: () => Promise<void>) => {
    // A second Enter, faster than the redraw, must not send the form again.
    if (isRunning.current) return;
    isRunning.current = true;
    setError("");
    setBusy(true);
    try {
      await request();
    } catch (failure) {
      if (isOpen.current) setError(failure instanceof Error ? failure.message : String(failure));
    } finally {
      isRunning.current = false;
      if (isOpen.current) setBusy(false);
    }
  }, []);

  return { isBusy, error, setError, run };
}
