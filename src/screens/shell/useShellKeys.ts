import { useEffect, useLayoutEffect, useRef } from "react";
import { raiseEvent } from "../../shared/events.ts";
import { ANDROID_BACK_EVENT, registerAndroidBackHandler } from "../../utils/platform.ts";
import { guardBrowserBack } from "./browserBack.ts";

interface ShellKeys {
  /** F2 at any place; absent for staff without billing. */
  onQuickBill?: (() => void) | undefined;
  /** Ctrl or Cmd with K or "/". */
  onPalette(): void;
  /** The phone's back button; answers whether the press was used. */
  onBack(): boolean;
}

/** A dialog of the open screen closes first, by the key that closes it anyway; one that is saving stays. */
function closeUppermostDialog(): boolean {
  const dialogs = document.querySelectorAll(".mantine-Modal-content, .mantine-Drawer-content");
  dialogs[dialogs.length - 1]?.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape", bubbles: true }));
  return dialogs.length > 0;
}

export function useShellKeys(keys: ShellKeys): void {
  const latest = useRef(keys);
  useEffect(() => {
    latest.current = keys;
  });

  // From the first picture on: on a slow counter PC somebody presses F2 before the browser is done with painting it.
  useLayoutEffect(() => {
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
    return () => window.removeEventListener("keydown", onKey);
  }, []);

  useEffect(() => {
    let isUsed = false;
    const stopBack = registerAndroidBackHandler(() => {
      isUsed = closeUppermostDialog() || latest.current.onBack();
      return isUsed;
    });
    const stopGuard = guardBrowserBack(() => {
      raiseEvent(ANDROID_BACK_EVENT);
      return isUsed;
    });
    return () => {
      stopBack();
      stopGuard();
    };
  }, []);
}
