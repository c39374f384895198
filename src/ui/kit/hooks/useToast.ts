/** One toaster for the whole page: any screen, and anything that raises "quenvo:toast", speaks through it. */
import { useMemo, useSyncExternalStore } from "react";

export type ToastTone = "success" | "error" | "warning" | "info";

export interface ToastMessage {
  id: number;
  text: string;
  tone: ToastTone;
  /** How long it stays; it waits while the pointer rests on it. */
  ms: number;
  /** A newer message of the same screen takes its place. */
  place?: string | undefined;
}

const mostAtOnce = 3;
let messages: readonly ToastMessage[] = [];
let lastId = 0;
const listeners = new Set<() => void>();

function put(next: readonly ToastMessage[]): void {
  messages = next;
  for (const listener of listeners) listener();
}

/** Shows a message; the same text shown again starts anew instead of standing twice. */
export function showToast(text: string, tone: ToastTone = "info", ms = 3500, place?: string): void {
  if (!text) return;
  lastId += 1;
  const others = messages.filter((shown) => shown.text !== text && !(place && shown.place === place));
  put([...others, { id: lastId, text, tone, ms, place }].slice(-mostAtOnce));
}

export function hideToast(id: number): void {
  put(messages.filter((shown) => shown.id !== id));
}

export const useToastMessages = (): readonly ToastMessage[] =>
  useSyncExternalStore(
    (changed) => {
      listeners.add(changed);
      return () => listeners.delete(changed);
    },
    () => messages,
  );

export interface Toasts {
  success(text: string): void;
  error(text: string): void;
  warning(text: string): void;
  info(text: string): void;
}

/**
 * `const toast = useToast()`; `toast.success("Bill saved")`. The operations keep their identity.
 * With a `place` a message replaces the one that the screen showed before.
 */
export function useToast(ms = 3500, place?: string): Toasts {
  return useMemo(() => {
    const say = (tone: ToastTone) => (text: string) => showToast(text, tone, ms, place);
    return { success: say("success"), error: say("error"), warning: say("warning"), info: say("info") };
  }, [ms, place]);
}
