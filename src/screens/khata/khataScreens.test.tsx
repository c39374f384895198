import { act, render, screen, waitFor, within } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { beforeEach, expect, test, vi } from "vitest";
import { khataLines } from "../../engines/account/khata.ts";
import { payablesOfShop } from "../../engines/account/suppliers.ts";
import { RawMaterialSupplierEngine as vendors } from "../../engines/rawMaterials/rawMaterialSupplierEngine.ts";
import { receivablesEngine } from "../../engines/receivables/index.ts";
import { salesEngine } from "../../engines/sales/index.ts";
import { sampleCreditInvoice } from "../../engines/sales/sampleCreditInvoice.ts";
import { supplierEngine } from "../../engines/suppliers/index.ts";
import { buildBusinessDataset } from "../../engines/workbook/index.ts";
import { KitProvider } from "../../ui/page/KitProvider.tsx";
import { customerEngine } from "../../utils/customerEngine/index.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import { ReceivablesAnalyticsScreen } from "./analytics/ReceivablesAnalyticsScreen.tsx";
import { CustomerManagementScreen } from "./customers/CustomerManagementScreen.tsx";
import { UdhaarKhataHub } from "./hub/UdhaarKhataHub.tsx";
import { CustomerReceivablesScreen } from "./receivables/CustomerReceivablesScreen.tsx";
import { SupplierFormModal } from "./suppliers/SupplierFormModal.tsx";
import { SupplierManagementScreen } from "./suppliers/SupplierManagementScreen.tsx";

const shop = "biz_khata_screens";
const asha = { id: "u1", name: "Asha", role: "CLIENT_ADMIN" };

beforeEach(() => safeStorage.clear());

function customer(name: string, mobile: string) {
  const made = customerEngine.createCustomer(shop, asha, { name, mobile, creditDays: 10 });
  if (!made.success) throw new Error(made.error);
  return made.customer;
}

function sell(to: ReturnType<typeof customer>, total: number, daysAgo: number) {
  const invoice = sampleCreditInvoice({ customer: to, total, daysAgo, creditDays: 10 });
  safeStorage.setItem(`tolvenu_invoices_v1_${shop}`, JSON.stringify([invoice, ...salesEngine.listInvoices(shop)]));
  customerEngine.postCustomerLedgerEntry(shop, { customerId: to.id, debit: total, credit: 0 });
  return invoice;
}

const button = (name: string | RegExp) => screen.getByRole("button", { name });
const owes = ({ id }: { id: string }) => customerEngine.getCustomerById(shop, id)?.netOutstanding;

test("three taps from a customer's name take everything that is owed, and two quick ones at the end take it once", async () => {
  const ravi = customer("Ravi Kumar", "9826041200");
  sell(ravi, 1250.5, 30);
  render(<CustomerManagementScreen businessId={shop} businessName="Balaji" user={asha} />, { wrapper: KitProvider });
  await userEvent.click(screen.getByText("Ravi Kumar"));
  await userEvent.click(await screen.findByRole("button", { name: "Paise jama karein" }));
  await userEvent.dblClick(await screen.findByRole("button", { name: "Confirm & Collect Payment" }));
  await waitFor(() => expect(owes(ravi)).toBe(0));
  expect(receivablesEngine.getPaymentCollections(shop)).toMatchObject([{ amount: 1250.5, createdByUserName: "Asha" }]);
});

