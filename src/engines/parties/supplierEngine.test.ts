/*
 * Follows suppliers of one shop through the engine: their ledger, the search for duplicates, the
 * audit log and the sample shop. Balances are signed, with what the shop owes above zero and an
 * advance it has paid below. Storage is emptied before each test, so every shop but the sample one
 * starts without suppliers.
 */
import { beforeEach, expect, test } from "vitest";
import { safeStorage } from "../../utils/safeStorage.ts";
import { type SupplierInput, type SupplierLedgerPosting, supplierEngine } from "./index.ts";

const shop = "biz_vendor_shop";
const asha = { id: "u1", name: "Asha" };

beforeEach(() => safeStorage.clear());

/**
 * Throws when creation fails, so a broken setup shows its own error and not a confusing one
 * further down.
 */
function add(input: SupplierInput) {
  const outcome = supplierEngine.createSupplier(shop, asha, input);
  if (!outcome.success) throw new Error(outcome.error);
  return outcome.supplier;
}

/**
 * A payment is a debit and lowers the balance. Tests spread their changes over this base, so each
 * names just what differs.
 */
const payment: Omit<SupplierLedgerPosting, "supplierId"> = {
  entryType: "SUPPLIER_PAYMENT",
  referenceType: "SUPPLIER_PAYMENT",
  referenceId: "PAY-1",
  debit: 20_000,
  credit: 0,
  description: "By bank",
};

test("a purchase raises what the shop owes, a payment lowers it, and more than that is an advance", () => {
  const { id: supplierId } = add({ name: "Dairy", mobile: "9811111111", openingBalance: 60_000 });
  const post = (posting: Partial<SupplierLedgerPosting>) =>
    supplierEngine.postSupplierLedgerEntry(shop, asha, { supplierId, ...payment, ...posting });
  // 60,000 - 20,000 = 40,000.
  expect(post({})).toMatchObject({ success: true, entry: { runningBalance: 40_000 } });
  // A negative debit counts as nothing, and with a credit of 0 no amount is left to post. In the
  // next line the credit of 300 remains, so that entry goes through and brings the balance to
  // 40,300.
  expect(post({ debit: -500 })).toMatchObject({ success: false });
  expect(post({ debit: -500, credit: 300 })).toMatchObject({ entry: { debit: 0, credit: 300 } });
  // 40,300 - 50,300 = -10,000, shown as an advance of 10,000 and nothing payable.
  post({ debit: 50_300, entryDate: "2020-01-01" });
  expect(supplierEngine.getSupplierById(shop, supplierId)).toMatchObject({ totalPayable: 0, totalAdvance: 10_000 });
  const ledger = supplierEngine.getSupplierLedger(shop, supplierId);
  // The entry dated 2020 sorts to the front but keeps the balance from when it was posted; the
  // later-dated ones are not worked out again.
  expect(ledger.map((entry) => entry.runningBalance)).toEqual([-10_000, 60_000, 40_000, 40_300]);
  expect(supplierEngine.querySuppliers({ businessId: shop }).metrics.totalNetOutstanding).toBe(-10_000);
});

test("the form's warning names everyone who shares a detail, and only a present namesake blocks", () => {
  const old = add({ name: "Om", mobile: "919811111112", email: "om@mail.example", gstin: "07aaaaa0000a1z5" });
  // Matches although one number has the 91 in front and the other a space in the middle.
  expect(supplierEngine.createSupplier(shop, asha, { name: "Other", mobile: "98111 11112" })).toMatchObject({
    error: 'Vendor "Om" (919811111112) already exists. Append purchases or payments to their existing ledger.',
  });
  // Once archived, the old supplier no longer stops the same name and number from being added, yet
  // the search below still finds it.
  supplierEngine.archiveSupplier(shop, asha, old.id);
  add({ name: "om", mobile: "9811111112" });
  // Written with other spacing and letter case than the stored details, which must not hide a
  // match.
  const probe = { mobile: "91 98111 11112", email: " OM@mail.example", gstin: "07AAAAA0000A1Z5", name: "Om" };
  expect(supplierEngine.findDuplicateSuppliers(shop, probe).matches).toMatchObject([
    {
      matchReasons: [
        "Matching GSTIN (07AAAAA0000A1Z5)",
        "Matching Mobile (919811111112)",
        "Matching Email (om@mail.example)",
      ],
    },
  ]);
});

test("a change of the limit is logged with both amounts, below the change itself", () => {
  // The limit is given as text with Indian digit grouping and is read as 100,000.
  const { id } = add({ name: "Sugar", mobile: "9811111113", creditLimit: "1,00,000" });
  supplierEngine.updateSupplier(shop, asha, id, { notes: "Pays late" });
  supplierEngine.updateSupplier(shop, asha, id, { creditLimit: 150_000 });
  // The log runs newest first. Changing the limit writes two entries, changing the notes one and
  // creating the supplier one, which makes four.
  const [edit, limit, notes, created] = supplierEngine.getSupplierAuditLogs(shop, id);
  expect([edit?.action, notes?.action, created?.action]).toEqual([
    "SUPPLIER_UPDATED",
    "SUPPLIER_UPDATED",
    "SUPPLIER_CREATED",
  ]);
  expect(limit?.details).toBe("Changed credit limit from ₹1,00,000 to ₹1,50,000.");
});

test("the sample shop begins with its suppliers at each load, and is never kept", () => {
  const sample = "biz_demo_sweets";
  expect(supplierEngine.getBusinessSuppliers(sample).map((one) => one.netOutstanding)).toEqual([45_000, -12_000, 0]);
  supplierEngine.createSupplierGroup(sample, asha, "Audit");
  expect(supplierEngine.getActiveSupplierGroups(sample)).toHaveLength(4);
  // Still empty after the group was added, so changes to the sample shop live in memory alone.
  expect(safeStorage.getItem(`tolvenu_suppliers_v1_${sample}`)).toBeNull();
});
