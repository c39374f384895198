/** A change of orders for a person at a screen: no number is given twice, no order made twice, and "done" means on disk. */
import type { Refusal } from "../../shared/refused.ts";
import type { Book } from "../../utils/documents/index.ts";
import { financialEngine } from "../../utils/financialEngine/index.ts";
import { savePartner } from "../partner/savePartner.ts";
import { orderNumbers, orders, repeatedOrders } from "./books.ts";

/** `alsoChanged` are further books of all businesses that the change may write to, such as kitchen tickets. */
export const orderAndSave = <Result>(
  businessId: string,
  change: () => Result,
  // biome-ignore lint/suspicious/noExplicitAny: books of every kind take part in one change
  alsoChanged: readonly Book<any>[] = [],
): Promise<Result | (Refusal & { order?: undefined })> =>
  savePartner(change, [orders, orderNumbers, repeatedOrders, eventsOf(businessId), ...alsoChanged]);

/** The business's own outbox, among books that hold all businesses. */
function eventsOf(businessId: string): Book<readonly object[]> {
  const [, outbox] = financialEngine.moneyBooks;
  return {
    ...(outbox as unknown as Book<readonly object[]>),
    read: () => outbox.read(businessId),
    advance: (_, next) => outbox.advance(businessId, next as ReturnType<typeof outbox.read>),
  };
}