test("a bill's own payment goes to that bill, and money shared out by hand is checked before it is booked", async () => {
  const ravi = customer("Ravi Kumar", "9826041200");
  const old = sell(ravi, 1000, 40);
  const recent = sell(ravi, 500, 2);
  const screenOfDues = <CustomerReceivablesScreen businessId={shop} businessName="Balaji" user={asha} />;
  render(screenOfDues, { wrapper: KitProvider });
  const row = within(screen.getByText(recent.invoiceNumber).closest("tr")!);
  await userEvent.click(row.getByRole("button", { name: `Collect ${recent.invoiceNumber}` }));
  const dialog = within(await screen.findByRole("dialog"));
  const amount = dialog.getByLabelText<HTMLInputElement>(/Collection Amount/);
  expect(amount.value).toBe("500");
  dialog.getByText(/Exact Match/);

  await userEvent.type(dialog.getByLabelText(`Amount for ${old.invoiceNumber}`), "600");
  await userEvent.click(dialog.getByRole("button", { name: "Confirm & Collect Payment" }));
  await dialog.findByText(/Total manual allocations \(₹1100\) exceed collected amount \(₹500\)/);
  await userEvent.clear(amount);
  await userEvent.type(amount, "110000");
  expect(amount.value).toBe("1,10,000");
  await userEvent.type(amount, "{Backspace}{Backspace}");
  await userEvent.click(dialog.getByRole("button", { name: "Confirm & Collect Payment" }));
  await waitFor(() => expect(owes(ravi)).toBe(400));
  expect(receivablesEngine.getReceivableByInvoice(shop, old.id)?.outstandingAmount).toBe(400);
});

test("what was let off is asked for no more: statement and payment say what the khata says", async () => {
  const ravi = customer("Ravi Kumar", "9826041200");
  sell(ravi, 1000, 40);
  customerEngine.recordCustomerLedgerAdjustment(shop, asha, ravi.id, 300, "CREDIT", "Rate difference");
  render(<CustomerReceivablesScreen businessId={shop} businessName="Balaji" user={asha} />, { wrapper: KitProvider });
  await userEvent.click(button("Statement Ravi Kumar"));
  const statement = within(await screen.findByRole("dialog"));
  statement.getByText("₹700.00");
  statement.getByText("₹300 bina bill ke jama ya maaf");
  await userEvent.click(statement.getByRole("button", { name: "Collect" }));
  expect((await screen.findByLabelText<HTMLInputElement>(/Collection Amount/)).value).toBe("700");
});

test("the collections desk opens each dialog on the right customer, bill and amount", async () => {
  const ravi = customer("Ravi Kumar", "9826041200");
  const meera = customer("Meera Jain", "9826041201");
  const late = sell(ravi, 6000, 60);
  sell(meera, 9000, 1);
  const desk = <ReceivablesAnalyticsScreen businessId={shop} businessName="Balaji" actorUser={asha} />;
  render(desk, { wrapper: KitProvider });
  await userEvent.click(button("Top Overdue Invoices (1)"));
  await userEvent.click(button(`Yaad dilayein ${late.invoiceNumber}`));
  const reminder = within(await screen.findByRole("dialog"));
  reminder.getByText("Ravi Kumar (CUS-00001)");
  expect(reminder.getByRole("link", { name: "Launch WhatsApp" }).getAttribute("href")).toMatch(
    new RegExp(`wa.me/919826041200\\?text=.*6000\\.00.*${late.invoiceNumber}`),
  );
  await userEvent.keyboard("{Escape}");

  await userEvent.click(screen.getByRole("tab", { name: "Collection Queue" }));
  const row = within(screen.getByText("Meera Jain").closest("tr")!);
  await userEvent.click(row.getByRole("button", { name: "Promise Meera Jain" }));
  await userEvent.click(await screen.findByRole("button", { name: "Record Promise" }));
  await waitFor(() =>
    expect(receivablesEngine.getPromisesToPay(shop, meera.id)).toMatchObject([{ promisedAmount: 9000 }]),
  );
  await screen.findByText(/^Promised /);
  await userEvent.type(screen.getByRole("searchbox"), "ravi");
  expect(screen.queryByText("Meera Jain")).toBeNull();
});

