import { render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { useState } from "react";
import { expect, test, vi } from "vitest";
import { UdhaarFields } from "../../khata/UdhaarFields.tsx";
import { KitProvider } from "../../page/KitProvider.tsx";
import { DataTable } from "../lists/DataTable.tsx";
import { Tabs } from "../lists/Tabs.tsx";
import { SearchBox } from "./SearchBox.tsx";

function Register() {
  const [tab, setTab] = useState("Bills");
  return <Tabs items={["Bills", "Kharcha", "Recycle Bin"]} value={tab} onChange={setTab} label="Register" />;
}

test("arrow keys walk the tabs, and Tab leaves them", async () => {
  render(<Register />);
  await userEvent.tab();
  await userEvent.keyboard("{ArrowLeft}");
  expect(screen.getByRole("tab", { selected: true }).textContent).toBe("Recycle Bin");
  await userEvent.keyboard("{ArrowRight}{ArrowRight}");
  expect(document.activeElement?.textContent).toBe("Kharcha");
  await userEvent.tab();
  expect(document.activeElement).toBe(document.body);
});

test("up and down walk the rows of a table, and a tool leads to the same one of the next row", async () => {
  const onOpen = vi.fn();
  render(
    <DataTable
      label="Staff"
      columns={[
        { key: "name", label: "Name", cell: (name: string) => name },
        {
          key: "tools",
          label: "",
          cell: (name: string) =>
            ["Edit", "Pay"].map((tool) => <button key={tool} type="button">{`${tool} ${name}`}</button>),
        },
      ]}
      rows={["Asha", "Ramesh"]}
      keyOf={(name) => name}
      onOpen={onOpen}
    />,
  );
  await userEvent.tab();
  await userEvent.keyboard("{ArrowDown}{ArrowDown}{Enter}");
  expect(onOpen).toHaveBeenCalledExactlyOnceWith("Ramesh");
  await userEvent.tab();
  await userEvent.tab();
  await userEvent.keyboard("{ArrowUp}");
  expect(document.activeElement?.textContent).toBe("Pay Asha");
});

test("a scanner's Enter in the search box never sends the form around it", async () => {
  const onEnter = vi.fn();
  const onSubmit = vi.fn((event: React.FormEvent) => event.preventDefault());
  render(
    <form onSubmit={onSubmit}>
      <SearchBox value="8901058000290" placeholder="Search item" onChange={vi.fn()} onEnter={onEnter} />
      <button type="submit">Add</button>
    </form>,
  );
  await userEvent.type(screen.getByRole("searchbox"), "{Enter}");
  expect(onEnter).toHaveBeenCalledWith("8901058000290");
  expect(onSubmit).not.toHaveBeenCalled();
});

const accounts = [
  { id: "k1", name: "Ramesh", phone: "98260 11876", totalUdhaar: 2400 },
  { id: "k2", name: "Suresh", phone: "9893022417", totalUdhaar: 0 },
];

function Settle({ onPick }: { onPick(name: string | undefined): void }) {
  const [query, setQuery] = useState("");
  const [id, setId] = useState("");
  const pick = (account: { id: string; name: string } | null) => {
    onPick(account?.name);
    setId(account?.id ?? "");
  };
  return (
    <KitProvider>
      <UdhaarFields accounts={accounts} query={query} onQuery={setQuery} selectedId={id} due={156} onPick={pick} />
    </KitProvider>
  );
}

test("only a tap chooses whose khata a bill goes to, and the new balance is said before", async () => {
  const onPick = vi.fn();
  render(<Settle onPick={onPick} />);
  await userEvent.type(screen.getByRole("searchbox"), "98260-118");
  expect(onPick).not.toHaveBeenCalled();
  expect(screen.queryByText("Suresh")).toBeNull();
  await userEvent.click(screen.getByRole("button", { name: /Ramesh/ }));
  expect(screen.getByText("Naya Kul Udhaar: ₹2,556")).toBeTruthy();
  await userEvent.click(screen.getByRole("button", { name: "Change" }));
  expect(onPick.mock.calls).toEqual([["Ramesh"], [undefined]]);
});
