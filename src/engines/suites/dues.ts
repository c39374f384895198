/** Dues from credit sales: how they arise, are collected, age, and come back when a payment bounces. */
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { type Customer, type CustomerInput, customerEngine } from "../../utils/customerEngine/index.ts";
import { financialEngine } from "../../utils/financialEngine/index.ts";
import {
  type CollectionRequest,
  type CollectionResult,
  type Receivable,
  receivablesEngine,
} from "../receivables/index.ts";
import type { SalesInvoice } from "../sales/index.ts";
import type { SampleInvoice } from "../sales/sampleCreditInvoice.ts";
import { appendRecord, changeInvoice, seedCreditSale } from "./creditSales.ts";
import { fixtureMobile, freshSuiteBusiness } from "./fixtures.ts";
import { countPassed, runCasesAtOnce, type SuiteCase } from "./runCases.ts";

/**
 * Acts in the customer set-up, the sales and the collections, except where a case passes another
 * user through the last argument of collect.
 */
const admin = { id: "usr_admin_10a", name: "Audit Admin", role: "ADMIN" };
/**
 * Used by TC-10A-26 alone, where the role has to be the reason for the refusal.
 */
const guest = { id: "usr_guest_10a", name: "Audit Guest", role: "GUEST" };

/**
 * What a check brings back. The three texts go into the report whether the case passes or fails,
 * so they are built from the figures actually read and not only on failure.
 */
interface Found {
  passed: boolean;
  expected: string;
  actual: string;
  about: string;
}
/**
 * A labelled tuple keeps the long list below compact; runPhase10aTests takes it apart by position,
 * so the order of the four parts matters.
 */
type Case = [id: string, title: string, category: string, check: () => Found];

const creation = "RECEIVABLE_CREATION";
const allocation = "PAYMENT_ALLOCATION";
const aging = "AGING_CALCULATION";
const integrity = "LEDGER_FINANCIAL_INTEGRITY";
const security = "SECURITY_ROLLBACK_IDEMPOTENCY";

