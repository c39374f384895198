/**
 * A posting for a person at a screen. The windows of a shop take turns, each with what the one before it booked: the
 * same purchase is not booked twice, nor more sent back than was bought. "Done" is said only once it is on disk.
 */

import { NotSaved, savedOrNothing } from "../../utils/books/allOrNothing.ts";
import { inTurn } from "../../utils/documents/index.ts";
import { financialEngine } from "../../utils/financialEngine/index.ts";
import { book as catalogBook } from "../../utils/productCatalogEngine/catalogBook.ts";
import { balances, movements } from "../inventory/stockBooks.ts";
import { register as supplierRegister } from "../parties/register.ts";
import { book as purchaseBook } from "./purchaseBook.ts";

const books = [
  purchaseBook,
  balances,
  ...movements.books,
  catalogBook,
  ...supplierRegister.books,
  ...financialEngine.moneyBooks,
];

interface NotBooked {
  success: false;
  error: string;
  message: string;
}

export const bookAndSave = <Result>(businessId: string, post: () => Result): Promise<Result | NotBooked> =>
  inTurn(`purchases ${businessId}`, async () => {
    try {
      return await savedOrNothing(books, businessId, post);
    } catch (failure) {
      if (!(failure instanceof NotSaved)) throw failure;
      const error = "Nothing was booked: this device could not save it. Make some room, then try again.";
      return { success: false, error, message: error };
    }
  });
