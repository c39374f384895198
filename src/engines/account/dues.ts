/** One balance for each person and each supplier, whichever of the shop's khatas it stands in. */
import { findAccount } from "../../shared/khata.ts";
import { roundPaise } from "../../shared/money.ts";
import { type Customer, customerEngine } from "../../utils/customerEngine/index.ts";
import { DukanStoreEngine, type UdhaarAccount, type UdhaarPaymentMode } from "../../utils/dukanStoreEngine/index.ts";
import { type Supplier, supplierEngine } from "../parties/index.ts";
import {
  RawMaterialSupplierEngine,
  type RawMaterialSupplierSummary,
} from "../rawMaterials/rawMaterialSupplierEngine.ts";
import { type ReceivablesActor, receivablesEngine } from "../receivables/index.ts";

export interface Debtor {
  name: string;
  phone: string;
  /** Below zero for an advance. */
  due: number;
  counter?: UdhaarAccount | undefined;
  office?: Customer | undefined;
}

/** Two Rameshes with two mobiles are two people; a name alone joins only where one side has no mobile. */
export function debtors(businessId: string): Debtor[] {
  const accounts = DukanStoreEngine.getState(businessId).customers;
  const customers = customerEngine.getBusinessCustomers(businessId);
  const met = new Set<UdhaarAccount>();
  const known = customers.map((office): Debtor => {
    const counter = findAccount(
      accounts.filter((account) => !met.has(account)),
      { id: office.id, name: office.name, phone: office.mobile },
    );
    if (counter) met.add(counter);
    return { name: office.name, phone: office.mobile, due: dueOf(counter, office), counter, office };
  });
  const others = accounts.filter((account) => !met.has(account));
  return [...known, ...others.map((counter) => ({ ...counter, due: dueOf(counter), counter }))];
}

const dueOf = (counter?: UdhaarAccount, office?: Customer): number =>
  roundPaise((counter?.totalUdhaar ?? 0) - (counter?.advance ?? 0) + (office?.netOutstanding ?? 0));

interface Open {
  book: "counter" | "office";
  at: string;
  amount: number;
}

/** What is open in a khata, the newest credit first; what is older than its notes comes last. */
function openIn(book: Open["book"], due: number, given: readonly { at: string; amount: number }[]): Open[] {
  const open: Open[] = [];
  let left = due;
  for (const { at, amount } of given.toSorted((a, b) => (a.at > b.at ? -1 : 1))) {
    const part = roundPaise(Math.min(left, amount));
    if (part > 0) open.push({ book, at, amount: part });
    left = roundPaise(left - part);
  }
  return left > 0 ? [...open, { book, at: "", amount: left }] : open;
}

/** What of a payment goes to which khata, so that the oldest credit is settled first. More than is due stays at the counter. */
export function shareOut(businessId: string, { counter, office }: Debtor, payment: number) {
  const ledger = office ? customerEngine.getCustomerLedger(businessId, office.id) : [];
  const open = [
    ...openIn(
      "counter",
      counter?.totalUdhaar ?? 0,
      (counter?.billHistory ?? []).map(({ dateIso, udhaarAmount }) => ({ at: dateIso, amount: udhaarAmount })),
    ),
    ...openIn(
      "office",
      Math.max(0, office?.netOutstanding ?? 0),
      ledger.map(({ createdAt, debit }) => ({ at: createdAt, amount: debit })),
    ),
  ].toSorted((a, b) => (a.at < b.at ? -1 : Number(a.at > b.at)));
  const shares = { counter: 0, office: 0 };
  let left = payment;
  for (const { book, amount } of open) {
    const part = Math.min(left, amount);
    shares[book] = roundPaise(shares[book] + part);
    left = roundPaise(left - part);
  }
  shares[counter ? "counter" : "office"] += left;
  return shares;
}

export function collectFrom(
  businessId: string,
  debtor: Debtor,
  payment: number,
  mode: Exclude<UdhaarPaymentMode, "BANK">,
  actorUser: ReceivablesActor,
) {
  const shares = shareOut(businessId, debtor, payment);
  if (shares.office > 0 && debtor.office) {
    const request = { businessId, customerId: debtor.office.id, amount: shares.office, paymentMethod: mode, actorUser };
    const taken = receivablesEngine.collectCustomerPayment(request);
    if (!taken.success) throw new Error(taken.message);
  }
  if (shares.counter > 0 && debtor.counter) {
    DukanStoreEngine.collectUdhaarPayment(debtor.counter.id, shares.counter, mode, undefined, businessId);
  }
  return shares;
}

export interface Creditor {
  name: string;
  /** What the shop owes; below zero when it paid ahead. */
  due: number;
  vendor?: RawMaterialSupplierSummary | undefined;
  supplier?: Supplier | undefined;
}

const owedTo = (vendor?: RawMaterialSupplierSummary): number => (vendor ? vendor.totalPurchased - vendor.totalPaid : 0);

export function creditors(businessId: string): Creditor[] {
  const vendors = RawMaterialSupplierEngine.getSupplierSummaries(businessId).map((vendor) => ({
    ...vendor,
    phone: vendor.mobile,
  }));
  const met = new Set<string>();
  const known = supplierEngine.getBusinessSuppliers(businessId).map((supplier): Creditor => {
    const free = vendors.filter(({ id }) => !met.has(id));
    const vendor = findAccount(free, { name: supplier.name, phone: supplier.mobile });
    if (vendor) met.add(vendor.id);
    const due = roundPaise(owedTo(vendor) + (supplier.netOutstanding ?? 0));
    return { name: supplier.name, due, vendor, supplier };
  });
  const others = vendors.filter(({ id }) => !met.has(id));
  return [...known, ...others.map((vendor) => ({ name: vendor.name, due: owedTo(vendor), vendor }))];
}
