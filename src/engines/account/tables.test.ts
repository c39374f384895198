/** A restaurant's week, in whichever book it is written: every screen and the night report say what a notebook says. */
import { afterEach, expect, test, vi } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { addDays, todayKey } from "../../shared/days.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { diceOf, seedsOf } from "../../shared/testDice.ts";
import { line } from "../../utils/restaurantOmniEngine/testRestaurant.ts";
import { holdParty, type PartiesSold, sellByInvoice, sellOnline, voidInvoice } from "./testBackOffice.ts";
import { openTills } from "./testTills.ts";

afterEach(() => {
  setClock();
  vi.unstubAllGlobals();
});

const owner = { id: "u1", name: "Asha", role: "OWNER" };
const blankDay = () => ({
  ...{ bills: 0, sales: 0, gst: 0, cost: 0, running: 0, udhaar: 0, CASH: 0, UPI: 0, CARD: 0 },
  /** When the drawer was emptied. */
  takenHome: 0,
});
type Purse = "CASH" | "UPI" | "CARD";

test.each(seedsOf(6))("a restaurant's week (SEED=%i)", async (seed) => {
  const dice = diceOf(seed);
  const { upTo, pick } = dice;
  const shop = `tables-${seed}`;
  let now = new Date(2026, 10, 9, 8).getTime();
  const clock = () => now++;
  setClock(clock);
  const amount = () => 1 + upTo(900);

  const pc = await openTills(shop, clock, true);

  // The notebook.
  const days: Record<string, ReturnType<typeof blankDay>> = {};
  const today = () => (days[todayKey()] ??= blankDay());
  const add = (figure: keyof ReturnType<typeof blankDay>, sum: number) => {
    today()[figure] = roundPaise(today()[figure] + sum);
  };
  let drawer = 0;
  const evenings: Record<string, number> = {};
  const cleared = new Set<string>();
  const money = (purse: Purse, sum: number, correctionOf = "") => {
    // Who puts a slip right after the drawer was emptied finds no cash there to change.
    if (purse === "CASH" && cleared.has(correctionOf)) return;
    add(purse, sum);
    if (purse === "CASH") drawer = roundPaise(drawer + sum);
  };
  const owes: Record<string, number> = { Ravi: 0, Meena: 0 };
  /** Each vendor delivers to the menu's khata, to the stock room's, and on bills of the back office. */
  const owed: Record<string, number> = { Raju: 0, Gupta: 0 };
  const phones: Record<string, string> = { Ravi: "9826012345", Meena: "9826012346" };

  pc.till.counter.joinBooks(shop);
  pc.till.counter.setAdminSecurityPin(shop, "4321");
  const staffId = pc.till.payroll.upsertStaffMember(shop, { name: "Bittu" }).id;
  const categoryId = pc.till.expenseEngine.listExpenseCategories(shop)[0]!.id;

  interface Sold {
    day: string;
    sales: number;
    gst?: number;
    cost: number;
    /** The rest is on credit. */
    paid: Partial<Record<Purse, number>>;
    /** Nobody where a platform pays out. */
    who?: string;
  }
  const sold = new Map<string, Sold>();
  const count = (id: string, sign: 1 | -1, correctionOf = "") => {
    const { day, sales, gst = 0, cost, paid, who } = sold.get(id)!;
    add("sales", sign * sales);
    add("gst", sign * gst);
    add("cost", sign * cost);
    if (day === todayKey()) add("bills", sign);
    const parts = Object.entries(paid) as [Purse, number][];
    for (const [purse, part] of parts) money(purse, sign * part, correctionOf);
    if (!who) return;
    const credit = sign * (sales - sumOf(parts, ([, part]) => part));
    add("udhaar", credit);
    owes[who] = roundPaise(owes[who]! + credit);
  };
  const note = (id: string, what: Omit<Sold, "day">) => {
    sold.set(id, { day: todayKey(), ...what });
    count(id, 1);
  };
  const invoices: string[] = [];
  const parties: PartiesSold = new Map();
  const kharcha = new Map<string, number>();
  const vouchers: { id: string; sum: number }[] = [];
  const isStanding = ({ approvalStatus }: { approvalStatus?: string }) => approvalStatus !== "REJECTED";

  const serve = () => {
    const table = pick(pc.till.restaurant.getTables(shop).filter(({ slotType }) => slotType === "TABLE"))!;
    const mode = pick(["CASH", "UPI", "CARD", "UDHAAR"] as const)!;
    const who = pick(["Ravi", "Meena"])!;
    const price = 20 + amount();
    const qty = 1 + upTo(3);
    const order = { pendingDraftItems: [line("dal", price, qty)], customerName: who, customerPhone: phones[who] };
    const { id } = pc.till.restaurant.settleTableBill(shop, table.id, mode, order);
    note(id, { sales: price * qty, cost: 10 * qty, paid: mode === "UDHAAR" ? {} : { [mode]: price * qty }, who });
  };
  const sell = () => {
    const mode = pick(["CASH", "UPI", "UDHAAR"] as const)!;
    const who = pick(["Ravi", "Meena"])!;
    const price = amount();
    const items = [{ id: "pani", name: "Pani", quantity: 1, price, cost: 5 }];
    const totals = { subTotal: price, gstTotal: 0, grandTotal: price, isGstBill: false };
    const part = (purse: string) => (purse === mode ? price : 0);
    const paid = {
      paymentMode: mode,
      cashPaid: part("CASH"),
      upiPaid: part("UPI"),
      udhaarAmount: part("UDHAAR"),
    };
    const person = { customerName: who, customerPhone: phones[who]! };
    const { id } = pc.till.counter.addQuickBill({ ...person, items, ...totals, ...paid }, shop);
    note(id, { sales: price, cost: 5, paid: mode === "UDHAAR" ? {} : { [mode]: price }, who });
  };
  // The back office sells tiffins, to be taken home.
  const made = pc.till.catalog.createProduct(
    shop,
    {
      name: "Tiffin",
      categoryId: "c",
      unitId: "unit_pcs",
      purchasePrice: 60,
      sellingPrice: 150,
      taxConfig: { taxType: "TAX_EXEMPT" },
    },
    owner,
  );
  if (!made.success) throw new Error(made.error);
  const { id: productId, name: productName, sku: productSku } = made.product;
  pc.till.inventoryEngine.recordStockMovement({
    businessId: shop,
    productId,
    productName,
    productSku,
    quantity: 9000,
    movementType: "PURCHASE",
    direction: "IN",
    unitCode: "PCS",
    unitCost: 60,
    referenceType: "PURCHASE",
    referenceId: "p1",
    createdByUserId: "u1",
    createdByUserName: "Asha",
  });
  const ravi = pc.till.customerEngine.createCustomer(shop, owner, { name: "Ravi", mobile: phones.Ravi! });
  if (!ravi.success) throw new Error(JSON.stringify(ravi));
  const { id: customerId, name: customerName } = ravi.customer;

  const deeds = [
    ...Array(2).fill(() => {
      const quantity = 1 + upTo(4);
      const sale = sellByInvoice(pc.till, shop, dice, { productId, quantity, customerId, customerName });
      if (!sale) return;
      const { id, sales, gst, cash, upi } = sale;
      invoices.push(id);
      note(id, { sales, gst, cost: 60 * quantity, paid: { CASH: cash, UPI: upi }, who: "Ravi" });
    }),
    () => {
      const [saleId] = invoices.splice(upTo(3), 1);
      if (!saleId) return;
      voidInvoice(pc.till, shop, saleId);
      count(saleId, -1);
    },
    () => {
      const platform = pick(["ZOMATO", "SWIGGY"] as const)!;
      const price = 20 + amount();
      const paymentStatus = pick(["ONLINE_PAID", "COD"] as const);
      const order = { platform, paymentStatus, items: [line("dal", price, 1)] };
      note(pc.till.restaurant.recordOnlinePlatformOrder(shop, order).id, { sales: price, cost: 10, paid: {} });
    },
    async () => {
      const { id, amount: sales, method, pieces } = await sellOnline(pc.till, shop, dice, productId);
      if (sales) note(id, { sales, cost: 60 * pieces, paid: { [method]: sales } });
    },
    ...Array(8).fill(serve),
    ...Array(3).fill(sell),
    () => {
      const bill = pick(pc.till.restaurant.getBills(shop));
      if (!bill) return;
      const isVoid = !isStanding(bill);
      if (isVoid) pc.till.restaurant.approveBill(shop, bill.id);
      else pc.till.restaurant.rejectBill(shop, bill.id, "wapas");
      count(bill.id, isVoid ? 1 : -1);
    },
    () => {
      const bill = pick(pc.till.counter.getState(shop).bills);
      if (!bill || !isStanding(bill)) return;
      pc.till.counter.voidQuickBill(bill.id, "wapas", "Owner", shop);
      count(bill.id, -1);
    },
    () => {
      const bill = pick(pc.till.restaurant.getBills(shop));
      if (!bill) return;
      pc.till.restaurant.softDeleteBill(shop, bill.id);
      if (isStanding(bill)) count(bill.id, -1, bill.id);
    },
    () => {
      const binned = pick(pc.till.counter.getRecycleBin(shop).filter(({ originalId }) => sold.has(originalId)));
      if (!binned) return;
      pc.till.counter.restoreFromRecycleBin(binned.id, shop);
      if (isStanding(binned.payload as object)) count(binned.originalId, 1, binned.originalId);
    },
    () => {
      const sum = amount();
      const paymentMode = pick(["CASH", "UPI"] as const)!;
      const what = { category: "SABZI_DAIRY", categoryLabel: "Sabzi", amount: sum, note: "", paymentMode } as const;
      const { id } = pc.till.restaurant.addKitchenExpense(shop, what);
      if (paymentMode === "CASH") kharcha.set(id, sum);
      add("running", sum);
      money(paymentMode, -sum);
    },
    () => {
      const [id, sum] = pick([...kharcha]) ?? [];
      if (!id || !sum) return;
      pc.till.restaurant.softDeleteKitchenExpense(shop, id);
      kharcha.delete(id);
      add("running", -sum);
      money("CASH", sum, id);
    },
    () => {
      const sum = amount();
      pc.till.counter.addPettyExpense(sum, "CHAI_SAMOSA", "", "GALLAH", undefined, shop);
      add("running", sum);
      money("CASH", -sum);
    },
    () => {
      const sum = amount();
      const mode = pick(["GALLA", "UPI"] as const)!;
      pc.till.payroll.recordSalaryPayment(shop, { staffId, amount: sum, mode });
      add("running", sum);
      money(mode === "UPI" ? "UPI" : "CASH", -sum);
    },
    () => {
      const paid = amount();
      const paidNowMode = pick(["CASH", "UPI"] as const)!;
      const what = { supplierName: "Raju", category: "Sabji Wala", itemName: "Aloo", unit: "Kg", purchaseAmount: 950 };
      pc.till.vendors.addPurchaseEntry(shop, { ...what, paidNowAmount: paid, paidNowMode });
      owed.Raju! += 950 - paid;
      money(paidNowMode, -paid);
    },
    () => {
      const supplierName = pick(["Raju", "Gupta"])!;
      const rate = amount();
      const [paidAmount, paymentMode] = pick([
        [0, "CREDIT"] as const,
        [rate, "CASH"] as const,
        [rate, "UPI"] as const,
      ])!;
      const goods = { materialName: "Chawal", unit: "kg", quantity: 2, rate, supplierName };
      pc.till.buyForKitchen(shop, { ...goods, paidAmount, paymentMode });
      owed[supplierName]! += 2 * rate - paidAmount;
      if (paymentMode !== "CREDIT") money(paymentMode, -paidAmount);
    },
    () => {
      const sum = amount();
      const method = pick(["CASH", "UPI"] as const)!;
      const supplier = pick(pc.till.creditors(shop).filter(({ due }) => due > 0));
      if (!supplier) return;
      expect(pc.till.payTo(shop, supplier, { amount: sum, method }, owner).success).toBe(true);
      owed[supplier.name]! -= sum;
      money(method, -sum);
    },
    () => {
      const sum = amount();
      const method = pick(["CASH", "UPI"] as const)!;
      const by = { userId: "u1", userName: "Asha", role: "OWNER" };
      const what = { title: "Bijli", categoryId, expenseDate: todayKey(), grossAmount: sum, taxRate: 0 };
      const voucher = pc.till.expenseEngine.createExpenseDraft(shop, by, {
        ...what,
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
      vouchers.push({ id: expenseId, sum });
      add("running", sum);
      money(method, -sum);
    },
    () => {
      const [voucher] = vouchers.splice(upTo(3), 1);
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
      add("running", -voucher.sum);
      money(paymentMethod as "CASH", voucher.sum);
    },
    () => {
      const sum = amount();
      const mode = pick(["CASH", "UPI"] as const)!;
      const debtor = pick(pc.till.debtors(shop).filter(({ due }) => due > 0));
      if (!debtor) return;
      expect(pc.till.collectFrom(shop, debtor, sum, mode, owner).success).toBe(true);
      owes[debtor.name]! -= sum;
      money(mode, sum);
    },
    () => {
      // She shares his mobile, or has her own again. A book that knows only one of them takes both for that one.
      const books = [pc.till.counter.getState(shop).customers, pc.till.restaurant.getState(shop).khataCustomers];
      if (!books.every((accounts) => accounts.length === 2)) return;
      const meena = pc.till.debtors(shop).find(({ name }) => name === "Meena")!;
      phones.Meena = pick([phones.Ravi!, "9826012346"])!;
      expect(pc.till.changeCustomer(shop, owner, meena.id, { mobile: phones.Meena })).toMatchObject({ success: true });
    },
    ...Array(2).fill(() => {
      const { CASH, UPI, ...done } = holdParty(pc.till, shop, dice, true, parties, cleared);
      for (const figure of ["bills", "sales", "cost"] as const) add(figure, done[figure]);
      money("CASH", CASH);
      money("UPI", UPI);
    }),
    () => {
      const sum = amount();
      pc.till.restaurant.addGallaMoneyIn(shop, { amount: sum, reason: "Chhutta" });
      money("CASH", sum);
    },
    () => {
      if (upTo(2) === 0) emptyDrawer();
    },
  ];

  const emptyDrawer = () => {
    pc.till.restaurant.clearGallaWithPin(shop, "4321");
    add("takenHome", drawer);
    drawer = 0;
    const { expenses } = pc.till.counter.getState(shop);
    // Also what the other window has just sold.
    for (const id of sold.keys()) cleared.add(id);
    for (const { id } of expenses) cleared.add(id);
    for (const { payments } of pc.till.restaurant.getEventOrders(shop)) for (const { id } of payments) cleared.add(id);
    for (const id of kharcha.keys()) cleared.add(id);
    for (const { originalId } of pc.till.counter.getRecycleBin(shop)) cleared.add(originalId);
  };
  const incidents = [
    () => pc.goToOther(),
    () => pc.goToOther(),
    () => pc.atOnce(serve, sell, serve, serve, sell, serve),
    async () => {
      // A bill is voided in both windows: its money goes back once.
      const bill = pick(pc.till.restaurant.getBills(shop).filter(isStanding));
      if (!bill) return;
      const voidIt = () => void pc.till.restaurant.rejectBill(shop, bill.id, "wapas");
      await pc.atOnce(voidIt, voidIt);
      count(bill.id, -1);
    },
    () => pc.reload(upTo(1) === 0),
    () => pc.inPassing(pick([serve, sell])!),
    () => pc.whileFull(dice, serve, sell, serve, serve, sell),
    () => pc.moveToNewPc(upTo(1) === 0),
  ];

  const check = () => {
    const on = (what: string) => `${what} (SEED=${seed}, ${todayKey()})`;
    const travels = JSON.parse(JSON.stringify(pc.till.restaurant.getState(shop)));
    for (const [day, { bills, sales, gst, cost, running, udhaar, CASH, UPI, CARD, takenHome }] of Object.entries(
      days,
    )) {
      const profit = roundPaise(sales - gst - cost - running);
      const closings = {
        page: pc.till.computeLocalClosingSummary(shop, day),
        night: pc.till.closingFigures(pc.till.restaurantDay(travels, pc.till.deviceDay(day))),
      };
      for (const [name, closing] of Object.entries(closings)) {
        expect(
          [closing.totalSales, closing.billsCount, closing.netCashInHand, closing.netUpiInBank, closing.netProfit],
          on(`${name}'s closing of ${day}`),
        ).toEqual([sales, bills, CASH, UPI, profit]);
      }
      expect(pc.till.profitIn(shop, day, day).profit, on(`profit of ${day}`)).toBe(profit);
      const period = { businessId: shop, preset: "CUSTOM", startDate: day, endDate: day } as const;
      const { summary, sold, byGstRate } = pc.till.buildSalesReport(period);
      expect(
        byGstRate.map(({ gstRate }) => gstRate),
        on(`rates of ${day}`),
      ).not.toContain(undefined);
      expect([summary.netSales, summary.invoiceCount, summary.outstandingAmount], on(`sales of ${day}`)).toEqual([
        sales,
        bills,
        udhaar,
      ]);
      const board = pc.till.restaurant.getSales(shop, day);
      expect(board, on(`dashboard of ${day}`)).toMatchObject({
        count: bills,
        sales: sold.amount,
        refunds: summary.givenBack,
        cash: sold.cash,
        upi: sold.upi,
        card: sold.card,
        udhaar: sold.credit,
      });
      const expenses = pc.till.buildExpenseReport(period).summary;
      expect(expenses.totalGrandTotal, on(`expenses of ${day}`)).toBe(running);
      const { liquidity } = pc.till.buildDailySummaryReport(shop, day);
      expect(liquidity.netDailyCashChange, on(`money of ${day}`)).toBe(roundPaise(CASH + UPI + CARD - takenHome));
      // The ledger adds up every movement anew.
      expect(liquidity.openingEstimatedCash, on(`morning of ${day}`)).toBe(
        pc.till.buildLedgerReport(period).openingBalance,
      );
      const { operatingProfit, grossRevenue } = pc.till.getProfitAndLossStatement(period);
      expect([grossRevenue, operatingProfit], on(`statement of ${day}`)).toEqual([sales, profit]);
      const told = { sales: sold.amount, bills, running, profit, drawer };
      expect(pc.toldOf(day), on(`assistant of ${day}`)).toMatchObject(told);
    }
    expect(pc.till.restaurant.getCarriedGallaBalance(shop).carriedGallaCash, on("drawer")).toBe(drawer);
    evenings[todayKey()] = roundPaise(drawer);
    for (const [day, closing] of Object.entries(evenings)) {
      const opening = evenings[addDays(day, -1)] ?? 0;
      expect(pc.till.drawerOn(shop, day), on(`drawer of ${day}`)).toMatchObject({ opening, closing });
    }
    const takenHome = sumOf(Object.values(days), (day) => day.takenHome);
    const moved = Object.values(days).reduce((sum, { CASH, UPI, CARD }) => sum + CASH + UPI + CARD, 0) - takenHome;
    const ever = { businessId: shop, preset: "CUSTOM", startDate: "2026-01-01", endDate: "2026-12-31" } as const;
    expect(pc.till.buildLedgerReport({ ...ever, accountType: "CASH" }).closingBalance, on("cash in hand")).toBe(drawer);
    expect(pc.till.buildPaymentReport(ever).summary.netCashFlow, on("payments")).toBe(roundPaise(moved));
    const dues = Object.fromEntries(pc.till.debtors(shop).map(({ name, due }) => [name, due]));
    for (const [name, due] of Object.entries(owes)) expect(dues[name] ?? 0, on(name)).toBe(roundPaise(due));
    for (const { id, name, due } of pc.till.debtors(shop)) {
      expect(pc.till.khataLines(shop, id).at(-1)?.runningBalance ?? 0, on(`khata of ${name}`)).toBe(due);
    }
    const suppliers = pc.till.creditors(shop);
    const payable = Object.values(owed).reduce((sum, due) => sum + Math.max(0, due), 0);
    for (const [name, due] of Object.entries(owed)) {
      const supplier = suppliers.find((one) => one.name === name);
      expect(supplier?.due ?? 0, on(`owed to ${name}`)).toBe(due);
      if (supplier) expect(pc.till.supplierLines(shop, supplier.id).at(-1)?.runningBalance, on(name)).toBe(due);
    }
    expect(
      [
        pc.till.payablesOfShop(shop).total,
        pc.till.buildPayablesAgingReport(shop).totalPayable,
        pc.till.analyzePayables(shop).totalPayables,
        pc.till.buildDailySummaryReport(shop, todayKey()).partyPosition.totalNetOutstandingPayable,
      ],
      on("payables"),
    ).toEqual([payable, payable, payable, payable]);
    const receivable = roundPaise(Object.values(owes).reduce((sum, due) => sum + Math.max(0, due), 0));
    expect(pc.toldOf(todayKey()), on("assistant")).toMatchObject({ payable, receivable });
  };

  for (let day = 9; day <= 15; day++) {
    now = Math.max(now, new Date(2026, 10, day, 8).getTime());
    for (let deed = 0; deed < 45; deed++) {
      if (upTo(9) === 0) await pick(incidents)!();
      else await pick(deeds)!();
      pc.handOver();
      now += (1 + upTo(14)) * 60_000;
    }
    check();
  }
});
