import { useCallback, useMemo } from "react";
import { whenSaved } from "../../utils/documents/index.ts";
import { type Toasts, useToast } from "../kit/hooks/useToast.ts";

/** `const say = useSavedToast()`; `say("Dish added")` speaks once the books are saved, and else says that they are not. */
export function useSavedToast(ms = 3500, place?: string): (text: string) => Promise<void> {
  const toast = useToast(ms, place);
  return useCallback(
    async (text: string) => {
      const { saved } = await whenSaved();
      if (saved) toast.success(text);
      else toast.warning(`${text} Par abhi is device par save nahi hua.`);
    },
    [toast],
  );
}

/** `useToast` for a screen whose every success is something written down. */
export function useSavedToasts(ms?: number, place?: string): Toasts {
  const toasts = useToast(ms, place);
  const success = useSavedToast(ms, place);
  return useMemo(() => ({ ...toasts, success: (text) => void success(text) }), [toasts, success]);
}
