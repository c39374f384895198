/** Sales on credit for the suites of dues: an invoice, its sale, and what both mean for the customer's khata. */
import { type Customer, customerEngine } from "../../utils/customerEngine/index.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import { type SalesInvoice, salesEngine } from "../sales/index.ts";
import { type SampleInvoice, sampleCreditInvoice, sampleSaleOf } from "../sales/sampleCreditInvoice.ts";

/**
 * Pairs each kind of record with its storage prefix and the engine's own reader. Prefix plus
 * business id makes the key, and both halves must mean the same list: with another prefix the
 * records written here would not show up in what the reader returns.
 */
const stored = {
  invoices: { prefix: "tolvenu_invoices_v1_", list: salesEngine.listInvoices },
  sales: { prefix: "tolvenu_completed_sales_v1_", list: salesEngine.listCompletedSales },
};

export function appendRecord(kind: keyof typeof stored, businessId: string, record: object): void {
  const { prefix, list } = stored[kind];
  // Reads the whole list, adds the record at the end and writes everything back. An id that is
  // already there is not replaced but stands twice.
  safeStorage.setItem(`${prefix}${businessId}`, JSON.stringify([...list(businessId), record]));
}

/**
 * The changes are laid over the invoice one level deep, so a nested object such as summary is
 * replaced whole. An unknown id changes no invoice, though the list is still written.
 */
export function changeInvoice(businessId: string, invoiceId: string, changes: Partial<SalesInvoice>): void {
  const changed = salesEngine
    .listInvoices(businessId)
    .map((invoice) => (invoice.id === invoiceId ? { ...invoice, ...changes } : invoice));
  safeStorage.setItem(`${stored.invoices.prefix}${businessId}`, JSON.stringify(changed));
}

/** As a sale at the counter of the back office books it. */
export function postSaleToKhata({ businessId, customerSnapshot, ...invoice }: SalesInvoice, paidNow: number): void {
  const { invoiceNumber, invoiceDate, summary } = invoice;
  // Shared by both entries, so the receipt carries the same customer and date as the invoice.
  const posting = { customerId: customerSnapshot.customerId, entryDate: invoiceDate };
  customerEngine.postCustomerLedgerEntry(businessId, {
    ...posting,
    entryType: "INVOICE",
    referenceType: "SALES_INVOICE",
    referenceId: invoiceNumber,
    debit: summary.netPayable,
    credit: 0,
    description: `POS Tax Invoice Issued #${invoiceNumber}`,
  });
  // The invoice is debited in full and the payment credited apart: 1000 with 400 paid now gives a
  // debit of 1000 and a credit of 400, so 600 stays due. Without a payment there is no receipt.
  if (paidNow <= 0) return;
  customerEngine.postCustomerLedgerEntry(businessId, {
    ...posting,
    entryType: "RECEIPT",
    referenceType: "PAYMENT_RECEIPT",
    referenceId: `PAY-${invoiceNumber}`,
    debit: 0,
    credit: paidNow,
    description: `Payment received against POS Invoice #${invoiceNumber}`,
  });
}

export function seedCreditSale(customer: Customer, total: number, more: Partial<SampleInvoice> = {}): SalesInvoice {
  const invoice = sampleCreditInvoice({ customer, total, ...more });
  appendRecord("invoices", invoice.businessId, invoice);
  appendRecord("sales", invoice.businessId, sampleSaleOf(invoice));
  // Left out, paidNow counts as 0 and the whole total stays on the khata.
  postSaleToKhata(invoice, more.paidNow ?? 0);
  return invoice;
}
