import { act, cleanup, render, screen, waitFor } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { afterEach, beforeAll, expect, test, vi } from "vitest";
import { EmiEngine } from "../../engines/emi/index.ts";
import { StaffPayrollEngine } from "../../engines/staff/staffPayrollEngine.ts";
import { setClock } from "../../shared/clock.ts";
import { addDays, type DayKey } from "../../shared/days.ts";
import type { ViewId } from "../../shared/views.ts";
import { fetchScreen } from "../../ui/kit/layers/FetchedScreen.tsx";
import { KitProvider } from "../../ui/page/KitProvider.tsx";
import { PageProviders } from "../../ui/page/providers/index.tsx";
import type { AuthSession } from "../../utils/apiBase.ts";
import { DukanStoreEngine as counter } from "../../utils/dukanStoreEngine/index.ts";
import { buildFallbackProfile } from "../../utils/onboardingEngine/index.ts";
import { RestaurantOmniEngine as restaurant } from "../../utils/restaurantOmniEngine/index.ts";
import { startNavigation } from "./navigation.ts";
import { findView } from "./registry.ts";
import { actorOf, industryOf, shopOf } from "./shopProfile.ts";
import type { Shell } from "./useShell.ts";
import { ViewSwitch } from "./ViewSwitch.tsx";

const trades = { kirana: "KIRANA_GENERAL_RETAIL", restaurant: "RESTAURANT_CAFE_KESTRAVA" } as const;
type Trade = keyof typeof trades;
/** The last day of a year, and of a short month. */
const lastDays: Record<Trade, DayKey> = { kirana: "2026-12-31", restaurant: "2027-02-28" };

/** Every one of these shows something else on the next day. */
const views: Record<Trade, readonly (readonly [view: ViewId, tab?: string])[]> = {
  kirana: [
    ["dashboard"],
    ["cashier-dashboard"],
    ["daily-closing"],
    ["staff"],
    ["reports"],
    ["reports", "Lena baaki"],
    ["customer-detailed-khata"],
    ["receivables-analytics", "This Month"],
    ["finance-expenses", "Analytics"],
    ["finance-pnl", "This Year"],
    ["monthly-profit-margin"],
    ["emi-manager"],
    ["ai-assistant", "Business Insights"],
    ["android-mobile"],
  ],
  restaurant: [
    ["dashboard"],
    ["cashier-dashboard"],
    ["daily-closing"],
    ["monthly-profit-margin", "Today"],
    ["restaurant-menu"],
    ["event-catering"],
    ["sales-pos"],
  ],
};

vi.stubGlobal("fetch", () => Promise.reject(new TypeError("no network")));
const at = (time: string) => setClock(() => Date.parse(time));
afterEach(() => setClock());

beforeAll(() => {
  for (const shop of Object.keys(trades) as Trade[]) {
    counter.setActiveTenant(shop);
    for (const daysAgo of [41, 3, 0]) {
      at(`${addDays(lastDays[shop], -daysAgo)}T13:00:00`);
      const items = [{ id: "x", name: "Saman", price: 100, quantity: 1 }];
      const total = { items, subTotal: 100, gstTotal: 0, grandTotal: 100, isGstBill: false };
      const paid = { paymentMode: "SPLIT" as const, cashPaid: 50, upiPaid: 20, udhaarAmount: 30 };
      counter.addQuickBill({ customerName: "Ravi", customerPhone: "9826041210", ...paid, ...total }, shop);
      counter.addPettyExpense(20, "CHAI_SAMOSA", "", "GALLAH", undefined, shop);
      counter.collectUdhaarPayment(counter.getState(shop).customers[0]!.id, 5, "CASH", "", shop);
    }
  }
  at(`${lastDays.kirana}T13:00:00`);
  StaffPayrollEngine.upsertStaffMember("kirana", { name: "Ramesh", rateMode: "DAILY", perDayRate: 500 });
  const phone = { customerId: "c", customerName: "Deepak", customerPhone: "9826041187", assetName: "Phone" };
  EmiEngine.createContract({ tenantId: "kirana", ...phone, assetTotalAmount: 40_000, downPayment: 10_000 });

  at(`${lastDays.restaurant}T13:00:00`);
  const dish = restaurant.addDish("restaurant", { name: "Paneer", fullPrice: 200, makingCost: 50 });
  const table = restaurant.getTables("restaurant")[0]!;
  const line = { id: "l", dishId: dish.id, name: dish.name, price: 200, qty: 1, portion: "FULL" as const };
  restaurant.sendKotToKitchen("restaurant", table.id, [line as never]);
  restaurant.settleTableBill("restaurant", table.id, "CASH");
  restaurant.createEventOrder("restaurant", {
    hostName: "Verma",
    hostPhone: "9826041288",
    eventType: "SHAADI",
    eventDate: lastDays.restaurant,
    menuItems: [{ itemName: "Thali", rate: 100, quantity: 50, unit: "Plates" }],
  });
});

