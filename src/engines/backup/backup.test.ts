/*
 * Takes a shop through backup and restore in test windows and compares its books before and after.
 * Most tests book one day, make a backup, then restore it whole, altered or interrupted, and
 * expect either the complete new books or the untouched old ones. A fresh browser stands for an
 * empty device, while another window in the same browser reads what was stored there. The last
 * test needs no shop and checks the checksum alone.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { newBrowser, openTestWindow } from "../../utils/documents/testBrowser.ts";
import { computeBackupChecksum } from "./checksum.ts";
import type { BackupPackage } from "./types.ts";

const shop = "biz_asha_kirana";

/** A window of the shop's program, with the engines of its own. */
const openWindow = () =>
  openTestWindow(async () => ({
    ...(await import("./index.ts")),
    ...(await import("./createBackup.ts")),
    ...(await import("./testShop.ts")),
    ...(await import("../sales/index.ts")),
    ...(await import("../receivables/index.ts")),
  }));
type Program = Awaited<ReturnType<typeof openWindow>>;

beforeEach(() => {
  newBrowser();
  vi.spyOn(console, "error").mockImplementation(() => {});
});
// Some tests replace methods on shared objects, such as the database's own put, and these would
// otherwise reach into the next test.
afterEach(() => void vi.restoreAllMocks());

/**
 * The confirmation token has to be the id of the target business; the refusal test below shows
 * what another token does.
 */
const restoreInto = (program: Program, backupPackage: BackupPackage, targetBusinessId = shop) =>
  program.executeRestore({ backupPackage, targetBusinessId, confirmationToken: targetBusinessId, actorRole: "OWNER" });

/** What two devices must have alike; events are heard once, answers to a second press belong to the device. */
function booksOf(program: Program, businessId = shop) {
  // The trip through JSON makes a copy that later bookings can't change, and drops fields that are
  // undefined, so books compare equal whether such a field is absent or merely empty.
  const { industry: _, sales, financial, ...books } = JSON.parse(JSON.stringify(program.readBody(businessId)));
  return { ...books, sales: { ...sales, idempotency: [] }, financial: { ...financial, outboxEvents: [] } };
}

/**
 * The package is read back from the backup storage, so the tests restore what was really kept
 * there.
 */
async function shopWithBackup(): Promise<{ program: Program; backup: BackupPackage }> {
  const program = await openWindow();
  program.bookOneDay(shop);
  const made = await program.createBackup({ businessId: shop });
  const backup = await program.backupStorage.getBackup(made.metadata.backupId, shop);
  return { program, backup: backup! };
}

test("a shop comes back on an empty device with every book equal, and is still there after a reload", async () => {
  const { program, backup } = await shopWithBackup();
  const before = booksOf(program);
  // From here on the storage is empty, so whatever the next window shows can only have come from
  // the package.
  newBrowser();
  const other = await openWindow();
  expect(await restoreInto(other, backup)).toMatchObject({ status: "COMPLETED", errors: [] });
  expect(booksOf(other)).toEqual(before);
  const later = await openWindow();
  expect(booksOf(later)).toEqual(before);
  expect(later.receivablesEngine.getReceivablesSummary(shop)).toEqual(
    program.receivablesEngine.getReceivablesSummary(shop),
  );
  // The restored counter must have moved past the bills in the books, or the next sale would
  // repeat the first invoice's number.
  expect(later.salesEngine.nextInvoiceNumber(shop)).not.toBe(before.sales.invoices[0].invoiceNumber);
  expect(later.getBackupAuditLogs(shop).map(({ action }) => action)).toEqual(["RESTORE_COMPLETED", "RESTORE_STARTED"]);
});

test("a changed, foreign or newer package is refused in a sentence, and nothing is touched", async () => {
  const { program, backup } = await shopWithBackup();
  const before = booksOf(program);
  // Changes a clone and by default computes its checksum anew, so that the refusal comes from the
  // check under test and not from the checksum. With false the old checksum stays and no longer
  // fits the body.
  const altered = (change: (copy: BackupPackage) => void, isSealedAgain = true) => {
    const copy = structuredClone(backup);
    change(copy);
    const { metadata, ...body } = copy;
    return isSealedAgain ? { ...copy, metadata: { ...metadata, checksum: computeBackupChecksum(body) } } : copy;
  };
  const refused = [
    [altered(({ catalog }) => Object.assign(catalog.products[0]!, { sellingPrice: 1 }), false), "INTEGRITY_MISMATCH"],
    [
      altered(({ customers }) => Object.assign(customers.customers[0]!, { businessId: "biz_b" })),
      "CROSS_TENANT_VIOLATION",
    ],
    [altered(({ metadata }) => Object.assign(metadata, { backupVersion: 999 })), "INCOMPATIBLE_VERSION"],
    [{} as BackupPackage, "MISSING_METADATA"],
  ] as const;
  for (const [wrong, code] of refused) {
    const { status, errors } = await restoreInto(program, wrong);
    expect([status, errors.length, errors[0]]).toEqual(["FAILED", 1, expect.stringContaining(code)]);
  }
  // A wrong token makes the call itself reject, unlike a bad package, which is answered with the
  // status FAILED.
  await expect(
    program.executeRestore({ backupPackage: backup, targetBusinessId: shop, confirmationToken: "x" }),
  ).rejects.toThrow("CONFIRMATION_REQUIRED");
  expect(booksOf(program)).toEqual(before);
});

