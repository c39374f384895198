/**
 * A mobile shop with two windows and a server that is started anew now and then: whatever gets lost on the way, each
 * payment counts once in the plan and once in the drawer.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { type RunningServer, startServer } from "../server.ts";
import { diceOf, seedsOf } from "../src/shared/testDice.ts";
import { eventually } from "../src/shared/testEventually.ts";
import { AUTH_SESSION_CACHE_KEY, AUTH_TOKEN_STORAGE_KEY } from "../src/utils/authSession.ts";
import { newBrowser, openTestWindow } from "../src/utils/documents/testBrowser.ts";
import { openView } from "./support/browser.ts";
import { signUpShop } from "./support/shop.ts";

const folder = mkdtempSync(join(tmpdir(), "instalments-"));
let server: RunningServer;
const start = async () => {
  const databaseUrl = `pglite:${join(folder, "postgres")}`;
  server = await startServer({
    port: 0,
    host: "127.0.0.1",
    databaseUrl,
    dataFolder: join(folder, "data"),
    withDuties: false,
  });
};
beforeAll(start);
afterAll(async () => {
  await server.stop();
  rmSync(folder, { recursive: true, force: true });
});

type Way = "answered" | "answer lost" | "no network" | "server restarts";
let way: Way = "answered";
const network = globalThis.fetch;

/** The page's only way out; what it asks may arrive while the answer does not. */
async function ask(path: string, options: RequestInit): Promise<Response> {
  if (way === "no network") throw new TypeError("Failed to fetch");
  if (way === "server restarts") return new Response("<h1>Bad Gateway</h1>", { status: 502 });
  const answer = await network(`http://127.0.0.1:${server.port}${path.replace(/^https?:\/\/[^/]+/, "")}`, options);
  if (way === "answer lost") throw new TypeError("Failed to fetch");
  return answer;
}

const openWindow = () =>
  openTestWindow(async () => ({
    ...(await import("../src/engines/account/money.ts")),
    ...(await import("../src/engines/emi/index.ts")),
    counter: (await import("../src/utils/dukanStoreEngine/index.ts")).DukanStoreEngine,
  }));

test("plans, drawer and the next window agree to the paisa, through lost answers and restarts", async () => {
  const [seed] = seedsOf(1);
  const { upTo, pick } = diceOf(seed!);
  const signedUp = await network(`${server.url}/api/auth/signup`, {
    method: "POST",
    headers: { "Content-Type": "application/json" },
    body: JSON.stringify({
      shopName: "Balaji Mobiles",
      ownerName: "Asha",
      phone: "9826041299",
      email: "asha@example.in",
      city: "Indore",
      businessCategory: "Electronics & Mobile",
      password: "secret1",
    }),
  });
  const session = await signedUp.json();
  const shop: string = session.tenant.id;
  newBrowser();
  localStorage.setItem(AUTH_TOKEN_STORAGE_KEY, session.token);
  localStorage.setItem(AUTH_SESSION_CACHE_KEY, JSON.stringify(session));
  vi.stubGlobal("fetch", ask);
  const windows = [await openWindow(), await openWindow()] as const;
  windows[0].counter.joinBooks(shop);

  let taken = 0;
  const paid = new Map<string, number>();
  const ways: Way[] = ["answered", "answered", "answer lost", "no network", "server restarts"];
  for (let turn = 0; turn < 150; turn++) {
    if (turn % 40 === 39) {
      await server.stop();
      await start();
    }
    way = pick(ways)!;
    const window = pick(windows)!;
    const { EmiEngine } = window;
    const where = `seed ${seed}, turn ${turn}, ${way}`;
    const open = EmiEngine.getContracts(shop).filter(({ status }) => status === "ACTIVE");
    if (open.length < 4) {
      const input = { tenantId: shop, customerId: "c", customerName: "Deepak", customerPhone: "", assetName: "Phone" };
      const price = { assetTotalAmount: 1000 + upTo(500_000) / 100, downPayment: 500, tenureMonths: 1 + upTo(5) };
      const made = await window.createContractAndSave({ ...input, ...price }, `form_${turn}_x`, { server: "ask" });
      expect(made, where).toMatchObject({ success: true });
      continue;
    }
    const plan = pick(open)!;
    const part = plan.installments.find(({ status }) => status !== "PAID")!;
    const amount = pick([
      part.baseEmiAmount,
      (1 + upTo(plan.remainingBalance * 100 - 1)) / 100,
      plan.remainingBalance,
    ])!;
    const payment = {
      contractId: plan.id,
      installmentId: part.id,
      paidAmount: Math.min(amount, plan.remainingBalance),
      paymentMethod: "CASH" as const,
      receiptNumber: EmiEngine.drawReceiptNumber(),
      shownPaid: plan.totalPaid,
    };
    const asked = pick(["ask", "leave out"] as const)!;
    // Sometimes both windows send the same payment, or somebody presses once more.
    const tries = [window, ...(upTo(2) === 0 ? [pick(windows)!] : [])];
    const answers = await Promise.all(
      tries.map((each) => each.collectInstallmentAndSave(shop, payment, { server: asked })),
    );
    expect(
      answers.map(({ success }) => success),
      `${where}: ${JSON.stringify(answers)}`,
    ).not.toContain(false);
    taken = Math.round((taken + payment.paidAmount) * 100) / 100;
    paid.set(plan.id, Math.round(((paid.get(plan.id) ?? 0) + payment.paidAmount) * 100) / 100);
    await Promise.all(windows.map(({ whenSaved }) => whenSaved()));
    await eventually(() => {
      for (const { EmiEngine, counter } of windows) {
        expect(EmiEngine.getContractById(plan.id)?.totalPaid, where).toBe(paid.get(plan.id));
        expect(counter.getSummary(shop).netCashBalance, where).toBe(taken);
      }
    });
  }

  const reloaded = await openWindow();
  for (const { id, totalPaid, status, remainingBalance } of reloaded.EmiEngine.getContracts(shop)) {
    expect(totalPaid).toBe(paid.get(id) ?? 0);
    expect(remainingBalance === 0).toBe(status === "CLOSED");
  }
  way = "answered";
  const answer = await ask("/api/emi/contracts", {
    headers: { Authorization: `Bearer ${session.token}`, "x-tenant-id": shop },
  });
  const onServer = ((await answer.json()) as { contracts: { id: string; totalPaid: number }[] }).contracts;
  // The server hears of some payments only, and of none twice.
  expect(onServer.length).toBeGreaterThan(0);
  for (const { id, totalPaid } of onServer) expect(totalPaid).toBeLessThanOrEqual(paid.get(id) ?? 0);
});

