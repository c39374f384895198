import { act, render, screen, waitFor, within } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { beforeEach, expect, test } from "vitest";
import { type RestaurantPartnerSession, restaurantEngine } from "../../engines/partner/index.ts";
import { restaurantKitchenEngine as kitchen, listTicketsAtWork } from "../../engines/partnerKitchen/index.ts";
import { restaurantMenuEngine as menu } from "../../engines/partnerMenu/index.ts";
import { restaurantOrderEngine as orders } from "../../engines/partnerOrders/index.ts";
import { KitProvider } from "../../ui/page/KitProvider.tsx";
import KitchenTab from "./kitchen/KitchenTab.tsx";
import OrdersTab from "./orders/OrdersTab.tsx";

// What the screen fetches when it is opened is here before the first test.
import "./orders/PosNewOrderModal.tsx";

const outlet = ["biz_delhi_retail_01", "rest_delhi_spice_01"] as const;
const [businessId, restaurantId] = outlet;
const naan = "item_butter_naan_06";
const jamun = "item_gulab_jamun_07";
const profileNow = () => restaurantEngine.getRestaurantProfile(restaurantId, businessId)!;
const user = userEvent.setup();
const press = (name: string | RegExp) => user.click(screen.getByRole("button", { name }));

beforeEach(() => {
  restaurantEngine.initializeSeedData();
  menu.initSeedMenu();
  kitchen.seedKitchenDefaults();
});

const place = (...items: string[]) =>
  orders.createRestaurantOrder({
    businessId,
    restaurantId,
    items: items.map((itemId) => ({ itemId, quantity: 1 })),
  }).order!;

test("a station readies its own dishes, and the last one of them the ticket", async () => {
  for (const [itemId, stationId] of [
    [naan, "station_seed_tandoor_02"],
    [jamun, "station_seed_beverage_04"],
  ] as const) {
    const owner = orders.getDefaultOrderActor(...outlet);
    kitchen.configureKitchenItemRouting({ businessId, restaurantId, itemId, stationId }, owner);
  }
  const { orderId, orderNumber } = place(naan, jamun);
  render(
    <KitProvider>
      <KitchenTab profile={profileNow()} session={null} onOpenTestRunner={() => {}} />
    </KitProvider>,
  );
  const key = async (name: string) =>
    within(await screen.findByRole("article", { name: new RegExp(orderNumber) })).findByRole("button", { name });
  const now = () => {
    const { status, items } = listTicketsAtWork(...outlet).find((kot) => kot.orderId === orderId)!;
    return [status, ...items.map((dish) => dish.status)];
  };
  await press("Beverage & Dessert Bar");
  await user.click(await key("Start Preparation"));
  await waitFor(() => expect(now()[0]).toBe("PREPARING"));
  await user.click(await key("Mark Ready"));
  await key("Others Cooking");
  expect(now()).toEqual(["PREPARING", "PREPARING", "READY"]);

  await press("Tandoor & Clay Oven");
  await user.click(await key("Mark Ready"));
  await waitFor(() => expect(now()).toEqual(["READY", "READY", "READY"]));
});

test("cards act for whoever is signed in at the press, and for the outlet's own owner when nobody is", async () => {
  const { orderId, orderNumber } = place(naan);
  const asha = { id: "usr_asha", name: "Asha", email: "asha@example.in", role: "RESTAURANT_MANAGER", businessId };
  const session = { user: asha } as RestaurantPartnerSession;
  const board = (signedIn: RestaurantPartnerSession | null) => (
    <KitProvider>
      <OrdersTab profile={profileNow()} session={signedIn} onOpenTestRunner={() => {}} />
    </KitProvider>
  );
  const { rerender } = render(board(session));
  await press(`Accept ${orderNumber}`);
  await screen.findByRole("button", { name: `Start Cooking ${orderNumber}` });
  rerender(board(null));
  await press(`Start Cooking ${orderNumber}`);
  await screen.findByRole("button", { name: `Mark Ready ${orderNumber}` });
  const { timeline } = orders.getRestaurantOrderById(orderId, ...outlet)!;
  expect(timeline.slice(1).map(({ actorName }) => actorName)).toEqual(["Asha", profileNow().ownerName]);
});

test("the key that places an order names the price of the moment", async () => {
  render(
    <KitProvider>
      <OrdersTab profile={profileNow()} session={null} onOpenTestRunner={() => {}} />
    </KitProvider>,
  );
  await press("New Order (POS)");
  const dish = await screen.findByRole("article", { name: "Garlic Butter Naan" });
  await user.click(within(dish).getByRole("button"));
  const key = screen.getByRole("button", { name: /^Place Restaurant Order/ });
  const before = key.textContent;
  act(() => void menu.updateMenuItem(naan, { price: 77.5 }, menu.getDefaultMenuActor(...outlet)));
  expect(key.textContent).not.toBe(before);
  await user.click(key);
  await waitFor(() => expect(orders.listRestaurantOrders(...outlet).orders[0]?.pricingSnapshot.grandTotal).toBe(77.5));
  expect(key.textContent).toContain("₹77.50");
});
