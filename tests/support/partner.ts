/** What people press in the partner portal. */
import type { Locator, Page } from "playwright-core";
import { openView } from "./browser.ts";
import { button } from "./restaurant.ts";

export const openPortal = (page: Page) => openView(page, "Restaurant Partner Portal");

export const openTab = (page: Page, name: string) => page.getByRole("tab", { name, exact: true }).click();

/** Signs up and goes through the nine steps. */
export async function becomePartner(page: Page): Promise<void> {
  await button(page, "Start Restaurant Onboarding").click();
  const fill = async (fields: Record<string, string>, within: Page | Locator = page) => {
    for (const [label, text] of Object.entries(fields)) {
      await within.getByRole("textbox", { name: label }).fill(text);
    }
  };
  const form = page.getByRole("dialog", { name: "Tolvenu Restaurant Partner" });
  await fill(
    {
      "Owner Full Name *": "Neha Verma",
      "Restaurant Brand Name *": "Swad Sangam",
      "Email Address *": "neha@example.in",
      "10-Digit Mobile Number *": "9826041200",
      "Outlet City *": "Bhopal",
      "State *": "Madhya Pradesh",
    },
    form,
  );
  await form.getByLabel("Password (min 6 characters) *").fill("secret123");
  await button(form, "Create Account & Begin Onboarding").click();
  const step = (number: number) => page.getByText(`Step ${number} of 9`).waitFor();
  const next = () => button(page, "Next Step").click();
  await step(1);
  await next();
  await step(2);
  await next();
  await step(3);
  await fill({ "Legal Entity / Company Name (as per PAN/GST) *": "Swad Sangam Foods LLP" });
  await next();
  await step(4);
  await fill({ "Address Line 1 *": "12 Lake Road", "PIN Code *": "462001" });
  await next();
  await step(5);
  await fill({ "GSTIN (15 Digits)": "23ABCDE1234F1Z5" });
  await next();
  await step(6);
  await fill({ "Bank Name *": "HDFC Bank", "Bank Account Number *": "50100012345678", "IFSC Code *": "HDFC0000123" });
  await next();
  await step(7);
  await next();
  await step(8);
  await next();
  await step(9);
  await button(page, "Submit Application for Review").click();
  await page.getByRole("tab", { name: "Overview & Stats", selected: true }).waitFor();
}

export async function addCategory(page: Page, name: string): Promise<void> {
  await page.getByRole("button", { name: /^Manage Categories/ }).click();
  const panel = page.getByRole("dialog", { name: "Menu Categories Management" });
  await panel.getByRole("textbox", { name: "Category Name" }).fill(name);
  await button(panel, "Add Category").click();
  await panel.getByText("Active Menu Categories (1)").waitFor();
  await button(panel, "Done").click();
}

export async function addDish(page: Page, name: string, price: string): Promise<void> {
  await button(page, "Add New Item").click();
  const editor = page.getByRole("dialog", { name: "Add New Menu Dish" });
  await editor.getByRole("textbox", { name: "Dish Name" }).fill(name);
  await editor.getByRole("textbox", { name: "Base Item Price (₹)" }).fill(price);
  await button(editor, "Create Menu Item").click();
  await editor.waitFor({ state: "hidden" });
}
