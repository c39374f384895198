import { TextInput } from "@mantine/core";
import { render, screen, waitFor, within } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { useState } from "react";
import { expect, test } from "vitest";
import { KitProvider } from "../../page/KitProvider.tsx";
import { AnswerRow, AnswerRows } from "../fields/AnswerRows.tsx";
import { useDirectory } from "../hooks/useDirectory.ts";
import { useForm } from "../hooks/useForm.ts";
import type { SaveResult } from "../hooks/useSaving.ts";
import { Directory } from "../lists/Directory.tsx";
import { FormDialog } from "./FormDialog.tsx";

const everyone = { search: "", kind: "ALL" };

/** Eleven people, ten on a page, as the engines answer. */
function People() {
  const [people, setPeople] = useState(() => Array.from({ length: 11 }, (_, at) => `Person ${at + 1}`));
  const list = useDirectory(everyone, ({ search, kind, page }) => {
    const found = people.filter((name) => name.includes(search) && (kind === "ALL" || name.endsWith(kind)));
    return { people: found.slice(page * 10 - 10, page * 10), totalPages: Math.ceil(found.length / 10) };
  });
  return (
    <KitProvider>
      <Directory
        title="People"
        list={list}
        search="Search name"
        filters={{
          kind: [
            ["ALL", "Everybody"],
            ["7", "Only seven"],
          ],
        }}
        label="People"
        columns={[{ key: "name", label: "Name", cell: (name) => name }]}
        rows={list.answer.people}
        keyOf={(name) => name}
        onOpen={(name) => setPeople(people.filter((other) => other !== name))}
        empty={{ text: "Nobody found.", hint: "Add the first.", narrowedHint: "Try another name." }}
      />
    </KitProvider>
  );
}

test("a directory turns its pages, leaves one that lost its last record, and begins anew with each search", async () => {
  render(<People />);
  const rows = () => screen.queryAllByRole("row").slice(1).length;
  expect(rows()).toBe(10);
  await userEvent.click(screen.getByRole("button", { name: "Next page" }));
  await userEvent.click(screen.getByText("Person 11"));
  expect(rows()).toBe(10);
  expect(screen.queryByRole("navigation")).toBeNull();

  await userEvent.click(screen.getByRole("combobox", { name: "Everybody" }));
  await userEvent.click(await screen.findByRole("option", { name: "Only seven", hidden: true }));
  expect(rows()).toBe(1);
  await userEvent.type(screen.getByRole("searchbox"), "x");
  screen.getByText("Try another name.");
});

function NewPerson({ onSave }: { onSave(name: string, key: string): SaveResult }) {
  const [isOpen, setOpen] = useState(true);
  const form = useForm({ name: "", limit: "" }, ({ name, limit }) => ({
    name: !name && "Naam likhein.",
    limit: limit === "x" && "Not a limit.",
  }));
  return (
    <KitProvider>
      {isOpen && (
        <FormDialog
          title="Add Person"
          form={form}
          saveLabel="Save"
          onSave={({ name }, key) => onSave(name, key)}
          onClose={() => setOpen(false)}
          answers={
            <AnswerRows>
              <AnswerRow label="Credit" value="Unlimited">
                <TextInput label="Limit" {...form.field("limit")} />
              </AnswerRow>
            </AnswerRows>
          }
        >
          <TextInput label="Name" {...form.field("name")} />
        </FormDialog>
      )}
    </KitProvider>
  );
}

test("a form says what is wrong under its field, keeps what was typed when refused, and tries again under one key", async () => {
  const keys: string[] = [];
  let answer: (given: unknown) => void = () => undefined;
  render(
    <NewPerson
      onSave={(_, key) => {
        keys.push(key);
        return new Promise((resolve) => {
          answer = resolve;
        });
      }}
    />,
  );
  const dialog = within(await screen.findByRole("dialog"));
  const save = dialog.getByRole("button", { name: "Save" });
  await userEvent.click(save);
  dialog.getByText("Naam likhein.");
  await userEvent.type(dialog.getByLabelText("Name"), "Ravi");
  expect(dialog.queryByText("Naam likhein.")).toBeNull();

  await userEvent.click(dialog.getByText("Credit"));
  await userEvent.type(dialog.getByLabelText("Limit"), "x");
  await userEvent.click(dialog.getByText("Credit"));
  await userEvent.click(save);
  await waitFor(() => expect(document.activeElement).toBe(dialog.getByLabelText("Limit")));
  expect(keys).toEqual([]);

  await userEvent.type(dialog.getByLabelText("Limit"), "{Backspace}");
  await userEvent.dblClick(save);
  answer({ success: false, error: "Already there." });
  await dialog.findByText("Already there.");
  expect(dialog.getByLabelText<HTMLInputElement>("Name").value).toBe("Ravi");
  expect(keys).toHaveLength(1);
  await userEvent.click(save);
  answer({ success: true });
  await waitFor(() => expect(screen.queryByRole("dialog")).toBeNull());
  expect(keys).toHaveLength(2);
  expect(keys[1]).toBe(keys[0]);
});
