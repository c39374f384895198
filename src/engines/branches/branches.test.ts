/*
 * Checks the branch engine from a shop's first branches to stock on its way between them. The
 * first two tests call the engine directly and look at codes, defaults, ownership and the audit
 * trail. The later ones open test windows, each with its own set of engines, and follow goods
 * through the steps of request, approval, dispatch and receipt. The last one lets two windows act
 * on the same shop at random, with reloads and failed writes in between, and then counts every
 * piece. A window opened later sees only what was saved, so the tests wait for saving before they
 * open one.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { diceOf, seedsOf } from "../../shared/testDice.ts";
import { eventually } from "../../shared/testEventually.ts";
import { newBrowser, openTestWindow } from "../../utils/documents/testBrowser.ts";
import { updateBusinessProfile } from "../../utils/onboardingEngine/index.ts";
import { branchEngine as engine, type NewBranch } from "./index.ts";

/**
 * The name is given with spaces around it on purpose, so that the tests can see them trimmed.
 * Fields in `more` replace the defaults.
 */
const newBranch = (businessId: string, branchCode: string, more: Partial<NewBranch> = {}) =>
  engine.createBranch({ businessId, branchCode, name: ` Shop ${branchCode} `, type: "BRANCH", city: "Pune", ...more });

test("a shop's first branches know its own address, and reading them writes nothing", () => {
  // The demo business gets sample details; the shop further down must not inherit any of them.
  const [main] = engine.listBranches("biz_demo_place");
  expect([main?.city, main?.managerName]).toEqual(["New Delhi", "Sample Manager"]);
  const address = {
    addressLine1: "7 MG Road",
    addressLine2: "Camp",
    city: "Pune",
    state: "Maharashtra",
    postalCode: "411001",
    country: "India",
  };
  // The address has to be in the profile before the branches are first listed, as they are made up
  // from it.
  updateBusinessProfile("shop_pune", { address, ownerMobile: "9826000000" }, "a@example.com");
  const own = engine.listBranches("shop_pune");
  expect(own.map(({ branchCode }) => branchCode)).toEqual(["BR-MAIN", "BR-SOUTH", "WH-CENTRAL"]);
  // The two address lines are joined with a comma, the postal code becomes the pincode and the
  // owner's mobile becomes the phone.
  expect(own[1]).toMatchObject({ address: "7 MG Road, Camp", city: "Pune", pincode: "411001", phone: "9826000000" });
  // A real shop starts without a tax number, a manager or an assigned employee, unlike the demo.
  expect([own[0]?.gstin, own[0]?.managerName, engine.listCounters("shop_pune")[0]?.assignedEmployeeName]).toEqual(
    Array(3).fill(undefined),
  );
  expect(engine.getActiveStoreContext("shop_pune")).toMatchObject({
    activeBranchId: "br_main_shop_pune",
    activeCounterName: "All Registers",
  });
  // Listing branches and counters and reading the context have left no entry, so reading did not
  // count as a change.
  expect(engine.getBranchAuditLogs("shop_pune")).toEqual([]);
});

test("a branch keeps its code, its owner and its first counter; there is one default", () => {
  const shop = "shop_codes";
  // Codes are compared in capitals, so "br-main" meets the BR-MAIN that the shop already has.
  expect(newBranch(shop, "br-main")).toMatchObject({ success: false, error: expect.stringContaining("'BR-MAIN'") });
  expect(newBranch(shop, "X", { city: " " })).toMatchObject({ success: false });
  const made = newBranch(shop, " east ", { isDefault: true });
  if (!made.success) throw new Error(made.error);
  const { branchId } = made.branch;
  // The code is trimmed and put in capitals. The name is only trimmed at its ends: the two spaces
  // inside come from the template and from the code " east " itself.
  expect(made.branch).toMatchObject({ branchCode: "EAST", name: "Shop  east", status: "ACTIVE" });
  expect(engine.listCounters(shop, branchId)).toMatchObject([{ counterCode: "CTR-01", isDefault: true }]);
  // The new branch was made the default, so the main branch must have lost that mark.
  expect(engine.listBranches(shop).filter(({ isDefault }) => isDefault)).toHaveLength(1);

  // The default branch cannot be archived. The main branch has to become the default first, and
  // then the same call succeeds.
  expect(engine.archiveBranch(shop, branchId)).toMatchObject({ success: false });
  engine.setDefaultBranch(shop, `br_main_${shop}`);
  expect(engine.getBranchAuditLogs(shop)[0]?.eventType).toBe("BRANCH_DEFAULT_CHANGED");
  expect(engine.archiveBranch(shop, branchId)).toMatchObject({ success: true });
  // An archived branch still holds its code, so EAST cannot be given out again.
  expect(newBranch(shop, "East")).toMatchObject({ success: false });

  // What an update carries along cannot hand a branch or counter to somebody else.
  const stolen = { businessId: "shop_other", branchId: "br_x", phone: "1" };
  // `stolen` is a variable and not a literal in the call, so TypeScript lets its extra ids pass
  // and the engine itself has to ignore them.
  expect(engine.updateBranch(shop, branchId, stolen)).toMatchObject({ branch: { businessId: shop, branchId } });
  const [counter] = engine.listCounters(shop, branchId);
  const moved = { businessId: "shop_other", counterId: "c", assignedEmployeeId: "asha" };
  expect(engine.updateCounter(shop, counter!.counterId, moved)).toMatchObject({
    counter: { businessId: shop, counterId: counter!.counterId },
  });
  // Setting an employee on a counter is logged as an assignment, even though it came through the
  // general update.
  expect(engine.getBranchAuditLogs(shop)[0]?.eventType).toBe("COUNTER_ASSIGNED");
});

