/** Two devices that book a party at the same moment both take the next number. The later booking gets one of its own. */
import { nowIso } from "../../shared/clock.ts";
import { groupedBy, listOf } from "../../shared/lists.ts";
import { stampAfter } from "../../shared/stamps.ts";
import { type Rec, withRecords } from "../../utils/restaurantOmniEngine/merge/records.ts";
import type { EventOrder, EventPayment } from "../../utils/restaurantOmniEngine/types.ts";
import type { OpenBooks } from "./books/openBooks.ts";
import type { Books } from "./books/pieces.ts";

/** For a message that has just been joined. Answers the keys of what the sender has to hear. */
export async function numberApart(books: OpenBooks, sent: Books): Promise<string[]> {
  const arrived = new Set(listOf<EventOrder | null>(sent.eventOrders).map((order) => order?.bookingNumber));
  if (arrived.size === 0) return [];
  await books.load({ lists: ["eventOrders"] });
  const known = books.state.eventOrders.filter(({ bookingNumber }) => arrived.has(bookingNumber));
  const second = [...groupedBy(known, ({ bookingNumber }) => bookingNumber).values()].flatMap((same) =>
    same.toSorted((a, b) => (`${a.createdAt} ${a.id}` < `${b.createdAt} ${b.id}` ? -1 : 1)).slice(1),
  );
  if (second.length === 0) return [];
  const numbers = books.takeNumbers("nextEventNumber", second.length);
  const numbered = second.map((order, at): EventOrder => {
    const digits = order.bookingNumber.replace(/^EVT-/, "");
    return {
      ...order,
      bookingNumber: `EVT-${numbers[at]}`,
      payments: listOf<EventPayment>(order.payments).map((payment) => ({
        ...payment,
        receiptNumber: (payment.receiptNumber ?? "").replace(`EVR-${digits}-`, `EVR-${numbers[at]}-`),
      })),
      updatedAt: stampAfter(nowIso(), order.updatedAt),
    };
  });
  const keys = second.map(({ id }) => `eventOrders/${id}`);
  const eventOrders = withRecords(books.state.eventOrders as unknown as Rec[], numbered as unknown as Rec[]);
  books.put({ ...books.state, eventOrders } as Books, keys);
  return [...keys, "nextEventNumber/"];
}
