/** Guests order on their own phones from the code on the table; the counter's books stand in another browser. */
import type { Page, Route } from "playwright-core";
import { afterAll, beforeAll, expect, inject, test } from "vitest";
import { type ServedPage, servePage } from "../scripts/bench/support/browser.ts";
import { openPage, phone } from "./support/browser.ts";
import { type Shop, signUpShop } from "./support/shop.ts";

let served: ServedPage;
beforeAll(async () => {
  served = await servePage("tests/support/restaurantPage.ts");
});
afterAll(() => served.stop());

const redDot =
  "data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8DwHwAFBQIAX8jx0gAAAABJRU5ErkJggg==";
const dishes = [
  {
    name: "Paneer Tikka",
    category: "Starters",
    fullPrice: 240,
    supportsHalf: true,
    halfPrice: 140,
    imageUrl: redDot,
  },
  { name: "Butter Naan", category: "Roti/Rice", fullPrice: 45 },
  { name: "Kulfi", category: "Desserts", fullPrice: 60 },
];

/** A restaurant that has just written its menu, and the way to its tables. */
async function openRestaurant() {
  const shop = await signUpShop("Restaurant, Cafe & Dhaba", "Swad Sangam");
  const { session, id } = shop;
  const signedIn = encodeURIComponent(JSON.stringify({ server: inject("serverUrl"), session }));
  const counter = await openPage(`${served.url}#${signedIn}`);
  await counter.waitForFunction(() => window.restaurant !== undefined);
  await counter.evaluate(
    async ([shopId, menu]) => {
      const { engine, whenPushed } = window.restaurant!;
      await engine.pullFromServer(shopId);
      for (const dish of menu) engine.addDish(shopId, dish);
      await whenPushed(shopId);
    },
    [id, dishes] as const,
  );
  const sitDown = async (table: string) => {
    const guest = await openPage(`/order/${session.tenant.slug}/${table}`, phone);
    await guest.getByRole("heading", { name: "Swad Sangam" }).waitFor();
    return guest;
  };
  return { shop, counter, sitDown };
}

const dish = (guest: Page, name: string) => guest.getByRole("article", { name }).getByRole("button");
const ticketsOf = async (shop: Shop) => (await shop.call("GET /api/tenants/omni-sync")).body.state.kots;

test("a guest's order rings at the counter, can be changed, and is nobody else's", async () => {
  const { shop, counter, sitDown } = await openRestaurant();
  const guest = await sitDown("T5");
  const neighbour = await sitDown("T6");
  const photo = guest.getByRole("img", { name: "Paneer Tikka" });
  await photo.evaluate((image: HTMLImageElement) => image.decode());
  expect(await photo.getAttribute("src")).toMatch(/^\/api\/public\/photo\//);

  // By keyboard alone: the dish, the cart, the name, the order.
  await dish(guest, "Paneer Tikka").filter({ hasText: "Half" }).press("Enter");
  await dish(guest, "Butter Naan").press("Enter");
  await dish(guest, "Butter Naan").press("Enter");
  await guest.getByRole("button", { name: "View Cart & Order" }).press("Enter");
  await guest.getByLabel("Your Name").fill("Asha");
  await guest.getByRole("button", { name: "+ Jain" }).press("Enter");
  await guest.getByRole("button", { name: "Place Order" }).press("Enter");
  await guest.getByText("3 item(s) ordered for Table 5").waitFor();

  const heard = await counter.evaluate(async (shopId) => {
    const rung: string[] = [];
    window.addEventListener("quenvo:qr-order-alert", (event) => {
      rung.push((event as CustomEvent).detail.kot.tableLabel);
    });
    const { engine } = window.restaurant!;
    await engine.pullFromServer(shopId);
    const { kots, tables } = engine.getState(shopId);
    return { rung, kots, table: tables.find(({ id }) => id === "T5") };
  }, shop.id);
  expect(heard).toMatchObject({
    rung: ["Table 5"],
    kots: [{ orderSource: "QR_CUSTOMER", waiterName: "QR: Asha", note: "Jain" }],
    table: {
      status: "OCCUPIED",
      activeItems: [
        { unitPrice: 140, portion: "HALF" },
        { unitPrice: 45, qty: 2 },
      ],
    },
  });

  await guest.getByRole("button", { name: "Add / Edit / Remove Items" }).click();
  await guest.getByRole("button", { name: "Remove item Butter Naan" }).click();
  await guest.getByRole("button", { name: "One more Paneer Tikka" }).click();
  await guest.getByRole("button", { name: "Save Edited Order" }).click();
  await guest.getByRole("listitem").filter({ hasText: "₹280" }).waitFor();
  expect(await ticketsOf(shop)).toMatchObject([{ items: [{ name: "Paneer Tikka", qty: 2 }] }]);

  // A page opened again still knows its order; another table never hears of it.
  await guest.reload();
  await guest.getByRole("button", { name: "Confirm Order Now" }).click();
  await guest.getByText("Order CONFIRMED & Locked").waitFor();
  await neighbour.reload();
  await dish(neighbour, "Kulfi").waitFor();
  expect(await neighbour.getByText(/KOT|Asha/).count()).toBe(0);
  expect(await guest.evaluate("document.documentElement.scrollWidth <= innerWidth")).toBe(true);
});

test("an order whose answer is lost is cooked once, and what did not arrive is said", async () => {
  const { shop, counter, sitDown } = await openRestaurant();
  const guest = await sitDown("T5");
  const order = "**/api/public/order/**";
  const send = () => guest.getByRole("button", { name: "Place Order" }).click();

  await dish(guest, "Kulfi").click();
  await guest.getByRole("button", { name: "View Cart & Order" }).click();
  await guest.route(order, (route) => route.abort(), { times: 3 });
  await send();
  await guest.getByText("The kitchen did not answer.").waitFor();
  const loseAnswer = async (route: Route) => {
    await route.fetch();
    await route.abort();
  };
  await guest.route(order, loseAnswer, { times: 1 });
  await send();
  await guest.getByText("Order Sent to Kitchen!").waitFor();
  expect(await ticketsOf(shop)).toHaveLength(1);

  await dish(guest, "Butter Naan").click();
  await guest.getByRole("button", { name: "View Cart & Order" }).click();
  await counter.evaluate(async (shopId) => {
    const { engine, whenPushed } = window.restaurant!;
    const naan = engine.getMenu(shopId).find(({ name }) => name === "Butter Naan")!;
    engine.toggleDishAvailability(shopId, naan.id);
    await whenPushed(shopId);
  }, shop.id);
  await send();
  await guest.getByText("Butter Naan is currently out of stock.").waitFor();
  await guest.getByText("Out of stock, please remove").waitFor();
  expect(await ticketsOf(shop)).toHaveLength(1);
});
