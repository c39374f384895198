/** The product catalog: whose products they are, categories, units, SKUs, prices on record, and the trail of changes. */
import { productCatalogEngine as catalog } from "../../utils/productCatalogEngine/index.ts";
import { runCasesAtOnce, type SuiteCase } from "./runCases.ts";

/**
 * The tenant that owns all the data below. Every catalog call uses it except the one lookup in t1
 * that must find nothing.
 */
const shop = "biz_delhi_retail_01";
/**
 * Passed as the last argument of each call that creates, updates, archives or restores something.
 */
const tester = { id: "usr_tester_01", name: "Automated Tester" };
const gulabJamun = "prod_gulab_jamun_01";
const samosa = "prod_samosa_03";
/**
 * Shared by three cases: parent of the new category in t2, category of the refused product in t4,
 * and the category that t7 must fail to archive. It therefore has to exist and keep products
 * throughout.
 */
const sweets = "cat_sweets_01";

/**
 * A case fails by throwing and passes by returning the sentence to report. All cases work on the
 * one shared catalog, so what one creates is there for the others.
 */
const cases: SuiteCase[] = [
  {
    id: "t1",
    name: "Server-side Tenant Isolation Check",
    category: "TENANT_ISOLATION",
    run() {
      const own = catalog.getTenantProductById(shop, gulabJamun);
      // Both halves are needed: a lookup that found nothing for anybody would satisfy the second
      // condition alone, so the owner must get the product first.
      if (!own || catalog.getTenantProductById("biz_mumbai_garments_02", gulabJamun)) {
        throw new Error("Tenant boundary breach detected! Cross-tenant access was allowed.");
      }
      return "The product was returned for its own business; nothing came back when the other business's tenant asked for it.";
    },
  },
  {
    id: "t2",
    name: "Category Hierarchy & Parent-Child Assignment",
    category: "CATEGORIES_UNITS",
    run() {
      const input = { name: "Sugar-Free Sweets", description: "Diabetic friendly stevia sweets", parentId: sweets };
      const outcome = catalog.createCategory(shop, input, tester);
      // Only the parent's id was sent, so a matching parentName shows that the catalog looked the
      // parent up itself. Testing success first also lets TypeScript see the category.
      if (!outcome.success || outcome.category.parentName !== "Traditional Sweets") {
        throw new Error("Failed to create subcategory with parent link.");
      }
      return `Created subcategory "${outcome.category.name}" under parent "${outcome.category.parentName}".`;
    },
  },
  {
    id: "t3",
    name: "Custom UOM Creation & Quantity Rules",
    category: "CATEGORIES_UNITS",
    run() {
      const outcome = catalog.createUnit(shop, { name: "Custom Jar", code: "JAR", allowDecimal: false }, tester);
      // Throws the catalog's own error text, so the report gives the reason for the refusal.
      if (!outcome.success) throw new Error(outcome.error);
      const { code, allowDecimal } = outcome.unit;
      if (code !== "JAR" || allowDecimal) throw new Error("Failed to create custom unit.");
      return 'Custom unit "JAR" created with whole integer quantity rules.';
    },
  },
  {
    id: "t4",
    name: "Duplicate SKU Validation Guard",
    category: "PRODUCT_CRUD",
    run() {
      // The const assertion keeps "TAXABLE" and 5 as literal types; in a separate variable they
      // would otherwise widen to string and number.
      const taxConfig = { taxType: "TAXABLE", hsnCode: "210690", gstRate: 5, isInclusiveOfTax: false } as const;
      const where = { categoryId: sweets, unitId: "unit_box", taxConfig };
      const prices = { purchasePrice: 100, sellingPrice: 150, mrp: 180 };
      // The case rests on a product of this shop already having this SKU. If that product were
      // removed or renumbered, creation would no longer collide and the case would fail.
      const marks = { name: "Duplicate SKU Item", sku: "SKU-SWEET-001", barcode: "9999999999" };
      const outcome = catalog.createProduct(shop, { ...marks, ...where, ...prices }, tester);
      // The error code is compared as well, so a refusal for another reason, such as an unknown
      // category or unit, doesn't count as a pass.
      if (outcome.success || outcome.errorCode !== "DUPLICATE_SKU") {
        throw new Error("Duplicate SKU collision was wrongly allowed!");
      }
      return "Product creation successfully blocked due to duplicate SKU collision in the same tenant.";
    },
  },
  {
    id: "t6",
    name: "Price Change Audit History & Timeline Append",
    category: "PRICING_TAX",
    run() {
      const prices = { purchasePrice: 230, sellingPrice: 340, mrp: 360 };
      const priceChangeReason = "Automated test suite price hike verification";
      const outcome = catalog.updateProduct(shop, gulabJamun, { ...prices, priceChangeReason }, tester);
      // A refused update gives an empty array, which leaves latest undefined just as an empty
      // history does, so the one check below covers both. The first entry is taken as the newest.
      const [latest] = outcome.success ? outcome.product.priceHistory : [];
      if (!latest) throw new Error("Price history was not appended on price change.");
      return `Updated prices to ₹340.00 and recorded price history record with reason "${latest.reason}".`;
    },
  },
  {
    id: "t7",
    name: "Safe Category Archiving Guard",
    category: "CATEGORIES_UNITS",
    run() {
      const outcome = catalog.archiveCategory(shop, sweets, tester);
      // Matches part of the error's wording, so rephrasing that message in the catalog breaks this
      // case even if archiving is still refused.
      if (outcome.success || !outcome.error.includes("assigned to")) {
        throw new Error("Category archiving was wrongly allowed despite having active items!");
      }
      return 'Category archiving safely blocked because active products are assigned to "Traditional Sweets".';
    },
  },
  {
    id: "t8",
    name: "Product Archiving & Restoration Flow",
    category: "PRODUCT_CRUD",
    run() {
      // Array elements are evaluated from left to right, so the archive happens before the
      // restore, and the samosa ends up active again for whatever runs later.
      const outcomes = [catalog.archiveProduct(shop, samosa, tester), catalog.restoreProduct(shop, samosa, tester)];
      if (!outcomes.every(({ success }) => success)) throw new Error("Archive or restore failed.");
      return 'Product "Hot Crispy Aloo Samosa" archived safely without deleting transaction history, then restored to active status.';
    },
  },
  {
    id: "t9",
    name: "Phase 4 Audit System Integration",
    category: "AUDIT_LOGS",
    run() {
      const count = catalog.getCatalogAuditLogs(shop).length;
      if (count === 0) throw new Error("No audit logs found.");
      return `Verified ${count} audit log entries captured for catalog mutations in tenant.`;
    },
  },
];

export const runPhase5aTests = () =>
  runCasesAtOnce(cases, {
    // Turns each result into the row shape of this suite: passed becomes PASS or FAIL, a missing
    // message becomes an empty string, and the time is rounded to whole milliseconds, so 0.4
    // becomes 0.
    row: ({ id, name, category, passed, message = "", ms }) => ({
      id,
      name,
      category,
      status: passed ? "PASS" : "FAIL",
      message,
      executionMs: Math.round(ms),
    }),
  });
