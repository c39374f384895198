/** A barcode scanner is a keyboard that types very fast and ends with Enter. */
import { type KeyboardEvent, type RefObject, useEffect, useRef, useState } from "react";
import { isIndianMobile } from "../../../shared/phones.ts";
import { isDialogOpen, isUppermost } from "../layers/uppermost.ts";

const longestGapMs = 35;
/** At least six signs, a digit among them, no blank: a name typed in haste is no barcode. */
const isBarcode = (typed: string): boolean => /^\S{6,}$/.test(typed) && /\d/.test(typed);

type Key = Pick<KeyboardEvent, "key" | "timeStamp">;

/** Nobody types a code with 35 ms between its signs. Answers when a run of signs begins, and the code at its Enter. */
export function scanDetector(): (event: Key) => { begins: boolean; code?: string } {
  let typed = "";
  let lastAt = Number.NEGATIVE_INFINITY;
  return ({ key, timeStamp }) => {
    const gapMs = timeStamp - lastAt;
    const isFast = gapMs >= 0 && gapMs < longestGapMs;
    lastAt = timeStamp;
    if (key.length === 1) {
      typed = isFast ? typed + key : key;
      return { begins: typed.length === 1 };
    }
    if (key !== "Enter") return { begins: false };
    const code = isFast && isBarcode(typed) ? typed : undefined;
    typed = "";
    return { begins: false, ...(code && { code }) };
  };
}

/** A key as React or the window tells of it. */
export type HeardKey = Pick<KeyboardEvent, "key" | "timeStamp" | "preventDefault" | "stopPropagation"> & {
  target: EventTarget | null;
};

/**
 * Hears the scanner wherever the focus is: `<div onKeyDownCapture={useScanner(find)}>`. A field that the code was
 * typed into gets its own text back, and the code's Enter presses nothing.
 */
export function useScanner(onScan: (code: string) => void): (event: HeardKey) => void {
  const [detect] = useState(scanDetector);
  const typedInto = useRef<{ field: HTMLInputElement | null; text: string }>({ field: null, text: "" });
  return (event) => {
    const { begins, code } = detect(event);
    if (begins) {
      const field = event.target instanceof HTMLInputElement ? event.target : null;
      typedInto.current = { field, text: field?.value ?? "" };
    }
    const { field, text } = typedInto.current;
    if (!code || (field?.type === "tel" && isIndianMobile(code))) return;
    event.preventDefault();
    event.stopPropagation();
    if (field) putBack(field, text);
    onScan(code);
  };
}

/**
 * For a screen that is all about selling: hears it on the whole page, where the focus often is on nothing at all after
 * a tap. A dialog over the screen keeps its keys, unless it only shows the bill that the next scan leaves behind.
 */
export function useScannerOnPage(hear: (event: HeardKey) => void, isBillShown = false): void {
  useScannerWhile(() => isBillShown || !isDialogOpen(), hear);
}

/** The same for a dialog that sells, by something that is always in it. */
export function useScannerInDialog(content: RefObject<Element | null>, hear: (event: HeardKey) => void): void {
  useScannerWhile(() => isUppermost(content.current), hear);
}

function useScannerWhile(isOpen: () => boolean, hear: (event: HeardKey) => void): void {
  const latest = useRef({ isOpen, hear });
  useEffect(() => {
    latest.current = { isOpen, hear };
  });
  useEffect(() => {
    const listen = (event: globalThis.KeyboardEvent) => {
      if (latest.current.isOpen()) latest.current.hear(event);
    };
    window.addEventListener("keydown", listen, true);
    return () => window.removeEventListener("keydown", listen, true);
  }, []);
}

/** As if the person had typed it, so that React hears of it. */
function putBack(field: HTMLInputElement, text: string): void {
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set?.call(field, text);
  field.dispatchEvent(new Event("input", { bubbles: true }));
}
