/**
 * What an entry of a party order leaves in this shop's books. Devices share the orders and not their drawers: so only the
 * entry that takes money or gives it back writes it down, where it is made. A restaurant's own drawer counts it by itself.
 */
import { nowIso } from "../../shared/clock.ts";
import { todayKey, toLocalDateKey } from "../../shared/days.ts";
import { dueChangedText } from "../../shared/khata.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { type Refusal, refused } from "../../shared/refused.ts";
import { isCashless } from "../../shared/waysToPay.ts";
import { allOrNothing } from "../../utils/books/allOrNothing.ts";
import { inTurn } from "../../utils/documents/index.ts";
import { type EventOrderSold, financialEngine, type MoneyMove, moveMoney } from "../../utils/financialEngine/index.ts";
import {
  type EventOrder,
  type EventPayment,
  type NewEventPayment,
  RestaurantOmniEngine,
} from "../../utils/restaurantOmniEngine/index.ts";
import { salesEngine } from "../sales/index.ts";

interface Bookkeeping {
  actor: MoneyMove["actor"];
  isRestaurant: boolean;
}

export function bookEventOrder<Result>(
  businessId: string,
  { actor, isRestaurant }: Bookkeeping,
  entry: () => Result,
): Result {
  return allOrNothing(() => {
    const before = ordersOf(businessId);
    const result = entry();
    const after = ordersOf(businessId);
    for (const id of new Set([...before.keys(), ...after.keys()])) {
      const was = before.get(id);
      const is = after.get(id);
      if (was === is) continue;
      if (!isRestaurant) followMoney(businessId, actor, was, is);
      followSale(businessId, actor, was, is);
    }
    return result;
  });
}

/**
 * The same for a person at a screen. The windows take turns, each with what the one before it booked: an advance is given
 * back once, and a party sold once.
 */
export const bookEventOrderInTurn = <Result>(
  businessId: string,
  bookkeeping: Bookkeeping,
  entry: () => Result,
): Promise<Result> => inTurn(`postings ${businessId}`, async () => bookEventOrder(businessId, bookkeeping, entry));

/** `shown` is the order as the screen had it: what another window has taken meanwhile is not booked a second time. */
export const receiveEventPayment = (
  businessId: string,
  bookkeeping: Bookkeeping,
  shown: EventOrder,
  payment: NewEventPayment,
): Promise<{ success: true; order: EventOrder } | Refusal> =>
  bookEventOrderInTurn(businessId, bookkeeping, () => {
    const now = ordersOf(businessId).get(shown.id);
    if (now && now.remainingBalance !== shown.remainingBalance) {
      return refused("DUES_CHANGED", dueChangedText(now.remainingBalance));
    }
    const order = RestaurantOmniEngine.recordEventPayment(businessId, shown.id, payment);
    return order ? { success: true, order } : refused("NOT_FOUND", "Yeh order ab nahi mila.");
  });

const ordersOf = (businessId: string) =>
  new Map(RestaurantOmniEngine.getState(businessId).eventOrders.map((order) => [order.id, order]));

export const eventOrderPurpose = "Party order";

type Step = [businessId: string, actor: MoneyMove["actor"], was: EventOrder | undefined, is: EventOrder | undefined];

function followMoney(...[businessId, actor, was, is]: Step): void {
  const { hostName: partyName } = (is ?? was)!;
  const isIn = (order: EventOrder | undefined, { id }: EventPayment) => order?.payments.some((one) => one.id === id);
  const move = ({ id: paymentId, mode, receiptNumber: reference }: EventPayment, amount: number) => {
    const of = { purpose: eventOrderPurpose, paymentId, partyName, reference, actor };
    if (amount) moveMoney(businessId, { ...of, amount, method: isCashless(mode) ? mode : "CASH" });
  };
  for (const payment of is?.payments ?? []) if (!isIn(was, payment)) move(payment, payment.amount);
  for (const payment of was?.payments ?? []) if (!isIn(is, payment)) move(payment, 0 - payment.amount);
}

/** A party is sold once it is over and paid. Its dishes are no goods of the shop, so that the shelf stays as it is. */
const isSold = (order: EventOrder | undefined): order is EventOrder =>
  !!order && order.status === "COMPLETED" && order.remainingBalance === 0 && order.totalAmount > 0;

function followSale(...[businessId, actor, was, is]: Step): void {
  const booked = standingSale(businessId, (was ?? is)!);
  // What a till with books of its own sold, or nobody wrote down, was never in these.
  if (isSold(was) && !booked) return;
  // Another device may have changed it since these books sold it.
  if (booked && isSold(is) && was?.menuItems === is.menuItems && booked.amount === is.totalAmount) return;
  if (booked) book(businessId, actor, booked, -1);
  if (isSold(is)) book(businessId, actor, saleOf(is), 1);
}

interface Sale {
  saleId: string;
  amount: number;
  party: EventOrderSold;
}

const saleOf = ({
  id: saleId,
  bookingNumber,
  hostName,
  hostPhone,
  menuItems,
  totalAmount: amount,
}: EventOrder): Sale => {
  const items = menuItems.map(({ itemName: name, quantity, rate: price, unit }) => {
    return { id: name, name, quantity, price, unit, cost: 0 };
  });
  return { saleId, amount, party: { bookingNumber, hostName, hostPhone, items } };
};

/** The sale as the books have it, unless they took it back. A restaurant's tills share theirs: any of them may do so. */
function standingSale(businessId: string, order: EventOrder): Sale | undefined {
  const entries = financialEngine.getRevenueEntries(businessId).filter(({ saleId }) => saleId === order.id);
  const own = new Set(entries.map(({ id }) => id));
  const { otherMoney = [] } = RestaurantOmniEngine.getState(businessId);
  const atOtherTills = otherMoney.filter(
    ({ id, label, text }) => label === eventOrderPurpose && text === order.bookingNumber && !own.has(id),
  );
  const steps = [
    ...entries.map(({ createdAt, grossAmount }) => ({ createdAt, amount: grossAmount })),
    ...atOtherTills.map(({ createdAt, sale }) => ({ createdAt, amount: sale?.sales ?? 0 })),
  ];
  const amountOf = (some: typeof steps) => roundPaise(sumOf(some, ({ amount }) => amount));
  const amount = amountOf(steps);
  const sold = entries.findLast(({ grossAmount }) => grossAmount === amount);
  const isOfToday = amountOf(steps.filter(({ createdAt }) => toLocalDateKey(createdAt) < todayKey())) === 0;
  const { party, ...sale } = saleOf(order);
  return amount > 0
    ? { ...sale, amount, party: { ...(sold?.party ?? party), ...(isOfToday && { isOfToday }) } }
    : undefined;
}

function book(businessId: string, actor: MoneyMove["actor"], { saleId, amount, party }: Sale, sign: 1 | -1): void {
  const costs = salesEngine.recordCogsEntries({
    businessId,
    saleId,
    items: party.items.map(({ id, name, quantity, price }) => ({
      id,
      productId: id,
      productName: name,
      sku: "",
      quantity: sign * quantity,
      unitPrice: price,
    })),
    inventoryMovementMap: {},
  });
  financialEngine.recordRevenueEntry({
    businessId,
    saleId,
    invoiceId: saleId,
    saleDate: nowIso(),
    grossAmount: sign * amount,
    taxableAmount: sign * amount,
    cgstAmount: 0,
    sgstAmount: 0,
    igstAmount: 0,
    createdByUserId: actor.id,
    party: { ...party, items: party.items.map((item, at) => ({ ...item, cost: costs[at]!.unitCost })) },
  });
}
