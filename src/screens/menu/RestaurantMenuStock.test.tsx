/*
 * Runs the menu screen against the real menu engine, with saving and, in the scan test, the
 * network replaced. Each test gets a restaurant of its own with the same three dishes, acts
 * through the screen, and mostly checks the engine's menu afterwards. The helpers share
 * businessId, so they work on whichever restaurant beforeEach made last.
 */
import { render, screen, waitFor, within } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { KitProvider } from "../../ui/page/KitProvider.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import { type AuthSession, clearStaffSession, storeStaffSession } from "../../utils/authSession.ts";
import * as documents from "../../utils/documents/index.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import RestaurantMenuStock from "./RestaurantMenuStock.tsx";

// With spy the module keeps its real functions, and beforeEach can still replace the single one it
// needs to.
vi.mock(import("../../utils/documents/index.ts"), { spy: true });

let businessId = "";
/**
 * Goes up with every test and is never reset, so no two tests in this run share a restaurant id
 * and dishes of one cannot show up in the next.
 */
let shops = 0;
/**
 * Asks the engine afresh at each call, so it tells what was stored and not what the screen shows.
 */
const dishOf = (name: string) => RestaurantOmniEngine.getMenu(businessId).find((dish) => dish.name === name);
/** Looking for roles among a few hundred choices takes seconds here. */
const button = (name: string) =>
  [...document.querySelectorAll("button")].find((one) => (one.ariaLabel ?? one.textContent) === name);
/**
 * Waits up to 60 seconds for the button, as parts of the screen are loaded on demand. The name
 * must match exactly: the aria-label if there is one, otherwise the text.
 */
const press = async (name: string) => userEvent.click(await vi.waitUntil(() => button(name), 60_000));
/**
 * The cast is needed because only two of the view's props are given.
 */
const open = (tab?: string) =>
  render(
    <KitProvider>
      <RestaurantMenuStock {...({ businessId, openedWith: { tab } } as ViewProps<"restaurant-menu">)} />
    </KitProvider>,
  );

beforeEach(() => {
  businessId = `menu_${shops++}`;
  // Answers at once that all is saved, so no test waits for or depends on real storage.
  vi.mocked(documents.whenSaved).mockResolvedValue({ saved: true });
  // Two dishes share Main Course and one stands alone in Chinese, which the tests on moving and on
  // deleting a category rely on. Only Dal Tadka has a half price.
  RestaurantOmniEngine.bulkImportMenuDishes(businessId, [
    { name: "Dal Tadka", category: "Main Course", fullPrice: 180, supportsHalf: true, halfPrice: 110 },
    { name: "Kadai Paneer", category: "Main Course", fullPrice: 240 },
    { name: "Chilli Paneer", category: "Chinese", fullPrice: 220 },
  ]);
});
afterEach(() => {
  clearStaffSession();
  // Gives the real fetch back after the scan test.
  vi.restoreAllMocks();
});

it("changes a price with a tap, the figure and Enter", async () => {
  open();
  await press("Dal Tadka: Full ₹180");
  // 200 takes the place of 180 and is not added to it, so the old figure gives way to the first
  // key. The half price of 110 must stay as it was.
  await userEvent.keyboard("200{Enter}");
  expect(dishOf("Dal Tadka")).toMatchObject({ fullPrice: 200, halfPrice: 110 });
  // The focus is back on the price, ready for a correction.
  await userEvent.keyboard("{Enter}999{Escape}");
  // The line before typed 999 and escaped; this one removes the figure and confirms. Neither may
  // change the stored 200.
  await userEvent.keyboard("{Enter}{Backspace}{Enter}");
  expect(dishOf("Dal Tadka")).toMatchObject({ fullPrice: 200 });
});

it("switches a dish off and on, and moves it within its own section", async () => {
  open();
  const article = () => document.querySelector<HTMLElement>('article[aria-label="Kadai Paneer"]');
  const kadai = within(await vi.waitUntil(article, 60_000));
  await userEvent.click(kadai.getByText("Available (Tap Off)"));
  expect(dishOf("Kadai Paneer")).toMatchObject({ isAvailable: false });
  expect(await screen.findByText("Kadai Paneer: 🔴 Out of Stock (POS Blocked)")).toBeTruthy();
  await userEvent.click(kadai.getByText("Out of Stock (Tap On)"));
  expect(dishOf("Kadai Paneer")).toMatchObject({ isAvailable: true });

  // Chilli Paneer comes later in the menu but belongs to another section, so Kadai Paneer is
  // already last in its own.
  expect(kadai.getByRole<HTMLButtonElement>("button", { name: "Move Dish Down" }).disabled).toBe(true);
  await userEvent.click(kadai.getByRole("button", { name: "Move Dish Up" }));
  const names = RestaurantOmniEngine.getMenu(businessId).map(({ name }) => name);
  expect(names).toEqual(["Kadai Paneer", "Dal Tadka", "Chilli Paneer"]);
});

