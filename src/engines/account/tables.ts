/** A restaurant's bills and kharcha in the form in which the counter has its own, so that every sum counts both alike. */
import { oncePerVersion } from "../../shared/lists.ts";
import { roundPaise } from "../../shared/money.ts";
import { costOfBill, type QuickBill } from "../../utils/dukanStoreEngine/index.ts";
import {
  isBillCountedInTotals,
  partOfBill,
  type RestaurantBill,
  RestaurantOmniEngine,
} from "../../utils/restaurantOmniEngine/index.ts";
import { inPeriod } from "../reports/periods.ts";

export type TableBill = QuickBill & { cardPaid?: number };

const asCounterBill = oncePerVersion(
  (bill: RestaurantBill): TableBill => ({
    id: bill.id,
    billNumber: bill.billNumber,
    createdAt: bill.createdAt,
    customerName: bill.khataCustomerName || bill.customerName || "Walk-in Guest",
    customerPhone: bill.customerPhone,
    items: (bill.items ?? []).map(({ dishId, name, unitPrice, qty, unitMakingCost }) => ({
      id: dishId,
      name,
      price: unitPrice,
      quantity: qty,
      cost: unitMakingCost || 0,
      unit: "Plate",
    })),
    subTotal: bill.subTotalBeforeDiscount,
    discountAmount: bill.discountAmount,
    gstTotal: bill.gstAmount || 0,
    grandTotal: bill.grossTotal,
    isGstBill: bill.gstEnabled,
    paymentMode: bill.paymentMode === "CARD" ? "UPI" : bill.paymentMode,
    cashPaid: partOfBill(bill, "CASH"),
    upiPaid: partOfBill(bill, "UPI"),
    cardPaid: partOfBill(bill, "CARD"),
    udhaarAmount: partOfBill(bill, "UDHAAR"),
    ...(bill.khataCustomerId && { khataPosting: { accountId: bill.khataCustomerId, credit: 0, paid: 0 } }),
    createdByName: bill.createdByName,
    createdByRole: "OWNER",
    actorLabel: bill.actorLabel,
  }),
);

const counted = oncePerVersion((bills: readonly RestaurantBill[]): readonly TableBill[] =>
  bills.filter((bill) => !bill.deletedAt && isBillCountedInTotals(bill)).map(asCounterBill),
);

export const tableBills = (businessId: string): readonly TableBill[] =>
  counted(RestaurantOmniEngine.getBills(businessId));

export function tableFigures(businessId: string, startDate: string, endDate: string) {
  const isMeant = inPeriod({ startDate, endDate });
  const sums = { sales: 0, gst: 0, cost: 0, running: 0 };
  for (const bill of tableBills(businessId)) {
    if (!isMeant(bill.createdAt)) continue;
    sums.sales += bill.grandTotal;
    sums.gst += bill.gstTotal;
    sums.cost += costOfBill(bill);
  }
  for (const { amount, createdAt, deletedAt } of RestaurantOmniEngine.getKitchenExpenses(businessId)) {
    if (!deletedAt && isMeant(createdAt)) sums.running += amount;
  }
  return {
    sales: roundPaise(sums.sales),
    gst: roundPaise(sums.gst),
    cost: roundPaise(sums.cost),
    running: roundPaise(sums.running),
  };
}