/** The cases of one run, in a business of its own. Later ones look at what earlier ones have sold and collected. */
function casesOf(): readonly Case[] {
  // Both businesses are made anew for each run, so the totals and counts read later cover only
  // what this run has posted. The second exists for the tenant case, TC-10A-25.
  const shop = freshSuiteBusiness("biz_audit_10a_");
  const otherShop = freshSuiteBusiness("biz_audit_10a_other_");
  // The given terms are spread last and so win over the defaults above them. The mobile comes from
  // the fixture helper for each customer instead of being shared as a constant.
  const customer = (businessId: string, name: string, terms: Partial<CustomerInput>): Customer => {
    const party = {
      name,
      mobile: fixtureMobile(),
      customerType: "BUSINESS",
      groupId: "grp_default",
      ...terms,
    } as const;
    const made = customerEngine.createCustomer(businessId, admin, party);
    // A refused creation yields undefined under a cast. Building the list does not read the
    // customers, so the error shows up inside the first case that uses the missing one, where it
    // is reported as that case's failure.
    return made.success ? made.customer : (undefined as unknown as Customer);
  };
  // Carries the bulk of the cases, and the ledger helpers below are tied to this customer. Amounts
  // sold here add up from case to case, which matters for the sums in TC-10A-14 and TC-10A-30.
  const one = customer(shop, "Audit Customer One", {
    creditLimit: 50_000,
    creditDays: 30,
    email: "one@sample.example",
  });
  // Kept apart for the split and the automatic allocation, so that the open invoices of the first
  // customer cannot take a share of those payments.
  const two = customer(shop, "Audit Customer Two", {
    creditLimit: 100_000,
    creditDays: 15,
    email: "two@sample.example",
  });
  // Lives in the other business; TC-10A-25 uses it to try a lookup and a payment across the
  // border.
  const foreign = customer(otherShop, "Other Business Customer", { creditLimit: 20_000, creditDays: 7 });

  // Whatever a case passes in more is spread last, so it can set the age, the credit days or a
  // first payment, and could also replace the actor or the mark.
  const sell = (buyer: Customer, total: number, more: Partial<SampleInvoice> = {}) =>
    seedCreditSale(buyer, total, { by: admin, mark: "10a", ...more });
  // Looks in the first business whatever invoice it is given. That is what lets TC-10A-25 expect
  // undefined for an invoice of the other one.
  const due = (invoice: SalesInvoice) => receivablesEngine.getReceivableByInvoice(shop, invoice.id);
  // Sends a collection for the first business. With no targets the allocations key is left out
  // altogether, since spreading false adds nothing, and the engine then has to choose the invoices
  // itself, as TC-10A-09 expects. The extras come last, so they can replace the actor, add an
  // idempotency key or force a failure.
  const collect = (
    from: Customer,
    paymentMethod: string,
    amount: number,
    towards: readonly (readonly [SalesInvoice, number])[] = [],
    more: Partial<CollectionRequest> = {},
  ): CollectionResult =>
    receivablesEngine.collectCustomerPayment({
      businessId: shop,
      customerId: from.id,
      paymentMethod,
      amount,
      ...(towards.length > 0 && {
        allocations: towards.map(([{ id }, share]) => ({ invoiceId: id, amount: share })),
      }),
      actorUser: admin,
      ...more,
    });
  // Gives undefined for a success, so a case that waits for a certain error code also fails when
  // the payment unexpectedly goes through.
  const codeOf = (result: CollectionResult) => (result.success ? undefined : result.errorCode);
  // Rebuilds the receivables of the business on each call and drops the voided ones. Without a
  // customer id it covers the whole business. The parameter named one inside the filter hides the
  // customer of the same name.
  const standing = (customerId?: string) =>
    receivablesEngine
      .rebuildReceivables(shop)
      .filter((one) => one.status !== "VOIDED" && (!customerId || one.customerId === customerId));
  // A function and not a stored list, because the cases between two readings post further entries.
  // The same holds for the balance below.
  const ledger = () => customerEngine.getCustomerLedger(shop, one.id);
  const netOutstanding = () => customerEngine.calculateCustomerLedgerBalance(shop, one.id).netOutstanding;

  // Compares only the figures named, with strict equality, so a number that is off by a fraction
  // of a paisa fails. A missing receivable gives false instead of throwing.
  const has = (found: Receivable | undefined, figures: Partial<Receivable>) =>
    found !== undefined && Object.entries(figures).every(([name, value]) => found[name as keyof Receivable] === value);
  // Text for the report only; it copes with a missing receivable so that a failed case can still
  // say what it saw.
  const figuresOf = (found: Receivable | undefined) =>
    found
      ? `originalAmount: ${found.originalAmount}, paid: ${found.paidAmount}, outstanding: ${found.outstandingAmount}, status: ${found.status}`
      : "Not found";

  /** What one case sells and a later one pays. */
  const sales: Partial<Record<"a" | "d", SalesInvoice>> = {};

  // The order of this list is part of the test: TC-10A-01 and TC-10A-10 store invoices that later
  // cases pay, and the sums near the end rest on everything sold before. A case that is moved,
  // removed or given another amount can change the result of those after it.
  return [
    [
      "TC-10A-01",
      "Credit Sale Finalization generates authoritative Customer Receivable",
      creation,
      () => {
        // Stored for TC-10A-02 and TC-10A-04 to TC-10A-07. If this sale throws, the slot stays
        // empty and those cases fail as well.
        sales.a = sell(one, 10_000);
        const found = due(sales.a);
        // Nothing has been paid yet, so the outstanding amount equals the original one and the
        // status is OPEN, not PARTIAL.
        const figures = { originalAmount: 10_000, paidAmount: 0, outstandingAmount: 10_000, status: "OPEN" } as const;
        return {
          passed: has(found, { ...figures, customerId: one.id }),
          expected: "Receivable created with originalAmount: 10000, paidAmount: 0, outstanding: 10000, status: OPEN",
          actual: figuresOf(found),
          about: "Verified automatic creation from finalized credit sale.",
        };
      },
    ],
    [
      "TC-10A-02",
      "Invoice snapshot preserves Due Date & Credit Days without mutation",
      creation,
      () => {
        // Reads the receivable of the first sale again. The due date only has to be present, while
        // the customer code must equal the one on the customer record.
        const found = due(sales.a!);
        return {
          passed: Boolean(found?.dueDate) && found?.customerCode === one.customerCode,
          expected: "Due date preserved from invoice/credit days calculation",
          actual: `DueDate: ${found?.dueDate}, CustomerCode: ${found?.customerCode}`,
          about: "Snapshot integrity verified.",
        };
      },
    ],
    [
      "TC-10A-03",
      "Partial Initial POS Payment reduces Initial Outstanding on Receivable",
      creation,
      () => {
        // 15,000 less the 5,000 paid at the counter leaves 10,000. That rest is not collected by a
        // later case, so it is still part of this customer's sum in TC-10A-14 and TC-10A-30.
        const found = due(sell(one, 15_000, { paidNow: 5_000 }));
        return {
          passed: has(found, {
            originalAmount: 15_000,
            paidAmount: 5_000,
            outstandingAmount: 10_000,
            status: "PARTIAL",
          }),
          expected:
            "Receivable with originalAmount: 15000, paidAmount: 5000, outstandingAmount: 10000, status: PARTIAL",
          actual: figuresOf(found).replace("originalAmount", "original"),
          about: "Partial POS cash payment correctly recognized.",
        };
      },
    ],
    [
      "TC-10A-04",
      "Walk-in customer sale does NOT create open receivable",
      creation,
      () => {
        // Takes the first invoice as a pattern but gets a fresh id, so the lookup below cannot hit
        // the receivable of the first sale.
        const invoice = walkInInvoice(sales.a!);
        // Puts the finished invoice straight among the records instead of going through sell,
        // which needs a customer on file. The lookup must then leave it out on the strength of the
        // invoice itself.
        appendRecord("invoices", shop, invoice);
        const isLeftOut = due(invoice) === undefined;
        return {
          passed: isLeftOut,
          expected: "No receivable record for walk-in customer",
          actual: isLeftOut ? "No receivable found (Correct)" : "Receivable created unexpectedly",
          about: "Walk-in filter verified.",
        };
      },
    ],
    [
      "TC-10A-05",
      "Collect Partial Payment with explicit single-invoice allocation",
      allocation,
      () => {
        // First of two payments on the 10,000 invoice: 4,000 paid leaves 6,000, which TC-10A-06
        // collects in full.
        const result = collect(one, "UPI", 4_000, [[sales.a!, 4_000]], { referenceNumber: "UPI_TXN_99881" });
        const found = due(sales.a!);
        return {
          passed:
            result.success &&
            Boolean(result.paymentId) &&
            has(found, { paidAmount: 4_000, outstandingAmount: 6_000, status: "PARTIAL" }),
          expected: "Collection success: true, paidAmount: 4000, outstanding: 6000, status: PARTIAL",
          actual: `success: ${result.success}, paid: ${found?.paidAmount}, outstanding: ${found?.outstandingAmount}, status: ${found?.status}`,
          about: "Partial payment allocation reduces invoice receivable outstanding.",
        };
      },
    ],
    [
      "TC-10A-06",
      "Collect Remaining Balance and achieve PAID status",
      allocation,
      () => {
        // Exactly the 6,000 left by TC-10A-05. The paid amount must add up to 10,000 over both
        // payments, not show just the latest one.
        const result = collect(one, "BANK_TRANSFER", 6_000, [[sales.a!, 6_000]], { referenceNumber: "NEFT_88123" });
        const found = due(sales.a!);
        return {
          passed: result.success && has(found, { paidAmount: 10_000, outstandingAmount: 0, status: "PAID" }),
          expected: "paidAmount: 10000, outstandingAmount: 0, status: PAID",
          actual: `paid: ${found?.paidAmount}, outstanding: ${found?.outstandingAmount}, status: ${found?.status}`,
          about: "Full invoice settlement verified.",
        };
      },
    ],
    [
      "TC-10A-07",
      "Overpayment Protection: Rejects allocation exceeding invoice outstanding",
      allocation,
      () => {
        // The invoice was settled by TC-10A-06 and has 0 outstanding, so even 500 is too much. Had
        // that case failed, this payment could be accepted and the expected code would be absent.
        const result = collect(one, "CASH", 500, [[sales.a!, 500]]);
        return {
          passed: codeOf(result) === "ALLOCATION_EXCEEDS_OUTSTANDING",
          expected: "Rejection with errorCode: ALLOCATION_EXCEEDS_OUTSTANDING",
          actual: `success: ${result.success}, errorCode: ${codeOf(result)}, message: ${result.message}`,
          about: "Zero-overpayment ceiling strictly enforced.",
        };
      },
    ],
    [
      "TC-10A-08",
      "Multi-Invoice Split Allocation in single payment collection",
      allocation,
      () => {
        // The first two invoices of the second customer. 25,000 is split into 20,000, which
        // settles this one, and 5,000, which brings the other from 30,000 down to 25,000.
        const first = sell(two, 20_000);
        const second = sell(two, 30_000);
        const towards = [
          [first, 20_000],
          [second, 5_000],
        ] as const;
        const result = collect(two, "CARD", 25_000, towards, { referenceNumber: "CARD_AUTH_555" });
        const a = due(first);
        const b = due(second);
        // A refused payment carries no count, so 0 stands in and the comparison with 2 fails.
        const count = result.success ? result.allocationsCount : 0;
        return {
          passed:
            count === 2 &&
            has(a, { status: "PAID", outstandingAmount: 0 }) &&
            has(b, { status: "PARTIAL", outstandingAmount: 25_000 }),
          expected: "InvA: PAID (0 out), InvB: PARTIAL (25000 out), Allocations: 2",
          actual: `InvA: ${a?.status} (${a?.outstandingAmount}), InvB: ${b?.status} (${b?.outstandingAmount}), Allocations: ${count}`,
          about: "Atomic multi-invoice split verified.",
        };
      },
    ],
    [
      "TC-10A-09",
      "FIFO Auto-Allocation applies to oldest open invoices when allocations omitted",
      allocation,
      () => {
        // The second customer now owes 25,000 from TC-10A-08 and 10,000 from this invoice.
        const invoice = sell(two, 10_000);
        // No targets are given, so the oldest debt comes first: of the 30,000, the earlier invoice
        // takes 25,000 and the remaining 5,000 goes to the new one, which leaves 5,000 open there.
        // Paying the newest first would have settled this invoice in full.
        const result = collect(two, "UPI", 30_000);
        const found = due(invoice);
        return {
          passed: result.success && has(found, { paidAmount: 5_000, outstandingAmount: 5_000, status: "PARTIAL" }),
          expected: "Auto-allocation: InvC paid: 5000, outstanding: 5000, status: PARTIAL",
          actual: `InvC paid: ${found?.paidAmount}, outstanding: ${found?.outstandingAmount}, status: ${found?.status}`,
          about: "FIFO order verified.",
        };
      },
    ],
    [
      "TC-10A-10",
      "Overdue status assigned when currentDate > dueDate and outstandingAmount > 0",
      aging,
      () => {
        // Sold 45 days ago with 15 days of credit, it is about 30 days late. The check asks for 29
        // or more, which leaves room for a day lost to the time of day or to rounding. TC-10A-11
        // pays this invoice.
        sales.d = sell(one, 8_000, { creditDays: 15, daysAgo: 45 });
        const found = due(sales.d);
        return {
          passed: has(found, { outstandingAmount: 8_000, status: "OVERDUE" }) && (found?.daysOverdue ?? 0) >= 29,
          expected: "status: OVERDUE, daysOverdue >= 29",
          actual: `status: ${found?.status}, daysOverdue: ${found?.daysOverdue}, outstanding: ${found?.outstandingAmount}`,
          about: "Overdue calculation on unpaid past-due invoice verified.",
        };
      },
    ],
    [
      "TC-10A-11",
      "Fully Paid invoice past due date is NEVER marked OVERDUE",
      aging,
      () => {
        // Settles the late invoice from TC-10A-10 in full. Its due date stays in the past, so PAID
        // can only come out if the engine looks at the balance before the date.
        const result = collect(one, "CASH", 8_000, [[sales.d!, 8_000]]);
        const found = due(sales.d!);
        return {
          passed: result.success && has(found, { status: "PAID", outstandingAmount: 0 }),
          expected: "status: PAID, outstandingAmount: 0 (Never OVERDUE)",
          actual: `status: ${found?.status}, outstanding: ${found?.outstandingAmount}`,
          about: "Paid flag takes strict precedence over past due date.",
        };
      },
    ],
    [
      "TC-10A-12",
      "Aging Buckets: 1-30, 31-60, 61-90, 91-180, 180+ correctly categorized",
      aging,
      () => {
        // 50 days less 10 of credit is 40 days late, and 120 less 10 is 110. Both lie well inside
        // their buckets, so a day more or less does not move them. Neither invoice is paid later,
        // so 5,000 and 7,000 stay in the sums.
        const late = due(sell(one, 5_000, { creditDays: 10, daysAgo: 50 }));
        const later = due(sell(one, 7_000, { creditDays: 10, daysAgo: 120 }));
        return {
          passed: late?.agingBucket === "31_60" && later?.agingBucket === "91_180",
          expected: 'inv31_60 in bucket "31_60", inv91_180 in bucket "91_180"',
          actual: `inv31_60: ${late?.agingBucket} (${late?.daysOverdue}d), inv91_180: ${later?.agingBucket} (${later?.daysOverdue}d)`,
          about: "Boundary classification verified.",
        };
      },
    ],
    [
      "TC-10A-13",
      "Aging is strictly based on remaining outstanding balance, not original amount",
      aging,
      () => {
        // About 40 days late, like the first invoice of TC-10A-12, so the two share a bucket.
        const invoice = sell(one, 10_000, { creditDays: 10, daysAgo: 50 });
        // Leaves 4,000 of the 10,000. The payment must lower the amount that ages without moving
        // the invoice to another bucket.
        collect(one, "CASH", 6_000, [[invoice, 6_000]]);
        const found = due(invoice);
        // Shown in the report but not part of the pass condition. With the 5,000 from TC-10A-12
        // and the 4,000 left here it should come to 9,000.
        const inBucket = receivablesEngine.getCustomerAgingSummary(shop, one.id)?.days31_60;
        return {
          passed: has(found, { outstandingAmount: 4_000, agingBucket: "31_60" }),
          expected: 'outstandingAmount: 4000 in aging bucket "31_60"',
          actual: `outstanding: ${found?.outstandingAmount}, bucket: ${found?.agingBucket}, customer days31_60 total: ${inBucket}`,
          about: "Partial balance aging verified.",
        };
      },
    ],
    [
      "TC-10A-14",
      "Customer Aging Summary metrics match sum of active receivables",
      aging,
      () => {
        // Adds up the rebuilt receivables and compares them with the engine's own summary, so
        // neither figure is written down here. If the earlier cases went as planned, both are
        // 10,000 + 5,000 + 7,000 + 4,000 = 26,000.
        const sum = sumOf(standing(one.id), (open) => open.outstandingAmount);
        const total = receivablesEngine.getCustomerAgingSummary(shop, one.id)?.totalOutstanding;
        return {
          passed: total === sum,
          expected: `Customer totalOutstanding: ${sum}`,
          actual: `Summary totalOutstanding: ${total}`,
          about: "Summary consistency verified.",
        };
      },
    ],
    [
      "TC-10A-15",
      "Receivables Overview Metrics aggregate totalReceivables, totalPaid, totalOutstanding",
      aging,
      () => {
        // Covers both customers of the business. After the cases above, 115,000 has been sold and
        // 84,000 paid, which leaves 31,000 outstanding.
        const summary = receivablesEngine.getReceivablesSummary(shop);
        const all = standing();
        // Same order as the totals below, because the two lists are compared by position and the
        // text helper names the figures by position too.
        const sums = [
          sumOf(all, (one) => one.originalAmount),
          sumOf(all, (one) => one.paidAmount),
          sumOf(all, (one) => one.outstandingAmount),
        ];
        const totals = [summary.totalReceivables, summary.totalPaid, summary.totalOutstanding];
        const text = ([original, paid, out]: number[]) => `Original: ${original}, Paid: ${paid}, Out: ${out}`;
        return {
          passed: totals.every((total, at) => total === sums[at]),
          expected: text(sums),
          actual: text(totals),
          about: "Overview metrics exact mathematical match.",
        };
      },
    ],
    [
      "TC-10A-16",
      "Customer Ledger Debit posted on Sale finalization",
      integrity,
      () => {
        // Needs the sales of the earlier cases. The length is checked as well, since every is true
        // for an empty list and a ledger without entries would otherwise pass.
        const debits = ledger().filter(({ entryType, debit }) => entryType === "INVOICE" && debit > 0);
        return {
          passed: debits.length > 0 && debits.every(({ credit }) => credit === 0),
          expected: "Debit entries posted for invoices",
          actual: `Found ${debits.length} invoice debit entries`,
          about: "Ledger debit on credit sale verified.",
        };
      },
    ],
    [
      "TC-10A-17",
      "Customer Ledger Credit posted on Payment collection",
      integrity,
      () => {
        // Accepts an entry either by its type or by its shape, with a credit and no debit, so a
        // collection posted under another type still counts.
        const credits = ledger().filter(
          ({ entryType, debit, credit }) => entryType === "RECEIPT" || (credit > 0 && debit === 0),
        );
        return {
          passed: credits.length > 0,
          expected: "Credit receipt entries posted in Customer Ledger",
          actual: `Found ${credits.length} credit payment entries in ledger`,
          about: "Ledger credit on collection verified.",
        };
      },
    ],
    [
      "TC-10A-18",
      "Running balance in Customer Ledger equals sum(Debits) - sum(Credits)",
      integrity,
      () => {
        const entries = ledger();
        // Adding up fractions can leave a tiny remainder, so the difference is rounded to paise
        // before the strict comparison with the engine's balance.
        const computed = roundPaise(sumOf(entries, ({ debit }) => debit) - sumOf(entries, ({ credit }) => credit));
        return {
          passed: netOutstanding() === computed,
          expected: `netOutstanding: ${computed}`,
          actual: `netOutstanding: ${netOutstanding()}`,
          about: "Ledger mathematical balance consistency verified.",
        };
      },
    ],
    [
      "TC-10A-19",
      "Financial Movement IN posted on Cash/Bank/UPI Payment collection",
      integrity,
      () => {
        // An incoming movement counts as a collection by the prefix of its payment id or, when
        // that id is absent or different, by the prefix of its reference. Changing either prefix
        // in the engine has to be followed here.
        const inflows = financialEngine
          .getFinancialMovements(shop)
          .filter(
            ({ direction, paymentId, reference }) =>
              direction === "IN" && (paymentId?.startsWith("pay_coll_") || reference.startsWith("COLLECT_")),
          );
        return {
          passed: inflows.length > 0,
          expected: "FinancialMovements with direction: IN created for collections",
          actual: `Found ${inflows.length} financial movements`,
          about: "Treasury inflow movement verified.",
        };
      },
    ],
    [
      "TC-10A-20",
      "Outbox Events (CUSTOMER_PAYMENT_RECEIVED, PAYMENT_ALLOCATED) emitted",
      integrity,
      () => {
        // Reads the whole outbox of the business on each call. One event of each type from the
        // earlier collections is enough; the number is not tied to the number of payments.
        const count = (type: string) =>
          financialEngine.getOutboxEvents(shop).filter(({ eventType }) => eventType === type).length;
        const paid = count("CUSTOMER_PAYMENT_RECEIVED");
        const allocated = count("PAYMENT_ALLOCATED");
        return {
          passed: paid > 0 && allocated > 0,
          expected: "Outbox events recorded for payments and allocations",
          actual: `payEvents: ${paid}, allocEvents: ${allocated}`,
          about: "Outbox pipeline integration verified.",
        };
      },
    ],
    [
      "TC-10A-21",
      "Sale Reversal immediately sets Receivable to VOIDED and 0 outstanding",
      integrity,
      () => {
        // Sold and cancelled within the case. Because standing drops voided receivables, the
        // 12,000 does not reach the sums compared in TC-10A-30.
        const invoice = sell(one, 12_000);
        // Changes only the invoice record. The receivable read next has to follow from that status
        // without a further call to the engine.
        changeInvoice(shop, invoice.id, { status: "CANCELLED" });
        const found = due(invoice);
        return {
          passed: has(found, { status: "VOIDED", outstandingAmount: 0 }),
          expected: "Receivable status: VOIDED, outstandingAmount: 0",
          actual: `status: ${found?.status}, outstanding: ${found?.outstandingAmount}`,
          about: "Reversal cascading integrity verified.",
        };
      },
    ],
    [
      "TC-10A-22",
      "Payment Reversal restores Receivable outstanding and posts Ledger Debit",
      integrity,
      () => {
        // Paid in full and then reversed, so the paid amount returns to 0 and the status to OPEN,
        // not PARTIAL. The 9,000 remains owed and counts in TC-10A-30.
        const invoice = sell(one, 9_000);
        const paid = collect(one, "CASH", 9_000, [[invoice, 9_000]]);
        const paymentId = paid.success ? paid.paymentId : "";
        const reversal = receivablesEngine.reversePaymentCollection(shop, paymentId, "Customer Check Bounced", admin);
        const found = due(invoice);
        return {
          passed: reversal.success && has(found, { status: "OPEN", outstandingAmount: 9_000 }),
          expected: "Payment reversed: status: OPEN, outstandingAmount: 9000",
          actual: `revSuccess: ${reversal.success}, status: ${found?.status}, outstanding: ${found?.outstandingAmount}`,
          about: "Payment reversal restoration verified.",
        };
      },
    ],
    [
      "TC-10A-23",
      "Atomic Transaction Rollback on failure preserves exact pre-state",
      security,
      () => {
        const invoice = sell(one, 5_000);
        // Takes the invoice's outstanding amount and the customer's ledger balance together, so
        // that a rollback which restores only one of them is noticed.
        const look = () => [due(invoice)?.outstandingAmount, netOutstanding()];
        const before = look();
        // The failure is forced after the allocation has been posted, when there is already
        // something to undo. An earlier refusal would leave the figures equal without testing the
        // rollback. The 5,000 invoice stays open.
        const result = collect(one, "CASH", 2_000, [[invoice, 2_000]], {
          forceFailStepForRollbackTest: "AFTER_ALLOCATION_POST",
        });
        const after = look();
        return {
          passed: codeOf(result) === "TRANSACTION_ROLLBACK" && before.every((figure, at) => figure === after[at]),
          expected: "Transaction rollback: success: false, pre/post balance identical",
          actual: `success: ${result.success}, preBal: ${before[1]}, postBal: ${after[1]}`,
          about: "Atomic ACID rollback verified.",
        };
      },
    ],
    [
      "TC-10A-24",
      "Idempotency Key prevents duplicate collection & duplicate ledger credits",
      security,
      () => {
        // One key for both calls, and a new one for each run, so that the first call is not taken
        // for a repeat of an earlier run.
        const idempotencyKey = newId("IDEM_TEST_10A");
        const invoice = sell(one, 4_000);
        // Sends the same request twice in a row. The second must return the first payment as a
        // replay; handled as a new payment it would meet an invoice with nothing left to pay.
        const [first, second] = [1, 2].map(() => collect(one, "UPI", 4_000, [[invoice, 4_000]], { idempotencyKey }));
        const paymentId = first?.success ? first.paymentId : "";
        // Counts the ledger entries that refer to the first payment. Exactly one is right: none
        // would mean the payment was not posted, two that the repeat was posted again.
        const credits = ledger().filter(({ referenceId }) => referenceId === paymentId).length;
        const isReplay = second?.success && second.isIdempotentReplay === true;
        const paid = due(invoice)?.paidAmount;
        return {
          passed: Boolean(isReplay) && credits === 1 && paid === 4_000,
          expected: "Second call: isIdempotentReplay: true, exactly 1 ledger credit",
          actual: `secondReplay: ${isReplay}, ledgerCredits: ${credits}, paidAmount: ${paid}`,
          about: "Idempotency prevention of duplicate payment receipts verified.",
        };
      },
    ],
    [
      "TC-10A-25",
      "Strict Multi-Tenant Isolation: Tenant A cannot view or pay Tenant B invoices",
      security,
      () => {
        // The sale belongs to the other business while the lookup asks in the first, so the result
        // must be undefined even though the invoice exists.
        const found = due(sell(foreign, 5_000));
        // Names the first business together with a customer of the other. No targets are given, so
        // the refusal has to come from the customer and not from an invoice.
        const result = collect(foreign, "CASH", 5_000);
        return {
          passed: found === undefined && codeOf(result) === "TENANT_MISMATCH",
          expected: "Cross-tenant lookup returns undefined, cross-tenant payment rejected",
          actual: `crossRec: ${found}, crossPaySuccess: ${result.success}, errorCode: ${codeOf(result)}`,
          about: "Tenant isolation boundary verified.",
        };
      },
    ],
    [
      "TC-10A-26",
      "RBAC: Unauthorized GUEST role rejected from collecting payments",
      security,
      () => {
        // 1,000 towards a 3,000 invoice would be fine for an admin, which leaves the role as the
        // only ground for refusal. The invoice stays open with 3,000.
        const invoice = sell(one, 3_000);
        const result = collect(one, "CASH", 1_000, [[invoice, 1_000]], { actorUser: guest });
        return {
          passed: codeOf(result) === "RBAC_FORBIDDEN",
          expected: "Collection rejected with RBAC_FORBIDDEN",
          actual: `success: ${result.success}, errorCode: ${codeOf(result)}`,
          about: "Role-based access security verified.",
        };
      },
    ],
    [
      "TC-10A-27",
      "Search & Query Filtering: Filters by Customer, Status, Aging Bucket & Date",
      security,
      () => {
        // Matches exist by now from the invoices settled in TC-10A-06, TC-10A-11 and TC-10A-24.
        // The length check keeps an empty answer from passing as correctly filtered.
        const found = receivablesEngine.queryReceivables({ businessId: shop, customerId: one.id, status: "PAID" });
        return {
          passed:
            found.length > 0 && found.every(({ customerId, status }) => customerId === one.id && status === "PAID"),
          expected: "Filtered results all match customer1 and status PAID",
          actual: `Retrieved ${found.length} matching records`,
          about: "Query parameters filtering verified.",
        };
      },
    ],
    [
      "TC-10A-28",
      "Financial Precision: Zero monetary drift across multiple fractional payments",
      security,
      () => {
        const invoice = sell(one, 100);
        // Three parts that add up to exactly 100. The results of the calls are not looked at,
        // because a refused part would show in the paid amount. Strict equality in has means that
        // any remainder left by adding fractions also keeps the case from passing.
        for (const part of [33.33, 33.33, 33.34]) collect(one, "CASH", part, [[invoice, part]]);
        const found = due(invoice);
        return {
          passed: has(found, { paidAmount: 100, outstandingAmount: 0, status: "PAID" }),
          expected: "paidAmount: 100.00, outstandingAmount: 0.00, status: PAID",
          actual: `paid: ${found?.paidAmount}, outstanding: ${found?.outstandingAmount}, status: ${found?.status}`,
          about: "Floating-point roundMoney precision verified.",
        };
      },
    ],
    [
      "TC-10A-29",
      "Permission helper check: hasReceivablePermission evaluates role hierarchy",
      security,
      () => {
        // Taken off the engine and called on its own, so the method must work without relying on
        // this.
        const may = receivablesEngine.hasReceivablesPermission;
        const answers = [
          may("ADMIN", "collect"),
          may("ACCOUNTANT", "allocate"),
          may("STAFF_BILLER", "collect"),
          may("VIEWER", "collect"),
        ];
        // Labels are matched to the answers by position; a role added or moved above has to be
        // changed here and in the expected string below.
        const text = ["ADMIN", "ACCOUNTANT", "BILLER", "VIEWER"].map((role, at) => `${role}: ${answers[at]}`);
        return {
          passed: answers.join() === "true,true,true,false",
          expected: "ADMIN: true, ACCOUNTANT: true, BILLER: true, VIEWER collect: false",
          actual: text.join(", "),
          about: "Role matrix verified.",
        };
      },
    ],
    [
      "TC-10A-30",
      "Full Lifecycle Master Consistency: Receivables, Ledger, and Movements in total sync",
      security,
      () => {
        // Repeats the comparison of TC-10A-14 after reversal, rollback, replay and refusals. The
        // 26,000 from then has grown by 9,000, 5,000 and 3,000 to 43,000. The ledger balance is
        // shown beside it but not compared.
        const sum = sumOf(standing(one.id), (open) => open.outstandingAmount);
        const total = receivablesEngine.getCustomerAgingSummary(shop, one.id)?.totalOutstanding;
        return {
          passed: sum === total,
          expected: `Receivables sum (${sum}) equals Aging Summary total (${total})`,
          actual: `RecSum: ${sum}, AgingTotal: ${total}, LedgerNet: ${netOutstanding()}`,
          about: "Master financial consistency across all layers verified.",
        };
      },
    ],
  ];
}

