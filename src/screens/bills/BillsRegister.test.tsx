import { act, cleanup, render, screen, waitFor, within } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { afterEach, beforeEach, expect, it } from "vitest";
import { EmiEngine, planFromBill } from "../../engines/emi/index.ts";
import { KitProvider } from "../../ui/page/KitProvider.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import { setAdminSecurityPin } from "../../utils/adminSecurityPinEngine.ts";
import { type AuthSession, clearAllAuthSessions, storeAuthSession } from "../../utils/apiBase.ts";
import { DukanStoreEngine as counter } from "../../utils/dukanStoreEngine/index.ts";
import { RestaurantOmniEngine as restaurant } from "../../utils/restaurantOmniEngine/index.ts";
import { line } from "../../utils/restaurantOmniEngine/testRestaurant.ts";
import BillsRegister, { RecycleBinFirst } from "./BillsRegister.tsx";

let shop = "";
let shops = 0;
/** In the open dialog, where there is one. */
const press = (name: string | RegExp) => {
  const dialog = screen.queryAllByRole("dialog").at(-1);
  return userEvent.click((dialog ? within(dialog) : screen).getByRole("button", { name }));
};
const enterPin = async () => userEvent.type(await screen.findByLabelText(/Admin Security PIN/), "1234{Enter}");
const show = (Screen: typeof BillsRegister | typeof RecycleBinFirst = BillsRegister, openedWith = {}) => {
  const view = { businessId: shop, shop: { businessName: "Sharma Stores" }, actor: { name: "Asha" }, openedWith };
  render(
    <KitProvider>
      <Screen {...(view as ViewProps<"recycle-bin">)} openView={() => {}} />
    </KitProvider>,
  );
};
const sellTea = () =>
  counter.addQuickBill(
    {
      customerName: "Ramesh",
      customerPhone: "9000000001",
      isGstBill: false,
      items: [{ id: "tea", name: "Tea", price: 100, quantity: 5 }],
      subTotal: 500,
      gstTotal: 0,
      grandTotal: 500,
      paymentMode: "UDHAAR",
      cashPaid: 0,
      upiPaid: 0,
      udhaarAmount: 500,
    },
    shop,
  );
const stock = () => counter.getState(shop).stockOverrides.tea?.availableQty;
const owed = () => counter.getState(shop).customers[0]?.totalUdhaar;

beforeEach(() => {
  shop = `register_${shops++}`;
  counter.setActiveTenant(shop);
  setAdminSecurityPin(shop, "1234", "Owner");
  counter.upsertStockItem({ id: "tea", name: "Tea", sellingRate: 100, availableQty: 50 }, shop);
});
afterEach(() => {
  cleanup();
  clearAllAuthSessions();
});

it("corrects, voids and restores a counter bill behind the PIN, and the books follow", async () => {
  const { id, billNumber } = sellTea();
  show();
  await press(`Edit ${billNumber}`);
  await enterPin();
  await press("One less Tea");
  await press("One less Tea");
  await press("Save & Regenerate");
  expect(await screen.findByText(`Saved & Regenerated ${billNumber} (₹300).`)).toBeTruthy();
  expect([stock(), owed()]).toEqual([47, 300]);

  await press(`Void`);
  await enterPin();
  await userEvent.type(await screen.findByRole("textbox", { name: /Reason/ }), "   ");
  await press(/^Void BILL/);
  expect(await screen.findByText("Please enter a Void / Reject reason note.")).toBeTruthy();
  // Another window corrects it meanwhile, and whoever stands here gives back what is written here.
  const two = { items: [{ id: "tea", name: "Tea", price: 100, quantity: 2 }], subTotal: 200, grandTotal: 200 };
  act(() => void counter.updateQuickBill(id, { ...two, udhaarAmount: 200 }, shop));
  expect(await screen.findByText(/Udhaar −₹200/)).toBeTruthy();
  await userEvent.type(screen.getByRole("textbox", { name: /Reason/ }), "Do baar{Tab}{Enter}");
  await waitFor(() => expect([stock(), owed()]).toEqual([50, 0]));
  expect(counter.getState(shop).bills[0]).toMatchObject({ voidedReason: "Do baar", voidedBy: "Asha" });

  await press(`Restore ${billNumber}`);
  expect([stock(), owed()]).toEqual([48, 200]);
});

