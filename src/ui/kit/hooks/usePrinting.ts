import "../layers/print.css";
import { type RefObject, useEffect, useState } from "react";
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

/** Ctrl+P prints this part alone too, as its own Print does; a part that something else has chosen goes before it. */
export function usePrintedAlone(part: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const begin = () => {
      if (part.current && !document.querySelector("[data-printed]")) part.current.dataset.printed = "";
    };
    const end = () => {
      delete part.current?.dataset.printed;
    };
    window.addEventListener("beforeprint", begin);
    window.addEventListener("afterprint", end);
    return () => {
      window.removeEventListener("beforeprint", begin);
      window.removeEventListener("afterprint", end);
    };
  }, [part]);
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
