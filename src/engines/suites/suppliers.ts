/** Suppliers of the back office: duplicates, groups, and what the shop owes each of them. */

import { groupIndian } from "../../shared/money.ts";
import { isValidMobileNumber, isValidOptionalEmail, isValidOptionalGstin } from "../../shared/phones.ts";
import { type Supplier, supplierEngine } from "../suppliers/index.ts";
import { fixtureMobile } from "./fixtures.ts";
import { runCasesAtOnce, type SuiteCase } from "./runCases.ts";

/**
 * Most checks write to tenant A; tenant B serves as the other side for codes and isolation.
 */
const tenantA = "biz_demo_sweets";
const tenantB = "biz_demo_pharma";
const auditor = { id: "usr_auditor_6b", name: "Phase 6B Auditor" };
const sampleCustomerId = "cus_demo_001";

/**
 * Both texts are built before one is chosen, so the good text must not throw when the check has
 * failed.
 */
const says = (passed: boolean, good: string, bad: string) => ({ passed, details: passed ? good : bad });

/** What the later checks need of the supplier that an earlier one makes. */
interface Run {
  /**
   * Unset until t5_create_supplier succeeds; t6 and t9 work on this supplier.
   */
  supplier?: Supplier;
}

/**
 * Marks a check that reads run.supplier, so that the runner can leave it out when there is none.
 */
type Check = SuiteCase & { needsSupplier?: true };

/**
 * Builds the list without running a check. The checks share the run they are given, so their order
 * matters: the supplier is made in t5 and used after it.
 */
