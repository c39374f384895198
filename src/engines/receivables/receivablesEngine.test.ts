import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { nowMs, setClock } from "../../shared/clock.ts";
import { roundPaise } from "../../shared/money.ts";
import { type Customer, customerEngine } from "../../utils/customerEngine/index.ts";
import { financialEngine } from "../../utils/financialEngine/index.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import { type SalesInvoice, salesEngine } from "../sales/index.ts";
import { type SampleInvoice, sampleCreditInvoice } from "../sales/sampleCreditInvoice.ts";
import { type CollectionRequest, receivablesEngine } from "./index.ts";

const shop = "biz_dues_shop";
const asha = { id: "u1", name: "Asha", role: "CLIENT_ADMIN" };
const dayMs = 86_400_000;

beforeEach(() => {
  safeStorage.clear();
  vi.spyOn(console, "error").mockImplementation(() => {});
});
afterEach(() => {
  vi.restoreAllMocks();
  setClock();
});

let mobiles = 9_200_000_000;
function customer(name: string, details: { creditDays?: number; creditLimit?: number } = {}): Customer {
  const made = customerEngine.createCustomer(shop, asha, { name, mobile: String(mobiles++), ...details });
  if (!made.success) throw new Error(made.error);
  return made.customer;
}

/** Sells on credit as the back office does: an invoice, and what it means for the khata. */
function sell(to: Customer, total: number, more: Partial<SampleInvoice> = {}): SalesInvoice {
  const invoice = sampleCreditInvoice({ customer: to, total, ...more });
  const key = `tolvenu_invoices_v1_${shop}`;
  safeStorage.setItem(key, JSON.stringify([invoice, ...salesEngine.listInvoices(shop)]));
  const posting = { customerId: to.id, referenceId: invoice.invoiceNumber, entryDate: invoice.invoiceDate };
  customerEngine.postCustomerLedgerEntry(shop, { ...posting, debit: total, credit: 0 });
  const paid = more.paidNow ?? 0;
  if (paid > 0) customerEngine.postCustomerLedgerEntry(shop, { ...posting, debit: 0, credit: paid });
  return invoice;
}

const collect = (from: Customer, amount: number, more: Partial<CollectionRequest> = {}) =>
  receivablesEngine.collectCustomerPayment({
    businessId: shop,
    customerId: from.id,
    paymentMethod: "CASH",
    amount,
    actorUser: asha,
    ...more,
  });

const due = (invoice: SalesInvoice) => receivablesEngine.getReceivableByInvoice(shop, invoice.id);
const owes = (who: Customer) => customerEngine.getCustomerById(shop, who.id)?.netOutstanding;

test.each([
  [0, 0, "OPEN", "CURRENT"],
  [0.1, 1, "OVERDUE", "1_30"],
  [30, 30, "OVERDUE", "1_30"],
  [31, 31, "OVERDUE", "31_60"],
  [180, 180, "OVERDUE", "91_180"],
  [181, 181, "OVERDUE", "180_PLUS"],
])("a balance %s days past its date is %s days late", (days, daysOverdue, status, agingBucket) => {
  const invoice = sell(customer("Ravi"), 500, { creditDays: 10 });
  setClock(Date.parse(invoice.dueDate) + days * dayMs);
  expect(due(invoice)).toMatchObject({ daysOverdue, status, agingBucket, outstandingAmount: 500 });
});

test("an invoice without terms of its own is due by the customer's, also after these were changed", () => {
  const ravi = customer("Ravi", { creditDays: 15 });
  const invoice = sell(ravi, 500, { creditDays: 0 });
  expect(due(invoice)?.dueDate.slice(0, 10)).toBe(new Date(nowMs() + 15 * dayMs).toISOString().slice(0, 10));
  customerEngine.updateCustomer(shop, asha, ravi.id, { creditDays: 3 });
  expect(due(invoice)?.dueDate.slice(0, 10)).toBe(new Date(nowMs() + 3 * dayMs).toISOString().slice(0, 10));
});