test("a restore that fails half way, or finds the device full, leaves the shop as it was", async () => {
  const { program, backup } = await shopWithBackup();
  // Work done after the backup: a rollback has to bring back these present books, not those of the
  // package.
  program.salesEngine.nextInvoiceNumber(shop);
  program.receivablesEngine.saveDunningStages(shop, []);
  const before = booksOf(program);
  const { metadata, ...body } = structuredClone(backup);
  // With a fitting checksum the null entry gets past the first checks and is met only once the
  // restore is under way, hence ROLLED_BACK and not FAILED.
  (body.receivables.collectionNotes as unknown[]).push(null);
  const damaged = { metadata: { ...metadata, checksum: computeBackupChecksum(body) }, ...body };
  expect(await restoreInto(program, damaged)).toMatchObject({
    status: "ROLLED_BACK",
    errors: ["The list receivables.collectionNotes of this backup is damaged."],
  });
  expect(booksOf(program)).toEqual(before);

  const put = IDBObjectStore.prototype.put;
  // Only rows of the customers' documents meet a full device; other writes go through to the real
  // put, so the failure comes amid a restore that otherwise works.
  vi.spyOn(IDBObjectStore.prototype, "put").mockImplementation(function (this: IDBObjectStore, value, key) {
    if (this.name === "rows" && value.document.startsWith("tolvenu_customers"))
      throw new DOMException("", "QuotaExceededError");
    return put.call(this, value, key);
  });
  const full = structuredClone(backup);
  // The changed name makes the package differ from the present books, so a customer left behind by
  // the failed restore would show in the comparison.
  Object.assign(full.customers.customers[0]!, { name: "Somebody else" });
  const { metadata: header, ...others } = full;
  const sealed = { metadata: { ...header, checksum: computeBackupChecksum(others) }, ...others };
  expect(await restoreInto(program, sealed)).toMatchObject({ status: "ROLLED_BACK" });
  expect(booksOf(program)).toEqual(before);
  vi.restoreAllMocks();
  // The first comparison reads the running program; a new window shows that the stored books are
  // unharmed too.
  expect(booksOf(await openWindow())).toEqual(before);
});

test("what is changed while a restore copies the present books is in that copy", async () => {
  const { program, backup } = await shopWithBackup();
  const [stage] = program.receivablesEngine.getDunningStages(shop);
  // The first attempt to save the copy saves nothing and changes the books instead. The later
  // calls are real, so the test passes only if the restore notices the change and copies again.
  vi.spyOn(program.backupStorage, "saveRollbackSnapshot").mockImplementationOnce(async () => {
    program.receivablesEngine.saveDunningStages(shop, [stage!]);
  });
  const { rollbackSnapshotId = "" } = await restoreInto(program, backup);
  expect(await program.backupStorage.getRollbackSnapshot(rollbackSnapshotId)).toMatchObject({
    others: { receivables: { dunningConfigs: [stage] } },
  });
});

test("whoever opens the shop in the middle of a restore finds the old books or the new ones", async () => {
  const { program } = await shopWithBackup();
  const empty = await program.createBackup({ businessId: "biz_empty" });
  // Saved as "no GST", it would take the tax off the quick bills of a registered shop.
  expect(empty.sales.gstBilling).toBeUndefined();
  // Six lengths stand for the books, one list from each of several parts, so a half-finished
  // restore would show as a mixture of old counts and zeros.
  const figuresOf = ({ sales, catalog, customers, purchases, receivables }: ReturnType<typeof booksOf>) =>
    [sales.sales, sales.invoices, catalog.products, customers.ledgers, purchases.returns, receivables.collections].map(
      ({ length }) => length,
    );
  const before = figuresOf(booksOf(program));
  let isDone = false;
  const restoring = restoreInto(program, empty).finally(() => {
    isDone = true;
  });
  // Each round opens another window while the restore runs, and stops once it has settled, whether
  // it succeeded or failed.
  while (!isDone) {
    const found = figuresOf(booksOf(await openWindow()));
    expect([before, [0, 0, 0, 0, 0, 0]]).toContainEqual(found);
  }
  expect(await restoring).toMatchObject({ status: "COMPLETED" });
  expect(figuresOf(booksOf(await openWindow()))).toEqual([0, 0, 0, 0, 0, 0]);
  // Were one of the old counts 0, old and new books would look alike in that list and the loop
  // would prove nothing about it.
  expect(Math.min(...before)).toBeGreaterThan(0);
});

test("the checksum is the published one, whatever order the fields stand in", () => {
  // The digest is 16 digits written four times, which gives the 64.
  expect(computeBackupChecksum({})).toBe("5a56d1e7f6bbc27f".repeat(4));
  // Field order, an undefined field and the sign of zero make no difference, since JSON text keeps
  // neither of the last two.
  expect(computeBackupChecksum({ b: [1, { y: undefined, x: -0 }], a: "₹" })).toBe(
    computeBackupChecksum(JSON.parse('{"a":"₹","b":[1,{"x":0}]}')),
  );
  // In a list, unlike among fields, the order counts.
  expect(computeBackupChecksum([1, 2])).not.toBe(computeBackupChecksum([2, 1]));
});
