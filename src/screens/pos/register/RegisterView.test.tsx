import { act, cleanup, render, screen, waitFor } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { beforeEach, expect, it, vi } from "vitest";
import type { IndustryType } from "../../../config/industryRegistry/index.ts";
import { findPerson } from "../../../engines/account/people.ts";
import { EmiEngine } from "../../../engines/emi/index.ts";
import { KitProvider } from "../../../ui/page/KitProvider.tsx";
import { describeIndustry, IndustryContext } from "../../../ui/page/useIndustry.ts";
import type { ViewProps } from "../../../ui/page/view.ts";
import * as documents from "../../../utils/documents/index.ts";
import { DukanStoreEngine } from "../../../utils/dukanStoreEngine/index.ts";
import { saveGstBillingConfig } from "../../../utils/gstBilling.ts";
import { scan } from "../testScan.ts";
import RegisterView from "./RegisterView.tsx";

vi.mock(import("../../../utils/documents/index.ts"), { spy: true });

const businessId = "register_shop";
const openView = vi.fn();
const opened = vi.spyOn(window, "open").mockReturnValue(null);
const press = (name: string | RegExp) => userEvent.click(screen.getByRole("button", { name }));
const books = () => DukanStoreEngine.getState(businessId);

beforeEach(() => {
  saveGstBillingConfig(businessId, { gstEnabledDefault: true, defaultSlabPercent: 18 });
  DukanStoreEngine.upsertStockItem(
    { id: "stk_1", name: "Mixer 8901234567890", sellingRate: 1000, availableQty: 9 },
    businessId,
  );
});

function openRegister(industry: IndustryType) {
  const props = { businessId, openView, goBack: () => {} } as unknown as ViewProps;
  const syncTenantIndustry = () => industry;
  render(
    <KitProvider>
      <IndustryContext value={describeIndustry(industry, { setIndustry: () => {}, syncTenantIndustry })}>
        <RegisterView {...props} />
      </IndustryContext>
    </KitProvider>,
  );
}

it("books its invoice in the counter's books, shows it first, and then opens the dashboard", async () => {
  openRegister("KIRANA_GENERAL_RETAIL");
  await press(/Mixer/);
  // The focus is on nothing, as after a tap elsewhere, and the scanner is heard all the same.
  act(() => (document.activeElement as HTMLElement | null)?.blur());
  scan("8901234567890");
  await userEvent.type(screen.getByLabelText("Mobile"), "9123456789");
  await press("Udhaar");
  await press("Bill banayein");
  const close = await screen.findByText("Close");
  const [bill] = books().bills;
  expect(bill).toMatchObject({ subTotal: 2000, gstTotal: 360, grandTotal: 2360, udhaarAmount: 2360 });
  expect(bill?.invoiceNumber).toMatch(/^ZR-KIRANA-\d{6}$/);
  expect(books().customers[0]).toMatchObject({ name: "Customer 9123456789", totalUdhaar: 2360 });
  expect(books().stockOverrides.stk_1?.availableQty).toBe(7);

  expect(openView).not.toHaveBeenCalled();
  await userEvent.click(close);
  expect(openView).toHaveBeenCalledWith("dashboard");

  // The lines are gone from the screen, and the invoice just made is the one that is meant.
  await press("WhatsApp");
  await waitFor(() => expect(opened).toHaveBeenCalled());
  const text = decodeURIComponent(String(opened.mock.calls[0]?.[0]));
  expect(text).toContain(`*Bill #${bill?.invoiceNumber}*`);
  expect(text).toContain("• Mixer 8901234567890 (2 Pc) = *₹2,000*");

  // The next customer's thing is scanned over the bill just made, and begins the next one.
  await press(/Mixer/);
  await press("UPI");
  await press("Bill banayein");
  await screen.findByText("Close");
  scan("8901234567890");
  await waitFor(() => expect(screen.queryByText("Close")).toBeNull());

  // So does what is picked while the disk is still busy with the last one.
  let finish = () => {};
  vi.mocked(documents.whenSaved).mockImplementationOnce(async () => {
    await new Promise<void>((resolve) => {
      finish = resolve;
    });
    return { saved: true };
  });
  await press("Bill banayein");
  expect(books().bills).toHaveLength(3);
  await press(/Mixer/);
  await act(async () => finish());
  await userEvent.click(await screen.findByText("Close"));
  await press("Bill banayein");
  await waitFor(() => expect(books().bills).toHaveLength(4));
});

it("makes a plan of a phone sold on EMI, and leaves it on the khata where no screen shows instalments", async () => {
  const sell = async (industry: IndustryType, months?: string) => {
    openRegister(industry);
    await press(/Mixer/);
    await userEvent.type(screen.getByLabelText("Mobile"), "9123456780");
    await press("EMI");
    if (months) {
      await userEvent.clear(screen.getByLabelText("Months"));
      await userEvent.type(screen.getByLabelText("Months"), months);
    }
    await userEvent.type(screen.getByLabelText("Down payment (cash)"), "180");
    await press("Bill banayein");
  };
  const owes = () => findPerson(businessId, books().customers.find(({ phone }) => phone === "9123456780")!.id)?.due;

  await sell("MOBILE_ELECTRONICS", "0");
  expect(await screen.findByText(/EMI kitne mahine ki hai/)).toBeTruthy();
  await userEvent.type(screen.getByLabelText("Months"), "4");
  await press("Bill banayein");
  await screen.findByText("Close");
  const [plan, ...others] = EmiEngine.getContracts(businessId);
  expect(others).toEqual([]);
  expect(plan).toMatchObject({
    invoiceId: books().bills[0]!.id,
    customerName: "Customer 9123456780",
    tenureMonths: 4,
    downPayment: 180,
    monthlyInstallmentEmi: 250,
    remainingBalance: 1000,
  });
  expect(owes()).toBe(0);
  expect(screen.queryByText(/Khata Baaki/)).toBeNull();

  cleanup();
  await sell("KIRANA_GENERAL_RETAIL");
  await screen.findByText("Close");
  expect(EmiEngine.getContracts(businessId)).toHaveLength(1);
  expect(owes()).toBe(1000);
});

it("reads an expiry with the day before the month, whatever the browser's own order is", async () => {
  openRegister("MEDICAL_PHARMACY");
  await userEvent.type(screen.getByLabelText(/^Expiry Date/), "4/3/2028{Tab}");
  expect(document.activeElement).toBe(screen.getByLabelText("Drug Schedule"));
  screen.getByText("Expiry Date 4 Mar 2028");
  await press(/Mixer/);
  await press("Bill banayein");
  await screen.findByText("Close");
  expect(screen.getByText(/Exp 4 Mar 2028/)).toBeTruthy();
});
