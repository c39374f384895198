/**
 * How much a shop may write down in a day: the whole books of its first three years with a photo of each dish, twice.
 * Beyond that somebody is filling the disk that all shops share. Each server counts for itself.
 */
import { mapInPieces } from "../../../db/longWork.ts";
import { istDayKey } from "../../../shared/days.ts";
import { sumOf } from "../../../shared/money.ts";
import { refuse } from "../../http/route.ts";
import type { Piece } from "./pieces.ts";

const mostPerDay = 300 * 1024 * 1024;
let day = "";
const written = new Map<string, number>();

const lengthOf = ({ doc }: Piece): number =>
  typeof doc === "string" ? doc.length : (JSON.stringify(doc)?.length ?? 0);

export const requireRoomToGrow = async (shop: string, pieces: readonly Piece[]): Promise<void> =>
  requireRoomFor(shop, sumOf(await mapInPieces(pieces, lengthOf), Number));

export function requireRoomFor(shop: string, length: number): void {
  const today = istDayKey();
  if (day !== today) {
    day = today;
    written.clear();
  }
  const sum = (written.get(shop) ?? 0) + length;
  if (sum > mostPerDay) {
    const message =
      "This shop has stored 300 MB today. The rest is kept on this device and goes to the server tomorrow.";
    refuse(429, "TOO_MUCH_AT_ONCE", message);
  }
  written.set(shop, sum);
}
