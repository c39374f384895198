/** Zomato and Swiggy orders keyed in by hand, and parcels over the counter. */

import { time12, toLocalDateKey } from "../../shared/days.ts";
import { trimmed, wholeRupees } from "../../shared/given.ts";
import { roundRupee, sumOf } from "../../shared/money.ts";
import { Refused } from "../../shared/refused.ts";
import { dayAt, isWithin, spanOfDay } from "../../shared/spans.ts";
import { logSettledBillActivity } from "./activity.ts";
import { finalizeAndRecordBill, takeBillNumber } from "./bills.ts";
import { changeRestaurant, loadState, shopNowMs } from "./books.ts";
import { plateName, subTotalOf } from "./lines.ts";
import { creditOfBill, isBillCountedInTotals } from "./merge/khata.ts";
import { platformOrderLabel } from "./paidBy.ts";
import type { OnlinePlatformOrder, ParcelOrderRow, ParcelOrdersSummary } from "./payloads.ts";
import { pushServerImmediate } from "./sync.ts";
import { logSent, newTicket } from "./tickets.ts";
import type { RestaurantBill } from "./types.ts";

export function recordOnlinePlatformOrder(businessId: string, order: OnlinePlatformOrder): RestaurantBill {
  const { bill, kot } = changeRestaurant(businessId, (books) => {
    if (!order.items?.length) throw new Refused("INVALID", "Add at least one dish item for the Zomato / Swiggy order.");
    const isSwiggy = order.platform === "SWIGGY";
    const platformName = isSwiggy ? "Swiggy" : "Zomato";
    const number = takeBillNumber(books);
    const externalOrderId = order.externalOrderId?.trim().replace(/^#/, "") || number;
    const packagingCharge = wholeRupees(order.packagingCharge);
    const payout = order.platformPayoutAmount;
    const isPayoutKnown = payout !== undefined && payout !== null && Number.isFinite(Number(payout));
    const total = Math.max(0, roundRupee(isPayoutKnown ? Number(payout) : subTotalOf(order.items) + packagingCharge));
    const onlinePaymentStatus = order.paymentStatus ?? "ONLINE_PAID";
    const isPaidOnline = onlinePaymentStatus === "ONLINE_PAID";
    const place = { label: platformOrderLabel(order.platform, externalOrderId), orderType: "ZOMATO_SWIGGY" } as const;
    const recorded = finalizeAndRecordBill(books, {
      tableLabel: place.label,
      orderType: place.orderType,
      billNumber: `${isSwiggy ? "SWG" : "ZOM"}-${number}`,
      finalItems: order.items,
      paymentMode: isPaidOnline ? "UPI" : "CASH",
      options: {
        customerName: trimmed(order.customerName) ?? `${platformName} Customer`,
        customerPhone: order.customerPhone,
        platform: order.platform,
        externalOrderId,
        packagingCharge,
        platformPayoutAmount: total,
        grossTotalOverride: total,
        onlinePaymentStatus,
        upiPaid: isPaidOnline ? total : 0,
        cashPaid: isPaidOnline ? 0 : total,
        udhaarAmount: 0,
      },
    });
    const onBill = { isPaid: true, offTableAt: books.now };
    const ticket = order.leavesUnsent ? undefined : newTicket(books, { id: "ONLINE", ...place }, order.items, onBill);
    return { bill: recorded, kot: ticket };
  });
  pushServerImmediate(businessId);
  if (kot) logSent(businessId, kot);
  logSettledBillActivity(businessId, bill);
  return bill;
}

const isParcel = (bill: RestaurantBill): boolean =>
  bill.orderType === "PARCEL" || /parcel|takeaway/i.test(bill.tableLabel ?? "");

export function getParcelOrdersSummary(
  businessId: string,
  range = "TODAY",
  customDateKey?: string,
): ParcelOrdersSummary {
  const books = loadState(businessId);
  const now = shopNowMs(books);
  const customDay = customDateKey ? spanOfDay(customDateKey.slice(0, 10)) : undefined;
  const span =
    { TODAY: dayAt(now), YESTERDAY: dayAt(now, -1), "7D": dayAt(now, -6, 7) }[range] ?? customDay ?? dayAt(now);
  const orders = books.bills
    .filter((bill) => isWithin(span, bill.createdAt) && isBillCountedInTotals(bill) && isParcel(bill))
    .map(parcelRow)
    .sort((a, b) => (a.createdAt < b.createdAt ? 1 : a.createdAt > b.createdAt ? -1 : 0));
  return {
    totalParcelsCount: orders.length,
    totalParcelSales: sumOf(orders, (row) => row.grossTotal),
    parcelPaidAmount: sumOf(orders, (row) => row.paidAmount),
    parcelUdhaarAmount: sumOf(orders, (row) => row.udhaarAmount),
    orders,
  };
}

function parcelRow(bill: RestaurantBill): ParcelOrderRow {
  const grossTotal = bill.grossTotal || 0;
  const udhaarAmount = creditOfBill(bill);
  const summaryOf = (line: RestaurantBill["items"][number]) => `${line.qty}x ${plateName(line)}`;
  return {
    id: bill.id,
    billNumber: bill.billNumber,
    dateKey: toLocalDateKey(bill.createdAt),
    timeLabel: time12(bill.createdAt),
    createdAt: bill.createdAt,
    customerName: bill.khataCustomerName || bill.customerName || "Walk-in Parcel",
    customerPhone: bill.customerPhone ?? "",
    tableLabel: bill.tableLabel || "Parcel Counter",
    items: bill.items,
    itemsSummary: bill.items.map(summaryOf).join(", "),
    grossTotal,
    paidAmount: Math.max(0, grossTotal - udhaarAmount),
    udhaarAmount,
    paymentMode: bill.paymentMode,
  };
}