test("whom only the counter knows has his whole khata in his record, too", async () => {
  DukanStoreEngine.addUdhaarDebit({ customerName: "Ravi Kumar", customerPhone: "9826041200", amount: 100 }, shop);
  render(<CustomerManagementScreen businessId={shop} businessName="Balaji" user={asha} />, { wrapper: KitProvider });
  await userEvent.click(screen.getByText("Ravi Kumar"));
  const lines = await screen.findByRole("table", { name: "Hisab" });
  expect(within(lines).getAllByText("₹100").length).toBeGreaterThan(0);
  await userEvent.click(button("Paise jama karein"));
  await userEvent.click(await screen.findByRole("button", { name: "Confirm & Collect Payment" }));
  await waitFor(() => expect(DukanStoreEngine.getState(shop).customers[0]?.totalUdhaar).toBe(0));
  await userEvent.click(await screen.findByRole("tab", { name: "Contact & Address" }));
  expect(screen.queryByRole("switch")).toBeNull();
  const { id } = DukanStoreEngine.getState(shop).customers[0]!;
  DukanStoreEngine.collectUdhaarPayment(id, 40.5, "UPI", "", shop);
  await userEvent.click(screen.getByRole("tab", { name: "Transactions" }));
  const payments = within(await screen.findByRole("table", { name: "Payments Collected" }));
  payments.getByText("UPI se mila");
  payments.getByText("₹40.50");
});

test("whom only the vendor khata knows has his goods in his record, and is paid from there, too", async () => {
  vendors.addPurchaseEntry(shop, {
    supplierName: "Gupta Traders",
    supplierMobile: "9826041300",
    category: "Kirana",
    itemName: "Thaili",
    unit: "Kg",
    quantity: 10,
    purchaseAmount: 400,
  });
  render(<SupplierManagementScreen businessId={shop} user={asha} />, { wrapper: KitProvider });
  await userEvent.click(screen.getByText("Gupta Traders"));
  await userEvent.click(await screen.findByRole("tab", { name: "Purchase History" }));
  expect(within(await screen.findByRole("table", { name: "Purchases" })).getByText("₹400")).toBeTruthy();
  await userEvent.click(await screen.findByRole("button", { name: "Supplier ko paise dein" }));
  await userEvent.click(await screen.findByRole("button", { name: "₹400 diya" }));
  await waitFor(() =>
    expect(vendors.getSupplierSummaries(shop)).toMatchObject([{ totalPurchased: 400, totalPaid: 400 }]),
  );
});

test("who is filed on a full device stays in the form, with what he is owed, until there is room", async () => {
  render(<SupplierManagementScreen businessId={shop} user={asha} />, { wrapper: KitProvider });
  await userEvent.click(button("New Supplier"));
  const dialog = within(await screen.findByRole("dialog"));
  await userEvent.type(dialog.getByLabelText(/Supplier Display Name/), "Marudhar Timber");
  await userEvent.type(dialog.getByLabelText(/Primary Mobile/), "9829011223");
  const full = vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new DOMException("", "QuotaExceededError");
  });
  const create = dialog.getByRole("button", { name: "Create Supplier Record" });
  await userEvent.click(create);
  await dialog.findByText(/Nothing was booked/);
  expect(supplierEngine.querySuppliers({ businessId: shop }).total).toBe(0);
  full.mockRestore();
  await userEvent.click(create);
  await waitFor(() => expect(screen.queryByRole("dialog")).toBeNull());

  await userEvent.click(button("Import CSV"));
  const list = within(await screen.findByRole("dialog"));
  await userEvent.click(list.getByLabelText("CSV"));
  await userEvent.paste("Sojat Plywood,,BUSINESS,9829011224\nPali Hardware,,BUSINESS,12");
  await userEvent.click(list.getByRole("button", { name: "Process Import" }));
  await list.findByText("Imported 1 supplier records.");
});

test("a corrected number stays in the form, too, while the device is full", async () => {
  const made = supplierEngine.createSupplier(shop, asha, { name: "Marudhar Timber", mobile: "9829011223" });
  if (!made.success) throw new Error("not filed");
  const closed = vi.fn();
  render(<SupplierFormModal businessId={shop} user={asha} supplier={made.supplier} onClose={closed} />, {
    wrapper: KitProvider,
  });
  const mobile = await screen.findByLabelText(/Primary Mobile/);
  await userEvent.clear(mobile);
  await userEvent.type(mobile, "9829011229");
  const full = vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new DOMException("", "QuotaExceededError");
  });
  await userEvent.click(button("Save Supplier Updates"));
  await screen.findByText(/Nothing was booked/);
  expect(closed).not.toHaveBeenCalled();
  full.mockRestore();
  await userEvent.click(button("Save Supplier Updates"));
  await waitFor(() => expect(closed).toHaveBeenCalled());
  expect(supplierEngine.getSupplierById(shop, made.supplier.id)?.mobile).toBe("9829011229");
});

