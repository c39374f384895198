/** Instalments at the counter: contract and drawer change together and once, whatever the server or the disk does. */
import { beforeEach, expect, test, vi } from "vitest";
import { sumOf } from "../../shared/money.ts";
import { diceOf, seedsOf } from "../../shared/testDice.ts";
import { eventually } from "../../shared/testEventually.ts";
import { newBrowser, openTestWindow } from "../../utils/documents/testBrowser.ts";

const openWindow = () =>
  openTestWindow(async () => ({
    ...(await import("../../shared/clock.ts")),
    ...(await import("./index.ts")),
    ...(await import("./registerBook.ts")),
    ...(await import("./register.ts")),
    ...(await import("../../utils/emi/index.ts")),
    ...(await import("./earned.ts")),
    ...(await import("./earnedBook.ts")),
    ...(await import("../allBooks.ts")),
    counter: (await import("../../utils/dukanStoreEngine/index.ts")).DukanStoreEngine,
    ...(await import("../../utils/customerEngine/index.ts")),
    ...(await import("../account/money.ts")),
    ...(await import("../account/people.ts")),
    ...(await import("../receivables/aging.ts")),
  }));
type Program = Awaited<ReturnType<typeof openWindow>>;

const shop = "balaji_mobiles";
const phone = {
  customerId: "c1",
  customerName: "Deepak",
  customerPhone: "98260 11876",
  assetName: "Phone",
  assetTotalAmount: 40_000,
  downPayment: 10_000,
};

const respond = vi.fn<(path: string, body: Record<string, unknown>) => Response | Promise<Response>>();
const answer = (status: number, body: object) => new Response(JSON.stringify(body), { status });
beforeEach(() => {
  newBrowser();
  vi.stubGlobal("fetch", (url: string, { body }: RequestInit) => respond(url, JSON.parse(String(body))));
  vi.spyOn(console, "error").mockImplementation(() => {});
  respond.mockReset();
});

function collect(program: Program, amount: number, more = {}, server: "ask" | "leave out" = "ask") {
  const { id: contractId, installments, totalPaid } = program.EmiEngine.getContracts(shop)[0]!;
  const payment = {
    contractId,
    installmentId: installments.find(({ status }) => status !== "PAID")!.id,
    paidAmount: amount,
    paymentMethod: "CASH" as const,
    receiptNumber: program.EmiEngine.drawReceiptNumber(),
    shownPaid: totalPaid,
    ...more,
  };
  return program.collectInstallmentAndSave(shop, payment, { server });
}

const seen = ({ EmiEngine, counter }: Program) => [
  EmiEngine.getContracts(shop)[0]!.totalPaid,
  counter.getSummary(shop).netCashBalance,
];

test("money counts once in plan and drawer: accepted, unknown to the server, without a network, or pressed twice", async () => {
  const program = await openWindow();
  program.counter.joinBooks(shop);
  program.EmiEngine.createContract({ tenantId: shop, ...phone });

  respond.mockResolvedValueOnce(answer(200, { contract: {} }));
  expect(await collect(program, 1000)).toMatchObject({ success: true, isOnServer: true, installmentNumber: 1 });
  respond.mockResolvedValueOnce(answer(400, { error: "COLLECT_FAILED", message: "Not found", isUnknown: true }));
  expect(await collect(program, 500)).toMatchObject({ success: true, isOnServer: false });
  respond.mockRejectedValueOnce(new TypeError("lost"));
  const receipt = { receiptNumber: "RCP-EMI-77", shownPaid: 1500 };
  expect(await collect(program, 250, receipt)).toMatchObject({ success: true });
  respond.mockResolvedValueOnce(answer(200, { contract: {} }));
  expect(await collect(program, 250, receipt)).toMatchObject({ success: true, receiptNumber: "RCP-EMI-77" });
  expect(seen(program)).toEqual([1750, 1750]);

  respond.mockResolvedValueOnce(answer(403, { error: "MODULE_ACCESS_DENIED", message: "Nahi" }));
  expect(await collect(program, 100)).toMatchObject({ success: false, message: "Nahi" });
  expect(await collect(program, 100, { shownPaid: 1500 })).toMatchObject({ success: false, errorCode: "CHANGED" });
  const another = program.collectInstallmentAndSave("neighbour", { ...receipt, paidAmount: 5 } as never, {
    server: "ask",
  });
  expect(await another).toMatchObject({ success: false, errorCode: "UNKNOWN" });
  expect(respond).toHaveBeenCalledTimes(5);
  expect(seen(await openWindow())).toEqual([1750, 1750]);
});

