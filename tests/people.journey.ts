import { expect, test } from "vitest";
import { istDayKey } from "../src/shared/days.ts";
import { openPage, phone } from "./support/browser.ts";
import { newMobile, signUpShop } from "./support/shop.ts";

test("a waiter is hired, marked, paid and let go; his phone, the closing and the drawer all hear of it", async () => {
  const shop = await signUpShop("Restaurant / Cafe", "Kesar Foods");
  const mobile = newMobile();
  const page = await shop.open();
  const button = (name: string | RegExp, at = page) => at.getByRole("button", { name, exact: true });

  const find = async (words: string, place: RegExp) => {
    await button("Dashboard").first().waitFor();
    await page.keyboard.press("Control+k");
    await page.getByPlaceholder(/^Search page/).fill(words);
    await page.getByRole("option", { name: place }).first().click();
  };

  await find("staff access", /Team & Staff Access Permissions/);
  await button("Add staff").first().click();
  await page.getByLabel("Name").fill("Raju Yadav");
  await page.getByLabel("Mobile").fill(mobile);
  await page.getByRole("textbox", { name: "Salary" }).fill("9000");
  await page.getByRole("combobox", { name: "Kaam" }).click();
  await page.getByRole("option", { name: "Waiter / Steward" }).click();
  await page.getByText("Staff login", { exact: true }).click();
  await page.getByRole("textbox", { name: "Password / PIN" }).fill("4711");
  await button("Save staff").click();
  // What he is sent names the shop and his id, and never the PIN.
  const share = page.getByRole("dialog", { name: /^Ready to Share: Raju Yadav/ });
  const message = await share.innerText();
  expect(message).toContain(`Login ID:* ${mobile}`);
  expect(message).not.toContain("4711");
  await share.getByRole("button", { name: "Close" }).click();

  // A day of ₹9,000 a month is 300; 100 of it are left.
  await button("Mark 1 Present").click();
  await button("Pay Raju Yadav").click();
  await page.getByLabel("Amount").fill("200");
  await button("Record payment").click();
  const slip = page.getByRole("dialog", { name: "Salary slip" });
  await slip.getByText("SAL-1001").waitFor();
  await slip.getByRole("button", { name: "Close" }).click();
  const ledger = await openPage("/staff-login", phone);
  await ledger.getByLabel("Staff Mobile Number / Login ID / Email *").fill(mobile);
  await ledger.getByLabel("Password or 4-Digit PIN *").fill("4711");
  await ledger.getByRole("button", { name: "Open Meri Haziri & Duty Desk" }).click();
  await ledger.getByRole("button", { name: /^(Meri )?Haziri/ }).click();
  const owed = ledger.getByRole("region", { name: "Hisab" });
  await expect.poll(() => owed.innerText()).toMatch(/Net Payable Balance\s+₹\s*100/);

  // Coming back from another tab does not ask for a second person.
  await page.getByRole("tab", { name: "Logins" }).click();
  // Without internet he stays signed in, and the owner is told so.
  const letGo = async (word: string) => {
    await page.getByRole("tab", { name: "Salary & advance" }).click();
    await button("Raju Yadav: more").click();
    await page.getByRole("menuitem", { name: word }).click();
  };
  await page.context().setOffline(true);
  await letGo("Deactivate");
  await page.getByText(/Raju Yadav deactivated .* But the login is still active/).waitFor();
  await page.context().setOffline(false);
  await page.getByRole("combobox", { name: "Status" }).click();
  await page.getByRole("option", { name: /^All/ }).click();
  await page.getByText("Login: ACTIVE").waitFor();
  await letGo("Rejoin");
  await page.getByText(/^Raju Yadav rejoined/).waitFor();
  await letGo("Deactivate");
  await page.getByText(/^Raju Yadav deactivated .* Use "Rejoin" anytime\.$/).waitFor();
  const retry = { identifier: mobile, pin: "4711", shopIdentifier: shop.id };
  expect((await shop.call("POST /api/auth/staff-login", retry)).status).toBe(403);

  // The evening's hisab of the restaurant: nothing sold, 200 out of the drawer.
  await page.keyboard.press("Control+k");
  await page.keyboard.type("daily closing");
  await page
    .getByRole("option", { name: /Daily Closing Report/ })
    .first()
    .click();
  await page.getByText("Staff Salary: Raju Yadav [GALLA]").waitFor();
  await page.getByRole("row", { name: "Raat ko galla mein -₹200" }).waitFor();
  const closing = async () => {
    const day = istDayKey(Date.now());
    return (await shop.call(`GET /api/tenants/closing-report?date=${day}`)).body.report.netCashInHand;
  };
  // Asked more often, the server would soon answer that these are too many requests.
  await expect.poll(closing, { interval: 1_000 }).toBe(-200);
});
