import { useEffect, useRef, useState } from "react";
import { restSpot } from "../layers/restSpot.ts";
import { keepPlace, leavingMs } from "../lists/keepPlace.ts";

/** Each open layer with what had the focus before it, and before the layers that led to it. */
const openLayers = new Map<number, readonly (Element | null)[]>();
let lastLayer = 0;

/**
 * Keeps the layers over a screen in order: answers whether this one lies on top, since Esc is heard by all of them and
 * must close only that one. Gives the focus back to what opened the layer when its host simply removes it.
 */
export function useLayer(isOpen: boolean): () => boolean {
  // Numbered while drawing: an outer layer is drawn before the one inside it.
  const [layer] = useState(() => ++lastLayer);
  // A layer may take the place of the one that asked for the PIN; the row that began it all is then further back.
  const [openers] = useState(() =>
    typeof document === "undefined" ? [] : [document.activeElement, ...(openLayers.get(uppermost()) ?? [])],
  );
  const [goBack] = useState(() => (typeof document === "undefined" ? () => {} : keepPlace(document.activeElement)));
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  useEffect(() => {
    if (!isOpen) return;
    openLayers.set(layer, openers);
    // The tap that opened it may be the first of two: on a phone the second one would book what the layer proposes.
    restSpot();
    return () => {
      openLayers.delete(layer);
      // As it may be when the layer closes, over what lay beneath.
      restSpot();
    };
  }, [isOpen, layer, openers]);

  useEffect(() => {
    clearTimeout(timer.current);
    return () => {
      // Afterwards, since the layer's own focus trap still holds it now.
      timer.current = setTimeout(() => {
        const isFree = !document.activeElement || document.activeElement === document.body;
        const opener = openers.find((element) => element?.isConnected && element !== document.body);
        if (isFree && opener instanceof HTMLElement) opener.focus({ preventScroll: true });
        // What was agreed to in the layer may take the opener away, now or when it is stored.
        goBack();
        setTimeout(goBack, leavingMs);
      });
    };
  }, [openers, goBack]);

  return () => layer === uppermost();
}

const uppermost = (): number => Math.max(...openLayers.keys());
