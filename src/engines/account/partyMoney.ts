/**
 * What party orders brought, in the drawer of a shop without tables. A restaurant's own drawer counts it by itself; here it
 * is written down as it moves, and goes back when an order is cancelled or deleted.
 */
import { todayKey, toLocalDateKey } from "../../shared/days.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { allOrNothing } from "../../utils/books/allOrNothing.ts";
import { type MoneyMove, moveMoney } from "../../utils/financialEngine/index.ts";
import { movements } from "../../utils/financialEngine/moneyBook.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";

const purpose = "Party order";

const methodOf = (mode: string): MoneyMove["method"] =>
  mode === "UPI" || mode === "CARD" || mode === "BANK_TRANSFER" ? mode : "CASH";

/** Moves what the orders say and the journal lacks; to ask again moves nothing. */
export function followPartyMoney(businessId: string, actor: MoneyMove["actor"]): void {
  const moved = movements.read(businessId).filter((movement) => movement.purpose === purpose);
  const movedFor = (paymentId: string) =>
    sumOf(
      moved.filter((movement) => movement.paymentId === paymentId),
      ({ amount, direction }) => (direction === "IN" ? amount : -amount),
    );
  const all = RestaurantOmniEngine.getEventOrders(businessId).flatMap(({ payments, hostName }) =>
    payments.map((payment) => ({ ...payment, hostName })),
  );
  const known = new Set(all.map(({ id }) => id));
  // What came in on earlier days, before anybody wrote it down, has been counted by hand.
  const paid = all.filter(({ id, createdAt }) => movedFor(id) !== 0 || toLocalDateKey(createdAt) === todayKey());
  const gone = new Map(
    moved.flatMap((movement) =>
      movement.paymentId && !known.has(movement.paymentId) ? [[movement.paymentId, movement] as const] : [],
    ),
  );
  allOrNothing(() => {
    for (const { id: paymentId, amount, mode, hostName: partyName, receiptNumber: reference } of paid) {
      const missing = roundPaise(amount - movedFor(paymentId));
      if (missing) {
        moveMoney(businessId, {
          purpose,
          amount: missing,
          method: methodOf(mode),
          paymentId,
          partyName,
          reference,
          actor,
        });
      }
    }
    for (const [paymentId, { accountType, partyName = "", reference }] of gone) {
      const amount = -movedFor(paymentId);
      const method = accountType === "CASH" ? "CASH" : "UPI";
      if (amount) moveMoney(businessId, { purpose, amount, method, paymentId, partyName, reference, actor });
    }
  });
}