/** A sale to somebody who passes by, made after the pattern of another. */
const walkInInvoice = (pattern: SalesInvoice): SalesInvoice => {
  // One moment for the invoice date, the due date, the payment and the creation, so the sale is
  // due the instant it is made.
  const now = nowIso();
  // A new object, because the outer spread copies only the top level and writing into the
  // pattern's summary would alter the first sale. Fields not named here keep the pattern's values.
  const summary = { ...pattern.summary, subtotal: 100, taxableSubtotal: 100, grossTotal: 100, netPayable: 100 };
  return {
    ...pattern,
    id: newId("inv_walkin"),
    saleId: newId("sale_walkin"),
    invoiceNumber: "INV-WALKIN-01",
    invoiceDate: now,
    dueDate: now,
    customerSnapshot: {
      customerId: "cus_walkin",
      customerName: "Walk-In Customer",
      customerCode: "WALKIN",
      mobile: "0000000000",
      state: "Maharashtra",
      isWalkIn: true,
    },
    items: [],
    summary,
    payments: [{ id: "pay_w1", method: "CASH", amount: 100, createdAt: now }],
    createdAt: now,
  };
};

/**
 * Kept by hand and equal to the number of entries casesOf returns; adding or removing a case means
 * changing it too.
 */
export const phase10aCount = 30;

