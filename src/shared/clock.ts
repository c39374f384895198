/** The one place that reads the clock and the dice, so that a test can set both. */

let readClock = () => Date.now();

export const nowMs = (): number => readClock();
export const nowIso = (): string => new Date(readClock()).toISOString();

/** Tests pass a function (or a fixed time); called without one it returns to the machine's clock. */
export function setClock(clock?: (() => number) | number): void {
  readClock = clock === undefined ? () => Date.now() : typeof clock === "number" ? () => clock : clock;
}