test("a phone is sold on credit, paid in instalments and taken back: plan, khata and drawer end at nothing", async () => {
  const page = await (await signUpShop("Electronics & Mobile", "Balaji Mobiles")).open();
  const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
  const dialog = page.getByRole("dialog");
  const galla = (cash: string) =>
    button(/^Galla/)
      .filter({ hasText: `₹${cash}Cash` })
      .waitFor();
  await button("Fast POS").first().click();
  await button(/^(New item|Pehla item jodein)$/)
    .first()
    .click();
  await page.getByLabel("Item name").fill("Galaxy A35");
  await page.getByLabel("Price", { exact: true }).fill("24000");
  await button("Add to bill").click();
  await page.getByPlaceholder("Customer name").fill("Sunita");
  await page.getByPlaceholder("Mobile").fill("9826011877");
  await button("Udhaar").click();
  await button("Save & Print").click();
  await page.getByText("BILL-1001 saved", { exact: true }).waitFor();

  await openView(page, "EMI Manager");
  await button("New EMI").click();
  await page.getByRole("combobox", { name: "Khata customer" }).fill("Sunita");
  await page.getByRole("option", { name: /Sunita/ }).click();
  await page.getByPlaceholder("Phone 128 GB Blue").fill("Galaxy A35");
  await page.getByLabel("Total price").fill("25200");
  await page.getByLabel("Down payment").fill("0");
  await page.getByLabel("Mahine", { exact: true }).fill("6");
  await page.getByLabel("Byaj har mahine").fill("0");
  await dialog.getByRole("button", { name: "Save" }).click();
  await page.getByText(/created!/).waitFor();
  await button("Collect Sunita").click();
  await page.getByLabel(/^Kitna paisa mila/).fill("4200");
  await button("Collect ₹4,200").click();
  await page.getByText(/payment recorded!/).waitFor();

  // 24,000, with 5 % GST and 500 for the plan: 25,700 in six parts.
  await button("Dashboard").click();
  await galla("4,200");

  await openView(page, "Bills History & Recycle Bin");
  await button("Edit BILL-1001").click();
  await page.getByLabel(/^Create Admin Security PIN/).fill("2580");
  await page.getByLabel(/^Confirm Admin Security PIN/).fill("2580");
  await button("Save PIN & Proceed").click();
  await page.getByLabel("Discount").fill("1000");
  await button("Save & Regenerate").click();
  await page.getByText("Is bill ka kisht plan hai.").waitFor();
  await page.keyboard.press("Escape");
  await button("Void BILL-1001").click();
  await page.getByLabel(/^Enter Admin Security PIN/).fill("2580");
  await button("Verify PIN & Void").click();
  await page.getByText("Kishton mein ₹4,200 jama hai").waitFor();
  await page.getByLabel("Reason").fill("Phone wapas");
  await dialog.getByRole("button", { name: "Void BILL-1001" }).click();
  await button("Restore BILL-1001").waitFor();
  await openView(page, "EMI Manager");
  await page.getByText("Sunita").click();
  await page.getByText("₹4,200 cash wapas diya").waitFor();
  await page.keyboard.press("Escape");
  await button("Dashboard").click();
  await galla("0");

  await openView(page, "Bills History & Recycle Bin");
  await button("Restore BILL-1001").click();
  await button("Void BILL-1001").waitFor();
  await openView(page, "EMI Manager");
  await page.getByRole("row", { name: /Sunita.*₹21,500/ }).waitFor();
  await button("Dashboard").click();
  await galla("4,200");
});
