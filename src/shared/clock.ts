/** The one place that reads the clock and the dice, so that a test can set both. */
import { raiseEvent } from "./events.ts";

let readClock = () => Date.now();

let aheadMs = 0;

/** The time by which the shop works: this device's clock, corrected by the server's once it was heard. */
export const nowMs = (): number => readClock() + aheadMs;
export const nowIso = (): string => new Date(nowMs()).toISOString();

export const dayMs = 24 * 60 * 60 * 1000;

/** What this device's own clock says, right or wrong. */
export const deviceMs = (): number => readClock();

export const CLOCK_CORRECTED_EVENT = "quenvo:clock-corrected";

/** All tills of a shop take the server's time, so that a bill and "today" mean the same day on each of them. */
export function correctClock(ahead: number): void {
  if (ahead === aheadMs) return;
  aheadMs = ahead;
  raiseEvent(CLOCK_CORRECTED_EVENT);
}

/** Tests pass a function (or a fixed time); called without one it returns to the machine's clock. */
export function setClock(clock?: (() => number) | number): void {
  aheadMs = 0;
  readClock = clock === undefined ? () => Date.now() : typeof clock === "number" ? () => clock : clock;
}
