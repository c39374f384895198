/** Whatever a week brings, in whichever book it is written: every screen says what a notebook beside the till says. */
import { afterEach, expect, test, vi } from "vitest";
import { nowIso, setClock } from "../../shared/clock.ts";
import { readCsv } from "../../shared/csv.ts";
import { addDays, todayKey, toLocalDateKey } from "../../shared/days.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { diceOf, seedsOf } from "../../shared/testDice.ts";
import { DukanStoreEngine as counter, type QuickBill } from "../../utils/dukanStoreEngine/index.ts";
import { financialEngine, moveMoney } from "../../utils/financialEngine/index.ts";
import { RestaurantOmniEngine as restaurant } from "../../utils/restaurantOmniEngine/index.ts";
import { line } from "../../utils/restaurantOmniEngine/testRestaurant.ts";
import { expenseEngine } from "../expenses/index.ts";
import { getProfitAndLossStatement } from "../profit/index.ts";
import { buildExpenseReport, buildSalesReport } from "../reports/index.ts";
import { resolveReportPeriod } from "../reports/periods.ts";
import { beginOneAccount } from "./money.ts";
import {
  holdParty,
  type PartiesSold,
  payInstalment,
  sellByInvoice,
  sellOnline,
  voidInvoice,
} from "./testBackOffice.ts";
import { openTills } from "./testTills.ts";

afterEach(() => {
  setClock();
  vi.unstubAllGlobals();
});

test("what the back office paid before the books were joined never leaves the drawer", () => {
  const shop = "account-older";
  const pay = (amount: number) =>
    financialEngine.appendFinancialMovements(shop, [
      {
        id: `fin_mvt_exp_${amount}`,
        businessId: shop,
        accountType: "CASH",
        direction: "OUT",
        amount,
        reference: "",
        description: "",
        createdAt: nowIso(),
        createdByUserId: "u1",
        createdByUserName: "",
      },
    ]);
  setClock(Date.UTC(2026, 10, 8));
  pay(900);
  expect(counter.getSummary(shop).netCashBalance).toBe(0);
  setClock(Date.UTC(2026, 10, 9));
  beginOneAccount(shop);
  setClock(Date.UTC(2026, 10, 10));
  beginOneAccount(shop);
  pay(70);
  expect(counter.getSummary(shop).netCashBalance).toBe(-70);
});

test("a till whose clock ran ahead when it was first opened forgets no money", () => {
  const shop = "account-clock";
  setClock(Date.UTC(2026, 10, 9, 12));
  beginOneAccount(shop);
  setClock(Date.UTC(2026, 10, 9, 11));
  const paid = { purpose: "Instalment", amount: 30, method: "CASH", paymentId: "p1", partyName: "Ravi" } as const;
  moveMoney(shop, { ...paid, actor: owner });
  expect(counter.getSummary(shop).netCashBalance).toBe(30);
});

test("what the back office takes after a clearance lies in the drawer, though a wrong clock had dated cash a month ahead", () => {
  const shop = "account-cleared";
  const on = (month: number, day: number) => setClock(Date.UTC(2026, month, day));
  const drawer = () => counter.getSummary(shop).netCashBalance;
  const take = (amount: number) => {
    const of = { purpose: "Instalment", method: "CASH", paymentId: `p${amount}`, partyName: "Ravi" } as const;
    moveMoney(shop, { ...of, amount, actor: owner });
  };
  const clear = () => counter.clearGallaWithPin(shop, "4321");
  beginOneAccount(shop);
  counter.setAdminSecurityPin(shop, "4321");
  on(11, 9);
  counter.addGallaMoneyIn(100, "Khulla", "Asha", shop);
  take(30);
  on(10, 9);
  expect([drawer(), clear().clearedAmount, drawer()]).toEqual([130, 130, 0]);
  on(10, 10);
  take(50);
  expect([drawer(), clear().clearedAmount, drawer()]).toEqual([50, 50, 0]);
});

const owner = { id: "u1", name: "Asha", role: "OWNER" };
const buyer = { userId: "u1", userName: "Asha", role: "OWNER" };

interface Day {
  bills: number;
  sales: number;
  gst: number;
  /** Of the sales, what bore no GST. */
  exempt: number;
  cost: number;
  /** Sold, less what came back. */
  pieces: number;
  running: number;
  /** By instalments: interest and fees. */
  earned: number;
  cash: number;
  upi: number;
  /** When the drawer was emptied. */
  takenHome: number;
}
const blankDay = (): Day => ({
  bills: 0,
  sales: 0,
  gst: 0,
  exempt: 0,
  cost: 0,
  pieces: 0,
  running: 0,
  earned: 0,
  cash: 0,
  upi: 0,
  takenHome: 0,
});

/** The notebook beside the till. */
const blankNotes = () => ({
  days: {} as Record<string, Day>,
  drawer: 0,
  evenings: {} as Record<string, number>,
  /** Ids of what stood in the drawer when it was emptied. */
  cleared: new Set<string>(),
  goods: {} as Record<string, { pieces: number; cost: number }>,
  owes: { Ravi: 0, Meena: 0 } as Record<string, number>,
  owed: 0,
  purchases: [] as { id: string; name: string; unitCost: number; left: number }[],
  sold: new Map<string, { day: string; sums: Day; lines: [string, number][]; credit: [string, number] }>(),
  petty: new Map<string, number>(),
  bought: new Map<string, { pieces: number; sum: number }>(),
  vouchers: [] as { id: string; sum: number }[],
  invoices: [] as string[],
  /** Posted on credit, what is still due of each, and what was paid. */
  rents: [] as { id: string; left: number; CASH: number; UPI: number }[],
});

