import { render, screen, waitFor, within } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { beforeEach, expect, test, vi } from "vitest";
import { invoices } from "../../engines/sales/salesBooks.ts";
import { sampleCreditInvoice } from "../../engines/sales/sampleCreditInvoice.ts";
import { setClock } from "../../shared/clock.ts";
import * as files from "../../ui/page/download.ts";
import { KitProvider } from "../../ui/page/KitProvider.tsx";
import { customerEngine } from "../../utils/customerEngine/index.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { CoreReportsScreen } from "./CoreReportsScreen.tsx";

const asha = { id: "u1", name: "Asha" };
let shops = 0;
let shop = "";

beforeEach(() => {
  // Drawings have no size here, and say so.
  vi.spyOn(console, "warn").mockImplementation(() => {});
  shop = `shop_report_screen_${shops++}`;
  const sold = [
    ["=HYPERLINK(1)", 1200, "Rice"],
    ["रमेश", 300, "Soap"],
  ] as const;
  const bills = sold.map(([name, total, productName], at) => {
    const made = customerEngine.createCustomer(shop, asha, { name, mobile: String(9_811_111_111 + at) });
    if (!made.success) throw new Error(made.error);
    const product = { productName, sku: productName, barcode: "" };
    const bill = sampleCreditInvoice({ customer: made.customer, total, paidNow: total, product });
    return { ...bill, items: bill.items.map((line) => ({ ...line, productId: productName })) };
  });
  invoices.replace(shop, bills);
});

const open = (userRole: string) =>
  render(
    <KitProvider>
      <CoreReportsScreen
        businessId={shop}
        businessName="Sharma Stores"
        userRole={userRole}
        onOpenTestRunner={vi.fn()}
      />
    </KitProvider>,
  );

test("a figure leads to the bills behind it, and the file holds the rows on show with their days", async () => {
  const saved = vi.spyOn(files, "downloadText").mockImplementation(() => {});
  const user = userEvent.setup();
  open("OWNER");
  await user.click(screen.getByRole("tab", { name: "Sales" }));
  await user.click(await screen.findByRole("button", { name: /^Customers/ }));
  await user.click(screen.getByRole("button", { name: "Export CSV" }));
  const [name, text] = saved.mock.calls[0]!;
  expect(name).toMatch(/^sales_by_customer_report_\d+\.csv$/);
  expect(text).toMatch(/^"Sales by Customer Report"\n"Business: Sharma Stores"\n"Date Range: \d{4}-\d\d-01 to /);
  expect(text.split("\n").slice(6)).toEqual([
    expect.stringMatching(/^"'=HYPERLINK\(1\)","9811111111",1,1200,0,1200$/),
    expect.stringMatching(/^"रमेश","9811111112",1,300,0,300$/),
  ]);

  await user.click(screen.getByRole("row", { name: /रमेश/ }));
  await waitFor(() => expect(within(screen.getByRole("table")).getAllByRole("row")).toHaveLength(2));
  expect(screen.getByRole("columnheader", { name: "Bill" })).toBeTruthy();
});

test("the day's figures lead to today's bills", async () => {
  const user = userEvent.setup();
  open("OWNER");
  await user.click(screen.getByRole("button", { name: "Cash sales" }));
  await waitFor(() => expect(screen.getByRole("heading", { level: 1 }).textContent).toBe("Sales"));
  expect(screen.getByRole("button", { name: "Today" }).getAttribute("aria-pressed")).toBe("true");
});

test("udhaar and discount are those of the days' own bills, whatever was voided of earlier ones", async () => {
  const onKhata = (customerName: string, price: number) => {
    const items = [{ id: customerName, name: "Atta", price: price + 10, quantity: 1 }];
    const sums = {
      subTotal: price + 10,
      discountAmount: 10,
      gstTotal: 0,
      grandTotal: price,
      cashPaid: 0,
      upiPaid: 0,
      udhaarAmount: price,
    };
    return DukanStoreEngine.addQuickBill(
      { customerName, items, ...sums, isGstBill: false, paymentMode: "UDHAAR" },
      shop,
    );
  };
  const now = Date.now();
  setClock(() => now - 40 * 86_400_000);
  const earlier = onKhata("Ravi", 300);
  setClock();
  onKhata("Meera", 500);
  DukanStoreEngine.voidQuickBill(earlier.id, "Galat bill", "Asha", shop);
  open("OWNER");
  expect(screen.getByText(/^Diya ₹/).textContent).toBe("Diya ₹500");
  await userEvent.click(screen.getByRole("tab", { name: "Sales" }));
  await waitFor(() => expect(screen.getByText("Udhaar diya").parentElement?.textContent).toContain("₹500"));
  expect(screen.getByText(/^Discount ₹/).textContent).toBe("Discount ₹10");
});

test("the arrow keys go from report to report and keep their place", async () => {
  const user = userEvent.setup();
  open("OWNER");
  await user.click(screen.getByRole("tab", { name: "Sales" }));
  await screen.findByText("Rice");
  await user.keyboard("{ArrowRight}{ArrowRight}");
  await waitFor(() => expect(screen.getByRole("heading", { level: 1 }).textContent).toBe("Stock"));
  expect(document.activeElement?.textContent).toBe("Stock");
});

test("who may not read a report is told so, and can still open another", async () => {
  const user = userEvent.setup();
  open("STAFF_BILLER");
  expect(screen.getByRole("alert").textContent).toContain("ijazat nahi");
  await user.click(screen.getByRole("tab", { name: "Sales" }));
  expect(await screen.findByText("Rice")).toBeTruthy();
});
