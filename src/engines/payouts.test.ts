import { expect, test } from "vitest";
import { newId } from "../shared/ids.ts";
import { DukanStoreEngine as counter } from "../utils/dukanStoreEngine/index.ts";
import { deleteDrawerExpense, followDrawerExpense } from "./payouts.ts";
import { RawMaterialSupplierEngine as vendors } from "./rawMaterials/rawMaterialSupplierEngine.ts";
import { StaffPayrollEngine as payroll } from "./staff/staffPayrollEngine.ts";

test("a payment is deleted, brought back and put right in the drawer and in the khata alike", () => {
  const shop = newId("payouts");
  const bought = { supplierName: "Jain", category: "Kirana", itemName: "Cheeni", unit: "Kg", purchaseAmount: 900 };
  const { purchase } = vendors.addPurchaseEntry(shop, bought);
  const kist = vendors.recordSupplierPayment(shop, { supplierId: purchase.supplierId, amount: 300 });
  const asha = payroll.upsertStaffMember(shop, { name: "Asha" });
  payroll.recordSalaryPayment(shop, { staffId: asha.id, amount: 500, mode: "CASH" });

  const standing = () => [
    counter.getSummary(shop).netCashBalance,
    vendors.getSupplierSummaries(shop)[0]?.remainingPayable,
    payroll.getState(shop).payments.map(({ amount }) => amount),
  ];
  expect(standing()).toEqual([-800, 600, [500]]);
  const { expenses } = counter.getState(shop);
  for (const { id } of expenses) deleteDrawerExpense(shop, id, "Asha");
  expect(standing()).toEqual([0, 900, []]);

  for (const { id, originalId } of counter.getRecycleBin(shop)) {
    counter.restoreFromRecycleBin(id, shop);
    followDrawerExpense(shop, originalId);
  }
  expect(standing()).toEqual([-800, 600, [500]]);

  for (const { id, amount } of expenses) {
    counter.updatePettyExpense(id, { amount: amount - 100 }, shop);
    followDrawerExpense(shop, id);
  }
  expect(standing()).toEqual([-600, 700, [400]]);

  // From the other side, and back out of the bin.
  vendors.deletePaymentEntry(shop, kist.id);
  expect(standing()).toEqual([-400, 900, [400]]);
  const [entry] = counter.getRecycleBin(shop);
  counter.restoreFromRecycleBin(entry!.id, shop);
  followDrawerExpense(shop, entry!.originalId);
  expect(standing()).toEqual([-600, 700, [400]]);
});
