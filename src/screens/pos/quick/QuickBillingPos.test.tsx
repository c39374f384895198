import { act, createEvent, fireEvent, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import type { ReactNode } from "react";
import { beforeEach, describe, expect, it, vi } from "vitest";
import * as printing from "../../../engines/printing/index.ts";
import { eventually } from "../../../shared/testEventually.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { KitProvider } from "../../../ui/page/KitProvider.tsx";
import * as documents from "../../../utils/documents/index.ts";
import { DukanStoreEngine } from "../../../utils/dukanStoreEngine/index.ts";
import { saveGstBillingConfig } from "../../../utils/gstBilling.ts";
import { scan } from "../testScan.ts";
import QuickBillingPos from "./QuickBillingPos.tsx";

vi.mock(import("../../../utils/documents/index.ts"), { spy: true });
vi.mock(import("../../../engines/printing/index.ts"), { spy: true });

let businessId = "";
let shops = 0;
const billsOf = () => DukanStoreEngine.getState(businessId).bills;
const search = () => screen.getByPlaceholderText<HTMLInputElement>(/Barcode scan karein/);
const tile = (name: RegExp) => screen.getByRole("button", { name });
const inCart = () =>
  screen.getAllByLabelText(/^Quantity of/).map((line) => `${line.getAttribute("aria-label")}: ${line.textContent}`);

beforeEach(() => {
  businessId = `shop_${shops++}`;
  vi.mocked(printing.printReceipt).mockReset().mockResolvedValue({ ok: true, message: "Printed" });
  const item = (id: string, name: string, sellingRate: number) =>
    DukanStoreEngine.upsertStockItem({ id, name, sellingRate, unit: "Pc", availableQty: 50 }, businessId);
  // A counter's own items carry no barcode field; many shops write the code into the name.
  item("tea", "Tea 8901234567890", 10);
  item("milk", "Milk 8909876543210", 34);
  item("soap", "Soap", 25);
  saveGstBillingConfig(businessId, { gstEnabledDefault: true, gstin: "23ABCDE1234F1Z5" });
});

async function open(beneath?: ReactNode) {
  const page = render(
    <KitProvider>
      {beneath}
      <QuickBillingPos isOpen businessId={businessId} onClose={() => {}} />
    </KitProvider>,
  );
  // A dialog places the focus once it has come up.
  await act(() => new Promise((ready) => setTimeout(ready, 20)));
  return page;
}

describe("a bill by keyboard and scanner", () => {
  it("starts in the search, where Enter leads to the first tile, and Enter there adds it and returns", async () => {
    const user = userEvent.setup();
    await open();
    expect(document.activeElement).toBe(search());
    await user.keyboard("soa{Enter}");
    expect(document.activeElement).toBe(tile(/Soap/));
    expect(billsOf()).toHaveLength(0);
    await user.keyboard("{Enter}");
    expect(inCart()).toEqual(["Quantity of Soap: 1"]);
    expect(document.activeElement).toBe(search());
    expect(search().value).toBe("");
  });

  it("loses no scan: the next one stands in for the Enter that the last one waited for", async () => {
    await open();
    scan("8901234567890");
    expect(document.activeElement).toBe(tile(/Tea/));
    scan("8909876543210");
    scan("8909876543210");
    await userEvent.keyboard("{Enter}");
    expect(inCart()).toEqual(["Quantity of Tea 8901234567890: 1", "Quantity of Milk 8909876543210: 2"]);

    // The button that took a line out is gone, and the focus with it.
    await userEvent.click(screen.getByRole("button", { name: /^One less Tea/ }));
    scan("8901234567890");
    expect(document.activeElement).toBe(tile(/^Tea/));
  });

  it("bills the last scan too when the cashier goes straight on to the payment", async () => {
    await open();
    scan("8901234567890");
    await userEvent.keyboard("soap");
    expect(inCart()).toEqual(["Quantity of Tea 8901234567890: 1"]);
    scan("8909876543210");
    await userEvent.keyboard("{ArrowUp}{End}{Backspace>13/}");
    expect(inCart()).toHaveLength(1);
    scan("8909876543210");
    await userEvent.click(screen.getByRole("button", { name: /Cash/ }));
    expect(inCart()).toEqual(["Quantity of Tea 8901234567890: 1", "Quantity of Milk 8909876543210: 1"]);
  });

  it("bills nothing by itself for a part of a code, or for one that two items have", async () => {
    DukanStoreEngine.upsertStockItem({ id: "green", name: "Green Tea 8901234567890", sellingRate: 90 }, businessId);
    await open();
    for (const code of ["8901234567890", "890987"]) {
      scan(code);
      await userEvent.click(screen.getByRole("button", { name: /Cash/ }));
    }
    expect(screen.queryAllByLabelText(/^Quantity of/)).toEqual([]);
  });

  it("bills by one key whatever was scanned, and hears the next customer's scan beside the finished bill", async () => {
    const halfTyped = (
      <Dialog title="Kharcha" onClose={() => {}}>
        ₹80
      </Dialog>
    );
    await open(halfTyped);
    scan("8901234567890");
    await userEvent.keyboard("{F8}");
    await screen.findByText(/Invoice Number: BILL-1001/);
    scan("8909876543210");
    await userEvent.keyboard("{F8}");
    await screen.findByText(/Invoice Number: BILL-1002/);
    expect(billsOf().map(({ items }) => items.map(({ id }) => id))).toEqual([["milk"], ["tea"]]);
    expect(printing.printReceipt).not.toHaveBeenCalled();
  });

  it("puts what is scanned while a bill is being saved into the next one", async () => {
    let finishSaving = () => {};
    vi.mocked(documents.whenSaved).mockReturnValueOnce(
      new Promise((saved) => {
        finishSaving = () => saved({ saved: true });
      }),
    );
    await open();
    scan("8901234567890");
    await userEvent.keyboard("{F8}");
    scan("8909876543210");
    await act(async () => finishSaving());
    scan("8901234567890");
    await userEvent.keyboard("{F8}");
    await screen.findByText(/Invoice Number: BILL-1002/);
    expect(billsOf().map(({ items }) => items.map(({ id }) => id))).toEqual([["milk", "tea"], ["tea"]]);
  });

  it("finds a code that was scanned into a field, and gives the field its own text back", async () => {
    const user = userEvent.setup();
    await open();
    const name = screen.getByPlaceholderText<HTMLInputElement>("Item name (e.g. Special Ghee)");
    const price = screen.getByPlaceholderText<HTMLInputElement>("₹ Price");
    await user.type(name, "Ghee");
    await user.type(price, "450");
    scan("8909876543210");
    expect([name.value, price.value]).toEqual(["Ghee", "450"]);
    expect(screen.queryByText("Quantity of Ghee")).toBeNull();
    expect(document.activeElement).toBe(tile(/Milk/));
  });

  it("goes on from the saved bill to the printer and to the next customer", async () => {
    const user = userEvent.setup();
    await open();
    await user.click(tile(/Soap/));
    await user.click(screen.getByRole("button", { name: /Generate Bill \(₹26\.25\)/ }));
    expect(await screen.findByText("Invoice Number: BILL-1001 · Amount: ₹26.25")).toBeTruthy();
    expect(billsOf()[0]).toMatchObject({ upiPaid: 26.25, paymentMode: "UPI" });

    expect(document.activeElement?.textContent).toContain("1-Click Thermal Print");
    await user.keyboard("{Enter}");
    expect(printing.printReceipt).toHaveBeenCalledTimes(1);
    await eventually(() => expect(document.activeElement?.textContent).toBe("+ Agla Naya Bill Banayein"));
    await user.keyboard("{Enter}");
    expect(document.activeElement).toBe(search());
    expect(billsOf()).toHaveLength(1);
  });
});

it("takes the second of two quick taps for the item that was found, though the tiles have moved", async () => {
  const user = userEvent.setup();
  await open();
  const tapAt = (timeStamp: number, element: HTMLElement) => {
    const tap = createEvent.click(element, { detail: 1 });
    Object.defineProperty(tap, "timeStamp", { value: timeStamp });
    fireEvent(element, tap);
  };
  await user.type(search(), "soap");
  tapAt(5000, tile(/Soap/));
  tapAt(5200, tile(/Tea/));
  expect(inCart()).toEqual(["Quantity of Soap: 2"]);
  tapAt(6000, tile(/Tea/));
  expect(inCart()).toHaveLength(2);
});

it("keeps a half-built bill while the dialog is closed, and shows a finished one until the next is begun", async () => {
  const user = userEvent.setup();
  const first = await open();
  await user.click(tile(/Soap/));
  first.unmount();
  const second = await open();
  expect(inCart()).toEqual(["Quantity of Soap: 1"]);
  await user.click(screen.getByRole("button", { name: /Generate Bill/ }));
  await screen.findByText(/^Invoice Number: BILL-1001/);
  second.unmount();
  await open();
  expect(screen.getByText(/^Invoice Number: BILL-1001/)).toBeTruthy();
  await user.click(screen.getByRole("button", { name: /Agla Naya Bill/ }));
  expect(screen.queryByLabelText(/^Quantity of/)).toBeNull();
  expect(billsOf()).toHaveLength(1);
});

it("refuses credit to nobody, and leaves the cart as it was", async () => {
  const user = userEvent.setup();
  await open();
  await user.click(tile(/Soap/));
  await user.click(screen.getByRole("button", { name: "Full Baaki" }));
  await user.click(screen.getByRole("button", { name: /Generate Bill/ }));
  expect(screen.getByRole("alert").textContent).toBe("₹26.25 Udhaar ke liye Customer Name aur 10-digit Mobile dalein!");
  expect(billsOf()).toHaveLength(0);
  expect(inCart()).toEqual(["Quantity of Soap: 1"]);
});

it("asks for a thing that was typed and not added, before the customer leaves with it", async () => {
  const user = userEvent.setup();
  await open();
  await user.click(tile(/Soap/));
  await user.type(search(), "kajal");
  await user.type(screen.getByPlaceholderText("Item name (e.g. Special Ghee)"), "Kajal{Enter}60{F8}");
  await screen.findByText(/^Kajal abhi bill mein nahi hai/);
  expect(billsOf()).toHaveLength(0);
  await user.keyboard("{Enter}{F8}");
  await screen.findByText(/Invoice Number: BILL-1001/);
  expect(billsOf()[0]?.items.map(({ name }) => name)).toEqual(["Soap", "Kajal"]);
  await user.click(screen.getByRole("button", { name: "+ Agla Naya Bill Banayein" }));
  expect(search().value).toBe("");
});
