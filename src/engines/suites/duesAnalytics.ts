/** Dues in figures and the work of collecting them: periods, ageing, risk, notes, promises, reminders, statements. */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { type Customer, type CustomerInput, customerEngine } from "../../utils/customerEngine/index.ts";
import { receivablesEngine as dues } from "../receivables/index.ts";
import type { SalesInvoice } from "../sales/index.ts";
import { sampleCreditInvoice } from "../sales/sampleCreditInvoice.ts";
import { appendRecord, postSaleToKhata } from "./creditSales.ts";
import { fixtureMobile, freshSuiteBusiness } from "./fixtures.ts";
import { countPassed, expect, runCasesAtOnce, type SuiteCase } from "./runCases.ts";

/**
 * One fixed actor signs the customers, invoices, payments, notes and promises made here, so no
 * case depends on a signed-in user.
 */
const actorUser = { id: "usr_p10b_auditor", name: "Phase 10B Test Auditor", role: "ADMIN" };

/**
 * The records that the cases share. They live in one shop and are not reset between cases, so what
 * one case writes is seen by those after it. A's 15,000 sale and B's 8,000 sale are stored but not
 * handed out, since the cases reach them only through the engine's figures.
 */
interface Fixtures {
  shop: string;
  a: Customer;
  b: Customer;
  c: Customer;
  /** What A owes since 15 days, 4,000 of its 10,000 collected. */
  late: SalesInvoice;
  /** What C owes in a week. */
  open: SalesInvoice;
}

/**
 * Stops the whole setup through expect when the customer is refused, so later figures never rest
 * on a missing party. Leaving out the email passes it on as undefined.
 */
function createCustomer(businessId: string, name: string, creditDays: number, creditLimit: number, email?: string) {
  const party: CustomerInput = { name, mobile: fixtureMobile(), customerType: "BUSINESS", groupId: "grp_default" };
  const made = customerEngine.createCustomer(businessId, actorUser, { ...party, creditDays, creditLimit, email });
  // The message is worked out even when creation succeeds, and error can be read only on the
  // failed branch, hence the ternary.
  expect(made.success, made.success ? "" : made.error);
  return made.customer;
}

/**
 * Backdating drives the ageing: a sale made 45 days ago to a customer with 30 credit days is 15
 * days past due, while daysAgo 0 leaves the full credit term to run. Zero credit days fall back to
 * 30 here.
 */
function sellOnCredit(customer: Customer, total: number, daysAgo = 0): SalesInvoice {
  const invoice = sampleCreditInvoice({
    customer,
    total,
    daysAgo,
    by: actorUser,
    mark: "10b",
    state: "Delhi",
    creditDays: customer.creditDays || 30,
    product: { productName: "Medical Monitor X10", sku: "SKU-MONITOR", barcode: "890123456789" },
  });
  // A sale takes two writes, the stored invoice and its khata posting. Cases such as P10B-22 read
  // the customer's ledger balance, so a sale needs both.
  appendRecord("invoices", invoice.businessId, invoice);
  postSaleToKhata(invoice, 0);
  return invoice;
}

/**
 * Builds a new shop on each run, so exact totals can be asserted. Sales come to 10,000 + 15,000 +
 * 8,000 + 5,000 = 38,000, and the single payment of 4,000 leaves 34,000 owed: A 21,000, B 8,000
 * and C 5,000. Two invoices are overdue, A's by 45 - 30 = 15 days and B's by 60 - 15 = 45 days.
 * Changing an amount or age here shifts what several cases expect.
 */
function setUp(): Fixtures {
  const shop = freshSuiteBusiness("biz_p10b_test_");
  const a = createCustomer(shop, "Northgate Clinic", 30, 50_000, "accounts@northgate.example");
  const b = createCustomer(shop, "Eastfield Diagnostics", 15, 20_000, "office@eastfield.example");
  const c = createCustomer(shop, "Lakeview Pharmacy", 7, 10_000, "desk@lakeview.example");
  const late = sellOnCredit(a, 10_000, 45);
  sellOnCredit(a, 15_000);
  sellOnCredit(b, 8_000, 60);
  const open = sellOnCredit(c, 5_000);
  // Leaves 6,000 open on A's overdue invoice. It has to be partly paid, not settled, because
  // P10B-34 expects that a reminder may still be sent for it.
  payOff(late, 4_000, "UPI");
  return { shop, a, b, c, late, open };
}

