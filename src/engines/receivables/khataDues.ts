/**
 * What people owe, whichever khata it stands in: invoices, and credit of the counter. Who has both owes what they come to
 * together, so an advance or a payment in one khata ends a due of the other.
 */
import { dayMs, nowMs } from "../../shared/clock.ts";
import { groupedBy, oncePerVersion, oncePerVersions } from "../../shared/lists.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { customerEngine } from "../../utils/customerEngine/index.ts";
import type { UdhaarAccount } from "../../utils/dukanStoreEngine/index.ts";
import type { EmiContract } from "../../utils/emi/types.ts";
import { counterAccounts } from "../account/khata.ts";
import { findPerson, type Person, peopleOf } from "../account/people.ts";
import { creditToTakeOver } from "../emi/billPlans.ts";
import { khataEntryOf } from "../emi/fromKhata.ts";
import { EmiEngine } from "../emi/register.ts";
import { aged, duesOf, isOpen } from "./dues.ts";
import type { Receivable } from "./types.ts";

/** Where nobody agreed on a day: an udhaar khata is settled when the month is over. */
const usualCreditDays = 30;

type Accounts = ReturnType<typeof counterAccounts>;

interface Known {
  invoices: readonly Receivable[];
  people: readonly Person[];
  accounts: Accounts;
  hour: number;
  all: readonly Receivable[];
}
const known = new Map<string, Known>();

/** Every invoice of a registered customer, in the order of the invoices, and behind them all other credit, paid or not. */
export function rebuildReceivables(businessId: string): readonly Receivable[] {
  const invoices = duesOf(businessId).all();
  const people = peopleOf(businessId);
  const accounts = counterAccounts(businessId);
  const hour = Math.floor(nowMs() / (dayMs / 24));
  const last = known.get(businessId);
  const isKnown = last?.invoices === invoices && last.people === people && last.accounts === accounts;
  if (isKnown && last.hour === hour) return last.all;
  const ofPerson = duesByCustomer(invoices);
  const settled = new Map<string, Receivable>();
  const others: Receivable[] = [];
  for (const person of people) {
    const own = ofPerson.get(person.id) ?? [];
    const open = own.filter(isOpen);
    if (isSettled(person, open)) {
      others.push(...paid(creditOfCounter(businessId, person, accounts)));
      continue;
    }
    for (const due of netDues(businessId, person, open, accounts)) {
      if (own.some(({ id }) => id === due.id)) settled.set(due.id, due);
      else others.push(due);
    }
  }
  const all =
    settled.size + others.length === 0
      ? invoices
      : invoices.map((invoice) => settled.get(invoice.id) ?? invoice).concat(others);
  known.set(businessId, { invoices, people, accounts, hour, all });
  return all;
}

export const duesByCustomer = oncePerVersion((receivables: readonly Receivable[]) =>
  groupedBy(receivables, ({ customerId }) => customerId),
);

/** What one person owes and has paid, in the same order; by the id of either khata. */
export const receivablesOf = (businessId: string, customerId: string): readonly Receivable[] =>
  duesByCustomer(rebuildReceivables(businessId)).get(findPerson(businessId, customerId)?.id ?? customerId) ?? [];

export const getReceivableByInvoice = (businessId: string, invoiceId: string): Receivable | undefined =>
  rebuildReceivables(businessId).find((receivable) => receivable.invoiceId === invoiceId);

/** Whether the invoices alone say what is owed, bill by bill: nothing else was sold on credit or came from an older book. */
function isSettled({ counter, office, due }: Person, open: readonly Receivable[]): boolean {
  if (!counter && !office?.openingBalance) return true;
  const invoiced = sumOf(open, ({ outstandingAmount }) => outstandingAmount);
  return invoiced === Math.max(0, due);
}

/** Credit that stands in a khata and on no invoice. */
export const isKhataDue = (invoiceId: string): boolean => invoiceId.startsWith("khata ");

/** Nobody is asked for money whose khata is even, whatever his bills say. One without entries says nothing. */
export const owesNothing = ({ due, office, counter }: Person): boolean =>
  due <= 0 && (!!counter || !office || customerEngine.getCustomerLedger(office.businessId, office.id).length > 0);

/** Newest first a due takes its part of the balance: what was paid settled the oldest. */
function netDues(businessId: string, person: Person, open: readonly Receivable[], accounts: Accounts): Receivable[] {
  const bills = creditOfCounter(businessId, person, accounts);
  const onPaper = [...open, ...bills].toSorted((a, b) => (a.invoiceDate > b.invoiceDate ? -1 : 1));
  let left = Math.max(0, person.due);
  const dues = onPaper.map((receivable) => {
    const amount = roundPaise(Math.min(left, receivable.outstandingAmount));
    left = roundPaise(left - amount);
    return aged(receivable, amount);
  });
  if (left <= 0) return dues;
  const since = onPaper.at(-1)?.invoiceDate ?? person.counter?.udhaarGivenAt ?? person.createdAt;
  return [...dues, dueOf(person, { number: "Purana hisab", at: since, amount: left })];
}

function creditOfCounter(businessId: string, person: Person, accounts: Accounts): readonly Receivable[] {
  const account = accounts.get(person.counter?.id ?? "");
  return account ? creditOf(person, account, EmiEngine.getContracts(businessId)) : [];
}

/** What a plan has taken over of a bill is owed there: nobody has paid it, and nobody is asked for it here. */
const creditOf = oncePerVersions((person: Person, account: UdhaarAccount, plans: readonly EmiContract[]) => {
  let credits = account.billHistory.filter(({ udhaarAmount }) => udhaarAmount > 0);
  const isOwn = ({ customerId }: EmiContract) => customerId === person.id || customerId === account.id;
  for (const plan of credits.length > 0 ? plans.filter(isOwn) : []) {
    const taken = khataEntryOf(plan)?.credit ?? 0;
    const from = creditToTakeOver(credits, taken)?.credit;
    credits = credits
      .map((bill) => (bill === from ? { ...bill, udhaarAmount: roundPaise(bill.udhaarAmount - taken) } : bill))
      .filter(({ udhaarAmount }) => udhaarAmount > 0);
  }
  return credits.map(({ billNumber, dateIso, udhaarAmount }) =>
    dueOf(person, { number: billNumber, at: dateIso, amount: udhaarAmount }),
  );
});

const paid = oncePerVersion((credit: readonly Receivable[]) => credit.map((due) => aged(due, 0)));

function dueOf(
  { businessId, id, name, customerCode, creditDays }: Person,
  { number, at, amount }: { number: string; at: string; amount: number },
): Receivable {
  const invoiceId = `khata ${id} ${number} ${at}`;
  const made: Receivable = {
    id: invoiceId,
    businessId,
    customerId: id,
    customerName: name,
    customerCode,
    invoiceId,
    invoiceNumber: number,
    saleId: "",
    invoiceDate: at,
    dueDate: new Date((Date.parse(at) || nowMs()) + (creditDays || usualCreditDays) * dayMs).toISOString(),
    originalAmount: amount,
    paidAmount: 0,
    outstandingAmount: amount,
    status: "OPEN",
    daysOverdue: 0,
    agingBucket: "CURRENT",
    createdAt: at,
    updatedAt: at,
  };
  return aged(made, amount);
}