/**
 * The engines are imported when a window opens, not at the head of the file. A test must take them
 * from the window it means to act in.
 */
const openWindow = () =>
  openTestWindow(async () => ({
    ...(await import("./index.ts")),
    ...(await import("../inventory/index.ts")),
    ...(await import("../account/shelf.ts")),
    ...(await import("../../utils/productCatalogEngine/index.ts")),
  }));
type Window = Awaited<ReturnType<typeof openWindow>>;

/**
 * Books goods in without naming a branch; the stock test then finds them in the main branch.
 */
const buy = ({ inventoryEngine }: Window, businessId: string, productId: string, quantity: number) =>
  inventoryEngine.recordStockMovement({
    businessId,
    productId,
    productName: productId,
    productSku: productId,
    quantity,
    movementType: "PURCHASE",
    direction: "IN",
    unitCode: "PCS",
    unitCost: 5,
    referenceType: "PURCHASE",
    referenceId: "p1",
    createdByUserId: "u1",
    createdByUserName: "Asha",
  });

/**
 * Requests a transfer of one product and returns its id. The transfer starts as REQUESTED and
 * moves no stock yet.
 */
const ask = (window: Window, businessId: string, from: string, to: string, productId: string, quantity: number) => {
  const goods = { productId, productName: productId, productSku: productId, quantityRequested: quantity };
  const by = { requestedBy: "u1", requestedByName: "Asha" };
  const asked = window.branchEngine.createStockTransfer({
    businessId,
    sourceBranchId: from,
    destinationBranchId: to,
    items: [goods],
    ...by,
  });
  if (!asked.success) throw new Error(asked.error);
  return asked.transfer.transferId;
};

// Runs before every test in the file, also those written above it, so no test meets what another
// one stored.
beforeEach(newBrowser);

test("what a branch gets is off the shop's own shelf", async () => {
  const shop = "shop_pens";
  const window = await openWindow();
  const pen = {
    name: "Pen",
    categoryId: "c",
    unitId: "unit_pcs",
    sellingPrice: 10,
    taxConfig: { taxType: "TAX_EXEMPT" },
  } as const;
  const made = window.productCatalogEngine.createProduct(shop, pen, { id: "u1", name: "Asha" });
  if (!made.success) throw new Error(made.error);
  const { id } = made.product;
  window.openShelf(shop);
  buy(window, shop, id, 100);
  const stock = (branch: string) => window.inventoryEngine.getStockBalance(shop, id, branch).currentStock;
  // All 100 pieces lie in the main branch, and the shop's own shelf shows the same number.
  expect([stock(`br_main_${shop}`), window.onShelf(shop, id)]).toEqual([100, 100]);

  const transferId = ask(window, shop, `br_main_${shop}`, `br_south_${shop}`, id, 20);
  // Approval cannot be skipped, and the refusal names the state the transfer is in.
  expect(await window.branchEngine.dispatchStockTransfer(shop, transferId)).toMatchObject({
    error: "Transfer must be in APPROVED state to dispatch. Current: REQUESTED",
  });
  await window.branchEngine.approveStockTransfer(shop, transferId);
  await window.branchEngine.dispatchStockTransfer(shop, transferId);
  await window.branchEngine.receiveStockTransfer(shop, transferId);
  // Twenty pieces moved: the main branch falls from 100 to 80 and the south branch rises to 20.
  // The shelf follows the main branch, not the sum of both.
  expect([stock(`br_main_${shop}`), stock(`br_south_${shop}`), window.onShelf(shop, id)]).toEqual([80, 20, 80]);
  expect(window.branchEngine.getBranchPerformanceSummaries(shop)[1]?.stockValue).toBe(2000);
});