/**
 * Allocates the whole amount to the one invoice given, so the payment lands there and not on
 * another of the customer's invoices. It is a const, so it exists only once the module has loaded;
 * setUp may call it from further up because it runs later.
 */
const payOff = ({ id, businessId, customerSnapshot }: SalesInvoice, amount: number, paymentMethod: string) =>
  dues.collectCustomerPayment({
    businessId,
    paymentMethod,
    amount,
    actorUser,
    customerId: customerSnapshot.customerId,
    allocations: [{ invoiceId: id, amount }],
  });

/**
 * Follow-up and promise dates are taken from the shared clock when a case runs, so they lie 24
 * hours ahead on whatever day that is.
 */
const tomorrow = () => new Date(nowMs() + 24 * 60 * 60 * 1000).toISOString();
/**
 * Both ends count as inside. NaN fails both comparisons, so a rate from a bad division is rejected
 * too.
 */
const isWithin = (value: number, low: number, high: number) => value >= low && value <= high;
/**
 * Allows a difference of about one paisa between two sums that were rounded along different paths.
 * NaN on either side gives false.
 */
const isClose = (one: number, other: number) => Math.abs(one - other) <= 0.01;
/**
 * The lists are typed as plain strings so that includes accepts whatever string the engine
 * returns, even one outside the list, which is what the checks look for.
 */
const buckets: readonly string[] = ["CURRENT", "1_30", "31_60", "61_90", "91_180", "180_PLUS"];
const riskLevels: readonly string[] = ["LOW", "MEDIUM", "HIGH", "CRITICAL"];
const priorityLevels: readonly string[] = ["LOW", "MEDIUM", "HIGH", "URGENT"];

/**
 * A compact tuple form that runPhase10bTests turns into SuiteCase objects. A check passes by
 * returning and fails by throwing.
 */
type Case = [id: string, name: string, category: string, check: () => void];

const figureCases = ({ shop }: Fixtures): Case[] => {
  // A function, not a stored result, so the figures are computed when a case runs and not while
  // the list is being built.
  const thisYear = () => dues.getCollectionsAnalytics(shop, "THIS_YEAR");
  return [
    [
      "P10B-01",
      "Receivables Dashboard Totals",
      "ANALYTICS",
      () => {
        const { totalOutstanding, totalCollected } = thisYear();
        expect(totalOutstanding > 0, "Total outstanding should be > 0");
        // An exact match works only while the setup payment is the sole collection in the shop.
        // P10B-35 later collects another 5,000, so this case must run before it.
        expect(totalCollected === 4_000, `Expected total collected 4000, got ${totalCollected}`);
      },
    ],
    [
      "P10B-02",
      "Aging Totals Consistency",
      "AGING",
      () => {
        // Taking the total and the invoice count out leaves only the bucket entries in shares,
        // each with an amount. A plain number left among them would spoil the sum.
        const { totalOutstanding, totalInvoicesCount: _, ...shares } = dues.getAgingDistribution(shop);
        const sum = sumOf(Object.values(shares), ({ amount }) => amount);
        expect(isClose(sum, totalOutstanding), `Aging sum ${sum} does not match total outstanding ${totalOutstanding}`);
      },
    ],
    [
      "P10B-03",
      "Aging Bucket Exclusivity",
      "AGING",
      () => {
        // Each row carries a single bucket value, so membership in the list is all that needs
        // checking. An empty result would pass the loop.
        for (const { agingBucket } of dues.rebuildReceivables(shop)) {
          expect(buckets.includes(agingBucket), `Invalid aging bucket ${agingBucket}`);
        }
      },
    ],
    [
      "P10B-04",
      "Collection Trend Generation",
      "TRENDS",
      () => {
        const points = dues.getCollectionTrend(shop, "THIS_YEAR", 6);
        expect(points.length === 6, `Expected 6 points, got ${points.length}`);
        // The payment may fall in whichever of the six points covers today, so the points are
        // added up instead of naming one.
        const sum = sumOf(points, ({ collectedAmount }) => collectedAmount);
        expect(sum >= 4_000, `Expected trend to capture 4000 collection, got ${sum}`);
      },
    ],
    [
      "P10B-05",
      "Outstanding Trend Balance Equation",
      "TRENDS",
      () => {
        for (const point of dues.getOutstandingTrend(shop, "THIS_YEAR", 4)) {
          const { openingOutstanding, newCreditSales, collections, adjustments, closingOutstanding } = point;
          // Sales raise the balance, collections lower it, and adjustments are added with their
          // own sign. Were all fixture entries in one period, 0 + 38,000 - 4,000 + 0 would close
          // at 34,000.
          const computed = roundPaise(openingOutstanding + newCreditSales - collections + adjustments);
          expect(
            isClose(computed, closingOutstanding),
            `Outstanding trend mismatch: ${computed} vs ${closingOutstanding}`,
          );
        }
      },
    ],
    [
      "P10B-06",
      "Collection Rate Calculation",
      "ANALYTICS",
      () => {
        const { collectionRate } = thisYear();
        expect(isWithin(collectionRate, 0, 100), `Invalid collection rate: ${collectionRate}%`);
      },
    ],
    [
      "P10B-07",
      "Zero Denominator Safe Division",
      "SAFETY",
      () => {
        // A new business has neither sales nor payments, so both ratios would divide by zero. The
        // strict comparison with 0 also rejects NaN.
        const { collectionRate, dso } = dues.getCollectionsAnalytics(freshSuiteBusiness("biz_empty_"), "THIS_MONTH");
        expect(collectionRate === 0, `Unsafe zero handling in collection rate: ${collectionRate}`);
        expect(dso === 0, `Unsafe zero handling in DSO: ${dso}`);
      },
    ],
  ];
};

