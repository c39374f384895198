import { Select } from "@mantine/core";
import { render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, it } from "vitest";
import { BillRow, type BillRowData } from "../../bills/BillRow.tsx";
import { KitProvider } from "../KitProvider.tsx";
import { readInHindi } from "./readInHindi.ts";

const Till = ({ count }: { count: number }) => (
  <section aria-label="Naya Bill">
    <p>{count} bills</p>
    <input readOnly value={count > 1 ? "All payments" : "Cash"} />
    <pre>Total Sales</pre>
    <div data-as-printed="">No.</div>
  </section>
);
const settled = () => new Promise((done) => setTimeout(done));
const shownIn = (field: HTMLElement) =>
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.get?.call(field);

it("follows what a screen says, and gives it back when another language is chosen", async () => {
  const { rerender } = render(<Till count={1} />);
  const field = screen.getByRole("textbox") as HTMLInputElement;
  const shown = () => shownIn(field);
  const stop = readInHindi();
  expect(screen.getByLabelText("नया बिल").textContent).toBe("1 बिलTotal SalesNo.");
  expect(shown()).toBe("कैश");

  rerender(<Till count={2} />);
  await settled();
  expect(screen.getByLabelText("नया बिल").textContent).toBe("2 बिलTotal SalesNo.");
  expect([shown(), field.value]).toEqual(["सभी पेमेंट", "All payments"]);

  stop();
  expect(screen.getByLabelText("Naya Bill").textContent).toBe("2 billsTotal SalesNo.");
  expect(shown()).toBe("All payments");
});

it("shows what was chosen from a list that can be searched, and leaves alone what is typed to search it", async () => {
  const stop = readInHindi();
  const data = ["All payments", "Cash", "Gupta Traders"];
  render(<Select label="Supplier" searchable data={data} defaultValue="All payments" />, { wrapper: KitProvider });
  await settled();
  const field = screen.getByRole<HTMLInputElement>("combobox");
  expect(shownIn(field)).toBe("सभी पेमेंट");
  await userEvent.clear(field);
  await userEvent.type(field, "cas");
  expect(shownIn(field)).toBe("cas");
  expect(screen.getAllByRole("option", { hidden: true }).map(({ textContent }) => textContent)).toEqual(["कैश"]);
  await userEvent.click(screen.getByRole("option", { hidden: true }));
  expect([shownIn(field), field.value]).toEqual(["कैश", "Cash"]);
  stop();
  expect(shownIn(field)).toBe("Cash");
});

it("leaves the shop's own names as they are, and reads the same words of its own", async () => {
  const stop = readInHindi();
  const { container } = render(
    <>
      <button type="button" aria-label="Decrease Diya quantity" title="Total" />
      <b translate="no">Diya</b> <b>De Diya</b>
      <p>1× Diya, 1× Cash Box</p>
      <article aria-label="Total">
        <b translate="no">Total</b>
        <i>Total</i>
      </article>
      <b translate="no">Cash Box</b>
    </>,
  );
  await settled();
  expect(container.textContent).toBe("Diya दे दिया1× Diya, 1× Cash BoxTotalकुलCash Box");
  expect(screen.getByRole("button", { name: "Diya कम करें" }).title).toBe("कुल");
  screen.getByRole("article", { name: "Total" });
  stop();
});

it("speaks over a screen in Latin letters as that screen does, but for the menu, which is every screen's", () => {
  const { container } = render(
    <>
      <main data-view="" lang="hi-Latn" />
      <div id="layers">
        <p>Naya Bill, </p>
        <nav data-every-view="">Dashboard</nav>
      </div>
      <p>, Bill saved with login access</p>
    </>,
  );
  const stop = readInHindi();
  expect(container.textContent).toBe("Naya Bill, डैशबोर्ड, Bill saved with login access");
  stop();
});

it("reads a table in the list of bills as on the floor, and leaves the guest's name", async () => {
  const stop = readInHindi();
  const bill = { isTable: true, billNumber: "KV-1", paymentMode: "CASH", createdAt: "2027-01-01", total: 40 };
  const parties = ["Table 5", "Table 8 (Noor Jahan)"];
  render(
    <>
      {parties.map((party) => (
        <BillRow key={party} bill={{ ...bill, party } satisfies BillRowData} />
      ))}
      <h3>Table 5</h3>
    </>,
    { wrapper: KitProvider },
  );
  await settled();
  expect(screen.getAllByText("टेबल 5")).toHaveLength(2);
  screen.getByText("टेबल 8 (Noor Jahan)");
  stop();
});
