import { fireEvent, render, screen, waitFor } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { type ReactNode, useState } from "react";
import { expect, test, vi } from "vitest";
import { KitProvider } from "../../page/KitProvider.tsx";
import { DayField } from "../fields/DayField.tsx";
import { SearchBox } from "../fields/SearchBox.tsx";
import { Confirm } from "./Confirm.tsx";
import { Dialog } from "./Dialog.tsx";

function Counter({ busy, onSave }: { busy?: boolean; onSave(): void }) {
  const [isOpen, setOpen] = useState(false);
  return (
    <KitProvider>
      <button type="button" onClick={() => setOpen(true)}>
        Settle
      </button>
      {isOpen && (
        <Dialog
          title="Settle Table 5"
          busy={busy ?? false}
          error="Printer is off."
          onClose={() => setOpen(false)}
          footer={
            <button type="button" onClick={onSave}>
              Save
            </button>
          }
        >
          <input aria-label="Cash" data-autofocus />
        </Dialog>
      )}
    </KitProvider>
  );
}

test("a dialog takes the focus, says its name and error, closes with Esc and gives the focus back", async () => {
  render(<Counter onSave={vi.fn()} />);
  await userEvent.click(screen.getByText("Settle"));
  await screen.findByRole("dialog", { name: "Settle Table 5" });
  await waitFor(() => expect(document.activeElement).toBe(screen.getByLabelText("Cash")));
  expect(screen.getByRole("alert").textContent).toBe("Printer is off.");
  await userEvent.keyboard("{Escape}");
  await waitFor(() => expect(screen.queryByRole("dialog")).toBeNull());
  await waitFor(() => expect(document.activeElement).toBe(screen.getByText("Settle")));
});

test("Esc in an open calendar closes the calendar, and only the next one the form around it", async () => {
  const onClose = vi.fn();
  render(
    <KitProvider>
      <Dialog title="New order" onClose={onClose}>
        <DayField label="Event Date" value="2026-12-31" onChange={vi.fn()} />
      </Dialog>
    </KitProvider>,
  );
  await userEvent.click(screen.getByLabelText("Event Date"));
  await screen.findByText("December 2026");
  await userEvent.keyboard("{Escape}");
  expect(onClose).not.toHaveBeenCalled();
  await waitFor(() => expect(screen.queryByText("December 2026")).toBeNull());
  await userEvent.keyboard("{Escape}");
  expect(onClose).toHaveBeenCalledOnce();
});

test("where a tap has opened a dialog nothing can be pressed for a moment: the tap may be the first of two", async () => {
  render(<Counter onSave={vi.fn()} />);
  fireEvent.pointerDown(screen.getByText("Settle"), { clientX: 180, clientY: 700 });
  fireEvent.click(screen.getByText("Settle"));
  // Looked for at once: half a second later it is gone.
  const cover = [...document.body.children].find((element) => (element as HTMLElement).style.top === "660px");
  expect(cover).toMatchObject({ style: { left: "140px", width: "80px" } });
  screen.getByRole("dialog");
  await waitFor(() => expect(cover?.isConnected).toBe(false));
});

test("an Enter that is still held down when a dialog opens saves nothing in it", async () => {
  const onSave = vi.fn((event: React.FormEvent) => event.preventDefault());
  render(
    <KitProvider>
      <Dialog title="Collect" onClose={() => {}}>
        <form onSubmit={onSave}>
          <input aria-label="Amount" data-autofocus defaultValue="500" />
        </form>
      </Dialog>
    </KitProvider>,
  );
  await waitFor(() => expect(document.activeElement).toBe(screen.getByLabelText("Amount")));
  await userEvent.keyboard("{Enter>3/}");
  expect(onSave).toHaveBeenCalledTimes(1);
});

function Steps() {
  const [step, setStep] = useState("");
  return (
    <KitProvider>
      <button type="button" onClick={() => setStep("PIN")}>
        Edit
      </button>
      {step && (
        <Dialog key={step} title={step} onClose={() => setStep("")}>
          <input data-autofocus onChange={() => setStep("Editor")} />
        </Dialog>
      )}
    </KitProvider>
  );
}

test("a dialog in the place of another gives the focus back to where the first was opened", async () => {
  render(<Steps />);
  await userEvent.click(screen.getByText("Edit"));
  await userEvent.type(await screen.findByRole("textbox"), "1");
  await screen.findByRole("dialog", { name: "Editor" });
  await userEvent.keyboard("{Escape}");
  await waitFor(() => expect(document.activeElement).toBe(screen.getByText("Edit")));
});