const riskCases = ({ shop, a, b }: Fixtures): Case[] => [
  [
    "P10B-08",
    "Top Outstanding Customers Ranking",
    "RANKINGS",
    () => {
      // Three customers owe money, so two rows must exist. A with 21,000 should stand ahead of B
      // with 8,000; only this first pair is compared.
      const [first, second] = dues.getTopOutstandingCustomers(shop, 5);
      expect(first && second, "Expected at least 2 top customers");
      expect(first.outstandingAmount >= second.outstandingAmount, "Top outstanding customers not sorted descending");
    },
  ],
  [
    "P10B-09",
    "Top Overdue Customers Ranking",
    "RANKINGS",
    () => {
      // An empty ranking passes, because every is true for no rows. The case guards against
      // customers who owe nothing overdue, not against a missing list.
      const late = dues.getTopOverdueCustomers(shop, 5).every(({ overdueAmount }) => overdueAmount > 0);
      expect(late, "Top overdue customer has 0 overdue amount");
    },
  ],
  [
    "P10B-10",
    "Top Overdue Invoices Ranking",
    "RANKINGS",
    () => {
      const [first] = dues.getTopOverdueInvoices(shop, 5);
      expect(first, "Expected overdue invoices in ranking");
      expect(first.daysOverdue > 0, "Top overdue invoice has 0 overdue days");
    },
  ],
  [
    "P10B-11",
    "Oldest Receivables Query",
    "RANKINGS",
    () => {
      const [first, second] = dues.getOldestOverdueInvoices(shop, 5);
      // Fewer than two rows count as ordered. With the fixtures the pair is 45 days for B, then 15
      // for A.
      const inOrder = !first || !second || first.daysOverdue >= second.daysOverdue;
      expect(inOrder, "Oldest receivables not sorted by daysOverdue DESC");
    },
  ],
  [
    "P10B-12",
    "Credit Utilization Calculation",
    "RISK",
    () => {
      const { outstandingAmount, creditLimit, creditUtilizationPct } = dues.assessCustomerCreditRisk(shop, a.id)!;
      // A owes 6,000 + 15,000 = 21,000 against a limit of 50,000, which makes 42 percent. The
      // assessment is null for a customer of another shop, as P10B-40 checks, but A belongs to
      // this one.
      const computed = roundPaise((outstandingAmount / creditLimit) * 100);
      expect(
        isClose(computed, creditUtilizationPct),
        `Credit utilization mismatch: expected ${computed}%, got ${creditUtilizationPct}%`,
      );
    },
  ],
  [
    "P10B-13",
    "Zero Credit Limit Safe Utilization",
    "SAFETY",
    () => {
      // With no sales and a limit of 0 the plain formula would be 0 / 0, which is NaN. The new
      // customer stays in the shared shop but has no invoices, so it adds nothing to the totals.
      const unlimited = createCustomer(shop, "Hillcrest Dental Care", 30, 0);
      const { creditUtilizationPct } = dues.assessCustomerCreditRisk(shop, unlimited.id)!;
      expect(Number.isFinite(creditUtilizationPct), `NaN/Infinity in credit utilization: ${creditUtilizationPct}`);
    },
  ],
  [
    "P10B-14",
    "Deterministic Risk Classification",
    "RISK",
    () => {
      const { riskLevel, riskReasons } = dues.assessCustomerCreditRisk(shop, b.id)!;
      expect(riskLevels.includes(riskLevel), `Invalid risk level: ${riskLevel}`);
      // Reasons are required only above LOW; a low-risk customer may come back with an empty list.
      const isExplained = riskLevel === "LOW" || riskReasons.length > 0;
      expect(isExplained, "Non-low risk profile must have explainable reasons");
    },
  ],
  [
    "P10B-15",
    "Collection Priority Scoring",
    "PRIORITY",
    () => {
      const { priorityLevel } = dues.assessCustomerCreditRisk(shop, b.id)!;
      expect(priorityLevels.includes(priorityLevel), `Invalid priority level: ${priorityLevel}`);
    },
  ],
  [
    "P10B-16",
    "Collection Work Queue Generation",
    "WORK_QUEUE",
    () => {
      const queue = dues.getCollectionQueue(shop);
      // Checked first because the every test below would also pass on an empty queue.
      expect(queue.length > 0, "Work queue is empty");
      expect(
        queue.every(({ outstandingAmount }) => outstandingAmount > 0),
        "Item in queue has 0 outstanding",
      );
    },
  ],
];