/** Everything that can be read, what stands in fields included; and once nothing more is coming. */
async function readout(): Promise<string[]> {
  const read = () => {
    const texts = document.createTreeWalker(document.querySelector("[data-screen]")!, NodeFilter.SHOW_TEXT);
    const found = [...document.querySelectorAll("input")].map(({ value }) => value);
    while (texts.nextNode()) found.push(texts.currentNode.nodeValue ?? "");
    return found;
  };
  let before: string[] = [];
  await waitFor(
    async () => {
      await vi.dynamicImportSettled();
      const now = read();
      const isQuiet = String(now) === String(before);
      before = now;
      if (!isQuiet) throw new Error("still being drawn");
    },
    { interval: 60 },
  );
  return before;
}

async function open(trade: Trade, view: ViewId, tab: string): Promise<void> {
  const tenant = { id: trade, tradeName: "Balaji", businessCategory: trades[trade] };
  const session: AuthSession = { token: "t", user: { id: "u", role: "OWNER", fullName: "Asha" }, tenant };
  const shop = shopOf(session, undefined, () => buildFallbackProfile(trade));
  const industry = industryOf(shop);
  await fetchScreen(findView(view, { industry, staffRoleKind: "OWNER" })!.load);
  const shell = {
    businessId: trade,
    session,
    shop,
    industry,
    actor: actorOf(session),
    isAllowed: true,
    areBooksOpen: true,
    navigation: startNavigation(view),
    person: { staffRoleKind: "OWNER", defaultView: "dashboard" },
    openView: () => undefined,
  } as unknown as Shell;
  render(
    <PageProviders>
      <KitProvider>
        <div data-screen>
          <ViewSwitch shell={shell} />
        </div>
      </KitProvider>
    </PageProviders>,
  );
  if (!tab) return;
  const key = await waitFor(() => {
    const found = [...document.querySelectorAll("button")].find(({ textContent }) => textContent === tab);
    if (!found) throw new Error(`No "${tab}"`);
    return found;
  });
  await userEvent.click(key);
}

const wake = () => act(() => void window.dispatchEvent(new Event("focus")));
const table = (Object.keys(trades) as Trade[]).flatMap((trade) =>
  views[trade].map(([view, tab = ""]) => [trade, view, tab] as const),
);

test.each(table)("%s: %s %s left open over midnight says what it says when opened anew", async (trade, view, tab) => {
  at(`${lastDays[trade]}T23:50:00`);
  await open(trade, view, tab);
  const evening = await readout();
  at(`${addDays(lastDays[trade], 1)}T00:10:00`);
  wake();
  const stood = await readout();
  cleanup();
  await open(trade, view, tab);
  expect(stood).toEqual(await readout());
  expect(stood).not.toEqual(evening);
});

test("a form begun before midnight keeps what was typed and books on the day that it is saved", async () => {
  at("2026-12-31T23:58:00");
  await open("kirana", "staff", "Salary & advance");
  await userEvent.click(await screen.findByRole("button", { name: /^Pay / }));
  await userEvent.type(screen.getByLabelText("Amount"), "300");
  at("2027-01-01T00:02:00");
  wake();
  await userEvent.click(screen.getByRole("button", { name: "Record payment" }));
  await waitFor(() =>
    expect(StaffPayrollEngine.getState("kirana").payments).toMatchObject([{ amount: 300, paymentDate: "2027-01-01" }]),
  );
});
