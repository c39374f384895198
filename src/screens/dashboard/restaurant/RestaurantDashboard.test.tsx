import { act, render, screen, waitFor, within } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { beforeEach, expect, test, vi } from "vitest";
import { KitProvider } from "../../../ui/page/KitProvider.tsx";
import type { ViewProps } from "../../../ui/page/view.ts";
import { type AuthSession, storeAuthSession } from "../../../utils/apiBase.ts";
import * as documents from "../../../utils/documents/index.ts";
import { RestaurantOmniEngine as restaurant } from "../../../utils/restaurantOmniEngine/index.ts";
import { FirstEvening } from "./FirstEvening.tsx";
import RestaurantDashboard from "./RestaurantDashboard.tsx";

// What the screen fetches later is here before the first test, so that none waits for code.
import "../DashboardLayers.tsx";
import "./KhataPanel.tsx";
import "./RestaurantSections.tsx";

vi.mock(import("../../../utils/documents/index.ts"), { spy: true });

let shop = "";
let shops = 0;
const openView = vi.fn();
const press = (name: string | RegExp) => userEvent.click(screen.getByRole("button", { name }));

beforeEach(() => {
  shop = `restaurant_dashboard_${shops++}`;
  vi.mocked(documents.whenSaved).mockResolvedValue({ saved: true });
  const dish = restaurant.addDish(shop, { name: "Dal Makhani", fullPrice: 150, makingCost: 50 });
  const line = {
    dishId: dish.id,
    name: dish.name,
    portion: "FULL" as const,
    unitPrice: 150,
    unitMakingCost: 50,
    isVeg: true,
  };
  restaurant.sendKotToKitchen(shop, "T1", [{ ...line, qty: 2 }]);
  restaurant.settleTableBill(shop, "T1", "UDHAAR", { customerName: "Ravi", customerPhone: "9826041210" });
  restaurant.sendKotToKitchen(shop, "T2", [{ ...line, qty: 1 }]);
  const names = { businessName: "Swad", ownerName: "Asha" };
  const view = { businessId: shop, shop: names, actor: { isAdmin: true }, openView } as unknown as ViewProps;
  render(
    <KitProvider>
      <RestaurantDashboard {...view} />
    </KitProvider>,
  );
});

test("a table's tile opens its order at the billing counter", async () => {
  await press("T2");
  expect(openView).toHaveBeenLastCalledWith("sales-pos", { tableId: "T2" });
});

test("a diner's udhaar is collected in part, then in full, and never beyond", async () => {
  const due = () => restaurant.getKhataCustomers(shop)[0]?.totalUdhaar;
  // Since when he owes it, also when that is no longer today.
  expect(screen.getByText(/9826041210 · \d+ \w+, \d\d:\d\d [ap]m/)).toBeTruthy();
  const field = screen.getByLabelText<HTMLInputElement>("Amount from Ravi");
  await userEvent.clear(field);
  await userEvent.type(field, "100");
  await press("Receive Udhaar (Vasooli)");
  await waitFor(() => expect(field.value).toBe("200"));
  await userEvent.clear(field);
  await userEvent.type(field, "5000");
  await press("Receive Udhaar (Vasooli)");
  expect(await screen.findByText("Kisi ka udhaar baaki nahi hai")).toBeTruthy();
  expect(due()).toBe(0);
  expect(restaurant.getCarriedGallaBalance(shop).carriedGallaCash).toBe(300);
});

test("a dish's rate is corrected in its row, and a busy table takes no booking", async () => {
  await press("Full ₹150");
  const full = screen.getByLabelText("Full");
  await userEvent.clear(full);
  await userEvent.type(full, "160{Enter}");
  expect(await screen.findByRole("button", { name: "Full ₹160" })).toBeTruthy();
  expect(restaurant.getMenu(shop)[0]).toMatchObject({ fullPrice: 160, supportsHalf: false });

  await press("Book Table");
  const dialog = within(await screen.findByRole("dialog"));
  await userEvent.type(dialog.getByLabelText(/^Guest/), "Verma");
  restaurant.sendKotToKitchen(shop, "T1", restaurant.getTables(shop)[1]!.activeItems);
  await userEvent.click(dialog.getByRole("button", { name: "Confirm Reservation" }));
  expect(await dialog.findByText(/Table 1 is currently Busy/)).toBeTruthy();
});

test("a day begins anew only with the PIN, and what was sold before stands under Yesterday", async () => {
  restaurant.setAdminSecurityPin(shop, "4321");
  const figures = () => screen.getByRole("region", { name: "The day's figures" }).textContent;
  expect(figures()).toContain("Sales · 1 bill₹300");
  await press("Start New Day");
  await userEvent.click(await screen.findByRole("button", { name: "Confirm & Start New Day" }));
  const pin = await screen.findByLabelText(/^Enter Admin/);
  await userEvent.type(pin, "1111{Enter}");
  expect(restaurant.getState(shop).restaurantMeta?.dayStartCutoffIso).toBeUndefined();
  await userEvent.clear(pin);
  await userEvent.type(pin, "4321{Enter}");
  await waitFor(() => expect(figures()).toContain("Sales · 0 bills"));
  await userEvent.click(within(screen.getByRole("group", { name: "Day" })).getByText("Yesterday"));
  expect(figures()).toContain("Sales · 1 bill₹300");
});

test("a party's advance brings the day's figures before the first bill", () => {
  const newShop = `${shop}_new`;
  const doNothing = () => {};
  render(
    <FirstEvening businessId={newShop} isOwner openView={doNothing} onOpen={doNothing}>
      Figures
    </FirstEvening>,
  );
  expect(screen.queryByText("Figures")).toBeNull();
  const party = {
    hostName: "Verma",
    hostPhone: "",
    eventType: "SHAADI",
    eventDate: "2027-01-10",
    advanceAmount: 3000,
  } as const;
  const menuItems = [{ itemName: "Thali", quantity: 50, rate: 200, unit: "Plate" }];
  act(() => void restaurant.createEventOrder(newShop, { ...party, menuItems }));
  expect(screen.getByText("Figures")).toBeTruthy();
});

test("a new device that has not heard the server calls no older restaurant's evening the first", () => {
  const session = { token: "t", user: { id: "u", role: "OWNER" }, tenant: { id: shop, createdAt: "2026-01-05" } };
  storeAuthSession(session as unknown as AuthSession);
  const doNothing = () => {};
  render(
    <FirstEvening businessId={`${shop}_new`} isOwner openView={doNothing} onOpen={doNothing}>
      Figures
    </FirstEvening>,
  );
  expect(within(screen.getByRole("region", { name: "Naya device" })).getByText(/internet aate hi/)).toBeTruthy();
});
