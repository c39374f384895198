/** Whatever a shop buys, pays, returns, voids and corrects: every book agrees with a count of its own, to the paisa. */
import { expect, test } from "vitest";
import { newId } from "../../shared/ids.ts";
import { financialEngine } from "../../utils/financialEngine/index.ts";
import { productCatalogEngine as catalog } from "../../utils/productCatalogEngine/index.ts";
import { inventoryEngine as stock } from "../inventory/index.ts";
import { supplierEngine as suppliers } from "../suppliers/index.ts";
import { type PurchaseDraft, purchaseEngine as purchases, purchaseReturnEngine as returns } from "./index.ts";

const seeds = process.env.SEED ? [Number(process.env.SEED)] : [11, 12, 13, 14];

/** Whole paise and thousandths of a unit; no amount here ever was a fraction. */
const rounded = (above: bigint, below: bigint): bigint => (2n * above + below) / (2n * below);
const paise = (rupees: number): bigint => BigInt(Math.round(rupees * 100));
const least = (a: bigint, b: bigint): bigint => (a < b ? a : b);
const milli = (quantity: number): bigint => BigInt(Math.round(quantity * 1000));

interface Line {
  quantity: bigint;
  cost: bigint;
  percentOff: bigint;
  rate: bigint;
}

const lineNet = ({ quantity, cost, percentOff }: Line, of = quantity) => {
  const gross = rounded(quantity * cost, 1000n);
  const off = rounded(gross * percentOff, 100n);
  return rounded(of * cost, 1000n) - rounded(off * of, quantity);
};
const taxOn = (net: bigint, rate: bigint) => 2n * rounded(net * rate, 200n);
const toRupee = (exact: bigint) => rounded(exact, 100n) * 100n;

