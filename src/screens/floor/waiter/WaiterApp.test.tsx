import { act, render, screen, within } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { beforeEach, expect, test, vi } from "vitest";
import { KitProvider } from "../../../ui/page/KitProvider.tsx";
import { PageProviders } from "../../../ui/page/providers/index.tsx";
import type { ViewProps } from "../../../ui/page/view.ts";
import { RestaurantOmniEngine } from "../../../utils/restaurantOmniEngine/index.ts";
import { safeStorage } from "../../../utils/safeStorage.ts";
import WaiterApp from "./WaiterApp.tsx";

let businessId = "";
let shops = 0;

beforeEach(() => {
  safeStorage.clear();
  vi.stubGlobal("fetch", () => Promise.reject(new TypeError("no network")));
  businessId = `waiter_${shops++}`;
  const dish = { category: "Starters", isVeg: true, fullMakingCost: 50, stockQty: 9, isAvailable: true };
  RestaurantOmniEngine.addDish(businessId, { ...dish, name: "Samosa", supportsHalf: false, fullPrice: 40 });
  RestaurantOmniEngine.addDish(businessId, {
    ...dish,
    name: "Paneer Tikka",
    supportsHalf: true,
    halfPrice: 140,
    fullPrice: 240,
  });
});

async function openApp(openedWith: { tableId?: string } = {}) {
  const view = { businessId, shop: { businessName: "Swad" }, openView: () => undefined, openedWith };
  const props = view as unknown as ViewProps<"waiter-app">;
  const app = render(
    <PageProviders>
      <KitProvider>
        <WaiterApp {...props} />
      </KitProvider>
    </PageProviders>,
  );
  await act(async () => undefined);
  return { ...app, user: userEvent.setup() };
}

const table = (id: string) => RestaurantOmniEngine.getTables(businessId).find((slot) => slot.id === id);
const dish = (name: string) => within(screen.getByRole("article", { name }));
const press = (name: string | RegExp) => screen.getByRole("button", { name });

test("table, dish, dish, send: the ticket carries what was tapped and the table owes its sum", async () => {
  const { user } = await openApp();
  await user.click(press("Table 2"));
  await user.click(dish("Paneer Tikka").getByRole("button", { name: /Half/ }));
  await user.click(dish("Samosa").getByRole("button"));
  await user.click(dish("Samosa").getByRole("button", { name: "One more Samosa" }));
  expect(screen.getAllByText("₹220").length).toBeGreaterThan(0); // 140 + 2 × 40
  await user.click(press("Create & Send KOT to Kitchen"));

  const [kot] = RestaurantOmniEngine.getActiveKots(businessId);
  expect(kot).toMatchObject({ tableId: "T2", orderSource: "WAITER" });
  expect(kot?.items.map(({ name, portion, qty }) => `${qty} ${portion} ${name}`)).toEqual([
    "1 HALF Paneer Tikka",
    "2 FULL Samosa",
  ]);
  expect(table("T2")?.activeItems.reduce((sum, line) => sum + line.unitPrice * line.qty, 0)).toBe(220);
  expect(screen.getByText("Tap dishes from Menu to add to this Waiter KOT.")).toBeTruthy();
});

test("the order survives a look at the tables and a pull, and its table is free again once it is given up", async () => {
  const { user, unmount } = await openApp();
  await user.click(press("Table 3"));
  await user.click(dish("Samosa").getByRole("button"));
  expect(table("T3")?.status).toBe("OCCUPIED");

  await user.click(screen.getByRole("tab", { name: "1. Tables" }));
  act(() => void RestaurantOmniEngine.reserveTable(businessId, "T9", { guestName: "Verma", timeSlot: "8 PM" }));
  await user.click(press("Table 3"));
  expect(screen.getByRole("tab", { name: "2. Take Order (1)" })).toBeTruthy();

  await user.click(press("Change Table"));
  await user.click(press("Table 4"));
  await user.click(await screen.findByRole("button", { name: "Keep Editing" }));
  expect(screen.getByText("Table 3 · KOT Ticket")).toBeTruthy();
  await user.click(press("Change Table"));
  await user.click(press("Table 4"));
  await user.click(await screen.findByRole("button", { name: "Leave Without Saving" }));
  expect(screen.getByRole("tab", { name: "2. Take Order (0)" })).toBeTruthy();
  expect(table("T3")?.status).toBe("VACANT");

  await user.click(dish("Samosa").getByRole("button"));
  expect(table("T4")?.status).toBe("OCCUPIED");
  unmount();
  expect(table("T4")?.status).toBe("VACANT");
});