it("says what a plan has been paid before its bill is voided, also by what another window takes meanwhile", async () => {
  const bill = sellTea();
  const { installments } = planFromBill(shop, bill, { tenureMonths: 2 });
  show();
  await press(`Void ${bill.billNumber}`);
  await enterPin();
  await screen.findByText("Iska kisht plan bhi band hoga.");
  const payment = { installmentId: installments[0]!.id, paidAmount: 100, paymentMethod: "CASH" } as const;
  act(() => void EmiEngine.collectInstallment(payment));
  await screen.findByText(/Kishton mein ₹100 jama hai/);
});

it("opens the one bill whose PIN the dashboard has asked for", async () => {
  const { id, billNumber } = sellTea();
  show(BillsRegister, { editBillId: id });
  expect(await screen.findByRole("dialog", { name: `Edit ${billNumber}` })).toBeTruthy();
});

it("lets the owner, and not staff, approve bills and open the recycle bin", async () => {
  counter.addPettyExpense(60, "PETROL", "Mandi", "GALLAH", undefined, shop);
  counter.softDeletePettyExpense(counter.getState(shop).expenses[0]!.id, "Asha", shop);
  restaurant.syncRestaurantMeta(shop, { requireAdminApprovalForStaffBills: true });
  const cashier = { id: "w", fullName: "Ravi", role: "STAFF_CASHIER", allowedModules: ["POS_BILLING"] };
  storeAuthSession({ token: "t", user: cashier, tenant: { id: shop } } as unknown as AuthSession);
  const table = restaurant.getTables(shop)[0]!;
  restaurant.settleTableBill(shop, table.id, "CASH", { pendingDraftItems: [line("naan", 45, 2)] });
  show(RecycleBinFirst);
  expect(screen.getByText("PENDING")).toBeTruthy();
  expect(screen.queryByRole("button", { name: /Approve/ })).toBeNull();
  expect(screen.queryByRole("tab", { name: /Recycle Bin/ })).toBeNull();
  expect(screen.getByRole("tab", { name: /Bills/, selected: true })).toBeTruthy();
  cleanup();

  clearAllAuthSessions();
  show(RecycleBinFirst);
  expect(screen.getByText(/Total sale: ₹0/)).toBeTruthy();
  await press("Approve 1 staff bill");
  expect(await screen.findByText(/Total sale: ₹90/)).toBeTruthy();
  await press("Permanently delete Petrol Expense");
  await enterPin();
  expect(await screen.findByText("Item permanently deleted from Recycle Bin.")).toBeTruthy();
  expect(counter.getRecycleBin(shop)).toHaveLength(0);
});

it("lists what a diner paid back at any till, to be corrected only where it was taken", async () => {
  restaurant.sendKotToKitchen(shop, "T1", [line("thali", 500)]);
  restaurant.settleTableBill(shop, "T1", "UDHAAR", { customerName: "Ravi", customerPhone: "9826041200" });
  restaurant.recordKhataPayment(shop, restaurant.getKhataCustomers(shop)[0]!.id, 200);
  counter.collectUdhaarPayment(counter.getState(shop).customers[0]!.id, 100, "CASH", "", shop);
  show();
  await userEvent.click(screen.getByRole("tab", { name: "Kharcha & Udhaar Jama (2)" }));
  expect(await screen.findAllByText("Udhaar Jama: Ravi")).toHaveLength(2);
  expect(screen.getAllByRole("button", { name: /^Edit/ })).toHaveLength(1);
});
