/**
 * The khata that the server keeps for a shop: what its customers owe it and what it owes its suppliers. A balance and
 * the entry that changes it are written together, one after the other for each party.
 */
import { allOrNothing, PostgresRepositoryAdapter } from "../../db/repositories/index.ts";
import { nowIso } from "../../shared/clock.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { type Call, created, type Route, refuse } from "../http/route.ts";
import { amount, flag, isEmpty, largestNumber, optionalText, readFields, text } from "../records/fields.ts";
import { shopRecords } from "../records/shopRecords.ts";

const guard = { modules: ["CUSTOMERS_KHATA"] } as const;

/** What is stored of a customer as of a supplier. */
export const party = {
  name: text(),
  phoneNumber: optionalText,
  email: optionalText,
  gstin: optionalText,
  address: optionalText,
  currentBalance: amount(),
  isActive: flag(true),
};
const isActiveAtFirst = () => ({ isActive: true });

const customers = shopRecords("customer", {
  path: "/api/khata/customers",
  guard,
  answers: ["customer", "customers"],
  fields: { ...party, creditLimit: amount() },
  required: [["name"], "Customer name is required"],
  first: isActiveAtFirst,
});
const suppliers = shopRecords("supplier", {
  path: "/api/khata/suppliers",
  guard,
  answers: ["supplier", "suppliers"],
  fields: { ...party, companyName: optionalText },
  required: [["name"], "Supplier name is required"],
  first: isActiveAtFirst,
});

const customerEntries = new PostgresRepositoryAdapter("customerKhataEntry");
const customerKhata: Khata = {
  parties: customers,
  entries: customerEntries,
  partyField: "customerId",
  entryTypes: ["DEBIT", "CREDIT"],
  referenceType: "MANUAL_ENTRY",
};
const supplierKhata: Khata = {
  parties: suppliers,
  entries: new PostgresRepositoryAdapter("supplierKhataEntry"),
  partyField: "supplierId",
  entryTypes: ["CREDIT", "DEBIT"],
  referenceType: "PURCHASE",
};

export const khataRoutes: Route[] = [
  customers.list({ search: ["name", "phoneNumber", "gstin"] }),
  customers.read,
  customers.create,
  customers.change,
  { method: "GET", path: "/api/khata/customers/:id/entries", guard, handle: listEntries },
  {
    method: "POST",
    path: "/api/khata/customers/:id/entries",
    guard,
    handle: (call) => {
      const entry = readEntry(call.body, customerKhata);
      return acquireCustomerLock(call.params.id!, () => post(call, customerKhata, () => entry));
    },
  },
  suppliers.list(),
  suppliers.create,
  {
    method: "POST",
    path: "/api/khata/suppliers/:id/entries",
    guard,
    handle: (call) =>
      allOrNothing(call.params.id!, () => post(call, supplierKhata, () => readEntry(call.body, supplierKhata))),
  },
  { method: "GET", path: "/api/khata/summary", guard, handle: summarise },
];

/** Runs `work` after everybody who came earlier for the same customer; what it writes stands together or not at all. */
export const acquireCustomerLock = <T>(customerId: string, work: () => Promise<T>): Promise<T> =>
  allOrNothing(customerId, work);

interface Khata {
  parties: {
    find(call: Call): Promise<{ id: string; currentBalance: number }>;
    records: { update(id: string, changes: { currentBalance: number }, tenantId: string): Promise<unknown> };
  };
  entries: { create(entry: Record<string, unknown>, tenantId: string): Promise<unknown> };
  partyField: string;
  /** The first raises the balance, the second lowers it. */
  entryTypes: readonly [string, string];
  referenceType: string;
}
interface Entry {
  entryType: string;
  amount: number;
}

function readEntry({ entryType, amount }: Call["body"], { entryTypes }: Khata): Entry {
  const given = isEmpty(amount) || typeof amount === "object" ? 0 : Number(amount);
  if (!entryTypes.some((type) => type === entryType) || !(given > 0 && given <= largestNumber)) {
    const message = `Valid entryType (${entryTypes.join("/")}) and positive amount required`;
    refuse(400, "VALIDATION_ERROR", message);
  }
  return { entryType: String(entryType), amount: given };
}

async function post(call: Call, khata: Khata, entryOf: () => Entry) {
  const { parties, entries, partyField, entryTypes, referenceType } = khata;
  const { tenantId } = call.tenant;
  const { id, currentBalance } = await parties.find(call);
  const { entryType, amount } = entryOf();
  const updatedBalance = exactly(Number(currentBalance) + (entryType === entryTypes[0] ? amount : -amount));
  const reference = { referenceType: text(referenceType), referenceId: optionalText, notes: optionalText };
  const entry = await entries.create(
    {
      ...readFields(call.body, reference),
      [partyField]: id,
      entryType,
      amount,
      balanceAfter: updatedBalance,
      createdAt: nowIso(),
    },
    tenantId,
  );
  await parties.records.update(id, { currentBalance: updatedBalance }, tenantId);
  return created({ entry, updatedBalance });
}

/** 0.1 and 0.2 are 0.3, and nothing is rounded. */
const exactly = (sum: number): number => Number(sum.toPrecision(15));

async function listEntries(call: Call) {
  const { id } = await customers.find(call);
  const entries = await customerEntries.findMany({ customerId: id }, {}, call.tenant.tenantId);
  return { customerId: id, count: entries.length, entries: entries.reverse() };
}

/** An advance lowers nothing: it stands with its party until it is used. */
async function summarise({ tenant: { tenantId } }: Call) {
  const [owing, owed] = await Promise.all([
    customers.records.findMany({}, {}, tenantId),
    suppliers.records.findMany({}, {}, tenantId),
  ]);
  const open = ({ currentBalance }: { currentBalance: number }) => Math.max(0, currentBalance);
  const totalReceivable = sumOf(owing, open);
  const totalPayable = sumOf(owed, open);
  return {
    summary: {
      totalCustomers: owing.length,
      totalSuppliers: owed.length,
      totalReceivable,
      totalPayable,
      netKhataPosition: roundPaise(totalReceivable - totalPayable),
    },
  };
}
