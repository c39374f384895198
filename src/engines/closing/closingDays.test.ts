/** Whatever a day brings, the closing says what the dashboard says, and its days add up to what lies in the drawer. */
import { afterEach, expect, test } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { todayKey } from "../../shared/days.ts";
import { sumOf } from "../../shared/money.ts";
import { diceOf } from "../../shared/testDice.ts";
import type { LocalClosingSummary } from "../../utils/closing/index.ts";
import { DukanStoreEngine as counter } from "../../utils/dukanStoreEngine/index.ts";
import { RestaurantOmniEngine as restaurant } from "../../utils/restaurantOmniEngine/index.ts";
import { line } from "../../utils/restaurantOmniEngine/testRestaurant.ts";
import { handOverOtherMoney } from "../account/otherMoney.ts";
import { profitIn } from "../account/profit.ts";
import { RawMaterialSupplierEngine as vendors } from "../rawMaterials/rawMaterialSupplierEngine.ts";
import { StaffPayrollEngine as payroll } from "../staff/staffPayrollEngine.ts";
import { computeCounterClosingSummary, computeLocalClosingSummary, soldOn } from "./index.ts";

afterEach(() => setClock());

const firstSeed = Number(process.env.SEED) || Date.now() % 1_000_000;
const customer = { customerName: "Ravi", customerPhone: "9826012345" };

/** Plays three days, each checked a minute before midnight; answers what their closings leave in the drawer by then. */
function playDays(
  seed: number,
  deeds: (() => unknown)[],
  check: () => void,
  close: (day: string) => LocalClosingSummary,
) {
  const { upTo } = diceOf(seed);
  const days = [10, 11, 12];
  for (const day of days) {
    let now = new Date(2026, 10, day, 0, 0, 5).getTime();
    setClock(() => now++);
    for (let deed = 0; deed < 40; deed++) {
      deeds[upTo(deeds.length - 1)]!();
      now += upTo(30) * 60_000;
    }
    now = new Date(2026, 10, day, 23, 59).getTime();
    check();
  }
  return sumOf(days, (day) => {
    const { netCashInHand, drawer } = close(`2026-11-${day}`);
    // The lines under one another come to what lies in the drawer.
    expect(sumOf([drawer!.opening, netCashInHand, -drawer!.cleared], Number), `SEED=${seed}`).toBe(drawer!.closing);
    return netCashInHand;
  });
}

const payOut = (shop: string, pick: <T>(list: readonly T[]) => T | undefined, amount: () => number) => [
  () => {
    const staffId = payroll.getState(shop).staffList[0]?.id ?? payroll.upsertStaffMember(shop, { name: "Asha" }).id;
    payroll.recordSalaryPayment(shop, { staffId, amount: amount(), mode: pick(["GALLA", "CASH", "UPI"]) });
  },
  () => {
    const bought = { supplierName: "Raju", category: "Sabji Wala", itemName: "Aloo", unit: "Kg", purchaseAmount: 900 };
    vendors.addPurchaseEntry(shop, { ...bought, paidNowAmount: amount(), paidNowMode: pick(["CASH", "UPI"]) });
  },
];

test.each([0, 1, 2])("of a restaurant (first seed %#)", (at) => {
  const seed = firstSeed + at;
  const shop = `closing-restaurant-${seed}`;
  const { upTo, pick } = diceOf(seed + 7);
  const amount = () => 1 + upTo(400);
  const anyBill = () => pick(restaurant.getBills(shop))?.id ?? "none";
  const account = () => pick(restaurant.getKhataCustomers(shop))?.id ?? "none";
  const sum = playDays(
    seed,
    [
      ...Array(4).fill(() => {
        const table = pick(restaurant.getTables(shop).filter(({ slotType }) => slotType === "TABLE"))!;
        const mode = pick(["CASH", "UPI", "CARD", "UDHAAR", "SPLIT"] as const)!;
        const cashPaid = mode === "SPLIT" ? amount() : undefined;
        restaurant.settleTableBill(shop, table.id, mode, {
          pendingDraftItems: [line("dal", 500 + amount())],
          ...customer,
          cashPaid,
        });
      }),
      () => {
        const paymentStatus = pick(["ONLINE_PAID", "COD"] as const);
        const platform = pick(["ZOMATO", "SWIGGY"] as const)!;
        restaurant.recordOnlinePlatformOrder(shop, { platform, paymentStatus, items: [line("dal", amount())] });
      },
      () => restaurant.rejectBill(shop, anyBill(), "mistake"),
      () => restaurant.softDeleteBill(shop, anyBill()),
      () => restaurant.recordKhataPayment(shop, account(), amount(), pick(["CASH", "UPI"])),
      () => upTo(4) === 0 && restaurant.softDeleteKhataAccount(shop, account()),
      () => {
        const kind = { category: "SABZI_DAIRY", categoryLabel: "Sabzi", note: "UPI nahi chala" } as const;
        restaurant.addKitchenExpense(shop, { ...kind, amount: amount(), paymentMode: pick(["CASH", "UPI"]) });
      },
      () => restaurant.addGallaMoneyIn(shop, { amount: amount(), reason: "Chhutta" }),
      () => {
        const host = {
          hostName: "Meena",
          hostPhone: "9826012346",
          eventType: "SHAADI",
          eventDate: "2026-12-01",
        } as const;
        const menuItems = [{ itemName: "Thali", quantity: 10, unit: "Plate", rate: 200 }];
        restaurant.createEventOrder(shop, {
          ...host,
          menuItems,
          advanceAmount: amount(),
          advanceMode: pick(["CASH", "UPI"]),
        });
      },
      ...payOut(shop, pick, amount),
    ],
    () => {
      const closing = computeLocalClosingSummary(shop, todayKey());
      expect(soldOn(shop, todayKey(), true), `SEED=${seed}`).toBe(closing.billedSales);
      const dashboard = restaurant.getProfitSummary(shop, "TODAY");
      expect(
        [
          closing.billsCount,
          closing.totalSales,
          closing.kitchenExpensesTotal,
          closing.netProfit + closing.staffPayoutsTotal,
        ],
        `SEED=${seed}`,
      ).toEqual([dashboard.billCount, dashboard.totalSelling, dashboard.kitchenKharcha, dashboard.netAsliMunafa]);
    },
    (day) => computeLocalClosingSummary(shop, day),
  );
  expect(sum, `SEED=${seed}`).toBe(restaurant.getCarriedGallaBalance(shop).carriedGallaCash);
});

