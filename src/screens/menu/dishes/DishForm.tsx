import { Button, NativeSelect, TextInput } from "@mantine/core";
import { type FormEvent, useId, useState } from "react";
import { usualHalfPrice, usualMakingCost } from "../../../shared/dishPrices.ts";
import { FOOD_ICON_CATALOG, suggestFoodIcon } from "../../../shared/foodIcons.ts";
import { parseAmount } from "../../../shared/money.ts";
import { DishThumb } from "../../../ui/dishes/DishThumb.tsx";
import { ChoiceButtons } from "../../../ui/kit/fields/ChoiceButtons.tsx";
import formStyles from "../../../ui/kit/fields/Form.module.css";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { PhotoField } from "../../../ui/kit/fields/PhotoField.tsx";
import { QuantityField } from "../../../ui/kit/fields/QuantityField.tsx";
import { SwitchField } from "../../../ui/kit/fields/SwitchField.tsx";
import { showFirstFault } from "../../../ui/kit/fields/showFirstFault.ts";
import { VegMark } from "../../../ui/kit/figures/VegMark.tsx";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { dishCost } from "../../../utils/restaurantOmniEngine/index.ts";
import styles from "./DishForm.module.css";
import { type DishFields, dishOfFields } from "./dishFields.ts";
import { uncategorized } from "./menuRules.ts";

interface DishFormProps {
  /** What the form starts with. */
  fields: DishFields;
  isNew: boolean;
  categories: readonly string[];
  onSave(fields: DishFields): void;
  onClose(): void;
}

export function DishForm({ fields: before, isNew, categories, onSave, onClose }: DishFormProps) {
  const [fields, setFields] = useState(before);
  const [isRefused, setRefused] = useState(false);
  const formId = useId();
  const toast = useToast(2800, "menu");
  const set = (changes: Partial<DishFields>) =>
    setFields((old) => {
      const next = { ...old, ...changes };
      return next.isIconChosen ? next : { ...next, foodIcon: suggestFoodIcon(next.name, next.category) };
    });
  const text = (key: "halfPrice" | "fullPrice" | "halfCost" | "fullCost" | "plates") => ({
    value: fields[key],
    onChange: (typed: string) => set({ [key]: typed }),
  });
  const submit = (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    if (dishOfFields(fields)) return onSave(fields);
    setRefused(true);
    showFirstFault(event.currentTarget);
  };
  const fullPrice = parseAmount(fields.fullPrice);
  const fullCost = parseAmount(fields.fullCost) || usualMakingCost(fullPrice);
  const usually = (amount: number) => (amount > 0 ? String(amount) : "");

  return (
    <Dialog
      title={isNew ? "Add New Dish" : `Edit ${before.name}`}
      width={600}
      onClose={onClose}
      leaveLabel="Cancel"
      footer={
        <Button type="submit" form={formId}>
          {isNew ? "Save Dish to Menu" : "Save Changes"}
        </Button>
      }
    >
      <form id={formId} className={formStyles.form} onSubmit={submit} noValidate>
        <div className={formStyles.pair}>
          <TextInput
            label="Dish Name"
            withAsterisk
            data-autofocus={isNew || undefined}
            placeholder="e.g. Paneer Tikka"
            value={fields.name}
            error={isRefused && !fields.name.trim() && "Naam likhein."}
            onChange={(event) => set({ name: event.currentTarget.value })}
          />
          <NativeSelect
            label="Category"
            data={categoryChoices(categories, fields.category)}
            value={fields.category}
            onChange={(event) => set({ category: event.currentTarget.value })}
          />
        </div>
        <div className={`${formStyles.pair} ${styles.kinds}`}>
          <ChoiceButtons
            label="Veg or Non-Veg"
            value={fields.isVeg ? "veg" : "nonVeg"}
            onChange={(kind) => set({ isVeg: kind === "veg" })}
            items={[
              { value: "veg", label: "Veg", icon: <VegMark kind="veg" /> },
              { value: "nonVeg", label: "Non-Veg", icon: <VegMark kind="nonVeg" /> },
            ]}
          />
          <SwitchField
            framed
            label="Half plate also sold"
            checked={fields.supportsHalf}
            onChange={(supportsHalf) => set({ supportsHalf })}
          />
        </div>
        <div className={styles.prices}>
          <MoneyField
            label="Full Price"
            required
            autoFocus={!isNew}
            error={isRefused && fullPrice <= 0 ? "Price likhein." : undefined}
            {...text("fullPrice")}
          />
          {fields.supportsHalf && (
            <MoneyField label="Half Price" placeholder={usually(usualHalfPrice(fullPrice))} {...text("halfPrice")} />
          )}
          <MoneyField
            label="Full Making Cost"
            placeholder={usually(usualMakingCost(fullPrice))}
            {...text("fullCost")}
          />
          {fields.supportsHalf && (
            <MoneyField
              label="Half Making Cost"
              placeholder={usually(dishCost({ fullMakingCost: fullCost }, "HALF"))}
              {...text("halfCost")}
            />
          )}
        </div>
        <div className={formStyles.pair}>
          <QuantityField label="Plates in Stock" whole {...text("plates")} />
          <div className={styles.low}>
            <SwitchField
              framed
              label="Show on POS"
              checked={fields.isAvailable && parseAmount(fields.plates) > 0}
              disabled={parseAmount(fields.plates) <= 0}
              onChange={(isAvailable) => set({ isAvailable })}
            />
          </div>
        </div>
        <PhotoField
          value={fields.photo}
          onChange={(photo) => set({ photo })}
          onError={toast.error}
          preview={
            <DishThumb size="md" dish={{ name: fields.name, imageUrl: fields.photo, foodIcon: fields.foodIcon }} />
          }
        />
        <FoodIcons value={fields.foodIcon} onChange={(foodIcon) => set({ foodIcon, isIconChosen: true })} />
      </form>
    </Dialog>
  );
}

const categoryChoices = (categories: readonly string[], current: string): string[] => [
  ...new Set([uncategorized, ...categories, current]),
];

function FoodIcons({ value, onChange }: { value: string; onChange(emoji: string): void }) {
  return (
    <fieldset className={styles.icons} aria-label="Food icon">
      {FOOD_ICON_CATALOG.map(({ id, emoji, label }) => (
        <button
          key={id}
          type="button"
          title={label}
          aria-label={label}
          aria-pressed={emoji === value}
          onClick={() => onChange(emoji)}
        >
          {emoji}
        </button>
      ))}
    </fieldset>
  );
}