test("while it is busy nothing closes it and no second tap counts", async () => {
  const onSave = vi.fn();
  render(<Counter busy onSave={onSave} />);
  await userEvent.click(screen.getByText("Settle"));
  await userEvent.click(await screen.findByText("Save"));
  await userEvent.click(screen.getByRole("button", { name: "Close" }));
  await userEvent.keyboard("{Escape}");
  expect(onSave).not.toHaveBeenCalled();
  expect(screen.getByRole("dialog")).toBeTruthy();
});

/** A receipt whose buttons can be pressed while it is being saved; `end` ends the saving. */
function openSaving() {
  const onClose = vi.fn();
  const onPrint = vi.fn();
  const onSave = vi.fn();
  const receipt = (busy: boolean, error?: string) => (
    <KitProvider>
      <Dialog title="Bill 7" busy={busy} error={error} onClose={onClose}>
        {[
          ["Save", onSave],
          ["Print", onPrint],
          ["Done", onClose],
        ].map(([name, onClick]) => (
          <button key={name as string} type="button" onClick={onClick as () => void} disabled={busy && name === "Save"}>
            {name as string}
          </button>
        ))}
      </Dialog>
    </KitProvider>
  );
  const { rerender } = render(receipt(false));
  const press = (name: string) => userEvent.click(screen.getByRole("button", { name }));
  return {
    press,
    calls: () => [onSave, onPrint, onClose].map((deed) => deed.mock.calls.length),
    begin: async () => {
      await press("Save");
      rerender(receipt(true));
    },
    end: async (error?: string) => {
      rerender(receipt(false, error));
      await new Promise((resolve) => setTimeout(resolve, 50));
    },
  };
}

test("what is tapped while a dialog saves is done once it has saved, in its order", async () => {
  const { press, calls, begin, end } = openSaving();
  await begin();
  await press("Save");
  await press("Print");
  await press("Done");
  expect(calls()).toEqual([1, 0, 0]);
  await end();
  // One after the other, each with a timer of its own.
  await waitFor(() => expect(calls()).toEqual([1, 1, 1]));

  await begin();
  (document.activeElement as HTMLElement).blur(); // as browsers do with a button that is disabled
  await userEvent.keyboard("{Escape}");
  expect(calls()).toEqual([2, 1, 1]);
  await end();
  expect(calls()).toEqual([2, 1, 2]);
  expect(document.activeElement?.textContent).toBe("Save");
});

test("after a refusal the dialog stays with its sentence, whatever was tapped meanwhile", async () => {
  const { press, calls, begin, end } = openSaving();
  await begin();
  await press("Done");
  await userEvent.keyboard("{Escape}");
  await end("Printer is off.");
  expect(calls()).toEqual([1, 0, 0]);
});

test("a confirmation runs once however often it is tapped, and shows why it was refused", async () => {
  let answer: (refusal?: string) => void = () => {};
  const onConfirm = vi.fn(() => new Promise<string | undefined>((resolve) => (answer = resolve)));
  render(
    <KitProvider>
      <Confirm danger title="Move to Recycle Bin?" confirmLabel="Move" onConfirm={onConfirm} onCancel={vi.fn()} />
    </KitProvider>,
  );
  await userEvent.dblClick(await screen.findByRole("button", { name: "Move" }));
  expect(onConfirm).toHaveBeenCalledOnce();
  answer("Bill is already settled.");
  expect((await screen.findByRole("alert")).textContent).toBe("Bill is already settled.");
});

test("Esc closes the uppermost layer and never the one below, also from a search with text in it", async () => {
  const onCloseBill = vi.fn();
  const onCloseConfirm = vi.fn();
  const bill = (confirm?: ReactNode) => (
    <KitProvider>
      <Dialog title="Edit bill" onClose={onCloseBill}>
        <SearchWithText />
        {confirm}
      </Dialog>
    </KitProvider>
  );
  const { rerender } = render(
    bill(<Confirm title="Void?" confirmLabel="Void" onConfirm={vi.fn()} onCancel={onCloseConfirm} />),
  );
  await screen.findByRole("dialog", { name: "Void?" });
  await userEvent.keyboard("{Escape}");
  expect([onCloseConfirm.mock.calls.length, onCloseBill.mock.calls.length]).toEqual([1, 0]);

  rerender(bill());
  const search = screen.getByRole<HTMLInputElement>("searchbox", { hidden: true });
  search.focus();
  await userEvent.keyboard("{Escape}");
  expect(onCloseBill).toHaveBeenCalledOnce();
});

test("Esc on a page empties a search", async () => {
  render(<SearchWithText />);
  const search = screen.getByRole<HTMLInputElement>("searchbox");
  search.focus();
  await userEvent.keyboard("{Escape}");
  expect(search.value).toBe("");
});

function SearchWithText() {
  const [text, setText] = useState("atta");
  return <SearchBox value={text} placeholder="Search item" onChange={setText} />;
}
