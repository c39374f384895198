/** How money spreads over what is owed in several khatas: the oldest debt is settled first, whichever of them it stands in. */
import { roundPaise } from "../../shared/money.ts";

/** What one khata is owed now, and when credit was given in it. */
export interface OpenKhata {
  due: number;
  given: readonly { at: string; amount: number }[];
}

interface Open {
  at: string;
  amount: number;
}

/** What is open in a khata, the newest credit first; what is older than its notes comes last. */
function openIn({ due, given }: OpenKhata): Open[] {
  const open: Open[] = [];
  let left = Math.max(0, due);
  for (const { at, amount } of given.toSorted((a, b) => (a.at > b.at ? -1 : 1))) {
    const part = roundPaise(Math.min(left, amount));
    if (part > 0) open.push({ at, amount: part });
    left = roundPaise(left - part);
  }
  return left > 0 ? [...open, { at: "", amount: left }] : open;
}

/** The parts of a payment, in the order of the khatas. What is more than all are owed stays with the one named first. */
export function shareOut(payment: number, khatas: readonly OpenKhata[]): number[] {
  const open = khatas
    .flatMap((khata, side) => openIn(khata).map((one) => ({ ...one, side })))
    .toSorted((a, b) => (a.at < b.at ? -1 : Number(a.at > b.at)));
  const shares = khatas.map(() => 0);
  const add = (side: number, amount: number) => {
    shares[side] = roundPaise(shares[side]! + amount);
  };
  let left = payment;
  for (const { side, amount } of open) {
    const part = Math.min(left, amount);
    add(side, part);
    left = roundPaise(left - part);
  }
  add(0, left);
  return shares;
}
