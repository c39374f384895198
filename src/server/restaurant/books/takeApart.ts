import { withJoinedFields } from "../../../utils/restaurantOmniEngine/merge/index.ts";
import { splitKey } from "../../../utils/restaurantOmniEngine/merge/records.ts";
import { headFieldsOf } from "../../../utils/restaurantOmniEngine/merge/wire.ts";
import type { RestaurantOmniState } from "../../../utils/restaurantOmniEngine/types.ts";
import { type Books, type HeadFields, isRecordList, pieceAt, pieceKeysOf, placeOf } from "./pieces.ts";
import { notesFor } from "./touched.ts";
import type { PlacedPiece } from "./types.ts";

/** A whole document in pieces, with the server's own notes about them. */
export function takeApart(
  document: Books,
  revision: number,
): { fields: HeadFields; lists: Record<string, number>; pieces: PlacedPiece[] } {
  const books = withJoinedFields(document as RestaurantOmniState);
  const pieces = pieceKeysOf(books).flatMap((key, turn): PlacedPiece[] => {
    const piece = pieceAt(books, key);
    return piece ? [{ ...piece, place: placeOf(piece, revision, turn) }] : [];
  });
  const notes = new Map<string, string[]>();
  for (const piece of pieces) for (const key of notesFor(piece)) notes.set(key, [...(notes.get(key) ?? []), piece.id]);
  for (const [key, doc] of notes) pieces.push({ ...splitKey(key), doc, place: 0, isSilent: true });

  const lists = [...Object.keys(books).filter(isRecordList), ...pieces.map(({ list }) => list)];
  return { fields: headFieldsOf(books), lists: Object.fromEntries(lists.map((list) => [list, revision])), pieces };
}
