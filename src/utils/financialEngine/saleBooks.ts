/** What a sale of the back office leaves in the books: its payments, its revenue with the tax, the cost of its goods. */
import type { SoldLine } from "../../shared/bill.ts";
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { sumOf, toTwoDecimals } from "../../shared/money.ts";
import { accountOfMethod } from "../../shared/waysToPay.ts";
import { addTo, defineRecordList } from "../books/recordList.ts";
import type { WrittenRecord } from "../books/records.ts";
import { appendFinancialMovements, type FinancialMovement, MONEY_MOVED_EVENT } from "./moneyBook.ts";

const updatedEvent = MONEY_MOVED_EVENT;

export interface PaymentRecord extends WrittenRecord {
  saleId: string;
  invoiceId: string;
  customerId: string;
  amount: number;
  /** CREDIT is what stays on the customer's khata; no money moves for it. */
  paymentMethod: string;
  status: "PAID";
  referenceNumber?: string | undefined;
}

export interface RevenueEntry {
  id: string;
  businessId: string;
  saleId: string;
  invoiceId: string;
  saleDate: string;
  /** With tax. */
  grossAmount: number;
  taxableAmount: number;
  cgstAmount: number;
  sgstAmount: number;
  igstAmount: number;
  totalTaxAmount: number;
  /** Without tax, which is the government's and never the shop's; the paise that the total was rounded by are in it. */
  netRevenue: number;
  currency: "INR";
  createdAt: string;
  createdByUserId: string;
  /** Of an order for a party, not of a customer or supplier: books that stand know it by this name. */
  party?: EventOrderSold;
}

/** A party order has no invoice and no goods of the catalogue: its sale says itself what it was. */
export interface EventOrderSold {
  bookingNumber: string;
  hostName: string;
  hostPhone: string;
  items: readonly SoldLine[];
  /** In older books of a restaurant: it was sold on the very day on which it is taken back, maybe at another till. */
  isOfToday?: true;
}

export interface CogsEntry {
  id: string;
  businessId: string;
  saleId: string;
  saleItemId: string;
  productId: string;
  productName: string;
  sku: string;
  quantity: number;
  unitCost: number;
  totalCost: number;
  costingMethod: string;
  inventoryMovementId: string;
  createdAt: string;
}

export interface GrossProfitSummary {
  saleId: string;
  grossAmount: number;
  taxableRevenue: number;
  totalCogs: number;
  grossProfit: number;
  marginPercentage: number;
}

/** Everything that one completed sale wrote; its void goes back along it. */
export interface SaleCascadeTrace {
  saleId: string;
  saleNumber: string;
  invoiceId: string;
  invoiceNumber: string;
  customerSnapshot?:
    | {
        customerId: string;
        customerName: string;
        customerCode: string;
        mobile: string;
        email?: string | undefined;
        gstin?: string | undefined;
        state?: string | undefined;
        isWalkIn: boolean;
      }
    | undefined;
  inventoryMovementIds: readonly string[];
  /** Absent for a walk-in. */
  customerLedgerEntryId?: string | undefined;
  paymentIds: readonly string[];
  financialMovementIds: readonly string[];
  revenueEntryId: string;
  cogsEntryIds: readonly string[];
  outboxEventId: string;
  auditLogId: string;
  grossProfitSummary: GrossProfitSummary;
  completedAt: string;
}

export const payments = defineRecordList<PaymentRecord>({
  prefix: "tolvenu_payments_v1_",
  updatedEvent,
  backup: "shop",
  reset: "never",
});
export const revenue = defineRecordList<RevenueEntry>({
  prefix: "tolvenu_revenue_v1_",
  updatedEvent,
  backup: "shop",
  reset: "never",
});
export const costs = defineRecordList<CogsEntry>({
  prefix: "tolvenu_cogs_v1_",
  updatedEvent,
  backup: "shop",
  reset: "never",
});
export const traces = defineRecordList<SaleCascadeTrace>({
  prefix: "tolvenu_cascade_trace_v1_",
  backup: "shop",
  reset: "never",
});

