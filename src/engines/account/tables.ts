/** A restaurant's bills in the form in which the counter has its own, so that every report counts both alike. */
import { oncePerVersion } from "../../shared/lists.ts";
import type { QuickBill } from "../../utils/dukanStoreEngine/index.ts";
import {
  goodsOfBill,
  isBillCountedInTotals,
  isZomatoSwiggyOrderBill,
  type RestaurantBill,
  RestaurantOmniEngine,
  recordFigures,
} from "../../utils/restaurantOmniEngine/index.ts";

export type TableBill = QuickBill & {
  cardPaid?: number;
  /** By the platform that took the order: neither is its money in a purse of the shop, nor does the customer owe it. */
  isPaidOut?: boolean;
  /** The business, where the sale stands in the back office. */
  bookedIn?: string;
};

const { cash, upi, card, udhaar } = recordFigures.billFigures;

const asCounterBill = oncePerVersion(
  (bill: RestaurantBill): TableBill => ({
    id: bill.id,
    billNumber: bill.billNumber,
    createdAt: bill.createdAt,
    customerName: bill.khataCustomerName || bill.customerName || "Walk-in Guest",
    customerPhone: bill.customerPhone,
    ...goodsOfBill(bill),
    isGstBill: bill.gstEnabled,
    paymentMode: bill.paymentMode === "CARD" ? "UPI" : bill.paymentMode,
    cashPaid: cash(bill),
    upiPaid: upi(bill),
    cardPaid: card(bill),
    udhaarAmount: udhaar(bill),
    isPaidOut: isZomatoSwiggyOrderBill(bill),
    ...(bill.khataCustomerId && { khataPosting: { accountId: bill.khataCustomerId, credit: 0, paid: 0 } }),
    createdByName: bill.createdByName,
    createdByRole: "OWNER",
    actorLabel: bill.actorLabel,
  }),
);

export const countedAtTables = oncePerVersion((bills: readonly RestaurantBill[]): readonly TableBill[] =>
  bills.filter((bill) => !bill.deletedAt && isBillCountedInTotals(bill)).map(asCounterBill),
);

export const tableBills = (businessId: string): readonly TableBill[] =>
  countedAtTables(RestaurantOmniEngine.getBills(businessId));