test("a supplier whom the shop still owes is not archived, or nobody would pay him", async () => {
  const gupta = { name: "Gupta Traders", mobile: "9826041205", openingBalance: 500 };
  supplierEngine.createSupplier(shop, asha, gupta);
  render(<SupplierManagementScreen businessId={shop} user={asha} />, { wrapper: KitProvider });
  await userEvent.click(button("Archive Supplier: Gupta Traders"));
  await screen.findByText(/Gupta Traders ka ₹500 baaki hai/);
  expect(payablesOfShop(shop)).toEqual({ total: 500, count: 1 });
});

test("the credit book takes money back, and its passbook ends on what is owed though old bills are gone", async () => {
  const items = [{ id: "rice", name: "Rice", price: 600, quantity: 1, gstRate: 0 }];
  const sale = { items, subTotal: 600, gstTotal: 0, grandTotal: 600, isGstBill: false, paymentMode: "UDHAAR" as const };
  const person = { customerName: "Ravi Kumar", customerPhone: "9826041200" };
  DukanStoreEngine.addUdhaarDebit({ ...person, amount: 100 }, shop);
  DukanStoreEngine.addQuickBill({ ...sale, ...person, cashPaid: 0, upiPaid: 0, udhaarAmount: 600 }, shop);
  const backOffice = customer("Ravi K.", "+91 98260 41200");
  render(<UdhaarKhataHub businessId={shop} customerId={backOffice.id} />, { wrapper: KitProvider });
  await userEvent.click(button(/Paise Jama Karein/));
  const amount = await screen.findByLabelText(/Kitna Paisa Mila/);
  await userEvent.clear(amount);
  await userEvent.type(amount, "250");
  await userEvent.click(button(/^Receive/));
  await waitFor(() => expect(DukanStoreEngine.getState(shop).customers[0]?.totalUdhaar).toBe(450));

  const newestFirst = khataLines(shop, backOffice.id).reverse();
  expect(newestFirst.map(({ debit, credit, runningBalance }) => [debit, credit, runningBalance])).toEqual([
    [0, 250, 450],
    [600, 0, 700],
    [100, 0, 100],
  ]);

  // Without the bill more has been paid than was ever owed.
  act(
    () =>
      void DukanStoreEngine.voidQuickBill(DukanStoreEngine.getState(shop).bills[0]!.id, "Galat bill", "Owner", shop),
  );
  expect((await screen.findByText("Advance Jama")).nextSibling?.textContent).toBe("₹150");
});

test("a repayment that came to the bank stays there when its note is put right", async () => {
  DukanStoreEngine.addUdhaarDebit({ customerName: "Ravi", customerPhone: "9826041200", amount: 900 }, shop);
  const { id } = DukanStoreEngine.getState(shop).customers[0]!;
  DukanStoreEngine.collectUdhaarPayment(id, 400, "BANK", "", shop);
  render(<UdhaarKhataHub businessId={shop} />, { wrapper: KitProvider });
  await userEvent.click(button(/^Pataye Hain/));
  await userEvent.click(button(/Edit/));
  await userEvent.type(await screen.findByLabelText("Note"), "NEFT");
  await userEvent.click(button("Save Changes"));
  await waitFor(() =>
    expect(DukanStoreEngine.getState(shop).udhaarPayments).toMatchObject([
      { paymentMode: "BANK", note: expect.stringContaining("NEFT") },
    ]),
  );
});