test("on a full disk nothing is taken, neither in the plan nor in the drawer, and the same receipt is good later", async () => {
  const program = await openWindow();
  program.counter.joinBooks(shop);
  program.EmiEngine.createContract({ tenantId: shop, ...phone });
  await program.whenSaved();
  const full = vi.spyOn(IDBObjectStore.prototype, "put").mockImplementation(() => {
    throw new DOMException("full", "QuotaExceededError");
  });
  const receipt = { receiptNumber: "RCP-EMI-78" };
  respond.mockImplementation(async () => answer(200, { contract: {} }));
  expect(await collect(program, 1000, receipt)).toMatchObject({
    success: false,
    message: expect.stringContaining("Nothing was booked: this device could not save it"),
  });
  expect(seen(program)).toEqual([0, 0]);
  expect(seen(await openWindow())).toEqual([0, 0]);

  full.mockRestore();
  await eventually(() => expect(program.savingTrouble()).toBeNull());
  expect(await collect(program, 1000, receipt)).toMatchObject({ success: true, receiptNumber: "RCP-EMI-78" });
  expect(seen(await openWindow())).toEqual([1000, 1000]);
});

test("two windows that collect at the same moment take what each of them was shown, or say that it has changed", async () => {
  const windows = [await openWindow(), await openWindow()] as const;
  windows[0].counter.joinBooks(shop);
  windows[0].EmiEngine.createContract({ tenantId: shop, ...phone });
  await windows[0].whenSaved();
  await eventually(() => expect(windows[1].EmiEngine.getContracts(shop)).toHaveLength(1));
  const answers = await Promise.all(windows.map((window, at) => collect(window, 1000 - at * 500, {}, "leave out")));
  expect(answers.map(({ success }) => success).sort()).toEqual([false, true]);
  const [paid] = seen(await openWindow());
  expect([500, 1000]).toContain(paid);
  await eventually(() =>
    expect(windows.map(seen)).toEqual([
      [paid, paid],
      [paid, paid],
    ]),
  );
});

test("a form that is sent again writes down one contract, and a settled one is locked nowhere", async () => {
  const program = await openWindow();
  respond.mockRejectedValueOnce(new TypeError("lost"));
  const input = { tenantId: shop, ...phone };
  const first = await program.createContractAndSave(input, "form_1_a", { server: "ask" });
  const again = await program.createContractAndSave(input, "form_1_a", { server: "leave out" });
  expect(again).toMatchObject({ contract: { id: "emi_cnt_1_a" } });
  expect(first).toMatchObject({ success: true });
  expect(program.EmiEngine.getContracts(shop)).toHaveLength(1);

  await collect(program, 36_500, {}, "leave out");
  const locked = await program.lockAndSave(shop, "emi_cnt_1_a", {});
  expect(locked).toMatchObject({ success: false, message: "EMI contract is already settled." });
  expect(respond).toHaveBeenCalledTimes(1);
});

test("a shop's backup has its own contracts alone, and puts none of its neighbour's away", async () => {
  const { EmiEngine, allBooks } = await openWindow();
  const own = EmiEngine.createContract({ tenantId: shop, ...phone });
  const other = EmiEngine.createContract({ tenantId: "neighbour", ...phone });
  const { book } = allBooks().find(({ name }) => name === "quenvo_emi_contracts_v2_shop")!;
  const copy = JSON.parse(JSON.stringify(book.read(shop)));
  expect(copy).toEqual([own]);
  book.replace("neighbour", copy);
  const [handedOver] = EmiEngine.getContracts("neighbour");
  expect(EmiEngine.getContracts(shop)).toEqual([own]);
  expect(handedOver).toMatchObject({ tenantId: "neighbour", assetName: "Phone" });
  expect([own.id, other.id]).not.toContain(handedOver!.id);
  expect(handedOver!.installments[1]).toMatchObject({ tenantId: "neighbour", emiContractId: handedOver!.id });
});

test("what plans earned is kept by day, follows each payment, and is made anew where it fits the plans no longer", async () => {
  const program = await openWindow();
  program.EmiEngine.createContract({ tenantId: shop, ...phone });
  const earned = ({ instalmentEarnings }: Program) => instalmentEarnings(shop).map(({ interest }) => interest);
  expect(earned(program)).toEqual([]);
  await collect(program, 3650, {}, "leave out");
  expect(earned(program)).toEqual([600]);
  const marks = ({ earnedBook }: Program) => Object.keys(earnedBook.read(shop));
  await eventually(() => expect(marks(program)).toEqual([expect.stringContaining("1 3650 ")]));
  await program.whenSaved();

  const next = await openWindow();
  next.earnedBook.advance(shop, { [marks(next)[0]!]: { "2026-01-01": { interest: 7, fees: 0 } } });
  expect(earned(next)).toEqual([7]);
  await next.whenSaved();
  const other = await openWindow();
  await collect(other, 3650, {}, "leave out");
  expect(earned(other)).toEqual([1200]);
});

