import { nowMs } from "./clock.ts";

const alphabet = "0123456789abcdefghijklmnopqrstuvwxyz";

/** Drawn in stock: each call to the system's generator costs as much as a thousand bytes from it. */
let stock = new Uint8Array(0);
let taken = 0;

/** `length` random base-36 characters from the system's secure generator. */
export function randomBase36(length: number): string {
  if (taken + length > stock.length) {
    stock = crypto.getRandomValues(new Uint8Array(Math.max(length, 2048)));
    taken = 0;
  }
  let text = "";
  for (const end = taken + length; taken < end; taken++) text += alphabet[stock[taken]! % 36];
  return text;
}

let lastMs = 0;
const drawnThisMs = new Set<string>();

/**
 * A record id: prefix, milliseconds and a random part, joined by underscores.
 * Never the same twice in one process, also when a thousand are drawn in a millisecond.
 */
export function newId(prefix: string, randomLength = 6): string {
  const ms = nowMs();
  if (ms !== lastMs) {
    lastMs = ms;
    drawnThisMs.clear();
  }
  for (let tries = 0; ; tries++) {
    // A short random part can run out within one millisecond; it then grows by a character.
    const id = `${prefix}_${ms}_${randomBase36(randomLength + Math.floor(tries / 4))}`;
    if (!drawnThisMs.has(id)) {
      drawnThisMs.add(id);
      return id;
    }
  }
}

/** The last digits of the clock, counted on until nobody has them: they repeat, and many may be drawn at once. */
export function drawnNumber(prefix: string, digits: number, isTaken: (number: string) => boolean): string {
  for (let ms = nowMs(); ; ms++) {
    const number = `${prefix}${String(ms).slice(-digits)}`;
    if (!isTaken(number)) return number;
  }
}

/** Four random digits that nobody has yet, such as "TRF-2026-4711"; where most are taken they become five. */
export function randomNumber(prefix: string, isTaken: (number: string) => boolean): string {
  for (let tries = 0; ; tries++) {
    const lowest = 10 ** (3 + Math.floor(tries / 20));
    const share = crypto.getRandomValues(new Uint32Array(1))[0]! / 2 ** 32;
    const number = `${prefix}${lowest + Math.floor(share * 9 * lowest)}`;
    if (!isTaken(number)) return number;
  }
}

/** A business id as it stands in storage keys and file names; also used to compare two ids. */
export function cleanBizId(businessId: string | null | undefined): string {
  return businessId ? businessId.replace(/[^A-Za-z0-9_-]/g, "_") : "default";
}