export const appendCascadeTrace = (businessId: string, trace: SaleCascadeTrace): void =>
  addTo(traces, businessId, [trace]);

export const findCascadeTrace = (businessId: string, saleId: string): SaleCascadeTrace | undefined =>
  traces.read(businessId).find((trace) => trace.saleId === saleId);

export interface SalePaymentInput {
  method: string;
  amount: number;
  reference?: string | undefined;
}

/** Money that was given goes into its account; what stays owed is noted as a payment of its own kind. */
export function recordSalePayments(sale: {
  businessId: string;
  saleId: string;
  invoiceId: string;
  customerId: string;
  payments: readonly SalePaymentInput[];
  createdByUserId: string;
  createdByUserName: string;
}): { paymentRecords: PaymentRecord[]; financialMovements: FinancialMovement[] } {
  const { businessId, saleId, invoiceId, customerId, createdByUserId, createdByUserName } = sale;
  const by = { createdAt: nowIso(), createdByUserId, createdByUserName };
  const paymentRecords = sale.payments
    .filter(({ method, amount }) => amount > 0 || method === "CREDIT")
    .map(
      ({ method, amount, reference }): PaymentRecord => ({
        id: newId("pay", 5),
        businessId,
        saleId,
        invoiceId,
        customerId,
        amount,
        paymentMethod: method,
        status: "PAID",
        referenceNumber: reference,
        ...by,
      }),
    );
  const financialMovements = paymentRecords
    .filter(({ paymentMethod, amount }) => paymentMethod !== "CREDIT" && amount > 0)
    .map(
      ({ id, amount, paymentMethod, referenceNumber }): FinancialMovement => ({
        id: newId("fin_mvt", 5),
        businessId,
        saleId,
        invoiceId,
        paymentId: id,
        amount,
        accountType: accountOfMethod(paymentMethod),
        direction: "IN",
        reference: referenceNumber || `SALE_${saleId}`,
        description: `Payment collected via ${paymentMethod} for Invoice #${invoiceId}`,
        ...by,
      }),
    );
  addTo(payments, businessId, paymentRecords);
  appendFinancialMovements(businessId, financialMovements);
  return { paymentRecords, financialMovements };
}

export function recordRevenueEntry(
  sale: Pick<
    RevenueEntry,
    | "businessId"
    | "saleId"
    | "invoiceId"
    | "saleDate"
    | "grossAmount"
    | "taxableAmount"
    | "cgstAmount"
    | "sgstAmount"
    | "igstAmount"
    | "createdByUserId"
    | "party"
  >,
): RevenueEntry {
  const { cgstAmount, sgstAmount, igstAmount, taxableAmount } = sale;
  const totalTaxAmount = toTwoDecimals(cgstAmount + sgstAmount + igstAmount);
  const entry: RevenueEntry = {
    id: newId("rev", 5),
    ...sale,
    grossAmount: toTwoDecimals(sale.grossAmount),
    taxableAmount: toTwoDecimals(taxableAmount),
    cgstAmount: toTwoDecimals(cgstAmount),
    sgstAmount: toTwoDecimals(sgstAmount),
    igstAmount: toTwoDecimals(igstAmount),
    totalTaxAmount,
    netRevenue: toTwoDecimals(sale.grossAmount - totalTaxAmount),
    currency: "INR",
    createdAt: nowIso(),
  };
  addTo(revenue, sale.businessId, [entry]);
  return entry;
}

export function computeGrossProfitSummary(netRevenue: number, entries: readonly CogsEntry[]): GrossProfitSummary {
  const totalCogs = sumOf(entries, ({ totalCost }) => totalCost);
  const grossProfit = toTwoDecimals(netRevenue - totalCogs);
  return {
    saleId: entries[0]?.saleId ?? "",
    grossAmount: netRevenue,
    taxableRevenue: netRevenue,
    totalCogs,
    grossProfit,
    marginPercentage: netRevenue > 0 ? toTwoDecimals((grossProfit / netRevenue) * 100) : 0,
  };
}