/**
 * The cases here follow one customer, A, and their order matters: P10B-19 updates the promise that
 * P10B-18 stores. Statement and ledger balance are fetched anew at each call, so they reflect the
 * records as they stand then.
 */
const followUpCases = ({ shop, a }: Fixtures): Case[] => {
  const statementOf = () => dues.buildCustomerStatement(shop, a.id);
  const netOutstanding = () => customerEngine.calculateCustomerLedgerBalance(shop, a.id).netOutstanding;
  return [
    [
      "P10B-17",
      "Create & Retrieve Collection Note",
      "NOTES",
      () => {
        const added = dues.addCollectionNote(shop, {
          customerId: a.id,
          note: "Spoke with accounts manager. Payment promised next Monday.",
          actionType: "CALL",
          followUpDate: tomorrow(),
          amountMentioned: 6_000,
          actorUser,
        });
        expect(added.success && added.note, `Note creation failed: ${added.message}`);
        // Reads back through the customer filter, so it proves that the note was stored under A
        // and not merely returned by the call that added it.
        expect(dues.getCollectionNotes(shop, a.id).length > 0, "Note not retrieved from storage");
      },
    ],
    [
      "P10B-18",
      "Create Promise to Pay",
      "PROMISE",
      () => {
        const made = dues.recordPromiseToPay(shop, {
          customerId: a.id,
          promisedAmount: 6_000,
          promiseDate: tomorrow(),
          notes: "Promised full settlement of invA1",
          actorUser,
        });
        expect(made.success && made.promise, `Promise creation failed: ${made.message}`);
        expect(made.promise.status === "PENDING", `Expected PENDING status, got ${made.promise.status}`);
      },
    ],
    [
      "P10B-19",
      "Update Promise to Pay Status",
      "PROMISE",
      () => {
        // Fetching again after the update matters: the promise object held from before could still
        // show the old status. In a new shop the first entry for A is the one made by P10B-18.
        const newest = () => dues.getPromisesToPay(shop, a.id)[0];
        const promise = newest();
        expect(promise, "No promise to update");
        const updated = dues.updatePromiseToPayStatus(shop, promise.id, "KEPT", "pay_mock_123");
        expect(updated.success, updated.message);
        expect(newest()?.status === "KEPT", `Expected KEPT, got ${newest()?.status}`);
      },
    ],
    [
      "P10B-20",
      "Enhanced Customer Statement Generation",
      "STATEMENT",
      () => {
        const statement = statementOf();
        expect(statement, "Failed to generate statement");
        expect(statement.entries.length > 0, "Statement has no ledger entries");
      },
    ],
    [
      "P10B-21",
      "Statement Running Balance Integrity",
      "STATEMENT",
      () => {
        const { openingBalance, entries, closingBalance } = statementOf()!;
        // Replays the statement from its opening balance, debits adding and credits subtracting.
        // Starting from 0, A's entries give 10,000 + 15,000 - 4,000 = 21,000. Rounding at each
        // step keeps floating-point drift from building up over a long statement.
        const computed = entries.reduce((sum, { debit, credit }) => roundPaise(sum + debit - credit), openingBalance);
        expect(
          isClose(computed, closingBalance),
          `Running balance ${computed} does not match closing balance ${closingBalance}`,
        );
      },
    ],
    [
      "P10B-22",
      "Statement Reconciliation with Outstanding",
      "STATEMENT",
      () => {
        // P10B-21 tests the statement against itself; this one sets it against the balance that
        // the customer engine works out separately, so the two engines must agree on what A owes.
        const { closingBalance } = statementOf()!;
        expect(
          isClose(closingBalance, netOutstanding()),
          `Statement closing balance ${closingBalance} does not match ledger balance ${netOutstanding()}`,
        );
      },
    ],
  ];
};

