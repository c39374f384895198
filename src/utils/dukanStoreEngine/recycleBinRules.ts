import { newId } from "../../shared/ids.ts";
import { prepend } from "../../shared/lists.ts";
import type { DukanState, RecycleBinEntry, RecycleBinInput } from "./types.ts";

/** Puts a removed record in the bin. */
export function binned(books: DukanState, deletedAt: string, input: RecycleBinInput): [DukanState, RecycleBinEntry] {
  const entry: RecycleBinEntry = { ...input, id: newId("bin", 4), deletedAt };
  return [{ ...books, recycleBin: prepend(entry, books.recycleBin) }, entry];
}

/** Bills of either counter stay until they are restored, so that no sale can be made to vanish. */
export const isKeptForGood = ({ originalType }: RecycleBinEntry): boolean =>
  originalType === "BILL" || originalType === "RESTAURANT_BILL";
