import { act, render, screen, waitFor, within } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { setClock } from "../../../shared/clock.ts";
import { KitProvider } from "../../../ui/page/KitProvider.tsx";
import type { ViewProps } from "../../../ui/page/view.ts";
import { clearStaffSession, storeStaffSession } from "../../../utils/authSession.ts";
import * as documents from "../../../utils/documents/index.ts";
import {
  type BillPaymentMode,
  DukanStoreEngine as counter,
  countOutsideMoney,
  type OutsideSale,
} from "../../../utils/dukanStoreEngine/index.ts";
import ShopDashboard from "./ShopDashboard.tsx";

// What the screen fetches later is here before the first test, so that none waits for code.
import "../../../ui/staff/AdminPinDialog.tsx";
import "../DashboardLayers.tsx";
import "./ShopSections.tsx";
import "./TrendSection.tsx";

vi.mock(import("../../../utils/documents/index.ts"), { spy: true });

let shop = "";
let shops = 0;
const openView = vi.fn();

beforeEach(() => {
  shop = `dashboard_${shops++}`;
  counter.setActiveTenant(shop);
  vi.mocked(documents.whenSaved).mockResolvedValue({ saved: true });
  setClock(() => new Date(2026, 11, 26, 18, 42).getTime());
});
afterEach(() => setClock());

function sell(paymentMode: BillPaymentMode, grandTotal: number, parts: [cash: number, upi: number, udhaar: number]) {
  const [cashPaid, upiPaid, udhaarAmount] = parts;
  const customer =
    udhaarAmount > 0 ? { customerName: "Ravi", customerPhone: "9826041210" } : { customerName: "Walk-in" };
  const items = [{ id: "x", name: "Saman", price: grandTotal, quantity: 1 }];
  const paid = { paymentMode, cashPaid, upiPaid, udhaarAmount };
  return counter.addQuickBill(
    { ...customer, ...paid, items, subTotal: grandTotal, gstTotal: 0, grandTotal, isGstBill: false },
    shop,
  );
}

const show = () =>
  render(
    <KitProvider>
      <ShopDashboard {...({ businessId: shop, shop: { ownerName: "Rakesh" }, openView } as unknown as ViewProps)} />
    </KitProvider>,
  );
const figures = () => screen.getByRole("region", { name: "The day's figures" }).textContent;
const press = (name: string | RegExp) => userEvent.click(screen.getByRole("button", { name }));

test("every figure of a day is what its slips add up to, and midnight begins a new one over the same drawer", async () => {
  counter.addGallaMoneyIn(1000, "Pocket", "Rakesh", shop);
  sell("CASH", 500, [500, 0, 0]);
  sell("UPI", 300.5, [0, 300.5, 0]);
  sell("SPLIT", 400, [150, 100, 150]);
  sell("UDHAAR", 250, [0, 0, 250]);
  const mistake = sell("CASH", 999, [999, 0, 0]);
  counter.voidQuickBill(mistake.id, "Wrong item", "Rakesh", shop);
  counter.addPettyExpense(120, "CHAI_SAMOSA", "", "GALLAH", undefined, shop);
  counter.addPettyExpense(80, "BIJLI", "", "UPI", undefined, shop);
  const ravi = counter.getState(shop).customers[0]!.id;
  counter.collectUdhaarPayment(ravi, 200, "CASH", "", shop);
  counter.collectUdhaarPayment(ravi, 50, "UPI", "", shop);
  show();

  const standing = { galla: "Galla₹1,730", upi: "UPI₹370.50", due: "Udhaar baaki₹150" };
  const profit = "Est. profit₹148.5010% margin";
  await waitFor(() => expect(figures()).toContain(profit));
  expect(figures()).toBe(
    "Sales · 4 bills₹1,450.50Cash ₹650UPI ₹400.50Udhaar ₹400" +
      `${standing.galla}₹1,000 dala today${standing.upi}₹450.50 today` +
      `Paisa gaya₹200₹120 galla se${standing.due}₹250 mila today${profit}`,
  );
  expect(screen.getByText("Aaj ke Kul Bills: 4 · Today's Total Collection: ₹1,050.50")).toBeTruthy();

  setClock(() => new Date(2026, 11, 27, 0, 0, 1).getTime());
  act(() => void window.dispatchEvent(new Event("focus")));
  expect(figures()).toBe(
    "Sales · 0 bills₹0Cash ₹0UPI ₹0Udhaar ₹0" +
      `${standing.galla}Cash in drawer${standing.upi}₹0 today` +
      `Paisa gaya₹0₹0 galla se${standing.due}1 customerEst. profit₹00% margin`,
  );
  expect(screen.getByText("Aaj ke Kul Bills: 0 · Today's Total Collection: ₹0")).toBeTruthy();
  expect(screen.getAllByRole("button", { name: /^Edit BILL-100[1-5]$/ })).toHaveLength(5);

  await userEvent.click(within(screen.getByRole("group", { name: "Day" })).getByText("Yesterday"));
  expect(figures()).toContain("Sales · 4 bills₹1,450.50");
  expect(figures()).toContain("Galla abhi₹1,730");
});

