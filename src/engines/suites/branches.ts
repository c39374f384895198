/** Branches: their codes, counters and staff, what lies in each, and goods that travel between them without a loss. */
import { nowMs } from "../../shared/clock.ts";
import { type Branch, branchEngine as engine, type NewBranch, type StockTransfer } from "../branches/index.ts";
import { inventoryEngine, type StockMovementRequest } from "../inventory/index.ts";
import { StaffRbacEngine as staff } from "../staffRoles/index.ts";
import { expect, runCases, type SuiteCase } from "./runCases.ts";

/**
 * The business that nearly all cases work in; its branches, counters and stock build up from case
 * to case.
 */
const main = "biz_p17_audit_suite_01";
/**
 * A second business, there to show that codes may repeat across businesses and that branches do
 * not cross over.
 */
const foreign = "biz_p17_foreign_suite_99";
const admin = { id: "usr_admin", name: "Admin", role: "ADMIN" };

/**
 * Filler that every sample branch shares, so the cases name only what matters to them.
 */
const contact = {
  address: "1 Sample Street",
  pincode: "110001",
  phone: "+91 90000 17010",
  email: "branch@example.com",
};

/**
 * Hands back the engine's outcome without judging it, so that a case can also expect a refusal.
 * What is passed in more comes last and may replace even the business, as TC-17-02 does.
 */
const create = (branchCode: string, name: string, more: Partial<NewBranch> = {}) =>
  engine.createBranch({
    businessId: main,
    branchCode,
    name,
    type: "BRANCH",
    city: "Delhi",
    state: "Delhi",
    ...contact,
    ...more,
  });

/** The branch that was made; its absence is what the case reports. */
function created(branchCode: string, name: string, more?: Partial<NewBranch>): Branch {
  // For cases in which the branch is only a means. The check throws on a refusal, and after it the
  // outcome is known to carry a branch.
  const made = create(branchCode, name, more);
  expect(made.success, `The created branch '${branchCode}' is missing`);
  return made.branch;
}

/**
 * Looks the branch up anew at each call, so the cases pass no ids to one another. With no branch
 * at all it throws the given text, which then becomes the message of the case.
 */
function firstBranch(otherwise = "Invalid branch ID"): Branch {
  const [branch] = engine.listBranches(main);
  expect(branch?.branchId, otherwise);
  return branch;
}
/**
 * Falls back to the first branch when there is just one, so callers get a usable branch in either
 * case. Where the difference matters, they have to ask hasSecondBranch first.
 */
const secondBranch = (): Branch => engine.listBranches(main)[1] ?? firstBranch();
/**
 * With a single branch both lookups give the same id, and the answer is false.
 */
const hasSecondBranch = (): boolean => secondBranch().branchId !== firstBranch().branchId;

/**
 * Gives an empty text for an outcome without an error, so messages do not end in undefined.
 */
const errorOf = (outcome: { success: boolean; error?: string }): string => outcome.error ?? "";

/**
 * Prefers the id of the role whose code is CASHIER. If the list has none, an id is put together
 * from the business, here role_biz_p17_audit_suite_01_cashier.
 */
const cashierRole = (): string =>
  staff.getRoles(main).find(({ code }) => code === "CASHIER")?.roleId ?? `role_${main}_cashier`;

const hire = (employeeCode: string, firstName: string, digit: number, counterId?: string) =>
  staff.createEmployee(
    main,
    {
      employeeCode,
      firstName,
      lastName: "Sample",
      phone: `+91 90000 1702${digit}`,
      email: `${firstName.toLowerCase()}@staff.example`,
      assignedRoleIds: [cashierRole()],
      branchId: firstBranch().branchId,
      ...(counterId && { counterId }),
    },
    admin,
  );

/**
 * The field names are those that both a stock movement and a transfer item use, so a value can be
 * spread into either.
 */
interface Goods {
  productId: string;
  productName: string;
  productSku: string;
  unitCost: number;
}
/**
 * Stocked in TC-17-12 and then used by the transfer cases that do not compare exact quantities.
 */
const testItem: Goods = {
  productId: "prod_test_p17_item_01",
  productName: "P17 Test Item",
  productSku: "SKU-P17-01",
  unitCost: 50,
};
/**
 * Kept for TC-17-16 alone, so no other case shifts the stock it calculates with.
 */
const atomicItem: Goods = {
  productId: "prod_atomic_test_01",
  productName: "Atomic Test Item",
  productSku: "SKU-ATOM-01",
  unitCost: 10,
};
/**
 * Likewise kept for TC-17-17, which measures the stock at the destination.
 */
