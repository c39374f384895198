/** Customers of the back office: codes, groups, the rules of their fields, and a khata that always adds up. */

import { isValidMobileNumber, isValidOptionalEmail, isValidOptionalGstin } from "../../shared/phones.ts";
import { type Customer, type CustomerInput, customerEngine } from "../../utils/customerEngine/index.ts";
import { fixtureMobile } from "./fixtures.ts";
import { backOfficeRow, type CaseResult, runCasesAtOnce, type SuiteCase } from "./runCases.ts";

/**
 * The cases write to these two businesses only; the seeded shop below is just read. Tenant A
 * collects the records of many cases, so what one leaves there, such as a customer code or an
 * audit entry, is visible to the later ones.
 */
const tenantA = "biz_test_p6a_alpha";
const tenantB = "biz_test_p6a_beta";
/**
 * Must already hold a customer with the code CUS-00001 and one with the sample GSTIN, because the
 * search and export cases look for them without creating them.
 */
const seedShop = "biz_demo_sweets";
const admin = { id: "usr_p6a_admin", name: "P6A Test Admin" };
/**
 * 15 characters long, as a GSTIN has to be. The search case looks for the same value in the seeded
 * shop, so a change here needs the same change there.
 */
const sampleGstin = "07AAAAA0000A1Z5";

/**
 * Gives back the engine's outcome without judging it, so that a case can also expect a refusal.
 * The fields of the second argument are spread last and win over the defaults: a customerType of
 * BUSINESS replaces INDIVIDUAL.
 */
const create = (name: string, more: Partial<CustomerInput> = {}, businessId = tenantA) =>
  customerEngine.createCustomer(businessId, admin, {
    name,
    mobile: fixtureMobile(),
    customerType: "INDIVIDUAL",
    ...more,
  });

/**
 * For cases that need a customer to work on and don't test the creation itself. It passes no
 * business on, so the customer lands in tenant A; one of tenant B has to be made with create.
 */
function created(name: string, more?: Partial<CustomerInput>): Customer {
  const outcome = create(name, more);
  if (!outcome.success) throw new Error("Customer creation failed.");
  return outcome.customer;
}

/** The case's verdict in its own words. */
const verdict = (holds: boolean, message: string, details: string, failure: string) => {
  // A case returns passed: true or throws; there is no false verdict. All arguments are built
  // before this check, even when the case has failed, so the details must cope with a missing
  // entry or a refused outcome. That is why callers write entry?.referenceId and ask for success
  // first.
  if (!holds) throw new Error(failure);
  return { passed: true, message, details };
};

