import { Button, Select, TextInput } from "@mantine/core";
import { Pencil, Trash2 } from "lucide-react";
import { type FormEvent, useState } from "react";
import { savePartner } from "../../../engines/partner/savePartner.ts";
import {
  type FoodType,
  isVegType,
  type MenuAddon,
  restaurantMenuEngine as menu,
  PARTNER_MENU_EVENT,
} from "../../../engines/partnerMenu/index.ts";
import { parseAmount } from "../../../shared/money.ts";
import { IconTool } from "../../../ui/kit/fields/IconTool.tsx";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { VegMark } from "../../../ui/kit/figures/VegMark.tsx";
import { useSaving } from "../../../ui/kit/hooks/useSaving.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { Confirm } from "../../../ui/kit/layers/Confirm.tsx";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { paise, vegKinds } from "../food.ts";
import { isAmount } from "./dishDraft.ts";
import type { MenuPanelProps } from "./MenuCategoriesModal.tsx";
import styles from "./menu.module.css";

const foodTypes: { value: FoodType; label: string }[] = [
  { value: "VEG", label: "🟢 Veg" },
  { value: "NON_VEG", label: "🔴 Non-Veg" },
  { value: "EGG", label: "🟡 Egg" },
  { value: "VEGAN", label: "🌱 Vegan" },
];

interface AddonDraft {
  name: string;
  price: string;
  foodType: FoodType;
}

const blank: AddonDraft = { name: "", price: "", foodType: "VEG" };
const noName = "Add-on name cannot be empty.";

const fieldsOf = ({ name, price, foodType }: AddonDraft) => ({
  name: name.trim(),
  price: parseAmount(price),
  foodType,
  isVeg: isVegType(foodType),
});

/** The extras that a guest may add to any dish. */
export default function MenuAddonsModal({ businessId, restaurantId, actor, onClose }: MenuPanelProps) {
  const addons = useStore(() => menu.getMenuAddons(businessId, restaurantId), PARTNER_MENU_EVENT);
  const [draft, setDraft] = useState(blank);
  const [editedId, setEditedId] = useState<string>();
  const [leaving, setLeaving] = useState<MenuAddon>();
  const { isBusy, error, save } = useSaving();

  const create = async (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    const first = event.currentTarget.querySelector("input");
    const isMade = await save(() => {
      if (!draft.name.trim()) return noName;
      if (!isAmount(draft.price)) return "Price must be a valid non-negative number.";
      return savePartner(() => menu.createMenuAddon({ ...fieldsOf(draft), businessId, restaurantId }, actor));
    });
    if (!isMade) return;
    setDraft(blank);
    first?.focus();
  };

  return (
    <Dialog
      title="Standalone Add-ons & Extra Dips"
      subtitle="Reusable side dips, extra dressings, beverage upgrades, and garnishes."
      width={680}
      error={error}
      onClose={onClose}
      leaveLabel="Done"
    >
      <form
        className={styles.newRecord}
        data-wide-first=""
        onSubmit={(event) => void create(event)}
        aria-label="Create New Add-on / Dip"
      >
        <h3>Create New Add-on / Dip</h3>
        <AddonFields draft={draft} onChange={setDraft} />
        <Button type="submit" loading={isBusy}>
          Add Item
        </Button>
      </form>
      <h3>Configured Add-ons ({addons.length})</h3>
      {addons.length === 0 && <EmptyText>No standalone add-ons created yet.</EmptyText>}
      <ol className={styles.records}>
        {addons.map((addon) => (
          <li key={addon.addonId}>
            {addon.addonId === editedId ? (
              <AddonForm
                addon={addon}
                onSave={(changes) =>
                  save(() => {
                    if (!changes.name.trim()) return noName;
                    if (!isAmount(changes.price)) return "Valid price is required.";
                    return savePartner(() => menu.updateMenuAddon(addon.addonId, fieldsOf(changes), actor));
                  })
                }
                onClose={() => setEditedId(undefined)}
              />
            ) : (
              <div className={styles.record}>
                <VegMark kind={vegKinds[addon.foodType]} />
                <span className={styles.recordWords}>
                  <b>{addon.name}</b>
                </span>
                <b>{paise(addon.price)}</b>
                <IconTool label="Edit" of={addon.name} icon={Pencil} onClick={() => setEditedId(addon.addonId)} />
                <IconTool label="Delete" of={addon.name} icon={Trash2} onClick={() => setLeaving(addon)} />
              </div>
            )}
          </li>
        ))}
      </ol>
      {leaving && (
        <Confirm
          danger
          title={`Delete add-on "${leaving.name}"?`}
          message="It is gone for good; orders that have it keep it."
          confirmLabel="Delete"
          onConfirm={async () => {
            const answer = await savePartner(() => menu.deleteMenuAddon(leaving.addonId, actor));
            if (typeof answer === "boolean") setLeaving(undefined);
            return answer;
          }}
          onCancel={() => setLeaving(undefined)}
        />
      )}
    </Dialog>
  );
}

interface AddonFieldsProps {
  draft: AddonDraft;
  onChange(draft: AddonDraft): void;
}

const AddonFields = ({ draft, onChange }: AddonFieldsProps) => (
  <>
    <TextInput
      aria-label="Add-on Name"
      placeholder="Add-on Name (e.g. Mint Chutney)"
      autoFocus
      data-autofocus
      value={draft.name}
      onChange={(event) => onChange({ ...draft, name: event.currentTarget.value })}
    />
    <MoneyField placeholder="Price" value={draft.price} onChange={(price) => onChange({ ...draft, price })} />
    <Select
      aria-label="Food Type"
      data={foodTypes}
      value={draft.foodType}
      onChange={(foodType) => foodType && onChange({ ...draft, foodType: foodType as FoodType })}
    />
  </>
);

interface AddonFormProps {
  addon: MenuAddon;
  onSave(draft: AddonDraft): Promise<boolean>;
  onClose(): void;
}

function AddonForm({ addon, onSave, onClose }: AddonFormProps) {
  const { name, price, foodType } = addon;
  const [draft, setDraft] = useState<AddonDraft>({ name, price: String(price), foodType });
  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (await onSave(draft)) onClose();
  };
  return (
    <form
      className={styles.recordForm}
      data-wide-first=""
      onSubmit={(event) => void submit(event)}
      aria-label={addon.name}
    >
      <AddonFields draft={draft} onChange={setDraft} />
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
