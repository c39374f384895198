import { expect, test } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { customerEngine } from "../../utils/customerEngine/index.ts";
import { DukanStoreEngine as counter, type DukanState, type KhataHolder } from "../../utils/dukanStoreEngine/index.ts";
import { withBalances } from "../../utils/parties/khata.ts";
import {
  type RestaurantOmniState,
  RestaurantOmniEngine as restaurant,
} from "../../utils/restaurantOmniEngine/index.ts";
import { line, newShop } from "../../utils/restaurantOmniEngine/testRestaurant.ts";
import { RawMaterialSupplierEngine as vendorKhata } from "../rawMaterials/rawMaterialSupplierEngine.ts";
import { receivablesOf } from "../receivables/khataDues.ts";
import { supplierEngine } from "../suppliers/index.ts";
import { binAccount } from "./changeParty.ts";
import { collectAndSave, whoCollects } from "./collect.ts";
import { withDiners } from "./diners.ts";
import { counterLines, khataOf } from "./khata.ts";
import { joinKhatas } from "./outsideKhatas.ts";
import { duesOfShop, findPerson, type Person } from "./people.ts";
import { payablesOfShop } from "./suppliers.ts";

test("a diner's passbook holds what every till and waiter booked, each once", () => {
  const at = (minute: number) => `2026-12-30T14:0${minute}:00.000Z`;
  const bill = (billNumber: string, minute: number, udhaarAmount: number) => ({
    billNumber,
    dateIso: at(minute),
    grandTotal: udhaarAmount,
    paidAmount: 0,
    udhaarAmount,
  });
  const filed = { ...bill("KV-1005", 1, 130), items: [], cashPaid: 0, upiPaid: 0, note: "Roti" };
  const ramesh = { id: "c1", name: "Ramesh", phone: "9826041200", totalUdhaar: 250, totalUdhaarGiven: 400 };
  const account = { ...ramesh, totalPaid: 150, udhaarGivenAt: at(1), billItemNote: "", billHistory: [filed] };
  const here = { id: "p1", customerId: "c1", amountPaid: 100, paymentMode: "CASH", paidAt: at(4), note: "" };
  const recovery = (id: string, minute: number, amount: number) => ({ id, dateIso: at(minute), amount, mode: "UPI" });
  const diner = {
    id: "d1",
    billHistory: [bill("KV-1006", 2, 270), bill("KV-1005", 1, 130)],
    recoveryHistory: [recovery("rec_p1", 4, 100), recovery("r2", 3, 50)],
  };
  const { customers, udhaarPayments } = withDiners(
    { customers: [account], udhaarPayments: [here] } as unknown as DukanState,
    {
      khataCustomers: [diner],
      // Somebody else's bill, after a wrong clock was put right: whatever it had dated ahead has one time.
      khataEntries: [
        { kind: "BILL", accountId: "d1", dateIso: at(1), due: 130 },
        { kind: "BILL", accountId: "d2", dateIso: at(1), due: 90 },
      ],
      deviceSync: { mirrored: { d1: { counterId: "c1" } } },
    } as unknown as RestaurantOmniState,
  );
  const lines = counterLines({ customers, udhaarPayments }, { name: "Ramesh" } as Person, customers[0]!);
  const oldestFirst = withBalances(
    lines.toSorted((a, b) => (a.entryDate < b.entryDate ? -1 : 1)),
    "debit",
  );
  expect(oldestFirst.map(({ debit, credit, runningBalance }) => [debit, credit, runningBalance])).toEqual([
    [130, 0, 130],
    [270, 0, 400],
    [0, 50, 350],
    [0, 100, 250],
  ]);
});

test("a table's bill stands in the khata and among the dues with the credit that it has now", () => {
  const shop = newShop();
  const settle = (amount: number) => {
    restaurant.sendKotToKitchen(shop, "T1", [line("thali", amount)]);
    const diner = { customerName: "Ravi", customerPhone: "9826041200" };
    return restaurant.settleTableBill(shop, "T1", "UDHAAR", diner)!;
  };
  const listed = () => {
    const [account] = khataOf(shop).accounts;
    const bills = account!.billHistory.map((bill) => [bill.billNumber, bill.udhaarAmount]);
    const dues = receivablesOf(shop, account!.id).map((due) => [due.invoiceNumber, due.outstandingAmount]);
    expect(dues).toEqual(bills);
    return [account!.totalUdhaar, ...account!.billHistory.map(({ udhaarAmount }) => udhaarAmount)];
  };
  const first = settle(500);
  const second = settle(300);
  expect(listed()).toEqual([800, 300, 500]);
  restaurant.updateBill(shop, first.id, { paymentMode: "SPLIT", cashPaid: 400, upiPaid: 0 });
  expect(listed()).toEqual([400, 300, 100]);
  restaurant.rejectBill(shop, second.id);
  expect(listed()).toEqual([100, 100]);
  restaurant.updateBill(shop, first.id, { paymentMode: "CASH" });
  expect(listed()).toEqual([0]);
  restaurant.approveBill(shop, second.id);
  expect(listed()).toEqual([300, 300]);
});

