/** Party orders that are over and paid, as the reports read every sale. */
import { toLocalDateKey } from "../../shared/days.ts";
import { oncePerVersion } from "../../shared/lists.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { financialEngine, type RevenueEntry } from "../../utils/financialEngine/index.ts";
import type { EventOrderSold } from "../../utils/financialEngine/saleBooks.ts";
import { type ShopSale, saleOfBill, saleOfChange } from "./sales.ts";
import type { TableBill } from "./tables.ts";

type EventOrderEntry = RevenueEntry & { party: EventOrderSold };

const isOfEventOrder = (entry: RevenueEntry): entry is EventOrderEntry => !!entry.party;

/** Its money came before, and stands there as what it was paid for. */
const billOf = ({ businessId, saleId, createdAt, grossAmount, party }: EventOrderEntry): TableBill => ({
  id: saleId,
  billNumber: party.bookingNumber,
  createdAt,
  customerName: party.hostName,
  customerPhone: party.hostPhone,
  items: party.items,
  subTotal: grossAmount,
  gstTotal: 0,
  grandTotal: grossAmount,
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

const takenBack = (entry: EventOrderEntry): ShopSale => {
  const { saleId, createdAt: at, grossAmount: sales, party } = entry;
  const cost = 0 - sumOf(party.items, (line) => roundPaise(line.cost * line.quantity));
  return saleOfChange({
    kind: "BILL",
    recordId: saleId,
    text: `${party.bookingNumber} · ${party.hostName}`,
    at,
    inDrawerAt: at,
    isOwnDay: false,
    figures: { count: 0, sales, cost },
    sold: { less: billOf({ ...entry, grossAmount: 0 - sales }) },
  });
};

const sales = oncePerVersion((entries: readonly RevenueEntry[]): readonly ShopSale[] => {
  const orders = entries.filter(isOfEventOrder);
  const isSameDay = ({ createdAt, party: { takesBack } }: EventOrderEntry) =>
    !!takesBack && toLocalDateKey(takesBack) === toLocalDateKey(createdAt);
  // What was reopened on the same day was sold by nobody.
  const undone = new Set(orders.filter(isSameDay).map(({ saleId, party }) => `${saleId} ${party.takesBack}`));
  return orders
    .filter((entry) => !isSameDay(entry) && !undone.has(`${entry.saleId} ${entry.createdAt}`))
    .map((entry) => (entry.party.takesBack === undefined ? saleOfBill(billOf(entry)) : takenBack(entry)))
    .reverse();
});

/** Newest first. */
export const salesOfEventOrders = (businessId: string): readonly ShopSale[] =>
  sales(financialEngine.getRevenueEntries(businessId));
