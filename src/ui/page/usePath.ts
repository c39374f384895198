import { useEffect, useState } from "react";
import { ROUTE_CHANGE_EVENT } from "./paths.ts";

/** The address's path, followed through every move within the page and through the browser's Back. */
export function usePath(): string {
  const [path, setPath] = useState(() => window.location.pathname);
  useEffect(() => {
    const read = () => setPath(window.location.pathname);
    window.addEventListener("popstate", read);
    window.addEventListener(ROUTE_CHANGE_EVENT, read);
    return () => {
      window.removeEventListener("popstate", read);
      window.removeEventListener(ROUTE_CHANGE_EVENT, read);
    };
  }, []);
  return path;
}
