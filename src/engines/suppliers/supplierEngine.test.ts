/*
 * Runs the supplier engine through its public object against real storage calls, from entering a
 * supplier to importing and exporting lists. The tests share one business, one actor and one
 * helper that adds a supplier. Storage is cleared before each test, so none depends on what
 * another has left behind. Between them they pin down the sign of balances, the order of ledger
 * and audit logs, the rules for duplicates, and the exact wording of several messages.
 */
import { beforeEach, expect, test } from "vitest";
import { safeStorage } from "../../utils/safeStorage.ts";
import { type SupplierInput, type SupplierLedgerPosting, supplierEngine } from "./index.ts";

const shop = "biz_vendor_shop";
const asha = { id: "u1", name: "Asha" };

beforeEach(() => safeStorage.clear());

/**
 * Throws on a refusal, so a test that calls it also asserts that the supplier was accepted.
 */
function add(input: SupplierInput) {
  const outcome = supplierEngine.createSupplier(shop, asha, input);
  if (!outcome.success) throw new Error(outcome.error);
  return outcome.supplier;
}

/**
 * A valid payment of 20,000 that the first test varies field by field.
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
  // 60,000 owed less the payment of 20,000 leaves 40,000.
  expect(post({})).toMatchObject({ success: true, entry: { runningBalance: 40_000 } });
  // With a negative debit and a credit of 0 no amount is left to book, so the posting is refused.
  expect(post({ debit: -500 })).toMatchObject({ success: false });
  // A negative side counts as 0 while the other is still booked, which brings the balance to
  // 40,300.
  expect(post({ debit: -500, credit: 300 })).toMatchObject({ entry: { debit: 0, credit: 300 } });
  // Paying 50,300 against 40,300 leaves an advance of 10,000. The early date also places this last
  // posting first in the ledger.
  post({ debit: 50_300, entryDate: "2020-01-01" });
  expect(supplierEngine.getSupplierById(shop, supplierId)).toMatchObject({ totalPayable: 0, totalAdvance: 10_000 });
  const ledger = supplierEngine.getSupplierLedger(shop, supplierId);
  // Entries are listed by date, but each keeps the running balance it had when posted: the
  // backdated one shows -10,000 although it now stands above the opening 60,000.
  expect(ledger.map((entry) => entry.runningBalance)).toEqual([-10_000, 60_000, 40_000, 40_300]);
  expect(supplierEngine.querySuppliers({ businessId: shop }).metrics.totalNetOutstanding).toBe(-10_000);
});

test("the form's warning names everyone who shares a detail, and only a present namesake blocks", () => {
  const old = add({ name: "Om", mobile: "919811111112", email: "om@mail.example", gstin: "07aaaaa0000a1z5" });
  // The name differs and the number is typed without its 91 and with a space, yet the mobile alone
  // is enough to block.
  expect(supplierEngine.createSupplier(shop, asha, { name: "Other", mobile: "98111 11112" })).toMatchObject({
    error: 'Vendor "Om" (919811111112) already exists. Append purchases or payments to their existing ledger.',
  });
  // Once archived, the first supplier no longer blocks, so the next line can enter the same name
  // and mobile again.
  supplierEngine.archiveSupplier(shop, asha, old.id);
  add({ name: "om", mobile: "9811111112" });
  // Spacing, case and the 91 prefix differ from the stored values on purpose. The name matches too
  // but yields no reason, as its two letters are too short to count.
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
  const { id } = add({ name: "Sugar", mobile: "9811111113", creditLimit: "1,00,000" });
  // Leaves the limit untouched and so adds one log only, whereas the next update adds two.
  supplierEngine.updateSupplier(shop, asha, id, { notes: "Pays late" });
  supplierEngine.updateSupplier(shop, asha, id, { creditLimit: 150_000 });
  // Logs come newest first. The limit's log is written before that of the update, so it appears
  // below it.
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
  // The net amounts follow the order of the sample list; the advance is the negative one.
  expect(supplierEngine.getBusinessSuppliers(sample).map((one) => one.netOutstanding)).toEqual([45_000, -12_000, 0]);
  supplierEngine.createSupplierGroup(sample, asha, "Audit");
  // Three sample groups and the one just created.
  expect(supplierEngine.getActiveSupplierGroups(sample)).toHaveLength(4);
  // Even after a change, nothing of the sample business has reached storage.
  expect(safeStorage.getItem(`tolvenu_suppliers_v1_${sample}`)).toBeNull();
});

test("a list from a spreadsheet is taken over line by line, and each refused line says why", () => {
  // Semicolons part the cells here, so the commas inside amounts do no harm, and the quoted
  // company name may itself contain a semicolon. The blank line keeps its place in the count and
  // is reported as row 3.
  const list = [
    "Name;Company;SupplierType;Mobile;Email;GSTIN;CreditLimit;CreditDays;OpeningBalance;BalanceType",
    'Dairy, "Fresh";"Dairy; Sons";business;98111 11121;;;2,00,000;30;"₹50,000.50";payable',
    "Advance;;;9811111122;;;;;5000;Advance",
    "",
    "Same mobile;;;98111-11121;;;;;;",
    "Odd;;;9811111123;;;50k;;;",
    "Odd;;;9811111124;;;;;10;owed",
  ].join("\r\n");
  // The list is given a byte order mark, as spreadsheets often write one; the heading must still
  // be recognised behind it.
  const rows = supplierEngine.readSupplierImportCsv(`\uFEFF${list}`);
  expect(supplierEngine.importSuppliers(shop, asha, rows)).toEqual({
    success: true,
    importedCount: 2,
    errors: [
      "Row 3 (Unnamed): Supplier Name is required.",
      'Row 4 (Same mobile): Vendor "Dairy, "Fresh"" (98111 11121) already exists. Append purchases or payments to their existing ledger.',
      'Row 5 (Odd): "50k" is no number.',
      'Row 6 (Odd): Balance type "owed" is neither PAYABLE nor ADVANCE.',
    ],
  });
  expect(supplierEngine.getBusinessSuppliers(shop)).toMatchObject([
    { companyName: "Dairy; Sons", creditLimit: 200_000, creditDays: 30, totalPayable: 50_000.5 },
    { totalAdvance: 5_000 },
  ]);
  // Here commas part the cells, so the unquoted 2,00,000 and 50,000 fall apart and the line has 13
  // cells for ten columns. The row carries a fault instead of amounts in the wrong columns.
  const [shifted] = supplierEngine.readSupplierImportCsv("Om,,,9811111125,,,2,00,000,30,50,000,PAYABLE");
  expect(shifted).toMatchObject({ name: "Om", fault: expect.stringContaining("double quotes") });

  // Quotes inside a text are doubled, while amounts are written bare and without grouping, so
  // 50,000.50 comes out as 50000.5.
  const exported = supplierEngine.exportSupplierDirectoryCsv(shop, asha, { businessId: shop, search: "fresh" });
  expect(exported.success && exported.csvContent.split("\n")[1]).toBe(
    '"SUP-00001","Dairy, ""Fresh""","Dairy; Sons","BUSINESS","General Supplier","98111 11121","","","","","",' +
      '"REGISTERED_REGULAR",200000,30,50000.5,0,50000.5,"ACTIVE"',
  );
});