test.each(seedsOf(6))("a week (SEED=%i)", async (seed) => {
  const dice = diceOf(seed);
  const { upTo, pick } = dice;
  const shop = `account-${seed}`;
  let now = new Date(2026, 10, 9, 8).getTime();
  const clock = () => now++;
  setClock(clock);
  const amount = () => 1 + upTo(900);
  const pc = await openTills(shop, clock);

  let notes = blankNotes();
  const today = () => (notes.days[todayKey()] ??= blankDay());
  const money = (purse: "CASH" | "UPI", sum: number, correctionOf = "") => {
    // Who puts a slip right after the drawer was emptied finds no cash there to change.
    if (purse === "CASH" && notes.cleared.has(correctionOf)) return;
    today()[purse === "CASH" ? "cash" : "upi"] += sum;
    if (purse === "CASH") notes.drawer += sum;
  };

  // A shop with both books: Atta was put on the shelf at the counter, Tel in the catalogue.
  pc.till.counter.joinBooks(shop);
  pc.till.counter.setAdminSecurityPin(shop, "4321");
  pc.till.counter.upsertStockItem(
    { id: "atta", name: "Atta", buyingRate: 30, sellingRate: 40, availableQty: 9000 },
    shop,
  );
  notes.goods.Atta = { pieces: 9000, cost: 30 };
  const tel = pc.till.catalog.createProduct(
    shop,
    { name: "Tel", categoryId: "c", unitId: "unit_pcs", sellingPrice: 150, taxConfig: { taxType: "TAX_EXEMPT" } },
    owner,
  );
  if (!tel.success) throw new Error(tel.error);
  notes.goods.Tel = { pieces: 0, cost: 0 };
  const productId: Record<string, string> = {
    Atta: pc.till.productOfItem(shop, pc.till.counter.getState(shop).stockOverrides.atta!, owner),
    Tel: tel.product.id,
  };
  const supplier = pc.till.supplierEngine.createSupplier(shop, owner, { name: "Gupta", mobile: "9000000009" });
  if (!supplier.success) throw new Error(supplier.error);
  const opening = {
    name: "Ravi",
    mobile: "9826012345",
    openingBalance: 700,
    openingBalanceType: "RECEIVABLE",
  } as const;
  const ravi = pc.till.customerEngine.createCustomer(shop, owner, opening);
  if (!ravi.success) throw new Error(JSON.stringify(ravi));
  notes.owes.Ravi = 700;

  const buy = (name: string, quantity: number, unitCost: number, method: "CASH" | "UPI" | "CREDIT") => {
    const total = quantity * unitCost;
    const paidAmount = method === "CREDIT" ? 0 : total;
    const items = [{ productId: productId[name]!, quantity, unitCost, taxRate: 0 }];
    const paymentTerms = method === "CREDIT" ? "CREDIT" : "CASH";
    const input = { supplierId: supplier.supplier.id, items, paymentTerms, paidAmount } as const;
    const draft = pc.till.purchaseEngine.createPurchaseDraft(shop, input, buyer);
    if (!draft.success) throw new Error(draft.message);
    const payments = method === "CREDIT" ? [] : [{ method, amount: total }];
    const done = pc.till.purchaseEngine.finalizePurchase({ businessId: shop, purchaseId: draft.draft.id, payments });
    if (!done.success) throw new Error(done.error);
    const known = notes.goods[name]!;
    known.cost = roundPaise((known.pieces * known.cost + total) / (known.pieces + quantity));
    known.pieces += quantity;
    notes.purchases.push({ id: draft.draft.id, name, unitCost, left: quantity });
    if (method === "CREDIT") notes.owed += total;
    else money(method, -total);
  };
  buy("Tel", 9000, 100, "CREDIT");

  /** Purchases hold in a test of their own what the rest costs then; here all books must say the same. */
  const gone = (name: string, pieces: number) => {
    const known = notes.goods[name]!;
    const atCounter = Object.values(pc.till.counter.getState(shop).stockOverrides).find((item) => item.name === name);
    known.cost = atCounter!.buyingRate;
    known.pieces -= pieces;
  };

  const count = (id: string, sign: 1 | -1, correctionOf = "") => {
    const { sums, lines, credit, day } = notes.sold.get(id)!;
    const on = today();
    for (const field of ["sales", "gst", "cost"] as const) on[field] += sign * sums[field];
    if (!sums.gst) on.exempt += sign * sums.sales;
    if (day === todayKey()) on.bills += sign;
    money("CASH", sign * sums.cash, correctionOf);
    money("UPI", sign * sums.upi);
    for (const [name, quantity] of lines) {
      on.pieces += sign * quantity;
      notes.goods[name]!.pieces -= sign * quantity;
    }
    notes.owes[credit[0]]! += sign * credit[1];
  };
  const sell = () => {
    const lines = ["Atta", "Tel"].slice(upTo(1)).map((name): [string, number] => [name, 1 + upTo(5)]);
    const items = lines.map(([name, quantity]) => ({
      id: name === "Atta" ? "atta" : productId.Tel!,
      name,
      quantity,
      price: name === "Atta" ? 40 : 150,
    }));
    const subTotal = items.reduce((sum, { price, quantity }) => sum + price * quantity, 0);
    const gstTotal = upTo(1) * roundPaise(subTotal * 0.05);
    const grandTotal = roundPaise(subTotal + gstTotal);
    const [cash, upi, credit] = pick([
      [grandTotal, 0, 0],
      [0, grandTotal, 0],
      [0, 0, grandTotal],
      [20, 10, roundPaise(grandTotal - 30)],
    ])!;
    const [customerName, customerPhone] = pick([["Ravi", "9826012345"] as const, ["Meena", "9826012346"] as const])!;
    const paid = { paymentMode: "SPLIT" as const, cashPaid: cash!, upiPaid: upi!, udhaarAmount: credit! };
    const totals = { subTotal, gstTotal, grandTotal, isGstBill: gstTotal > 0 };
    const bill: QuickBill = pc.till.counter.addQuickBill(
      { customerName, customerPhone, items, ...totals, ...paid },
      shop,
    );
    const cost = roundPaise(lines.reduce((sum, [name, quantity]) => sum + notes.goods[name]!.cost * quantity, 0));
    const sums = { ...blankDay(), sales: grandTotal, gst: gstTotal, cost, cash: cash!, upi: upi! };
    notes.sold.set(bill.id, { day: todayKey(), sums, lines, credit: [customerName, credit!] });
    count(bill.id, 1);
  };
  const buyAtta = (quantity: number, purchaseAmount: number): string => {
    const what = { supplierName: "Gupta", supplierMobile: "9000000009", category: "Kirana", itemName: "Atta" };
    const [unit, size] = pick([["Pc", 1] as const, ["Dozen", 12] as const])!;
    const { purchase } = pc.till.vendors.addPurchaseEntry(shop, { ...what, quantity, unit, purchaseAmount });
    const pieces = quantity * size;
    notes.bought.set(purchase.id, { pieces, sum: purchaseAmount });
    const known = notes.goods.Atta!;
    known.cost = roundPaise((known.pieces * known.cost + purchaseAmount) / (known.pieces + pieces));
    known.pieces += pieces;
    notes.owed += purchaseAmount;
    return purchase.id;
  };
  const categoryId = pc.till.expenseEngine.listExpenseCategories(shop)[0]!.id;
  const invoice = () => {
    const name = pick(["Atta", "Tel"])!;
    const quantity = 1 + upTo(4);
    const { id: customerId, name: customerName } = ravi.customer;
    const goods = { productId: productId[name]!, quantity, customerId, customerName };
    const sale = sellByInvoice(pc.till, shop, dice, goods);
    if (!sale) return;
    const { id, sales, gst, cash, upi, credit } = sale;
    const cost = roundPaise(notes.goods[name]!.cost * quantity);
    const sums = { ...blankDay(), sales, gst, cost, cash, upi };
    notes.sold.set(id, { day: todayKey(), sums, lines: [[name, quantity]], credit: ["Ravi", credit] });
    notes.invoices.push(id);
    count(id, 1);
  };
  const parties: PartiesSold = new Map();
  /** Party orders are in no backup: what they were paid and sold for outlives one that is put back, as they do. */
  let sinceCopy: (ReturnType<typeof holdParty> & { day: string })[] = [];
  const noteParty = ({ day, CASH, UPI, ...sold }: (typeof sinceCopy)[0]) => {
    notes.days[day] ??= blankDay();
    const on = notes.days[day];
    for (const figure of ["bills", "sales", "pieces", "cost"] as const) on[figure] += sold[figure];
    on.exempt += sold.sales;
    on.cash += CASH;
    on.upi += UPI;
    notes.drawer += CASH;
  };
  const deeds = [
    ...Array(12).fill(sell),
    ...Array(3).fill(invoice),
    () => {
      const [saleId] = notes.invoices.splice(upTo(3), 1);
      if (!saleId) return;
      voidInvoice(pc.till, shop, saleId);
      count(saleId, -1);
    },
    async () => {
      const { amount: sum, method, earned } = await payInstalment(pc.till, shop, dice);
      today().earned += earned;
      money(method, sum);
    },
    ...Array(3).fill(() => {
      const done = { ...holdParty(pc.till, shop, dice, false, parties), day: todayKey() };
      sinceCopy.push(done);
      noteParty(done);
    }),
    async () => {
      const { id, amount: sales, method, pieces } = await sellOnline(pc.till, shop, dice, productId.Tel!);
      if (!sales) return;
      const paid = { cash: method === "CASH" ? sales : 0, upi: method === "UPI" ? sales : 0 };
      const sums = { ...blankDay(), sales, cost: roundPaise(notes.goods.Tel!.cost * pieces), ...paid };
      notes.sold.set(id, { day: todayKey(), sums, lines: [["Tel", pieces]], credit: ["Ravi", 0] });
      count(id, 1);
    },
    () => {
      const sum = amount();
      const mode = pick(["GALLA", "UPI"] as const)!;
      const staffId =
        pc.till.payroll.getState(shop).staffList[0]?.id ??
        pc.till.payroll.upsertStaffMember(shop, { name: "Bittu" }).id;
      pc.till.payroll.recordSalaryPayment(shop, { staffId, amount: sum, mode });
      today().running += sum;
      money(mode === "UPI" ? "UPI" : "CASH", -sum);
    },
    () => {
      // The rent is due today, and paid in two parts.
      const sum = 100 + amount();
      const voucher = pc.till.expenseEngine.createExpenseDraft(shop, buyer, {
        title: "Kiraya",
        categoryId,
        expenseDate: todayKey(),
        grossAmount: sum,
        taxRate: 0,
        isTaxExempt: true,
        paymentMethod: "CREDIT",
        paidAmount: 0,
      });
      if (!voucher.success) throw new Error(voucher.error);
      const { id: expenseId } = voucher.expense;
      const posted = pc.till.expenseEngine.finalizeExpense({
        businessId: shop,
        expenseId,
        payments: [],
        actorUserId: "u1",
      });
      if (!posted.success) throw new Error(posted.error);
      notes.rents.push({ id: expenseId, left: sum, CASH: 0, UPI: 0 });
      today().running += sum;
    },
    () => {
      const rent = pick(notes.rents.filter(({ left }) => left > 0));
      if (!rent) return;
      const part = 1 + upTo(rent.left - 1);
      const method = pick(["CASH", "UPI"] as const)!;
      const what = { businessId: shop, expenseId: rent.id, amount: part, method, actorUserId: "u1" };
      const paid = pc.till.expenseEngine.payExpenseDue(what);
      if (!paid.success) throw new Error(paid.error);
      rent.left -= part;
      rent[method] += part;
      money(method, -part);
    },
    () => {
      const [rent] = notes.rents.splice(upTo(5), 1);
      if (!rent) return;
      const done = pc.till.expenseEngine.voidExpense({ businessId: shop, expenseId: rent.id, reason: "galat" });
      if (!done.success) throw new Error(done.error);
      today().running -= rent.left + rent.CASH + rent.UPI;
      money("CASH", rent.CASH);
      money("UPI", rent.UPI);
    },
    () => {
      const bill = pick(pc.till.counter.getState(shop).bills);
      if (!bill) return;
      const isVoid = bill.approvalStatus === "REJECTED";
      if (isVoid) pc.till.counter.unvoidQuickBill(bill.id, "Owner", shop);
      else pc.till.counter.voidQuickBill(bill.id, "wapas", "Owner", shop);
      count(bill.id, isVoid ? 1 : -1);
    },
    () => {
      const bill = pick(pc.till.counter.getState(shop).bills);
      if (!bill) return;
      pc.till.counter.softDeleteQuickBill(bill.id, "Owner", shop);
      if (bill.approvalStatus !== "REJECTED") count(bill.id, -1, bill.id);
    },
    () => {
      const binned = pick(pc.till.counter.getRecycleBin(shop).filter(({ originalType }) => originalType === "BILL"));
      if (!binned) return;
      pc.till.counter.restoreFromRecycleBin(binned.id, shop);
      const { id, approvalStatus } = binned.payload as QuickBill;
      if (approvalStatus !== "REJECTED") count(id, 1, id);
    },
    () => {
      // The whole bill was paid by UPI after all.
      const bill = pick(
        pc.till.counter.getState(shop).bills.filter(({ approvalStatus }) => approvalStatus !== "REJECTED"),
      );
      if (!bill) return;
      pc.till.counter.updateQuickBill(bill.id, { paymentMode: "UPI" }, shop);
      count(bill.id, -1, bill.id);
      const known = notes.sold.get(bill.id)!;
      const sums = { ...known.sums, cash: 0, upi: known.sums.sales };
      notes.sold.set(bill.id, { ...known, sums, credit: [known.credit[0], 0] });
      count(bill.id, 1, bill.id);
    },
    () => {
      const sum = amount();
      notes.petty.set(pc.till.counter.addPettyExpense(sum, "CHAI_SAMOSA", "", "GALLAH", undefined, shop).id, sum);
      today().running += sum;
      money("CASH", -sum);
    },
    () => {
      const [id, sum] = pick([...notes.petty]) ?? [];
      if (!id || !sum) return;
      const next = amount();
      pc.till.counter.updatePettyExpense(id, { amount: next }, shop);
      notes.petty.set(id, next);
      today().running += next - sum;
      money("CASH", sum - next, id);
    },
    () => {
      const [id, sum] = pick([...notes.petty]) ?? [];
      if (!id || !sum) return;
      pc.till.counter.softDeletePettyExpense(id, "Owner", shop);
      notes.petty.delete(id);
      today().running -= sum;
      money("CASH", sum, id);
    },
    () => {
      const paid = pick(pc.till.counter.getState(shop).udhaarPayments);
      if (!paid) return;
      pc.till.counter.softDeleteUdhaarPayment(paid.id, "Owner", shop);
      notes.owes[paid.customerName]! += paid.amountPaid;
      money(paid.paymentMode as "CASH", -paid.amountPaid, paid.id);
    },
    () => void buyAtta(1 + upTo(30), 100 + amount()),
    () => {
      // A zero too many is found after the next customer.
      const { cost } = notes.goods.Atta!;
      const slip = buyAtta(50, 90_000);
      sell();
      pc.till.vendors.deletePurchaseEntry(shop, slip);
      const { pieces, sum } = notes.bought.get(slip)!;
      notes.bought.delete(slip);
      notes.goods.Atta = { pieces: notes.goods.Atta!.pieces - pieces, cost };
      notes.owed -= sum;
    },
    () => {
      // One piece comes back, also after the drawer was emptied, and however the bill was paid.
      const bill = pick(
        pc.till.counter
          .getState(shop)
          .bills.filter(
            ({ approvalStatus, isGstBill, items }) =>
              approvalStatus !== "REJECTED" && !isGstBill && items.length === 1 && items[0]!.quantity > 1,
          ),
      );
      if (!bill) return;
      const [line] = bill.items;
      const quantity = line!.quantity - 1;
      const left = pc.till.counter.updateQuickBill(bill.id, { items: [{ ...line!, quantity }] }, shop)!;
      count(bill.id, -1);
      const known = notes.sold.get(bill.id)!;
      const { grandTotal: sales, cashPaid: cash, upiPaid: upi } = left;
      const cost = roundPaise((known.sums.cost * quantity) / (quantity + 1));
      const credit: [string, number] = [known.credit[0], left.udhaarAmount];
      const sums = { ...known.sums, sales, cost, cash, upi };
      notes.sold.set(bill.id, { ...known, sums, lines: [[line!.name, quantity]], credit });
      count(bill.id, 1);
    },
    () => {
      const [id, purchase] = pick([...notes.bought]) ?? [];
      if (!id || !purchase) return;
      pc.till.vendors.deletePurchaseEntry(shop, id);
      notes.bought.delete(id);
      gone("Atta", purchase.pieces);
      notes.owed -= purchase.sum;
    },
    () => buy(pick(["Atta", "Tel"])!, 1 + upTo(40), 20 + upTo(90), pick(["CASH", "UPI", "CREDIT"] as const)!),
    () => {
      // Some pieces go back to the supplier, who then is owed less, or owes the shop.
      const from = pick(notes.purchases.filter(({ left }) => left > 0));
      if (!from) return;
      const returnQuantity = 1 + upTo(Math.min(from.left, 5) - 1);
      const originalPurchaseItemId = pc.till.purchaseEngine.getPurchaseDraft(shop, from.id)!.items[0]!.id;
      const items = [{ originalPurchaseItemId, returnQuantity }];
      const request = { originalPurchaseId: from.id, reason: "DAMAGED", items } as const;
      const drafted = pc.till.purchaseReturnEngine.createPurchaseReturnDraft(shop, request, buyer);
      if (!drafted.success) throw new Error(JSON.stringify(drafted));
      const returnId = drafted.purchaseReturn.id;
      const done = pc.till.purchaseReturnEngine.finalizePurchaseReturn({ businessId: shop, returnId });
      if (!done.success) throw new Error(JSON.stringify(done));
      from.left -= returnQuantity;
      gone(from.name, returnQuantity);
      notes.owed -= returnQuantity * from.unitCost;
    },
    () => {
      const sum = amount();
      const method = pick(["CASH", "UPI"] as const)!;
      const voucher = pc.till.expenseEngine.createExpenseDraft(shop, buyer, {
        title: "Bijli",
        categoryId,
        expenseDate: todayKey(),
        grossAmount: sum,
        taxRate: 0,
        isTaxExempt: true,
        paymentMethod: method,
      });
      if (!voucher.success) throw new Error(voucher.error);
      const { id: expenseId } = voucher.expense;
      const payments = [{ method, amount: sum }];
      const posted = pc.till.expenseEngine.finalizeExpense({
        businessId: shop,
        expenseId,
        payments,
        actorUserId: "u1",
      });
      if (!posted.success) throw new Error(posted.error);
      notes.vouchers.push({ id: expenseId, sum });
      today().running += sum;
      money(method, -sum);
    },
    () => {
      const [voucher] = notes.vouchers.splice(upTo(3), 1);
      if (!voucher) return;
      const { paymentMethod } = pc.till.expenseEngine.getExpenseDraft(shop, voucher.id)!;
      const who = { actorUserId: "u1", actorUserName: "Asha", actorRole: "OWNER" };
      const done = pc.till.expenseEngine.voidExpense({
        businessId: shop,
        expenseId: voucher.id,
        reason: "galat",
        ...who,
      });
      if (!done.success) throw new Error(done.error);
      today().running -= voucher.sum;
      money(paymentMethod as "CASH", voucher.sum);
    },
    () => {
      // The quick kharcha of the expense screen stands in the drawer, with a voucher beside it.
      const sum = amount();
      const { id: drawerEntryId } = pc.till.counter.addPettyExpense(sum, "PACKING_MISC", "", "GALLAH", undefined, shop);
      const what = { title: "Chai", categoryId, expenseDate: todayKey(), method: "CASH" } as const;
      const refusal = pc.till.expenseEngine.bookDrawerVoucher(shop, buyer, { drawerEntryId, amount: sum, ...what });
      if (refusal) throw new Error(refusal);
      today().running += sum;
      money("CASH", -sum);
    },
    () => {
      const sum = amount();
      const mode = pick(["CASH", "UPI"] as const)!;
      const debtor = pick(pc.till.debtors(shop).filter(({ due }) => due > 0));
      if (!debtor) return;
      expect(pc.till.collectFrom(shop, debtor, sum, mode, owner).success).toBe(true);
      notes.owes[debtor.name]! -= sum;
      money(mode, sum);
    },
    () => {
      const collected = pick(pc.till.receivablesEngine.getPaymentCollections(shop));
      if (!collected) return;
      const undone = pc.till.receivablesEngine.reversePaymentCollection(shop, collected.id, "bounce", owner);
      if (!undone.success) throw new Error(undone.message);
      notes.owes[collected.customerName]! += collected.amount;
      money(collected.paymentMethod as "CASH", -collected.amount);
    },
    () => {
      const purchaseAmount = 500 + amount();
      const paid = amount();
      const what = { supplierName: "Gupta", supplierMobile: "9000000009", category: "Kirana", itemName: "Thaili" };
      pc.till.vendors.addPurchaseEntry(shop, { ...what, unit: "Kg", purchaseAmount, paidNowAmount: paid });
      notes.owed += purchaseAmount - paid;
      money("CASH", -paid);
    },
    () => {
      const sum = amount();
      const method = pick(["CASH", "UPI"] as const)!;
      expect(pc.till.payTo(shop, pc.till.creditors(shop)[0]!, { amount: sum, method }, owner).success).toBe(true);
      notes.owed -= sum;
      money(method, -sum);
    },
    () => {
      const sum = amount();
      pc.till.counter.addGallaMoneyIn(sum, "Chhutta", "Owner", shop);
      money("CASH", sum);
    },
    () => {
      if (upTo(3) === 0) emptyDrawer();
    },
  ];
  const emptyDrawer = () => {
    pc.till.counter.clearGallaWithPin(shop, "4321");
    today().takenHome += notes.drawer;
    notes.drawer = 0;
    const { expenses, udhaarPayments, recycleBin } = pc.till.counter.getState(shop);
    // Also what the other window has just sold.
    for (const id of notes.sold.keys()) notes.cleared.add(id);
    for (const { id } of [expenses, udhaarPayments].flat()) notes.cleared.add(id);
    for (const { originalId } of recycleBin) notes.cleared.add(originalId);
  };

  /** What a person finds who adds up a column of a list for a spreadsheet. */
  const inFile = (list: keyof typeof pc.till.shopLists) => {
    const [names = [], ...rows] = readCsv(pc.till.shopLists[list](shop));
    const cell = (row: readonly string[], name: string) => row[names.indexOf(name)] ?? "";
    return (amount: string, column = "", value = "") =>
      sumOf(
        rows.filter((row) => !column || cell(row, column) === value),
        (row) => Number(cell(row, amount)),
      );
  };

  const check = () => {
    const files = {
      sales: inFile("SALES"),
      expenses: inFile("EXPENSES"),
      products: inFile("PRODUCTS"),
      stock: inFile("INVENTORY"),
      customers: inFile("CUSTOMERS"),
      suppliers: inFile("SUPPLIERS"),
    };
    const on = (what: string) => `${what} (SEED=${seed}, ${todayKey()})`;
    const file = pc.till.buildBusinessDataset(shop);
    for (const [day, noted] of Object.entries(notes.days)) {
      const { sales, gst, cost, running, earned, cash, upi, bills } = noted;
      const said = [sales, gst].map(roundPaise);
      const profit = roundPaise(sales - gst + earned - cost - running);
      const board = pc.till.counter.getSummary(shop, day);
      expect([board.todaySales, board.invoiceCount], on(`dashboard of ${day}`)).toEqual([said[0], bills]);
      const paidBy =
        board.selectedCashSales + board.selectedUpiSales + board.selectedUdhaarSales + board.todayPaidAhead;
      expect(roundPaise(paidBy - board.todayPaidOtherwise), on(`strip of ${day}`)).toBe(board.billedSales);
      expect([board.selectedDateNetCash, board.selectedDateNetUpi], on(`purses of ${day}`)).toEqual(
        [cash, upi].map(roundPaise),
      );
      const spentThen = pc.till.spendingOf(shop).filter(({ createdAt }) => toLocalDateKey(createdAt) === day);
      expect(
        sumOf(spentThen, ({ amount }) => amount),
        on(`spending of ${day}`),
      ).toBe(board.todayExpenses);
      expect(
        sumOf(pc.till.runningCostsIn(shop, day, day), ({ amount }) => amount),
        on(`costs of ${day}`),
      ).toBe(running);
      const closing = pc.till.computeCounterClosingSummary(shop, day);
      expect(
        [closing.totalSales, closing.billsCount, closing.netCashInHand, closing.netUpiInBank, closing.netProfit],
        on(`closing of ${day}`),
      ).toEqual([roundPaise(sales), bills, roundPaise(cash), roundPaise(upi), profit]);
      const period = { businessId: shop, preset: "CUSTOM", startDate: day, endDate: day } as const;
      const soldThen = pc.till.buildSalesReport(period);
      const { summary, sold } = soldThen;
      expect([sold.amount, sold.cash, sold.upi, sold.credit], on(`own bills of ${day}`)).toEqual([
        roundPaise(board.todaySales + board.todayRefunds),
        board.selectedCashSales,
        board.selectedUpiSales,
        board.selectedUdhaarSales,
      ]);
      expect(pc.till.profitIn(shop, day, day), on(`profit's sales of ${day}`)).toMatchObject({
        billCount: bills,
        billedSales: sold.amount,
        givenBack: summary.givenBack,
      });
      expect(pc.toldOf(day).sales, on(`assistant's sales of ${day}`)).toBe(sold.amount);
      expect(
        sumOf(soldThen.byCustomer, ({ netSales }) => netSales),
        on(`customers of ${day}`),
      ).toBe(summary.netSales);
      const purses = [summary.cashSales, summary.upiSales, summary.cardSales, summary.bankSales];
      expect(sumOf(purses, Number), on(`purses of sales of ${day}`)).toBe(summary.paidAmount);
      expect(summary.creditSales, on(`credit of ${day}`)).toBe(summary.outstandingAmount);
      expect(
        sumOf(soldThen.byGstRate, ({ tax }) => tax),
        on(`GST rates of ${day}`),
      ).toBe(summary.taxAmount);
      expect(
        soldThen.byGstRate.map(({ gstRate }) => gstRate),
        on(`rates of ${day}`),
      ).not.toContain(undefined);
      expect([
        summary.totalQuantitySold,
        roundPaise(summary.taxableAmount + summary.taxAmount + summary.roundOff),
      ]).toEqual([noted.pieces, summary.netSales]);
      expect([summary.cashSales, summary.upiSales], on(`cash sales of ${day}`)).toEqual([
        roundPaise(closing.cashReceived - closing.refundsCash),
        roundPaise(closing.upiReceived - closing.refundsUpi),
      ]);
      expect([summary.netSales, summary.taxAmount, summary.invoiceCount], on(`sales of ${day}`)).toEqual([
        ...said,
        bills,
      ]);
      const { liquidity } = pc.till.buildDailySummaryReport(shop, day);
      const { totalCollectionsToday: came, totalDisbursementsToday: went, ownerPutIn, ownerTookOut } = liquidity;
      expect(roundPaise(came - went + ownerPutIn), on(`money of ${day}`)).toBe(roundPaise(cash + upi));
      expect(ownerTookOut, on(`taken home on ${day}`)).toBe(roundPaise(noted.takenHome));
      // The ledger adds up every movement anew.
      expect(liquidity.openingEstimatedCash, on(`morning of ${day}`)).toBe(
        pc.till.buildLedgerReport(period).openingBalance,
      );
      const statement = pc.till.getProfitAndLossStatement(period);
      expect(
        [statement.grossRevenue, statement.totalGstCollected, statement.totalCogs, statement.operatingProfit],
        on(`profit of ${day}`),
      ).toEqual([...said, roundPaise(cost), profit]);
      const drawer = roundPaise(notes.drawer);
      expect(pc.toldOf(day), on(`assistant of ${day}`)).toMatchObject({
        bills,
        running,
        profit,
        drawer,
      });
      const asked = resolveReportPeriod("CUSTOM", day, day);
      expect(pc.till.reconcileProfitAndLoss(shop, day, day).isReconciled, on(`books of ${day}`)).toBe(true);
      expect(pc.till.buildExpenseReport(period).summary.totalGrandTotal, on(`expenses of ${day}`)).toBe(running);
      const { outputGst, taxExemptSalesTotal } = pc.till.analyzeGst(shop, asked);
      expect([outputGst.total, taxExemptSalesTotal], on(`GST of ${day}`)).toEqual([said[1], roundPaise(noted.exempt)]);
      const trend = pc.till.analyzeSalesTrend(shop, asked, period);
      expect([trend.totalRevenue, trend.totalInvoices], on(`trend of ${day}`)).toEqual([said[0], bills]);
      const flow = pc.till.analyzeCashFlow(shop, asked);
      const paid = pc.till.buildPaymentReport(period).summary;
      const { inflowByMethod: received, outflowByMethod: spent } = paid;
      expect([received.cash - spent.cash, received.upi - spent.upi].map(roundPaise), on(`payments of ${day}`)).toEqual(
        [cash - noted.takenHome, upi].map(roundPaise),
      );
      expect(
        [
          paid.supplierPaymentsTotal,
          paid.expensePaymentsTotal,
          paid.posDirectCollectionsTotal,
          paid.customerCollectionsTotal,
        ],
        on(`payments of ${day} by what they were for`),
      ).toEqual([
        flow.supplierDisbursements,
        flow.expenseDisbursements,
        flow.posDirectCollections,
        flow.customerCollections,
      ]);
      expect(
        [board.selectedCashSales, board.selectedUpiSales, board.selectedUdhaarSales, board.todayUdhaarRecovered],
        on(`sales and udhaar of ${day}`),
      ).toEqual([closing.cashReceived, closing.upiReceived, closing.newUdhaarGiven, paid.customerCollectionsTotal]);
      expect(closing.udhaarRecovered, on(`udhaar back on ${day}`)).toBe(paid.customerCollectionsTotal);
      expect(closing.vendorPayoutsTotal, on(`paid to vendors on ${day}`)).toBe(paid.supplierPaymentsTotal);
      for (const [accountType, sum] of [["CASH", cash - noted.takenHome] as const, ["BANK", upi] as const]) {
        const { openingBalance, closingBalance } = pc.till.buildLedgerReport({ ...period, accountType });
        expect(roundPaise(closingBalance - openingBalance), on(`${accountType} book of ${day}`)).toBe(roundPaise(sum));
      }
      const exported = file.dailyPnl.find(({ date }) => date === day);
      if (exported) {
        const revenue = roundPaise(sales - gst + earned);
        expect(exported, on(`workbook's ${day}`)).toMatchObject({ billCount: bills, revenue, netProfit: profit });
      }
      const billed = sumOf(
        file.dailyBills.filter(({ date }) => date === day),
        ({ total }) => total,
      );
      expect(billed, on(`workbook's bills of ${day}`)).toBe(said[0]);
      expect(
        [
          files.sales("Net Amount", "Date", day),
          files.sales("Tax Amount", "Date", day),
          files.expenses("Grand Total", "Expense Date", day),
        ],
        on(`lists of ${day}`),
      ).toEqual([...said, running]);
    }
    expect(pc.till.counter.getSummary(shop).netCashBalance, on("drawer")).toBe(roundPaise(notes.drawer));
    notes.evenings[todayKey()] = roundPaise(notes.drawer);
    for (const [day, closing] of Object.entries(notes.evenings)) {
      const opening = notes.evenings[addDays(day, -1)] ?? 0;
      expect(pc.till.drawerOn(shop, day), on(`drawer of ${day}`)).toMatchObject({ opening, closing });
    }
    const inHand = pc.till.buildLedgerReport({ businessId: shop, preset: "THIS_MONTH", accountType: "CASH" });
    expect(inHand.closingBalance, on("cash in hand")).toBe(roundPaise(notes.drawer));
    const { stockList } = pc.till.buildInventoryReport({ businessId: shop });
    for (const [name, { pieces }] of Object.entries(notes.goods)) {
      expect([
        pc.till.onShelf(shop, productId[name]!),
        stockList.find((row) => row.productName === name)?.currentStock,
        files.products("Current Stock", "Name", name),
        files.stock("Current Stock", "Product ID", productId[name]),
        file.inventory.find(({ itemName }) => itemName === name)?.quantity,
      ]).toEqual([pieces, pieces, pieces, pieces, pieces]);
    }
    const moved = Object.values(notes.days).reduce((sum, { cash, upi, takenHome }) => sum + cash + upi - takenHome, 0);
    const ever = { businessId: shop, preset: "CUSTOM", startDate: "2026-01-01", endDate: "2026-12-31" } as const;
    const payments = pc.till.buildPaymentReport(ever);
    expect(payments.summary.netCashFlow, on("payments")).toBe(roundPaise(moved));
    const byUpi = payments.transactions.filter(
      ({ category, paymentMethod }) => category === "EXPENSE_PAYMENT" && paymentMethod === "UPI",
    );
    expect(pc.till.buildExpenseReport(ever).summary.upiExpenses, on("expenses by UPI")).toBe(
      sumOf(byUpi, ({ amount }) => amount),
    );
    const dues = Object.fromEntries(pc.till.debtors(shop).map(({ name, due }) => [name, due]));
    for (const [name, due] of Object.entries(notes.owes)) expect(dues[name] ?? 0, on(name)).toBe(roundPaise(due));
    expect(pc.till.creditors(shop).map(({ due }) => due)).toEqual([notes.owed]);
    const khatas = [
      ...pc.till.debtors(shop).map(({ id, due }) => [due, pc.till.khataLines(shop, id)] as const),
      ...pc.till.creditors(shop).map(({ id, due }) => [due, pc.till.supplierLines(shop, id)] as const),
    ];
    for (const [due, lines] of khatas) expect(lines.at(-1)?.runningBalance ?? 0, on("last line of a khata")).toBe(due);
    expect(
      pc.till.buildCustomerReport({ businessId: shop }).map((row) => row.outstandingBalance),
      on("customers"),
    ).toEqual(
      pc.till
        .debtors(shop)
        .map(({ due }) => due)
        .sort((a, b) => b - a),
    );
    for (const [name, due] of Object.entries(notes.owes)) {
      expect(files.customers("Total Receivable", "Name", name), on(`${name} in the list`)).toBe(
        Math.max(0, roundPaise(due)),
      );
    }
    const payable = Math.max(0, notes.owed);
    expect(files.suppliers("Total Payable"), on("list of suppliers")).toBe(payable);
    expect(
      [
        pc.till.buildPayablesAgingReport(shop).totalPayable,
        pc.till.payablesOfShop(shop).total,
        file.kpis.totalVendorDue,
      ],
      on("payables"),
    ).toEqual([payable, payable, payable]);
    const receivable = roundPaise(Object.values(notes.owes).reduce((sum, due) => sum + Math.max(0, due), 0));
    expect(
      [
        pc.till.duesOfShop(shop).total,
        pc.till.buildReceivablesAgingReport(shop).totalReceivable,
        pc.till.analyzeReceivables(shop).totalReceivables,
        file.kpis.totalUdhaariPending,
      ],
      on("receivables"),
    ).toEqual([receivable, receivable, receivable, receivable]);
    expect(pc.toldOf(todayKey()), on("assistant")).toMatchObject({ payable, receivable });
    const worth = pc.till.buildInventoryReport({ businessId: shop }).valuation.totalStockValuation;
    expect([pc.till.analyzeInventory(shop).inventory.totalStockValuation, file.kpis.totalStockValue]).toEqual([
      worth,
      worth,
    ]);
  };

  let putBack: ((isCounterFirst: boolean) => Promise<void>) | undefined;
  let copy = notes;
  let takenOn = todayKey();
  const incidents = [
    () => pc.goToOther(),
    () => pc.goToOther(),
    () => pc.atOnce(sell, sell, sell, emptyDrawer, sell),
    async () => {
      // A bill is voided in both windows: its money goes back once.
      const bill = pick(
        pc.till.counter.getState(shop).bills.filter(({ approvalStatus }) => approvalStatus !== "REJECTED"),
      );
      if (!bill) return;
      const voidIt = () => void pc.till.counter.voidQuickBill(bill.id, "wapas", "Owner", shop);
      await pc.atOnce(voidIt, voidIt);
      count(bill.id, -1);
    },
    () => pc.reload(upTo(1) === 0),
    () => pc.inPassing(sell),
    () => pc.whileFull(dice, sell, sell, emptyDrawer, sell, sell),
    () => pc.moveToNewPc(upTo(1) === 0),
    async () => {
      copy = structuredClone(notes);
      sinceCopy = [];
      takenOn = todayKey();
      putBack = await pc.backUp();
    },
    async () => {
      // What was done since the backup never was.
      if (!putBack) return;
      await putBack(upTo(1) === 0);
      notes = structuredClone(copy);
      for (let day = takenOn; day <= todayKey(); day = addDays(day, 1)) {
        for (const party of sinceCopy) if (party.day === day) noteParty(party);
        if (day < todayKey()) notes.evenings[day] = roundPaise(notes.drawer);
      }
    },
  ];

  for (let day = 9; day <= 15; day++) {
    now = Math.max(now, new Date(2026, 10, day, 8).getTime());
    for (let deed = 0; deed < 45; deed++) {
      if (upTo(9) === 0) await pick(incidents)!();
      else await pick(deeds)!();
      now += upTo(15) * 60_000;
    }
    expect(toLocalDateKey(now)).toBe(`2026-11-${String(day).padStart(2, "0")}`);
    check();
  }
});

