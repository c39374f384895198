/**
 * Every stock movement that ever was, oldest first. Copying a list of years for each bill would hold up the counter, so
 * a long one gets its newest movements in a short list of their own, which joins it now and then.
 */
import { append, oncePerVersions } from "../../shared/lists.ts";
import { defineRecordList } from "../../utils/books/recordList.ts";
import type { StockMovement } from "./types.ts";

const longFrom = 5000;
const mostNewest = 1000;

interface Lists {
  all: readonly StockMovement[];
  newest: readonly StockMovement[];
}

export function defineMovementBook(updatedEvent: string) {
  const list = defineRecordList<StockMovement>({
    prefix: "tolvenu_stock_movements_v1_",
    updatedEvent,
    backup: "shop",
    reset: "never",
  });
  const newest = defineRecordList<StockMovement>({
    prefix: "tolvenu_stock_movements_newest_v1_",
    updatedEvent,
    backup: "shop",
    reset: "never",
  });
  const lists = (businessId: string): Lists => ({ all: list.read(businessId), newest: newest.read(businessId) });
  const joined = oncePerVersions((all: readonly StockMovement[], latest: readonly StockMovement[]) =>
    all.concat(latest),
  );

  return {
    books: [list, newest] as const,

    read(businessId: string): readonly StockMovement[] {
      const now = lists(businessId);
      return now.newest.length === 0 ? now.all : joined(now.all, now.newest);
    },

    /** For a search: goes through both lists without joining them. */
    filter(businessId: string, isWanted: (movement: StockMovement) => boolean): StockMovement[] {
      const now = lists(businessId);
      return now.all.filter(isWanted).concat(now.newest.filter(isWanted));
    },

    add(businessId: string, movements: readonly StockMovement[]): void {
      const now = lists(businessId);
      const added = append(now.newest, movements);
      if (now.all.length >= longFrom && added.length <= mostNewest) {
        newest.advance(businessId, added);
        return;
      }
      list.advance(businessId, append(now.all, added));
      if (now.newest.length > 0) newest.advance(businessId, []);
    },

    replace(businessId: string, movements: readonly StockMovement[]): void {
      list.replace(businessId, movements);
      newest.replace(businessId, []);
    },
  };
}
