/** Each person's khata as one list, whichever book its lines stand in, and the accounts of everybody who has one. */
import { oncePerVersion, oncePerVersions } from "../../shared/lists.ts";
import { formatInr, roundPaise, sumOf } from "../../shared/money.ts";
import { phoneKey } from "../../shared/phones.ts";
import { type WayToPay, waysToPay } from "../../shared/waysToPay.ts";
import { CUSTOMERS_UPDATED_EVENT, type CustomerLedgerEntry, customerEngine } from "../../utils/customerEngine/index.ts";
import {
  DUKAN_STORE_UPDATED_EVENT,
  type DukanState,
  DukanStoreEngine,
  type UdhaarAccount,
  type UdhaarPayment,
} from "../../utils/dukanStoreEngine/index.ts";
import { withBalances } from "../../utils/parties/khata.ts";
import { RESTAURANT_OMNI_UPDATED_EVENT, RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import { collections, RECEIVABLES_UPDATED_EVENT } from "../receivables/books.ts";
import type { PaymentCollection } from "../receivables/types.ts";
import { withDiners } from "./diners.ts";
import { debtors, findPerson, type Person } from "./people.ts";

/** On which a screen reads the khatas again. */
export const KHATA_EVENTS = [
  DUKAN_STORE_UPDATED_EVENT,
  RESTAURANT_OMNI_UPDATED_EVENT,
  CUSTOMERS_UPDATED_EVENT,
  RECEIVABLES_UPDATED_EVENT,
].join(" ");

/** An account as the udhaar book shows it, with the sums of all khatas that the person has. */
export interface KhataAccount extends UdhaarAccount {
  person: Person;
}

export interface ShopKhata {
  accounts: readonly KhataAccount[];
  /** Newest first in each book. */
  payments: readonly UdhaarPayment[];
}

const counterKhata = oncePerVersions((counter: DukanState, tables: Parameters<typeof withDiners>[1]) =>
  withDiners(counter, tables),
);
const counterKhataOf = (businessId: string) =>
  counterKhata(DukanStoreEngine.getState(businessId), RestaurantOmniEngine.getState(businessId));

/** What was paid back at any till or to a waiter; this counter's own payments are the records of its book. */
export const counterPayments = (businessId: string): readonly UdhaarPayment[] =>
  counterKhataOf(businessId).udhaarPayments;

const byId = oncePerVersion(
  (accounts: readonly UdhaarAccount[]): ReadonlyMap<string, UdhaarAccount> =>
    new Map(accounts.map((account) => [account.id, account])),
);

/** By their ids, with the bills of every till and waiter as they stand now. */
export const counterAccounts = (businessId: string) => byId(counterKhataOf(businessId).customers);

const khatas = oncePerVersions(
  (
    counter: ReturnType<typeof withDiners>,
    people: readonly Person[],
    collections: readonly PaymentCollection[],
  ): ShopKhata => {
    const accountOf = byId(counter.customers);
    const payments = [...counter.udhaarPayments, ...collections.map(asPayment)];
    const paidBy = paidByPayer(payments);
    const accounts = people.flatMap((person): KhataAccount[] => {
      const account = person.counter ? accountOf.get(person.counter.id) : officeAccount(person);
      const payer = [person.counter?.id, phoneKey(person.counter?.phone), person.office?.id];
      const totalPaid = roundPaise(sumOf(payer, (key = "") => paidBy.get(key) ?? 0));
      const balance = {
        totalUdhaar: Math.max(0, person.due),
        advance: Math.max(0, 0 - person.due),
        // What moved into a plan or was taken back is no udhaar any more, and nobody paid it.
        totalUdhaarGiven: Math.max(0, roundPaise(person.due + totalPaid)),
        totalPaid,
      };
      return account ? [{ ...account, ...balance, person }] : [];
    });
    return { accounts, payments };
  },
);

/** Payments of old books name only the mobile. */
function paidByPayer(payments: readonly UdhaarPayment[]): ReadonlyMap<string, number> {
  const paidBy = new Map<string, number>();
  for (const { customerId, customerPhone, amountPaid } of payments) {
    const payer = customerId || phoneKey(customerPhone);
    if (payer) paidBy.set(payer, (paidBy.get(payer) ?? 0) + amountPaid);
  }
  return paidBy;
}

/** Everybody with a khata line anywhere, and every payment that came in on one. */
export const khataOf = (businessId: string): ShopKhata =>
  khatas(counterKhataOf(businessId), debtors(businessId), collections.read(businessId));

/** Who never bought on credit at the counter, and has a khata all the same. */
function officeAccount({ office, id, name, mobile }: Person): UdhaarAccount | undefined {
  const ledger = office ? customerEngine.getCustomerLedger(office.businessId, office.id) : [];
  const last = ledger.at(-1);
  if (!last) return undefined;
  return {
    id,
    name,
    phone: mobile,
    totalUdhaar: 0,
    totalUdhaarGiven: 0,
    totalPaid: 0,
    udhaarGivenAt: last.createdAt,
    billItemNote: last.description,
    billHistory: [],
    lastBillDate: last.entryDate,
  };
}

const asPayment = oncePerVersion(
  ({ id, customerId, customerName, amount, paymentMethod, paymentDate, referenceNumber, notes }: PaymentCollection) =>
    ({
      id,
      customerId,
      customerName,
      customerPhone: "",
      amountPaid: amount,
      paymentMode: waysToPay[paymentMethod as WayToPay]?.inKhata ?? "BANK",
      remainingBalanceAfter: 0,
      paidAt: paymentDate,
      note: [notes, referenceNumber].filter(Boolean).join(" · "),
    }) satisfies UdhaarPayment,
);

/**
 * Every line of a person's khata, oldest first. It ends on what is owed now, whatever is no longer on record: an account of
 * the counter keeps its newest fifty bills, and credit given without a bill leaves none.
 */
export function khataLines(businessId: string, personId: string): CustomerLedgerEntry[] {
  const person = findPerson(businessId, personId);
  if (!person) return [];
  const office = person.office ? customerEngine.getCustomerLedger(businessId, person.office.id) : [];
  if (!person.counter) return withBalances(office, "debit");
  const atCounter = counterLines(counterKhataOf(businessId), person, person.counter);
  const lines = [...office, ...atCounter].toSorted((a, b) => (a.entryDate < b.entryDate ? -1 : 1));
  const earlier = roundPaise(person.due - sumOf(lines, ({ debit }) => debit) + sumOf(lines, ({ credit }) => credit));
  if (earlier === 0) return withBalances(lines, "debit");
  const first = lineOf(person, {
    id: "earlier",
    at: lines[0]?.entryDate ?? person.createdAt,
    entryType: "OPENING_BALANCE",
    referenceId: "",
    description: "Pehle ka hisab",
    debit: Math.max(0, earlier),
    credit: Math.max(0, 0 - earlier),
  });
  return withBalances([first, ...lines], "debit");
}

/** Bills on credit and money received, as the counter and the tables have them. */
export function counterLines(
  { customers, udhaarPayments }: Pick<DukanState, "customers" | "udhaarPayments">,
  person: Person,
  { id: accountId, phone }: UdhaarAccount,
): CustomerLedgerEntry[] {
  const bills = customers.find(({ id }) => id === accountId)?.billHistory ?? [];
  // Payments of old books name only the mobile.
  const isOwn = ({ customerId, customerPhone }: UdhaarPayment) =>
    customerId ? customerId === accountId : phoneKey(phone) !== "" && phoneKey(customerPhone) === phoneKey(phone);
  return [
    ...bills.map(({ billNumber, dateIso, udhaarAmount, items, note }) =>
      lineOf(person, {
        id: `${billNumber} ${dateIso}`,
        at: dateIso,
        entryType: "INVOICE",
        referenceId: billNumber,
        description: itemsText(items) || note,
        debit: udhaarAmount,
        credit: 0,
      }),
    ),
    ...udhaarPayments.filter(isOwn).map(({ id, paidAt, paymentMode, note, amountPaid }) =>
      lineOf(person, {
        id,
        at: paidAt,
        entryType: "PAYMENT",
        referenceId: `${paymentMode} se mila`,
        description: note,
        debit: 0,
        credit: amountPaid,
      }),
    ),
  ];
}

type Line = Pick<CustomerLedgerEntry, "id" | "entryType" | "referenceId" | "description" | "debit" | "credit"> & {
  at: string;
};

const lineOf = (
  { businessId, id: customerId, customerCode, name }: Person,
  { at, ...line }: Line,
): CustomerLedgerEntry => ({
  ...line,
  businessId,
  customerId,
  customerCode,
  customerName: name,
  entryDate: at,
  referenceType: line.entryType === "INVOICE" ? "POS_SALE" : "PAYMENT_RECEIPT",
  runningBalance: 0,
  createdByUserId: "",
  createdByUserName: "",
  createdAt: at,
});

export const itemsText = (items: UdhaarAccount["billHistory"][number]["items"] = []): string =>
  items.map(({ name, quantity, total }) => `${name} x${quantity} (${formatInr(total)})`).join(", ");