test("a restaurant's evening stands in the reports, and its drawer's vouchers count once", () => {
  const shop = "account-tables";
  const table = restaurant.getTables(shop).find(({ slotType }) => slotType === "TABLE")!;
  const dish = { ...line("dal", 240), qty: 2, unitMakingCost: 90 };
  restaurant.settleTableBill(shop, table.id, "CASH", { pendingDraftItems: [dish] });
  const spent = { category: "SABZI_DAIRY", categoryLabel: "Sabzi", amount: 70, note: "", paymentMode: "CASH" } as const;
  const { id: drawerEntryId } = restaurant.addKitchenExpense(shop, spent);
  const categoryId = expenseEngine.listExpenseCategories(shop)[0]!.id;
  const what = { title: "Sabzi", categoryId, expenseDate: todayKey(), method: "CASH" } as const;
  expect(expenseEngine.bookDrawerVoucher(shop, buyer, { drawerEntryId, amount: 70, ...what })).toBeUndefined();
  const period = { businessId: shop, preset: "TODAY" } as const;
  expect(buildSalesReport(period).summary).toMatchObject({ invoiceCount: 1, netSales: 480, cashSales: 480 });
  expect(getProfitAndLossStatement(period)).toMatchObject({ netRevenue: 480, totalCogs: 180, operatingProfit: 230 });
  expect(restaurant.getProfitSummary(shop, "TODAY").netAsliMunafa).toBe(230);
  expect(buildExpenseReport(period).byCategory).toMatchObject([{ categoryId, expenseCount: 1, grandTotal: 70 }]);
});