test("interest and fines of a plan that ends are given back that day, and earned again when it goes on", async () => {
  const { EmiEngine, instalmentEarnings, putPlan, endedPlan, resumedPlan, setClock } = await openWindow();
  const at = (day: string) => Date.parse(`${day}T10:00:00`);
  setClock(at("2026-01-05"));
  const installmentId = EmiEngine.createContract({ tenantId: shop, ...phone }).installments[0]!.id;
  setClock(at("2026-02-15"));
  EmiEngine.collectInstallment({ installmentId, paidAmount: 4000, paymentMethod: "UPI", applyLateFine: true });
  const plan = () => EmiEngine.getContracts(shop)[0]!;
  putPlan(endedPlan(plan(), { reason: "BILL_VOIDED", paidBackBy: "CASH" }, at("2026-02-20")));
  expect(instalmentEarnings(shop)).toEqual([
    { day: "2026-02-15", interest: 600, fees: 400 },
    { day: "2026-02-20", interest: -600, fees: -400 },
  ]);
  putPlan(resumedPlan(plan(), at("2026-02-22")));
  expect(instalmentEarnings(shop)[2]).toEqual({ day: "2026-02-22", interest: 600, fees: 400 });
});

test("paid late, in part, let off, closed early or given back: price, interest and fines are what was paid, owed and earned", async () => {
  const program = await openWindow();
  const { EmiEngine, instalmentEarnings, setClock, putPlan, endedPlan, resumedPlan, openOnPlan, finePaidOn } = program;
  const [seed] = seedsOf(1);
  const { upTo, pick } = diceOf(seed!);
  const start = Date.parse("2026-01-05T10:00:00");
  const dayMs = 86_400_000;
  for (let number = 0; number < 200; number++) {
    let now = start;
    setClock(now);
    const tenantId = `${shop}_${number}`;
    const contract = EmiEngine.createContract({
      ...phone,
      tenantId,
      assetTotalAmount: 10_000 + (1 + upTo(5_000_000)) / 100,
      interestRatePercentage: upTo(40) / 10,
      processingFee: upTo(100_000) / 100,
      tenureMonths: 1 + upTo(11),
    });
    const plan = () => EmiEngine.getContractById(contract.id)!;
    const isPaisaApart = (a: number, b: number, where: string) =>
      expect(Math.abs(a - b), `${where}: ${a} and ${b}`).toBeLessThanOrEqual(0.01 * contract.tenureMonths + 0.001);
    for (let turn = 0; turn < 25 && plan().status === "ACTIVE"; turn++) {
      now += upTo(40) * dayMs;
      setClock(now);
      const where = `seed ${seed}, plan ${number}, turn ${turn}`;
      const open = plan().installments.filter(({ status }) => status !== "PAID");
      const applyLateFine = upTo(1) === 1;
      const owed = openOnPlan(plan(), applyLateFine);
      const paidAmount = pick([owed, open[0]!.baseEmiAmount, (1 + upTo(owed * 50)) / 100])!;
      EmiEngine.collectInstallment({
        installmentId: pick(open)!.id,
        paidAmount: Math.min(paidAmount, owed),
        paymentMethod: "UPI",
        applyLateFine,
      });
      if (upTo(9) === 0) {
        putPlan(endedPlan(plan(), { reason: "BILL_VOIDED", paidBackBy: "CASH" }, now));
        if (upTo(1) === 0) break;
        putPlan(resumedPlan(plan(), now));
      }
      const { totalPaid, remainingBalance, installments, receipts, totalPayable } = plan();
      const fines = sumOf(installments, finePaidOn);
      isPaisaApart(totalPaid + remainingBalance, totalPayable + fines, where);
      expect([sumOf(receipts!, ({ amount }) => amount), sumOf(receipts!, ({ fine }) => fine!)], where).toEqual([
        totalPaid,
        fines,
      ]);
    }
    const { status, ends = [], interestAmountTotal, processingFee, installments, totalPaid } = plan();
    const earned = sumOf(instalmentEarnings(tenantId), ({ interest, fees }) => interest + fees);
    const where = `seed ${seed}, plan ${number}`;
    const isGivenBack = ends.length > 0 && !ends.at(-1)!.undoneAt;
    if (isGivenBack) expect([earned, ends.at(-1)!.paidBack], where).toEqual([0, totalPaid]);
    else if (status === "CLOSED")
      isPaisaApart(earned, interestAmountTotal + processingFee + sumOf(installments, finePaidOn), where);
  }
});