test.each(seeds)("random days of buying end in books that agree (SEED=%d)", (seed) => {
  let state = seed;
  const random = () => {
    state = (state * 1103515245 + 12345) % 2147483648;
    return state / 2147483648;
  };
  const upTo = (most: number) => 1 + Math.floor(random() * most);
  const oneOf = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)]!;

  const shop = newId("agree");
  const owner = { userId: "u1", userName: "Asha", role: "OWNER" };
  const person = { id: "u1", name: "Asha" };
  const supplierIds = ["9811111111", "9822222222"].map((mobile) => {
    const outcome = suppliers.createSupplier(shop, person, { name: `Trader ${mobile}`, mobile });
    return outcome.success ? outcome.supplier.id : "";
  });
  const goods = ["unit_pcs", "unit_kg", "unit_pcs"].map((unitId, at) => {
    const taxConfig = { taxType: "TAXABLE", gstRate: 18 } as const;
    const input = { name: `Item ${at}`, categoryId: "c", unitId, purchasePrice: 50, sellingPrice: 90, taxConfig };
    const outcome = catalog.createProduct(shop, input, person);
    return outcome.success ? outcome.product : undefined!;
  });

  const counted = {
    stock: new Map(goods.map(({ id }) => [id, 0n])),
    cost: new Map(goods.map(({ id }) => [id, 5000n])),
    owed: new Map(supplierIds.map((id) => [id, 0n])),
    open: new Map<string, bigint>(),
    credits: new Map<string, { purchaseId: string; amount: bigint }>(),
    paidOut: 0n,
    lines: new Map<string, Line[]>(),
    orderOff: new Map<string, [off: bigint, net: bigint]>(),
  };
  const add = (map: Map<string, bigint>, key: string, change: bigint) => map.set(key, (map.get(key) ?? 0n) + change);

  const booksNow = () => [
    stock.getStockMovements(shop),
    stock.getStockBalances(shop),
    catalog.exportCatalogSnapshot(shop).products,
    supplierIds.map((id) => suppliers.getSupplierLedger(shop, id)),
    supplierIds.map((id) => suppliers.calculateSupplierLedgerBalance(shop, id)),
    financialEngine.getOutboxEvents(shop),
    purchases.listPurchaseInvoices(shop),
    purchases.getPurchasePayments(shop),
    purchases.listCompletedPurchases(shop),
    supplierIds.map((id) => returns.listSupplierCredits(shop, id)),
  ];

  const buy = () => {
    const supplierId = oneOf(supplierIds);
    const chosen = Array.from({ length: upTo(3) }, () => oneOf(goods));
    const items = chosen.map((product) => ({
      productId: product.id,
      quantity: product.allowDecimalQty ? upTo(20000) / 1000 : upTo(20),
      unitCost: upTo(30000) / 100,
      discountType: "PERCENTAGE" as const,
      discountValue: oneOf([0, 5, 10]),
      taxRate: oneOf([0, 5, 12, 18]),
    }));
    const outcome = purchases.createPurchaseDraft(
      shop,
      { supplierId, items, orderDiscountValue: oneOf([0, 0, 25]), paymentTerms: "PARTIAL", paidAmount: upTo(2000) },
      owner,
    );
    if (!outcome.success) throw new Error(outcome.message);
    const { draft } = outcome;
    if (random() < 0.4) {
      const before = booksNow();
      const forceFailAtStage = oneOf(["INVOICE", "INVENTORY", "LEDGER", "PAYMENT", "OUTBOX"] as const);
      expect(purchases.finalizePurchase({ businessId: shop, purchaseId: draft.id, forceFailAtStage }).success).toBe(
        false,
      );
      expect(booksNow()).toEqual(before);
    }
    const done = purchases.finalizePurchase({ businessId: shop, purchaseId: draft.id });
    if (!done.success) throw new Error(done.error);

    const lines = items.map((item) => ({
      quantity: milli(item.quantity),
      cost: paise(item.unitCost),
      percentOff: BigInt(item.discountValue),
      rate: BigInt(item.taxRate),
    }));
    const nets = lines.map((line) => lineNet(line));
    const net = nets.reduce((sum, amount) => sum + amount, 0n);
    const off = least(paise(draft.orderDiscountValue), net);
    const total = toRupee(net - off + lines.reduce((sum, line, at) => sum + taxOn(nets[at]!, line.rate), 0n));
    const paid = paise(draft.paidAmount);
    expect(paise(done.purchase.grandTotal)).toBe(total);
    counted.lines.set(draft.id, lines);
    counted.orderOff.set(draft.id, [off, net]);
    counted.open.set(draft.id, total - paid);
    counted.paidOut += paid;
    add(counted.owed, supplierId, total - paid);
    chosen.forEach(({ id }, at) => {
      const before = counted.stock.get(id)!;
      const onHand = before > 0n ? before : 0n;
      const { quantity } = lines[at]!;
      const worth = onHand * counted.cost.get(id)! * net + nets[at]! * (net - off) * 1000n;
      if (net > 0n) counted.cost.set(id, rounded(worth, net * (onHand + quantity)));
      counted.stock.set(id, before + quantity);
    });
  };

  const sendBack = () => {
    const purchase: PurchaseDraft | undefined = oneOf(purchases.listCompletedPurchases(shop));
    if (!purchase) return;
    const at = Math.floor(random() * purchase.items.length);
    const item = purchase.items[at]!;
    const returnQuantity = item.allowDecimal ? upTo(Math.round(item.quantity * 1000)) / 1000 : upTo(item.quantity);
    const outcome = returns.createPurchaseReturnDraft(
      shop,
      {
        originalPurchaseId: purchase.id,
        reason: "DAMAGED",
        items: [{ originalPurchaseItemId: item.id, returnQuantity }],
      },
      owner,
    );
    if (!outcome.success) return;
    const { id: returnId } = outcome.purchaseReturn;
    const before = booksNow();
    const stage = oneOf([undefined, undefined, "INVENTORY", "LEDGER", "PAYABLE", "OUTBOX"] as const);
    const done = returns.finalizePurchaseReturn({ businessId: shop, returnId, forceFailAtStage: stage });
    if (!done.success) {
      expect(booksNow()).toEqual(before);
      return;
    }
    const line = counted.lines.get(purchase.id)![at]!;
    const [off, wholeNet] = counted.orderOff.get(purchase.id)!;
    const net = lineNet(line, milli(returnQuantity));
    const share = wholeNet > 0n ? rounded(off * net, wholeNet) : 0n;
    const total = toRupee(net - share + taxOn(net, line.rate));
    expect(paise(done.purchaseReturn.grandTotal)).toBe(total);
    const open = counted.open.get(purchase.id)!;
    const settled = least(open, total);
    counted.open.set(purchase.id, open - settled);
    if (total > settled) counted.credits.set(returnId, { purchaseId: purchase.id, amount: total - settled });
    add(counted.owed, purchase.supplier.supplierId, -total);
    add(counted.stock, item.productId, -milli(returnQuantity));
  };

  const voidOne = () => {
    const { returns: done } = returns.queryPurchaseReturns({ businessId: shop, status: "COMPLETED", limit: 100 });
    const found = oneOf(done);
    if (!found) return;
    expect(returns.voidPurchaseReturn(shop, found.id, owner)).toMatchObject({ success: true });
    const total = paise(found.grandTotal);
    add(counted.open, found.originalPurchaseId, total - (counted.credits.get(found.id)?.amount ?? 0n));
    counted.credits.delete(found.id);
    add(counted.owed, found.supplierId, total);
    for (const { productId, returnQuantity } of found.items) add(counted.stock, productId, milli(returnQuantity));
  };

  const correct = () => {
    const { id, name, sku, allowDecimalQty } = oneOf(goods);
    const quantity = allowDecimalQty ? upTo(5000) / 1000 : upTo(5);
    const adjustmentType = oneOf(["INCREASE", "DECREASE"] as const);
    const outcome = stock.createStockAdjustment({
      businessId: shop,
      productId: id,
      productName: name,
      productSku: sku,
      adjustmentType,
      quantity,
      unitCost: 10,
      reason: "PHYSICAL_COUNT",
      notes: "",
      createdByUserId: "u1",
      createdByUserName: "Asha",
    });
    const isPossible = adjustmentType === "INCREASE" || counted.stock.get(id)! >= milli(quantity);
    expect(outcome.success).toBe(isPossible);
    if (!outcome.success) return;
    const change = adjustmentType === "INCREASE" ? milli(quantity) : -milli(quantity);
    add(counted.stock, id, change);
    if (random() < 0.5) return;
    const { movement } = outcome;
    expect(stock.reverseStockMovement(shop, movement.id, "Typing", "u1", "Asha").success).toBe(true);
    add(counted.stock, id, -change);
  };

  for (let step = 0; step < 80; step++) {
    oneOf([buy, buy, sendBack, sendBack, voidOne, correct])();
    for (const { id } of goods) {
      expect(milli(stock.getStockBalance(shop, id).currentStock)).toBe(counted.stock.get(id));
      expect(paise(catalog.getProductById(shop, id)!.purchasePrice)).toBe(counted.cost.get(id));
    }
    for (const id of supplierIds) {
      const balance = suppliers.calculateSupplierLedgerBalance(shop, id).netOutstanding;
      expect(paise(balance)).toBe(counted.owed.get(id));
    }
  }
  for (const [id, open] of counted.open) {
    expect(paise(purchases.getPurchaseDraft(shop, id)!.outstandingAmount)).toBe(open);
  }
  const credits = supplierIds.flatMap((id) => returns.listSupplierCredits(shop, id));
  const due = credits.filter(({ status }) => status === "CREDIT_DUE");
  expect(new Map(due.map(({ purchaseReturnId, amount }) => [purchaseReturnId, paise(amount)]))).toEqual(
    new Map([...counted.credits].map(([id, { amount }]) => [id, amount])),
  );
  expect(purchases.getPurchasePayments(shop).reduce((sum, { amount }) => sum + paise(amount), 0n)).toBe(
    counted.paidOut,
  );
  for (const { id } of goods) expect(stock.verifyStockBalance(shop, id).matches).toBe(true);
});