test("a payment goes to the oldest invoices first, and what is left stays on the customer's account", () => {
  const ravi = customer("Ravi");
  const newer = sell(ravi, 10_000);
  const older = sell(ravi, 25_000, { daysAgo: 5, paidNow: 5_000 });
  expect(collect(ravi, 24_000)).toMatchObject({ success: true, allocationsCount: 2 });
  expect([due(older)?.status, due(newer)?.outstandingAmount]).toEqual(["PAID", 6_000]);
  expect(collect(ravi, 7_000)).toMatchObject({ payment: { unallocatedAmount: 1_000 } });
  expect(owes(ravi)).toBe(-1_000);
});

test("nobody pays an invoice twice, in parts beyond it, or somebody else's", () => {
  const ravi = customer("Ravi");
  const meera = customer("Meera");
  const invoice = sell(ravi, 1_000);
  const towards = (amounts: number[], who = ravi, payment = 5_000) => {
    const allocations = amounts.map((amount) => ({ invoiceId: invoice.id, amount }));
    const result = collect(who, payment, { allocations });
    return result.success ? "booked" : result.errorCode;
  };
  expect(towards([1_000, 1_000])).toBe("ALLOCATION_EXCEEDS_OUTSTANDING");
  expect(towards([600], ravi, 500)).toBe("ALLOCATION_OVERFLOW");
  expect(towards([10], meera)).toBe("INVALID_ALLOCATION_TARGET");
  expect(towards([0])).toBe("TOTAL_OVERPAYMENT");
  expect(towards([333.33, 333.33, 333.34], ravi, 1_000)).toBe("booked");
  expect(due(invoice)).toMatchObject({ paidAmount: 1_000, status: "PAID" });
  expect(towards([1])).toBe("ALLOCATION_EXCEEDS_OUTSTANDING");
  expect(collect(ravi, 5, { actorUser: { ...asha, role: "VIEWER" } })).toMatchObject({ errorCode: "RBAC_FORBIDDEN" });
});

const everythingStored = () =>
  Object.fromEntries(
    Array.from({ length: safeStorage.length }, (_, at) => safeStorage.key(at)!)
      .sort()
      .map((key) => [key, safeStorage.getItem(key)])
      // A list that was looked at and is empty says as much as none.
      .filter(([, text]) => text !== "[]" && text !== "{}"),
  );

test.each([
  "AFTER_PAYMENT_CREATE",
  "AFTER_FIN_MOVEMENT_CREATE",
  "AFTER_LEDGER_POST",
  "AFTER_ALLOCATION_POST",
  "AFTER_RECEIVABLE_UPDATE",
] as const)("a payment that fails %s leaves nothing behind, and its key may try again", (step) => {
  const ravi = customer("Ravi");
  const invoice = sell(ravi, 5_000);
  const before = everythingStored();
  const attempt = { idempotencyKey: "k1", forceFailStepForRollbackTest: step };
  expect(collect(ravi, 2_000, attempt)).toMatchObject({ errorCode: "TRANSACTION_ROLLBACK" });
  expect(everythingStored()).toEqual(before);
  expect(collect(ravi, 2_000, { idempotencyKey: "k1" })).not.toHaveProperty("isIdempotentReplay");
  expect(due(invoice)?.outstandingAmount).toBe(3_000);
});

test("a second press books nothing, and a bounced cheque opens the invoice and frees its key", () => {
  const ravi = customer("Ravi");
  const invoice = sell(ravi, 9_000);
  const first = collect(ravi, 9_000, { idempotencyKey: "k1", paymentMethod: "UPI" });
  expect(collect(ravi, 9_000, { idempotencyKey: "k1" })).toEqual({ ...first, isIdempotentReplay: true });
  expect(owes(ravi)).toBe(0);
  const paymentId = first.success ? first.paymentId : "";
  const reverse = () => receivablesEngine.reversePaymentCollection(shop, paymentId, "Bounced", asha);
  expect(reverse().success).toBe(true);
  expect(reverse()).toMatchObject({ message: "Payment collection record not found." });
  expect(due(invoice)).toMatchObject({ status: "OPEN", outstandingAmount: 9_000 });
  const money = financialEngine.getFinancialMovements(shop);
  expect(money.map(({ direction, accountType }) => [direction, accountType])).toEqual([
    ["IN", "UPI"],
    ["OUT", "UPI"],
  ]);
  expect(collect(ravi, 9_000, { idempotencyKey: "k1" })).not.toHaveProperty("isIdempotentReplay");
});

