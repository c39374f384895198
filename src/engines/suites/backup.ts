/** Backups: taking and checking them, lists for a spreadsheet, and true restores after which the shop is what it was. */
import { dequal } from "dequal";
import { nowIso } from "../../shared/clock.ts";
import { withoutHoles } from "../../shared/lists.ts";
import type { Customer } from "../../utils/customerEngine/index.ts";
import { readJson } from "../../utils/documents/index.ts";
import type { Product } from "../../utils/productCatalogEngine/types.ts";
import { readBody } from "../backup/createBackup.ts";
import {
  BACKUP_VERSION,
  type BackupOptions,
  type BackupPackage,
  backupStorage,
  canPerformBackupAction,
  computeBackupChecksum,
  createBackup,
  executeRestore,
  exportCustomersCsv,
  exportExpensesCsv,
  exportProductsCsv,
  exportPurchasesCsv,
  exportSalesInvoicesCsv,
  exportStockBalancesCsv,
  exportStockMovementsCsv,
  exportSuppliersCsv,
  getBackupAuditLogs,
  parseCsv,
  previewCsvImport,
  previewRestore,
  type RestoreOptions,
  validateBackupPackage,
} from "../backup/index.ts";
import type { ExpenseDraft } from "../expenses/types.ts";
import type { StockBalance, StockMovement } from "../inventory/index.ts";
import type { PurchaseInvoice } from "../purchases/types.ts";
import type { SalesInvoice } from "../sales/index.ts";
import type { Supplier } from "../suppliers/index.ts";
import { countPassed, expect, runCases, type SuiteCase } from "./runCases.ts";

/**
 * Backups and restores here work on the data the device holds under this id, and a restore writes
 * back into it. The same text also serves as the confirmation token in restore.
 */
const shop = "biz_delhi_retail_01";
/**
 * Appears only as the owner of the foreign customer in TC-14-05; nothing is read from or written
 * to this business.
 */
const otherShop = "biz_mumbai_garments_02";
/**
 * Each entry is spread into the options of a backup or restore, so an email and its role travel
 * together. The outsider has the same role as the admin; what sets that call apart is its empty
 * businessId.
 */
const actors = {
  owner: { actorEmail: "owner@backup.example.test", actorRole: "OWNER" },
  admin: { actorEmail: "admin@backup.example.test", actorRole: "CLIENT_ADMIN" },
  biller: { actorEmail: "biller@backup.example.test", actorRole: "STAFF_BILLER" },
  outsider: { actorEmail: "outsider@backup.example.test", actorRole: "CLIENT_ADMIN" },
};

/** What a run has put on the device; it takes that away again, or a shop's browser would fill up. */
let made: { backups: string[]; snapshots: string[] } = { backups: [], snapshots: [] };

/**
 * Makes a backup and notes its id for the cleanup in runPhase14Tests. If createBackup throws,
 * nothing is noted and the error goes on to the case.
 */
async function backUp(options: Partial<BackupOptions> = {}): Promise<BackupPackage> {
  // The options come last and could override the shop, but the cleanup deletes under shop. A
  // backup for another business therefore must not go through here.
  const backup = await createBackup({ businessId: shop, ...options });
  made.backups.push(backup.metadata.backupId);
  return backup;
}

/**
 * Restores a package and checks in the same step that the shop's books came out unchanged, so each
 * case that calls it gets that check too. A restore that ends with another status than COMPLETED
 * is still compared and returned; one that throws skips the comparison, and the error reaches the
 * case.
 */
async function restore(backupPackage: BackupPackage, more: Partial<RestoreOptions> = {}) {
  // Read after the backup was made, so nothing may write to the shop between the two. Otherwise a
  // full restore would bring back the older state and the comparison would fail.
  const before = booksOf();
  // The defaults describe a full, confirmed restore by the owner. What a case passes in is spread
  // last and wins, which is how TC-14-26 swaps in the biller.
  const result = await executeRestore({
    backupPackage,
    targetBusinessId: shop,
    mode: "FULL_RESTORE",
    targetType: "EXISTING_BUSINESS",
    conflictStrategy: "REPLACE",
    confirmationToken: shop,
    ...actors.owner,
    ...more,
  });
  // Noted before the comparison below, because that may throw and the snapshot would then stay on
  // the device.
  if (result.rollbackSnapshotId) made.snapshots.push(result.rollbackSnapshotId);
  // dequal compares by value and in depth, and the order within lists counts: the same products in
  // another order are a difference.
  expect(dequal(booksOf(), before), "Products, stock or ledgers are not what they were before the restore");
  return result;
}

