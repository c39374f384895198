/** One dish: what it is and costs, its sizes, the guest's choices, its photo and tax. Nothing is written before "Save". */
import { Button, Select, Textarea, TextInput } from "@mantine/core";
import { Plus, Trash2 } from "lucide-react";
import { type FormEvent, useId, useState } from "react";
import { savePartner } from "../../../engines/partner/savePartner.ts";
import {
  type FoodType,
  type MenuActor,
  type MenuAvailability,
  type MenuCategory,
  type MenuItem,
  restaurantMenuEngine,
} from "../../../engines/partnerMenu/index.ts";
import { ChoiceButtons } from "../../../ui/kit/fields/ChoiceButtons.tsx";
import { LineRows } from "../../../ui/kit/fields/LineRows.tsx";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { NumberField } from "../../../ui/kit/fields/NumberField.tsx";
import { SwitchField } from "../../../ui/kit/fields/SwitchField.tsx";
import { VegMark } from "../../../ui/kit/figures/VegMark.tsx";
import { useSaving } from "../../../ui/kit/hooks/useSaving.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { LeaveQuestion } from "../../../ui/kit/layers/LeaveQuestion.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { Tabs } from "../../../ui/kit/lists/Tabs.tsx";
import { vegKinds } from "../food.ts";
import {
  changesOf,
  type DishDraft,
  draftOf,
  type EditorTab,
  faultIn,
  type GroupDraft,
  hasMuchNew,
  newDishOf,
  newGroup,
  newOption,
  newVariant,
} from "./dishDraft.ts";
import styles from "./menu.module.css";

interface MenuItemEditorProps {
  /** None for a new dish. */
  item?: MenuItem;
  categories: readonly MenuCategory[];
  /** The category that the screen behind lists. */
  listedId?: string;
  businessId: string;
  restaurantId: string;
  actor: MenuActor;
  onClose(): void;
}

export default function MenuItemEditorModal({
  item,
  categories,
  listedId,
  businessId,
  restaurantId,
  actor,
  onClose,
}: MenuItemEditorProps) {
  const [start] = useState(() => draftOf(item, categories, listedId));
  const [draft, setDraft] = useState(start);
  const [tab, setTab] = useState<EditorTab>("BASIC");
  const [fault, setFault] = useState<string>();
  const { isBusy, error, clearError, save } = useSaving();
  const formId = useId();
  const [isLeaving, setLeaving] = useState(false);
  /** Esc and the closing mark are soon pressed by mistake; who presses "Cancel" means it. */
  const leave = () => (hasMuchNew(start, draft) ? setLeaving(true) : onClose());
  const set = (changes: Partial<DishDraft>) => setDraft((before) => ({ ...before, ...changes }));
  const owner = { itemId: item?.itemId ?? "", businessId, restaurantId };

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    clearError();
    const found = faultIn(draft);
    setFault(found?.sentence);
    if (found) return setTab(found.tab);
    const isSaved = await save(() =>
      savePartner(() =>
        item
          ? restaurantMenuEngine.updateMenuItem(item.itemId, changesOf(start, draft), actor)
          : restaurantMenuEngine.createMenuItem(newDishOf(draft, { businessId, restaurantId }), actor),
      ),
    );
    if (isSaved) onClose();
  };

  return (
    <Dialog
      title={item ? `Edit Dish: ${item.name}` : "Add New Menu Dish"}
      subtitle="Configure name, category, dietary tags, portion sizing, and add-on groups."
      width={820}
      flush
      busy={isBusy}
      error={fault ?? error}
      onClose={leave}
      footer={
        <>
          <Button variant="default" onClick={onClose}>
            Cancel
          </Button>
          <Button type="submit" form={formId} loading={isBusy}>
            {item ? "Save Changes" : "Create Menu Item"}
          </Button>
        </>
      }
    >
      <div className={styles.editorTabs}>
        <Tabs<EditorTab>
          label="Dish"
          value={tab}
          onChange={setTab}
          items={[
            { value: "BASIC", label: "1. Basic & Pricing" },
            { value: "VARIANTS", label: `2. Sizing Variants (${draft.variants.length})` },
            { value: "CUSTOMIZATIONS", label: `3. Custom Groups (${draft.groups.length})` },
            { value: "MEDIA_TAX", label: "4. Media & Taxes" },
          ]}
        />
      </div>
      <form id={formId} className={styles.editor} noValidate onSubmit={(event) => void submit(event)}>
        {tab === "BASIC" && <Basics draft={draft} set={set} categories={categories} />}
        {tab === "VARIANTS" && (
          <Sizes
            draft={draft}
            set={set}
            onAdd={() => set({ variants: [...draft.variants, newVariant(draft, owner)] })}
          />
        )}
        {tab === "CUSTOMIZATIONS" && (
          <Groups draft={draft} set={set} onAdd={() => set({ groups: [...draft.groups, newGroup(draft, owner)] })} />
        )}
        {tab === "MEDIA_TAX" && <PhotoAndTax draft={draft} set={set} />}
      </form>
      {isLeaving && <LeaveQuestion onLeave={onClose} onStay={() => setLeaving(false)} />}
    </Dialog>
  );
}

