/** A shop that sells on credit: any number of customers and invoices, its screens of dues, and payments that come in. */
import type { ReactNode } from "react";
import "../../../src/ui/page/styles.css";
import { collectAndSave } from "../../../src/engines/account/collect.ts";
import { findPerson } from "../../../src/engines/account/people.ts";
import { allocations, collections } from "../../../src/engines/receivables/books.ts";
import type { PaymentAllocation } from "../../../src/engines/receivables/index.ts";
import type { SalesInvoice } from "../../../src/engines/sales/index.ts";
import { completedSales, invoices } from "../../../src/engines/sales/salesBooks.ts";
import { sampleCreditInvoice, sampleSaleOf } from "../../../src/engines/sales/sampleCreditInvoice.ts";
import { ReceivablesAnalyticsScreen } from "../../../src/screens/khata/analytics/ReceivablesAnalyticsScreen.tsx";
import { CustomerManagementScreen } from "../../../src/screens/khata/customers/CustomerManagementScreen.tsx";
import { CustomerReceivablesScreen } from "../../../src/screens/khata/receivables/CustomerReceivablesScreen.tsx";
import { register, totalsOf } from "../../../src/utils/customerEngine/customerBooks.ts";
import type { Customer, CustomerLedgerEntry } from "../../../src/utils/customerEngine/index.ts";
import { openDocuments, whenSaved } from "../../../src/utils/documents/index.ts";
import { timeOpening } from "./timeOpening.tsx";

const person = { id: "u1", name: "Asha", role: "CLIENT_ADMIN" };
const names = ["Ravi Kumar", "Meera Jain", "Imran Qureshi", "Rekha Patidar", "Deepak Verma", "Kavita Joshi"];

/**
 * Customers date from 800 days ago, a minute apart, so up to some hundred thousand of them are
 * older than the oldest invoice, which is less than 730 days old. The id counts from 0 and the
 * code from 1: cus_0 has CUS-00001.
 */
const customerAt = (businessId: string, at: number): Customer => {
  const createdAt = new Date(Date.now() - 800 * 86_400_000 + at * 60_000).toISOString();
  return {
    id: `cus_${at}`,
    businessId,
    customerCode: `CUS-${String(at + 1).padStart(5, "0")}`,
    name: `${names[at % names.length]} ${at}`,
    mobile: String(9_800_000_000 + at),
    customerType: "INDIVIDUAL",
    creditLimit: 50_000,
    creditDays: 30,
    status: "ACTIVE",
    openingBalance: 0,
    openingBalanceType: "RECEIVABLE",
    ...totalsOf(0),
    createdAt,
    updatedAt: createdAt,
  } as Customer;
};

/** Four invoices of five are paid. */
const isPaid = (at: number) => at % 5 !== 0;

/**
 * Settles the whole invoice on its own day. The position is that of the invoice among all, so the
 * ids skip the unpaid ones: alc_4 is followed by alc_6. The payment id has to be the id of the
 * collection made in fill.
 */
const paymentOf = (invoice: SalesInvoice, at: number): PaymentAllocation => ({
  id: `alc_${at}`,
  businessId: invoice.businessId,
  paymentId: `col_${at}`,
  customerId: invoice.customerSnapshot.customerId,
  invoiceId: invoice.id,
  invoiceNumber: invoice.invoiceNumber,
  receivableId: invoice.id.replace("inv_", "rec_"),
  allocatedAmount: invoice.summary.netPayable,
  createdAt: invoice.invoiceDate,
  createdByUserId: person.id,
  createdByUserName: person.name,
});

/**
 * What is sold is a debit. A paid invoice gets a receipt of the same amount as credit, so it adds
 * nothing to what the customer owes; an unpaid one leaves its full amount open.
 */
function entriesOf(invoice: SalesInvoice, at: number): CustomerLedgerEntry[] {
  const { businessId, customerSnapshot, invoiceDate, invoiceNumber, summary } = invoice;
  const entry = (kind: "INVOICE" | "RECEIPT", debit: number, credit: number) =>
    ({
      id: `led_${kind}_${at}`,
      businessId,
      customerId: customerSnapshot.customerId,
      entryDate: invoiceDate,
      entryType: kind,
      referenceType: kind === "INVOICE" ? "SALES_INVOICE" : "PAYMENT_RECEIPT",
      referenceId: invoiceNumber,
      debit,
      credit,
      runningBalance: debit,
      description: kind,
      createdAt: invoiceDate,
      createdByUserId: person.id,
      createdByUserName: person.name,
    }) as CustomerLedgerEntry;
  const sold = entry("INVOICE", summary.netPayable, 0);
  return isPaid(at) ? [sold, entry("RECEIPT", 0, summary.netPayable)] : [sold];
}