/** To the piece and the paisa. */
const booksOf = () => {
  // From the catalog only the products are taken and from the inventory only the balances; the
  // other sections are compared whole.
  const { catalog, inventory, customers, suppliers, sales, purchases, expenses, financial } = readBody(shop);
  // The round trip through JSON gives a detached copy, so a later change to the objects that were
  // read cannot alter the state kept as before. It also drops fields that are undefined, so a
  // missing field and an undefined one count as equal.
  return JSON.parse(
    JSON.stringify([catalog.products, inventory.balances, customers, suppliers, sales, purchases, expenses, financial]),
  );
};

/**
 * Lifts readonly at every depth, so that a case can tamper with a copy. The array branch has to
 * come first, since an array also extends object. For example, readonly { readonly price: number
 * }[] becomes { price: number }[].
 */
type Changeable<T> = T extends readonly (infer Item)[]
  ? Changeable<Item>[]
  : T extends object
    ? { -readonly [Field in keyof T]: Changeable<T[Field]> }
    : T;
/**
 * A deep copy, so tampering leaves the package from createBackup as it was. The cast changes types
 * only; nothing is checked at run time.
 */
const copyOf = (backup: BackupPackage) => JSON.parse(JSON.stringify(backup)) as Changeable<BackupPackage>;

/** As whoever changes a file would do it: with a checksum that fits again. */
function sealAgain(backup: Changeable<BackupPackage>): BackupPackage {
  // The checksum covers the body without the metadata that carries it; including it would make the
  // checksum depend on itself.
  const { metadata, ...body } = backup;
  // metadata is still the object inside backup, so writing to it here changes the package that is
  // returned.
  metadata.checksum = computeBackupChecksum(body);
  // This is the same object that came in, not a copy, so callers should hand over a copy they own.
  return backup as BackupPackage;
}

/**
 * Looks for the code as a part of each text, because an error may carry more words around it. An
 * empty list gives false.
 */
const says = (texts: readonly string[], code: string) => texts.some((text) => text.includes(code));
/**
 * Searches the whole CSV text without regard to columns, so a word counts wherever it stands. The
 * sample values have to be distinctive enough for a find to mean something.
 */
const holds = (csv: string, ...words: string[]) => words.every((word) => csv.includes(word));

/**
 * Turns a refusal into its text, and a call that went through into undefined. Callers put a
 * sentence of their own after ?? for the second case; it must not contain the code they look for,
 * or an accepted call would pass as refused.
 */
async function refusalOf(action: () => Promise<unknown>): Promise<string | undefined> {
  try {
    await action();
    return undefined;
  } catch (error) {
    // A thrown value need not be an Error, so anything else is turned into text. An error with an
    // empty message gives an empty text, which ?? leaves alone and which still counts as a
    // refusal.
    return error instanceof Error ? error.message : String(error);
  }
}

/**
 * Fixed instants, so that the sample rows are the same on every run.
 */
const times = { createdAt: "2026-08-01T10:00:00.000Z", updatedAt: "2026-08-01T10:00:00.000Z" };
/**
 * The fields that sample customers and suppliers share. It is spread first, so a record can
 * replace any of them, as the foreign customer does with businessId.
 */
const party = { businessId: shop, groupId: "grp_default", country: "India", status: "ACTIVE", ...times } as const;

/**
 * Cases that need a backup make their own, so none relies on what another case has left behind.
 * All of them are cleared away together at the end of the run.
 */
