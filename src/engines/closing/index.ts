/** The day's hisab as this device's own books give it, also without a network. */
import type { DayKey } from "../../shared/days.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import {
  type ClosingPurchase,
  closingFigures,
  type DayBill,
  type DayEntries,
  deviceDay,
  type LocalClosingSummary,
  restaurantDay,
} from "../../utils/closing/index.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { paymentsOf, RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import { drawerOfCounter, drawerOfTables } from "../account/drawer.ts";
import { outsideMoney, outsideSales } from "../account/money.ts";
import { profitIn } from "../account/profit.ts";
import { readPurchases } from "../purchases/purchaseBook.ts";
import { RawMaterialSupplierEngine } from "../rawMaterials/rawMaterialSupplierEngine.ts";
import { StaffPayrollEngine } from "../staff/staffPayrollEngine.ts";
import { counterDay } from "./counterDay.ts";

export function computeLocalClosingSummary(businessId: string, dateKey: DayKey): LocalClosingSummary {
  const shared = RestaurantOmniEngine.getState(businessId);
  // As for the drawer: the copies that the restaurant carries also say what was bought and paid at its other devices.
  const { purchases = RawMaterialSupplierEngine.getState(businessId).purchases } = shared.rawMaterialState ?? {};
  const books = {
    ...shared,
    rawMaterialState: {
      purchases,
      payments: paymentsOf(businessId, shared.rawMaterialState, "raw_material_suppliers"),
    },
    staffPayrollState: { payments: paymentsOf(businessId, shared.staffPayrollState, "staff_payroll") },
  };
  const day = restaurantDay(books, deviceDay(dateKey));
  return { ...summaryOf(dateKey, day), drawer: drawerOfTables(businessId, dateKey) };
}

/** For a shop that sells over the counter: the same figures from the counter's own books. */
export function computeCounterClosingSummary(businessId: string, dateKey: DayKey): LocalClosingSummary {
  // They lie by day already, so that nobody looks through years of them.
  const bills = DukanStoreEngine.getBillsByDay(businessId).on(dateKey);
  const books = { ...DukanStoreEngine.getState(businessId), bills };
  const span = deviceDay(dateKey);
  const salaries = StaffPayrollEngine.getState(businessId).payments;
  const day = counterDay(
    books,
    salaries,
    RawMaterialSupplierEngine.getState(businessId),
    span,
    outsideMoney(businessId),
    outsideSales(businessId),
  );
  const summary = summaryOf(dateKey, withGoods(day, businessId, dateKey));
  const { profit: netProfit } = profitIn(businessId, dateKey, dateKey);
  return { ...summary, netProfit, drawer: drawerOfCounter(businessId, dateKey) };
}

/** A day's `billedSales` alone, from sums that are kept: so a fortnight of them costs no look at its bills. */
export function soldOn(businessId: string, day: DayKey, isRestaurant: boolean): number {
  if (isRestaurant) return RestaurantOmniEngine.getSales(businessId, day).sales;
  const { billedSales, billedAtTables } = profitIn(businessId, day, day);
  return roundPaise(billedSales - billedAtTables);
}

/** With the goods that came in by a purchase of the back office or went back by a return, one line a paper. */
function withGoods(day: DayEntries, businessId: string, dateKey: DayKey): DayEntries {
  const { invoices, returns } = readPurchases(businessId);
  const bought = invoices
    .filter(({ invoiceDate }) => invoiceDate === dateKey)
    .map(({ supplierSnapshot, items, grandTotal }) => goodsOf(supplierSnapshot.supplierName, items, grandTotal));
  const sentBack = returns
    .filter(({ status, returnDate }) => status === "COMPLETED" && returnDate === dateKey)
    .map(({ supplierName, items, grandTotal }) => goodsOf(supplierName, items, -grandTotal));
  return { ...day, rawPurchases: [...day.rawPurchases, ...bought, ...sentBack] };
}

const goodsOf = (supplierName: string, items: readonly { productName: string }[], amount: number): ClosingPurchase => ({
  supplierName,
  category: "",
  itemName: `${amount < 0 ? "Wapas: " : ""}${items.map(({ productName }) => productName).join(", ")}`,
  quantity: items.length,
  unit: items.length === 1 ? "item" : "items",
  amount,
});

function summaryOf(dateKey: DayKey, day: DayEntries): LocalClosingSummary {
  const ordersOf = (platform: DayBill["platform"]) => day.bills.filter((bill) => bill.platform === platform);
  const zomato = ordersOf("ZOMATO");
  const swiggy = ordersOf("SWIGGY");
  const totalOf = (bills: readonly DayBill[]) => sumOf(bills, ({ line }) => line.grossTotal);
  return {
    dateKey,
    ...closingFigures(day),
    zomatoTotal: totalOf(zomato),
    zomatoCount: zomato.length,
    swiggyTotal: totalOf(swiggy),
    swiggyCount: swiggy.length,
    bills: day.bills.map(({ line }) => line),
    rawPurchases: [...day.rawPurchases],
    vendorPayouts: [...day.vendorPayouts],
    staffPayouts: [...day.staffPayouts],
    expenses: [...day.expenses],
  };
}