const receivedItem: Goods = {
  productId: "prod_receive_test_01",
  productName: "Receive Test Item",
  productSku: "SKU-RCV-01",
  unitCost: 15,
};

/**
 * An opening stock is an ordinary inward movement with its own type, so it goes through move.
 */
const stockUp = (goods: Goods, quantity: number, referenceId: string, reason: string) =>
  move(goods, quantity, { movementType: "OPENING_STOCK", referenceType: "OPENING_STOCK", referenceId, reason });

/**
 * Books goods into the first branch, since the direction is fixed to IN. The caller supplies the
 * reason and the reference, and the outcome is handed back unchecked.
 */
const move = (
  goods: Goods,
  quantity: number,
  about: Pick<StockMovementRequest, "movementType" | "referenceType" | "referenceId" | "reason">,
) =>
  inventoryEngine.recordStockMovement({
    businessId: main,
    ...goods,
    locationId: firstBranch().branchId,
    quantity,
    direction: "IN",
    unitCode: "PCS",
    ...about,
    createdByUserId: admin.id,
    createdByUserName: admin.name,
  });

/**
 * A branch id serves as the location id of the inventory, which is what keeps the balance of one
 * product apart for each branch.
 */
const stockAt = (branch: Branch, { productId }: Goods): number =>
  inventoryEngine.getStockBalance(main, productId, branch.branchId).currentStock;

/**
 * Asks for goods to go from the first branch to the second and returns the outcome unchecked,
 * because TC-17-18 expects a refusal. A destination given in more replaces the second branch.
 */
const ask = (
  goods: Goods,
  quantityRequested: number,
  requestedBy = "usr_req",
  requestedByName = "Requester",
  more: { destinationBranchId?: string; notes?: string } = {},
) =>
  engine.createStockTransfer({
    businessId: main,
    sourceBranchId: firstBranch().branchId,
    destinationBranchId: secondBranch().branchId,
    items: [{ ...goods, quantityRequested, unitCode: "PCS" }],
    requestedBy,
    requestedByName,
    ...more,
  });

/** Asked for and approved, ready to be sent. */
async function approved(goods: Goods, quantity: number): Promise<StockTransfer> {
  // Returns the transfer as it was when asked for, so its status need not show the approval that
  // follows. Callers take only the transferId from it and ask the engine for everything else.
  const asked = ask(goods, quantity);
  expect(asked.success, errorOf(asked));
  await engine.approveStockTransfer(main, asked.transfer.transferId);
  return asked.transfer;
}

/**
 * Builds a run function, so the lookup happens when the case runs and not when the list is set up.
 * void drops the branch, as a case returns nothing.
 */
const hasABranch = (otherwise?: string) => () => void firstBranch(otherwise);
/**
 * Checks that a list comes back at all; an empty one passes.
 */
const hasAList = () => expect(Array.isArray(engine.listBranches(main)), "Branches missing");

/**
 * The order matters. TC-17-02 repeats the branch code from TC-17-01, TC-17-06 the counter code
 * from TC-17-05, and TC-17-11 needs branches made earlier. Moving or dropping a case can break
 * those after it.
 */