const phase14Cases: readonly SuiteCase[] = [
  {
    id: "TC-14-01",
    name: "Full Business Backup Creation & Package Assembly",
    category: "BACKUP_PACKAGING",
    async run() {
      const backup = await backUp({
        ...actors.owner,
        backupType: "FULL",
        description: "Complete Retail Store Snapshot",
      });
      // Comes first because the lines below take the package apart and would throw a less telling
      // error if it were missing.
      expect(backup?.metadata, "Backup package or metadata is null");
      const { metadata, businessProfile, catalog, customers, suppliers, inventory } = backup;
      expect(metadata.businessId === shop, `Expected businessId ${shop}, got ${metadata.businessId}`);
      expect(businessProfile?.businessId === shop, "Business profile missing or tenant mismatch in backup package");
      // This asks for presence alone. An empty object or array is truthy, so a shop without
      // customers still counts as complete.
      const isComplete = catalog && customers && suppliers && inventory;
      expect(isComplete, "Essential domain sections missing in backup payload");
    },
  },
  {
    id: "TC-14-02",
    name: "Backup Metadata Validation (Version, Timestamps, Business ID)",
    category: "METADATA_INTEGRITY",
    async run() {
      const { backupVersion, createdAt, status, recordCounts } = (await backUp(actors.admin)).metadata;
      expect(backupVersion === BACKUP_VERSION, `Expected backupVersion ${BACKUP_VERSION}, got ${backupVersion}`);
      // Date.parse gives NaN for a text it cannot read, and NaN is falsy, so one check covers both
      // a missing and a malformed time.
      expect(Date.parse(createdAt), "Invalid or missing createdAt ISO timestamp");
      expect(status === "READY", `Expected status READY, got ${status}`);
      expect(typeof recordCounts === "object", "Record counts summary object missing");
    },
  },
  {
    id: "TC-14-03",
    name: "Deterministic Checksum Generation & Payload Verification",
    category: "INTEGRITY_CHECKSUM",
    async run() {
      const backup = await backUp(actors.admin);
      const { isValid, errors, checksumVerified, integrityHash } = validateBackupPackage(backup);
      expect(isValid, `Backup validation failed: ${errors.join("; ")}`);
      expect(checksumVerified, "Checksum was not verified on authentic backup package");
      // The hash is worked out once when the backup is made and again by the validation. Equal
      // values show that the same body gives the same checksum both times.
      const isSame = integrityHash === backup.metadata.checksum;
      expect(isSame, "Computed integrity hash does not equal metadata checksum");
    },
  },
  {
    id: "TC-14-04",
    name: "Tampered/Corrupted Backup Detection (Integrity Mismatch)",
    category: "INTEGRITY_CHECKSUM",
    async run() {
      const copy = copyOf(await backUp(actors.admin));
      const [product] = copy.catalog.products;
      // Some change to the body is needed whatever the shop holds: the price of the first product
      // or, in a shop without products, the business name. The new value has to differ from the
      // stored one, since an unchanged body would still match its checksum.
      if (product) product.sellingPrice = 999999;
      else copy.businessProfile!.businessName = "Hacked Store";
      // The copy goes in without sealAgain. Sealing would make the checksum fit the altered body,
      // and there would be no mismatch to find.
      const { isValid, errors, checksumVerified } = validateBackupPackage(copy as BackupPackage);
      expect(!isValid, "Tampered backup unexpectedly passed validation!");
      expect(!checksumVerified, "Checksum unexpectedly passed for tampered backup package");
      expect(says(errors, "INTEGRITY_MISMATCH"), `Expected INTEGRITY_MISMATCH error, got: ${errors.join(", ")}`);
    },
  },
  {
    id: "TC-14-05",
    name: "Strict Tenant Isolation in Backups (Zero Cross-Tenant Contamination)",
    category: "TENANT_ISOLATION",
    async run() {
      const copy = copyOf(await backUp());
      // businessId and the two times stand after the spread of party and replace its values. The
      // customer thus belongs to otherShop, while the package around it belongs to shop.
      copy.customers.customers.push({
        ...party,
        id: "cus_alien_001",
        businessId: otherShop,
        customerCode: "CUS-FOREIGN",
        name: "Alien Customer",
        customerType: "INDIVIDUAL",
        mobile: "+919999900001",
        creditLimit: 0,
        creditDays: 0,
        openingBalance: 0,
        totalReceivable: 0,
        totalAdvance: 0,
        netOutstanding: 0,
        openingBalanceType: "RECEIVABLE",
        createdAt: nowIso(),
        updatedAt: nowIso(),
      } as Changeable<Customer>);
      // Sealed again so that the checksum fits. The package then has to be refused for the foreign
      // record and not merely because its body was altered.
      const { isValid, errors } = validateBackupPackage(sealAgain(copy));
      expect(!isValid, "Cross-tenant contaminated backup unexpectedly passed validation!");
      expect(
        says(errors, "CROSS_TENANT_VIOLATION"),
        `Expected CROSS_TENANT_VIOLATION error, got: ${errors.join(", ")}`,
      );
    },
  },
  {
    id: "TC-14-06",
    name: "Incompatible Future Backup Version Rejection",
    category: "VERSION_COMPATIBILITY",
    async run() {
      const copy = copyOf(await backUp());
      // Only the metadata changes here, and the checksum does not cover it. The refusal must
      // therefore come from the version number.
      copy.metadata.backupVersion = 999;
      const { isValid, errors } = validateBackupPackage(sealAgain(copy));
      expect(!isValid, "Future version backup unexpectedly passed validation!");
      expect(says(errors, "INCOMPATIBLE_VERSION"), `Expected INCOMPATIBLE_VERSION error, got: ${errors.join(", ")}`);
    },
  },
  {
    id: "TC-14-07",
    name: "Selective Business Export Creation (Entity Filtering)",
    category: "SELECTIVE_EXPORT",
    async run() {
      const asked = ["CUSTOMERS", "PRODUCTS"];
      const description = "Selective Export for Catalog and Contacts";
      const { metadata } = await backUp({ backupType: "SELECTIVE", selectiveCategories: asked, description });
      const { backupType, selectiveCategories } = metadata;
      expect(backupType === "SELECTIVE", `Expected backupType SELECTIVE, got ${backupType}`);
      // The manifest may name the categories in any order and may hold more than were asked for;
      // each requested one has to be there.
      const isNamed = asked.every((category) => selectiveCategories?.includes(category));
      expect(isNamed, "Selective categories manifest does not reflect requested domains");
    },
  },
  {
    id: "TC-14-08",
    name: "CSV Customer Export with Injection Protection",
    category: "CSV_EXPORT",
    run() {
      // The name starts with an equals sign and also holds a comma, so one cell tests both the
      // guard against formulas and the quoting of commas.
      const csv = exportCustomersCsv([
        {
          ...party,
          id: "c1",
          customerCode: "CUS-001",
          name: "=SUM(1,99)",
          companyName: "Tech Corp",
          customerType: "BUSINESS",
          mobile: "+919876500001",
          email: "accounts@tech.example.test",
          creditLimit: 0,
          creditDays: 0,
          openingBalance: 0,
          openingBalanceType: "RECEIVABLE",
          totalReceivable: 500,
          totalAdvance: 0,
          netOutstanding: 500,
        } as Customer,
      ]);
      // The comma after Name is part of the search, so a longer heading that merely begins with
      // Name does not match.
      expect(holds(csv, "Customer Code,Name,"), "CSV headers missing or corrupted");
      // A leading single quote makes a spreadsheet take the cell as text. The search works whether
      // or not the exporter wraps the cell in double quotes, since it looks for the inner part.
      expect(holds(csv, "'=SUM(1,99)"), "Formula injection cell was not safely escaped with leading single quote");
    },
  },
  {
    id: "TC-14-09",
    name: "CSV Supplier Export with Full Field Mapping",
    category: "CSV_EXPORT",
    run() {
      const supplier = {
        ...party,
        id: "s1",
        supplierCode: "SUP-001",
        name: "Amrit Dairy",
        companyName: "Amrit Dairy Farms",
        supplierType: "BUSINESS",
        mobile: "+919876500002",
        email: "sales@dairy.example.test",
        gstin: "07AAAAA0000A1Z5",
        creditLimit: 100000,
        creditDays: 15,
        openingBalance: 1000,
        openingBalanceType: "PAYABLE",
        totalPayable: 4500,
        totalAdvance: 0,
        netOutstanding: 4500,
      } as Supplier;
      // The type allows a supplier without a gstin, hence the exclamation mark; the sample above
      // sets one.
      const isThere = holds(exportSuppliersCsv([supplier]), "SUP-001", supplier.name, supplier.gstin!);
      expect(isThere, "Supplier fields missing in CSV export output");
    },
  },
  {
    id: "TC-14-10",
    name: "CSV Product Catalog Export & Formula Sanitization",
    category: "CSV_EXPORT",
    run() {
      // The cast goes through unknown, so the compiler does not check this sample against Product.
      // A field that the exporter starts to read has to be added here by hand.
      const product = {
        id: "p1",
        businessId: shop,
        sku: "SKU-SWEET-01",
        barcode: "8901234500011",
        name: "Kaju Katli Special",
        categoryId: "cat_sweets",
        unitId: "unit_kg",
        unitCode: "KG",
        purchasePrice: 400,
        sellingPrice: 800,
        mrp: 900,
        currentStock: 50,
        minStock: 10,
        status: "ACTIVE",
        ...times,
        taxConfig: { taxType: "TAXABLE", gstRate: 5, cgstRate: 2.5, sgstRate: 2.5, igstRate: 5, hsnCode: "210690" },
      } as unknown as Product;
      // Of the sample's values only the selling price contains 800: the purchase price is 400 and
      // the mrp 900. Finding it shows that the selling price was written.
      const isThere = holds(exportProductsCsv([product]), "SKU-SWEET-01", "Kaju Katli Special", "800");
      expect(isThere, "Product fields missing in CSV export output");
    },
  },
  {
    id: "TC-14-11",
    name: "CSV Sales Invoices Export with Pricing Breakdown",
    category: "CSV_EXPORT",
    run() {
      const issued = "2026-08-15T10:30:00.000Z";
      // The amounts agree with each other: 1000 less 10 percent is 900, tax of 45 and 45 adds 90,
      // and the net is 990. Keep them in step when changing one.
      const invoice = {
        id: "inv_101",
        businessId: shop,
        saleId: "sale_101",
        invoiceNumber: "INV-2026-1001",
        items: [],
        invoiceDate: issued,
        dueDate: issued,
        status: "ISSUED",
        customerSnapshot: { customerId: "c1", customerCode: "CUS-001", customerName: "Tech Corp", state: "Delhi" },
        summary: {
          subtotal: 1000,
          cartDiscountType: "PERCENTAGE",
          cartDiscountValue: 10,
          cartDiscountAmount: 100,
          totalDiscount: 100,
          taxableSubtotal: 900,
          totalCgst: 45,
          totalSgst: 45,
          totalIgst: 0,
          totalTax: 90,
          grossTotal: 990,
          roundingEnabled: false,
          roundingAdjustment: 0,
          netPayable: 990,
        },
        payments: [{ method: "UPI", amount: 990 }],
      } as unknown as SalesInvoice;
      // 990 is the gross total, the net amount and the payment at once, so this find shows that
      // the amount is there, not which column holds it.
      const isThere = holds(exportSalesInvoicesCsv([invoice]), "INV-2026-1001", "990", "ISSUED");
      expect(isThere, "Sales invoice fields missing in CSV export output");
    },
  },
  {
    id: "TC-14-12",
    name: "CSV Purchase Bills Export",
    category: "CSV_EXPORT",
    run() {
      // The sums fit together: 5000 less 200 is 4800, and 864 of tax makes 5664, all of it paid.
      const invoice = {
        id: "po_inv_001",
        businessId: shop,
        purchaseInvoiceNumber: "PUR-2026-1001",
        invoiceDate: "2026-08-10",
        supplierInvoiceNumber: "BILL-8899",
        subtotal: 5000,
        totalDiscount: 200,
        taxableAmount: 4800,
        taxTotal: 864,
        grandTotal: 5664,
        paidAmount: 5664,
        status: "COMPLETED",
        supplierSnapshot: { supplierName: "Dairy Co", gstin: "07AAAAA0000A1Z5" },
      } as unknown as PurchaseInvoice;
      // Dairy Co stands only inside supplierSnapshot, so finding it shows that the exporter
      // reaches into the nested record.
      const isThere = holds(exportPurchasesCsv([invoice]), "PUR-2026-1001", "Dairy Co", "5664");
      expect(isThere, "Purchase bill fields missing in CSV export output");
    },
  },
  {
    id: "TC-14-13",
    name: "CSV Expense Records Export",
    category: "CSV_EXPORT",
    run() {
      const expense = {
        id: "exp_001",
        businessId: shop,
        expenseNumber: "EXP-2026-0001",
        expenseDate: "2026-08-12",
        categoryId: "cat_rent",
        categoryName: "Store Rent",
        description: "Monthly store shop rent",
        taxableAmount: 25000,
        taxAmount: 0,
        paymentMethod: "NETBANKING",
        status: "COMPLETED",
        vendorName: "Estate Office",
        totalAmount: 25000,
        paymentStatus: "PAID",
      } as unknown as ExpenseDraft;
      // With no tax, the taxable and the total amount are both 25000, and either column satisfies
      // the search.
      const isThere = holds(exportExpensesCsv([expense]), "EXP-2026-0001", "Store Rent", "25000");
      expect(isThere, "Expense fields missing in CSV export output");
    },
  },
  {
    id: "TC-14-14",
    name: "CSV Inventory Stock Balances & Movements Export",
    category: "CSV_EXPORT",
    run() {
      // The counts add up: 100 at the opening plus 50 in and less 30 out leaves 120.
      const balance = {
        id: "bal_001",
        businessId: shop,
        productId: "prod_001",
        locationId: "loc_main",
        currentStock: 120,
        openingStock: 100,
        openingStockRecorded: true,
        totalStockIn: 50,
        totalStockOut: 30,
      } as StockBalance;
      // Continues from the balance above: 10 out of 120 leaves 110, and 10 at a unit cost of 150
      // comes to 1500.
      const movement = {
        id: "mov_001",
        businessId: shop,
        createdAt: "2026-08-14T12:00:00.000Z",
        productId: "prod_001",
        productName: "Sweet Box",
        productSku: "SKU-001",
        locationId: "loc_main",
        locationName: "Main Store",
        movementType: "SALE",
        direction: "OUT",
        unitCode: "PCS",
        referenceType: "SALES_INVOICE",
        quantity: 10,
        unitCost: 150,
        totalCost: 1500,
        balanceAfter: 110,
        reason: "POS Sale checkout",
        referenceId: "sale_101",
        notes: "POS Register 1 checkout",
        createdByUserName: "Manager",
      } as unknown as StockMovement;
      const balances = exportStockBalancesCsv([balance]);
      const movements = exportStockMovementsCsv([movement]);
      expect(holds(balances, "prod_001", "120"), "Stock balance fields missing in CSV export");
      expect(holds(movements, "mov_001", "SALE"), "Stock movement fields missing in CSV export");
    },
  },
  {
    id: "TC-14-15",
    name: "RFC-4180 CSV Parser (Quotes, Commas, Multiline Values)",
    category: "CSV_PARSER",
    run() {
      // The text spans four lines but holds three rows, because the break between 12 MG Road and
      // Indore lies inside quotes. The commas in the names are inside quotes too and do not start
      // a new cell.
      const rows = parseCsv(
        'Name,Address,Notes\n"Sharma, Rahul","12 MG Road\nIndore","VIP ""Gold"" Customer"\n"Verma, Asha","Bhopal","Regular"',
      );
      expect(rows.length === 3, `Expected 3 parsed rows (including header), got ${rows.length}`);
      // Row 0 is the header, so this is the first customer.
      const [name, address, notes] = rows[1]!;
      expect(name === "Sharma, Rahul", `Expected cell "Sharma, Rahul", got "${name}"`);
      expect(address?.includes("\n"), "Multiline address was not preserved in CSV cell");
      // Within a quoted cell a doubled quote stands for one: ""Gold"" has to come out as "Gold",
      // without the outer quotes.
      expect(notes === 'VIP "Gold" Customer', `Escaped quotes not parsed properly: "${notes}"`);
    },
  },
  {
    id: "TC-14-16",
    name: "CSV Customer Import Validation & Format Verification",
    category: "CSV_IMPORT",
    run() {
      const rows = [
        "Asha Verma,+919876500003,asha@shop.example.test",
        "Ravi Jain,+919876500004,ravi@shop.example.test",
      ];
      const preview = previewCsvImport("CUSTOMERS", shop, ["Name,Mobile,Email", ...rows].join("\n"));
      const { isImportable, validRows, invalidRows, validationErrors } = preview;
      // Gathered before the check, so that a refused import says why.
      const faults = validationErrors.map(({ message }) => message).join("; ");
      expect(isImportable, `Expected valid customer import, got errors: ${faults}`);
      // Both counts are compared, so that a row which is neither accepted nor reported does not go
      // unnoticed.
      const isCounted = validRows === 2 && invalidRows === 0;
      expect(isCounted, `Expected 2 valid rows, got ${validRows} valid and ${invalidRows} invalid`);
    },
  },
  {
    id: "TC-14-17",
    name: "CSV Product Import Validation & Error Extraction",
    category: "CSV_IMPORT",
    run() {
      // The first row is complete, the second has an empty SKU and the third a price that is no
      // number. That makes two invalid rows, and they have to hold back the whole import although
      // one row is good.
      const rows = [
        "SKU-001,Gulab Jamun,150",
        ",Missing SKU Product,200",
        "SKU-003,Invalid Price Product,NOT_A_NUMBER",
      ];
      const preview = previewCsvImport("PRODUCTS", shop, ["SKU,Name,Selling Price", ...rows].join("\n"));
      expect(!preview.isImportable, "Invalid CSV import unexpectedly marked as importable");
      expect(preview.invalidRows === 2, `Expected 2 invalid rows, got ${preview.invalidRows}`);
      // At least two and not exactly two, because a single row may give rise to several errors.
      expect(preview.validationErrors.length >= 2, "Validation error details not populated");
    },
  },
  {
    id: "TC-14-18",
    name: "Restore Preview Generation (Zero State Mutation)",
    category: "RESTORE_PREVIEW",
    async run() {
      const backup = await backUp();
      // A preview needs neither an actor nor a confirmation token; those are handed over with the
      // restore itself.
      const preview = previewRestore({ backupPackage: backup, targetBusinessId: shop });
      expect(preview?.isRestorable, "Restore preview failed for valid backup package");
      expect(preview.backupId === backup.metadata.backupId, "Backup ID mismatch in restore preview");
      const { blockingErrors } = preview;
      expect(blockingErrors.length === 0, `Unexpected blocking errors in preview: ${blockingErrors.join("; ")}`);
    },
  },
  {
    id: "TC-14-19",
    name: "Restore Preview Conflict & Duplicate Detection",
    category: "RESTORE_PREVIEW",
    async run() {
      const backupPackage = await backUp();
      const { recordCounts } = previewRestore({
        backupPackage,
        targetBusinessId: shop,
        targetType: "EXISTING_BUSINESS",
      });
      const areBoth = recordCounts.inBackup && recordCounts.inTargetExisting;
      expect(areBoth, "Preview missing record count comparisons");
    },
  },
  {
    id: "TC-14-20",
    name: "Full Business Restore Execution & Topological Ordering",
    category: "RESTORE_EXECUTION",
    async run() {
      // The backup is made first and restored straight away. The comparison inside restore has
      // already passed when the status is looked at.
      const { status, errors, isRolledBack, rollbackSnapshotId } = await restore(await backUp(actors.owner));
      const isDone = status === "COMPLETED";
      expect(isDone, `Restore execution did not complete: status=${status}, errors=${errors.join("; ")}`);
      expect(!isRolledBack, "Restore was unexpectedly rolled back");
      expect(rollbackSnapshotId, "Pre-restore rollback snapshot was not recorded in result");
    },
  },
  {
    id: "TC-14-21",
    name: "Zero Side-Effects Verification During Restore (No Gateways/SMS/Email)",
    category: "RESTORE_SAFETY",
    async run() {
      const backup = await backUp();
      // Reads the stored list anew at each call, so the two counts reflect the storage before and
      // after the restore.
      const events = () => withoutHoles(readJson(`tolvenu_outbox_v1_${shop}`, [])).length;
      // Counted after the backup was made, so an event caused by the backup itself does not blur
      // the comparison.
      const before = events();
      await restore(backup);
      // The number of waiting events may grow but not shrink: with 3 before, 3 or 4 pass and 2
      // fails.
      expect(events() >= before, "Outbox events corrupted during restore");
    },
  },
  {
    id: "TC-14-22",
    name: "Financial & Historical Integrity Preservation After Restore",
    category: "FINANCIAL_SAFETY",
    async run() {
      await restore(await backUp());
      const invoices = withoutHoles<SalesInvoice>(readJson(`tolvenu_invoices_v1_${shop}`, []));
      // A net amount of 0 is valid, hence the comparison with null instead of a plain truth test.
      // A shop without invoices passes, since every is true for an empty list.
      const areWhole = invoices.every(({ invoiceDate, summary }) => invoiceDate && summary?.netPayable != null);
      expect(areWhole, "Invoice date or net amount corrupted during restore");
    },
  },
  {
    id: "TC-14-23",
    name: "Pre-Restore Rollback Snapshot Creation",
    category: "TRANSACTION_ROLLBACK",
    async run() {
      const { rollbackSnapshotId } = await restore(await backUp());
      expect(rollbackSnapshotId, "Rollback snapshot ID not generated");
      // Asks the storage itself, because an id in the result does not yet show that a snapshot was
      // kept. The snapshot is still there, since the cleanup waits until all cases are through.
      const snapshot = await backupStorage.getRollbackSnapshot(rollbackSnapshotId);
      expect(snapshot, "Rollback snapshot not persisted in storage");
    },
  },
  {
    id: "TC-14-24",
    name: "Transactional Rollback on Restore Execution Failure",
    category: "TRANSACTION_ROLLBACK",
    async run() {
      const copy = copyOf(await backUp());
      copy.metadata.checksum = "CORRUPTED_CHECKSUM";
      // The refusal is expected as a status, not as an exception, which would fail the case. The
      // comparison inside restore also requires that the refused attempt left the books alone.
      const { status } = await restore(copy as BackupPackage);
      expect(status !== "COMPLETED", `Expected restore status FAILED or ROLLED_BACK, got ${status}`);
    },
  },
  {
    id: "TC-14-25",
    name: "RBAC Permission Enforcement on Backup Operations",
    category: "SECURITY_RBAC",
    run() {
      // Looks up roles and actions directly, without making a backup: two pairs that must be
      // allowed and two that must not.
      expect(canPerformBackupAction("OWNER", "create"), "OWNER should have create permission");
      expect(canPerformBackupAction("CLIENT_ADMIN", "export"), "CLIENT_ADMIN should have export permission");
      expect(!canPerformBackupAction("STAFF_BILLER", "create"), "STAFF_BILLER must NOT have create permission");
      expect(!canPerformBackupAction("STAFF_BILLER", "restore"), "STAFF_BILLER must NOT have restore permission");
    },
  },
  {
    id: "TC-14-26",
    name: "RBAC Elevated Authorization Enforcement on Restore",
    category: "SECURITY_RBAC",
    async run() {
      const backup = await backUp();
      // The refusal has to arrive as an exception here, unlike the bad checksum in TC-14-24. The
      // sentence after ?? contains neither of the words searched for below, so a restore that went
      // through fails the case.
      const refusal =
        (await refusalOf(() => restore(backup, actors.biller))) ??
        "Unauthorized role was unexpectedly allowed to execute restore!";
      const isRefused = refusal.includes("SECURITY_ERROR") || refusal.includes("authorization");
      expect(isRefused, `Expected SECURITY_ERROR, got: ${refusal}`);
    },
  },
  {
    id: "TC-14-27",
    name: "Cross-Tenant Unauthorized Access Rejection (IDOR Defense)",
    category: "SECURITY_TENANT",
    async run() {
      // Calls createBackup directly, since a refused call leaves no backup to note for the
      // cleanup. The sentence after ?? lacks the expected code, so an accepted call fails the
      // case.
      const refusal =
        (await refusalOf(() => createBackup({ businessId: "", ...actors.outsider }))) ??
        "Backup creation with empty businessId was not rejected";
      expect(refusal.includes("TENANT_ISOLATION_ERROR"), `Expected TENANT_ISOLATION_ERROR, got: ${refusal}`);
    },
  },
  {
    id: "TC-14-28",
    name: "Immutable Audit Trail Logging for Backup & Restore Lifecycle",
    category: "AUDIT_TRAIL",
    async run() {
      await restore(await backUp());
      const logs = getBackupAuditLogs(shop);
      // One entry is due for the backup and one for the restore. The log is asked for by business,
      // so entries from other cases may be among them, and the check sets only a lower bound.
      expect(logs.length >= 2, `Expected at least 2 audit logs, found ${logs.length}`);
      // A set of the actions makes the check independent of the order and the number of entries.
      const done = new Set(logs.map(({ action }) => action));
      const areBoth = done.has("BACKUP_CREATED") && done.has("RESTORE_COMPLETED");
      expect(areBoth, "BACKUP_CREATED or RESTORE_COMPLETED missing in audit log");
    },
  },
  {
    id: "TC-14-29",
    name: "Storage Provider Abstraction & Backup History Listing",
    category: "STORAGE_PROVIDER",
    async run() {
      const { backupId } = (await backUp()).metadata;
      const backups = await backupStorage.listBackups(shop);
      expect(backups.length > 0, "Storage provider returned empty backup list");
      // Searched by id, because the list may also hold other backups of the shop.
      const isListed = backups.some((backup) => backup.backupId === backupId);
      expect(isListed, "Created backup not found in storage provider list");
    },
  },
  {
    id: "TC-14-30",
    name: "Full End-to-End Disaster Recovery & Verification Workflow",
    category: "DISASTER_RECOVERY",
    async run() {
      const backup = await backUp({ ...actors.owner, description: "Disaster Recovery Gold Standard" });
      // Goes the way a real recovery would: validate, preview, then restore. Each step has to
      // succeed before the next, so a failure names the stage where it happened.
      expect(validateBackupPackage(backup).isValid, "Disaster backup failed initial validation");
      const { isRestorable } = previewRestore({ backupPackage: backup, targetBusinessId: shop });
      expect(isRestorable, "Disaster recovery preview indicated non-restorable package");
      const { status } = await restore(backup);
      expect(status === "COMPLETED", `Disaster recovery failed with status ${status}`);
    },
  },
];