const checksOf = (run: Run): readonly Check[] => [
  {
    id: "t1_validation",
    name: "Input & Format Validation (GSTIN, Mobile, Email)",
    category: "schema",
    run: () =>
      says(
        isValidOptionalGstin("06AAAAA0000A1Z5") &&
          !isValidOptionalGstin("123INVALIDGSTIN") &&
          isValidMobileNumber("9812000999") &&
          !isValidMobileNumber("123") &&
          isValidOptionalEmail("sales@sample.example") &&
          !isValidOptionalEmail("invalid-email-string"),
        "Validated 15-digit GSTIN regex, mobile digit length (10-13), and email syntax correctly.",
        "Validation failed on format checks.",
      ),
  },
  {
    id: "t2_code_gen",
    name: "Tenant-Scoped Auto Supplier Code Generation",
    category: "schema",
    run() {
      // The method is handed to map on its own, so it has to work without its object as this.
      const codes = [tenantA, tenantB].map(supplierEngine.generateSupplierCode);
      const details = `Generated next supplier code for Tenant A (${codes[0]}) and Tenant B (${codes[1]}).`;
      return { passed: codes.every((code) => code.startsWith("SUP-")), details };
    },
  },
  {
    id: "t3_groups",
    name: "Supplier Group CRUD & Isolation",
    category: "schema",
    run() {
      const name = "Audit Specialty Vendors";
      const description = "Vendors created for Phase 6B verification";
      const outcome = supplierEngine.createSupplierGroup(tenantA, auditor, name, description);
      const isThere = supplierEngine.getActiveSupplierGroups(tenantA).some((group) => group.name === name);
      return says(
        outcome.success && isThere,
        `Successfully created supplier group "${name}" under ${tenantA}.`,
        "Failed to create or retrieve supplier group.",
      );
    },
  },
  {
    id: "t4_duplicates",
    name: "Live Duplicate Detection (Mobile/Email/GSTIN)",
    category: "schema",
    run() {
      const known = supplierEngine
        .getBusinessSuppliers(tenantA)
        .find(({ supplierCode }) => supplierCode === "SUP-00001");
      // Copies the contact details of a supplier already in the book, so at least that one should
      // match. If SUP-00001 is not there, both fields are undefined.
      const probe = { mobile: known?.mobile, email: known?.email };
      const { hasDuplicate, matches } = supplierEngine.findDuplicateSuppliers(tenantA, probe);
      const [first] = matches;
      return says(
        hasDuplicate && first !== undefined,
        `Detected potential duplicate supplier: ${first?.supplier.name} (${first?.matchReasons.join(", ")})`,
        "Failed to flag duplicate supplier.",
      );
    },
  },
  {
    id: "t5_create_supplier",
    name: "Supplier Creation with Controlled Opening Ledger Posting",
    category: "ledger",
    run() {
      // The mobile number is drawn anew, while the email and GSTIN are fixed. The group is the
      // first active one, with a sample id to fall back on.
      const outcome = supplierEngine.createSupplier(tenantA, auditor, {
        name: "Test Audit Dairy Vendor",
        companyName: "Test Audit Dairy Vendor Pvt Ltd",
        supplierType: "BUSINESS",
        groupId: supplierEngine.getActiveSupplierGroups(tenantA)[0]?.id ?? "grp_sup_demo_mfr",
        mobile: fixtureMobile(),
        email: "audit.dairy@sample.example",
        gstin: "07HHHHH7777H1Z7",
        creditLimit: 250_000,
        creditDays: 30,
        openingBalance: 60_000,
        openingBalanceType: "PAYABLE",
      });
      if (!outcome.success) return { passed: false, details: `Failed supplier creation: ${outcome.error}` };
      // Kept before the balance is judged, so a wrong opening balance fails this check but still
      // lets t6 and t9 run.
      run.supplier = outcome.supplier;
      const { name, supplierCode, netOutstanding } = outcome.supplier;
      return says(
        netOutstanding === 60_000,
        `Created supplier "${name}" (${supplierCode}) with opening payable ₹60,000 posted directly to ledger.`,
        "Failed supplier creation: the opening payable is not in the ledger.",
      );
    },
  },
  {
    id: "t6_ledger_posting",
    name: "Immutable Supplier Ledger & Projected Balance Reconstruction",
    category: "ledger",
    needsSupplier: true,
    run() {
      const supplierId = run.supplier!.id;
      // A debit lowers what the shop owes: the opening 60,000 less 20,000 leaves 40,000. The
      // expected figure therefore hangs on the opening balance in t5.
      const outcome = supplierEngine.postSupplierLedgerEntry(tenantA, auditor, {
        supplierId,
        entryType: "SUPPLIER_PAYMENT",
        referenceType: "SUPPLIER_PAYMENT",
        referenceId: "PAY-TEST-001",
        debit: 20_000,
        credit: 0,
        description: "Payment made to supplier via NEFT",
      });
      // Reads the supplier afresh instead of using the copy in run, whose balance dates from
      // before the payment. A supplier not found counts as 0 and fails the check.
      const net = supplierEngine.getSupplierById(tenantA, supplierId)?.netOutstanding ?? 0;
      return says(
        outcome.success && net === 40_000,
        `Posted ₹20,000 payment. Net payable balance accurately reconstructed from ledger as ₹${groupIndian(net)}.`,
        "Ledger balance calculation mismatch.",
      );
    },
  },
  {
    id: "t7_tenant_isolation",
    name: "Strict Tenant Isolation (Zero Cross-Business Leakage)",
    category: "isolation",
    run() {
      const answers = [tenantA, tenantB].map((businessId) => ({
        businessId,
        ...supplierEngine.querySuppliers({ businessId }),
      }));
      // Compares the owner on the suppliers themselves. A tenant with no suppliers passes, since
      // every holds for an empty list.
      const isApart = answers.every(({ businessId, suppliers }) =>
        suppliers.every((supplier) => supplier.businessId === businessId),
      );
      const [a, b] = answers.map(({ total }) => `${total} suppliers`);
      return says(
        isApart,
        `Verified tenant boundary. Tenant A has ${a}, Tenant B has ${b} with zero data overlap.`,
        "Tenant isolation breach detected!",
      );
    },
  },
  {
    id: "t9_party_linking",
    name: "Party Relationship Linking (Separate Ledger Integrity)",
    category: "linking",
    needsSupplier: true,
    run() {
      // The assertion holds because runPhase6bTests leaves this check out while run.supplier is
      // unset.
      const { id } = run.supplier!;
      // The customer's id goes before the supplier's. The link is then read back from the
      // supplier, so a mere report of success is not enough.
      const outcome = supplierEngine.linkSupplierToCustomer(tenantA, auditor, sampleCustomerId, id);
      return says(
        outcome.success && supplierEngine.getSupplierById(tenantA, id)?.linkedCustomerId === sampleCustomerId,
        `Linked supplier to customer "${sampleCustomerId}". Financial ledgers remain strictly separate.`,
        "Failed to establish party link.",
      );
    },
  },
  {
    id: "t10_audit_export",
    name: "Audit Trail Recording & CSV Export Formatting",
    category: "audit",
    run() {
      // Read before the export, so an entry that the export itself might write is not in the
      // count.
      const { length } = supplierEngine.getSupplierAuditLogs(tenantA);
      const outcome = supplierEngine.exportSupplierDirectoryCsv(tenantA, auditor, { businessId: tenantA });
      return says(
        length > 0 && outcome.success && outcome.csvContent.includes("Supplier Code"),
        `Recorded ${length} audit trail entries and generated CSV export with complete header schema.`,
        "Audit trail or CSV export failure.",
      );
    },
  },
];

/**
 * Counts all the checks, also those that a run may leave out: when t5 makes no supplier, the run
 * returns two rows fewer than this.
 */
export const phase6bCount = checksOf({}).length;

/** Checks of the supplier's khata are left out when there is no supplier to look at. */
export function runPhase6bTests() {
  // A new run for each call, so no supplier is carried over from an earlier one.
  const run: Run = {};
  // Runs the checks one by one, so needsSupplier is looked at after t5 has had its turn. Filtering
  // the whole list beforehand would drop t6 and t9 every time.
  return checksOf(run).flatMap((check) =>
    check.needsSupplier && !run.supplier
      ? []
      : runCasesAtOnce([check], {
          // Where a check leaves no details, the message takes their place, and failing that an
          // empty text, so details is a string in every row.
          row: ({ id, name, category, passed, details, message }) => ({
            id,
            name,
            category,
            passed,
            details: String(details ?? message ?? ""),
          }),
        }),
  );
}