interface TabProps {
  draft: DishDraft;
  set(changes: Partial<DishDraft>): void;
}

const foodTypes: readonly [FoodType, string][] = [
  ["VEG", "Pure Veg"],
  ["NON_VEG", "Non-Vegetarian"],
  ["EGG", "Contains Egg"],
  ["VEGAN", "100% Vegan"],
];

const stockStates: readonly { value: MenuAvailability; label: string }[] = [
  { value: "AVAILABLE", label: "Available (In Stock)" },
  { value: "OUT_OF_STOCK", label: "Out of Stock" },
  { value: "TEMP_UNAVAILABLE", label: "Temporarily Unavailable" },
];

function Basics({ draft, set, categories }: TabProps & { categories: readonly MenuCategory[] }) {
  return (
    <>
      <TextInput
        label="Dish Name"
        placeholder="e.g. Amritsari Paneer Tikka"
        required
        data-autofocus
        value={draft.name}
        onChange={(event) => set({ name: event.currentTarget.value })}
      />
      <Select
        label="Menu Category"
        required
        placeholder={categories.length === 0 ? "First make one in Manage Categories" : undefined}
        searchable={categories.length > 12}
        data={categories.map(({ categoryId, name, isActive }) => ({
          value: categoryId,
          label: isActive ? name : `${name} (Inactive)`,
        }))}
        value={categories.some(({ categoryId }) => categoryId === draft.categoryId) ? draft.categoryId : null}
        onChange={(categoryId) => categoryId && set({ categoryId })}
      />
      <div data-wide="">
        <p className={styles.fieldName}>Dietary Classification *</p>
        <ChoiceButtons<FoodType>
          label="Dietary Classification"
          items={foodTypes.map(([value, label]) => ({
            value,
            label,
            icon: <VegMark kind={vegKinds[value]} label="" />,
          }))}
          value={draft.foodType}
          onChange={(foodType) => set({ foodType })}
        />
      </div>
      <MoneyField
        label="Base Item Price (₹)"
        required
        placeholder="0.00"
        value={draft.price}
        onChange={(price) => set({ price })}
      />
      <MoneyField
        label="Compare / Strikethrough Price (₹) (Optional)"
        placeholder="0.00"
        value={draft.compareAtPrice}
        onChange={(compareAtPrice) => set({ compareAtPrice })}
      />
      <TextInput
        data-wide=""
        label="Short Tagline / Summary (1-line customer preview)"
        placeholder="e.g. Charcoal grilled cottage cheese with bell peppers"
        value={draft.shortDescription}
        onChange={(event) => set({ shortDescription: event.currentTarget.value })}
      />
      <Textarea
        data-wide=""
        label="Detailed Recipe / Ingredient Description"
        placeholder="Describe authentic marinades, cooking styles, portion sizes, or allergen details..."
        rows={3}
        value={draft.description}
        onChange={(event) => set({ description: event.currentTarget.value })}
      />
      <div data-wide="">
        <p className={styles.fieldName}>Stock & Operational State</p>
        <ChoiceButtons<MenuAvailability>
          label="Stock & Operational State"
          items={stockStates.map(({ value, label }) => ({
            value,
            label,
            icon: <span className={styles.stockDot} data-state={value} aria-hidden />,
          }))}
          value={draft.availabilityStatus}
          onChange={(availabilityStatus) => set({ availabilityStatus })}
        />
      </div>
    </>
  );
}

