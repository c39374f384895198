import { act, fireEvent, render, screen, waitFor, within } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { beforeEach, expect, test, vi } from "vitest";
import { duesOfShop } from "../../engines/account/people.ts";
import { EmiEngine } from "../../engines/emi/index.ts";
import { nowMs } from "../../shared/clock.ts";
import { formatInr } from "../../shared/money.ts";
import { KitProvider } from "../../ui/page/KitProvider.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import EmiDeviceLockScreen from "./EmiDeviceLockScreen.tsx";
import EmiManagerScreen from "./EmiManagerScreen.tsx";

const shop = "biz_instalment_screens";
const props = {
  businessId: shop,
  shop: { businessName: "Balaji", ownerMobile: "9826041200" },
  industry: "MOBILE_ELECTRONICS",
  openView: vi.fn(),
} as unknown as ViewProps;

beforeEach(() => {
  safeStorage.clear();
  vi.stubGlobal("fetch", () => Promise.reject(new TypeError("no network")));
});

/** The first instalment of two is late by so many days. */
const sellLongAgo = (daysLate = 10) =>
  EmiEngine.createContract({
    tenantId: shop,
    customerId: "c1",
    customerName: "Deepak Verma",
    customerPhone: "+91 98260 11876",
    assetName: "Phone",
    imeiNumber: "3568",
    assetTotalAmount: 11_000,
    downPayment: 1000,
    interestRatePercentage: 0,
    processingFee: 0,
    tenureMonths: 2,
    firstDueDate: new Date(nowMs() - daysLate * 86_400_000).toISOString(),
  });
const button = (name: string | RegExp) => screen.findByRole("button", { name });

test("three taps take an instalment, two quick ones at the end take it once, and too much is refused", async () => {
  const { id } = sellLongAgo();
  render(<EmiManagerScreen {...props} />, { wrapper: KitProvider });
  await userEvent.click(await button("Collect Deepak Verma"));
  await userEvent.click(await button("Kisht ₹5,000"));
  await userEvent.dblClick(await button("Collect ₹5,000"));
  await waitFor(() => expect(EmiEngine.getContractById(id)?.totalPaid).toBe(5000));

  await userEvent.click(await button("Collect Deepak Verma"));
  await userEvent.type(await screen.findByLabelText(/Kitna paisa/), "5001");
  await userEvent.click(await button("Collect ₹5,001"));
  await screen.findByText("Is plan par ab sirf ₹5,000 baaki hai.");
  expect(EmiEngine.getContractById(id)?.totalPaid).toBe(5000);
});

test("what another window took while an amount was being typed is said before more is taken", async () => {
  const { id, installments } = sellLongAgo();
  render(<EmiManagerScreen {...props} />, { wrapper: KitProvider });
  await userEvent.click(await button("Collect Deepak Verma"));
  await userEvent.type(await screen.findByLabelText(/Kitna paisa/), "2000");
  act(
    () =>
      void EmiEngine.collectInstallment({ installmentId: installments[0]!.id, paidAmount: 2000, paymentMethod: "UPI" }),
  );
  await userEvent.click(await button("Collect ₹2,000"));
  await screen.findByText("Is plan par ab tak ₹2,000 jama hai. Rakam dobara dekhein.");
  expect(EmiEngine.getContractById(id)?.totalPaid).toBe(2000);
  await userEvent.click(await button("Collect ₹2,000"));
  await waitFor(() => expect(EmiEngine.getContractById(id)?.totalPaid).toBe(4000));
});

test("a late fine joins all the instalments that are being paid", async () => {
  const { id } = sellLongAgo(45);
  const fines = EmiEngine.getOverdueList(shop).reduce((sum, { calculatedLateFine }) => sum + calculatedLateFine, 0);
  render(<EmiManagerScreen {...props} />, { wrapper: KitProvider });
  await userEvent.click(await button("Collect Deepak Verma"));
  await userEvent.click(await button("Sab late ₹10,000"));
  await userEvent.click(await screen.findByLabelText(/^Late fine lagayein/));
  await userEvent.click(await button(`Collect ${formatInr(10_000 + fines)}`));
  await waitFor(() => expect(EmiEngine.getContractById(id)).toMatchObject({ status: "CLOSED" }));
});