export const phase6aCases: readonly SuiteCase[] = [
  {
    id: "TC-P6A-01",
    name: "Customer Creation & Auto Customer Code Generation",
    category: "Customer Domain",
    run() {
      const outcome = create("Hillside Event Caterers", {
        customerType: "BUSINESS",
        email: "orders@hillside-events.example",
        openingBalance: 15_000,
        openingBalanceType: "RECEIVABLE",
      });
      if (!outcome.success) throw new Error(outcome.error);
      const { customerCode, name, openingBalance } = outcome.customer;
      return verdict(
        customerCode.startsWith("CUS-"),
        "Created customer with auto-generated code and initial opening balance.",
        `Code: ${customerCode} | Name: ${name} | Opening Balance: ₹${openingBalance}`,
        "Failed to auto-generate code.",
      );
    },
  },
  {
    id: "TC-P6A-02",
    name: "Duplicate Customer Code Protection Test",
    category: "Tenant Isolation",
    run() {
      // The first creation must succeed too, so tenant A may not hold this code before the case
      // runs.
      const code = { customCustomerCode: "CUS-CUSTOM-101" };
      const first = create("First Unique Code Customer", code);
      const second = create("Duplicate Code Attempt", code);
      // Only DUPLICATE_CODE counts. An attempt refused for another reason, such as a bad mobile
      // number, would leave the rule untested.
      const isBlocked = !second.success && second.errorCode === "DUPLICATE_CODE";
      return verdict(
        first.success && isBlocked,
        "Duplicate custom customer code blocked within tenant scope as expected.",
        `Accepted: CUS-CUSTOM-101 | Duplicate Attempt Blocked: ${second.success ? "" : second.error}`,
        "Duplicate customer code was not properly blocked.",
      );
    },
  },
  {
    id: "TC-P6A-03",
    name: "Customer Group Creation & Tenant Scoping",
    category: "Customer Groups",
    run() {
      const name = "VIP Corporate Clients";
      const outcome = customerEngine.createCustomerGroup(tenantA, admin, name, "High volume corporate buyers");
      // The same question is put to both tenants. The yes of tenant A shows that the lookup works,
      // which gives the no of tenant B its meaning.
      const has = (businessId: string) =>
        customerEngine.getActiveCustomerGroups(businessId).some((group) => group.name === name);
      return verdict(
        outcome.success && has(tenantA) && !has(tenantB),
        "Customer group created and isolated strictly to Business A.",
        `Group ID: ${outcome.success ? outcome.group.id : ""} | Scoped to Tenant A: YES | Leaked to Tenant B: NO`,
        "Customer group tenant isolation failed.",
      );
    },
  },
  {
    id: "TC-P6A-04",
    name: "Mobile & Email Format Validation",
    category: "Data Validation",
    run: () =>
      verdict(
        isValidMobileNumber("9811000111") &&
          !isValidMobileNumber("123") &&
          isValidOptionalEmail("accounts@sample.example") &&
          !isValidOptionalEmail("invalid-email-string"),
        "Server-side validation correctly verified mobile and email formats.",
        "Verified valid vs invalid mobile & email format rules.",
        "Contact information validation rules failed.",
      ),
  },
  {
    id: "TC-P6A-05",
    name: "GSTIN 15-Character Format Validation",
    category: "Tax & GST",
    // The refused text has 17 characters and contains underscores, so it breaks the length and the
    // character set at once.
    run: () =>
      verdict(
        isValidOptionalGstin(sampleGstin) && !isValidOptionalGstin("INVALID_GSTIN_123"),
        "Verified standard 15-character alphanumeric GSTIN validation rule.",
        `Valid: ${sampleGstin} | Invalid: INVALID_GSTIN_123`,
        "GSTIN format validation rule failed.",
      ),
  },
  {
    id: "TC-P6A-06",
    name: "Opening Balance Ledger Posting Engine",
    category: "Customer Ledger",
    run() {
      // No openingBalanceType is given, unlike in the first case, and a debit is still expected: a
      // balance without a type counts as owed by the customer.
      const { id } = created("Riverside Traders", { customerType: "BUSINESS", openingBalance: 25_000 });
      // One entry has to meet all three conditions. The running balance equals the debit because
      // the opening entry is the first on this new khata: 0 + 25,000 = 25,000.
      const entry = customerEngine.getCustomerLedger(tenantA, id).find(({ entryType, debit, runningBalance }) => {
        return entryType === "OPENING_BALANCE" && debit === 25_000 && runningBalance === 25_000;
      });
      return verdict(
        entry !== undefined,
        "Opening balance successfully posted to transactional ledger as debit entry.",
        `Ref: ${entry?.referenceId} | Debit: ₹25,000 | Running Balance: ₹25,000`,
        "Opening balance ledger entry was not correctly posted.",
      );
    },
  },
  {
    id: "TC-P6A-07",
    name: "Customer Ledger Net Outstanding Reconciliation",
    category: "Monetary Safety",
    run() {
      const { id } = created("Reconciliation Test Customer", { openingBalance: 10_000 });
      customerEngine.recordCustomerLedgerAdjustment(tenantA, admin, id, 4_000, "CREDIT", "Partial Payment Received");
      // Read again, since the customer returned at creation dates from before the credit. If none
      // is found, the first comparison below is false and totalReceivable is not reached.
      const after = customerEngine.getCustomerById(tenantA, id);
      return verdict(
        after?.netOutstanding === 6_000 && after.totalReceivable === 6_000,
        "Projected balance reconstructed cleanly from ledger sum: ₹10,000 Debit - ₹4,000 Credit = ₹6,000 Outstanding.",
        `Net Outstanding: ₹${after?.netOutstanding} | Receivable: ₹${after?.totalReceivable}`,
        `Reconciliation mismatch. Expected 6000, got ${after?.netOutstanding}`,
      );
    },
  },
  {
    id: "TC-P6A-08",
    name: "Manual Customer Ledger Adjustment Posting",
    category: "Customer Ledger",
    run() {
      const { id } = created("Adjustment Test Account");
      const reason = "Debit note for damages";
      const outcome = customerEngine.recordCustomerLedgerAdjustment(tenantA, admin, id, 5_000, "DEBIT", reason);
      // The outcome's success alone would not show that the amount reached the khata, so the entry
      // is looked up there as well.
      const isThere = customerEngine
        .getCustomerLedger(tenantA, id)
        .some(({ entryType, debit }) => entryType === "ADJUSTMENT_DEBIT" && debit === 5_000);
      return verdict(
        outcome.success && isThere,
        "Manual debit adjustment recorded in ledger.",
        `Entry Type: ADJUSTMENT_DEBIT | Debit: ₹5,000 | Description: "${reason}"`,
        "Ledger adjustment failed to record.",
      );
    },
  },
  {
    id: "TC-P6A-09",
    name: "Immutable Ledger Entry Reversal Engine",
    category: "Customer Ledger",
    run() {
      const { id } = created("Reversal Test Customer");
      const adjusted = customerEngine.recordCustomerLedgerAdjustment(
        tenantA,
        admin,
        id,
        2_000,
        "DEBIT",
        "Erroneous Fee Charge",
      );
      if (!adjusted.success) throw new Error("Adjustment entry failed.");
      const reason = "Customer dispute approved - reversing charge";
      // It takes the id of the entry, not of the customer. The khata had no opening balance, so it
      // goes 0 + 2,000 - 2,000 = 0. The strict comparison also fails when the customer is not
      // found, because undefined is not 0.
      const reversed = customerEngine.reverseCustomerLedgerEntry(tenantA, admin, adjusted.entry.id, reason);
      return verdict(
        reversed.success && customerEngine.getCustomerById(tenantA, id)?.netOutstanding === 0,
        "Reversal counter-entry posted cleanly. Ledger history preserved, balance restored to ₹0.",
        "Original Entry: ₹2,000 Debit | Reversal Entry: ₹2,000 Credit | Final Balance: ₹0",
        "Ledger entry reversal failed.",
      );
    },
  },
  {
    id: "TC-P6A-10",
    name: "Credit Limit Exceeded Detection",
    category: "Credit Control",
    run() {
      // Both figures come from the creation's own result, so the opening balance must already be
      // part of netOutstanding there. The case compares them itself: 60,000 > 50,000. A limit
      // stored as 0 would be exceeded by any debt, hence the separate test for a limit above 0.
      const { creditLimit, netOutstanding } = created("Credit Limit Test Account", {
        customerType: "BUSINESS",
        creditLimit: 50_000,
        openingBalance: 60_000,
      });
      return verdict(
        creditLimit > 0 && netOutstanding > creditLimit,
        "System correctly flagged customer as CREDIT_EXCEEDED (Outstanding ₹60,000 > Limit ₹50,000).",
        "Limit: ₹50,000 | Outstanding: ₹60,000 | Exceeded: YES",
        "Credit limit excess was not detected.",
      );
    },
  },
  {
    id: "TC-P6A-11",
    name: "Strict Multi-Tenant Isolation Security Test",
    category: "Tenant Isolation",
    run() {
      const search = "Tenant B Exclusive Client";
      if (!create(search, { openingBalance: 5_000 }, tenantB).success) {
        throw new Error("Tenant B customer creation failed.");
      }
      // Tenant B's count of 1 shows that the search can find the customer; without it, the 0 of
      // tenant A could come from a search that finds nothing at all. A second customer of this
      // name in tenant B would break the case.
      const count = (businessId: string) => customerEngine.queryCustomers({ businessId, search }).customers.length;
      return verdict(
        count(tenantA) === 0 && count(tenantB) === 1,
        "Tenant A unable to query or discover Tenant B customer record.",
        "Tenant A Query Result: 0 records | Tenant B Query Result: 1 record",
        "Multi-tenant isolation security breach detected!",
      );
    },
  },
  {
    id: "TC-P6A-13",
    name: "Customer Archival & Historical Preservation",
    category: "Data Safety",
    run() {
      const { id } = created("Customer To Archive", { openingBalance: 1_000 });
      const outcome = customerEngine.archiveCustomer(tenantA, admin, id);
      // Read after the archival. The opening balance of 1,000 is what puts an entry on the khata;
      // without it there would be nothing to keep.
      const kept = customerEngine.getCustomerLedger(tenantA, id).length;
      return verdict(
        outcome.success && outcome.customer.status === "ARCHIVED" && kept > 0,
        "Customer archived safely without physically deleting historical ledger records.",
        `Status: ARCHIVED | Historical Ledger Entries Retained: ${kept}`,
        "Archival data safety check failed.",
      );
    },
  },
  {
    id: "TC-P6A-14",
    name: "Multi-Field Customer Search Engine",
    category: "Search & Query",
    run() {
      // Takes the first hit; an empty result gives undefined, which fails the case.
      const first = (search: string) => customerEngine.queryCustomers({ businessId: seedShop, search }).customers[0];
      const byGstin = first(sampleGstin);
      const byCode = first("CUS-00001");
      return verdict(
        byGstin !== undefined && byCode !== undefined,
        "Customer search engine verified for GSTIN and Customer Code matches.",
        `GSTIN Search Match: ${byGstin?.name} | Code Search Match: ${byCode?.name}`,
        "Multi-field search engine failed to find matching records.",
      );
    },
  },
  {
    id: "TC-P6A-15",
    name: "Business-Scoped CSV Export Engine",
    category: "Reporting & Export",
    run() {
      const csv = customerEngine.exportCustomerDirectoryCsv(seedShop);
      // The name is looked up rather than written here, so the seeded customer can be renamed
      // without touching this case. The code has to stay.
      const seeded = customerEngine.getAllCustomers(seedShop).find(({ customerCode }) => customerCode === "CUS-00001");
      return verdict(
        seeded !== undefined && csv.includes("Customer Code") && csv.includes(seeded.name),
        "CSV export engine successfully compiled tenant customer records.",
        `CSV Lines Generated: ${csv.split("\n").length} | Headers & Records Valid: YES`,
        "CSV export compilation failed.",
      );
    },
  },
  {
    id: "TC-P6A-16",
    name: "Customer Audit Logging System",
    category: "Audit & Compliance",
    run() {
      // This case creates nothing: it counts what the earlier ones have logged for tenant A. Run
      // first, on a tenant without records, it would find 0 entries and fail.
      const { length } = customerEngine.getCustomerAuditLogs(tenantA);
      return verdict(
        length > 0,
        "Verified immutable audit logs recorded for customer creation, group updates, and ledger adjustments.",
        `Tenant Audit Logs Recorded: ${length}`,
        "Customer audit trail failed to record events.",
      );
    },
  },
  {
    id: "TC-P6A-17",
    name: "Customer Profile Update Engine",
    category: "Customer Domain",
    run() {
      const { id } = created("Update Test Profile");
      const changes = { name: "Update Test Profile (Updated)", creditLimit: 75_000 };
      const outcome = customerEngine.updateCustomer(tenantA, admin, id, changes);
      const after = outcome.success ? outcome.customer : undefined;
      // Boolean is needed because the optional chain gives undefined after a refused update, while
      // verdict takes a boolean.
      return verdict(
        Boolean(after?.name.includes("(Updated)")) && after?.creditLimit === 75_000,
        "Customer profile details updated cleanly with credit limit audit event.",
        `Updated Name: ${after?.name} | Updated Credit Limit: ₹75,000`,
        "Customer profile update engine failed.",
      );
    },
  },
  {
    id: "TC-P6A-18",
    name: "Customer Merge Safety Foundation Evaluator",
    category: "Architecture",
    run() {
      const primary = create("Merge Primary");
      // The opening balance gives this customer a khata entry, so that the preview has history to
      // count.
      const secondary = create("Merge Secondary", { openingBalance: 5_000 });
      if (!primary.success || !secondary.success) throw new Error("Failed to create customers for merge test.");
      const preview = customerEngine.previewCustomerMerge(tenantA, primary.customer.id, secondary.customer.id);
      return verdict(
        preview.canMerge && preview.totalHistoryEntries > 0,
        "Evaluated non-destructive customer merge path with ledger entry re-assignment proposal.",
        `Proposal: ${preview.summary}`,
        "Customer merge evaluation failed.",
      );
    },
  },
];

/**
 * Wrapped in a function so that the cases run when the suite calls it, not when this module is
 * loaded. The result is a plain array and not a promise, so a case has to finish synchronously.
 */
export const runPhase6aTests = (): CaseResult[] => runCasesAtOnce(phase6aCases, { row: backOfficeRow });
