/**
 * What has become of the plates of an order. However a plate is changed, it stays the one that was ordered: whoever
 * changes it, takes it off or bills it names it by that, so that tills which do so at the same moment mean the same one.
 */
import { addLines, isSameLine, joinNotes } from "../lines.ts";
import type { OrderPart, TableOrderItem, TakenLine } from "../types.ts";

/** `is.qty` plates that came to the order as `ordered`, of which there were `ordered.qty`. */
export interface Plates<Line = TableOrderItem> {
  ordered: Line;
  is: Line;
}

/** Takes plates away where they are meant, first by the first test, and answers how many there were. */
export function takePlates<Line extends { qty: number }, Each extends Plates<Line>>(
  plates: Each[],
  wanted: number,
  ...isMeant: ((each: Each) => boolean)[]
): number {
  let left = wanted;
  for (const isThis of isMeant) {
    for (const each of plates) {
      const qty = Math.min(left, each.is.qty);
      if (qty <= 0 || !isThis(each)) continue;
      each.is = { ...each.is, qty: each.is.qty - qty };
      left -= qty;
    }
  }
  return wanted - left;
}

/** As many as are still there become another line, which stands where the old one stood. */
export function changePlates<Line extends { qty: number }, Each extends Plates<Line>>(
  plates: Each[],
  wanted: number,
  isMeant: (each: Each) => boolean,
  line: Line,
): void {
  let left = wanted;
  for (const each of plates.filter(isMeant)) {
    const qty = takePlates(plates, left, (other) => other === each);
    if (qty > 0) plates.splice(plates.indexOf(each) + 1, 0, { ...each, is: { ...line, qty } });
    left -= qty;
  }
}

export const inOrder = (parts: readonly OrderPart[]): OrderPart[] =>
  parts.toSorted((a, b) => (a.at === b.at ? (a.id < b.id ? -1 : 1) : a.at < b.at ? -1 : 1));

/** What the plates in `from` have become, where they are still on the order. */
const becomes = ({ lines }: OrderPart): TableOrderItem | undefined => lines.find(({ qty }) => qty > 0);

/** One guest has paid for some of the order. */
export const isShare = (part: OrderPart): boolean => !!part.from && !part.isTakenBack && !becomes(part);

/** The plates that are left of each part, in the order in which the parts came. */
export function platesIn(order: readonly OrderPart[]): { part: OrderPart; plates: Plates[] }[] {
  const parts = inOrder(order);
  const uses = new Map<string, { taken: TakenLine; line: TableOrderItem | undefined }[]>();
  for (const part of parts) {
    for (const { part: id, lines } of part.from ?? []) {
      const there = uses.get(id) ?? [];
      uses.set(id, there);
      there.push(...lines.map((taken) => ({ taken, line: becomes(part) })));
    }
  }
  return parts
    .filter(({ from }) => !from)
    .map((part) => {
      const ordered = part.lines.filter(({ qty }) => qty > 0);
      const lines = ordered.length > 1 ? addLines([], ordered, joinNotes) : ordered;
      const plates = lines.map((line): Plates => ({ ordered: line, is: line }));
      const changed = uses.get(part.id)?.filter(({ line }) => line);
      const gone = uses.get(part.id)?.filter(({ line }) => !line);
      for (const { taken, line } of changed ?? []) {
        changePlates(plates, taken.qty, (each) => isOf(taken, each) && isSameLine(each.is, lineNow(taken)), line!);
      }
      for (const { taken } of gone ?? []) {
        const isIt = (each: Plates) => isOf(taken, each);
        takePlates(plates, taken.qty, (each) => isIt(each) && isSameLine(each.is, lineNow(taken)), isIt);
      }
      return { part, plates: plates.filter(({ is }) => is.qty > 0) };
    });
}

const isOf = (taken: TakenLine, { ordered }: Plates): boolean => isSameLine(ordered, taken);

/** The line of an order, or of a bill, on which the plates stood when they were taken. */
export const lineNow = ({ as, ...taken }: TakenLine): TakenLine => ({ ...taken, ...as });

/** Some of these plates, as others name them. */
export function takenOf({ ordered, is }: Plates, qty: number): TakenLine {
  const { dishId, portion, unitPrice, qty: seen } = ordered;
  const as = isSameLine(ordered, is) ? undefined : { portion: is.portion, unitPrice: is.unitPrice };
  return { dishId, portion, unitPrice, qty, seen, ...(as && { as }) };
}