it("asks where a deleted category's dishes go, and brings a deleted dish back", async () => {
  open();
  await press("Categories");
  await press("Delete Category Main Course");
  expect(screen.getByText('"Main Course" has 2 linked dishes. Move them to:')).toBeTruthy();
  // None of the three dishes is in Combos, so the choices reach beyond the categories in use.
  await userEvent.selectOptions(screen.getByLabelText("Move them to"), "Combos");
  await press("Confirm Delete");
  expect(dishOf("Dal Tadka")?.category).toBe("Combos");
  expect(await screen.findByText('Deleted category "Main Course" (2 dishes moved to "Combos").')).toBeTruthy();
  await press("Close");

  const dal = within(await screen.findByRole("article", { name: "Dal Tadka" }));
  await userEvent.click(dal.getByRole("button", { name: "Move Dish to Recycle Bin" }));
  expect(dishOf("Dal Tadka")).toBeUndefined();
  await press("Recycle Bin (1)");
  // The bin names Combos, not Main Course: a dish goes in with the category it had when it was
  // deleted.
  await press("Restore Dal Tadka (Combos)");
  expect(dishOf("Dal Tadka")).toMatchObject({ fullPrice: 180 });
});

it("shows what a menu card will change before it changes anything, and leaves prices alone unless it is told to", async () => {
  const items = [
    { name: "Dal Tadka", category: "Main Course", isVeg: true, fullPrice: 195 },
    { name: "Kadai Paneer", category: "Main Course", isVeg: true, fullPrice: 240 },
    { name: "Mix Veg", category: "Main Course", isVeg: true, fullPrice: 190 },
  ];
  // Builds a new Response per call, since a response body can be read only once.
  const asked = vi.spyOn(globalThis, "fetch").mockImplementation(async () => Response.json({ success: true, items }));
  open();
  await press("Scan Menu Card");
  await userEvent.click(await screen.findByLabelText("Ya menu yahan paste karein"));
  await userEvent.paste("Dal Tadka 195");
  await press("Read Pasted Menu");
  // The card says 195, yet the current half and full price stay until the switch is turned on.
  expect(await screen.findByText("Stays ₹110 / ₹180")).toBeTruthy();
  await userEvent.click(screen.getByRole("switch", { name: /1 dish ke daam/ }));
  expect(screen.getByText("Was ₹110 / ₹180")).toBeTruthy();
  // Mix Veg is new, Dal Tadka goes from 180 to 195, and Kadai Paneer already costs 240.
  expect(screen.getByText("1 new").parentElement?.textContent).toBe("1 new · 1 new rates · 1 already there");
  // Still only a preview, so the engine must not know the new dish yet.
  expect(dishOf("Mix Veg")).toBeUndefined();
  await press("Import All Items");
  expect(RestaurantOmniEngine.getMenu(businessId)).toHaveLength(4);
  // The card gives no half price, so 110 is kept; the count of 4 is the three old dishes plus Mix
  // Veg.
  expect(dishOf("Dal Tadka")).toMatchObject({ fullPrice: 195, halfPrice: 110 });
  // The mock catches every fetch, so other calls are sifted out before the single scan request is
  // compared.
  const scans = asked.mock.calls.filter(([url]) => String(url).endsWith("/scan-card"));
  expect(scans.map(([, request]) => request?.body)).toEqual(['{"menuText":"Dal Tadka 195"}']);
});

it("hides the vendors and the recycle bin from staff who may not see them", async () => {
  // This staff member may use the menu module and nothing else.
  const user = { id: "u1", fullName: "Raju", role: "STAFF", allowedModules: ["MENU_CATEGORIES"] };
  storeStaffSession({ token: "token", user, tenant: { id: businessId } } as AuthSession);
  // Asks for the very tab that is hidden from this user, so the screen has to fall back to Ready
  // Menu.
  open("SUPPLIER_KHATA");
  await waitFor(() => expect(screen.getByRole("tab", { selected: true }).textContent).toBe("Ready Menu"));
  expect(screen.queryByRole("tab", { name: "Supplier Khata" })).toBeNull();
  expect(screen.queryByRole("button", { name: /Recycle Bin/ })).toBeNull();
});
