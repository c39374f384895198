import { startTransition, useEffect, useState } from "react";
import { areBooksOpen, whenBooksOpen } from "../../utils/documents/index.ts";

/** Whether the bills of years are there, too. What needs them is then drawn in steps that let a tap go first. */
export function useBooksOpen(): boolean {
  const [isOpen, setOpen] = useState(areBooksOpen);
  useEffect(() => {
    if (isOpen) return;
    let isShown = true;
    void whenBooksOpen().then(() => isShown && startTransition(() => setOpen(true)));
    return () => {
      isShown = false;
    };
  }, [isOpen]);
  return isOpen;
}
