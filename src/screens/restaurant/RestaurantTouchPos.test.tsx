import { act, render, screen, waitFor, within } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { beforeEach, expect, it, vi } from "vitest";
import * as printing from "../../engines/printing/index.ts";
import type { StaffModuleKey } from "../../shared/staffModules.ts";
import { KitProvider } from "../../ui/page/KitProvider.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import { type AuthSession, clearAllAuthSessions, storeStaffSession } from "../../utils/authSession.ts";
import * as documents from "../../utils/documents/index.ts";
import { DukanStoreEngine as counter } from "../../utils/dukanStoreEngine/index.ts";
import { saveGstBillingConfig } from "../../utils/gstBilling.ts";
import { RestaurantOmniEngine as restaurant } from "../../utils/restaurantOmniEngine/index.ts";
import { takeAnswer } from "../../utils/restaurantOmniEngine/serverAnswers.ts";
import { StaffActivityEngine } from "../../utils/staffActivityEngine.ts";
import RestaurantTouchPos from "./RestaurantTouchPos.tsx";

vi.mock(import("../../engines/printing/index.ts"), { spy: true });
vi.mock(import("../../utils/documents/index.ts"), { spy: true });

let shop = "";
let shops = 0;
const slot = (id: string) => restaurant.getTables(shop).find((table) => table.id === id)!;
const press = (name: string | RegExp) => userEvent.click(screen.getByRole("button", { name }));
const dish = (name: string) => within(screen.getByRole("article", { name }));
const add = (name: string, portion: RegExp) => userEvent.click(dish(name).getByRole("button", { name: portion }));

const open = (modules: StaffModuleKey[] = ["POS_BILLING"], openedWith = {}) => {
  const view = {
    businessId: shop,
    shop: { businessName: "Swad Sangam" },
    actor: { isAdmin: false, allowedModules: modules },
    openView: vi.fn(),
    goBack: vi.fn(),
    openedWith,
  } as unknown as ViewProps<"sales-pos">;
  return render(
    <KitProvider>
      <RestaurantTouchPos {...view} />
    </KitProvider>,
  );
};

beforeEach(() => {
  shop = `touch_${shops++}`;
  vi.mocked(documents.whenSaved).mockReset().mockResolvedValue({ saved: true });
  vi.mocked(printing.printReceipt).mockReset().mockResolvedValue({ ok: true, message: "Printed" });
  saveGstBillingConfig(shop, { gstEnabledDefault: true });
  restaurant.addDish(shop, { name: "Naan", category: "Roti & Naan", fullPrice: 45 });
  restaurant.addDish(shop, { name: "Biryani", category: "Rice", supportsHalf: true, halfPrice: 130, fullPrice: 210 });
});

it("offers a new dish and category only to those whose changes of the menu the shop takes over", async () => {
  for (const [modules, count] of [
    [["POS_BILLING"], 0],
    [["POS_BILLING", "MENU_CATEGORIES"], 2],
  ] as const) {
    const { unmount } = open([...modules]);
    await press("More");
    await screen.findByRole("menuitem", { name: "Add table" });
    expect(screen.queryAllByRole("menuitem", { name: /Add (dish|category)/ })).toHaveLength(count);
    unmount();
  }
});

it("takes an order with four taps and the money with three, to the rupee", async () => {
  open();
  await press("T3");
  await add("Biryani", /^Full/);
  await add("Naan", /Add/);
  await press("Send KOT");
  expect(await screen.findByText("KOT #1 sent to Kitchen for Table 3!")).toBeTruthy();
  expect(slot("T3")).toMatchObject({ status: "OCCUPIED", heldDraftItems: [] });

  await press("T3");
  await press("Settle");
  const dialog = within(await screen.findByRole("dialog"));
  // 255 with 5 % tax is 267.75.
  await userEvent.dblClick(dialog.getByRole("button", { name: "Settle" }));
  expect(await screen.findByText(/KV-1001 Settled \(₹268\)/)).toBeTruthy();
  expect(restaurant.getBills(shop)).toHaveLength(1);
  expect(restaurant.getBills(shop)[0]).toMatchObject({ grossTotal: 268, upiPaid: 268, gstAmount: 12.75 });
  expect(slot("T3").status).toBe("VACANT");
});

it("sends an order once for a waiter, too, who may bill", async () => {
  const user = { id: "w", role: "STAFF_WAITER", fullName: "Ravi", allowedModules: ["TABLES", "POS_BILLING"] };
  storeStaffSession({ token: "t", tenant: { id: shop }, user } as unknown as AuthSession);
  open(undefined, { tableId: "T3" });
  await add("Naan", /Add/);
  await press("Send KOT");
  clearAllAuthSessions();
  expect(slot("T3")).toMatchObject({ heldDraftItems: [], activeItems: [{ qty: 1 }] });
  expect(restaurant.getActiveKots(shop)).toMatchObject([{ orderSource: "WAITER", waiterName: "Ravi" }]);
});

