import { expect, test } from "vitest";
import { DukanStoreEngine as counter } from "../dukanStoreEngine/index.ts";
import type { BillSettleOptions, RestaurantPaymentMode } from "./index.ts";
import { RestaurantOmniEngine as restaurant } from "./index.ts";
import { line, newShop, orderOn, slotOf } from "./testRestaurant.ts";

const asha = { customerName: "Asha", customerPhone: "9000000001" };

function settled(items = [line("dal", 200)], mode: RestaurantPaymentMode = "CASH", options: BillSettleOptions = {}) {
  const shop = newShop();
  restaurant.sendKotToKitchen(shop, "T5", items);
  return { shop, bill: restaurant.settleTableBill(shop, "T5", mode, options) };
}
const dueOf = (shop: string) => restaurant.getKhataCustomers(shop)[0]?.totalUdhaar;
const counterDue = (shop: string) => counter.getState(shop).customers[0]?.totalUdhaar;

test("a printed bill keeps its number until it is settled, whatever is ordered meanwhile", () => {
  const shop = newShop();
  expect(() => restaurant.markBillPrinted(shop, "T5")).toThrow("No items on table to print bill.");
  restaurant.sendKotToKitchen(shop, "T5", [line("dal", 200)]);
  expect(restaurant.markBillPrinted(shop, "T5", [line("papad", 20)])).toMatchObject({ lastBillNumber: "KV-1001" });
  restaurant.sendKotToKitchen(shop, "T5", [line("kulfi", 60)]);
  expect(restaurant.markBillPrinted(shop, "T5").lastBillNumber).toBe("KV-1001");
  expect(restaurant.settleTableBill(shop, "T5", "CASH")).toMatchObject({ billNumber: "KV-1001", grossTotal: 280 });
  expect(slotOf(shop, "T5")).toMatchObject({ status: "VACANT", activeItems: [], activeKotNumbers: [] });
  expect(restaurant.getState(shop).nextBillNumber).toBe(1002);
  expect(() => restaurant.settleTableBill(shop, "T5", "CASH")).toThrow("Cannot settle empty bill.");
});

test("guests pay one by one; the last one frees the table and takes the printed number", () => {
  const shop = newShop();
  restaurant.sendKotToKitchen(shop, "T2", [line("naan", 40, 3), line("dal", 200)]);
  restaurant.markBillPrinted(shop, "T2");
  const naan = { dishId: "naan", portion: "FULL" as const };
  const first = restaurant.settleTableSplitBill(
    shop,
    "T2",
    [
      { ...naan, qty: 1 },
      { ...naan, qty: 1 },
    ],
    "UPI",
  );
  expect(first).toMatchObject({
    remainingItemsCount: 2,
    bill: { billNumber: "KV-1002", tableLabel: "Table 2 (Split)", grossTotal: 80 },
  });
  expect(orderOn(shop, "T2")).toEqual(["naan×1", "dal×1"]);
  expect(() => restaurant.settleTableSplitBill(shop, "T2", [{ ...naan, dishId: "x", qty: 1 }], "UPI")).toThrow(
    "Split bill",
  );
  const last = restaurant.settleTableSplitBill(
    shop,
    "T2",
    [
      { ...naan, qty: 5 },
      { ...naan, dishId: "dal", qty: 1 },
    ],
    "CASH",
  );
  expect(last).toMatchObject({ remainingItemsCount: 0, bill: { billNumber: "KV-1001", grossTotal: 240 } });
  expect(slotOf(shop, "T2").status).toBe("VACANT");
});

