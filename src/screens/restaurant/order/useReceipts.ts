/** Slips of a restaurant's bills under the shop's header. */
import { useMemo } from "react";
import { getReceiptShopHeader, type ReceiptPayload, restaurantReceipt } from "../../../engines/printing/index.ts";
import { nowIso } from "../../../shared/clock.ts";
import type { RestaurantBill, RestaurantTableSlot, TableOrderItem } from "../../../utils/restaurantOmniEngine/index.ts";
import type { OpenBill } from "./useTableBill.ts";

export function useReceipts(businessId: string, businessName: string) {
  return useMemo(() => {
    // Read at each print: who is at the till, and the header, may have changed since the screen opened.
    const shopNow = () => {
      const header = getReceiptShopHeader(businessId);
      return { ...header, shopName: businessName || header.shopName };
    };
    return {
      receiptOf: (bill: RestaurantBill): ReceiptPayload => restaurantReceipt(bill, shopNow()),
      guestSlipOf: (slot: RestaurantTableSlot, lines: TableOrderItem[], open: OpenBill): ReceiptPayload => ({
        ...restaurantReceipt(unpaidBill(slot, lines, open), shopNow()),
        paymentMode: "Not paid yet",
      }),
    };
  }, [businessId, businessName]);
}

/** The bill as the guest gets it before paying; it is in no books. */
function unpaidBill(
  slot: RestaurantTableSlot,
  items: TableOrderItem[],
  { bill, adjustments, gst }: OpenBill,
): RestaurantBill {
  const taxInside = gst.isInPrice ? bill.gstTotal : 0;
  return {
    id: "",
    billNumber: slot.lastBillNumber ?? "",
    tableLabel: slot.label,
    orderType: slot.orderType,
    items,
    subTotalBeforeDiscount: bill.subTotal - taxInside,
    discountAmount: bill.discountAmount,
    offerLabel: adjustments.offerLabel.trim(),
    roundOffAdjustment: bill.roundOff,
    gstEnabled: gst.isOn,
    gstSlabPercent: gst.slabPercent,
    isTaxInPrice: gst.isInPrice,
    gstAmount: bill.gstTotal,
    cgstAmount: bill.cgstAmount,
    sgstAmount: bill.sgstAmount,
    grossTotal: bill.total,
    makingCostTotal: 0,
    paymentMode: "CASH",
    createdByRole: "",
    createdByName: "",
    actorLabel: "",
    isToday: true,
    createdAt: nowIso(),
    ...(slot.customerName && { customerName: slot.customerName }),
    ...(slot.customerPhone && { customerPhone: slot.customerPhone }),
  };
}