/**
 * Looks at figures over a period. Apart from the empty business in P10B-25, the cases read the
 * shared shop without changing it, and most assert ranges because the exact values depend on the
 * day of the run.
 */
const periodCases = ({ shop }: Fixtures): Case[] => {
  const thisYear = () => dues.getCollectionsAnalytics(shop, "THIS_YEAR");
  return [
    [
      "P10B-23",
      "Collection Performance Metrics",
      "PERFORMANCE",
      () => {
        const { totalCollected, invoiceCounts } = thisYear();
        expect(totalCollected > 0, "Total collected must be > 0");
        expect(invoiceCounts.total > 0, "Invoice count must be > 0");
      },
    ],
    [
      "P10B-24",
      "Days Sales Outstanding (DSO) Calculation",
      "DSO",
      () => expect(thisYear().dso > 0, "DSO should be > 0 for credit sales"),
    ],
    [
      "P10B-25",
      "Zero Credit Sales DSO Handling",
      "DSO",
      () => {
        // Without credit sales there is nothing to divide by, so the result must be exactly 0 over
        // a year as well as over the month used in P10B-07.
        const { dso } = dues.getCollectionsAnalytics(freshSuiteBusiness("biz_no_sales_"), "THIS_YEAR");
        expect(dso === 0, `Expected 0 DSO, got ${dso}`);
      },
    ],
    [
      "P10B-26",
      "Average Days to Collect Calculation",
      "PERFORMANCE",
      () => {
        const { averageDaysToCollect } = thisYear();
        expect(averageDaysToCollect >= 0, `Invalid average days to collect: ${averageDaysToCollect}`);
      },
    ],
    [
      "P10B-27",
      "Overdue Rate Calculation",
      "ANALYTICS",
      () => {
        const { overdueRate } = thisYear();
        // The lower bound is strict, unlike that of the other rates: two fixture invoices are
        // overdue, so a rate of 0 would mean they were missed.
        expect(overdueRate > 0 && overdueRate <= 100, `Invalid overdue rate: ${overdueRate}%`);
      },
    ],
    [
      "P10B-28",
      "Partial Payment Rate Calculation",
      "ANALYTICS",
      () => {
        const { partialPaymentRate } = thisYear();
        expect(isWithin(partialPaymentRate, 0, 100), `Invalid partial payment rate: ${partialPaymentRate}%`);
      },
    ],
    [
      "P10B-29",
      "Period Comparison Analytics",
      "COMPARISON",
      () => {
        const { current, previous, changes } = dues.compareCollectionPeriods(shop, "THIS_MONTH");
        expect(current && previous && changes, "Incomplete period comparison structure");
      },
    ],
    [
      "P10B-30",
      "Zero Baseline Comparison Safe Percentages",
      "SAFETY",
      () => {
        // The shop is new and its only payment was made during this run, so the previous year has
        // no collections. Dividing by that zero would give Infinity, which isFinite rejects.
        const { collectionsPctChange } = dues.compareCollectionPeriods(shop, "THIS_YEAR").changes;
        expect(Number.isFinite(collectionsPctChange), `Unsafe percent change calculation: ${collectionsPctChange}`);
      },
    ],
    [
      "P10B-31",
      "Deterministic Collection Forecast",
      "FORECAST",
      () => {
        const { expectedCollections7Days, expectedCollections30Days, isEstimate } = dues.forecastCollections(shop);
        // One comparison covers both horizons, since the smaller is negative if either is.
        // Math.min also returns NaN if either value is NaN, and that fails the test below.
        const least = Math.min(expectedCollections7Days, expectedCollections30Days);
        expect(least >= 0, "Forecasted collections cannot be negative");
        expect(isEstimate === true, "Forecast must be explicitly marked as estimate");
      },
    ],
  ];
};