test("an online order stands in the day's list of bills as it does in its figures", () => {
  sell("CASH", 500, [500, 0, 0]);
  const about = { id: "o1", createdAt: new Date(2026, 11, 26, 18, 45).toISOString(), purpose: "SALE" } as const;
  const paper = { label: "Online order", text: "ORD-ONL-2026-0001", customerName: "Sita", cash: 183, upi: 0 };
  const order = { ...about, ...paper, sale: { count: 1, sales: 183, gst: 12.17, cost: 153, udhaar: 0 } };
  const returned = { ...order, id: "o2", text: "ORD-ONL-2026-0002" };
  const back = {
    ...returned,
    id: "o3",
    cash: -183,
    sale: { count: -1, sales: -183, gst: -12.17, cost: -153, udhaar: 0 },
  };
  const [none, orders]: [never[], OutsideSale[]] = [[], [order, returned, back]];
  countOutsideMoney(
    () => none,
    () => orders,
  );
  show();
  expect(figures()).toContain("Sales · 2 bills₹683");
  expect(screen.getByText("Aaj ke Kul Bills: 2 · Today's Total Collection: ₹683")).toBeTruthy();
  expect(screen.getByText("ORD-ONL-2026-0001")).toBeTruthy();
  expect(screen.getAllByText("VOID")).toHaveLength(1);
  countOutsideMoney(
    () => none,
    () => none,
  );
});

test("a day started anew counts from there, and loses nothing", async () => {
  counter.setAdminSecurityPin(shop, "4321");
  sell("CASH", 500, [500, 0, 0]);
  show();
  await press("Start New Day");
  setClock(() => new Date(2026, 11, 26, 18, 43).getTime());
  await userEvent.click(await screen.findByRole("button", { name: "Confirm & Start New Day" }));
  const pin = await screen.findByLabelText(/^Enter Admin/);
  await userEvent.type(pin, "1111{Enter}");
  expect(figures()).toContain("Sales · 1 bill₹500");
  await userEvent.clear(pin);
  await userEvent.type(pin, "4321{Enter}");
  await waitFor(() => expect(figures()).toContain("Sales · 0 bills₹0"));
  setClock(() => new Date(2026, 11, 26, 18, 44).getTime());
  act(() => void sell("UPI", 70, [0, 70, 0]));
  expect(figures()).toContain("Sales · 1 bill₹70");
  expect(figures()).toContain("Galla₹500");
  // The list goes on showing the whole day, and says so.
  expect(screen.getByText("Aaj ke Kul Bills: 2 · Today's Total Collection: ₹570")).toBeTruthy();
  expect(screen.getByText(/^06:43 PM se pehle ke 1 bill \(₹500\)/i)).toBeTruthy();
});

test("a bill goes to the recycle bin only with the admin PIN, and the bin says who sent it there", async () => {
  counter.setAdminSecurityPin(shop, "4321");
  sell("CASH", 500, [500, 0, 0]);
  show();
  await press("Trash BILL-1001");
  await userEvent.type(await screen.findByLabelText(/^Enter Admin/), "1111");
  await press("Verify PIN & Delete");
  expect(counter.getState(shop).bills).toHaveLength(1);
  await userEvent.clear(screen.getByLabelText(/^Enter Admin/));
  await userEvent.type(screen.getByLabelText(/^Enter Admin/), "4321");
  await press("Verify PIN & Delete");
  expect(await screen.findByText("Recycle Bin (1)")).toBeTruthy();
  expect(screen.getByText(/Abhi tak koi bill nahi bana hai/)).toBeTruthy();
  expect(counter.getRecycleBin(shop)[0]?.deletedBy).toBe("Admin (Shop Owner)");
});

test.each([
  ["99.6", 100],
  ["0", 0],
  ["", 0],
])("cash put in as %j adds ₹%i to the drawer", async (typed, added) => {
  show();
  await press("Galla Cash-In");
  const field = await screen.findByLabelText(/^Kitna Cash/);
  if (typed) await userEvent.type(field, typed);
  await press(/^Galle Mein Dalein/);
  await waitFor(() => expect(counter.getSummary(shop).netCashBalance).toBe(added));
});

test("staff see no profit and no buying rate, and only the actions that the owner opened to them", async () => {
  counter.upsertStockItem({ name: "Atta", buyingRate: 30, sellingRate: 45, availableQty: 4 }, shop);
  const allowedModules = ["DASHBOARD", "POS_BILLING"];
  const user = { id: "s", role: "STAFF_CASHIER", fullName: "Raju", allowedModules };
  storeStaffSession({ token: "token", user, tenant: { id: shop } });
  show();
  const actions = within(screen.getByRole("navigation", { name: "Quick actions" }));
  expect(actions.getAllByRole("button").map(({ textContent }) => textContent)).toEqual(["Naya BillF2"]);
  expect(figures()).not.toContain("profit");
  const price = await screen.findByText(/Sell: ₹45/);
  expect(price.textContent).toBe("Sell: ₹45");
  expect(screen.queryByText(/Ledger$/)).toBeNull();
  expect(await screen.findByText("Owner Privacy Active:")).toBeTruthy();
  clearStaffSession();
});
