/*
 * Sends made-up key presses to the page and checks what subscribers are told of them. The presses
 * run on fake timers and on time stamps set by hand, so the gaps between keys are exact to the
 * millisecond. Each test gets a fresh subscription that notes its calls in heard, while the
 * listener's own buffer and last key time live on in its module from test to test.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { BarcodeScannerListener } from "./scannerListener.ts";

let heard: [string, string | undefined][] = [];
let stop = () => {};
/**
 * Not set back between tests: the listener remembers when the last key came, and an earlier stamp
 * would make a negative gap.
 */
let clock = 1000;

beforeEach(() => {
  vi.useFakeTimers();
  heard = [];
  stop = BarcodeScannerListener.subscribe((code, symbology) => heard.push([code, symbology]));
});
afterEach(() => {
  stop();
  vi.useRealTimers();
  document.body.replaceChildren();
});

/** Each key so many milliseconds after the one before. */
function press(target: EventTarget, keys: readonly string[], gapMs: number): void {
  for (const key of keys) {
    clock += gapMs;
    vi.advanceTimersByTime(gapMs);
    const event = new KeyboardEvent("keydown", { key, bubbles: true });
    // An event's timeStamp can only be read, so a property on the event itself covers it.
    Object.defineProperty(event, "timeStamp", { value: clock });
    target.dispatchEvent(event);
  }
}
const pause = (ms = 2000) => {
  clock += ms;
  vi.advanceTimersByTime(ms);
};
const field = (isTarget = false) => {
  const input = document.createElement("input");
  if (isTarget) input.dataset.scannerTarget = "";
  document.body.append(input);
  return input;
};

const code = "8901030382451";
// 55 ms stays under the 60 allowed in a plain field, 110 ms under the 120 allowed elsewhere.
test.each([
  ["fast, beside a field", () => document.body, 4, true],
  ["fast, beside a field, without Enter", () => document.body, 4, false],
  ["fast, into a field", field, 4, true],
  ["fast, into a field, without Enter", field, 4, false],
  ["slowly, into a field", field, 55, true],
  ["slowly, beside a field", () => document.body, 110, true],
  ["slowly, into a field made for it", () => field(true), 110, true],
])("a code that is scanned %s comes once and whole", (_, targetOf, gapMs, withEnter) => {
  const target = targetOf();
  pause();
  press(target, [...code, ...(withEnter ? ["Enter"] : [])], gapMs);
  pause();
  // Without Enter the code went out 120 ms after its last key, so this late Enter finds an empty
  // buffer and adds nothing.
  press(target, ["Enter"], 4);
  expect(heard).toEqual([[code, "EAN_13"]]);
});

test("nobody's typing is a scan, and the scan after it is whole", () => {
  const input = field();
  press(input, [..."Ramesh 9826041200", "Enter"], 140);
  press(document.body, ["1", "2", "Enter"], 10);
  pause();
  press(document.body, ["7"], 10);
  pause(150);
  // S comes 160 ms after the 7, which drops the 7. Shift is longer than one sign and is passed
  // over.
  press(document.body, [..."SKU", "Shift", "-", "1", "Enter"], 10);
  expect(heard).toEqual([["SKU-1", "CODE_128"]]);
});

test("a listener that fails keeps the code from nobody, and one that left hears nothing", () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => undefined);
  const failing = BarcodeScannerListener.subscribe(() => {
    throw new Error("no such item");
  });
  const late = vi.fn();
  const stopLate = BarcodeScannerListener.subscribe(late);
  BarcodeScannerListener.emitBarcode("12345670", "EAN_8");
  expect(log).toHaveBeenCalledWith("Error in scanner listener callback:", expect.any(Error));
  expect(late).toHaveBeenCalledExactlyOnceWith("12345670", "EAN_8");
  stopLate();
  failing();
  BarcodeScannerListener.emitBarcode("12345670", "EAN_8");
  expect(late).toHaveBeenCalledOnce();
});

test.each([
  ["12345670", "EAN_8"],
  ["123456789012", "UPC_A"],
  ["A 1", "OTHER"],
  ["A_1", "OTHER"],
])("%s is %s", (text, symbology) => {
  expect(BarcodeScannerListener.detectSymbology(text)).toBe(symbology);
});
