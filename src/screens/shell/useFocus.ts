import { useCallback, useEffect, useRef, useState } from "react";
import { keepPlace, leavingMs } from "../../ui/kit/lists/keepPlace.ts";
import type { Layer } from "./layout/ShellLayers.tsx";

/** The layer over the shell. When it closes, the keyboard is back where it was. */
export function useLayer() {
  const [layer, setLayer] = useState<Layer>();
  const opener = useRef<Element | null>(null);
  const open = useCallback((name: Layer) => {
    // One layer may follow another; behind both stands what opened the first.
    opener.current ??= document.activeElement;
    setLayer(name);
  }, []);
  const close = useCallback(() => setLayer(undefined), []);

  useEffect(() => {
    if (layer) return;
    if (document.activeElement === document.body) (opener.current as HTMLElement | null)?.focus?.();
    opener.current = null;
  }, [layer]);
  return { layer, open, close };
}

const isAtWork = (key: Element): boolean => key.isConnected && key.matches(":is([aria-busy=true], [data-loading])");

/**
 * After a move to another view, and when somebody has just signed in, the next Tab leads into the view, unless it has
 * taken the keyboard itself. Within the view a key that takes itself away leaves the keyboard beside it.
 */
export function useViewFocus(view: string) {
  const main = useRef<HTMLElement>(null);
  useEffect(() => {
    if (navigator.userActivation?.hasBeenActive && document.activeElement === document.body) {
      main.current?.focus({ preventScroll: true });
    }
  }, []);
  useEffect(() => {
    const keep = ({ target }: MouseEvent) => {
      const key = target instanceof Element && main.current?.contains(target) && target.closest("button");
      if (!key) return;
      const goBack = keepPlace(key);
      // A key that is still saving takes no focus yet.
      const whenDone = () => void setTimeout(() => (isAtWork(key) ? whenDone() : goBack()), leavingMs);
      whenDone();
    };
    document.addEventListener("click", keep, { capture: true });
    return () => document.removeEventListener("click", keep, { capture: true });
  }, []);
  const shown = useRef(view);
  useEffect(() => {
    if (shown.current === view) return;
    shown.current = view;
    if (!main.current?.contains(document.activeElement)) main.current?.focus({ preventScroll: true });
  }, [view]);
  return main;
}
