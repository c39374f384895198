import { Plus } from "lucide-react";
import { type FormEvent, useState } from "react";
import styles from "./Dishes.module.css";
import { everyCategory, uncategorized } from "./menuRules.ts";
import type { DishDrag } from "./useDishDrag.ts";

interface CategoryListProps {
  categories: readonly string[];
  counts: Readonly<Record<string, number>>;
  total: number;
  value: string;
  drag: DishDrag | undefined;
  onChange(category: string): void;
  onAdd(name: string): void;
}

/** The categories beside the menu: a click shows one, a dish dropped on one moves there. */
export function CategoryList({ categories, counts, total, value, drag, onChange, onAdd }: CategoryListProps) {
  const key = (name: string, count: number, isTarget = true) => {
    const isOver = isTarget && drag?.overCategory === name;
    return (
      <button
        key={name}
        type="button"
        className={styles.categoryKey}
        aria-pressed={value === name}
        data-category={isTarget ? name : undefined}
        data-over={isOver || undefined}
        data-target={(isTarget && drag && !isOver && value !== name) || undefined}
        onClick={() => onChange(name)}
      >
        <span>{name}</span> <b>{isOver ? "Drop" : count}</b>
      </button>
    );
  };
  const loose = counts[uncategorized] ?? 0;
  return (
    <nav className={styles.categories} aria-label="Menu categories">
      {key(everyCategory, total, false)}
      {categories.map((name) => key(name, counts[name] ?? 0))}
      {(loose > 0 || value === uncategorized) && key(uncategorized, loose)}
      <AddCategory onAdd={onAdd} />
    </nav>
  );
}

function AddCategory({ onAdd }: { onAdd(name: string): void }) {
  const [name, setName] = useState<string>();
  if (name === undefined) {
    return (
      <button type="button" className={styles.categoryKey} onClick={() => setName("")}>
        <Plus size={16} aria-hidden /> <span>Add category</span>
      </button>
    );
  }
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (!name.trim()) return;
    onAdd(name);
    setName(undefined);
  };
  return (
    <form onSubmit={submit}>
      <input
        className={styles.newCategory}
        aria-label="New category"
        placeholder="Name, then Enter"
        autoFocus
        value={name}
        onChange={(event) => setName(event.currentTarget.value)}
        onKeyDown={(event) => event.key === "Escape" && setName(undefined)}
        onBlur={() => !name.trim() && setName(undefined)}
      />
    </form>
  );
}
