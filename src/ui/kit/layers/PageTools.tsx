import { createContext, type ReactNode, useContext } from "react";
import { createPortal } from "react-dom";

/** The free end of the shell's page bar; filled by the shell. */
export const PageToolsPlace = createContext<HTMLElement | null>(null);

/** Puts a screen's own tools into the page bar above it. Outside the shell they stay where they are written. */
export function PageTools({ children }: { children: ReactNode }) {
  const place = useContext(PageToolsPlace);
  return place ? createPortal(children, place) : children;
}
