import { act, render, screen, waitFor, within } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import type { ComponentType } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { KitProvider } from "../../ui/page/KitProvider.tsx";
import { PageProviders } from "../../ui/page/providers/index.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import { type AuthSession, storeStaffSession } from "../../utils/apiBase.ts";
import { saveGstBillingConfig } from "../../utils/gstBilling.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import CashierDashboard from "./cashier/CashierDashboard.tsx";
import TableManagement from "./tables/TableManagement.tsx";

let businessId = "";
let shops = 0;
const openView = vi.fn();

beforeEach(() => {
  safeStorage.clear();
  openView.mockClear();
  vi.stubGlobal("fetch", () => Promise.reject(new TypeError("no network")));
  businessId = `floor_${shops++}`;
});

async function open(Screen: ComponentType<ViewProps>) {
  const props = { businessId, shop: { businessName: "Swad" }, tenantSlug: "swad", openView } as unknown as ViewProps;
  render(
    <PageProviders>
      <KitProvider>
        <Screen {...props} />
      </KitProvider>
    </PageProviders>,
  );
  await act(async () => undefined);
  return userEvent.setup();
}

const card = (label: string) => {
  const found = screen.getByRole("button", { name: label }).closest("article");
  if (!found) throw new Error(`No card for ${label}`);
  return within(found);
};
const table = (id: string) => RestaurantOmniEngine.getTables(businessId).find((slot) => slot.id === id);

test("a table is added, booked, released and opened in the touch POS", async () => {
  const user = await open(TableManagement);
  await user.click(screen.getByRole("button", { name: "Add Table" }));
  await user.click(screen.getByRole("button", { name: "Create Table" }));
  await waitFor(() => expect(screen.getByRole("button", { name: "Table 13" })).toBeTruthy());

  await user.click(card("Table 13").getByRole("button", { name: "Reserve" }));
  await user.type(await screen.findByLabelText(/Guest Name/), "Verma Family (6)");
  await user.click(screen.getByRole("button", { name: "Confirm Table Reservation (Booked)" }));
  await waitFor(() => expect(card("Table 13").getByText("Verma Family (6)")).toBeTruthy());
  expect(screen.getByRole("button", { name: "Booked / Reserved (1)" })).toBeTruthy();

  await user.click(card("Table 13").getByRole("button", { name: "Release" }));
  expect(card("Table 13").getByText("Vacant")).toBeTruthy();

  await user.click(card("Table 2").getByRole("button", { name: "Start Order" }));
  expect(openView).toHaveBeenCalledWith("sales-pos", { tableId: "T2" });
  expect(table("T2")?.status).toBe("VACANT");
});

test("a table that was taken meanwhile cannot be booked, and the form says so", async () => {
  const user = await open(TableManagement);
  await user.click(card("Table 1").getByRole("button", { name: "Reserve" }));
  await user.type(await screen.findByLabelText(/Guest Name/), "Verma");
  act(() => RestaurantOmniEngine.syncTableDraftOccupancy(businessId, "T1", true, "Raju"));
  await user.click(screen.getByRole("button", { name: "Confirm Table Reservation (Booked)" }));
  expect((await screen.findByRole("alert")).textContent).toContain("Table 1 is currently Busy.");
});

test("a waiter sees the floor without the counter's tools and goes on to the waiter app", async () => {
  storeStaffSession({
    token: "t",
    user: { id: "w", role: "STAFF_WAITER", fullName: "Ravi", allowedModules: ["TABLES"] },
    tenant: { id: businessId },
  } as AuthSession);
  const user = await open(TableManagement);
  expect(screen.queryByRole("button", { name: /QR Code|Add Table/ })).toBeNull();
  expect(screen.queryByRole("combobox")).toBeNull();
  await user.click(screen.getByRole("button", { name: "Table 4" }));
  expect(openView).toHaveBeenCalledWith("waiter-app", { tableId: "T4" });
});

test("the cashier takes a repayment, notes an expense, and settles the table that was tapped", async () => {
  const line = { dishId: "d", name: "Thali", portion: "FULL", unitPrice: 210, unitMakingCost: 9, isVeg: true } as const;
  RestaurantOmniEngine.sendKotToKitchen(businessId, "T5", [{ ...line, qty: 2 }]);
  RestaurantOmniEngine.sendKotToKitchen(businessId, "T6", [{ ...line, qty: 1 }]);
  RestaurantOmniEngine.settleTableBill(businessId, "T6", "UDHAAR", {
    customerName: "Mahesh",
    customerPhone: "9826011876",
  });
  // Not sent to the kitchen yet, and still on the bill.
  RestaurantOmniEngine.saveTableHeldOrder(businessId, "T7", { draftItems: [{ ...line, qty: 3 }] });
  RestaurantOmniEngine.saveTableHeldOrder(businessId, "T5", { draftItems: [{ ...line, qty: 2 }] });
  const due = RestaurantOmniEngine.getKhataCustomers(businessId)[0]?.totalUdhaar ?? 0;
  expect(due).toBeGreaterThanOrEqual(210);

  const user = await open(CashierDashboard);
  await user.click(screen.getByRole("tab", { name: "Udhaar Khata (1)" }));
  await user.click(screen.getByRole("button", { name: "+ Record Payment (Jama)" }));
  const amount = await screen.findByLabelText(/Amount/);
  await user.clear(amount);
  await user.type(amount, "100");
  await user.click(screen.getByRole("button", { name: "Confirm Recovery" }));
  await waitFor(() => expect(RestaurantOmniEngine.getKhataCustomers(businessId)[0]?.totalUdhaar).toBe(due - 100));

  await user.click(screen.getByRole("tab", { name: "Daily Kharcha (0)" }));
  await user.type(screen.getByLabelText(/Amount/), "450");
  await user.click(screen.getByRole("button", { name: "Save Daily Expense" }));
  expect(RestaurantOmniEngine.getKitchenExpenses(businessId)[0]).toMatchObject({ amount: 450, paymentMode: "CASH" });

  await user.click(screen.getByRole("tab", { name: "Running Tables & Recent Bills" }));
  expect(screen.getByRole("button", { name: "Settle ₹630" })).toBeTruthy();
  await user.click(screen.getByRole("button", { name: "Settle ₹840" }));
  expect(openView).toHaveBeenCalledWith("sales-pos", { tableId: "T5" });

  // Meanwhile the owner turns GST on: 840 + 42.
  act(() => void saveGstBillingConfig(businessId, { gstEnabledDefault: true }));
  expect(screen.getByRole("button", { name: "Settle ₹882" })).toBeTruthy();
});
