import { useEffect, useRef, useState } from "react";

/** Gives the focus back to what opened a layer when its host simply removes it. */
export function useFocusBack(): void {
  const [opener] = useState(() => (typeof document === "undefined" ? null : document.activeElement));
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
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
}
