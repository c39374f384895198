import { act, cleanup, render, screen, waitFor, within } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { beforeEach, expect, it, vi } from "vitest";
import { openShelf } from "../../../engines/account/shelf.ts";
import { planFromBill } from "../../../engines/emi/index.ts";
import * as printing from "../../../engines/printing/index.ts";
import { KitProvider } from "../../../ui/page/KitProvider.tsx";
import * as documents from "../../../utils/documents/index.ts";
import { DukanStoreEngine } from "../../../utils/dukanStoreEngine/index.ts";
import { saveGstBillingConfig } from "../../../utils/gstBilling.ts";
import { productCatalogEngine as catalog } from "../../../utils/productCatalogEngine/index.ts";
import { safeStorage } from "../../../utils/safeStorage.ts";
import { scan } from "../testScan.ts";
import { FastTouchPos } from "./FastTouchPos.tsx";

vi.mock(import("../../../engines/printing/index.ts"), { spy: true });
vi.mock(import("../../../utils/documents/index.ts"), { spy: true });

let businessId = "";
let shops = 0;
const billsOf = () => DukanStoreEngine.getState(businessId).bills;
const stockOf = (id: string) => DukanStoreEngine.getState(businessId).stockOverrides[id]?.availableQty;
const tile = (name: string) => screen.getByRole("button", { name });
const press = (name: string | RegExp) => userEvent.click(screen.getByRole("button", { name }));

beforeEach(() => {
  businessId = `fast_${shops++}`;
  vi.mocked(documents.whenSaved).mockReset().mockResolvedValue({ saved: true });
  vi.mocked(documents.savingTrouble).mockReset().mockReturnValue(null);
  vi.mocked(printing.printReceipt).mockReset().mockResolvedValue({ ok: true, message: "Printed" });
  saveGstBillingConfig(businessId, { gstEnabledDefault: true, gstin: "23ABCDE1234F1Z5" });
  const item = (id: string, name: string, sellingRate: number) =>
    DukanStoreEngine.upsertStockItem({ id, name, sellingRate, unit: "Pc", availableQty: 50 }, businessId);
  item("tea", "Tea", 105);
  item("ghee", "Ghee", 350);
  openCounter();
});

const openCounter = () =>
  render(
    <KitProvider>
      <FastTouchPos
        businessId={businessId}
        onSwitchToDetailedRegister={() => {}}
        onNavigateToKhata={() => {}}
        onVoidBill={() => {}}
      />
    </KitProvider>,
  );

it("rings up and prints the commonest bill with two taps, however often the button is pressed", async () => {
  await userEvent.click(tile("Tea"));
  await userEvent.dblClick(screen.getByRole("button", { name: "Save & Print" }));
  expect(await screen.findByText("BILL-1001 saved")).toBeTruthy();
  expect(billsOf()).toHaveLength(1);
  expect(billsOf()[0]).toMatchObject({ grandTotal: 110, gstTotal: 5.25, upiPaid: 110, customerName: "Walk-in Guest" });
  const slip = vi.mocked(printing.printReceipt).mock.calls[0]![0];
  expect(slip).toMatchObject({ billNumber: "BILL-1001", gstin: "23ABCDE1234F1Z5" });
  // A grocer has no tables.
  expect(slip.tableLabel).toBeUndefined();

  await press("Print again");
  await waitFor(() => expect(printing.printReceipt).toHaveBeenCalledTimes(2));
  expect(billsOf()).toHaveLength(1);
});

it("gives the tap after a save to the next customer", async () => {
  await userEvent.click(tile("Tea"));
  await press("Save & Print");
  await screen.findByText("BILL-1001 saved");
  await userEvent.click(tile("Ghee"));
  await press("Save & Print");
  await screen.findByText("BILL-1002 saved");
  expect(billsOf().map(({ items }) => items.map(({ name }) => name))).toEqual([["Ghee"], ["Tea"]]);
});

it("corrects a bill in place, and the shelf with it", async () => {
  await userEvent.click(tile("Tea"));
  await press("Save & Print");
  await press("Edit");
  await userEvent.click(tile("Tea"));
  await press("Save & Print");
  await screen.findByText("BILL-1001 saved");
  expect(billsOf()).toHaveLength(1);
  expect([billsOf()[0]?.subTotal, stockOf("tea")]).toEqual([210, 48]);

  // Voided while it lay open here, it counts nowhere; what is sold on it is a new bill.
  await press("Edit");
  act(() => void DukanStoreEngine.voidQuickBill(billsOf()[0]!.id, "Wrong items", "Owner", businessId));
  await press("Save & Print");
  await screen.findByText("BILL-1002 saved");
  expect(billsOf().map(({ approvalStatus }) => approvalStatus)).toEqual([undefined, "REJECTED"]);
  expect(stockOf("tea")).toBe(48);
});

