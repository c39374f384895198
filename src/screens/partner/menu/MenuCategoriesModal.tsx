import { Button, TextInput } from "@mantine/core";
import { Archive, ChevronDown, ChevronUp, Pencil } from "lucide-react";
import { type FormEvent, useState } from "react";
import { savePartner } from "../../../engines/partner/savePartner.ts";
import {
  type MenuActor,
  type MenuCategory,
  restaurantMenuEngine as menu,
  PARTNER_MENU_EVENT,
} from "../../../engines/partnerMenu/index.ts";
import { IconTool } from "../../../ui/kit/fields/IconTool.tsx";
import { SwitchField } from "../../../ui/kit/fields/SwitchField.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useSaving } from "../../../ui/kit/hooks/useSaving.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { Confirm } from "../../../ui/kit/layers/Confirm.tsx";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import styles from "./menu.module.css";

export interface MenuPanelProps {
  businessId: string;
  restaurantId: string;
  actor: MenuActor;
  onClose(): void;
}

const noName = "Category name cannot be empty.";

/** The sections of the menu: made, renamed, put in order, taken off the menu. */
export default function MenuCategoriesModal({ businessId, restaurantId, actor, onClose }: MenuPanelProps) {
  const categories = useStore(() => menu.getMenuCategories(businessId, restaurantId, true), PARTNER_MENU_EVENT);
  const [name, setName] = useState("");
  const [description, setDescription] = useState("");
  const [editedId, setEditedId] = useState<string>();
  const [leaving, setLeaving] = useState<MenuCategory>();
  const { isBusy, error, save } = useSaving();

  const create = async (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    const first = event.currentTarget.querySelector("input");
    const isMade = await save(() => {
      if (!name.trim()) return noName;
      const displayOrder = categories.length + 1;
      const text = { name: name.trim(), description: description.trim() || undefined };
      return savePartner(() => menu.createMenuCategory({ ...text, displayOrder, businessId, restaurantId }, actor));
    });
    if (!isMade) return;
    setName("");
    setDescription("");
    first?.focus();
  };

  const move = (at: number, by: 1 | -1) => {
    const ids = categories.map(({ categoryId }) => categoryId);
    const [moved] = ids.splice(at, 1);
    ids.splice(at + by, 0, moved!);
    void save(() => savePartner(() => menu.reorderMenuCategories(ids, businessId, restaurantId, actor)));
  };

  return (
    <Dialog
      title="Menu Categories Management"
      subtitle="Organize food sections and control the display sequence on digital menus."
      width={680}
      error={error}
      onClose={onClose}
      leaveLabel="Done"
    >
      <form className={styles.newRecord} onSubmit={(event) => void create(event)} aria-label="Create New Category">
        <h3>Create New Category</h3>
        <TextInput
          aria-label="Category Name"
          placeholder="Category Name (e.g. Sizzlers & Grills)"
          data-autofocus
          value={name}
          onChange={(event) => setName(event.currentTarget.value)}
        />
        <TextInput
          aria-label="Description"
          placeholder="Optional description / tagline"
          value={description}
          onChange={(event) => setDescription(event.currentTarget.value)}
        />
        <Button type="submit" loading={isBusy}>
          Add Category
        </Button>
      </form>
      <h3>Active Menu Categories ({categories.length})</h3>
      {categories.length === 0 && <EmptyText>No categories found. Create your first category above.</EmptyText>}
      <ol className={styles.records}>
        {categories.map((category, at) => (
          <li key={category.categoryId}>
            {category.categoryId === editedId ? (
              <CategoryForm
                category={category}
                onSave={(changes) =>
                  save(() => {
                    if (!changes.name.trim()) return noName;
                    return savePartner(() => menu.updateMenuCategory(category.categoryId, changes, actor));
                  })
                }
                onClose={() => setEditedId(undefined)}
              />
            ) : (
              <div className={styles.record}>
                <span className={styles.place}>{at + 1}</span>
                <span className={styles.recordWords}>
                  <b>{category.name}</b> {!category.isActive && <StateBadge>Inactive</StateBadge>}
                  {category.description && <small>{category.description}</small>}
                </span>
                <Button.Group>
                  <Step label="Move Up" of={category.name} disabled={at === 0} onClick={() => move(at, -1)} />
                  <Step
                    label="Move Down"
                    of={category.name}
                    disabled={at === categories.length - 1}
                    onClick={() => move(at, 1)}
                  />
                </Button.Group>
                <IconTool
                  label="Edit Category"
                  of={category.name}
                  icon={Pencil}
                  onClick={() => setEditedId(category.categoryId)}
                />
                <IconTool
                  label="Archive Category"
                  of={category.name}
                  icon={Archive}
                  onClick={() => setLeaving(category)}
                />
              </div>
            )}
          </li>
        ))}
      </ol>
      {leaving && (
        <Confirm
          danger
          title={`Archive "${leaving.name}"?`}
          message={`Are you sure you want to archive category "${leaving.name}"? Existing items under this category will remain safe in archive.`}
          confirmLabel="Archive"
          onConfirm={async () => {
            const answer = await savePartner(() => menu.archiveMenuCategory(leaving.categoryId, actor));
            if (answer.success) setLeaving(undefined);
            return answer;
          }}
          onCancel={() => setLeaving(undefined)}
        />
      )}
    </Dialog>
  );
}

interface StepProps {
  label: "Move Up" | "Move Down";
  of: string;
  disabled: boolean;
  onClick(): void;
}

const Step = ({ label, of, disabled, onClick }: StepProps) => {
  const Icon = label === "Move Up" ? ChevronUp : ChevronDown;
  return (
    <Button
      variant="subtle"
      color="gray"
      px={10}
      title={label}
      aria-label={`${label}: ${of}`}
      disabled={disabled}
      onClick={onClick}
    >
      <Icon size={18} aria-hidden />
    </Button>
  );
};

interface CategoryFormProps {
  category: MenuCategory;
  onSave(changes: Pick<MenuCategory, "name" | "description" | "isActive">): Promise<boolean>;
  onClose(): void;
}

function CategoryForm({ category, onSave, onClose }: CategoryFormProps) {
  const [name, setName] = useState(category.name);
  const [description, setDescription] = useState(category.description);
  const [isActive, setActive] = useState(category.isActive);
  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (await onSave({ name: name.trim(), description: description.trim(), isActive })) onClose();
  };
  return (
    <form className={styles.recordForm} onSubmit={(event) => void submit(event)} aria-label={category.name}>
      <TextInput
        aria-label="Category Name"
        autoFocus
        value={name}
        onChange={(event) => setName(event.currentTarget.value)}
      />
      <TextInput
        aria-label="Description"
        placeholder="Description"
        value={description}
        onChange={(event) => setDescription(event.currentTarget.value)}
      />
      <SwitchField label="Active on Menu" checked={isActive} onChange={setActive} />
      <span className={styles.recordKeys}>
        <Button variant="default" onClick={onClose}>
          Cancel
        </Button>
        <Button type="submit" variant="default">
          Save
        </Button>
      </span>
    </form>
  );
}
