import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { AUTH_SESSION_CACHE_KEY, type AuthSession } from "../src/utils/authSession.ts";
import { openPage } from "./support/browser.ts";
import { type Hands, keyboard, mouse } from "./support/hands.ts";
import { call, newMobile, shopPassword } from "./support/shop.ts";

test.concurrent.each([
  ["a mouse", mouse],
  ["the keyboard alone", keyboard],
])("a restaurant's owner opens it and hands the till to a waiter with %s", async (_way, handsOn) => {
  const page = await openPage("/app");
  const hands: Hands = handsOn(page);
  const button = (name: string | RegExp) => page.getByRole("button", { name });
  const item = (name: string) => page.getByRole("menuitem", { name });
  const owner = newMobile();

  await hands.press(page.getByRole("tab", { name: "New shop" }));
  await hands.type(page.getByLabel("Shop name"), "Sharma Dhaba");
  await hands.type(page.getByLabel("Your name"), "Asha Sharma");
  await hands.type(page.getByLabel("City"), "Indore");
  await hands.type(page.getByLabel("Mobile number"), owner);
  await hands.type(page.getByLabel("Email"), `owner${owner}@example.in`);
  await hands.choose(page.getByLabel("What do you sell?"), "Restaurant, Cafe & Dhaba");
  await hands.type(page.getByLabel("Password", { exact: true }), shopPassword);
  await hands.press(button("Open my shop"));
  await page.getByRole("heading", { name: "Today", exact: true }).waitFor();

  const waiter = newMobile();
  const made = await call(
    "POST /api/tenants/staff",
    { name: "Ravi Kumar", phone: waiter, accessLevel: "WAITER", password: "4321" },
    await sessionIn(page),
  );
  expect(made.status).toBe(201);
  await hands.press(button("Asha Sharma: account"));
  await hands.press(item("Log out"));

  const comeInAsWaiter = async () => {
    await hands.type(page.getByLabel("Staff Mobile Number / Login ID / Email *"), waiter);
    await hands.type(page.getByLabel("Password or 4-Digit PIN *"), "4321");
    await hands.press(button("Open Meri Haziri & Duty Desk"));
    await page.getByRole("heading", { name: /Waiter Table & Order App/ }).waitFor();
  };
  await hands.press(page.getByRole("link", { name: "Staff sign-in" }));
  await comeInAsWaiter();

  // Only what a waiter may open stands in the menu and in the search.
  const menu = page.getByRole("navigation", { name: "Primary Sidebar Navigation" });
  expect(await menu.getByRole("button").allInnerTexts()).toEqual([
    "Meri Haziri & Hisab\nMy Attendance & Advance",
    "Waiter Table & Order",
    "Settings & Staff",
  ]);
  await page.keyboard.press("Control+k");
  const found = page.getByRole("option");
  await found.first().waitFor();
  expect(await found.locator("strong").allInnerTexts()).toEqual([
    "Waiter Table & Order App",
    "Table Management & Reservations",
    "Help & Technical Support",
  ]);
  await page.keyboard.type("dashboard");
  await page.getByText("“dashboard” nahi mila").waitFor();
  // One Esc closes the search, also with something typed in it.
  await page.keyboard.press("Escape");
  await found.first().waitFor({ state: "detached" });

  // The owner comes back, and lends the till without signing out: her screens stay behind her password.
  await hands.press(button("Ravi Kumar: account"));
  await hands.press(item("Log out"));
  const comeInAsOwner = async () => {
    await hands.type(page.getByLabel("Email, mobile or username"), owner);
    await hands.type(page.getByLabel("Password", { exact: true }), shopPassword);
    await hands.press(button("Sign in"));
    await page.getByRole("heading", { name: "Today", exact: true }).waitFor();
  };
  await hands.press(button("Dukan Login"));
  await comeInAsOwner();
  await hands.press(button("Asha Sharma: account"));
  await hands.press(item("Staff sign-in"));
  await comeInAsWaiter();
  await hands.press(button("Ravi Kumar: account"));
  await hands.press(item("Back to Admin Dashboard"));
  await page.getByRole("dialog", { name: "Owner sign-in" }).waitFor();
  await page.reload();
  await page.getByRole("heading", { name: /Waiter Table & Order App/ }).waitFor();
  await hands.press(button("Ravi Kumar: account"));
  await hands.press(item("Back to Admin Dashboard"));
  await comeInAsOwner();
});

/** As the page keeps it after a sign-in. */
const sessionIn = async (page: Page): Promise<AuthSession> =>
  JSON.parse(String(await page.evaluate(`localStorage.getItem("${AUTH_SESSION_CACHE_KEY}")`)));