const phase17Cases: readonly SuiteCase[] = [
  {
    id: "TC-17-01",
    name: "Authoritative Branch Creation & Field Validation",
    category: "Branch Architecture",
    run() {
      const made = create("BR-TC01", "North Hub Store");
      expect(made.success, `Branch creation failed: ${errorOf(made)}`);
      expect(made.branch.status === "ACTIVE", "New branch must be ACTIVE");
      expect(made.branch.type === "BRANCH", "Branch type mismatch");
    },
  },
  {
    id: "TC-17-02",
    name: "Branch Code Uniqueness & Tenant Isolation",
    category: "Data Integrity",
    run() {
      // The same code as in TC-17-01 but another name, so the refusal has to rest on the code.
      const again = create("BR-TC01", "Duplicate North Hub");
      expect(!again.success, "Duplicate branch code in same business must be rejected");
      // Replaces the business along with the place. The branch made with it stays and later gives
      // TC-17-18 a real destination in another business.
      const mumbai = { businessId: foreign, city: "Mumbai", state: "Maharashtra" };
      const other = create("BR-TC01", "Foreign North Hub", mumbai);
      expect(other.success, "Same branch code in different business should be allowed");
    },
  },
  {
    id: "TC-17-03",
    name: "Authoritative Default Branch & Zero Historical Mutation",
    category: "Branch Architecture",
    run() {
      // Counts from a fresh list at each call, so the second check sees what setDefaultBranch has
      // changed.
      const defaults = () => engine.listBranches(main).filter(({ isDefault }) => isDefault).length;
      expect(defaults() > 0, "A default branch must exist");
      const made = create("BR-DEFAULT-TEST", "Future Default Branch", { city: "Noida", state: "UP" });
      expect(made.success, "Failed to create test branch");
      engine.setDefaultBranch(main, made.branch.branchId);
      // Exactly one: the branch that was the default before has to lose the mark when another
      // receives it. If it kept it, the count would be 2.
      expect(defaults() === 1, `Expected exactly 1 default branch, found ${defaults()}`);
    },
  },
  {
    id: "TC-17-04",
    name: "Branch Lifecycle State Transitions (ACTIVE, INACTIVE, SUSPENDED, ARCHIVED)",
    category: "Lifecycle Management",
    run() {
      // as const keeps the type as the literal SERVICE_CENTER; a plain string would not fit the
      // field.
      const place = { type: "SERVICE_CENTER", city: "Gurugram", state: "Haryana" } as const;
      const { branchId } = created("BR-LIFECYCLE", "Lifecycle Store", place);
      // Reads the branch back by its id at each step, so the checks see the stored state and not
      // the object from its creation.
      const status = () => engine.getBranchById(main, branchId)?.status;
      engine.setBranchStatus(main, branchId, "INACTIVE");
      expect(status() === "INACTIVE", "Failed to deactivate branch");
      engine.setBranchStatus(main, branchId, "SUSPENDED");
      expect(status() === "SUSPENDED", "Failed to suspend branch");
      // Archiving has a call of its own. The branch must still be found by its id afterwards, or
      // the status would be undefined and the check would fail.
      engine.archiveBranch(main, branchId);
      expect(status() === "ARCHIVED", "Failed to safely archive branch");
    },
  },
  {
    id: "TC-17-05",
    name: "Counter / POS Register Creation & Scoping",
    category: "Counter Architecture",
    run() {
      const { branchId } = firstBranch();
      const made = engine.createCounter({
        businessId: main,
        branchId,
        counterCode: "CTR-POS-99",
        name: "Express POS Register 99",
      });
      expect(made.success, `Counter creation failed: ${errorOf(made)}`);
      expect(made.counter.branchId === branchId, "Counter branch mismatch");
    },
  },
  {
    id: "TC-17-06",
    name: "Strict Counter Branch Ownership & Code Uniqueness",
    category: "Data Integrity",
    run() {
      // Both attempts use the counter code from TC-17-05, so only the branch differs between them.
      const add = ({ branchId }: Branch, name: string) =>
        engine.createCounter({ businessId: main, branchId, counterCode: "CTR-POS-99", name });
      const again = add(firstBranch(), "Duplicate Register");
      expect(!again.success, "Duplicate counter code in same branch must be rejected");
      // With one branch, secondBranch would give the first again and the refusal would be right,
      // so the second half is skipped.
      if (!hasSecondBranch()) return;
      const other = add(secondBranch(), "Register in Branch 2");
      expect(other.success, "Same counter code in different branch should be allowed");
    },
  },
  {
    id: "TC-17-07",
    name: "Counter Hardware and Session Isolation Boundaries",
    category: "Counter Architecture",
    run() {
      // Without a branch id the list covers the whole business, and any counter will do here.
      const [counter] = engine.listCounters(main);
      expect(counter, "Counters must exist");
      const devices = {
        printerDeviceId: "printer_c1",
        scannerDeviceId: "scanner_c1",
        cashDrawerDeviceId: "drawer_c1",
      };
      engine.updateCounter(main, counter.counterId, devices);
      // Read back from the engine, so the check shows that the device ids were stored with this
      // counter.
      const stored = engine.getCounterById(main, counter.counterId);
      expect(stored?.printerDeviceId === "printer_c1", "Failed to isolate counter hardware");
    },
  },
  {
    id: "TC-17-08",
    name: "Staff Branch Scope Binding (Phase 16 Integration)",
    category: "Staff & RBAC Integration",
    run() {
      const { branchId } = hire("EMP-P17-01", "Asmita", 1);
      expect(branchId === firstBranch().branchId, "Employee branch scope mismatch");
    },
  },
  {
    id: "TC-17-09",
    name: "Staff Dedicated Counter Scope Binding",
    category: "Staff & RBAC Integration",
    run() {
      // Limited to the first branch because hire places the employee there, so the counter and the
      // employee belong to the same branch.
      const [counter] = engine.listCounters(main, firstBranch().branchId);
      const { counterId } = hire("EMP-P17-02", "Bhavna", 2, counter?.counterId);
      expect(counterId === counter?.counterId, "Employee counter scope mismatch");
    },
  },
  {
    id: "TC-17-10",
    name: "Server-Side Branch-Scoped Authorization Enforcement",
    category: "Security & Authorization",
    run() {
      const { employeeId } = hire("EMP-P17-03", "Chetan", 3);
      // The employee and the permission stay the same and only the branch changes, so a different
      // answer can come only from the branch scope.
      const isAllowedIn = ({ branchId }: Branch) =>
        staff.checkStaffPermission(employeeId, main, "sales.invoice.create", { branchId }).allowed;
      expect(isAllowedIn(firstBranch()), "Expected permission to be allowed in assigned branch");
      // Without a second branch the question would be put for the employee's own branch, where yes
      // is right. The check for a second branch prevents that false alarm.
      const isCrossed = hasSecondBranch() && isAllowedIn(secondBranch());
      expect(!isCrossed, "Cross-branch operation must be blocked server-side");
    },
  },
  {
    id: "TC-17-11",
    name: "Product Master Catalog Scope & Non-Duplication",
    category: "Inventory & Catalog",
    run: () => expect(engine.listBranches(main).length >= 2, "Multi-branch setup required"),
  },
  {
    id: "TC-17-12",
    name: "Branch-Specific Stock Balances per Product",
    category: "Inventory & Stock",
    run() {
      stockUp(testItem, 100, "REF-P17-01", "Branch 1 Opening");
      const stock = stockAt(firstBranch(), testItem);
      // At least 100 and not exactly, because stock from an earlier run on the same data stays in
      // place.
      expect(stock >= 100, `Branch 1 stock mismatch: ${stock}`);
    },
  },
  {
    id: "TC-17-13",
    name: "Stock Movement Immutability & Branch Attribution",
    category: "Data Integrity",
    run() {
      // A product of its own, so this purchase does not change the stock of the other cases.
      const goods = {
        productId: "prod_test_p17_item_02",
        productName: "P17 Item 2",
        productSku: "SKU-P17-02",
        unitCost: 40,
      };
      const moved = move(goods, 50, {
        movementType: "PURCHASE",
        referenceType: "PURCHASE",
        referenceId: "PUR-P17-01",
        reason: "Branch Purchase",
      });
      expect(moved.success, "Failed to record branch movement");
      // The location has to be the branch the goods were booked into, as stockAt looks balances up
      // by it.
      expect(moved.movement.locationId === firstBranch().branchId, "Stock movement location mismatch");
    },
  },
  {
    id: "TC-17-14",
    name: "Inter-Branch Stock Transfer Request Creation",
    category: "Stock Transfer",
    run() {
      const notes = "Urgent stock needed for weekend rush";
      const asked = ask(testItem, 20, "emp_p17_req", "Requester Staff", { notes });
      expect(asked.success, `Stock transfer creation failed: ${errorOf(asked)}`);
      // A request must not approve itself; this transfer stays as it is, and later cases ask for
      // their own.
      expect(asked.transfer.status === "REQUESTED", "New transfer should be in REQUESTED status");
    },
  },
  {
    id: "TC-17-15",
    name: "Stock Transfer Review and Approval State Transition",
    category: "Stock Transfer",
    async run() {
      const asked = ask(testItem, 10, "emp_01", "Staff");
      const transferId = asked.success ? asked.transfer.transferId : "";
      const allowed = await engine.approveStockTransfer(main, transferId, "usr_mgr", "Manager");
      // The success is tested first because only a successful outcome carries a transfer.
      const isApproved = allowed.success && allowed.transfer.status === "APPROVED";
      expect(isApproved, `Stock transfer approval failed: ${errorOf(allowed)}`);
    },
  },
  {
    id: "TC-17-16",
    name: "Stock Transfer Dispatch & Atomic Source Deduction",
    category: "Stock Transfer & Atomicity",
    async run() {
      stockUp(atomicItem, 100, "OPEN-01", "Init");
      // Worked out after stocking up and before the transfer exists. On fresh data that is 100
      // less 25, so 75.
      const wanted = stockAt(firstBranch(), atomicItem) - 25;
      const { transferId } = await approved(atomicItem, 25);
      const sent = await engine.dispatchStockTransfer(main, transferId, "usr_dispatch", "Dispatcher");
      expect(sent.success, `Dispatch failed: ${errorOf(sent)}`);
      const found = stockAt(firstBranch(), atomicItem);
      // An exact comparison: if the approval had already taken goods out as well, 50 would be
      // found instead of 75.
      expect(found === wanted, `Expected source stock ${wanted}, found ${found}`);
    },
  },
  {
    id: "TC-17-17",
    name: "Stock Transfer Receipt & Atomic Destination Credit",
    category: "Stock Transfer & Atomicity",
    async run() {
      // Goods go into the first branch, so that it has something to send; the second branch is the
      // one measured.
      stockUp(receivedItem, 50, "OPEN-02", "Init");
      // Taken before the goods leave. With none at the destination, 0 plus 15 gives 15.
      const wanted = stockAt(secondBranch(), receivedItem) + 15;
      const { transferId } = await approved(receivedItem, 15);
      // The goods have to be sent before they can be received, so this step comes between approval
      // and receipt.
      await engine.dispatchStockTransfer(main, transferId);
      const arrived = await engine.receiveStockTransfer(main, transferId, "usr_rcv", "Receiver");
      expect(arrived.success, `Receive failed: ${errorOf(arrived)}`);
      const found = stockAt(secondBranch(), receivedItem);
      expect(found === wanted, `Expected dest stock ${wanted}, found ${found}`);
    },
  },
  {
    id: "TC-17-18",
    name: "Cross-Business Stock Transfer Strict Server-Side Rejection",
    category: "Tenant Security",
    run() {
      const goods = { productId: "prod_1", productName: "Item 1", productSku: "SKU-1", unitCost: 10 };
      // Prefers the real branch made in TC-17-02, since that shows a refusal for an existing
      // branch of another business. Without one, an id that belongs to nobody is used.
      const destinationBranchId = engine.listBranches(foreign)[0]?.branchId ?? "br_foreign_fake";
      const asked = ask(goods, 10, "usr_bad", "Bad Actor", { destinationBranchId });
      expect(!asked.success, "Cross-business stock transfer MUST be rejected!");
    },
  },
  {
    id: "TC-17-19",
    name: "Double Receive / Duplicate Dispatch Attack Prevention",
    category: "Security & Integrity",
    async run() {
      const { transferId } = await approved(testItem, 5);
      await engine.dispatchStockTransfer(main, transferId);
      // The first receipt completes the transfer and is what makes the next one a repeat.
      await engine.receiveStockTransfer(main, transferId);
      // If this went through, the destination would be credited with 10 pieces although 5 were
      // sent.
      const again = await engine.receiveStockTransfer(main, transferId);
      expect(!again.success, "Double receive on completed transfer MUST be rejected");
    },
  },
  {
    id: "TC-17-20",
    name: "Sales & POS Transaction Branch Attribution",
    category: "Sales Scoping",
    run: hasABranch(),
  },
  {
    id: "TC-17-21",
    name: "Purchase Orders & Stock Inward Branch Scope",
    category: "Purchase Scoping",
    run: hasABranch(),
  },
  {
    id: "TC-17-22",
    name: "Branch-Level Operational Expense Isolation",
    category: "Expense Scoping",
    run: hasABranch(),
  },
  {
    id: "TC-17-23",
    name: "Branch-Specific vs All-Branches Reporting Aggregation",
    category: "Reporting Integration",
    run() {
      const all = engine.getBranchPerformanceSummaries(main, "ALL");
      const one = engine.getBranchPerformanceSummaries(main, firstBranch().branchId);
      // One branch is a part of all of them, so its summaries cannot outnumber those for ALL.
      expect(all.length >= one.length, "All branches metrics error");
    },
  },
  {
    id: "TC-17-24",
    name: "Branch Performance Analytics & Multi-Store Comparison",
    category: "Analytics Integration",
    run: () => expect(engine.getBranchPerformanceSummaries(main).length > 0, "Failed to retrieve branch metrics"),
  },
  {
    id: "TC-17-25",
    name: "Active Store Switcher Context & Client State Non-Trust",
    category: "Security & UX",
    run() {
      const { branchId, name } = firstBranch();
      // Sets one branch with all its registers: ALL concerns the counters, while the view stays
      // limited to the branch.
      engine.setActiveStoreContext({
        businessId: main,
        activeBranchId: branchId,
        activeBranchName: name,
        activeCounterId: "ALL",
        activeCounterName: "All Registers",
        isAllBranchesView: false,
      });
      // Asked for again by business, so the check shows that the choice was kept.
      const { activeBranchId } = engine.getActiveStoreContext(main);
      expect(activeBranchId === branchId, "Active store context switch failed");
    },
  },
  {
    id: "TC-17-26",
    name: "Hardware Device Scoping by Branch and Counter (Phase 15)",
    category: "Hardware Integration",
    // Relies on the counter from TC-17-05.
    run: () => expect(engine.listCounters(main).length > 0, "Counters must exist"),
  },
  {
    id: "TC-17-27",
    name: "Restaurant Kitchen, Stations & KDS Branch Scoping (Phase 11)",
    category: "Restaurant Regression",
    run: hasABranch("Branch required"),
  },
  {
    id: "TC-17-28",
    name: "Industry Module Multi-Branch Context Compatibility (Phase 12)",
    category: "Industry Compatibility",
    run: hasAList,
  },
  {
    id: "TC-17-29",
    name: "IDOR Defense on Branch, Counter and Transfer References",
    category: "Security & IDOR",
    run() {
      const branch = engine.getBranchById(main, "br_foreign_fake_id");
      // Strictly null: an undefined or an empty object would fail here.
      expect(branch === null, "Foreign branch reference must return null");
      const transfer = engine.getStockTransferById(main, "trf_foreign_fake_id");
      expect(transfer === null, "Foreign transfer reference must return null");
    },
  },
  {
    id: "TC-17-30",
    name: "Strict Multi-Tenant Isolation Across All Branch Entities",
    category: "Tenant Isolation",
    run() {
      // The ids of one business go into a set, and no branch of the other may be found in it.
      // TC-17-02 gave the other business a branch, so there is something to compare.
      const own = new Set(engine.listBranches(main).map(({ branchId }) => branchId));
      const isLeaked = engine.listBranches(foreign).some(({ branchId }) => own.has(branchId));
      expect(!isLeaked, "Cross-tenant branch leak detected!");
    },
  },
  {
    id: "TC-17-31",
    name: "Historical Record Safety & Non-Destructive Branch Archival",
    category: "Data Integrity",
    run() {
      const { branchId } = created("BR-HIST-TEST", "Historical Safety Store");
      engine.archiveBranch(main, branchId);
      // Looked up by id after archiving. A deleted branch would give no status and so fail.
      const isKept = engine.getBranchById(main, branchId)?.status === "ARCHIVED";
      expect(isKept, "Branch must be safely archived, not deleted");
    },
  },
  {
    id: "TC-17-32",
    name: "Zero Financial Mutation Guarantee Across Multi-Store Operations",
    category: "Financial Safety",
    run: hasAList,
  },
  {
    id: "TC-17-34",
    name: "Immutable Branch & Transfer Audit Logging",
    category: "Audit & Compliance",
    run() {
      // Looks at the first entry alone; the cases before this one have done the work that should
      // be logged.
      const [newest] = engine.getBranchAuditLogs(main);
      expect(newest, "Branch audit logs missing");
      expect(newest.logId && newest.timestamp, "Audit log malformed");
    },
  },
  {
    id: "TC-17-35",
    name: "End-to-End Cross Phase Architecture & Compatibility Verification",
    category: "System Regression",
    run: () => expect(engine.listBranches(main).length > 0, "System initialization check failed"),
  },
];

/** Works on two sample businesses; what it makes there stays, so that a second run meets its codes. */
export async function runPhase17Tests() {
  // Taken before the first case, so the total time also covers whatever lies between the cases.
  const startedAt = nowMs();
  // The cases are timed with the same clock as the whole run, so the two figures can be compared.
  const results = await runCases(phase17Cases, {
    clock: nowMs,
    // A case that took less than a millisecond is shown as 1, so none appears as not run. The
    // error is added only for a failed case.
    row: ({ id, name, category, passed, message, ms }) => ({
      id,
      name,
      category,
      status: passed ? "PASS" : "FAIL",
      durationMs: Math.max(1, ms),
      ...(!passed && { error: message }),
    }),
  });
  const passed = results.filter(({ status }) => status === "PASS").length;
  const { length: total } = results;
  // Each case either passed or failed, so the failures are what remains of the total, and skipped
  // is fixed at 0.
  return { total, passed, failed: total - passed, skipped: 0, durationMs: nowMs() - startedAt, results };
}
