import { useEffect, useRef } from "react";
import { registerAndroidBackHandler } from "../../utils/platform.ts";

interface ShellKeys {
  /** F2 at any place; absent for staff without billing. */
  onQuickBill?: (() => void) | undefined;
  /** Ctrl or Cmd with K or "/". */
  onPalette(): void;
  /** The phone's back button; answers whether the press was used. */
  onBack(): boolean;
}

export function useShellKeys(keys: ShellKeys): void {
  const latest = useRef(keys);
  useEffect(() => {
    latest.current = keys;
  });

  useEffect(() => {
    const onKey = (event: KeyboardEvent) => {
      if (event.key === "F2") {
        event.preventDefault();
        latest.current.onQuickBill?.();
      } else if ((event.ctrlKey || event.metaKey) && (event.key.toLowerCase() === "k" || event.key === "/")) {
        event.preventDefault();
        latest.current.onPalette();
      }
    };
    window.addEventListener("keydown", onKey);
    const stopBack = registerAndroidBackHandler(() => latest.current.onBack());
    return () => {
      window.removeEventListener("keydown", onKey);
      stopBack();
    };
  }, []);
}
