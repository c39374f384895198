/** What the sample businesses send when their books hold no such document. */
import { nowIso } from "../../shared/clock.ts";

/**
 * The id stays the same whatever reference was asked for: "inv_999" and "inv_998" are both
 * recorded as inv_101.
 */
export const sampleInvoice = (mobile: string) => ({
  id: "inv_101",
  invoiceNumber: "INV-2026-101",
  customerSnapshot: { customerId: undefined, customerName: "Valued Customer", mobile },
  businessSnapshot: { businessName: "Demo Sweets & Bakery" },
  summary: { netPayable: 1500 },
  payments: [{ amount: 1500 }],
});

/**
 * Built on each call, so that createdAt is the moment of sending and not of loading.
 */
export const samplePayment = () => ({
  id: "pay_1001",
  referenceNumber: "PAY-1001",
  customerId: undefined,
  amount: 1500,
  paymentMethod: "UPI",
  createdAt: nowIso(),
});

/**
 * With no customer id, the reminder takes the name from here and the number from its fallbacks.
 */
export const sampleReceivable = () => ({
  id: "rec_1024",
  invoiceNumber: "INV-1024",
  customerId: undefined,
  customerName: "Test Customer",
  originalAmount: 2500,
  outstandingAmount: 2500,
  dueDate: "2026-08-30",
});

export const sampleOrder = () => ({
  orderId: "rest_ord_101",
  orderNumber: "101",
  customerSnapshot: { customerId: undefined, customerName: "Guest Diner" },
  restaurantSnapshot: { restaurantName: "Tolvenu Dining" },
  pricingSnapshot: { grandTotal: 450 },
});
