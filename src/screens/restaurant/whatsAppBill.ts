/** A restaurant's bill for the guest's phone: what the shop's own WhatsApp wants to know, and a text for a chat. */
import { shopDetails } from "../../engines/printing/index.ts";
import { formatInr } from "../../shared/money.ts";
import { phoneDigits } from "../../shared/phones.ts";
import type { WhatsAppMessage } from "../../ui/bills/useWhatsApp.ts";
import type { RestaurantBill, TableOrderItem } from "../../utils/restaurantOmniEngine/index.ts";

interface SentBill extends Partial<Pick<RestaurantBill, "cashPaid" | "upiPaid" | "cardPaid" | "udhaarAmount">> {
  billNumber: string;
  tableLabel: string;
  customerName: string | undefined;
  customerPhone: string | undefined;
  items: readonly TableOrderItem[];
  grossTotal: number;
  paymentMode: string;
}

export function billMessage(
  businessId: string,
  businessName: string,
  bill: SentBill,
  texts: { head: string; total: string; close?: string },
): WhatsAppMessage {
  const shopName = businessName || shopDetails(businessId).shopName || "";
  const lines = [
    `*${shopName}* — ${texts.head}`,
    ...bill.items.map(({ qty, name, portion, unitPrice }) => {
      return `• ${qty}× ${name} (${portion}) = ₹${unitPrice * qty}`;
    }),
    `*${texts.total}:* ${formatInr(bill.grossTotal)}`,
    texts.close,
  ];
  return {
    route: "/api/tenants/whatsapp/send-bill",
    phone: bill.customerPhone,
    fallbackText: lines.filter(Boolean).join("\n"),
    body: {
      ...shopDetails(businessId),
      shopName,
      customerPhone: phoneDigits(bill.customerPhone),
      customerName: bill.customerName || "Valued Guest",
      billNumber: bill.billNumber,
      tableLabel: bill.tableLabel,
      grossTotal: bill.grossTotal,
      paymentMode: bill.paymentMode,
      cashPaid: bill.cashPaid,
      upiPaid: bill.upiPaid,
      cardPaid: bill.cardPaid,
      udhaarAmount: bill.udhaarAmount,
      items: bill.items.map(({ name, portion, qty, unitPrice }) => ({ name, portion, qty, unitPrice })),
    },
  };
}

export const settledBillMessage = (businessId: string, businessName: string, bill: RestaurantBill): WhatsAppMessage =>
  billMessage(
    businessId,
    businessName,
    { ...bill, customerName: bill.khataCustomerName || bill.customerName, customerPhone: bill.customerPhone },
    { head: `Bill ${bill.billNumber}`, total: "Total" },
  );
