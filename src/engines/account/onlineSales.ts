/** Paid orders of the online store as the reports read every sale. They write no tax invoice. */
import { halvesByLine } from "../../shared/bill.ts";
import { toLocalDateKey } from "../../shared/days.ts";
import { oncePerVersions } from "../../shared/lists.ts";
import { roundPaise } from "../../shared/money.ts";
import type { QuickBill, QuickBillItem } from "../../utils/dukanStoreEngine/index.ts";
import { financialEngine, type RevenueEntry } from "../../utils/financialEngine/index.ts";
import { orders } from "../onlineStore/books.ts";
import type { OnlineOrder, OrderLine } from "../onlineStore/types.ts";
import type { SaleLine } from "../sales/types.ts";
import { oppositeOf, type ShopLine, type ShopSale, summaryWith } from "./sales.ts";

const saleOf = ({ createdAt }: RevenueEntry, order: OnlineOrder): ShopSale => {
  const { orderId, orderNumber, businessId, customerId, customerName, customerPhone, pricingSnapshot } = order;
  const { taxTotal, grandTotal } = pricingSnapshot;
  return {
    id: orderId,
    saleId: orderId,
    businessId,
    invoiceNumber: orderNumber,
    invoiceDate: createdAt,
    dueDate: createdAt,
    createdAt,
    businessSnapshot: { businessId, businessName: "" },
    customerSnapshot: { customerId, customerName, customerCode: "", mobile: customerPhone, isWalkIn: false },
    items: linesOf(order),
    status: "ISSUED",
    createdByUserId: "",
    createdByUserName: "",
    summary: summaryWith({ subTotal: subTotalOf(pricingSnapshot), discount: 0, gst: taxTotal, total: grandTotal }),
    payments: [{ method: order.paidBy ?? "BANK_TRANSFER", amount: grandTotal }],
  };
};

/** As on every bill: without the tax, also where some prices hold it, and with the delivery. */
const subTotalOf = ({ grandTotal, taxTotal }: OnlineOrder["pricingSnapshot"]): number =>
  roundPaise(grandTotal - taxTotal);

const billedLine = (item: OrderLine): QuickBillItem => ({
  id: item.productId,
  name: item.productName,
  price: item.unitPrice,
  quantity: item.quantity,
  unit: item.unit,
  gstRate: item.taxRate,
  ...(item.taxAmount > 0 && item.lineTotal === item.lineSubtotal && { isTaxInPrice: true }),
});

function linesOf({ orderId, items, pricingSnapshot }: OnlineOrder): ShopLine[] {
  const { deliveryFee, taxTotal } = pricingSnapshot;
  const halves = halvesByLine(
    items.map(billedLine),
    items.map(({ taxAmount }) => taxAmount),
    taxTotal,
  );
  const line = (
    id: string,
    given: Omit<ShopLine, "id" | "mrp" | "discountType" | "discountValue" | "discountAmount">,
  ) => ({
    id,
    ...given,
    mrp: given.unitPrice,
    discountType: "FIXED" as const,
    discountValue: 0,
    discountAmount: 0,
  });
  const goods = items.map((item, at) =>
    line(`${orderId} ${at}`, {
      productId: item.productId,
      productName: item.productName,
      sku: item.sku,
      unitCode: item.unit,
      quantity: item.quantity,
      unitPrice: item.unitPrice,
      taxConfig: { gstRate: item.taxRate } as SaleLine["taxConfig"],
      taxDetails: {
        taxableAmount: roundPaise(item.lineTotal - item.taxAmount),
        totalTaxAmount: item.taxAmount,
        ...halves[at],
        igstAmount: 0,
      } as SaleLine["taxDetails"],
      itemSubtotal: item.lineSubtotal,
      itemNetTotal: item.lineTotal,
    }),
  );
  if (!deliveryFee) return goods;
  const delivery = line(`${orderId} delivery`, {
    productId: "delivery",
    productName: "Delivery",
    sku: "",
    unitCode: "",
    // It is no piece that was sold.
    quantity: 0,
    unitPrice: deliveryFee,
    taxConfig: {} as SaleLine["taxConfig"],
    taxDetails: { taxableAmount: deliveryFee, totalTaxAmount: 0 } as SaleLine["taxDetails"],
    itemSubtotal: deliveryFee,
    itemNetTotal: deliveryFee,
    cost: 0,
  });
  return [...goods, delivery];
}

const paidOrders = oncePerVersions(
  (known: readonly OnlineOrder[], entries: readonly RevenueEntry[]): readonly ShopSale[] => {
    if (known.length === 0) return [];
    const byId = new Map(known.map((order) => [order.orderId, order]));
    const paidOn = (orderId: string) => entries.find(({ saleId }) => saleId === orderId)!.createdAt;
    return entries.flatMap((entry) => {
      const order = byId.get(entry.saleId);
      if (!order) return [];
      const sale = saleOf(entry, order);
      if (!order.returned) return sale;
      // Nobody sold what came back on the same day.
      if (toLocalDateKey(paidOn(order.orderId)) === toLocalDateKey(order.returned.at)) return [];
      return entry.grossAmount < 0 ? oppositeOf(sale, entry.createdAt, sale.payments) : sale;
    });
  },
);

/** The same as the counter's list of bills shows them, each when it was paid. */
export interface OnlineBill extends QuickBill {
  order: OnlineOrder;
}

const billOf = (order: OnlineOrder, createdAt: string): OnlineBill => {
  const { orderId: id, orderNumber, customerName, customerPhone, items, pricingSnapshot, paidBy, returned } = order;
  const { taxTotal, deliveryFee, grandTotal } = pricingSnapshot;
  const isCash = paidBy === "CASH";
  const delivery = { id: "delivery", name: "Delivery", price: deliveryFee, quantity: 1, gstRate: 0 };
  return {
    order,
    id,
    billNumber: orderNumber,
    customerName,
    customerPhone,
    items: [...items.map(billedLine), ...(deliveryFee > 0 ? [delivery] : [])],
    subTotal: subTotalOf(pricingSnapshot),
    gstTotal: taxTotal,
    grandTotal,
    paymentMode: isCash ? "CASH" : "UPI",
    cashPaid: isCash ? grandTotal : 0,
    upiPaid: isCash ? 0 : grandTotal,
    udhaarAmount: 0,
    isGstBill: taxTotal > 0,
    createdByName: "Online Store",
    createdByRole: "OWNER",
    actorLabel: "Online Store",
    createdAt,
    ...(returned && {
      approvalStatus: "REJECTED",
      voidedReason: returned.reason,
      voidedBy: returned.by,
      voidedAt: returned.at,
    }),
  };
};

const paidBills = oncePerVersions(
  (known: readonly OnlineOrder[], entries: readonly RevenueEntry[]): readonly OnlineBill[] => {
    const paid = known.filter(({ paymentStatus }) => paymentStatus === "PAID");
    if (paid.length === 0) return none;
    const paidAt = new Map(entries.map(({ saleId, createdAt }) => [saleId, createdAt] as const).reverse());
    return paid.map((order) => billOf(order, paidAt.get(order.orderId) ?? order.createdAt));
  },
);
const none: readonly OnlineBill[] = [];

export const billsOnline = (businessId: string): readonly OnlineBill[] =>
  paidBills(orders.read(businessId), financialEngine.getRevenueEntries(businessId));

/** Each on the day on which it was paid. */
export const salesOnline = (businessId: string): readonly ShopSale[] =>
  paidOrders(orders.read(businessId), financialEngine.getRevenueEntries(businessId));
