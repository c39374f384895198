import type { MouseEvent } from "react";

/** An address that can be copied or opened in a tab of its own, and that a click follows within the page. */
export const linkTo = (path: string, go: (path: string) => void) => ({
  href: path,
  onClick: (event: MouseEvent) => {
    if (event.metaKey || event.ctrlKey || event.shiftKey) return;
    event.preventDefault();
    go(path);
  },
});