test("the counter offers everybody who buys on credit, and names what each owes the whole shop", async () => {
  const shop = "biz_one_balance";
  const actor = { id: "u1", name: "Asha", role: "CLIENT_ADMIN" };
  for (const [name, mobile, openingBalance] of [
    ["Ramesh Verma", "9826041200", 1200],
    ["Kavita Joshi", "9826041201", 0],
  ] as const) {
    customerEngine.createCustomer(shop, actor, { name, mobile, openingBalance, openingBalanceType: "RECEIVABLE" });
  }
  const credit = { customerName: "Ramesh Verma", customerPhone: "9826041200", udhaarAmount: 300 };
  const bill = counter.addQuickBill(
    {
      ...credit,
      items: [{ id: "dal", name: "Toor Dal", price: 300, quantity: 1, gstRate: 0 }],
      subTotal: 300,
      gstTotal: 0,
      grandTotal: 300,
      paymentMode: "UDHAAR",
      cashPaid: 0,
      upiPaid: 0,
      isGstBill: false,
    },
    shop,
  );
  expect(counter.khataBalanceOf(bill, shop)).toBe(300);
  joinKhatas();
  const balances = (holders: readonly KhataHolder[]) => holders.map(({ name, totalUdhaar }) => [name, totalUdhaar]);
  expect(balances(counter.getKhataHolders(shop))).toEqual([
    ["Ramesh Verma", 1500],
    ["Kavita Joshi", 0],
  ]);
  expect(counter.khataBalanceOf(bill, shop)).toBe(1500);
  expect(balances(counter.khataWithoutBill(bill.id, shop))).toContainEqual(["Ramesh Verma", 1200]);
  const { id } = customerEngine.getAllCustomers(shop).find(({ mobile }) => mobile === "9826041200")!;
  expect(await collectAndSave(shop, id, 1200, 1200, "CASH", whoCollects())).toMatchObject({ success: false });
});

test("who is archived with two khatas that come to nothing owes nothing, until he buys on credit again", async () => {
  const shop = "account-archived";
  const actor = { id: "u1", name: "Asha", role: "CLIENT_ADMIN" };
  const ahead = { name: "Sukhdev", mobile: "9826041203", openingBalance: 4500 };
  const made = customerEngine.createCustomer(shop, actor, { ...ahead, openingBalanceType: "ADVANCE" });
  const bought = supplierEngine.createSupplier(shop, actor, { ...ahead, openingBalanceType: "ADVANCE" });
  if (!made.success || !bought.success) throw new Error("not filed");
  const sell = (udhaarAmount: number) =>
    counter.addQuickBill(
      {
        customerName: "Sukhdev",
        customerPhone: "9826041203",
        items: [],
        subTotal: udhaarAmount,
        gstTotal: 0,
        grandTotal: udhaarAmount,
        paymentMode: "UDHAAR",
        cashPaid: 0,
        upiPaid: 0,
        udhaarAmount,
        isGstBill: false,
      },
      shop,
    );
  const buy = (purchaseAmount: number) => {
    const goods = { supplierName: "Sukhdev", supplierMobile: "9826041203", category: "Cycle", itemName: "Cycle" };
    vendorKhata.addPurchaseEntry(shop, { ...goods, quantity: 1, unit: "Pc", purchaseAmount });
  };
  sell(4500);
  buy(4500);
  // Without the counter's half the other one would read as money paid ahead.
  expect(binAccount(shop, findPerson(shop, made.customer.id)!.counter!.id, "Asha")).toContain("₹4,500");
  customerEngine.archiveCustomer(shop, actor, made.customer.id);
  supplierEngine.archiveSupplier(shop, actor, bought.supplier.id);
  const nobody = { total: 0, count: 0 };
  expect([duesOfShop(shop), payablesOfShop(shop)]).toEqual([nobody, nobody]);
  expect(findPerson(shop, made.customer.id)).toMatchObject({ due: 0, status: "ARCHIVED" });
  joinKhatas();
  expect(counter.getKhataHolders(shop)).toMatchObject([{ name: "Sukhdev", totalUdhaar: 0 }]);
  // He comes back, and somebody enters him once more.
  customerEngine.createCustomer(shop, actor, { name: "Sukhdev", mobile: "9826041203" });
  supplierEngine.createSupplier(shop, actor, { name: "Sukhdev", mobile: "9826041203" });
  expect([duesOfShop(shop), payablesOfShop(shop)]).toEqual([nobody, nobody]);

  sell(300);
  buy(200);
  expect([duesOfShop(shop).total, payablesOfShop(shop).total]).toEqual([300, 200]);
  expect(await collectAndSave(shop, made.customer.id, 300, 300, "CASH", whoCollects())).toMatchObject({
    success: true,
  });
  expect(duesOfShop(shop)).toEqual(nobody);
});