it("keeps each table's dishes and discount to itself, and picks tables by keyboard", async () => {
  open(undefined, { tableId: "T5" });
  await add("Naan", /Add/);
  await press("Settle");
  await userEvent.type(within(await screen.findByRole("dialog")).getByLabelText("Discount"), "20");
  await userEvent.keyboard("{Escape}");
  await waitFor(() => expect(screen.queryByRole("dialog")).toBeNull());
  const order = within(screen.getByRole("complementary", { name: "Order" }));
  const total = () => order.getByRole("region", { name: "Total" }).querySelector("output")?.textContent;
  expect(total()).toBe("₹26");

  screen.getByRole("button", { name: "T6" }).focus();
  await userEvent.keyboard("{Enter}");
  await add("Naan", /Add/);
  expect(total()).toBe("₹47");
  screen.getByRole("button", { name: "T5" }).focus();
  await userEvent.keyboard(" ");
  expect(total()).toBe("₹26");
  expect(slot("T6")).toMatchObject({ isOnHold: true, heldDraftItems: [{ name: "Naan", qty: 1 }] });

  // The guest leaves without eating, and the next one sits down.
  await press("One less Naan");
  await add("Naan", /Add/);
  expect(total()).toBe("₹47");
});

it.each(["looks on", "is on another screen"])(
  "goes on with a parcel, and its discount, when another till's customer is served at the same place: the cashier %s",
  async (where) => {
    const { unmount } = open(undefined, { tableId: "PARCEL" });
    await add("Naan", /Add/);
    await press("Settle");
    await userEvent.type(within(await screen.findByRole("dialog")).getByLabelText("Discount"), "20");
    if (where !== "looks on") unmount();
    const at = new Date(Date.now() + 60_000).toISOString();
    const lines = [{ ...slot("PARCEL").heldDraftItems![0]!, qty: 3 }];
    const sent = { heldDraftItems: [], heldBy: "other", heldChangedAt: at, updatedAt: at };
    const theirs = { ...slot("PARCEL"), ...sent, orderParts: [{ id: "kot_other", at, kotNumber: 7, lines }] };
    act(() => {
      takeAnswer(shop, { state: { tables: [theirs] }, isPartial: true, revision: 1 }, { askedAt: performance.now() });
    });
    if (where !== "looks on") {
      open();
      await press("Settle");
    }
    await userEvent.click(within(await screen.findByRole("dialog")).getByRole("button", { name: "Settle" }));
    expect(await screen.findByText(/Settled \(₹26\)/)).toBeTruthy();
    expect(restaurant.getBills(shop)).toMatchObject([{ tableLabel: "Parcel 2", items: [{ name: "Naan", qty: 1 }] }]);
    await userEvent.click(within(screen.getByRole("dialog")).getByRole("button", { name: "Done" }));
    await userEvent.click(screen.getAllByRole("button", { name: "Parcel" }).at(-1)!);
    const order = within(screen.getByRole("complementary", { name: "Order" }));
    expect(order.getByRole("region", { name: "Total" }).querySelector("output")?.textContent).toBe("₹142");
  },
);

it("books credit on nobody until somebody is chosen or named", async () => {
  const ramesh = restaurant.addKhataCustomer(shop, {
    name: "Ramesh",
    phone: "9826011876",
    accountTag: "Regular Diner",
  });
  open();
  await press("T1");
  await add("Naan", /Add/);
  await press("Settle");
  const dialog = within(await screen.findByRole("dialog"));
  await userEvent.click(dialog.getByRole("button", { name: "Udhaar" }));
  // Another device's change must not choose an account behind the cashier's back.
  restaurant.addTable(shop);
  await userEvent.click(dialog.getByRole("button", { name: "Settle" }));
  expect(await dialog.findByText(/^₹47 Udhaar Due ke liye/)).toBeTruthy();
  expect(restaurant.getBills(shop)).toHaveLength(0);

  await userEvent.type(dialog.getByLabelText("Customer name"), "Suresh");
  await userEvent.type(dialog.getByLabelText("Mobile"), "9893022417");
  await userEvent.click(dialog.getByRole("button", { name: "Settle" }));
  await waitFor(() => expect(restaurant.getBills(shop)).toHaveLength(1));
  expect(restaurant.getBills(shop)[0]).toMatchObject({ khataCustomerName: "Suresh", udhaarAmount: 47 });
  expect(restaurant.getKhataCustomers(shop).find(({ id }) => id === ramesh.id)?.totalUdhaar).toBe(0);
  expect(await screen.findByText(/₹47 udhaar khate mein likha/)).toBeTruthy();
  expect(screen.queryByText(/Payment ho gaya/)).toBeNull();
});

