import { useCallback, useEffect, useRef, useState } from "react";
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

/** After a move to another view the next Tab leads into it, unless the view has taken the keyboard itself. */
export function useViewFocus(view: string) {
  const main = useRef<HTMLElement>(null);
  const shown = useRef(view);
  useEffect(() => {
    if (shown.current === view) return;
    shown.current = view;
    if (!main.current?.contains(document.activeElement)) main.current?.focus({ preventScroll: true });
  }, [view]);
  return main;
}