test("a lock says what it does, and a payment with its fine ends it", async () => {
  const { id } = sellLongAgo();
  const state = () => EmiEngine.getContractById(id)?.deviceRestrictionState;
  render(<EmiDeviceLockScreen {...props} />, { wrapper: KitProvider });
  screen.getByText(/phone tak nahi pahunchte/);
  await userEvent.click(await button("Lock Deepak Verma"));
  const dialog = within(await screen.findByRole("dialog"));
  expect(dialog.getByLabelText<HTMLInputElement>("Baaki rakam").value).toBe("5350");
  await userEvent.click(dialog.getByRole("button", { name: "Lock" }));
  await waitFor(() => expect(state()).toBe("LOCKED"));

  await userEvent.click(await button("Collect Deepak Verma"));
  await userEvent.click(await button("Collect ₹5,350"));
  await waitFor(() => expect(state()).toBe("ACTIVE"));
  expect(EmiEngine.getContractById(id)).toMatchObject({ totalPaid: 5350, remainingBalance: 5000 });
});

const onCredit = (udhaarAmount: number) =>
  DukanStoreEngine.addQuickBill(
    {
      customerName: "Vikas",
      customerPhone: "9754061120",
      items: [{ id: "p", name: "Phone", price: udhaarAmount, quantity: 1 }],
      subTotal: udhaarAmount,
      gstTotal: 0,
      grandTotal: udhaarAmount,
      isGstBill: false,
      paymentMode: "UDHAAR",
      cashPaid: 0,
      upiPaid: 0,
      udhaarAmount,
    },
    shop,
  );

test("the plan of a phone takes along what its bill has left in the khata, and nothing that was owed before", async () => {
  onCredit(500);
  onCredit(30_000);
  render(<EmiManagerScreen {...props} />, { wrapper: KitProvider });
  await userEvent.click(await button("New EMI"));
  const dialog = within(await screen.findByRole("dialog"));
  const fill = (label: RegExp, value: string) => fireEvent.change(dialog.getByLabelText(label), { target: { value } });
  const takesUdhaar = () => dialog.getByLabelText<HTMLInputElement>(/udhaar isi plan mein/).checked;
  fill(/^Customer name/, "Vikas");
  fill(/^Mobile/, "9754061120");
  fill(/^Item/, "Phone");
  fill(/^Down payment/, "9000");
  expect(takesUdhaar()).toBe(false);
  fill(/^Down payment/, "10000.50");
  expect(takesUdhaar()).toBe(true);
  fill(/^Down payment/, "10000");
  expect(takesUdhaar()).toBe(true);
  await userEvent.click(dialog.getByRole("button", { name: "Save" }));
  await waitFor(() => expect(duesOfShop(shop).total).toBe(500));

  // The next customer gives no number: "+91" alone is none.
  await userEvent.click(await button("New EMI"));
  const next = within(await screen.findByRole("dialog"));
  for (const label of [/^Customer name/, /^Item/]) await userEvent.type(next.getByLabelText(label), "Beena");
  await userEvent.click(next.getByRole("button", { name: "Save" }));
  await waitFor(() =>
    expect(EmiEngine.getContracts(shop)[0]).toMatchObject({ customerName: "Beena", customerPhone: "" }),
  );
});

test("what was paid in the khata since the bill is asked for by no plan", async () => {
  onCredit(4500);
  DukanStoreEngine.collectUdhaarPayment(DukanStoreEngine.getState(shop).customers[0]!.id, 1500, "CASH", "", shop);
  // His wife owes something, too, and has his mobile by now.
  const wife = { customerName: "Beena", customerPhone: "9754061121", amount: 900 };
  DukanStoreEngine.updateUdhaarAccount(DukanStoreEngine.addUdhaarDebit(wife, shop)!.id, { phone: "9754061120" }, shop);
  render(<EmiManagerScreen {...props} />, { wrapper: KitProvider });
  await userEvent.click(await button("New EMI"));
  const dialog = within(await screen.findByRole("dialog"));
  const fill = (label: RegExp, value: string) => fireEvent.change(dialog.getByLabelText(label), { target: { value } });
  fill(/^Customer name/, "Vikas");
  fill(/^Mobile/, "9754061120");
  fill(/^Item/, "Phone");
  fill(/^Total price/, "4500");
  fill(/^Down payment/, "0");
  await userEvent.click(dialog.getByRole("button", { name: "Save" }));
  await dialog.findByText(/Khata mein ₹3,000 hi baaki hai/);
  expect(EmiEngine.getContracts(shop)).toEqual([]);

  fill(/^Down payment/, "1499.55");
  await userEvent.click(dialog.getByRole("button", { name: "Save" }));
  await waitFor(() => expect(EmiEngine.getContracts(shop)[0]).toMatchObject({ principalFinanced: 3000.45 }));
  expect(duesOfShop(shop).total).toBe(900);
});