it("writes one guest's share to a khata that the counter keeps", async () => {
  counter.addQuickBill(
    {
      customerName: "Kiran",
      customerPhone: "9893022417",
      items: [],
      subTotal: 100,
      gstTotal: 0,
      isGstBill: false,
      grandTotal: 100,
      paymentMode: "UDHAAR",
      cashPaid: 0,
      upiPaid: 0,
      udhaarAmount: 100,
    },
    shop,
  );
  open();
  await press("T1");
  await add("Naan", /Add/);
  await press("Split");
  const dialog = within(await screen.findByRole("dialog"));
  await userEvent.click(dialog.getByRole("button", { name: "Select Remaining All" }));
  await userEvent.click(dialog.getByRole("button", { name: "Udhaar" }));
  await userEvent.click(dialog.getByRole("combobox", { name: "Udhaar Khata" }));
  await userEvent.click(await screen.findByRole("option", { name: "Kiran (98930 22417) · Due ₹100" }));
  await userEvent.click(dialog.getByRole("button", { name: /^Settle Split Bill/ }));
  await waitFor(() => expect(restaurant.getBills(shop)).toMatchObject([{ khataCustomerName: "Kiran" }]));
  expect(counter.getState(shop).customers).toMatchObject([{ name: "Kiran", totalUdhaar: 147 }]);
});

it("takes no mobile number for a round-off", async () => {
  open();
  await press("T1");
  await add("Naan", /Add/);
  await press("Settle");
  const dialog = within(await screen.findByRole("dialog"));
  const roundOff = dialog.getByLabelText("Round-off");
  await userEvent.type(roundOff, "9826011876");
  expect(roundOff.getAttribute("aria-invalid")).toBe("true");
  await userEvent.click(dialog.getByRole("button", { name: "Settle" }));
  expect(restaurant.getBills(shop)).toHaveLength(0);
  await userEvent.clear(roundOff);
  await userEvent.type(roundOff, "-2");
  expect(dialog.queryByRole("alert")).toBeNull();
  await userEvent.click(dialog.getByRole("button", { name: "Settle" }));
  await waitFor(() => expect(restaurant.getBills(shop)).toMatchObject([{ grossTotal: 45, roundOffAdjustment: -2 }]));
});

it("fixes the bill's number before the guest's slip is printed, and bills what is ordered afterwards too", async () => {
  open();
  await press("T2");
  await add("Biryani", /^Half/);
  await press("Print");
  await waitFor(() => expect(printing.printReceipt).toHaveBeenCalled());
  expect(vi.mocked(printing.printReceipt).mock.calls[0]![0]).toMatchObject({ billNumber: "KV-1001", grandTotal: 137 });
  expect(slot("T2").status).toBe("BILL_PRINTED");
  await add("Naan", /Add/);
  await press("Settle");
  await userEvent.click(within(await screen.findByRole("dialog")).getByRole("button", { name: "Settle" }));
  await waitFor(() => expect(restaurant.getBills(shop)).toHaveLength(1));
  expect(restaurant.getBills(shop)[0]).toMatchObject({ billNumber: "KV-1001", subTotalBeforeDiscount: 175 });
});

it("asks for the sum on a bill that another till has printed with a discount", async () => {
  const naan = { dishId: "n", name: "Naan", portion: "FULL", unitPrice: 45, unitMakingCost: 0, isVeg: true } as const;
  const terms = { discountType: "PERCENT", discountValue: 20, roundOffAdjustment: -2 } as const;
  restaurant.markBillPrinted(shop, "T5", [{ ...naan, qty: 2 }], terms);
  open(undefined, { tableId: "T5" });
  expect(await screen.findByText("₹90 − ₹18 + GST ₹3.60 − ₹2")).toBeTruthy();
});

it("asks for the admin PIN before a bill is voided, and counts it no longer", async () => {
  const naan = { dishId: "n", name: "Naan", portion: "FULL", unitPrice: 45, unitMakingCost: 0, isVeg: true } as const;
  restaurant.sendKotToKitchen(shop, "T4", [{ ...naan, qty: 2 }]);
  restaurant.settleTableBill(shop, "T4", "UPI");
  restaurant.setAdminSecurityPin(shop, "2468");
  open();
  await press("1 bill · ₹90");
  await userEvent.click(await screen.findByRole("button", { name: /KV-1001/ }));
  await press("Void");
  await userEvent.type(await screen.findByLabelText(/^Enter Admin/), "2468");
  await press("Void Bill");
  await userEvent.type(await screen.findByLabelText(/^Reason/), "  ");
  await press("Void KV-1001");
  expect(await screen.findByText("Void / Reject karne ke liye reason likhna zaroori hai.")).toBeTruthy();
  expect(restaurant.getBills(shop)[0]!.approvalStatus).toBe("APPROVED");
  await userEvent.type(screen.getByLabelText(/^Reason/), "Galat table");
  await press("Void KV-1001");
  await waitFor(() => expect(restaurant.getBills(shop)[0]).toMatchObject({ approvalStatus: "REJECTED" }));
  expect(screen.getByText("0 bills · ₹0")).toBeTruthy();
});

