import { useEffect, useState } from "react";

/** The display alone on the screen, as far as the browser allows. Leaving the full screen leaves this as well. */
export function useWall(): [isWall: boolean, setWall: (isWall: boolean) => void] {
  const [isWall, setWall] = useState(false);
  useEffect(() => {
    if (!isWall) return;
    const left = () => !document.fullscreenElement && setWall(false);
    const escaped = ({ key }: KeyboardEvent) => key === "Escape" && !document.fullscreenElement && setWall(false);
    document.documentElement.requestFullscreen?.().catch(() => undefined);
    document.addEventListener("fullscreenchange", left);
    document.addEventListener("keydown", escaped);
    return () => {
      document.removeEventListener("fullscreenchange", left);
      document.removeEventListener("keydown", escaped);
      if (document.fullscreenElement) document.exitFullscreen().catch(() => undefined);
    };
  }, [isWall]);
  useLitScreen(isWall);
  return [isWall, setWall];
}

/** A display that goes dark would have to be woken with wet hands. */
function useLitScreen(isOn: boolean): void {
  useEffect(() => {
    if (!isOn) return;
    let lock: WakeLockSentinel | undefined;
    let isOver = false;
    // The browser lets go of it whenever the page is out of sight. A page from a plain http address has none.
    const hold = async () => {
      if (document.visibilityState !== "visible") return;
      lock = await navigator.wakeLock?.request("screen").catch(() => undefined);
      if (isOver) void lock?.release();
    };
    void hold();
    document.addEventListener("visibilitychange", hold);
    return () => {
      isOver = true;
      document.removeEventListener("visibilitychange", hold);
      void lock?.release();
    };
  }, [isOn]);
}