it("leaves a bill's credit as it is while instalments pay for it", async () => {
  await userEvent.click(tile("Ghee"));
  await press("Udhaar");
  await userEvent.type(screen.getByPlaceholderText("Customer name"), "Sunita");
  await userEvent.type(screen.getByPlaceholderText("Mobile"), "9826011877");
  await press("Save");
  await screen.findByText("BILL-1001 saved");
  planFromBill(businessId, billsOf()[0]!, { tenureMonths: 3 });
  await press("Edit");
  await press("Cash");
  await press("Save");
  expect(await screen.findByText(/Is bill ka kisht plan hai/)).toBeTruthy();
  expect(billsOf()[0]).toMatchObject({ paymentMode: "UDHAAR", cashPaid: 0 });
});

it("prints the finished bill as the books have it now, and shows none that a restore took away", async () => {
  const key = `zr_${businessId}_dukan_store_v1`;
  const before = safeStorage.getItem(key)!;
  await userEvent.click(tile("Tea"));
  await press("Save");
  await screen.findByText("BILL-1001 saved");
  // Another window has sold under its number while the disk was full.
  act(() => safeStorage.setItem(key, safeStorage.getItem(key)!.replaceAll("BILL-1001", "BILL-1002")));
  await press("Print");
  expect(vi.mocked(printing.printReceipt).mock.lastCall![0].billNumber).toBe("BILL-1002");

  act(() => safeStorage.setItem(key, before));
  expect(await screen.findByText("Bill khaali hai")).toBeTruthy();
});

it("opens an earlier bill only with the owner's PIN, and prints the tax that it was charged", async () => {
  DukanStoreEngine.setAdminSecurityPin(businessId, "2580");
  const items = [{ id: "tea", name: "Tea", price: 100, quantity: 1, gstRate: 18, detail: "Batch B-1" }];
  const totals = { subTotal: 100, gstTotal: 18, grandTotal: 118, upiPaid: 118, cashPaid: 0, udhaarAmount: 0 };
  const bill = { customerName: "Asha", items, ...totals, paymentMode: "UPI", isGstBill: true } as const;
  act(() => void DukanStoreEngine.addQuickBill(bill, businessId));
  await press("Recent bills");
  await userEvent.click(await screen.findByRole("button", { name: "Edit BILL-1001" }));
  await userEvent.type(await screen.findByLabelText(/^Enter Admin Security PIN/), "2581{Enter}");
  await screen.findByText("Incorrect Admin Security PIN. Please check and try again.");
  expect(screen.queryByText("BILL-1001 edit")).toBeNull();
  await userEvent.type(screen.getByLabelText(/^Enter Admin Security PIN/), "{Backspace}0{Enter}");
  expect(await screen.findByText("BILL-1001 edit")).toBeTruthy();
  // The batch is changed on its line; a tile of its own would be mistaken for the one of the shelf.
  expect(tile("Tea").textContent).not.toContain("1x");
  await press("Save & Print");
  await screen.findByText("BILL-1001 saved");
  expect(vi.mocked(printing.printReceipt).mock.calls[0]![0]).toMatchObject({
    gstRatePercent: 18,
    gstTotal: 18,
    items: [{ note: "Batch B-1" }],
  });
});

it("shows a bill that could not be stored as what it is, and neither prints nor sends it by itself", async () => {
  const reason = "This device is full.";
  vi.mocked(documents.whenSaved).mockResolvedValue({ saved: false, reason });
  vi.mocked(documents.savingTrouble).mockReturnValue(reason);
  const chat = vi.spyOn(window, "open").mockReturnValue(null);
  await userEvent.click(tile("Tea"));
  await press("WhatsApp");
  expect(await screen.findByText("BILL-1001 abhi save nahi hua")).toBeTruthy();
  expect(chat).not.toHaveBeenCalled();
  await userEvent.click(tile("Tea"));
  await press("Save & Print");
  expect(await screen.findByText("BILL-1002 abhi save nahi hua")).toBeTruthy();
  expect(screen.getByText(reason)).toBeTruthy();
  expect(printing.printReceipt).not.toHaveBeenCalled();
  expect(screen.queryByText("BILL-1002 saved")).toBeNull();
});

it("follows the shop's GST switch, also for a cart that was begun before", async () => {
  await userEvent.click(tile("Tea"));
  cleanup();
  saveGstBillingConfig(businessId, { gstEnabledDefault: false });
  openCounter();
  await press("Save & Print");
  await screen.findByText("BILL-1001 saved");
  expect(billsOf()[0]).toMatchObject({ grandTotal: 105, gstTotal: 0, isGstBill: false });
});

