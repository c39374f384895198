import { act, fireEvent } from "@testing-library/react";

let scans = 0;

/** Types as a scanner does: a sign every few milliseconds, into whatever has the focus. */
export function scan(code: string): void {
  // The person took a breath before reaching for the scanner.
  const start = Date.now() + 500 * ++scans;
  [...code, "Enter"].forEach((key, at) => {
    const field = document.activeElement!;
    const event = new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true });
    Object.defineProperty(event, "timeStamp", { value: start + at * 4 });
    let goesOn = true;
    act(() => {
      goesOn = field.dispatchEvent(event);
    });
    const target = document.activeElement;

    if (!goesOn) return;
    if (key === "Enter") {
      if (target instanceof HTMLButtonElement) fireEvent.click(target, { detail: 0 });
    } else if (target instanceof HTMLInputElement) {
      const isAllSelected = target.selectionStart === 0 && target.selectionEnd === target.value.length;
      fireEvent.input(target, { target: { value: (isAllSelected ? "" : target.value) + key } });
    }
  });
}