test("totals and payment parts are recorded as the counter means them", () => {
  const cases: [BillSettleOptions, RestaurantPaymentMode, object][] = [
    [{ discountAmount: 900 }, "CASH", { discountAmount: 300.5, grossTotal: 0 }],
    [{}, "CASH", { grossTotal: 301, cashPaid: 301, paymentMode: "CASH" }],
    [{ gstEnabled: true, gstAmount: 25 }, "UPI", { cgstAmount: 12.5, sgstAmount: 12.5, grossTotal: 326 }],
    [{ cashPaid: 200, upiPaid: 101 }, "CASH", { paymentMode: "SPLIT", udhaarAmount: 0 }],
    [{ cashPaid: 200, ...asha }, "CASH", { paymentMode: "SPLIT", udhaarAmount: 101, khataCustomerName: "Asha" }],
    [
      { roundOffAdjustment: -0.5, packagingCharge: 20 },
      "CARD",
      { grossTotal: 320, cardPaid: 320, packagingCharge: 20 },
    ],
  ];
  for (const [options, mode, expected] of cases) {
    expect(settled([line("thali", 300.5)], mode, options).bill, JSON.stringify(options)).toMatchObject(expected);
  }
});

test("credit without a name is refused, and nothing of the bill is kept", () => {
  const shop = newShop();
  const dish = restaurant.addDish(shop, { name: "Dal", fullPrice: 200, stockQty: 5 });
  restaurant.sendKotToKitchen(shop, "T5", [line(dish.id, 200)]);
  const before = restaurant.getState(shop);
  expect(() => restaurant.settleTableBill(shop, "T5", "UDHAAR", { customerName: "Walk-in Guest" })).toThrow(
    "Select a Regular Udhaar",
  );
  expect(restaurant.getState(shop)).toBe(before);
  restaurant.settleTableBill(shop, "T5", "UDHAAR", asha);
  expect(restaurant.getMenu(shop)[0]!.stockQty).toBe(4);
});

test("two diners of one name and two mobiles have two accounts", () => {
  const { shop } = settled([line("dal", 200)], "UDHAAR", { customerName: "Ramesh", customerPhone: "9000000001" });
  restaurant.sendKotToKitchen(shop, "T1", [line("dal", 300)]);
  restaurant.settleTableBill(shop, "T1", "UDHAAR", { customerName: "Ramesh", customerPhone: "+91 90000 00002" });
  expect(restaurant.getKhataCustomers(shop).map(({ totalUdhaar }) => totalUdhaar)).toEqual([300, 200]);
});

test("whatever is corrected, the due stays what the surviving bills and repayments say", () => {
  const { shop, bill } = settled([line("thali", 700)], "UDHAAR", { ...asha, cashPaid: 200 });
  const account = restaurant.getKhataCustomers(shop)[0]!;
  expect(account).toMatchObject({ totalBilled: 700, totalPaid: 200, totalUdhaar: 500 });
  restaurant.recordKhataPayment(shop, account.id, 9_999);
  const steps: [string, () => unknown, number][] = [
    ["repaid", () => {}, 0],
    ["a name corrected", () => restaurant.updateBill(shop, bill.id, { offerLabel: "Diwali" }), 0],
    ["voided", () => restaurant.rejectBill(shop, bill.id), 0],
    ["brought back", () => restaurant.approveBill(shop, bill.id), 0],
    ["a dish more", () => restaurant.updateBill(shop, bill.id, { items: [line("thali", 800)] }), 100],
    ["deleted", () => restaurant.softDeleteBill(shop, bill.id), 0],
    ["restored", () => counter.restoreFromRecycleBin(counter.getRecycleBin(shop)[0]!.id, shop), 100],
    ["paid in cash after all", () => restaurant.updateBill(shop, bill.id, { paymentMode: "CASH" }), 0],
    ["a due set by hand", () => restaurant.updateKhataCustomer(shop, account.id, { totalUdhaar: 90 }), 90],
  ];
  for (const [what, step, due] of steps) {
    step();
    expect([dueOf(shop), counterDue(shop)], what).toEqual([due, due]);
  }
});