test("what a window kept that had slept through a payment is no other's, also once the plans are as it knew them", async () => {
  vi.stubGlobal("BroadcastChannel", undefined);
  const earned = ({ instalmentEarnings }: Program) => instalmentEarnings(shop).map(({ interest }) => interest);
  const keeps = (program: Program, paid: string) =>
    eventually(() => expect(Object.keys(program.earnedBook.read(shop)).join()).toContain(paid));
  const asleep = await openWindow();
  asleep.EmiEngine.createContract({ tenantId: shop, ...phone });
  await collect(asleep, 3650, {}, "leave out");
  const before = asleep.register.read("");

  const awake = await openWindow();
  awake.setClock(Date.now() + 24 * 3600 * 1000);
  await collect(awake, 3650, {}, "leave out");
  expect(earned(awake)).toEqual([600, 600]);
  await keeps(awake, "1 7300 ");
  await awake.whenSaved();
  expect(earned(asleep)).toEqual([600]);
  await keeps(asleep, "1 3650 ");
  await asleep.whenSaved();

  const restored = await openWindow();
  restored.register.replace("", before);
  expect(earned(restored)).toEqual([600]);
});

test("late days follow the clock, and looking at them changes nothing", async () => {
  const { EmiEngine, register, setClock } = await openWindow();
  const day = (date: string) => setClock(Date.parse(`${date}T10:00:00`));
  const daysLate = () => EmiEngine.getContracts(shop)[0]!.installments[0]!.daysOverdue;
  day("2026-01-05");
  const stored = EmiEngine.createContract({ tenantId: shop, ...phone });
  expect(EmiEngine.getContracts(shop)[0]).toBe(stored);
  day("2026-02-15");
  expect([daysLate(), EmiEngine.getOverdueList(shop)[0]?.calculatedLateFine]).toEqual([10, 350]);
  day("2026-02-16");
  expect(daysLate()).toBe(11);
  day("2026-02-05");
  expect(daysLate()).toBe(0);
  expect(register.read("")[0]).toBe(stored);
});

test("a phone that was billed on credit and is paid by a plan is owed once, and no money moves for it", async () => {
  const program = await openWindow();
  const { counter, duesOfShop, createContractAndSave } = program;
  counter.joinBooks(shop);
  counter.addQuickBill(
    {
      customerName: "Deepak",
      customerPhone: "9826011876",
      items: [{ id: "p", name: "Phone", price: 40_000, quantity: 1 }],
      subTotal: 40_000,
      gstTotal: 0,
      grandTotal: 40_000,
      isGstBill: false,
      paymentMode: "SPLIT",
      cashPaid: 8000,
      upiPaid: 0,
      udhaarAmount: 32_000,
    },
    shop,
  );
  expect(duesOfShop(shop).total).toBe(32_000);
  const customerId = program.debtors(shop)[0]!.id;
  const plan = { tenantId: shop, ...phone, customerId };
  const make = () => createContractAndSave(plan, "form_1", { server: "leave out", takesUdhaar: true });
  expect(await make()).toMatchObject({ success: true });
  expect(await make()).toMatchObject({ success: true });
  // The same plan, typed in another window before this one was saved.
  const older = { server: "leave out", takesUdhaar: true, shownDue: 32_000 } as const;
  expect(await createContractAndSave(plan, "form_2", older)).toMatchObject({ errorCode: "DUES_CHANGED" });
  // Of what he owed before, the plan has taken over its own price alone.
  expect(duesOfShop(shop)).toEqual({ total: 2000, count: 1 });
  expect(program.findPerson(shop, customerId)?.due).toBe(2000);
  expect(program.getReceivablesSummary(shop)).toMatchObject({ totalReceivables: 2000, totalPaid: 0 });
  expect(counter.getSummary(shop).netCashBalance).toBe(8000);
  expect(program.EmiEngine.getContracts(shop)).toHaveLength(1);
});