/** A small generator of its own, so that a failure can be run again by its seed. */
const diceOf = (seed: number) => () => {
  seed = (seed * 1_103_515_245 + 12_345) % 2_147_483_648;
  return seed / 2_147_483_648;
};

test.each([1, 2, 3].map((run) => nowMs() + run))(
  "dues, khata and statement tell one story after anything that can happen (SEED=%i)",
  (seed) => {
    const dice = diceOf(seed);
    const upTo = (most: number) => Math.floor(dice() * most);
    const people = ["Ravi", "Meera", "Sunil"].map((name) => customer(name));
    const books = people.map(() => ({ open: new Map<string, number>(), owes: 0 }));
    const payments: { at: number; id: string; amount: number; shares: [string, number][] }[] = [];
    for (let turn = 0; turn < 120; turn++) {
      const at = upTo(people.length);
      const who = people[at]!;
      const own = books[at]!;
      const amount = roundPaise(1 + dice() * 999);
      const deed = upTo(6);
      if (deed <= 1) {
        const daysAgo = upTo(90);
        own.open.set(sell(who, amount, { daysAgo, creditDays: upTo(40) }).id, amount);
        own.owes += amount;
      } else if (deed <= 3) {
        const result = collect(who, amount, { paymentDate: new Date(nowMs() - upTo(30) * dayMs).toISOString() });
        if (!result.success) throw new Error(result.message);
        const shares = result.payment.allocations.map(({ invoiceId, allocatedAmount }): [string, number] => {
          own.open.set(invoiceId, own.open.get(invoiceId)! - allocatedAmount);
          return [invoiceId, allocatedAmount];
        });
        payments.push({ at, id: result.paymentId, amount, shares });
        own.owes -= amount;
      } else if (deed === 4 && payments.length > 0) {
        const [payment] = payments.splice(upTo(payments.length), 1);
        receivablesEngine.reversePaymentCollection(shop, payment!.id, "Bounced", asha);
        const book = books[payment!.at]!;
        for (const [invoiceId, share] of payment!.shares) book.open.set(invoiceId, book.open.get(invoiceId)! + share);
        book.owes += payment!.amount;
      } else {
        customerEngine.recordCustomerLedgerAdjustment(shop, asha, who.id, amount, "CREDIT", "Written off");
        own.owes -= amount;
      }
    }
    const check = () => {
      for (const [at, { id }] of people.entries()) {
        const { open, owes: expected } = books[at]!;
        const dues = receivablesEngine.queryReceivables({ businessId: shop, customerId: id });
        for (const { invoiceId, outstandingAmount } of dues) {
          expect(outstandingAmount).toBe(roundPaise(open.get(invoiceId)!));
        }
        const statement = receivablesEngine.buildCustomerStatement(shop, id)!;
        expect(statement.closingBalance).toBe(roundPaise(expected));
        expect(statement.entries.at(-1)?.runningBalance ?? 0).toBe(statement.closingBalance);
        expect(statement.customer.netOutstanding).toBe(statement.closingBalance);
        expect(statement.agingSummary.totalOutstanding).toBe(roundPaise([...open.values()].reduce((a, b) => a + b, 0)));
      }
    };
    check();
    const saved = everythingStored();
    safeStorage.clear();
    for (const [key, text] of Object.entries(saved)) safeStorage.setItem(key, text);
    check();
  },
);

