import { render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, test } from "vitest";
import { creditors, payTo } from "../../engines/account/suppliers.ts";
import { RawMaterialSupplierEngine } from "../../engines/rawMaterials/rawMaterialSupplierEngine.ts";
import { supplierEngine } from "../../engines/suppliers/index.ts";
import { StaffActivityEngine } from "../../utils/staffActivityEngine.ts";
import { KitProvider } from "../page/KitProvider.tsx";
import { QuickPurchaseDialog } from "./QuickPurchaseDialog.tsx";

test("of two suppliers with one name and one due, the right one can be chosen and paid", async () => {
  const shop = "beej-bhandar";
  for (const supplierMobile of ["9826100001", "9826100002"]) {
    RawMaterialSupplierEngine.addPurchaseEntry(shop, {
      supplierName: "Sharma Traders",
      supplierMobile,
      category: "General",
      itemName: "GI Taar",
      unit: "Metre",
      purchaseAmount: 800,
    });
  }
  render(<QuickPurchaseDialog businessId={shop} initialTab="VENDOR_PAYMENT" onClose={() => undefined} />, {
    wrapper: KitProvider,
  });
  await userEvent.click(screen.getByRole("combobox", { name: "Select Vendor / Supplier" }));
  await userEvent.click(await screen.findByRole("option", { name: /^Sharma Traders · 9826100001 .*Due ₹800$/ }));
  await userEvent.type(screen.getByLabelText(/^Amount Paid/), "300");
  await userEvent.click(screen.getByRole("button", { name: "Record Vendor Payment" }));
  const dues = () =>
    RawMaterialSupplierEngine.getSupplierSummaries(shop).map(({ mobile, remainingPayable }) => [
      mobile,
      remainingPayable,
    ]);
  await expect
    .poll(() => dues().toSorted())
    .toEqual([
      ["9826100001", 500],
      ["9826100002", 800],
    ]);
});

test("who is owed from written purchases alone can be paid, too, and not twice from two windows", async () => {
  const shop = "loha-bhandar";
  const jain = { name: "Jain Traders", mobile: "9826100003", openingBalance: 11_989 };
  const asha = { id: "u1", name: "Asha" };
  supplierEngine.createSupplier(shop, asha, jain);
  render(<QuickPurchaseDialog businessId={shop} initialTab="VENDOR_PAYMENT" onClose={() => undefined} />, {
    wrapper: KitProvider,
  });
  screen.getByText("₹11,989");
  await userEvent.type(screen.getByLabelText(/^Amount Paid/), "989");
  payTo(shop, creditors(shop)[0]!, { amount: 989, method: "CASH" }, asha);
  const record = screen.getByRole("button", { name: "Record Vendor Payment" });
  await userEvent.click(record);
  await screen.findByText(/ab ₹11,000 hai/);
  expect(creditors(shop)[0]?.due).toBe(11_000);
  await userEvent.click(record);
  await expect.poll(() => creditors(shop)[0]?.due).toBe(10_011);
  const logged = StaffActivityEngine.getCachedActivities(shop).map(({ actionSummary }) => actionSummary);
  expect(logged).toEqual(["Paid ₹989 (CASH) to Jain Traders", "Paid ₹989 (CASH) to Jain Traders"]);
});