test.each([19_939.5, 19_940.45])(
  "a plan of %s takes the 19,940 that its bill has left, and nothing off another debt",
  async (assetTotalAmount) => {
    const { counter, createContractAndSave, debtors, duesOfShop } = await openWindow();
    counter.joinBooks(shop);
    const { customerName, customerPhone } = phone;
    counter.addUdhaarDebit({ customerName, customerPhone, amount: 300 }, shop);
    const { id: invoiceId } = counter.addQuickBill(
      {
        customerName,
        customerPhone,
        items: [{ id: "p", name: "Phone", price: 19_940, quantity: 1 }],
        subTotal: 19_940,
        gstTotal: 0,
        grandTotal: 19_940,
        isGstBill: false,
        paymentMode: "UDHAAR",
        cashPaid: 0,
        upiPaid: 0,
        udhaarAmount: 19_940,
      },
      shop,
    );
    const customerId = debtors(shop)[0]!.id;
    const plan = { ...phone, tenantId: shop, customerId, invoiceId, assetTotalAmount, downPayment: 0 };
    await createContractAndSave(plan, "form_1", { server: "leave out", takesUdhaar: true });
    expect(duesOfShop(shop).total).toBe(300);
  },
);

test("a bill that comes back ends its plan, and a restored one brings it back: khata and drawer are as if nothing had been", async () => {
  const program = await openWindow();
  const { counter, EmiEngine, duesOfShop, findPerson } = program;
  counter.joinBooks(shop);
  const bill = counter.addQuickBill(
    {
      customerName: "Sunita",
      customerPhone: "9826011877",
      items: [{ id: "p", name: "Phone", price: 24_000, quantity: 1 }],
      subTotal: 24_000,
      gstTotal: 0,
      grandTotal: 24_000,
      isGstBill: false,
      paymentMode: "SPLIT",
      cashPaid: 4000,
      upiPaid: 0,
      udhaarAmount: 20_000,
    },
    shop,
  );
  const plan = program.planFromBill(shop, bill, { tenureMonths: 6 });
  expect(plan).toMatchObject({ invoiceId: bill.id, remainingBalance: 20_000, monthlyInstallmentEmi: 3333.33 });
  const figures = () => [
    duesOfShop(shop).total,
    findPerson(shop, plan.customerId)!.due,
    EmiEngine.getContracts(shop)[0]!.remainingBalance,
    counter.getSummary(shop).netCashBalance,
  ];
  expect(figures()).toEqual([0, 0, 20_000, 4000]);
  expect(program.getReceivablesSummary(shop).totalPaid).toBe(0);
  // A correction may put right how she is written, and not who owes, or how much.
  for (const [corrected, isTaken] of [
    [{ customerName: "Sunita Devi" }, true],
    [{ customerName: "Kamla", customerPhone: "9826011878" }, false],
    [{ udhaarAmount: 0 }, false],
  ] as const)
    expect(program.whyNotCorrected(shop, bill, { ...bill, ...corrected }) === undefined).toBe(isTaken);
  await collect(program, 3333.33, {}, "leave out");
  const running = [0, 0, 16_666.67, 7333.33];
  expect(figures()).toEqual(running);

  // A plan from before plans kept their bill is found by what it took over.
  const { invoiceId: _, khataEntryId: __, ...older } = EmiEngine.getContracts(shop)[0]!;
  program.putPlan(older);
  const voidIt = () => counter.voidQuickBill(bill.id, "Phone wapas", "Owner", shop);
  const restore = () => counter.unvoidQuickBill(bill.id, "Owner", shop);
  for (const [paidBackBy, due, drawer] of [
    ["CASH", 0, 0],
    ["KHATA", -3333.33, 3333.33],
  ] as const) {
    expect(await program.changeBillWithPlan(shop, bill, voidIt, paidBackBy)).toMatchObject({ success: true });
    expect(figures()).toEqual([0, due, 0, drawer]);
    expect(EmiEngine.getContracts(shop)[0]).toMatchObject({ status: "CLOSED", deviceRestrictionState: "ACTIVE" });
    expect(await collect(program, 100, {}, "leave out")).toMatchObject({ errorCode: "SETTLED" });
    expect(await program.changeBillWithPlan(shop, bill, restore)).toMatchObject({ success: true });
    expect(figures()).toEqual(running);
  }
  // Owing nothing, she may be archived before the bill comes back.
  await program.changeBillWithPlan(shop, bill, voidIt, "CASH");
  program.customerEngine.archiveCustomer(
    shop,
    { id: "u1", name: "Asha" },
    findPerson(shop, plan.customerId)!.office!.id,
  );
  // What she pays ahead meanwhile stays hers.
  counter.collectUdhaarPayment(counter.getState(shop).customers[0]!.id, 100, "CASH", "", shop);
  await program.changeBillWithPlan(shop, bill, restore);
  expect(figures()).toEqual([0, -100, 16_666.67, 7433.33]);
  expect(await program.endPlanAndSave(shop, plan.id)).toMatchObject({ success: false, errorCode: "PAID" });
});
