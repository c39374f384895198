import { useEffect, useState } from "react";

/** True once the first figures are on the screen and the browser has nothing better to do. */
export function useAfterPaint(): boolean {
  const [isPainted, setPainted] = useState(false);
  useEffect(() => {
    const show = () => setPainted(true);
    if (typeof requestIdleCallback === "undefined") {
      const timer = setTimeout(show, 50);
      return () => clearTimeout(timer);
    }
    const handle = requestIdleCallback(show, { timeout: 500 });
    return () => cancelIdleCallback(handle);
  }, []);
  return isPainted;
}
