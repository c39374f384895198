/**
 * A change of orders for a person at a screen. The windows take turns, each with what the one before it did, so that no
 * number is given twice and no order made twice; "done" is said only once it is on disk.
 */
import { NotSaved, savedOrNothing } from "../../utils/books/allOrNothing.ts";
import { type Book, inTurn } from "../../utils/documents/index.ts";
import { financialEngine } from "../../utils/financialEngine/index.ts";
import { allBusinesses, trail } from "../partner/books.ts";
import { orderNumbers, orders, repeatedOrders } from "./books.ts";

interface NotDone {
  success: false;
  order?: undefined;
  error: string;
}

const noRoom = "Nothing was changed: this device could not save it. Make some room, then try again.";

/** `alsoChanged` are further books of all businesses that the change may write to, such as kitchen tickets. */
export const orderAndSave = <Result>(
  businessId: string,
  change: () => Result,
  // biome-ignore lint/suspicious/noExplicitAny: books of every kind take part in one change
  alsoChanged: readonly Book<any>[] = [],
): Promise<Result | NotDone> =>
  inTurn("partner orders", async () => {
    const books = [orders, orderNumbers, repeatedOrders, trail, eventsOf(businessId), ...alsoChanged];
    try {
      return await savedOrNothing(books, allBusinesses, change);
    } catch (failure) {
      if (!(failure instanceof NotSaved)) throw failure;
      return { success: false, error: noRoom };
    }
  });

/** The business's own outbox, among books that hold all businesses. */
function eventsOf(businessId: string): Book<readonly object[]> {
  const [, outbox] = financialEngine.moneyBooks;
  return {
    ...(outbox as unknown as Book<readonly object[]>),
    read: () => outbox.read(businessId),
    advance: (_, next) => outbox.advance(businessId, next as ReturnType<typeof outbox.read>),
  };
}