it("calls a table held only while a dish waits to be sent, and shows its tickets to the cashier", async () => {
  open(undefined, { tableId: "T4" });
  const floor = within(screen.getByRole("region", { name: "Tables" }));
  const isHeld = () => floor.queryByText("Hold") !== null;
  await add("Naan", /Add/);
  await press("Send KOT");
  await press("T5");
  expect(isHeld()).toBe(false);

  await press("T4");
  await add("Biryani", /^Full/);
  await press("T5");
  expect(isHeld()).toBe(true);
  await press("T4");
  await press("One less Biryani");
  await press("T5");
  expect(isHeld()).toBe(false);

  await press("More");
  await userEvent.click(await screen.findByRole("menuitem", { name: "Kitchen tickets" }));
  const tickets = within(await screen.findByRole("dialog", { name: "Kitchen" }));
  await userEvent.click(tickets.getByRole("button", { name: "Start Preparing" }));
  expect(restaurant.getActiveKots(shop)).toMatchObject([{ tableId: "T4", status: "PREPARING" }]);
});

it("shows the kitchen its tickets and nothing that takes money", async () => {
  const naan = { dishId: "n", name: "Naan", portion: "FULL", unitPrice: 45, unitMakingCost: 0, isVeg: true } as const;
  restaurant.sendKotToKitchen(shop, "T4", [{ ...naan, qty: 2, itemNote: "No butter" }], "Jaldi", "Raju", "WAITER");
  open(["KDS_KITCHEN"]);
  expect(screen.queryByRole("button", { name: "Settle" })).toBeNull();
  expect(screen.getByText("No butter")).toBeTruthy();
  await press("Start Preparing");
  await press("Mark Ready");
  expect(restaurant.getActiveKots(shop)[0]).toMatchObject({ status: "READY" });
});

it("names dishes of which the kitchen has not heard when the table pays, and sends them unless told otherwise", async () => {
  open();
  const cooking = () => restaurant.getActiveKots(shop).map(({ items }) => items.map(({ name }) => name).join());
  for (const [table, leaves] of [
    ["T1", false],
    ["T2", true],
  ] as const) {
    await press(table);
    await add("Naan", /Add/);
    await press("Settle");
    const dialog = within(await screen.findByRole("dialog"));
    const kitchen = dialog.getByRole("switch", { name: /Kitchen ko KOT bhi jayega\s*1× Naan/ });
    if (leaves) await userEvent.click(kitchen);
    await userEvent.click(dialog.getByRole("button", { name: "Settle" }));
    await userEvent.click(await screen.findByRole("button", { name: "Done" }));
    expect(cooking()).toEqual(["Naan"]);
  }
});

it("asks why a dish that was sent comes off the order", async () => {
  const naan = { dishId: "n", name: "Naan", portion: "FULL", unitPrice: 45, unitMakingCost: 0, isVeg: true } as const;
  restaurant.sendKotToKitchen(shop, "T4", [{ ...naan, qty: 2 }]);
  open(undefined, { tableId: "T4" });
  await press("One less Naan");
  const dialog = within(await screen.findByRole("dialog"));
  await userEvent.click(dialog.getByRole("button", { name: "₹45 Kam Karein" }));
  expect(dialog.getByText("Reason likhna zaroori hai.")).toBeTruthy();
  expect(slot("T4").activeItems).toMatchObject([{ qty: 2 }]);
  await userEvent.click(dialog.getByRole("button", { name: "Galti se likha" }));
  await userEvent.click(dialog.getByRole("button", { name: "₹45 Kam Karein" }));
  expect(slot("T4").activeItems).toMatchObject([{ qty: 1 }]);
  expect(StaffActivityEngine.getCachedActivities(shop)[0]).toMatchObject({ actionType: "ORDER_REDUCED", amount: 45 });
});

it("sends what stands on a printed bill only with the same key", async () => {
  open();
  await press("T6");
  await add("Naan", /Add/);
  await press("Print");
  await waitFor(() => expect(slot("T6").status).toBe("BILL_PRINTED"));
  expect(restaurant.getActiveKots(shop)).toEqual([]);
  await press("Send KOT");
  expect(restaurant.getActiveKots(shop)).toMatchObject([{ tableLabel: "Table 6", items: [{ name: "Naan", qty: 1 }] }]);
  expect((screen.getByRole("button", { name: "Send KOT" }) as HTMLButtonElement).disabled).toBe(true);
});