function Sizes({ draft, set, onAdd }: TabProps & { onAdd(): void }) {
  const { variants } = draft;
  return (
    <section data-wide="">
      <h3>Portion Size Variants</h3>
      <p className={styles.hint}>Add specific sizing variants (e.g., Half / Full, Regular / Large, 250g / 500g).</p>
      {variants.length === 0 ? (
        <EmptyText
          hint={`This dish will sell at the standard base price of ₹${draft.price || "0.00"}.`}
          actionLabel="Add Sizing Variant"
          onAction={onAdd}
        >
          No Custom Portion Variants
        </EmptyText>
      ) : (
        <LineRows
          label="Portion Size Variants"
          columns={[
            { key: "name", label: "Variant Name (e.g. Half / Full)", placeholder: "e.g. Full (8 Pcs)", share: 2 },
            { key: "price", label: "Price (₹)", kind: "money" },
            { key: "compareAtPrice", label: "Compare Price (₹)", kind: "money" },
          ]}
          rows={variants}
          onChange={(id, key, text) =>
            set({ variants: variants.map((variant) => (variant.id === id ? { ...variant, [key]: text } : variant)) })
          }
          onAdd={onAdd}
          onRemove={(id) => set({ variants: variants.filter((variant) => variant.id !== id) })}
          addLabel="Add Sizing Variant"
        />
      )}
    </section>
  );
}

function Groups({ draft, set, onAdd }: TabProps & { onAdd(): void }) {
  const { groups } = draft;
  const change = (at: number, changes: Partial<GroupDraft>) =>
    set({ groups: groups.map((group, place) => (place === at ? { ...group, ...changes } : group)) });
  return (
    <section data-wide="">
      <h3>Customization Groups & Add-ons</h3>
      <p className={styles.hint}>
        Configure single or multiple selection groups (e.g., Choice of Crust, Spice Level, Extra Toppings).
      </p>
      {groups.length === 0 && (
        <EmptyText
          hint="Customers will order this dish without mandatory spice or topping selectors."
          actionLabel="Add Customization Group"
          onAction={onAdd}
        >
          No Customization Groups Attached
        </EmptyText>
      )}
      {groups.map((group, at) => (
        <GroupCard
          key={group.rest.groupId}
          group={group}
          onChange={(changes) => change(at, changes)}
          onRemove={() => set({ groups: groups.filter((other) => other !== group) })}
        />
      ))}
      {groups.length > 0 && (
        <Button variant="default" leftSection={<Plus size={18} aria-hidden />} onClick={onAdd}>
          Add Customization Group
        </Button>
      )}
    </section>
  );
}

interface GroupCardProps {
  group: GroupDraft;
  onChange(changes: Partial<GroupDraft>): void;
  onRemove(): void;
}

