/*
 * Walks through the privacy pages from both sides in a real browser. The first test lets one
 * customer change her settings, open a ticket and ask for deletion, then plays the desk that
 * answers, and goes back to her view to see the effect. Its steps share one page and one shop, so
 * each relies on what the earlier ones left behind. The second test visits the public legal pages
 * without signing up and ends at the shop's login.
 */
import { readFile } from "node:fs/promises";
import { expect, test } from "vitest";
import { openPage, openView as openViewOf } from "./support/browser.ts";
import { signUpShop } from "./support/shop.ts";

test("a customer settles everything alone, and the desk brings each wish to its end", async () => {
  const shop = await signUpShop("Kirana / Retail", "Sharma Stores");
  const page = await shop.open("/app");
  // A text must match the whole name, so "Send" does not also find "Send answer"; a pattern
  // ignores `exact`.
  const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
  const tab = (name: RegExp) => page.getByRole("tab", { name }).click();
  const dialog = page.getByRole("dialog");
  // Waits until the text is visible and fails on timeout, so it serves as an assertion. Taking the
  // first match avoids the error Playwright raises when several elements fit.
  const says = (text: string | RegExp) => page.getByText(text).first().waitFor();
  const openView = (name: string) => openViewOf(page, name);

  // The customer: no more offers, a new landmark, a question, her data, and the wish to be forgotten.
  await openView("Customer Privacy Center");
  // Forced, which skips Playwright's checks that the box itself can be clicked.
  await page.getByLabel("Marketing communications").uncheck({ force: true });
  await says("Opted out of marketing communications");
  await page.getByLabel("Order Updates & Tracking: SMS").uncheck();
  await says("Notification preference saved");

  await tab(/Addresses/);
  await button("Edit Home").click();
  await dialog.getByLabel("Landmark").fill("Behind the temple");
  await button("Save address").click();
  await says("Address updated successfully");
  await says(/Behind the temple/);
  // Editing the address must leave exactly one default.
  expect(await page.getByText("Default", { exact: true }).count()).toBe(1);

  await tab(/Support tickets/);
  await button("New ticket").click();
  await dialog.getByLabel("Subject").fill("Paneer was cold");
  await dialog.getByLabel("What happened?").fill("It took an hour.");
  await button("Send to support").click();
  await says(/Support Ticket TKT-\d{4}-\d{5} created\./);
  await page.getByLabel("Your reply").fill("And the roti too.");
  await button("Send").click();
  await says("And the roti too.");

  await tab(/My data/);
  // Registered before the click, so that a quick download is not missed.
  const download = page.waitForEvent("download");
  await button("Download my data").click();
  const file = await download;
  expect(file.suggestedFilename()).toBe("TolvenuOS_MyDataExport_usr_customer_delhi_01.json");
  const data = JSON.parse(await readFile(await file.path(), "utf8"));
  // The export has to carry the landmark edited above, not the address as it was at the start.
  expect(data.savedAddresses[0].landmark).toBe("Behind the temple");
  await button("New request").click();
  await dialog.getByLabel("What do you want?").click();
  // Looked up on the whole page, not within the dialog like the fields around it.
  await page.getByRole("option", { name: "Account deletion" }).click();
  await dialog.getByLabel("Subject").fill("Forget me");
  await dialog.getByLabel("Details").fill("I have moved away.");
  await button("Send request").click();
  await says(/Data request submitted/);

  // The desk: a note for itself, an answer, the end of the ticket, and the deletion.
  await openView("Trust Console");
  await page.getByRole("button", { name: "Paneer was cold" }).click();
  await button("Answer").click();
  // Switches the answer form to a note for the desk; the customer's view is checked for it further
  // down.
  await dialog.getByRole("button", { name: "Internal note" }).click();
  await dialog.getByLabel("Note", { exact: true }).fill("Rider 7 again");
  await button("Save note").click();
  await says("Rider 7 again");
  await button("Answer").click();
  await dialog.getByRole("textbox", { name: "Answer" }).fill("Sorry! We refund ₹120.");
  await button("Send answer").click();
  await says("Sorry! We refund ₹120.");
  await button("Assign & priority").click();
  // Saved without touching a field, so the form's own proposal must already name an assignee.
  await button("Save").click();
  await page.locator("dd").filter({ hasText: "Asha Sharma" }).waitFor();

  await openView("Customer Privacy Center");
  await button("Read and reply").click();
  // The answer is awaited first, because count() does not wait: on a page still loading, zero
  // notes would prove nothing.
  await says("Sorry! We refund ₹120.");
  expect(await page.getByText("Rider 7 again").count()).toBe(0);

  await openView("Trust Console");
  await page.getByRole("button", { name: "Paneer was cold" }).click();
  await button("Resolve").click();
  await says(/is resolved/);
  await tab(/Privacy requests/);
  await button("Delete and answer").click();
  await dialog.getByLabel("Answer to the customer").fill("Your data is gone.");
  await button("Delete data").click();
  // The dialog has to be gone before the next tab is clicked, or it could catch the click.
  await dialog.waitFor({ state: "hidden" });
  await tab(/Tickets/);
  // The ticket outlives the deletion, with the customer's name replaced.
  await page.getByText("Name deleted").first().waitFor();

  await openView("Customer Privacy Center");
  await tab(/Addresses/);
  await says("No address is saved yet.");
  await tab(/My data/);
  await says("Your data is gone.");

  // The compliance desk has nothing left to do for her; another wish needs its decision before anything is deleted.
  await openView("Legal Management");
  await tab(/Deletion requests/);
  await page.getByRole("button", { name: "asha.verma@customer.example" }).click();
  // This request was already settled at the Trust Console; its text must be there before the
  // missing button means anything.
  await says(/^Taken away/);
  expect(await button("Approve").count()).toBe(0);
  await page.getByRole("button", { name: "former.customer@customer.example" }).click();
  await button("Approve").click();
  // Cancelling must leave the request undecided, so Approve can be pressed again.
  await button("Cancel").click();
  await button("Approve").click();
  // Sought inside the dialog, as the page behind has a button of the same name.
  await dialog.getByRole("button", { name: "Approve" }).click();
  await button("Process").click();
  await button("Delete data").click();
  await says("Deletion processed. Preserved 3 financial records. PII anonymized.");
  await tab(/Audit log/);
  await says("Deletion completed");
});