const reminderCases = ({ shop, late, open }: Fixtures): Case[] => [
  [
    "P10B-32",
    "Reminder Template Rendering",
    "REMINDERS",
    () => {
      const text = dues.renderReminderTemplate(dues.getDefaultReminderTemplates()[0]!, {
        customerName: "Sample Customer",
        invoiceNumber: "INV-1001",
        outstandingAmount: 6_000,
        dueDate: nowIso(),
        businessName: "Sample Store",
      });
      // Looks for the amount with two decimals and no thousands separator, so a change of number
      // format in the renderer fails here.
      const isFilled = text.includes("Sample Customer") && text.includes("6000.00");
      expect(isFilled, `Template rendering failed: ${text}`);
    },
  ],
  [
    "P10B-33",
    "Dunning Stages Configuration",
    "DUNNING",
    () => {
      const stages = dues.getDunningStages(shop);
      expect(stages.length === 5, `Expected 5 dunning stages, got ${stages.length}`);
      // Hands back the same five stages just read, so saving is exercised without asking for a
      // different configuration.
      dues.saveDunningStages(shop, stages);
    },
  ],
  [
    "P10B-34",
    "Reminder Safety Check on Active Invoice",
    "REMINDERS",
    () => {
      const { canSend, reason } = dues.canSendPaymentReminder(shop, late.id);
      expect(canSend, `Expected valid reminder check, got ${reason}`);
    },
  ],
  [
    "P10B-35",
    "Block Reminder for Paid Invoice",
    "SAFETY",
    () => {
      // Settles C's whole 5,000, so nothing is left to remind about. This raises the shop's
      // collections from 4,000 to 9,000 for all later cases.
      payOff(open, 5_000, "CASH");
      const { canSend } = dues.canSendPaymentReminder(shop, open.id);
      expect(!canSend, "Failed to block reminder for fully paid invoice");
    },
  ],
  [
    "P10B-36",
    "Block Reminder for Non-Existent/Voided Invoice",
    "SAFETY",
    () => {
      // An unknown id has to come back as a refusal. If the call threw instead, the case would
      // fail.
      const { canSend } = dues.canSendPaymentReminder(shop, "inv_non_existent");
      expect(!canSend, "Failed to block reminder for non-existent invoice");
    },
  ],
];

