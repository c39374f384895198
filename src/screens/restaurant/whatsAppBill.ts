/** A restaurant's bill for the guest's phone: what the shop's own WhatsApp wants to know, and a text for a chat. */
import { type ReceiptPayload, shopDetails } from "../../engines/printing/index.ts";
import { isWalkInName } from "../../shared/khata.ts";
import { formatInr } from "../../shared/money.ts";
import { phoneDigits } from "../../shared/phones.ts";
import { messageLines } from "../../ui/bills/messageLines.ts";
import type { WhatsAppMessage } from "../../ui/bills/useWhatsApp.ts";
import type { RestaurantBill } from "../../utils/restaurantOmniEngine/index.ts";

type Payment = Partial<Pick<RestaurantBill, "cashPaid" | "upiPaid" | "cardPaid" | "udhaarAmount">>;

export function billMessage(
  businessId: string,
  slip: ReceiptPayload,
  payment: Payment,
  texts: { head: string; total: string; close?: string },
): WhatsAppMessage {
  const { sums, ...moment } = messageLines(slip);
  const lines = [
    `*${slip.shopName}* — ${texts.head}`,
    ...slip.items.map(({ name, quantity, price }) => `• ${quantity}× ${name} = ${formatInr(price * quantity)}`),
    ...sums,
    `*${texts.total}:* ${formatInr(slip.grandTotal)}`,
    texts.close,
  ];
  return {
    route: "/api/tenants/whatsapp/send-bill",
    phone: slip.customerPhone,
    fallbackText: lines.filter(Boolean).join("\n"),
    body: {
      ...shopDetails(businessId),
      ...moment,
      shopName: slip.shopName,
      customerPhone: phoneDigits(slip.customerPhone),
      customerName: isWalkInName(slip.customerName) ? "Valued Guest" : slip.customerName,
      billNumber: slip.billNumber,
      tableLabel: slip.tableLabel,
      items: slip.items.map(({ name, quantity, price }) => ({ name, qty: quantity, unitPrice: price })),
      sums,
      grossTotal: slip.grandTotal,
      paymentMode: slip.paymentMode,
      cashPaid: payment.cashPaid,
      upiPaid: payment.upiPaid,
      cardPaid: payment.cardPaid,
      udhaarAmount: payment.udhaarAmount,
    },
  };
}

export const settledBillMessage = (businessId: string, bill: RestaurantBill, slip: ReceiptPayload): WhatsAppMessage =>
  billMessage(businessId, slip, bill, { head: `Bill ${bill.billNumber}`, total: "Total" });