it("taxes the last pieces of what the catalogue has archived as before", async () => {
  const asha = { id: "u1", name: "Asha" };
  const taxConfig = { taxType: "TAXABLE", gstRate: 18, isInclusiveOfTax: true } as const;
  act(() => {
    const bag = { name: "Bag", categoryId: "c", unitId: "unit_pcs", sellingPrice: 400, taxConfig };
    const made = catalog.createProduct(businessId, bag, asha);
    if (!made.success) throw new Error(made.error);
    openShelf(businessId);
    catalog.archiveProduct(businessId, made.product.id, asha);
  });
  await userEvent.click(tile("Bag"));
  await press("Save");
  await screen.findByText("BILL-1001 saved");
  expect(billsOf()[0]).toMatchObject({ grandTotal: 400, gstTotal: 61.02 });
});

it("sells 250 grams, and takes a code that nobody knows to the new item, which keeps it", async () => {
  scan("8901063012004");
  const field = (label: string) => screen.findByLabelText<HTMLInputElement>(label);
  expect((await field("Barcode")).value).toBe("8901063012004");
  await userEvent.type(await field("Item name"), "Cheeni");
  await userEvent.type(await field("Price"), "46");
  await userEvent.selectOptions(await field("Unit"), "Kg");
  await userEvent.type(await field("On the shelf"), "20");
  await userEvent.type(await field("Buying price bina GST"), "41.50");
  await press("Add to bill");
  const line = screen.getByRole("group", { name: "Quantity of Cheeni" });
  await userEvent.click(within(line).getByText("1"));
  // What stands in the field is replaced, and F8 counts it.
  await userEvent.keyboard("0.25{F8}");
  await screen.findByText("BILL-1001 saved");
  scan("8901063012004");
  await press("Save & Print");
  await screen.findByText("BILL-1002 saved");
  expect(billsOf().map(({ items, subTotal }) => [items[0]?.quantity, subTotal])).toEqual([
    [1, 46],
    [0.25, 11.5],
  ]);
  const sugar = Object.values(DukanStoreEngine.getState(businessId).stockOverrides).find(({ unit }) => unit === "Kg");
  expect(sugar).toMatchObject({ availableQty: 18.75, buyingRate: 41.5 });
});

it("sells a part of what the shop measures in a unit of its own", async () => {
  const asha = { id: "u1", name: "Asha" };
  act(() => {
    catalog.createUnit(businessId, { name: "Tola", code: "TOLA", allowDecimal: true }, asha);
    const kesar = { id: "kesar", name: "Kesar", sellingRate: 3000, unit: "TOLA", availableQty: 5 };
    DukanStoreEngine.upsertStockItem(kesar, businessId);
  });
  await userEvent.click(tile("Kesar"));
  await userEvent.click(screen.getByTitle("Type the quantity"));
  await userEvent.keyboard("0.4{Enter}");
  expect(screen.getByText("1 piece")).toBeTruthy();
  await press("Save");
  await screen.findByText("BILL-1001 saved");
  expect([billsOf()[0]?.subTotal, stockOf("kesar")]).toEqual([1200, 4.6]);
});

it("asks for who owes, saves without paper, and counts a corrected bill's credit once", async () => {
  await press("Udhaar");
  await userEvent.click(tile("Tea"));
  await press("Save & Print");
  // The cashier types on at once.
  await waitFor(() => expect(document.activeElement).toBe(screen.getByLabelText("Customer name")));
  await userEvent.keyboard("Asha");
  await userEvent.type(screen.getByLabelText("Mobile"), "9826041200");
  await press("Save");
  await screen.findByText("BILL-1001 saved");
  expect(printing.printReceipt).not.toHaveBeenCalled();

  await press("Edit");
  await userEvent.click(tile("Tea"));
  const owes = await screen.findByText(/Purana Baaki/);
  expect(owes.textContent).toBe("Purana Baaki: ₹0 + Naya Bill: ₹221 = Naya Kul Udhaar: ₹221");
});

it("fills the shelf item by item, without a bill, from a name that was looked for in vain", async () => {
  await userEvent.type(screen.getByLabelText("Search item"), "Poha");
  await press('"Poha" jodein');
  await userEvent.type(await screen.findByLabelText("Price"), "60");
  await press("Save, agla item");
  expect(screen.getByLabelText<HTMLInputElement>("Item name").value).toBe("");
  await userEvent.click(screen.getByLabelText("Close"));
  expect([tile("Poha"), screen.getByText("Bill khaali hai")]).toHaveLength(2);
});
