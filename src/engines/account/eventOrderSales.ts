/** Party orders that are over and paid, as the reports read every sale. */
import { dequal } from "dequal/lite";
import type { SoldGoods } from "../../shared/bill.ts";
import { oncePerVersion } from "../../shared/lists.ts";
import { customerOfBill } from "../../utils/dukanStoreEngine/index.ts";
import { financialEngine, type RevenueEntry } from "../../utils/financialEngine/index.ts";
import { type OtherMoney, RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import { type EventOrderDay, type EventOrderEntry, eventOrderDays } from "./eventOrderDays.ts";
import { type ShopSale, saleOfBill, saleOfChange } from "./sales.ts";
import type { TableBill } from "./tables.ts";

type Sold = Pick<EventOrderEntry, "businessId" | "saleId" | "createdAt" | "grossAmount" | "party">;
type PartyDay = Pick<EventOrderDay, "isLateChange" | "count" | "sales" | "cost"> &
  Record<"sold" | "takenBack", Sold | undefined>;

/** Its money came before, and stands there as what it was paid for. */
const billOf = ({ businessId, saleId, createdAt, grossAmount, party }: Sold): TableBill => ({
  id: saleId,
  billNumber: party.bookingNumber,
  createdAt,
  customerName: party.hostName,
  customerPhone: party.hostPhone,
  items: party.items,
  subTotal: Math.abs(grossAmount),
  gstTotal: 0,
  grandTotal: Math.abs(grossAmount),
  isGstBill: false,
  paymentMode: "CASH",
  cashPaid: 0,
  upiPaid: 0,
  udhaarAmount: 0,
  isPaidOut: true,
  bookedIn: businessId,
  createdByName: "",
  createdByRole: "OWNER",
  actorLabel: "",
});

const saleOf = ({ sold, takenBack, isLateChange, count, sales, cost }: PartyDay): ShopSale => {
  if (sold && !takenBack) return saleOfBill(billOf(sold));
  const entry = (sold ?? takenBack)!;
  const { saleId, createdAt: at, party } = entry;
  const change = saleOfChange({
    kind: "BILL",
    recordId: saleId,
    text: `${party.bookingNumber} · ${party.hostName}`,
    at,
    inDrawerAt: at,
    isOwnDay: !isLateChange,
    figures: { count, sales, cost },
    sold: { more: sold && billOf(sold), less: takenBack && billOf(takenBack) },
    buyer: customerOfBill(billOf(entry)),
  });
  return { ...change, isPaidOut: true };
};

const sales = oncePerVersion((entries: readonly RevenueEntry[]): readonly ShopSale[] => {
  const days = eventOrderDays(entries);
  return entries
    .flatMap((entry) => days.get(entry) ?? [])
    .map(saleOf)
    .reverse();
});

/** Newest first. */
export const salesOfEventOrders = (businessId: string): readonly ShopSale[] =>
  sales(financialEngine.getRevenueEntries(businessId));

function dayOf(businessId: string, money: OtherMoney): PartyDay | [] {
  const { id: saleId, createdAt, text: bookingNumber, customerName = "", customerPhone = "" } = money;
  const { sale, sold, isLateChange = false } = money;
  if (!sale || dequal(sold?.was, sold?.is)) return [];
  const soldAs = (goods: SoldGoods | undefined): Sold | undefined =>
    goods && {
      businessId,
      saleId,
      createdAt,
      grossAmount: goods.grandTotal,
      party: { bookingNumber, hostName: customerName, hostPhone: customerPhone, items: goods.items },
    };
  return { ...sale, sold: soldAs(sold?.is), takenBack: soldAs(sold?.was), isLateChange };
}

const shared = oncePerVersion((money: readonly OtherMoney[]) => {
  let known: readonly ShopSale[] | undefined;
  return (businessId: string) => (known ??= money.flatMap((one) => dayOf(businessId, one)).map(saleOf));
});
const none: readonly OtherMoney[] = [];

/** The same of a restaurant, whichever of its tills completed them. */
export const salesOfSharedParties = (businessId: string): readonly ShopSale[] =>
  shared(RestaurantOmniEngine.getState(businessId).otherMoney ?? none)(businessId);
