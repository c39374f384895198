/** A restaurant's whole evening at the counter, on the waiter's phone, in the kitchen and on a guest's phone. */
import { afterAll, beforeAll, expect, test } from "vitest";
import { type StandInPrinter, startStandInPrinter } from "../src/utils/printing/testing/standInPrinter.ts";
import { RestaurantOmniEngine as restaurant } from "../src/utils/restaurantOmniEngine/index.ts";
import { counterPc, openPage, openView, phone } from "./support/browser.ts";
import { button, figures, openRestaurant, order, pin, quiet, signIn } from "./support/restaurant.ts";

let printer: StandInPrinter;
beforeAll(async () => {
  printer = await startStandInPrinter();
});
afterAll(() => printer.stop());

const patiently = { timeout: 60_000 };

test("floor, kitchen, khata, drawer and dashboard agree after a whole evening", async () => {
  const shop = await openRestaurant();
  const [cashier, waiter, chef] = await Promise.all([
    signIn(shop, "CASHIER", "Meena Joshi", counterPc, printer),
    signIn(shop, "WAITER", "Ravi Kumar", phone),
    signIn(shop, "CHEF_KITCHEN", "Suresh Rao", counterPc),
  ]);
  const floor = cashier.getByRole("region", { name: "Tables" });
  const bill = cashier.getByRole("complementary", { name: "Order" });
  const dialog = cashier.getByRole("dialog");
  const tickets = chef.getByRole("article", { name: /^KOT/ });
  const settle = async (mode: string) => {
    await button(bill, "Settle").click();
    await button(dialog, mode).click();
    await button(dialog, "Settle & Print").click();
    await button(dialog, "Done").click();
  };

  // A table is booked at the counter.
  await button(cashier, "Open Touch POS & Billing").click();
  await button(floor, "T4").click();
  await button(cashier, "Reserve").click();
  await cashier.getByLabel("Guest / Family Name").fill("Verma Family");
  await button(cashier, "Confirm Reservation").click();

  // Table 2 orders from three sides: 2 × 240 + 45 with the waiter ...
  await button(waiter, "Table 2").click();
  await order(waiter, [
    [2, "Paneer Tikka", "Full"],
    [1, "Butter Naan"],
  ]);
  await button(waiter, "Create & Send KOT").click();
  await button(waiter, "Change Table").click();
  await waiter.getByText("Verma Family (Tonight 8:00 PM)").waitFor();

  // ... 2 × 60 on the guest's own phone ...
  const guest = await openPage(`/order/${shop.session.tenant.slug}/T2`, phone, quiet);
  await order(guest, [[2, "Kulfi"]]);
  await button(guest, "View Cart & Order →").click();
  await button(guest, "Place Order (5m Editable)").click();
  await guest.getByText("2 item(s) ordered for Table 2").waitFor();

  // ... and 3 × 70 at the counter. 855 − 50 = 805, and 5 % GST = 40.25: 845. Then the power goes.
  await button(floor, "T2").click();
  await order(cashier, [[3, "Lassi"]]);
  await button(bill, "Settle").click();
  await dialog.getByRole("textbox", { name: "Discount" }).fill("50");
  await dialog.getByText("₹855 − ₹50 + GST ₹40.25").waitFor();
  await cashier.reload();
  await button(cashier, "Settle ₹845").click();
  await bill.getByText("₹855 − ₹50 + GST ₹40.25").waitFor();
  await button(bill, "Send KOT").click();

  // Three tickets, each cooked once.
  for (const dish of ["Paneer Tikka", "Kulfi", "Lassi"]) {
    const ticket = tickets.filter({ hasText: dish });
    await button(ticket, "Start Preparing").click();
    await button(ticket, "Mark Ready").click();
  }
  await button(waiter, "3 Ready to Serve!").waitFor();

  // The Vermas get no discount: 2 × 180 + 6 × 45 = 630. Each half pays 315 + 15.75 = 331, one in cash, one by UPI.
  await button(floor, "T4").click();
  await order(cashier, [
    [2, "Dal Makhani"],
    [6, "Butter Naan"],
  ]);
  await bill.getByText("₹630 + GST ₹31.50").waitFor();
  await button(bill, "Send KOT").click();
  await button(bill, "Split").click();
  await button(dialog, "Auto Half Qty").click();
  await button(dialog, "Settle Split Bill (₹331) & Print").click();
  await button(dialog, "Select Remaining All").click();
  await button(dialog, "UPI").click();
  await button(dialog, "Settle Split Bill (₹331) & Print").click();
  await button(dialog, "Done & Return to Tables").click();

  await button(floor, "T2").click();
  await settle("Cash");

  // 180 + 140 + GST 16 = 336, on Ramesh's khata.
  await button(waiter, "Table 6").click();
  // Meanwhile the lassi runs out, and is there again: the cashier says so, and the waiter's menu follows.
  const lassi = waiter.getByRole("article", { name: "Lassi" });
  await button(cashier, /^Available Menu Items/).click();
  await button(cashier, "Lassi: Available").click();
  await lassi.getByText("Out of Stock").waitFor();
  await button(cashier, "Lassi: Off").click();
  await lassi.getByRole("button").waitFor();
  await cashier.keyboard.press("Escape");
  await order(waiter, [
    [1, "Dal Makhani"],
    [1, "Paneer Tikka", "Half"],
  ]);
  await waiter.reload();
  // The second half of a double tap must not order the dish that lies under the key.
  await button(waiter, "Create & Send KOT").dblclick();
  await waiter.getByText("2. Take Order (0)").waitFor();
  await button(floor, "T6").click();
  await bill.getByText("Dal Makhani").waitFor();
  await button(bill, "Settle").click();
  await dialog.getByLabel("Customer name").fill("Ramesh Verma");
  await dialog.getByLabel("Mobile", { exact: true }).fill("9826041200");
  await button(dialog, "Udhaar").click();
  await button(dialog, "Settle & Print").click();
  await button(dialog, "Done").click();

  // 60 + 3 = 63 that nobody had ordered, voided with the PIN.
  await button(floor, "T3").click();
  await order(cashier, [[1, "Kulfi"]]);
  await settle("Cash");
  await button(cashier, /^5 bills/).click();
  await button(dialog, /^Table 3/).click();
  await button(dialog, "Void").click();
  await cashier.getByLabel(/^Enter Admin Security PIN/).fill(pin);
  await button(dialog, "Void Bill").click();
  await dialog.getByLabel("Reason").fill("Galat bill");
  await button(dialog, /^Void KV-/).click();

  // From now on the owner looks at her staff's bills herself: 2 × 70 + GST 7 = 147 waits for her.
  const rule = { state: { restaurantMeta: { requireAdminApprovalForStaffBills: true } }, changesOnly: true };
  expect((await shop.call("POST /api/tenants/omni-sync", rule)).status).toBe(200);
  await button(dialog, "Close").click();
  await button(floor, "T1").click();
  await order(cashier, [[2, "Lassi"]]);
  await settle("Cash");

  const owner = await shop.open("/app", counterPc, quiet);
  await owner.getByText("+₹147 approval baaki").waitFor();
  await button(owner, "Naya Bill").click();
  await button(owner, "4 bills · ₹1,843 · 1 pending").click();
  await button(owner.getByRole("dialog"), /^Table 1/).click();
  await button(owner, "Approve").click();
  await button(owner, "5 bills · ₹1,990").waitFor();
  await owner.keyboard.press("Escape");
  await button(owner, "Dashboard").click();

  // In cash 845 + 331 + 147 = 1,323, by UPI 331, on the khata 336: together 1,990. The drawer began with 1,000.
  // The food cost 320 on table 2, 180 on table 4, 115 on table 6 and 40 on table 1: 655. GST is no profit: 95.25.
  const day = [
    "Sales · 5 bills ₹1,990",
    "Cash ₹1,323",
    "UPI ₹331",
    "Udhaar ₹336",
    "Galla ₹2,323 Cash in drawer",
    "Zomato + Swiggy ₹0 0 orders",
    "Kharcha ₹0 ₹0 galla se",
    "Udhaar baaki ₹336 1 customer",
  ].join(" ");
  await button(cashier, "Dashboard").click();
  await expect.poll(() => figures(owner), patiently).toBe(`${day} Munafa ₹1,239.75 65% margin`);
  await expect.poll(() => figures(cashier), patiently).toBe(day);
  for (const desk of [owner, cashier]) await button(desk, "Vacant (14)").waitFor();
  // Each ticket and each bill came out of the printer once. Two devices may give their tickets the same number. One that
  // was being printed when the power went may come again, and says so; it may also be the only one that came.
  // What has been served needs no paper any more.
  const paper = () => {
    const slips = printer.slips().map((slip) => {
      const [bill, table, plates] = [/KV-\d+/, /Table \d+/, /\d+x +\w+/].map((part) => part.exec(slip)?.[0]);
      return { text: bill ?? `${table}: ${plates?.replace(/ +/, " ")}`, isSecond: /\((DOBARA|DER SE)\)/.test(slip) };
    });
    const first = slips.filter(({ isSecond }) => !isSecond).map(({ text }) => text);
    return [
      ...first,
      ...slips.filter(({ text, isSecond }) => isSecond && !first.includes(text)).map(({ text }) => text),
    ];
  };
  await expect
    .poll(() => paper().sort(), patiently)
    .toEqual([
      "KV-1001",
      "KV-1002",
      "KV-1003",
      "KV-1004",
      "KV-1005",
      "KV-1006",
      "Table 1: 2x Lassi",
      "Table 2: 2x Kulfi",
      "Table 2: 2x Paneer",
      "Table 2: 3x Lassi",
      "Table 3: 1x Kulfi",
      "Table 4: 2x Dal",
      "Table 6: 1x Dal",
    ]);

  // The Joshis book their daughter's wedding: their 5,000 lie in the drawer, and the closing says whence they came.
  const party = restaurant.createEventOrder(shop.id, {
    hostName: "Anil Joshi",
    hostPhone: "9826041288",
    eventType: "SHAADI",
    eventDate: "2030-02-10",
    menuItems: [{ itemName: "Thali", quantity: 100, unit: "Plates", rate: 200 }],
    advanceAmount: 5000,
    advanceMode: "CASH",
  });
  await shop.call("POST /api/tenants/omni-sync", { state: { eventOrders: [party] }, changesOnly: true });
  await openView(owner, "Daily Closing Report");
  for (const line of ["Bills ₹1,323", "Party order ₹5,000", "Money In ₹1,000", "Raat ko galla mein ₹7,323"]) {
    await owner.getByRole("row", { name: line }).waitFor();
  }

  // Whoever has paid still gets his food, table 1 at last.
  await tickets.filter({ hasText: "Table 1" }).waitFor();
  while ((await tickets.count()) > 0) {
    await button(tickets.first(), /^(Start Preparing|Mark Ready|Served)$/).click();
  }
  await cashier.getByText("Customer Owes ₹336").waitFor();
  await waiter.getByRole("tab", { name: "3. Kitchen (0)" }).waitFor();
  await chef.getByText("Kitchen khaali hai").waitFor();
});

test("a waiter whose phone shows no animations reads a long menu to its end", async () => {
  const shop = await openRestaurant();
  for (let dish = 1; dish <= 120; dish++) restaurant.addDish(shop.id, { name: `Thali ${dish}`, fullPrice: 100 });
  await shop.call("POST /api/tenants/omni-sync", { state: restaurant.getState(shop.id) });
  const waiter = await signIn(shop, "WAITER", "Ravi Kumar", phone);
  await button(waiter, "Table 2").click();
  const dishes = waiter.getByRole("list", { name: "Dishes" });
  await dishes.hover();
  const scrollOn = async () => {
    await waiter.mouse.wheel(0, 300);
    return dishes.getByRole("article").last().getAttribute("aria-label");
  };
  const last = restaurant.getMenu(shop.id).at(-1)?.name;
  await expect.poll(scrollOn, { timeout: 60_000, interval: 30 }).toBe(last);
});
