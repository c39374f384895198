import { useCallback, useEffect, useRef, useState } from "react";
import type { SpecPhase } from "./phases.ts";
import type { SpecSection } from "./texts/section.ts";
import { sectionsOfPhase } from "./texts/sections.ts";

/** The texts of a phase are fetched when it is first opened; until they are there the one before stays in sight. */
export function usePhaseTexts(first: SpecPhase) {
  const [shown, show] = useState<{ phase: SpecPhase; sections: readonly SpecSection[] }>({
    phase: first,
    sections: [],
  });
  const [failure, setFailure] = useState<Error>();
  const wanted = useRef(first);
  const turnTo = useCallback((phase: SpecPhase, turned?: () => void) => {
    wanted.current = phase;
    sectionsOfPhase(phase).then((sections) => {
      if (wanted.current !== phase) return;
      show({ phase, sections });
      turned?.();
    }, setFailure);
  }, []);
  useEffect(() => turnTo(first), [first, turnTo]);
  // The recovery card offers the way back.
  if (failure) throw failure;
  return { ...shown, turnTo };
}