test("of a restaurant on the day on which yesterday's quick bill turns out to be paid by UPI", () => {
  const shop = "closing-paid-otherwise";
  let now = new Date(2026, 10, 10, 11).getTime();
  setClock(() => now++);
  counter.joinBooks(shop);
  const items = [{ id: "pani", name: "Pani", quantity: 1, price: 500, cost: 5 }];
  const totals = { subTotal: 500, gstTotal: 0, grandTotal: 500, isGstBill: false };
  const paid = { paymentMode: "CASH", cashPaid: 500, upiPaid: 0, udhaarAmount: 0 } as const;
  const { id } = counter.addQuickBill({ ...customer, items, ...totals, ...paid }, shop);
  handOverOtherMoney(shop);
  now = new Date(2026, 10, 11, 11).getTime();
  counter.updateQuickBill(id, { paymentMode: "UPI" }, shop);
  handOverOtherMoney(shop);
  expect(restaurant.getCarriedGallaBalance(shop).carriedGallaCash).toBe(0);
  expect(computeLocalClosingSummary(shop, "2026-11-11")).toMatchObject({ netCashInHand: -500, netUpiInBank: 500 });
});

test.each([0, 1, 2])("of a kirana (first seed %#)", (at) => {
  const seed = firstSeed + at;
  const shop = `closing-kirana-${seed}`;
  const { upTo, pick } = diceOf(seed + 7);
  const amount = () => (1 + upTo(40_000)) / 100;
  const anyBill = () => pick(counter.getState(shop).bills)?.id ?? "none";
  const sum = playDays(
    seed,
    [
      ...Array(5).fill(() => {
        const total = amount() + 400;
        const [cashPaid, upiPaid, udhaarAmount] = pick([
          [total, 0, 0],
          [0, total, 0],
          [0, 0, total],
          [total - 100, 100, 0],
        ])!;
        const paymentMode = pick(["SPLIT"] as const)!;
        const paid = { paymentMode, cashPaid: cashPaid!, upiPaid: upiPaid!, udhaarAmount: udhaarAmount! };
        const items = [{ id: "rice", name: "Rice", price: total, quantity: 1 }];
        const totals = { subTotal: total, gstTotal: 0, grandTotal: total, isGstBill: false };
        counter.addQuickBill({ ...customer, items, ...totals, ...paid }, shop);
      }),
      () => counter.voidQuickBill(anyBill(), "mistake", "Owner", shop),
      () => counter.softDeleteQuickBill(anyBill(), "Owner", shop),
      () => {
        const owing = counter.getState(shop).customers[0];
        if (owing) counter.collectUdhaarPayment(owing.id, amount(), pick(["CASH", "UPI", "BANK"] as const)!, "", shop);
      },
      () => counter.addPettyExpense(amount(), "CHAI", "", pick(["GALLAH", "UPI", "OWNER_PERSONAL"]), undefined, shop),
      () => counter.addGallaMoneyIn(amount(), "Chhutta", "Owner", shop),
      ...payOut(shop, pick, () => 1 + upTo(300)),
    ],
    () => {
      const closing = computeCounterClosingSummary(shop, todayKey());
      expect(soldOn(shop, todayKey(), false), `SEED=${seed}`).toBe(closing.billedSales);
      const dashboard = counter.getSummary(shop);
      const spent = closing.kitchenExpensesTotal + closing.vendorPayoutsTotal + closing.staffPayoutsTotal;
      const figures = [closing.billsCount, closing.totalSales, closing.newUdhaarGiven, closing.netCashInHand];
      expect([...figures, closing.netUpiInBank, closing.netProfit, sumOf([spent], Number)], `SEED=${seed}`).toEqual([
        dashboard.invoiceCount,
        dashboard.todaySales,
        dashboard.selectedUdhaarSales,
        dashboard.selectedDateNetCash,
        dashboard.selectedDateNetUpi,
        profitIn(shop, todayKey(), todayKey()).profit,
        dashboard.todayExpenses,
      ]);
    },
    (day) => computeCounterClosingSummary(shop, day),
  );
  expect(sum, `SEED=${seed}`).toBe(counter.getSummary(shop).netCashBalance);
});

test("a restaurant's closing tells of a vendor who was paid, or owed, at another of its devices", () => {
  const paid = { id: "p1", supplierName: "Imran", mode: "CASH", amount: 800, paymentDate: todayKey() };
  restaurant.syncRawMaterialState("two-devices", { payments: [paid] });
  const { netCashInHand, drawer } = computeLocalClosingSummary("two-devices", todayKey());
  expect([netCashInHand, drawer?.closing]).toEqual([-800, -800]);
  const bought = { id: "b1", supplierName: "Imran", purchaseAmount: 900, purchaseDate: todayKey() };
  restaurant.syncRawMaterialState("on-credit", { purchases: [bought] });
  expect(computeLocalClosingSummary("on-credit", todayKey()).rawMaterialPurchasesTotal).toBe(900);
});