/**
 * The step that moves a transfer on from each state. A state that is not listed has no next step.
 */
const nextStep = {
  REQUESTED: "approveStockTransfer",
  APPROVED: "dispatchStockTransfer",
  IN_TRANSIT: "receiveStockTransfer",
} as const;
const steps = Object.values(nextStep);

// The seed drives every random choice below and stands in the test's name, so the choices of a
// failing run can be drawn again.
test.each(seedsOf(3))("no piece is lost or made on its way, whoever sends it (SEED=%i)", async (seed) => {
  const { upTo, pick } = diceOf(seed);
  const shop = `shop_${seed}`;
  const windows = [await openWindow()];
  const [first] = windows as [Window];
  first.branchEngine.createBranch({
    businessId: shop,
    branchCode: "N",
    name: "North",
    type: "BRANCH",
    city: "Pune",
  });
  const places = first.branchEngine.listBranches(shop).map(({ branchId }) => branchId);
  const goods = ["pen", "atta"];
  // Each product starts with 500 pieces, the total that must come out again at the end.
  for (const productId of goods) buy(first, shop, productId, 500);
  // The second window is opened only after the purchases are saved, or it would start without
  // them.
  await first.whenSaved();
  windows.push(await openWindow());

  for (let round = 0; round < 14; round++) {
    const window = pick(windows)!;
    // Decides the round: 0 to 2 requests a transfer, 3 reopens a window, and anything higher
    // presses a step. A 4 also makes every write fail during that step.
    const chance = upTo(9);
    if (chance < 3) {
      const from = pick(places)!;
      // The source is left out, so a transfer never leads back to its own branch.
      const to = pick(places.filter((place) => place !== from))!;
      ask(window, shop, from, to, pick(goods)!, 1 + upTo(40));
      await window.whenSaved();
    } else if (chance === 3) {
      // One of the two windows is replaced by a new one, which must carry on from what was saved.
      windows[upTo(1)] = await openWindow();
    } else {
      const { transferId, status = "" } = pick(window.branchEngine.listStockTransfers(shop)) ?? {};
      // With no transfer requested yet there is nothing to press, and the round is skipped.
      if (!transferId) continue;
      // The spy alone still lets writes through; only the replacement below makes them fail like a
      // full disk.
      const full = vi.spyOn(IDBObjectStore.prototype, "put");
      if (chance === 4)
        full.mockImplementation(() => {
          throw new DOMException("full", "QuotaExceededError");
        });
      // Usually the step that fits the state is taken. Now and then, and whenever the state has no
      // next step, any of the three is pressed, so that steps out of order are tried as well.
      const step = upTo(4) > 0 && status in nextStep ? nextStep[status as keyof typeof nextStep] : pick(steps)!;
      // Both windows press at once, and so does whoever presses twice.
      await Promise.all([...windows, window].map(({ branchEngine }) => branchEngine[step](shop, transferId)));
      // Writing has to work again before the wait below, since each window must first get rid of
      // its saving trouble.
      full.mockRestore();
      for (const each of windows) await eventually(() => expect(each.savingTrouble()).toBeNull());
    }
    await Promise.all(windows.map(({ whenSaved }) => whenSaved()));
  }

  // A window that took no part knows only what was stored, so it shows whether the saved books
  // agree with those in the two working windows.
  const reopened = await openWindow();
  for (const window of [...windows, reopened]) {
    // Windows may learn of each other's changes a little later, so the count is repeated until it
    // holds.
    await eventually(() => {
      for (const productId of goods) {
        // Dispatched goods have left one branch and not yet reached the other, so they are counted
        // from the transfers: with 20 on the road, 480 must lie in the branches.
        const onTheRoad = window.branchEngine
          .listStockTransfers(shop)
          .filter(({ status }) => status === "IN_TRANSIT")
          .flatMap(({ items }) => items.filter((item) => item.productId === productId))
          .reduce((sum, item) => sum + item.quantityDispatched, 0);
        const lying = places.map(
          (place) => window.inventoryEngine.getStockBalance(shop, productId, place).currentStock,
        );
        // A right total could still hide a wrong balance, so each branch's balance is verified as
        // well.
        const checks = places.map((place) => window.inventoryEngine.verifyStockBalance(shop, productId, place).matches);
        expect(onTheRoad + lying.reduce((sum, pieces) => sum + pieces, 0)).toBe(500);
        expect(checks).not.toContain(false);
      }
    });
  }
});
