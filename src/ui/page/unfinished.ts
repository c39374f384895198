import { useEffect } from "react";

let begun = 0;

/** While a bill is begun on a screen, nothing that can wait may take the page away. */
export function useUnfinished(isUnfinished: boolean): void {
  useEffect(() => {
    if (!isUnfinished) return undefined;
    begun++;
    return () => {
      begun--;
    };
  }, [isUnfinished]);
}

export const isAnythingUnfinished = (): boolean => begun > 0;
