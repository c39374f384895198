import { useCallback, useRef, useState } from "react";

const step = 20;

/** How many of a long list's cards to draw: the next ones follow when the end of those before comes into sight. */
export function useGrowingList(): { count: number; end: (element: HTMLElement | null) => void } {
  const [count, setCount] = useState(step);
  const observer = useRef<IntersectionObserver>(undefined);
  const end = useCallback((element: HTMLElement | null) => {
    observer.current?.disconnect();
    if (!element || !globalThis.IntersectionObserver) return;
    observer.current = new IntersectionObserver(([mark]) => {
      if (mark?.isIntersecting) setCount((old) => old + step);
    });
    observer.current.observe(element);
  }, []);
  return { count, end };
}
