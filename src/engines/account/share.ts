/** How money spreads over what is owed in two khatas: the oldest debt is settled first, whichever of them it stands in. */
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

/** The parts of a payment. What is more than both are owed stays with the one named first. */
export function shareOut(payment: number, first: OpenKhata, second: OpenKhata): [first: number, second: number] {
  const open = [
    ...openIn(first).map((one) => ({ ...one, side: 0 as const })),
    ...openIn(second).map((one) => ({ ...one, side: 1 as const })),
  ].toSorted((a, b) => (a.at < b.at ? -1 : Number(a.at > b.at)));
  const shares: [number, number] = [0, 0];
  let left = payment;
  for (const { side, amount } of open) {
    const part = Math.min(left, amount);
    shares[side] = roundPaise(shares[side] + part);
    left = roundPaise(left - part);
  }
  shares[0] = roundPaise(shares[0] + left);
  return shares;
}
