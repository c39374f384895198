import { Button, NativeSelect, TextInput } from "@mantine/core";
import { ChevronDown, ChevronUp, Trash2 } from "lucide-react";
import { type FormEvent, useState } from "react";
import { countOf } from "../../../shared/words.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import styles from "./CategoryManager.module.css";
import type { Categories } from "./useCategories.ts";

interface CategoryManagerProps {
  names: readonly string[];
  counts: Readonly<Record<string, number>>;
  categories: Categories;
  onClose(): void;
}

/** One row at a time is being renamed, or asks where the dishes of a deleted category go. */
type OpenRow = { name: string; is: "renamed" | "deleted" };

export function CategoryManager({ names, counts, categories, onClose }: CategoryManagerProps) {
  const [typed, setTyped] = useState("");
  const [open, setOpen] = useState<OpenRow>();
  const add = (event: FormEvent) => {
    event.preventDefault();
    if (categories.add(typed)) setTyped("");
  };
  const swap = (at: number, other: number) => {
    const order = [...names];
    [order[at], order[other]] = [order[other]!, order[at]!];
    categories.reorder(order);
  };
  const remove = (name: string) => {
    if (counts[name]) return setOpen({ name, is: "deleted" });
    categories.remove(name, receiversOf(names, name)[0]!);
    setOpen(undefined);
  };

  return (
    <Dialog
      title="Edit, Reorder & Delete Menu Categories"
      subtitle="Renaming a category automatically updates all dishes linked to it."
      width={640}
      onClose={onClose}
    >
      <form className={styles.add} onSubmit={add}>
        <TextInput
          aria-label="New category"
          placeholder="Add new category (e.g. Non Veg Main Course)"
          data-autofocus
          value={typed}
          onChange={(event) => setTyped(event.currentTarget.value)}
        />
        <Button type="submit">+ Add</Button>
      </form>
      {names.length === 0 && <EmptyText>No categories yet. Add one above!</EmptyText>}
      {names.map((name, at) => (
        <div key={name} className={styles.row}>
          {open?.name === name && open.is === "renamed" ? (
            <RenameForm
              name={name}
              onClose={() => setOpen(undefined)}
              onSave={(next) => {
                categories.rename(name, next);
                setOpen(undefined);
              }}
            />
          ) : (
            <>
              <div className={styles.words}>
                <b>{name}</b>
                <small>{dishesText(counts[name] ?? 0)}</small>
              </div>
              <MoveKey label="Move Up" onClick={at > 0 ? () => swap(at, at - 1) : undefined} />
              <MoveKey label="Move Down" onClick={at < names.length - 1 ? () => swap(at, at + 1) : undefined} />
              <RowTool label="Rename" hint={`Rename ${name}`} onClick={() => setOpen({ name, is: "renamed" })} />
              <RowTool label="Delete" hint={`Delete Category ${name}`} onClick={() => remove(name)} />
            </>
          )}
          {open?.name === name && open.is === "deleted" && (
            <DeleteForm
              name={name}
              count={counts[name] ?? 0}
              receivers={receiversOf(names, name)}
              onCancel={() => setOpen(undefined)}
              onConfirm={(receiving) => {
                categories.remove(name, receiving);
                setOpen(undefined);
              }}
            />
          )}
        </div>
      ))}
    </Dialog>
  );
}

const dishesText = (count: number): string => countOf(count, "dish", "dishes");

const receiversOf = (names: readonly string[], gone: string): string[] => {
  const others = names.filter((name) => name !== gone);
  return others.length > 0 ? others : ["General"];
};

function MoveKey({ label, onClick }: { label: "Move Up" | "Move Down"; onClick: (() => void) | undefined }) {
  const Icon = label === "Move Up" ? ChevronUp : ChevronDown;
  return (
    <button
      type="button"
      className={styles.move}
      aria-label={label}
      title={label}
      disabled={!onClick}
      onClick={onClick}
    >
      <Icon size={18} aria-hidden />
    </button>
  );
}

function RenameForm({ name, onSave, onClose }: { name: string; onSave(next: string): void; onClose(): void }) {
  const [typed, setTyped] = useState(name);
  return (
    <form
      className={styles.rename}
      onSubmit={(event) => {
        event.preventDefault();
        onSave(typed);
      }}
    >
      <TextInput
        aria-label={`New name of ${name}`}
        autoFocus
        value={typed}
        onChange={(event) => setTyped(event.currentTarget.value)}
        data-mantine-stop-propagation="true" // Esc ends the renaming, not the dialog
        onKeyDown={(event) => event.key === "Escape" && onClose()}
      />
      <Button type="submit" variant="default">
        Save
      </Button>
      <Button variant="subtle" color="gray" onClick={onClose}>
        Cancel
      </Button>
    </form>
  );
}

interface DeleteFormProps {
  name: string;
  count: number;
  receivers: string[];
  onConfirm(receiving: string): void;
  onCancel(): void;
}

function DeleteForm({ name, count, receivers, onConfirm, onCancel }: DeleteFormProps) {
  const [receiving, setReceiving] = useState(receivers[0]!);
  return (
    <div className={styles.confirm} role="alertdialog" aria-label={`Delete ${name}`}>
      <p>{`"${name}" has ${countOf(count, "linked dish", "linked dishes")}. Move them to:`}</p>
      <NativeSelect
        aria-label="Move them to"
        autoFocus
        data={receivers}
        value={receiving}
        onChange={(event) => setReceiving(event.currentTarget.value)}
      />
      <Button
        variant="outline"
        color="red"
        leftSection={<Trash2 size={18} aria-hidden />}
        onClick={() => onConfirm(receiving)}
      >
        Confirm Delete
      </Button>
      <Button variant="subtle" color="gray" onClick={onCancel}>
        Cancel
      </Button>
    </div>
  );
}
