import { afterEach, beforeEach, expect, test } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { normalizePhoneNumber } from "../../shared/phones.ts";
import { safeStorage } from "../safeStorage.ts";
import { type Customer, type CustomerInput, customerEngine } from "./index.ts";

const shop = "biz_khata_shop";
const asha = { id: "u1", name: "Asha" };

beforeEach(() => safeStorage.clear());
afterEach(() => setClock());

let mobiles = 9_100_000_000;
function add(name: string, details: Partial<CustomerInput> = {}, businessId = shop): Customer {
  const outcome = customerEngine.createCustomer(businessId, asha, { name, mobile: String(mobiles++), ...details });
  if (!outcome.success) throw new Error(outcome.error);
  return outcome.customer;
}

test("a customer is one person however the number and the name are written, until archived", () => {
  const ravi = add("Ravi  Kumar", { mobile: "98260 41200" });
  const again = { name: "Somebody", mobile: "+91 98260-41200" };
  expect(customerEngine.createCustomer(shop, asha, again)).toMatchObject({ errorCode: "DUPLICATE_CUSTOMER" });
  const sameName = { name: "ravi kumar ", mobile: "9000000001" };
  expect(customerEngine.createCustomer(shop, asha, sameName)).toMatchObject({ errorCode: "DUPLICATE_CUSTOMER" });
  customerEngine.archiveCustomer(shop, asha, ravi.id);
  expect(customerEngine.createCustomer(shop, asha, again)).toMatchObject({ success: true });
});

test("codes count on from the highest number, and nobody gets one that is taken", () => {
  expect(add("One").customerCode).toBe("CUS-00001");
  expect(add("Two", { customCustomerCode: "vip-cus-00041" }).customerCode).toBe("VIP-CUS-00041");
  expect(customerEngine.generateCustomerCode(shop)).toBe("CUS-00042");
  const taken = { name: "Three", mobile: "9000000003", customCustomerCode: "Vip-cus-00041" };
  expect(customerEngine.createCustomer(shop, asha, taken)).toMatchObject({ errorCode: "DUPLICATE_CODE" });
  expect(add("Elsewhere", { customCustomerCode: "VIP-CUS-00041" }, "biz_other").groupName).toBe("Retail Customer");
});

test("what is owed follows from the khata, to the paisa, and is still there after the store was read anew", () => {
  const { id } = add("Meera", { openingBalance: "1,000.10", creditLimit: 500 });
  for (const amount of [0.1, 0.2]) customerEngine.recordCustomerLedgerAdjustment(shop, asha, id, amount, "DEBIT", "x");
  customerEngine.recordCustomerLedgerAdjustment(shop, asha, id, -1000.4, "CREDIT", "Paid at the door");
  expect(customerEngine.getCustomerById(shop, id)).toMatchObject({ netOutstanding: 0, totalReceivable: 0 });
  customerEngine.postCustomerLedgerEntry(shop, { customerId: id, debit: 0, credit: 50 });
  expect(customerEngine.getCustomerById(shop, id)).toMatchObject({ netOutstanding: -50, totalAdvance: 50 });

  const text = safeStorage.getItem(`tolvenu_customer_ledger_v1_${shop}`)!;
  expect(JSON.parse(text)).toHaveLength(5);
  safeStorage.setItem(`tolvenu_customer_ledger_v1_${shop}`, JSON.stringify(JSON.parse(text).slice(0, 1)));
  expect(customerEngine.queryCustomers({ businessId: shop, creditStatus: "CREDIT_EXCEEDED" })).toMatchObject({
    total: 1,
    customers: [{ netOutstanding: 1000.1 }],
    metrics: { totalReceivable: 1000.1, creditExceededCount: 1 },
  });
});

test("an entry is undone once, and a collected payment only with its collection", () => {
  const { id } = add("Kamla");
  const adjusted = customerEngine.recordCustomerLedgerAdjustment(shop, asha, id, 2000, "DEBIT", "Wrong fee");
  const entryId = adjusted.success ? adjusted.entry.id : "";
  const reverse = (entry: string) => customerEngine.reverseCustomerLedgerEntry(shop, asha, entry, "Disputed");
  expect(reverse(entryId)).toMatchObject({ success: true, reversalEntry: { credit: 2000, runningBalance: 0 } });
  expect(reverse(entryId)).toMatchObject({ success: false });
  const receipt = { customerId: id, debit: 0, credit: 500, referenceId: "pay_coll_1_ab" };
  expect(reverse(customerEngine.postCustomerLedgerEntry(shop, receipt).id)).toMatchObject({ success: false });
  expect(customerEngine.getCustomerById(shop, id)?.netOutstanding).toBe(-500);
});

test("WhatsApp messages follow the customer to a new mobile, unless another number was given for them", () => {
  const { id, whatsappNumber } = add("Sunil", { mobile: "09826041207" });
  expect(whatsappNumber).toBe("+919826041207");
  const change = (changes: object) => {
    const outcome = customerEngine.updateCustomer(shop, asha, id, changes);
    return outcome.success ? outcome.customer.whatsappNumber : outcome.error;
  };
  expect(change({ mobile: "9826041208" })).toBe("+919826041208");
  expect(change({ whatsappNumber: "98260 41299" })).toBe("+919826041299");
  expect(change({ mobile: "9826041209" })).toBe("+919826041299");
  expect(change({ name: "New name", mobile: "12" })).toBe("Valid Mobile number is required.");
  expect(customerEngine.getCustomerById(shop, id)?.name).toBe("Sunil");
});

test.each([
  ["98260 41200", "+919826041200"],
  ["0091 9826041200", "+919826041200"],
  ["919826041200", "+919826041200"],
  ["+91 (98260) 41-200", "+919826041200"],
  ["12345", "12345"],
  [" ", ""],
])("%s is kept as %s", (typed, kept) => expect(normalizePhoneNumber(typed)).toBe(kept));

test("a snapshot brings a business back, and touches nobody else's records", () => {
  const { id } = add("Before", { openingBalance: 70 });
  add("Neighbour", {}, "biz_other");
  const snapshot = customerEngine.exportCustomerSnapshot(shop);
  add("After");
  customerEngine.recordCustomerLedgerAdjustment(shop, asha, id, 30, "DEBIT", "More");
  customerEngine.importCustomerSnapshot(shop, JSON.parse(JSON.stringify(snapshot)));
  expect(customerEngine.getBusinessCustomers(shop)).toMatchObject([{ name: "Before", netOutstanding: 70 }]);
  expect(customerEngine.getBusinessCustomers("biz_other")).toHaveLength(1);
});