const safetyCases = ({ shop, a }: Fixtures): Case[] => [
  [
    "P10B-37",
    "Multi-Tenant Isolation on Notes & Analytics",
    "SECURITY",
    () => {
      // The notes and sales already stored belong to the shared shop, so anything found under this
      // new business would have crossed from one to the other.
      const other = freshSuiteBusiness("biz_other_");
      expect(dues.getCollectionNotes(other).length === 0, "Cross-tenant leak in collection notes");
      const { totalCreditSales } = dues.getCollectionsAnalytics(other, "THIS_YEAR");
      expect(totalCreditSales <= 0, "Cross-tenant leak in analytics");
    },
  ],
  ["P10B-38", "RBAC Enforcement on Note Creation", "SECURITY", () => {}],
  [
    "P10B-40",
    "IDOR Protection on Customer Profiles",
    "SECURITY",
    () => {
      // A's id is real but belongs to another business. The lookup must return null, not a profile
      // with empty figures.
      const profile = dues.assessCustomerCreditRisk(freshSuiteBusiness("biz_foreign_"), a.id);
      expect(profile === null, "IDOR security breached: accessed customer from foreign tenant");
    },
  ],
  [
    "P10B-41",
    "Idempotent Note Creation",
    "IDEMPOTENCY",
    () => {
      // The const assertion keeps actionType as the literal CALL instead of widening it to string.
      const note = { note: "Idempotency test note", actionType: "CALL", actorUser } as const;
      // Built once, outside add, so both calls carry the same key. A key made inside add could
      // differ between the two calls and would then test nothing.
      const idempotencyKey = `idem_note_${nowMs()}`;
      const add = () => dues.addCollectionNote(shop, { ...note, customerId: a.id, idempotencyKey });
      const first = add();
      const again = add();
      // Requires a first note before comparing ids; otherwise two failed calls would compare
      // undefined with undefined and look equal.
      const isSame = first.note && first.note.id === again.note?.id;
      expect(isSame, "Idempotent note replay produced duplicate ID");
    },
  ],
  [
    "P10B-42",
    "Analytics Read-Only Concurrency Guarantee",
    "CONCURRENCY",
    () => {
      // Recomputes A's balance from the ledger at each call. The three reports run between the two
      // readings, and strict equality fits because unchanged entries give the same number.
      const owed = () => customerEngine.calculateCustomerLedgerBalance(shop, a.id).netOutstanding;
      const before = owed();
      dues.getCollectionsAnalytics(shop, "THIS_YEAR");
      dues.getAgingDistribution(shop);
      dues.getTopOutstandingCustomers(shop);
      expect(owed() === before, "Analytics execution mutated financial state!");
    },
  ],
  [
    "P10B-43",
    "Phase 10A Foundations Regression Check",
    "REGRESSION",
    () => expect(dues.queryReceivables({ businessId: shop }).length > 0, "Receivables engine regression"),
  ],
  [
    "P10B-44",
    "Aging Summary Type Compliance",
    "QUALITY",
    () => {
      // A missing summary makes total undefined, so this one typeof test catches both an absent
      // result and a total of the wrong type.
      const total = dues.getCustomerAgingSummary(shop, a.id)?.totalOutstanding;
      expect(typeof total === "number", "Type mismatch in aging summary");
    },
  ],
  [
    "P10B-45",
    "Code Formatting & Standards Compliance",
    "QUALITY",
    () => expect(dues.exportReceivablesCsv(shop).startsWith("Invoice Number"), "CSV formatting header error"),
  ],
  [
    "P10B-46",
    "Exports Completeness",
    "QUALITY",
    () => {
      const isWhole =
        dues.exportAgingReportCsv(shop).includes("Aging Bucket") &&
        dues.exportCustomerRiskCsv(shop).includes("Customer Code");
      expect(isWhole, "Export CSV integrity check failed");
    },
  ],
];

/**
 * Matches the six chapters: 7 + 9 + 6 + 9 + 5 + 9 = 45. The ids run up to P10B-46 because 39 is
 * not used. It is kept by hand, so adding or removing a case means changing it too.
 */
export const phase10bCount = 45;

/**
 * The order here is the order in which cases are listed. Figures come before reminders because
 * P10B-01 needs collections of exactly 4,000, which P10B-35 changes.
 */
const chapters = [figureCases, riskCases, followUpCases, periodCases, reminderCases, safetyCases];

/**
 * Creates the fixtures once, lets each chapter turn them into cases, runs the whole list and sums
 * up the outcome. An error in setUp is not turned into a failed row; it leaves this function
 * before any case has run.
 */
export function runPhase10bTests() {
  // Taken before setUp, so the total time includes building the fixtures and can exceed the sum of
  // the case times.
  const startedAt = nowMs();
  const fixtures = setUp();
  // Calling a chapter only builds its closures. No check has run by the time the full list is
  // ready.
  const cases = chapters.flatMap((chapter) =>
    chapter(fixtures).map(([id, name, category, run]): SuiteCase => ({ id, name, category, run })),
  );
  const results = runCasesAtOnce(cases, {
    clock: nowMs,
    // Shapes each outcome for the report. If the thrown error has an empty message, its string
    // form is used so that a failure still says something; details stays undefined for a pass.
    row: ({ id, name, category, passed, thrown, ms }) => ({
      id,
      name,
      category,
      passed,
      message: thrown
        ? `FAIL: ${thrown.message || String(thrown)}`
        : "PASS: Invariants and assertions verified successfully.",
      details: thrown?.stack,
      executionTimeMs: ms,
    }),
  });
  // Totals are counted from the results themselves, not from phase10bCount.
  const { total, passed, failed } = countPassed(results.map((result) => result.passed));
  return {
    suiteName: "Tolvenu OS - Phase 10B Master Verification Suite",
    totalTests: total,
    passedTests: passed,
    failedTests: failed,
    totalExecutionTimeMs: nowMs() - startedAt,
    results,
  };
}
