import { render, screen, waitFor } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import { KitProvider } from "../page/KitProvider.tsx";
import { ReportFrame } from "./ReportFrame.tsx";
import { reportTable } from "./reportTable.ts";

const sales = Array.from({ length: 60 }, (_, at) => ({ name: `Item ${at + 1}`, net: at * 100.5 }));
const tables = [
  reportTable({
    name: "Products",
    rows: sales,
    keyOf: ({ name }) => name,
    columns: [
      { key: "name", label: "Product", value: ({ name }) => name },
      { key: "net", label: "Net sales", rupees: true, value: ({ net }) => net },
    ],
    sums: ["Total", 177885],
    empty: "Nothing sold.",
  }),
  reportTable({
    name: "Payment",
    rows: [{ mode: "=Cash", amount: 5000 }],
    keyOf: ({ mode }) => mode,
    columns: [
      { key: "mode", label: "Mode", value: ({ mode }) => mode },
      { key: "amount", label: "Amount", rupees: true, value: ({ amount }) => amount },
    ],
    empty: "Nothing paid.",
  }),
];

test("a report's file holds every row of the table on show, and its sheet every row and nothing around it", async () => {
  const files: Blob[] = [];
  vi.stubGlobal("URL", { createObjectURL: (file: Blob) => files.push(file) && "#", revokeObjectURL: () => undefined });
  const print = vi.spyOn(window, "print").mockImplementation(() => undefined);
  render(
    <KitProvider>
      <ReportFrame name="Sales" shopName="Balaji Kirana" dates="1 – 31 Dec 2026" tables={tables} csv="sales" />
    </KitProvider>,
  );
  const rows = () => screen.getAllByRole("row").length;
  expect(rows()).toBe(1 + 50 + 1);
  screen.getByText("₹1,77,885");

  await userEvent.click(screen.getByRole("button", { name: "Print" }));
  expect(print).toHaveBeenCalledOnce();
  expect(document.querySelector("[data-printed]")?.textContent).toContain("Balaji Kirana");
  window.dispatchEvent(new Event("beforeprint"));
  expect(rows()).toBe(1 + 60 + 1);
  window.dispatchEvent(new Event("afterprint"));
  await waitFor(() => expect(rows()).toBe(1 + 50 + 1));
  expect(document.querySelector("[data-printed]")).toBeNull();
  // Ctrl+P asks nobody.
  window.dispatchEvent(new Event("beforeprint"));
  expect(document.querySelector("[data-printed]")?.textContent).toContain("Balaji Kirana");
  window.dispatchEvent(new Event("afterprint"));
  await waitFor(() => expect(rows()).toBe(1 + 50 + 1));

  await userEvent.click(screen.getByRole("button", { name: "Export CSV" }));
  const lines = (await files[0]!.text()).split("\n");
  expect(lines).toHaveLength(61);
  expect(lines[60]).toBe("Item 60,5929.5");
  await userEvent.click(screen.getByRole("button", { name: "Payment (1)" }));
  await userEvent.click(screen.getByRole("button", { name: "Export CSV" }));
  expect((await files[1]!.text()).split("\n")[1]).toBe("'=Cash,5000");
  vi.unstubAllGlobals();
});
