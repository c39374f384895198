import { detectRuntimePlatform } from "../../utils/platform.ts";

/**
 * In a phone's browser the back gesture would leave the shop in the middle of an order. One entry of the history stands
 * in its way, and `press` does what the phone's back button does. Where nothing was left to close or to go back to, it
 * answers false, and the next gesture leaves. The entry comes with a tap, since browsers skip those that none has made.
 */
export function guardBrowserBack(press: () => boolean): () => void {
  const isPhone = window.matchMedia?.("(pointer: coarse)").matches;
  if (!isPhone || detectRuntimePlatform() !== "WEB_BROWSER") return () => undefined;

  let isGuarded = false;
  const guard = () => {
    if (!window.history.state?.isBackGuard) window.history.pushState({ isBackGuard: true }, "");
    isGuarded = true;
  };
  const onPop = () => {
    if (!isGuarded || window.history.state?.isBackGuard) return;
    isGuarded = false;
    if (press()) guard();
  };
  window.addEventListener("click", guard, true);
  window.addEventListener("popstate", onPop);
  return () => {
    window.removeEventListener("click", guard, true);
    window.removeEventListener("popstate", onPop);
  };
}
