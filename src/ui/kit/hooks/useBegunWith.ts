import { useEffect, useRef, useState } from "react";

/**
 * A figure as it stood when somebody began to answer it. Screens follow the books, so that what another window does
 * meanwhile would slip in under his hands: the engine refuses that, and `lookAgain` then takes the figure of now.
 */
export function useBegunWith<Figure>(now: Figure): [begunWith: Figure, lookAgain: () => void] {
  const [begunWith, beginWith] = useState(now);
  const latest = useRef(now);
  useEffect(() => {
    latest.current = now;
  });
  return [begunWith, () => beginWith(latest.current)];
}
