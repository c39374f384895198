/** Stock: opening, in, out, adjusted, reversed, below zero or not, and two sales after the same last piece. */

import { productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import {
  type StockAdjustmentRequest,
  type StockMovementRequest,
  inventoryEngine as stock,
} from "../inventory/index.ts";
import { type CaseResult, runCases, type SuiteCase } from "./runCases.ts";

/**
 * Nearly every case books into this one business, so balances carry over from case to case. The
 * checks therefore compare with a figure read just before the booking, not with a fixed total.
 */
const shop = "biz_test_phase5b_demo_01";
/**
 * Owns the stock in T15 that must not show up when the shop asks for it.
 */
const otherShop = "biz_tenant_b_isolated_99";
const tester = { createdByUserId: "usr_tester", createdByUserName: "Automated Tester" };

/** The first product of the business, or one that exists only for these cases. */
function product() {
  // With no products in the business, first is undefined and the sample takes its place as a
  // whole; the two are never mixed field by field.
  const [first] = productCatalogEngine.getBusinessProducts(shop);
  const sample = { id: "prod_demo_01", name: "Demo Product", sku: "SKU-DEMO-01", unitCode: "PCS", purchasePrice: 100 };
  const { id, name, sku, unitCode, purchasePrice } = first ?? sample;
  // The || also replaces an empty unit and a price of 0, so a product bought at 0 is booked here
  // at a cost of 100.
  return {
    id,
    unitCode: unitCode || "PCS",
    cost: purchasePrice || 100,
    marks: { businessId: shop, productId: id, productName: name, productSku: sku },
  };
}
/**
 * Reads the balance anew at each call. A case has to call it before its booking, or the comparison
 * afterwards would be with the changed stock.
 */
const onHand = (): number => stock.getStockBalance(shop, product().id).currentStock;

/** What a case found wrong, as against what it ran into. */
class Fault extends Error {}
/**
 * The cases write "return fail(...)" wherever they go on to read the outcome. A bare call would
 * end the case too, but would not narrow the outcome's type, because the constant itself carries
 * no type annotation.
 */
const fail = (message: string): never => {
  // The class is what counts: the row builder at the end shows a Fault's message as it stands and
  // marks anything else as unexpected.
  throw new Fault(message);
};

/**
 * Leaves out the fields that move fills in by itself, so a case states only what is particular to
 * its movement.
 */
type Change = Omit<
  StockMovementRequest,
  keyof typeof tester | "businessId" | "productId" | "productName" | "productSku"
>;
/**
 * The default product is looked up at each call. T9 and T11 pass marks of their own to keep their
 * bookings off the balance that the other cases follow.
 */
const move = (change: Change, marks = product().marks) => stock.recordStockMovement({ ...marks, ...tester, ...change });

/**
 * Goes through the engine's own entry for opening stock, which refuses a second one for the same
 * product; T2 and T3 call it in turn to show both answers.
 */
const open = (quantity: number, unitCost: number, notes: string) => {
  const { marks, unitCode } = product();
  return stock.recordOpeningStock({ ...marks, ...tester, quantity, unitCode, unitCost, notes });
};

/**
 * The quantity stays positive and adjustmentType gives the direction: DECREASE with 2 takes 2
 * away. The unit cost is 100 for either direction.
 */
const adjust = (change: Pick<StockAdjustmentRequest, "adjustmentType" | "quantity" | "reason" | "notes">) =>
  stock.createStockAdjustment({ ...product().marks, ...tester, unitCost: 100, ...change });

/**
 * The order matters: T3 needs the opening stock of T2, T12 checks the ledger the earlier cases
 * filled, and T16 counts their log entries. For a product that starts at 0, the balance runs 100
 * after T2, then 125, 115, 120 and 118 after T4 to T7.
 */
const cases: SuiteCase[] = [
  {
    id: "T1",
    category: "Locations",
    name: "Default Location Auto-Initialization",
    run() {
      // Asked for before the list is read, so a location that is made on demand is already there
      // to be counted.
      const { name, code, isDefault } = stock.getDefaultStockLocation(shop);
      if (stock.getStockLocations(shop).length === 0 || !isDefault)
        fail("Failed to initialize default store location.");
      return `Default location initialized: "${name}" (${code})`;
    },
  },
  {
    id: "T2",
    category: "Opening Stock",
    name: "Record Initial Opening Stock",
    run() {
      const { cost } = product();
      const outcome = open(100, cost, "Initial test opening stock");
      if (!outcome.success) return fail(outcome.error);
      // Success alone does not promise a movement here, so its presence is checked before its
      // balance is read.
      if (!outcome.movement) return fail("Failed to record opening stock.");
      const balance = outcome.movement.balanceAfterMovement;
      return `Opening stock recorded: 100 units at ₹${cost}/unit. Balance: ${balance}`;
    },
  },
  {
    id: "T3",
    category: "Opening Stock",
    name: "Prevent Duplicate Opening Stock Submission",
    run() {
      // Asks for 50 units where T2 booked 100, so the refusal cannot depend on the two requests
      // having the same quantity.
      const outcome = open(50, 100, "");
      // A refusal for some other reason counts as a failure too. Testing success first also
      // narrows the outcome, so that error can be read.
      if (outcome.success || !outcome.error.includes("already been submitted")) {
        return fail("Failed to block duplicate opening stock submission!");
      }
      return `Rejected duplicate opening stock cleanly with message: "${outcome.error}"`;
    },
  },
  {
    id: "T4",
    category: "Movements",
    name: "Stock Movement IN (Purchase Receipt)",
    run() {
      const before = onHand();
      const outcome = move({
        quantity: 25,
        movementType: "PURCHASE",
        direction: "IN",
        unitCode: product().unitCode,
        referenceType: "PURCHASE_ORDER",
        referenceId: "PO-2026-901",
        unitCost: 95,
        reason: "Vendor Purchase Order Receipt",
      });
      if (!outcome.success) return fail(outcome.error);
      const after = outcome.movement.balanceAfterMovement;
      // Measured against the balance read at the start, so what the product held before makes no
      // difference: 100 must become 125, and 40 would have to become 65.
      if (after !== before + 25) fail("Stock IN failed.");
      return `Stock IN recorded: +25 units. Balance increased from ${before} to ${after}`;
    },
  },
  {
    id: "T5",
    category: "Movements",
    name: "Stock Movement OUT (Sales Invoice)",
    run() {
      const before = onHand();
      // The amount is given without a sign; direction OUT turns it into a deduction.
      const outcome = move({
        quantity: 10,
        movementType: "SALE",
        direction: "OUT",
        unitCode: product().unitCode,
        referenceType: "SALES_INVOICE",
        referenceId: "INV-2026-101",
        unitCost: 95,
        reason: "Counter POS Sale",
      });
      if (!outcome.success) return fail(outcome.error);
      const after = outcome.movement.balanceAfterMovement;
      if (after !== before - 10) fail("Stock OUT failed.");
      return `Stock OUT recorded: -10 units. Balance decreased from ${before} to ${after}`;
    },
  },
  {
    id: "T6",
    category: "Adjustments",
    name: "Stock Adjustment IN (Increase)",
    run() {
      const before = onHand();
      const notes = "Found 5 extra units in warehouse shelf B";
      const outcome = adjust({ adjustmentType: "INCREASE", quantity: 5, reason: "PHYSICAL_COUNT", notes });
      if (!outcome.success) return fail(outcome.error);
      // An adjustment answers with its own record, so the balance is newStock here and not
      // balanceAfterMovement.
      const { adjustmentNumber, newStock } = outcome.adjustment;
      if (newStock !== before + 5) fail("Stock adjustment INCREASE failed.");
      return `Adjustment INCREASE created (${adjustmentNumber}). Stock: ${before} -> ${newStock}`;
    },
  },
  {
    id: "T7",
    category: "Adjustments",
    name: "Stock Adjustment OUT (Damage / Shrinkage)",
    run() {
      const before = onHand();
      const notes = "Water damage during rainstorm";
      const outcome = adjust({ adjustmentType: "DECREASE", quantity: 2, reason: "DAMAGE", notes });
      if (!outcome.success) return fail(outcome.error);
      const { adjustmentNumber, newStock } = outcome.adjustment;
      if (newStock !== before - 2) fail("Stock adjustment DECREASE failed.");
      return `Adjustment DECREASE created (${adjustmentNumber}). Stock: ${before} -> ${newStock}`;
    },
  },
  {
    id: "T8",
    category: "Negative Policy",
    name: "Enforce BLOCK_NEGATIVE_STOCK Policy",
    run() {
      // Asks for 999 more than there is, whatever the earlier cases left: with 118 on hand the
      // sale is for 1117.
      const quantity = onHand() + 999;
      // Set before the sale, so the case depends neither on the default policy nor on one left by
      // another case.
      stock.updateInventoryConfig(shop, { negativeStockPolicy: "BLOCK_NEGATIVE_STOCK" });
      const outcome = move({
        quantity,
        movementType: "SALE",
        direction: "OUT",
        unitCode: "PCS",
        referenceType: "SALES_INVOICE",
        referenceId: "INV-OVERDRAFT-TEST",
        unitCost: 100,
        reason: "Attempted sale beyond available stock",
      });
      if (outcome.success || !outcome.error.includes("Insufficient stock")) {
        return fail("Failed to block negative stock breach!");
      }
      return `Successfully blocked negative stock breach: "${outcome.error}"`;
    },
  },
  {
    id: "T9",
    category: "Negative Policy",
    name: "Override with ALLOW_NEGATIVE_STOCK Policy",
    run() {
      stock.updateInventoryConfig(shop, { negativeStockPolicy: "ALLOW_NEGATIVE_STOCK" });
      // A product of its own starts without stock, so selling 10 must end at exactly -10, and the
      // product that T12 and T13 look at keeps its balance.
      const marks = { productId: "prod_negative_allow_test", productName: "Allow Negative Test Item" };
      const outcome = move(
        {
          quantity: 10,
          movementType: "SALE",
          direction: "OUT",
          unitCode: "PCS",
          referenceType: "SALES_INVOICE",
          referenceId: "INV-NEG-01",
          unitCost: 50,
          reason: "Allowed overdraft sale",
        },
        { businessId: shop, ...marks, productSku: "SKU-NEG-01" },
      );
      // Put back before the outcome is looked at. fail throws, and a later reset would be skipped,
      // leaving the shop open to negative stock for the cases that follow.
      stock.updateInventoryConfig(shop, { negativeStockPolicy: "BLOCK_NEGATIVE_STOCK" });
      if (!outcome.success) return fail(outcome.error);
      const balance = outcome.movement.balanceAfterMovement;
      if (balance !== -10) fail("Failed to process allowed negative stock.");
      return `Negative stock permitted under ALLOW_NEGATIVE_STOCK policy. Balance: ${balance}`;
    },
  },
  {
    id: "T10",
    category: "Movements",
    name: "Evaluate Low Stock & Out of Stock Status Thresholds",
    run() {
      // With these limits 50 is in stock, 4 is low, 0 is out and -2 is negative; zero has a status
      // of its own, between low and negative.
      const found = [50, 4, 0, -2].map((quantity) => stock.resolveStockStatus(quantity, 5, 10, true));
      // Joining makes one string of the four answers, so a wrong status and a wrong order both
      // show in a single comparison.
      if (found.join() !== "IN_STOCK,LOW_STOCK,OUT_OF_STOCK,NEGATIVE_STOCK")
        fail("Stock status threshold logic error.");
      return "All 4 stock status threshold rules evaluated with 100% precision.";
    },
  },
  {
    id: "T11",
    category: "Movements",
    name: "Decimal Quantity Support (KG, Litres)",
    run() {
      const marks = {
        productId: "prod_decimal_test_kg",
        productName: "Premium Basmati Rice",
        productSku: "SKU-RICE-KG",
      };
      // Books the opening through move rather than open, since open is tied to the shop's first
      // product and its unit.
      const outcome = move(
        {
          quantity: 12.755,
          movementType: "OPENING_STOCK",
          direction: "IN",
          unitCode: "KG",
          referenceType: "OPENING_STOCK",
          referenceId: "OPN-KG-1",
          unitCost: 120,
          reason: "Decimal quantity test",
        },
        { businessId: shop, ...marks },
      );
      // A refused movement gives false here, which is not 12.755 either, so one check covers both.
      // A balance rounded to two decimals would fail as well.
      const balance = outcome.success && outcome.movement.balanceAfterMovement;
      if (balance !== 12.755) fail("Decimal quantity precision failure.");
      return `Decimal stock quantity processed without rounding loss: ${balance} KG`;
    },
  },
  {
    id: "T12",
    category: "Ledger & Integrity",
    name: "Reconstruct Stock Balance from Ledger Movements",
    run() {
      const check = stock.verifyStockBalance(shop, product().id);
      // Put together before the check, so the message carries both balances whether they agree or
      // not.
      const figures = `Recalculated: ${check.recalculatedBalance}, Stored: ${check.storedBalance}`;
      if (!check.matches) fail(`Stock ledger mismatch! ${figures}`);
      return `Stock balance strictly verified against ${check.totalMovements} ledger entries. ${figures}`;
    },
  },
  {
    id: "T13",
    category: "Reversal",
    name: "Immutable Stock Movement Reversal Creation",
    run() {
      // Takes the last entry of the ledger; an empty ledger gives undefined, which the next line
      // turns into a failure.
      const latest = stock.getStockLedger(shop, product().id).at(-1);
      if (!latest) return fail("No movements available to test reversal.");
      const before = onHand();
      const reason = "Automated test reversal of latest movement";
      // Renamed because the reversal takes the user's id and name as separate arguments, not as
      // fields of a request.
      const { createdByUserId: id, createdByUserName: name } = tester;
      const outcome = stock.reverseStockMovement(shop, latest.movementId, reason, id, name);
      if (!outcome.success) return fail(outcome.error);
      const { id: reversalId, direction, balanceAfterMovement } = outcome.movement;
      const what = `Reversal movement created (${reversalId}). Opposing direction: ${direction}`;
      return `${what}. Balance: ${before} -> ${balanceAfterMovement}`;
    },
  },
  {
    id: "T14",
    category: "Concurrency",
    name: "Simulate Concurrent Stock Deduction Race Condition",
    run() {
      const id = "prod_concurrent_race_item";
      const name = "Limited Edition Watch";
      const sku = "SKU-WATCH-01";
      stock.recordOpeningStock({
        businessId: shop,
        productId: id,
        productName: name,
        productSku: sku,
        quantity: 1,
        unitCode: "PCS",
        unitCost: 5000,
        notes: "",
        createdByUserId: "usr_admin",
        createdByUserName: "Admin",
      });
      // Needed for the race: if negative stock were allowed, the second sale could go through as
      // well and leave -1.
      stock.updateInventoryConfig(shop, { negativeStockPolicy: "BLOCK_NEGATIVE_STOCK" });
      const race = stock.simulateConcurrentStockSales(shop, id, name, sku, 1, "Counter POS 1", "Online Web 2");
      // Equal results mean that both sales went through or neither did. One success and one
      // refusal with 0 left is the only accepted end: the single piece was sold once.
      if (race.user1Result.success === race.user2Result.success || race.finalStock !== 0) {
        fail("Concurrency control failure! Both requests succeeded or corrupted stock.");
      }
      const what = "1st request succeeded, 2nd request blocked safely with:";
      return `Concurrency protection verified! ${what} "${race.user2Result.error}". Final stock = 0.`;
    },
  },
  {
    id: "T15",
    category: "Tenant Isolation",
    name: "Strict Tenant Data Isolation (Tenant A vs Tenant B)",
    run() {
      const productId = "prod_tenant_b_secret";
      stock.recordOpeningStock({
        businessId: otherShop,
        productId,
        productName: "Tenant B Secret Item",
        productSku: "SKU-TENANT-B",
        quantity: 500,
        unitCode: "PCS",
        unitCost: 50,
        notes: "",
        createdByUserId: "usr_b",
        createdByUserName: "Tenant B Admin",
      });
      // The same product id is looked up under both businesses. The second count shows that the
      // entry exists; without it, an empty ledger for the shop would prove nothing.
      const [ours, theirs] = [shop, otherShop].map((business) => stock.getStockLedger(business, productId).length);
      if (ours || !theirs) fail("Cross-tenant inventory leakage detected!");
      return "Tenant A cannot query or view Tenant B inventory stock movements.";
    },
  },
  {
    id: "T16",
    category: "Ledger & Integrity",
    name: "Audit Trail Event Generation",
    run() {
      // Books nothing itself: it counts what the cases before it left in the log, so it depends on
      // running after them.
      const count = stock.getInventoryAuditLogs(shop).length;
      if (count === 0) fail("No audit logs recorded for inventory operations.");
      return `Audit logs recorded ${count} inventory system actions with actor timestamps.`;
    },
  },
];

/** What it books stays in the sample business, so a second run finds the opening stock already set. */
export const runPhase5bTests = (onRow?: (row: CaseResult) => void): Promise<CaseResult[]> =>
  runCases(cases, {
    onRow,
    // A Fault keeps its plain message, while any other exception gets a prefix, which tells a
    // failed check from a crash. Times are rounded to whole milliseconds, so 0.4 is reported as 0.
    row: ({ id, category, name, passed, message = "", thrown, ms }) => ({
      id,
      category,
      name,
      status: passed ? "PASSED" : "FAILED",
      message: thrown && !(thrown instanceof Fault) ? `Unexpected Exception: ${message}` : message,
      durationMs: Math.round(ms),
    }),
  });
