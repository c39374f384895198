/**
 * How much a shop may write down in a day: the whole books of its first three years with a photo of each dish, twice.
 * Beyond that somebody is filling the disk that all shops share. One of the staff may write less than the shop, so that
 * the others can go on when he does. Each server counts for itself.
 */
import { mapInPieces } from "../../../db/longWork.ts";
import { istDayKey } from "../../../shared/days.ts";
import { sumOf } from "../../../shared/money.ts";
import { refuse } from "../../http/route.ts";
import type { Piece } from "./pieces.ts";

const megabyte = 1024 * 1024;
const mostPerDay = 300 * megabyte;
const mostOfOne = 200 * megabyte;
let day = "";
const written = new Map<string, number>();

const lengthOf = ({ doc }: Piece): number =>
  typeof doc === "string" ? doc.length : (JSON.stringify(doc)?.length ?? 0);

const lengthOfAll = async (pieces: readonly Piece[]): Promise<number> =>
  sumOf(await mapInPieces(pieces, lengthOf), Number);

interface Growth {
  /** What stood in their place: a long order made short, and long again hundreds of times, takes no more room. */
  replaced?: readonly Piece[];
  /** Which of the staff writes it. */
  member?: string | undefined;
}

export async function requireRoomToGrow(
  shop: string,
  pieces: readonly Piece[],
  { replaced = [], member }: Growth = {},
): Promise<void> {
  const length = (await lengthOfAll(pieces)) - (await lengthOfAll(replaced));
  if (member) takeRoom(`${shop} ${member}`, length, mostOfOne, "You have");
  requireRoomFor(shop, length);
}

export const requireRoomFor = (shop: string, length: number): void =>
  takeRoom(shop, length, mostPerDay, "This shop has");

function takeRoom(whose: string, length: number, most: number, whoHas: string): void {
  const today = istDayKey();
  if (day !== today) {
    day = today;
    written.clear();
  }
  const sum = Math.max(0, (written.get(whose) ?? 0) + length);
  if (sum > most) {
    const stored = `${whoHas} stored ${most / megabyte} MB today.`;
    refuse(429, "TOO_MUCH_AT_ONCE", `${stored} The rest is kept on this device and goes to the server tomorrow.`);
  }
  written.set(whose, sum);
}