function GroupCard({ group, onChange, onRemove }: GroupCardProps) {
  const { options } = group;
  return (
    <fieldset className={styles.group} aria-label={group.name || "Customization group"}>
      <div className={styles.groupHead}>
        <TextInput
          aria-label="Group Title"
          placeholder="Group Title (e.g. Choose Spice Level)"
          value={group.name}
          onChange={(event) => onChange({ name: event.currentTarget.value })}
        />
        <Button variant="subtle" color="gray" leftSection={<Trash2 size={18} aria-hidden />} onClick={onRemove}>
          Remove Group
        </Button>
      </div>
      <div className={styles.groupLimits}>
        <Select
          label="Selection Type"
          data={[
            { value: "SINGLE", label: "Single Selection" },
            { value: "MULTIPLE", label: "Multiple Selection" },
          ]}
          value={group.selectionType}
          onChange={(selectionType) =>
            selectionType && onChange({ selectionType: selectionType as GroupDraft["selectionType"] })
          }
        />
        <NumberField
          label="Min Selection"
          decimals={0}
          value={group.minSelection}
          onChange={(minSelection) => onChange({ minSelection })}
        />
        <NumberField
          label="Max Selection"
          decimals={0}
          value={group.maxSelection}
          onChange={(maxSelection) => onChange({ maxSelection })}
        />
        <SwitchField label="Mandatory" checked={group.isRequired} onChange={(isRequired) => onChange({ isRequired })} />
      </div>
      <p className={styles.fieldName}>Options in this Group:</p>
      <LineRows
        label={`Options of ${group.name}`}
        columns={[
          { key: "name", label: "Option", placeholder: "Option name (e.g. Extra Cheddar Cheese)", share: 3 },
          { key: "price", label: "+₹", placeholder: "0", kind: "money" },
        ]}
        rows={options}
        onChange={(id, key, text) =>
          onChange({ options: options.map((option) => (option.id === id ? { ...option, [key]: text } : option)) })
        }
        onAdd={() => onChange({ options: [...options, newOption()] })}
        onRemove={(id) => onChange({ options: options.filter((option) => option.id !== id) })}
        addLabel="Add Option"
      />
    </fieldset>
  );
}

const taxRates = [
  { value: "5", label: "5% (Standard Restaurant Rate without ITC)" },
  { value: "18", label: "18% (Specified / AC Dining with ITC)" },
  { value: "12", label: "12% (Packaged Food Confections)" },
  { value: "0", label: "0% (Exempt Non-Taxable Items)" },
];

function PhotoAndTax({ draft, set }: TabProps) {
  const rate = String(draft.taxRatePercent);
  const known = taxRates.some(({ value }) => value === rate);
  return (
    <>
      <TextInput
        data-wide=""
        label="Primary Dish Photo URL"
        placeholder="https://photos.example.in/paneer-tikka.jpg"
        description="Provide a verified CDN or HTTPS URL for the high-resolution menu photo."
        inputMode="url"
        value={draft.image}
        onChange={(event) => set({ image: event.currentTarget.value })}
      />
      {draft.image.trim() && <PhotoPreview key={draft.image} address={draft.image.trim()} />}
      <h3 data-wide="">Restaurant Goods & Services Tax (GST)</h3>
      <Select
        label="Applicable GST Tax Rate (%)"
        data={known ? taxRates : [{ value: rate, label: `${rate}%` }, ...taxRates]}
        value={rate}
        onChange={(value) => value && set({ taxRatePercent: Number(value) })}
      />
      <SwitchField
        framed
        label="Menu Price is Tax Inclusive (Recommended for F&B)"
        checked={draft.taxInclusive}
        onChange={(taxInclusive) => set({ taxInclusive })}
      />
      <p className={styles.hint} data-wide="">
        The rate is shown with the dish. Orders always count 5% GST as contained in the price.
      </p>
    </>
  );
}

function PhotoPreview({ address }: { address: string }) {
  const [state, setState] = useState<"loading" | "loaded" | "broken">("loading");
  return (
    <div className={styles.photo} data-wide="">
      {state === "broken" ? (
        <span aria-hidden>🍽️</span>
      ) : (
        <img
          src={address}
          alt="Dish"
          referrerPolicy="no-referrer"
          onLoad={() => setState("loaded")}
          onError={() => setState("broken")}
        />
      )}
      {state === "loaded" && (
        <p>
          <b>Image Loaded Successfully</b>
          <br />
          Photo will appear on customer digital menus & POS terminals.
        </p>
      )}
      {state === "broken" && (
        <p role="alert">
          <b>This photo does not load</b>
          <br />
          Check the address; until then guests see a dish symbol.
        </p>
      )}
    </div>
  );
}
