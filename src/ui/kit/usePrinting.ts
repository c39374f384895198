import "./print.css";
import { useEffect, useState } from "react";
import { flushSync } from "react-dom";

/** Whether the page is being drawn for paper, where nobody can turn a page or open a fold. */
export function usePrinting(): boolean {
  const [isPrinting, setPrinting] = useState(false);
  useEffect(() => {
    // The browser takes the page as it stands when this event has been heard.
    const begin = () => flushSync(() => setPrinting(true));
    const end = () => setPrinting(false);
    window.addEventListener("beforeprint", begin);
    window.addEventListener("afterprint", end);
    return () => {
      window.removeEventListener("beforeprint", begin);
      window.removeEventListener("afterprint", end);
    };
  }, []);
  return isPrinting;
}

/** Prints one part of the page, such as a report or a voucher, without what stands around or behind it. */
export function printPart(part: HTMLElement | null): void {
  if (!part) return;
  part.dataset.printed = "";
  const end = () => {
    delete part.dataset.printed;
  };
  window.addEventListener("afterprint", end, { once: true });
  window.print();
}
