import { useCallback, useEffect, useState } from "react";

interface SiteStep {
  route: string;
  /** How many pages of the site lie before it in the browser's history. */
  depth: number;
}

const present = (): SiteStep | undefined => window.history.state?.diningStep;

/**
 * The site's open page. The pages have no addresses of their own, and the browser's Back and Forward walk through them all
 * the same; when the site is closed its steps are taken back, or Back would seem dead in the shop.
 */
export function useSiteRoute(initialRoute: string): [route: string, navigate: (route: string) => void] {
  const [route, setRoute] = useState(initialRoute);
  useEffect(() => {
    const follow = () => setRoute(present()?.route ?? initialRoute);
    window.addEventListener("popstate", follow);
    return () => {
      window.removeEventListener("popstate", follow);
      const depth = present()?.depth;
      if (depth) window.history.go(-depth);
    };
  }, [initialRoute]);
  const navigate = useCallback(
    (next: string) => {
      // After a reload the browser still knows the step, and the site begins anew.
      if (next === route) return;
      const diningStep: SiteStep = { route: next, depth: (present()?.depth ?? 0) + 1 };
      // The shell keeps a phone's Back from leaving the shop; on these steps it has nothing to do.
      window.history.pushState({ isBackGuard: true, diningStep }, "");
      setRoute(next);
    },
    [route],
  );
  return [route, navigate];
}
