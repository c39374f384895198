import { useEffect, useRef, useState } from "react";

const openLayers = new Set<number>();
let lastLayer = 0;

/**
 * Keeps the layers over a screen in order: answers whether this one lies on top, since Esc is heard by all of them and
 * must close only that one. Gives the focus back to what opened the layer when its host simply removes it.
 */
export function useLayer(isOpen: boolean): () => boolean {
  // Numbered while drawing: an outer layer is drawn before the one inside it.
  const [layer] = useState(() => ++lastLayer);
  const [opener] = useState(() => (typeof document === "undefined" ? null : document.activeElement));
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  useEffect(() => {
    if (!isOpen) return;
    openLayers.add(layer);
    return () => void openLayers.delete(layer);
  }, [isOpen, layer]);

  useEffect(() => {
    clearTimeout(timer.current);
    return () => {
      // Afterwards, since the layer's own focus trap still holds it now.
      timer.current = setTimeout(() => {
        const isFree = !document.activeElement || document.activeElement === document.body;
        if (isFree && opener instanceof HTMLElement && opener.isConnected) opener.focus({ preventScroll: true });
      });
    };
  }, [opener]);

  return () => layer === Math.max(...openLayers);
}
