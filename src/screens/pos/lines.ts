/** How many of a thing a bill has; a line without any leaves the bill. */
import { roundQuantity } from "../../shared/units.ts";

export function withQuantity<Line extends { id: string; quantity: number }>(
  lines: readonly Line[],
  id: string,
  next: (quantity: number) => number,
): readonly Line[] {
  return lines
    .map((line) => (line.id === id ? { ...line, quantity: roundQuantity(next(line.quantity)) } : line))
    .filter(({ quantity }) => quantity > 0);
}
