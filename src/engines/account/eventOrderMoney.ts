/**
 * What an entry of a party order leaves in this shop's books. Devices share the orders and not their drawers: so only the
 * entry that takes money or gives it back writes it down, where it is made. A restaurant's tills share drawer and sale, too.
 */
import { dequal } from "dequal/lite";
import type { SoldGoods } from "../../shared/bill.ts";
import { nowIso } from "../../shared/clock.ts";
import { toLocalDateKey } from "../../shared/days.ts";
import { dueChangedText } from "../../shared/khata.ts";
import { groupedBy, oncePerVersion } from "../../shared/lists.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { type Refusal, refused } from "../../shared/refused.ts";
import { isCashless } from "../../shared/waysToPay.ts";
import { allOrNothing } from "../../utils/books/allOrNothing.ts";
import { inTurn } from "../../utils/documents/index.ts";
import { type EventOrderSold, financialEngine, type MoneyMove, moveMoney } from "../../utils/financialEngine/index.ts";
import { changeRestaurant } from "../../utils/restaurantOmniEngine/books.ts";
import {
  type EventOrder,
  type EventPayment,
  type NewEventPayment,
  type OtherMoney,
  RestaurantOmniEngine,
} from "../../utils/restaurantOmniEngine/index.ts";
import { isDeletedFrom } from "../../utils/restaurantOmniEngine/merge/marks.ts";
import { salesEngine } from "../sales/index.ts";
import { costOfDishes } from "./eventOrderDays.ts";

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
      if (isRestaurant) shareSale(businessId, was, is);
      else {
        followMoney(businessId, actor, was, is);
        followSale(businessId, actor, was, is);
      }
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

const itemsOf = ({ menuItems }: EventOrder) =>
  menuItems.map(({ itemName: name, quantity, rate: price, unit }) => {
    return { id: name, name, quantity, price, unit, cost: salesEngine.assumedCostOf(price) };
  });

const goodsOf = (order: EventOrder | undefined): SoldGoods | undefined =>
  isSold(order)
    ? { items: itemsOf(order), subTotal: order.totalAmount, gstTotal: 0, grandTotal: order.totalAmount }
    : undefined;

const none: readonly OtherMoney[] = [];
/** What tills tell of each party: under its id what they share, and by its number what each wrote down in older versions. */
const partiesIn = oncePerVersion((money: readonly OtherMoney[]) =>
  groupedBy(
    money.filter(({ label }) => label === eventOrderPurpose),
    ({ id, text }) => (id.startsWith("party ") ? id.slice(0, id.lastIndexOf(" ")) : text),
  ),
);
type Party = Pick<EventOrder, "id" | "bookingNumber" | "hostName" | "hostPhone">;
const toldOf = ({ id, bookingNumber }: Party, money = none) => ({
  shared: partiesIn(money).get(`party ${id}`) ?? none,
  apart: partiesIn(money).get(bookingNumber) ?? none,
});
const sumIn = (told: readonly OtherMoney[], figure: "sales" | "cost"): number =>
  roundPaise(sumOf(told, ({ sale }) => sale?.[figure] ?? 0));

/**
 * A record of all tills for each day that changes it. Those that complete a party before they have heard of each other write
 * the same one, and a new phone that has only this month's yet writes over none of before.
 */