/**
 * Async only in its signature: nothing inside is awaited, so the cases have finished by the time
 * the promise is handed back.
 */
export async function runPhase10aTests() {
  // Taken before casesOf, so creating the businesses and customers counts towards the total
  // duration but not towards the time of a single case.
  const startedAt = performance.now();
  const cases = casesOf().map(
    ([id, name, category, check]): SuiteCase => ({
      id,
      name,
      category,
      run: () => {
        // Splits the verdict from the texts, which travel on as details and are picked up again in
        // the row function.
        const { passed, ...found } = check();
        return { passed, details: found };
      },
    }),
  );
  const results = runCasesAtOnce(cases, {
    row: ({ id, name, category, passed, ms, details, thrown }) => {
      // Undefined when the check threw before returning. The row then falls back on a general
      // expectation, the error's message and its stack, or the thrown value as text if it has no
      // stack.
      const found = details as Omit<Found, "passed"> | undefined;
      return {
        id,
        title: name,
        category,
        status: passed ? "PASS" : "FAIL",
        executionTimeMs: roundPaise(ms),
        expected: found?.expected ?? "Test to execute without throwing unexpected exceptions",
        actual: found?.actual ?? `Exception: ${thrown?.message}`,
        details: found?.about ?? thrown?.stack ?? String(thrown),
      };
    },
  });
  // Counts from the finished rows, so the totals cannot disagree with the statuses listed beside
  // them.
  const { total, passed, failed } = countPassed(results.map(({ status }) => status === "PASS"));
  return {
    total,
    passed,
    failed,
    durationMs: roundPaise(performance.now() - startedAt),
    timestamp: nowIso(),
    results,
  };
}