test("a corrected mobile leaves alone what the customer bought on credit while the form was open", async () => {
  const ravi = { customerName: "Ravi", customerPhone: "9826041200" };
  const { id } = DukanStoreEngine.addUdhaarDebit({ ...ravi, amount: 500 }, shop)!;
  render(<UdhaarKhataHub businessId={shop} customerId={id} />, { wrapper: KitProvider });
  await userEvent.click(button("Edit Udhaar Entry"));
  const mobile = await screen.findByLabelText("Mobile");
  act(() => void DukanStoreEngine.addUdhaarDebit({ ...ravi, amount: 200 }, shop));
  await userEvent.clear(mobile);
  await userEvent.type(mobile, "9826041299");
  await userEvent.click(button("Save Changes"));
  const account = () => DukanStoreEngine.getState(shop).customers[0];
  await waitFor(() => expect(account()).toMatchObject({ phone: "9826041299", totalUdhaar: 700 }));
});

test("credit that moved into an instalment plan is no udhaar any more, in the khata, its form and the workbook", async () => {
  const items = [{ id: "phone", name: "Phone", price: 20_000, quantity: 1, gstRate: 0 }];
  const sale = { items, subTotal: 20_000, gstTotal: 0, grandTotal: 20_000, isGstBill: false };
  const ravi = { customerName: "Ravi", customerPhone: "9826041200" };
  const parts = { paymentMode: "SPLIT", cashPaid: 5000, upiPaid: 0, udhaarAmount: 15_000 } as const;
  DukanStoreEngine.addQuickBill({ ...sale, ...ravi, ...parts }, shop);
  const { id } = customer("Ravi", "9826041200");
  customerEngine.recordCustomerLedgerAdjustment(shop, asha, id, 15_000, "CREDIT", "Kisht plan: Phone");
  const row = () => {
    const { totalCredit, paidAmount, pendingUdhaari } = buildBusinessDataset(shop).customerUdhaari[0]!;
    return [totalCredit, paidAmount, pendingUdhaari];
  };
  expect(row()).toEqual([0, 0, 0]);

  render(<UdhaarKhataHub businessId={shop} customerId={id} />, { wrapper: KitProvider });
  expect(screen.getByText(/^Total Udhaar Given/).textContent).toBe("Total Udhaar Given: ₹0 · Total Paid: ₹0");
  await userEvent.click(button("Edit Udhaar Entry"));
  const given = await screen.findByLabelText<HTMLInputElement>("Total Udhaar Given");
  expect(given.value).toBe("0");
  await userEvent.clear(given);
  await userEvent.type(given, "700");
  await userEvent.click(button("Save Changes"));
  await waitFor(() => expect(row()).toEqual([700, 0, 700]));
});

test("a file holds what the screen shows, also of whom only the counter knows", async () => {
  DukanStoreEngine.addUdhaarDebit({ customerName: "Sunita Patel", customerPhone: "9826041201", amount: 750 }, shop);
  vendors.addMultiItemPurchaseBill(shop, {
    supplierName: "Jain Traders",
    category: "Kirana",
    items: [{ itemName: "Cheeni", quantity: 10, unit: "Kg", ratePerUnit: 40, rowTotal: 400 }],
  });
  const files: Blob[] = [];
  vi.stubGlobal("URL", { createObjectURL: (file: Blob) => files.push(file) && "#", revokeObjectURL: () => undefined });
  const lastFile = () => files.at(-1)?.text();

  const { unmount } = render(<CustomerManagementScreen businessId={shop} businessName="Balaji" user={asha} />, {
    wrapper: KitProvider,
  });
  await userEvent.click(button("Export CSV"));
  expect(await lastFile()).toMatch(/"Sunita Patel".*,750,0,750,"ACTIVE"/);
  await userEvent.click(screen.getByText("Sunita Patel"));
  const khata = within(await screen.findByRole("dialog"));
  await userEvent.click(khata.getByRole("tab", { name: "Customer Ledger" }));
  await userEvent.click(khata.getByRole("button", { name: "Export CSV" }));
  expect(await lastFile()).toMatch(/,750,0,750,/);
  unmount();

  render(<SupplierManagementScreen businessId={shop} user={asha} />, { wrapper: KitProvider });
  await userEvent.click(button("Export CSV"));
  expect(await lastFile()).toMatch(/"Jain Traders".*,400,0,400,"ACTIVE"/);
  vi.unstubAllGlobals();
});