test("a voided sale and a cancelled invoice are owed no more", () => {
  const ravi = customer("Ravi");
  const voided = sell(ravi, 100);
  const cancelled = sell(ravi, 200);
  const standing = sell(ravi, 400);
  const reversal = { originalSaleId: voided.saleId };
  safeStorage.setItem(`tolvenu_reversals_v1_${shop}`, JSON.stringify([reversal]));
  const invoices = salesEngine.listInvoices(shop).map((invoice) => {
    return invoice.id === cancelled.id ? { ...invoice, status: "CANCELLED" } : invoice;
  });
  safeStorage.setItem(`tolvenu_invoices_v1_${shop}`, JSON.stringify(invoices));
  expect([due(voided), due(cancelled)].map((one) => one?.status)).toEqual(["VOIDED", "VOIDED"]);
  expect(receivablesEngine.getReceivablesSummary(shop)).toMatchObject({ totalOutstanding: 400, openInvoicesCount: 1 });
  expect(due(standing)?.status).toBe("OPEN");
});

test("a customer far behind is called first, and the reasons say why", () => {
  const late = customer("Late", { creditLimit: 50_000 });
  sell(late, 60_000, { daysAgo: 95, creditDays: 0 });
  sell(customer("Fresh"), 100);
  expect(receivablesEngine.assessCustomerCreditRisk(shop, late.id)).toMatchObject({
    riskScore: 90,
    riskLevel: "CRITICAL",
    priorityScore: 94,
    priorityLevel: "URGENT",
    riskReasons: [
      "Invoices severely overdue (> 90 days: 95d)",
      "Credit limit exceeded (120%)",
      "1 overdue invoice",
      "High overdue value (₹60,000)",
    ],
  });
  expect(receivablesEngine.getCollectionQueue(shop).map(({ customerName }) => customerName)).toEqual(["Late", "Fresh"]);
});

test("figures of a period: what came in, how fast, and against the period before", () => {
  const ravi = customer("Ravi");
  const invoice = sell(ravi, 1_000, { daysAgo: 12 });
  sell(ravi, 3_000);
  collect(ravi, 1_000, { allocations: [{ invoiceId: invoice.id, amount: 1_000 }] });
  setClock(nowMs() + 40 * dayMs);
  const { averageDaysToCollect, totalOutstanding } = receivablesEngine.getCollectionsAnalytics(shop, "THIS_YEAR");
  expect([averageDaysToCollect, totalOutstanding]).toEqual([12, 3_000]);
  setClock(Date.parse("2026-03-16T12:00:00"));
  const before = receivablesEngine.getPreviousPeriodWindow(
    new Date("2026-03-10T00:00:00"),
    new Date("2026-03-16T23:59:59.999"),
  );
  expect([before.start, before.end, before.days]).toEqual([
    new Date("2026-03-03T00:00:00"),
    new Date("2026-03-09T23:59:59.999"),
    7,
  ]);
  setClock(Date.parse("2026-03-18T12:00:00"));
  const days = receivablesEngine.getCollectionTrend(shop, "THIS_WEEK", 3);
  expect(days.map(({ date }) => date)).toEqual(["2026-03-16", "2026-03-17", "2026-03-18"]);
});

test("reminders name what is owed, and are not sent to those who have paid", () => {
  const ravi = customer("Ravi");
  const invoice = sell(ravi, 6_000);
  const [first] = receivablesEngine.getDefaultReminderTemplates();
  const text = receivablesEngine.renderReminderTemplate(first!, {
    customerName: "Ravi {{businessName}}",
    outstandingAmount: 6_000,
    businessName: "Shop",
  });
  expect(text).toMatch(/Ravi \{\{businessName\}\}, ₹6000\.00 is to be paid for Account Balance\. Due date: Immediate/);
  const check = () => receivablesEngine.canSendPaymentReminder(shop, invoice.id, ravi.id).canSend;
  expect(check()).toBe(true);
  collect(ravi, 6_000);
  expect(check()).toBe(false);
});

test("exports keep every name in its cell and no formula alive", () => {
  sell(customer('=HYPERLINK("x"), Ravi'), 50);
  const [, line] = receivablesEngine.exportReceivablesCsv(shop).split("\n");
  expect(line).toContain(`"'=HYPERLINK(""x""), Ravi"`);
  expect(receivablesEngine.exportAgingReportCsv("biz_none").split("\n").at(-1)).toBe("TOTAL,0.00,0,-,100%");
});
