import { expect, test } from "vitest";
import { DukanStoreEngine } from "../dukanStoreEngine/index.ts";
import { RestaurantOmniEngine as restaurant, type TableOrderItem } from "./index.ts";

const line = (dishId: string, unitPrice: number, qty = 1): TableOrderItem => ({
  dishId,
  name: dishId,
  portion: "FULL",
  unitPrice,
  unitMakingCost: 10,
  qty,
  isVeg: true,
});

test("smoke", () => {
  const shop = "s1";
  expect(restaurant.getState(shop).tables).toHaveLength(14);
  restaurant.sendKotToKitchen(shop, "T5", [line("naan", 40, 2), line("dal", 200)]);
  restaurant.sendKotToKitchen(shop, "T5", [line("naan", 40, 1)]);
  expect(restaurant.getTables(shop)[4]).toMatchObject({ status: "OCCUPIED", activeKotNumbers: [1, 2] });
  expect(restaurant.getTables(shop)[4]!.activeItems.map((l) => [l.dishId, l.qty])).toEqual([
    ["naan", 3],
    ["dal", 1],
  ]);
  const bill = restaurant.settleTableBill(shop, "T5", "UDHAAR", { customerName: "Asha", customerPhone: "9000000001" });
  expect(bill).toMatchObject({ grossTotal: 320, udhaarAmount: 320, billNumber: "KV-1001" });
  expect(restaurant.getTables(shop)[4]).toMatchObject({ status: "VACANT", activeItems: [] });
  const account = restaurant.getKhataCustomers(shop)[0]!;
  expect(account).toMatchObject({ totalUdhaar: 320, totalBilled: 320 });
  expect(DukanStoreEngine.getState(shop).customers[0]).toMatchObject({ totalUdhaar: 320 });
  restaurant.recordKhataPayment(shop, account.id, 120);
  expect(restaurant.getCarriedGallaBalance(shop).carriedGallaCash).toBe(120);
  restaurant.rejectBill(shop, bill.id, "x");
  restaurant.approveBill(shop, bill.id);
  expect(restaurant.getKhataCustomers(shop)[0]).toMatchObject({ totalUdhaar: 200, totalBilled: 320, totalPaid: 120 });
  expect(DukanStoreEngine.getState(shop).customers[0]).toMatchObject({ totalUdhaar: 200 });
  const entry = restaurant.softDeleteBill(shop, bill.id)!;
  expect(restaurant.getBills(shop)).toHaveLength(0);
  DukanStoreEngine.restoreFromRecycleBin(entry.id, shop);
  expect(restaurant.getKhataCustomers(shop)[0]).toMatchObject({ totalUdhaar: 200 });
});