function shareSale(
  businessId: string,
  before: EventOrder | undefined,
  after: EventOrder | undefined,
  order: Party = (after ?? before)!,
): void {
  changeRestaurant(businessId, (books) => {
    const { shared, apart } = toldOf(order, books.state.otherMoney);
    // Nobody wrote it down when it was over.
    if (isSold(before) && shared.length + apart.length === 0) return;

    const today = toLocalDateKey(books.now);
    const isOfOtherDay = ({ createdAt }: OtherMoney) => toLocalDateKey(createdAt) !== today;
    const there = shared.find((money) => !isOfOtherDay(money));
    const others = [...shared, ...apart].filter((money) => money !== there);
    const stood = sumIn(others, "sales");
    const was = stood > 0 ? (shared.find(isOfOtherDay)?.sold?.is ?? there?.sold?.was ?? goodsOf(before)) : undefined;
    const is = goodsOf(after);
    const sales = roundPaise((is?.grandTotal ?? 0) - stood);
    const isAsTold = sales === (there?.sale?.sales ?? 0) && dequal(is, there ? there.sold?.is : was);
    // One that is over and not paid yet has a record, too: another till may just be taking the money.
    if (isAsTold && (others.length > 0 || there || after?.status !== "COMPLETED")) return;

    const isLateChange = sumIn(others.filter(isOfOtherDay), "sales") > 0;
    const count = isLateChange ? 0 : Number(!!is) - Number(stood > 0);
    const cost = roundPaise(costOfDishes(is?.items ?? []) - sumIn(others, "cost"));
    // A clock that was ahead may have given today's name to the record of an earlier day.
    const id = `party ${order.id} ${today}`;
    const freeId = shared.some((money) => money.id === id) ? `${id}+` : id;
    books.put("otherMoney", {
      id: there?.id ?? freeId,
      createdAt: there?.createdAt ?? books.now,
      purpose: "SALE",
      label: eventOrderPurpose,
      text: order.bookingNumber,
      customerName: order.hostName,
      customerPhone: order.hostPhone,
      // It was paid before it was over.
      cash: 0,
      upi: 0,
      sale: { count, sales, gst: 0, cost, udhaar: 0 },
      sold: { was, is },
      ...(isLateChange && { isLateChange }),
    });
  });
}

/** Its sale follows what has become of a party that several tills changed before they had heard of each other. */
export function followParties(businessId: string): void {
  const state = RestaurantOmniEngine.getState(businessId);
  const { eventOrders, otherMoney = none, deviceSync } = state;
  // A new phone does not know yet what earlier months have sold.
  if (deviceSync?.older) return;
  const follow = (party: Party, order?: EventOrder) => {
    const { shared, apart } = toldOf(party, otherMoney);
    const isAsTold = sumIn([...shared, ...apart], "sales") === (isSold(order) ? order.totalAmount : 0);
    if (shared.length > 0 && !isAsTold) shareSale(businessId, order, order, party);
  };
  for (const order of eventOrders) follow(order, order);
  for (const [key, [money]] of partiesIn(otherMoney)) {
    const id = key.replace(/^party /, "");
    const { text: bookingNumber, customerName: hostName = "", customerPhone: hostPhone = "" } = money!;
    if (isDeletedFrom(state, "eventOrders", id)) follow({ id, bookingNumber, hostName, hostPhone });
  }
}

function followSale(...[businessId, actor, was, is]: Step): void {
  const booked = standingSale(businessId, (is ?? was)!.id);
  // What another device sold, or nobody wrote down, was never in these books.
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

const saleOf = (order: EventOrder): Sale => {
  const { id: saleId, bookingNumber, hostName, hostPhone, totalAmount: amount } = order;
  return { saleId, amount, party: { bookingNumber, hostName, hostPhone, items: itemsOf(order) } };
};

/** The sale as these books have it, unless they took it back: a restored backup may end with that. */
function standingSale(businessId: string, saleId: string): Sale | undefined {
  const entries = financialEngine.getRevenueEntries(businessId).filter((entry) => entry.saleId === saleId);
  const sale = entries.findLast(({ grossAmount }) => grossAmount > 0);
  if (!sale?.party || sumOf(entries, ({ grossAmount }) => grossAmount) <= 0) return undefined;
  return { saleId, amount: sale.grossAmount, party: sale.party };
}

function book(businessId: string, actor: MoneyMove["actor"], { saleId, amount, party }: Sale, sign: 1 | -1): void {
  salesEngine.recordCogsEntries({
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
    party,
  });
}