test("an old debt in the archive takes nobody's khata from the supplier who is there now", () => {
  const shop = "account-old-archive";
  const actor = { id: "u1", name: "Asha", role: "CLIENT_ADMIN" };
  const gupta = { name: "Gupta", mobile: "9826041205" };
  setClock(Date.now() - 60_000);
  const old = supplierEngine.createSupplier(shop, actor, { ...gupta, openingBalance: 500 });
  if (!old.success) throw new Error("not filed");
  supplierEngine.archiveSupplier(shop, actor, old.supplier.id);
  setClock();
  supplierEngine.createSupplier(shop, actor, gupta);
  const goods = { supplierName: "Gupta", supplierMobile: gupta.mobile, category: "Kirana", itemName: "Cheeni" };
  vendorKhata.addPurchaseEntry(shop, { ...goods, quantity: 1, unit: "Kg", purchaseAmount: 300 });
  expect(payablesOfShop(shop)).toEqual({ total: 300, count: 1 });
});

test("who was archived with nothing due is owed only what has come since, also beyond what had been paid ahead", () => {
  const shop = "account-settled-archive";
  const actor = { id: "u1", name: "Asha", role: "CLIENT_ADMIN" };
  const gupta = { name: "Gupta", mobile: "9826041206" };
  const made = supplierEngine.createSupplier(shop, actor, { ...gupta, openingBalance: 500 });
  if (!made.success) throw new Error("not filed");
  const khata = vendorKhata.addSupplier(shop, { ...gupta, category: "Kirana" });
  vendorKhata.recordSupplierPayment(shop, { supplierId: khata.id, amount: 500 });
  supplierEngine.archiveSupplier(shop, actor, made.supplier.id);
  expect(payablesOfShop(shop)).toEqual({ total: 0, count: 0 });
  const goods = { supplierName: "Gupta", supplierMobile: gupta.mobile, category: "Kirana", itemName: "Cheeni" };
  vendorKhata.addPurchaseEntry(shop, { ...goods, quantity: 1, unit: "Kg", purchaseAmount: 700 });
  expect(payablesOfShop(shop)).toEqual({ total: 700, count: 1 });
});

test("a khata that was deleted and opened anew has nothing to do with what its archived half still says", () => {
  const shop = "account-half-deleted";
  const actor = { id: "u1", name: "Asha", role: "CLIENT_ADMIN" };
  const sukhdev = { name: "Sukhdev", mobile: "9826041207" };
  const ahead = { ...sukhdev, openingBalance: 4500, openingBalanceType: "ADVANCE" } as const;
  const from = Date.now() - 60_000;
  setClock(from);
  const made = customerEngine.createCustomer(shop, actor, ahead);
  const bought = supplierEngine.createSupplier(shop, actor, ahead);
  if (!made.success || !bought.success) throw new Error("not filed");
  const credit = (amount: number) => {
    const goods = { supplierName: "Sukhdev", supplierMobile: sukhdev.mobile, category: "Cycle", itemName: "Cycle" };
    vendorKhata.addPurchaseEntry(shop, { ...goods, quantity: 1, unit: "Pc", purchaseAmount: amount });
    return counter.addUdhaarDebit({ customerName: "Sukhdev", customerPhone: sukhdev.mobile, amount }, shop)!;
  };
  const { id } = credit(4500);
  customerEngine.archiveCustomer(shop, actor, made.customer.id);
  supplierEngine.archiveSupplier(shop, actor, bought.supplier.id);
  counter.softDeleteUdhaarAccount(id, "Asha", shop);
  vendorKhata.deleteSupplier(shop, vendorKhata.getSupplierSummaries(shop)[0]!.id);
  setClock(from + 30_000);
  credit(300);
  setClock();
  expect([duesOfShop(shop).total, payablesOfShop(shop).total]).toEqual([300, 300]);
});

test("who was archived and owes again pays in whichever khata it stands", async () => {
  const shop = "account-pays-again";
  const actor = { id: "u1", name: "Asha", role: "CLIENT_ADMIN" };
  const credit = (amount: number) =>
    counter.addUdhaarDebit({ customerName: "Sukhdev", customerPhone: "9826041208", amount }, shop)!;
  const { id } = credit(100);
  await collectAndSave(shop, id, 100, 600, "CASH", whoCollects());
  const sukhdev = { name: "Sukhdev", mobile: "9826041208", openingBalance: 500 };
  const made = customerEngine.createCustomer(shop, actor, { ...sukhdev, openingBalanceType: "RECEIVABLE" });
  if (!made.success) throw new Error("not filed");
  customerEngine.archiveCustomer(shop, actor, made.customer.id);
  credit(700);
  const shares = { counter: 200, office: 500 };
  expect(await collectAndSave(shop, id, 700, 700, "CASH", whoCollects())).toEqual({ success: true, shares });
  expect(duesOfShop(shop).total).toBe(0);
});