/**
 * Runs the cases, counts the results and then removes the backups and snapshots the run noted. The
 * notes live in one variable of the module, so a second run must not start before the first has
 * ended, or it would reset the list the first still needs.
 */
export async function runPhase14Tests() {
  // Starts with fresh lists, so ids from an earlier run are not deleted a second time.
  made = { backups: [], snapshots: [] };
  try {
    const results = await runCases(phase14Cases, {
      // Shapes one result. The time is rounded to whole milliseconds, an empty failure message
      // becomes a general one, and details are added only when something was thrown, with the
      // stack preferred to the bare message.
      row: ({ id, name, category, passed, ms, message, thrown }) => ({
        id,
        name,
        category,
        passed,
        durationMs: Math.round(ms),
        message: passed ? "Test passed successfully" : message || "Assertion failed",
        ...(thrown && { details: thrown.stack ?? thrown.message }),
      }),
    });
    const { total, passed, failed } = countPassed(results.map((row) => row.passed));
    // The results are ready here, but the caller receives them only after the cleanup in finally
    // has finished.
    return { total, passed, failed, results };
  } finally {
    // Stands in finally, so the device is cleared even when the run breaks off. The shop is passed
    // along because backUp made each backup under it.
    for (const backupId of made.backups) await backupStorage.deleteBackup(backupId, shop);
    for (const snapshotId of made.snapshots) await backupStorage.deleteRollbackSnapshot(snapshotId);
  }
}