test("credit whose account was deleted does not grow until somebody says whose it is", () => {
  const { shop, bill } = settled([line("thali", 700)], "UDHAAR", asha);
  restaurant.softDeleteKhataAccount(shop, restaurant.getKhataCustomers(shop)[0]!.id);
  const more = { items: [line("thali", 800)] };
  expect(() => restaurant.updateBill(shop, bill.id, more)).toThrow("Select a Regular Udhaar");
  expect(restaurant.updateBill(shop, bill.id, { offerLabel: "Diwali" })?.grossTotal).toBe(700);
  restaurant.updateBill(shop, bill.id, { ...more, ...asha });
  expect([restaurant.getKhataCustomers(shop).length, dueOf(shop), counterDue(shop)]).toEqual([1, 800, 800]);
});

test("a corrected name leaves the money alone; a bill at 0 % GST stays there", () => {
  const online = (shop: string) =>
    restaurant.recordOnlinePlatformOrder(shop, {
      platform: "ZOMATO",
      externalOrderId: "#12",
      items: [line("dal", 400)],
      packagingCharge: 20,
      platformPayoutAmount: 350,
    });
  const shop = newShop();
  expect(online(shop)).toMatchObject({
    billNumber: "ZOM-1001",
    tableLabel: "Zomato #12",
    grossTotal: 350,
    upiPaid: 350,
  });
  const [bill] = restaurant.getBills(shop);
  expect(restaurant.updateBill(shop, bill!.id, { customerName: "Asha" })).toMatchObject({
    grossTotal: 350,
    customerName: "Asha",
  });

  const gst = settled([line("dal", 200)], "CASH", { gstEnabled: true, gstSlabPercent: 0, gstAmount: 0 });
  expect(restaurant.updateBill(gst.shop, gst.bill.id, { discountAmount: 50 })).toMatchObject({
    gstAmount: 0,
    grossTotal: 150,
  });
  expect(restaurant.updateBill(gst.shop, gst.bill.id, { gstSlabPercent: 5 })).toMatchObject({
    cgstAmount: 4,
    grossTotal: 158,
    cashPaid: 158,
  });
  const undivided = { gstEnabled: true, gstSlabPercent: 5, gstAmount: 10, cgstAmount: 0, sgstAmount: 0 };
  const whole = settled([line("dal", 200)], "CASH", undivided);
  expect(restaurant.updateBill(whole.shop, whole.bill.id, { discountAmount: 40 })).toMatchObject({
    gstAmount: 8,
    cgstAmount: 0,
    sgstAmount: 0,
  });
  const untaxed = settled([line("dal", 200)], "CASH");
  expect(restaurant.updateBill(untaxed.shop, untaxed.bill.id, { gstEnabled: true })).toMatchObject({
    gstSlabPercent: 5,
    grossTotal: 210,
  });
  expect(() => restaurant.updateBill(gst.shop, gst.bill.id, { paymentMode: "UDHAAR" })).toThrow(
    "Select a Regular Udhaar",
  );
});

test("a staff bill waits for approval when the shop asks for it, and owes nothing before", async () => {
  const session = await import("../authSession.ts");
  const shop = newShop();
  restaurant.syncRestaurantMeta(shop, { requireAdminApprovalForStaffBills: true });
  session.storeStaffSession({
    token: "t",
    user: { id: "u", role: "STAFF_CASHIER", fullName: "Ravi" },
    tenant: { id: shop },
  } as never);
  restaurant.sendKotToKitchen(shop, "T5", [line("dal", 200)]);
  const bill = restaurant.settleTableBill(shop, "T5", "UDHAAR", asha);
  session.clearStaffSession();
  expect(bill).toMatchObject({ approvalStatus: "PENDING_APPROVAL", createdByRole: "STAFF", udhaarApplied: false });
  expect([dueOf(shop), counterDue(shop)]).toEqual([0, undefined]);
  expect(restaurant.approveAllPendingBills(shop)).toBe(1);
  expect([dueOf(shop), counterDue(shop)]).toEqual([200, 200]);
  expect(restaurant.approveAllPendingBills(shop)).toBe(0);
});
