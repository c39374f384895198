/** Lines of an order: when two are one line, and what they add up to. */
import { roundRupee, sumOf } from "../../shared/money.ts";
import type { MenuDish, TableOrderItem } from "./types.ts";

type Priced = Pick<TableOrderItem, "dishId" | "portion" | "unitPrice">;

/** Same dish, same portion, same price: a free replacement at ₹0 stays a line of its own. */
export const isSameLine = (a: Priced, b: Priced): boolean =>
  a.dishId === b.dishId && a.portion === b.portion && Number(a.unitPrice) === Number(b.unitPrice);

/** The lines with one more: its quantity joins the same line, else it stands last. */
export function addLine(
  lines: readonly TableOrderItem[],
  line: TableOrderItem,
  noteOf: (there: TableOrderItem, added: TableOrderItem) => string | undefined = (there) => there.itemNote,
): TableOrderItem[] {
  const place = lines.findIndex((there) => isSameLine(there, line));
  const there = lines[place];
  if (!there) return [...lines, withNote(line, line.itemNote)];
  return lines.with(place, withNote({ ...there, qty: there.qty + line.qty }, noteOf(there, line)));
}

export const addLines = (
  lines: readonly TableOrderItem[],
  added: readonly TableOrderItem[],
  noteOf?: Parameters<typeof addLine>[2],
): TableOrderItem[] => added.reduce<TableOrderItem[]>((sum, line) => addLine(sum, line, noteOf), [...lines]);

/** "Less Spicy" and "Jain" make "Less Spicy; Jain"; the same note twice stays once. */
export function joinNotes(there: TableOrderItem, added: TableOrderItem): string | undefined {
  const notes = [there.itemNote?.trim(), added.itemNote?.trim()].filter(Boolean);
  return [...new Set(notes)].join("; ") || undefined;
}

export function withNote<Line extends { itemNote?: string }>(line: Line, note: string | undefined): Line {
  const { itemNote: _, ...rest } = line;
  const trimmed = note?.trim();
  return (trimmed ? { ...rest, itemNote: trimmed } : rest) as Line;
}

/** "Paneer Tikka (Half)": in a list of dishes, half and full plates are told apart. */
export const plateName = ({ name, portion }: Pick<TableOrderItem, "name" | "portion">): string =>
  portion === "HALF" ? `${name} (Half)` : name;

export const subTotalOf = (lines: readonly TableOrderItem[]): number =>
  sumOf(lines, (line) => line.unitPrice * line.qty);
export const makingCostOf = (lines: readonly TableOrderItem[]): number =>
  roundRupee(sumOf(lines, (line) => line.unitMakingCost * line.qty));

/** Whether the dish is really sold by the half: it says so and has a price for it. */
export const sellsHalf = (dish: Pick<MenuDish, "supportsHalf" | "halfPrice">): boolean =>
  !!dish.supportsHalf && !!dish.halfPrice;

export const dishPrice = (dish: MenuDish, portion: TableOrderItem["portion"]): number =>
  portion === "HALF" && sellsHalf(dish) ? Number(dish.halfPrice) : Number(dish.fullPrice) || 0;

/** What a portion costs to make; a half plate without a cost of its own counts 55 % of the full one. */
export function dishCost(dish: Partial<MenuDish>, portion: TableOrderItem["portion"]): number {
  const full = Number(dish.fullMakingCost ?? dish.makingCost ?? 0) || 0;
  return portion === "HALF" ? (dish.halfMakingCost ?? roundRupee(full * 0.55)) : full;
}
