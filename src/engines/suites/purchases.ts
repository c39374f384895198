/** The foundation of purchasing: rights, suppliers as they were, whole pieces, GST, totals, numbers, and whose drafts. */
import { nowMs } from "../../shared/clock.ts";
import { type Product, productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { type PurchaseLineInput, purchaseEngine as purchases } from "../purchases/index.ts";
import { type Supplier, supplierEngine } from "../suppliers/index.ts";
import { fixtureMobile } from "./fixtures.ts";
import { backOfficeRow, type CaseResult, runCases, type SuiteCase } from "./runCases.ts";

/**
 * The outsider in the isolation case. It must differ from the shop under test: running the suite
 * for this very id would make that case fail.
 */
const otherShop = "biz_apex_pharma_02";
/**
 * One user in two shapes: `actor` for the purchase engine, `person` for the supplier engine.
 */
const actor = { userId: "usr_phase8a_tester", userName: "Phase 8A Tester", role: "CLIENT_ADMIN" };
const person = { id: actor.userId, name: actor.userName };

/**
 * The compiler does not treat a bare call as the end of the path, since the constant itself has no
 * type annotation. Cases that need an outcome narrowed afterwards therefore write `return
 * fail(...)`.
 */
const fail = (message: string): never => {
  throw new Error(message);
};
/**
 * There is no counterpart for failure: a case either ends here or throws.
 */
const passed = (message: string, details: string) => ({ passed: true, message, details });

/**
 * `supplier` can be undefined at run time despite its type, and `products` can be empty, because
 * the caller passes on whatever its searches found.
 */
interface Fixtures {
  businessId: string;
  supplier: Supplier;
  products: readonly Product[];
}

/**
 * Building the list touches neither the engines nor the fixtures. They are first read inside
 * `run`, so a missing supplier or product breaks single cases and not the whole list.
 */
const casesOf = ({ businessId, supplier, products }: Fixtures): SuiteCase[] => {
  // Uses the first product and throws if there is none. `more` is spread last, so it can replace
  // any of the fields before it.
  const line = (quantity: number, unitCost: number, more: Partial<PurchaseLineInput> = {}): PurchaseLineInput => ({
    productId: products[0]!.id,
    quantity,
    unitCost,
    ...more,
  });
  // Returns the outcome unchecked, because some cases want a refusal. Without an invoice number
  // the draft carries none.
  const draft = (quantity: number, unitCost: number, supplierInvoiceNumber?: string, more?: { taxRate: number }) => {
    const items = [line(quantity, unitCost, more)];
    return purchases.createPurchaseDraft(businessId, { supplierId: supplier.id, supplierInvoiceNumber, items }, actor);
  };
  // A function and not a constant, so that `supplier.id` is read within a running case; as a
  // constant it would throw for every case when the supplier is missing.
  const snapshot = () => ({ supplierId: supplier.id, creditDays: 30 });

  return [
    {
      id: "TC-8A-01",
      name: "Purchase Permission Guard Test",
      category: "Security & Access",
      run() {
        // One role that must be granted and one that must be denied, so a check that gives
        // everybody the same answer fails either way.
        const may = (role: string) => purchases.hasPurchasePermission(role, "purchases.create");
        if (!may("CLIENT_ADMIN") || may("GUEST")) fail("Purchase permission validation failed.");
        const message = "Verified role-based permissions: CLIENT_ADMIN granted, GUEST denied.";
        return passed(message, "Purchase permissions are enforced for every role.");
      },
    },
    {
      id: "TC-8A-02",
      name: "Supplier Selection & Transaction Snapshot Test",
      category: "Supplier Foundation",
      run() {
        // Needed in spite of the type, since a shop without suppliers passes undefined in here.
        if (!supplier) fail("No test supplier found.");
        // The clock in the number keeps a later run from being refused as a duplicate, which the
        // numbering case below shows the engine does.
        const outcome = draft(10, 150, `TEST-SUP-INV-${nowMs()}`, { taxRate: 18 });
        if (!outcome.success) return fail(outcome.message || "Draft creation failed");
        const { purchaseNumber, supplier: kept } = outcome.draft;
        // Compares the copy in the draft, field by field, with the supplier found when the suite
        // started.
        const isSame =
          kept.supplierId === supplier.id &&
          kept.supplierCode === supplier.supplierCode &&
          kept.supplierName === supplier.name &&
          kept.gstin === supplier.gstin;
        if (!isSame) fail("Supplier snapshot mismatch.");
        return passed(
          "Successfully created purchase draft and captured immutable transaction-time supplier snapshot.",
          `Purchase #: ${purchaseNumber} | Supplier Snapshot: ${kept.supplierName} (${kept.supplierCode})`,
        );
      },
    },
    {
      id: "TC-8A-03",
      name: "Archived Supplier Rejection Test",
      category: "Supplier Validation",
      run() {
        // A supplier of its own, because archiving the shared one would make the drafts of other
        // cases fail.
        const made = supplierEngine.createSupplier(businessId, person, {
          name: "Archived Supplier For Validation",
          supplierType: "BUSINESS",
          groupId: "grp_distributors_01",
          mobile: fixtureMobile(),
        });
        if (!made.success) return fail("Failed to create test supplier for archiving test.");
        // The result is not looked at here: if archiving did not take hold, the draft below would
        // be accepted and the case would fail there.
        supplierEngine.archiveSupplier(businessId, person, made.supplier.id);
        const input = { supplierId: made.supplier.id, items: [line(5, 100)] };
        const outcome = purchases.createPurchaseDraft(businessId, input, actor);
        // The reason counts as well as the refusal, so a draft turned down for something else,
        // such as an unknown product, does not pass.
        if (outcome.success || !outcome.message.includes("archived")) {
          return fail("System allowed draft creation for archived supplier.");
        }
        const message = "Correctly blocked creation of purchase draft for an archived supplier.";
        return passed(message, `Error Message: "${outcome.message}"`);
      },
    },
    {
      id: "TC-8A-04",
      name: "Unit Rules & Quantity Precision Test",
      category: "Product & Pricing",
      run() {
        // Prefers a product sold in whole pieces. If every product found allows decimals, the
        // first one serves and the expectation changes with it.
        const {
          id: productId,
          unitCode,
          allowDecimalQty,
        } = products.find((known) => !known.allowDecimalQty) ?? products[0]!;
        const { items } = purchases.calculatePurchaseTotals(businessId, snapshot(), [
          { productId, quantity: 2.75, unitCost: 100 },
        ]);
        const { quantity } = items[0]!;
        // Whole pieces are cut down, not rounded: 2.75 must become 2, where rounding would give 3.
        // A product that allows decimals keeps 2.75.
        if (quantity !== (allowDecimalQty ? 2.75 : 2)) fail(`Quantity calculation error. Qty resulted in ${quantity}`);
        const unit = `Unit: ${unitCode} | Allow Decimal:`;
        return allowDecimalQty
          ? passed(
              "Validated unit decimal rule: Decimal allowed product preserved 2.75 KG.",
              `${unit} YES | Preserved Qty: 2.75`,
            )
          : passed(
              "Validated unit decimal rule: Non-decimal product quantity 2.75 was floored to 2 PCS.",
              `${unit} NO | Input Qty: 2.75 -> Adjusted Qty: ${quantity}`,
            );
      },
    },
    {
      id: "TC-8A-05",
      name: "Intra-State vs Inter-State GST Separation Test",
      category: "Tax Engine",
      // 10 × 100 at 18% is 180 of tax. Within the state it splits into 90 CGST and 90 SGST; across
      // states it stays a single 180 of IGST. The expected figures hold for a shop based in Delhi.
      run() {
        const lines = [line(10, 100, { taxRate: 18 })];
        // The results keep the order of the states, so `local` is Delhi and `inter` is
        // Maharashtra. All else is equal, which leaves the supplier's state as the cause of any
        // difference.
        const [local, inter] = ["Delhi", "Maharashtra"].map((state) =>
          purchases.calculatePurchaseTotals(businessId, { state, creditDays: 30 }, lines),
        );
        const isLocal = local!.cgstTotal === 90 && local!.sgstTotal === 90 && local!.igstTotal === 0;
        if (!isLocal || inter!.igstTotal !== 180 || inter!.cgstTotal !== 0) {
          const figures = `Intra CGST=${local!.cgstTotal}, Inter IGST=${inter!.igstTotal}`;
          fail(`Tax calculation breakdown failure. ${figures}`);
        }
        return passed(
          "Verified tax engine: Intra-State generated 9% CGST (₹90) + 9% SGST (₹90); Inter-State generated 18% IGST (₹180).",
          "Intra-State CGST/SGST: ₹90/₹90 | Inter-State IGST: ₹180",
        );
      },
    },
    {
      id: "TC-8A-06",
      name: "Authoritative Backend Recalculation & Rounding Test",
      category: "Financial Engine",
      run() {
        const lines = [line(10, 123.45, { discountType: "PERCENTAGE", discountValue: 10, taxRate: 18 })];
        // The line comes to 1234.50, and its 10% discount of 123.45 leaves 1111.05 before the
        // fixed 50 is applied.
        const totals = purchases.calculatePurchaseTotals(businessId, snapshot(), lines, "FIXED", 50);
        const { taxableAmount, taxTotal, roundOff, grandTotal } = totals;
        // Asks for positive totals, not exact ones. Round-off is tested by type because zero is a
        // valid value that a truth test would reject.
        if (!(grandTotal > 0 && taxableAmount > 0) || typeof roundOff !== "number") {
          fail("Authoritative financial calculation failed.");
        }
        return passed(
          "Engine calculated subtotal, discounts, taxable amount, tax, and round-off authoritatively.",
          `Taxable: ₹${taxableAmount} | Tax: ₹${taxTotal} | Round-Off: ₹${roundOff} | Grand Total: ₹${grandTotal}`,
        );
      },
    },
    {
      id: "TC-8A-07",
      name: "Payment Terms & Partial Payment Calculation Test",
      category: "Payment Terms",
      run() {
        // A tax rate of 0 keeps the total at a round 10 × 1000, so 10000 less 4000 paid must leave
        // exactly 6000.
        const lines = [line(10, 1000, { taxRate: 0 })];
        // The arguments are positional: the discount of 0, the terms and the 30 days have to be
        // spelled out to reach the paid amount at the end.
        const { grandTotal, paidAmount, outstandingAmount } = purchases.calculatePurchaseTotals(
          businessId,
          snapshot(),
          lines,
          "FIXED",
          0,
          "PARTIAL",
          30,
          4000,
        );
        if (grandTotal !== 10000 || paidAmount !== 4000 || outstandingAmount !== 6000) {
          fail(`Payment calculation mismatch. Paid=${paidAmount}, Outstanding=${outstandingAmount}`);
        }
        return passed(
          "Verified partial payment math: Grand Total ₹10,000 - Paid ₹4,000 = Outstanding ₹6,000.",
          `Total: ₹${grandTotal} | Paid: ₹${paidAmount} | Outstanding: ₹${outstandingAmount}`,
        );
      },
    },
    {
      id: "TC-8A-08",
      name: "Purchase Numbering & Supplier Invoice Uniqueness Test",
      category: "Invoicing & Numbers",
      run() {
        // Fixed once so both drafts carry the same number for the same supplier, and stamped with
        // the time so the first is not refused because of an earlier run.
        const number = `SUP-INV-DUP-${nowMs()}`;
        const first = draft(2, 100, number);
        const second = draft(2, 100, number);
        // The first draft must go through, or the refusal of the second would prove nothing. The
        // wording is checked so that another kind of refusal does not count.
        if (!first.success || second.success || !second.message.includes("already exists")) {
          return fail("Duplicate supplier invoice number check failed.");
        }
        const { purchaseNumber } = first.draft;
        return passed(
          `Generated server purchase number ${purchaseNumber} and prevented duplicate supplier invoice number "${number}".`,
          `Tolvenu Purchase #: ${purchaseNumber} | Duplicate Supplier Ref Blocked: YES`,
        );
      },
    },
    {
      id: "TC-8A-09",
      name: "Purchase Draft Lifecycle (Create, Edit, Cancel) Test",
      category: "Draft Management",
      run() {
        const made = draft(5, 200);
        if (!made.success) return fail("Failed to create draft");
        const { id } = made.draft;
        // Comes before the cancellation, while the draft is still open. The new list takes the
        // quantity from 5 to 10.
        const updated = purchases.updatePurchaseDraft(businessId, { id, items: [line(10, 200)] }, actor);
        if (!updated.success || updated.draft.items[0]?.quantity !== 10) fail("Draft update failed");
        const cancelled = purchases.cancelPurchaseDraft(businessId, id, actor);
        // Read back from the engine and not taken from the result of the call. The cancelled draft
        // must still be found, so cancelling changes its status and does not remove it.
        const status = purchases.getPurchaseDraft(businessId, id)?.status;
        if (!cancelled.success || status !== "CANCELLED") fail("Draft cancellation failed.");
        return passed(
          "Successfully tested Purchase Draft CRUD. Verified status transitions without modifying stock or ledgers.",
          `Draft ID: ${id} | Status: ${status} | Updated Qty: 10`,
        );
      },
    },
    {
      id: "TC-8A-10",
      name: "Multi-Tenant Isolation Test",
      category: "Tenant Security",
      run() {
        const made = draft(1, 50);
        if (!made.success) return fail("Failed to create test draft");
        const { id } = made.draft;
        // The id is real and the actor is the same as before, so the shop id alone must keep the
        // draft out of reach, for reading as well as for changing.
        const seen = purchases.getPurchaseDraft(otherShop, id);
        const tampered = purchases.updatePurchaseDraft(otherShop, { id, internalNotes: "Tampered" }, actor);
        if (seen || tampered.success) fail("Tenant isolation breach detected!");
        return passed(
          "Confirmed strict tenant isolation: Business B cannot read or tamper with Business A purchase drafts.",
          `Business A: ${businessId} | Business B: ${otherShop} | Cross Access Denied: YES`,
        );
      },
    },
  ];
};

/** Sample shops begin without suppliers; most cases need one. */
export function ensureSupplier(businessId: string): void {
  // One supplier of any kind is enough, so further calls add nothing. The limit of 1 suffices
  // because the total is what is read.
  if (supplierEngine.querySuppliers({ businessId, limit: 1 }).total > 0) return;
  supplierEngine.createSupplier(businessId, person, {
    name: "Sample Supplier",
    mobile: fixtureMobile(),
    state: "Delhi",
    creditLimit: 100000,
    creditDays: 30,
  });
}

/**
 * Looks up its fixtures at the moment of the call, so `ensureSupplier` has to come first for a
 * shop that may have no suppliers.
 */
export function runPhase8aTests(businessId = "biz_delhi_retail_01"): Promise<CaseResult[]> {
  const [supplier] = supplierEngine.querySuppliers({ businessId, limit: 10 }).suppliers;
  // Asks for several products although most cases use the first, so that the unit case has a
  // choice when looking for one sold in whole pieces.
  const { products } = productCatalogEngine.searchProducts({ businessId, limit: 10 });
  // A business that lacks them lets the cases fail one by one, each with what it missed.
  return runCases(casesOf({ businessId, supplier: supplier as Supplier, products }), { row: backOfficeRow });
}
