import { useEffect, useState } from "react";

/**
 * True once the first figures are on the screen and the browser has nothing better to do. Code that the next tap may
 * need is fetched then too.
 */
export function useAfterPaint(fetchNext: () => Promise<unknown>): boolean {
  const [isPainted, setPainted] = useState(false);
  useEffect(() => {
    const goOn = () => {
      setPainted(true);
      // Without a network the tap itself tries again.
      void fetchNext().catch(() => undefined);
    };
    if (typeof requestIdleCallback === "undefined") {
      const timer = setTimeout(goOn, 50);
      return () => clearTimeout(timer);
    }
    const handle = requestIdleCallback(goOn, { timeout: 500 });
    return () => cancelIdleCallback(handle);
  }, [fetchNext]);
  return isPainted;
}