test("a page that is loaded anew goes on with the order, and a screen that is left gives it up", async () => {
  const { user, unmount } = await openApp();
  await user.click(press("Table 3"));
  await user.click(dish("Samosa").getByRole("button"));
  await user.type(screen.getByLabelText("Cooking / Chef Notes"), "Jain");
  // A second tab made of this one begins with what is kept, and would send the order again.
  expect({ ...sessionStorage }).toEqual({});
  window.dispatchEvent(new Event("pagehide"));
  const kept = { ...sessionStorage };
  unmount();
  const next = await openApp();
  expect(screen.getByRole("tab", { name: "2. Take Order (0)" })).toBeTruthy();
  next.unmount();

  // A browser that loads the page anew leaves no screen in order.
  for (const [key, text] of Object.entries(kept)) sessionStorage.setItem(key, text);
  await openApp();
  expect(screen.getByText("Table 3 · KOT Ticket")).toBeTruthy();
  await user.click(press("Create & Send KOT to Kitchen"));
  expect(RestaurantOmniEngine.getActiveKots(businessId)).toMatchObject([
    { tableId: "T3", note: "Jain", items: [{ name: "Samosa", qty: 1 }] },
  ]);
  expect({ ...sessionStorage }).toEqual({});
});

test("a table handed over opens its order; a dish that runs out meanwhile is not ordered", async () => {
  const samosa = RestaurantOmniEngine.getMenu(businessId).find(({ name }) => name === "Samosa");
  const { user } = await openApp({ tableId: "T5" });
  expect(screen.getByText("Table 5 · KOT Ticket")).toBeTruthy();
  await user.click(dish("Samosa").getByRole("button"));
  act(() => void RestaurantOmniEngine.toggleDishAvailability(businessId, samosa?.id ?? ""));
  expect(dish("Samosa").getByText("Out of Stock")).toBeTruthy();
  expect(dish("Samosa").queryByRole("button")).toBeNull();
  await user.click(press("Create & Send KOT to Kitchen"));
  expect(RestaurantOmniEngine.getActiveKots(businessId)).toEqual([]);
});

test("a ready ticket calls the waiter and leaves the list once it is served", async () => {
  const [first] = RestaurantOmniEngine.getMenu(businessId);
  const line = { dishId: first?.id ?? "", name: "Samosa", portion: "FULL", unitPrice: 40, unitMakingCost: 9 } as const;
  const { kot } = RestaurantOmniEngine.sendKotToKitchen(businessId, "T1", [{ ...line, qty: 1, isVeg: true }]);
  const { user } = await openApp();
  expect(screen.queryByText(/Ready to Serve/)).toBeNull();
  act(() => {
    RestaurantOmniEngine.startPreparingKot(businessId, kot.id);
    RestaurantOmniEngine.bumpKotReady(businessId, kot.id);
  });
  await user.click(press("1 Ready to Serve!"));
  await user.click(press("Mark Served to Guest ✓"));
  expect(screen.getByText("No active KOTs in kitchen right now.")).toBeTruthy();
});

test("a plate that the counter has cancelled is not to be carried out", async () => {
  const samosa = RestaurantOmniEngine.getMenu(businessId).find(({ name }) => name === "Samosa")!;
  const line = { dishId: samosa.id, name: "Samosa", portion: "FULL", unitPrice: 40, unitMakingCost: 0, isVeg: true };
  const { kot } = RestaurantOmniEngine.sendKotToKitchen(businessId, "T2", [{ ...line, portion: "FULL", qty: 2 }]);
  RestaurantOmniEngine.bumpKotReady(businessId, kot.id);
  const { user } = await openApp();
  await user.click(press("1 Ready to Serve!"));
  expect(press("Mark Served to Guest ✓")).toBeTruthy();

  act(() => void RestaurantOmniEngine.updateActiveTableItem(businessId, "T2", 0, { qty: 0 }));
  expect(screen.getByText("−2 Samosa (FULL), cancelled")).toBeTruthy();
  expect(screen.queryByText(/Ready to Serve/)).toBeNull();
  await user.click(press("Dekh Liya, Hata Dein"));
  expect(RestaurantOmniEngine.getActiveKots(businessId)).toEqual([]);
});