/**
 * The keys are the names that timeOpening takes; another name finds no function and throws.
 */
const screens: Record<string, (businessId: string) => ReactNode> = {
  directory: (businessId) => <CustomerManagementScreen businessId={businessId} businessName="Shop" user={person} />,
  ageing: (businessId) => <CustomerReceivablesScreen businessId={businessId} businessName="Shop" user={person} />,
  analytics: (businessId) => (
    <ReceivablesAnalyticsScreen businessId={businessId} businessName="Shop" actorUser={person} />
  ),
};

const creditShop = {
  // All books are made from the same invoices, so that sales, payments, collections and ledger
  // agree. They replace what the shop had, and the answer waits until they are saved.
  async fill(businessId: string, customerCount: number, invoiceCount: number) {
    const customers = Array.from({ length: customerCount }, (_, at) => customerAt(businessId, at));
    const made = Array.from({ length: invoiceCount }, (_, at) => {
      // Invoices are dealt round the customers: of 100 customers, cus_0 gets invoices 0, 100, 200
      // and so on. There must be at least one customer if there are invoices. Invoice 0 is unpaid,
      // so cus_0 has something due for timeCollections.
      const customer = customers[at % customerCount]!;
      // Newest first, over two years.
      const daysAgo = Math.floor((at / invoiceCount) * 730);
      // Totals go from 100 to 999 and start again. With 30 days of credit, unpaid invoices from
      // more than a month ago are overdue and the newest are not.
      return sampleCreditInvoice({ customer, total: 100 + (at % 900), daysAgo, creditDays: 30 });
    });
    invoices.replace(businessId, made);
    completedSales.replace(businessId, made.map(sampleSaleOf));
    // Filtering first and mapping afterwards would number the payments anew, and their ids would
    // no longer follow the invoices.
    const payments = made.flatMap((invoice, at) => (isPaid(at) ? [paymentOf(invoice, at)] : []));
    allocations.replace(businessId, payments);
    // One collection for each allocation, with nothing left over. The id has to come after the
    // spread, or the collection would keep the alc_ id and its allocation would point to a payment
    // that isn't there.
    collections.replace(
      businessId,
      payments.map((payment) => ({
        ...payment,
        id: payment.paymentId,
        customerName: "",
        customerCode: "",
        amount: payment.allocatedAmount,
        paymentMethod: "UPI",
        paymentDate: payment.createdAt,
        allocations: [payment],
        unallocatedAmount: 0,
      })),
    );
    // The invoices are newest first, so turning the entries round puts those of older invoices
    // first. The position that flatMap hands on decides which of them get a receipt, by the same
    // rule as the payments above.
    register.restore(businessId, { parties: customers, ledgers: made.flatMap(entriesOf).reverse() });
    return whenSaved();
  },

  // Hands over the finished element, so making it is not left to the timing helper.
  timeOpening: (name: string, businessId: string) => timeOpening(screens[name]!(businessId)),

  /** Milliseconds of payments of one rupee until each is answered and saved. */
  async timeCollections(businessId: string, count: number): Promise<number[]> {
    const times: number[] = [];
    for (let at = 0; at < count; at++) {
      // Asked anew before each payment, as the last one has changed what is due, and before the
      // clock starts, so that the search is not counted.
      const { id, due } = findPerson(businessId, "cus_0")!;
      const start = performance.now();
      const result = await collectAndSave(businessId, id, due, 1, "CASH", person);
      // A refused payment may be answered quickly and would make the figures look better, so it
      // ends the run.
      if (!result.success) throw new Error(result.message);
      times.push(performance.now() - start);
      // Lets the page finish what one payment set off, so that it doesn't count for the next.
      await new Promise((rest) => setTimeout(rest, 20));
    }
    return times;
  },
};

declare global {
  interface Window {
    creditShop?: typeof creditShop;
  }
}

// Nobody can fill the shop before the documents are open, as the window gets it only afterwards.
await openDocuments();
window.creditShop = creditShop;