// The address is written with a capital and a closing slash, and must lead to the policy all the
// same.
test("strangers read the legal pages without the shop's code, and go on from there", async () => {
  const page = await openPage("/Privacy/", { width: 360, height: 740 });
  const title = page.getByRole("heading", { level: 1 });
  // Polled, since the heading's text may arrive after the page has opened.
  await expect.poll(() => title.textContent()).toBe("Privacy Policy");
  // The browser's own list of loaded resources shows which scripts were fetched; one such as
  // "/shell-abc.js" would be the shop's code and fail the test.
  const scripts = await page.evaluate(() => performance.getEntriesByType("resource").map(({ name }) => name));
  expect(scripts.filter((name) => /\/(shell|page)-[^/]*\.js$/.test(name))).toEqual([]);

  await page.getByRole("button", { name: "Toggle Menu" }).click();
  await page.getByRole("navigation", { name: "Menu" }).getByText("Refund Policy").click();
  await expect.poll(() => title.textContent()).toBe("Refund Policy");
  // Choosing an entry closes the menu, so it has to be opened again below.
  expect(await page.getByRole("navigation", { name: "Menu" }).count()).toBe(0);
  await page.goBack();
  await expect.poll(() => title.textContent()).toBe("Privacy Policy");
  // The shop's page is another one.
  await page.getByRole("button", { name: "Toggle Menu" }).click();
  // Waiting for a sign-in button before reading the address gives the change of page time to
  // finish.
  await page.getByRole("navigation", { name: "Menu" }).getByText("Dukan Login").click();
  await page
    .getByRole("button", { name: /sign in|login/i })
    .first()
    .waitFor();
  expect(new URL(page.url()).pathname).toBe("/app");
});
