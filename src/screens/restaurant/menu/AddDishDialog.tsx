import { Checkbox, Select, TextInput } from "@mantine/core";
import { type FormEvent, useState } from "react";
import { usualHalfPrice, usualMakingCost } from "../../../shared/dishPrices.ts";
import { parseAmount } from "../../../shared/money.ts";
import { DishThumb } from "../../../ui/dishes/DishThumb.tsx";
import { ChoiceButtons } from "../../../ui/kit/fields/ChoiceButtons.tsx";
import formStyles from "../../../ui/kit/fields/Form.module.css";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { PhotoField } from "../../../ui/kit/fields/PhotoField.tsx";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { useSavedToast } from "../../../ui/page/useSavedToast.ts";
import {
  type DishPortion,
  dishCost,
  type MenuDish,
  type NewDish,
  RestaurantOmniEngine,
} from "../../../utils/restaurantOmniEngine/index.ts";

interface Typed {
  name: string;
  full: string;
  half: string;
  fullCost: string;
  halfCost: string;
  photo: string | null;
  portion: DishPortion;
}
const blank: Typed = { name: "", full: "", half: "", fullCost: "", halfCost: "", photo: null, portion: "FULL" };

/** Costs that nobody typed are estimated: 40 % of the price, and for half a plate 55 % of the full one. */
function dishFrom(typed: Typed, category: string, isVeg: boolean): NewDish | undefined {
  const amount = (text: string) => Math.max(0, parseAmount(text));
  const name = typed.name.trim();
  const fullPrice = amount(typed.full);
  const halfPrice = amount(typed.half);
  if (!name || fullPrice <= 0) return undefined;
  const fullMakingCost = typed.fullCost.trim() ? amount(typed.fullCost) : usualMakingCost(fullPrice);
  return {
    name,
    category,
    isVeg,
    fullPrice,
    fullMakingCost,
    makingCost: fullMakingCost,
    isAvailable: true,
    supportsHalf: halfPrice > 0 || typed.portion === "HALF",
    halfPrice: halfPrice || usualHalfPrice(fullPrice),
    halfMakingCost: typed.halfCost.trim() ? amount(typed.halfCost) : dishCost({ fullMakingCost }, "HALF"),
    ...(typed.photo && { imageUrl: typed.photo }),
  };
}

/** Kept while the screen stands: dishes are often added one after the other in one category. */
const last = { isVeg: true, addsToBill: true };

interface AddDishDialogProps {
  businessId: string;
  categories: readonly string[];
  category: string;
  tableLabel: string | undefined;
  onAdd(dish: MenuDish, portion: DishPortion): void;
  onClose(): void;
}

export function AddDishDialog({ businessId, categories, tableLabel, onAdd, onClose, ...given }: AddDishDialogProps) {
  const sayWhenSaved = useSavedToast(3500, "pos");
  const toast = useToast(3500, "pos");
  const [typed, setTyped] = useState(blank);
  const [category, setCategory] = useState(given.category);
  const [isVeg, setVeg] = useState(last.isVeg);
  const [addsToBill, setAddsToBill] = useState(last.addsToBill);
  const set = (fields: Partial<Typed>) => setTyped((now) => ({ ...now, ...fields }));
  const money = (field: "full" | "half" | "fullCost" | "halfCost", label: string, placeholder: string) => (
    <MoneyField
      label={label}
      placeholder={placeholder}
      value={typed[field]}
      onChange={(text) => set({ [field]: text })}
    />
  );

  const submit = (event: FormEvent) => {
    event.preventDefault();
    const fields = dishFrom(typed, category, isVeg);
    if (!fields) return;
    const dish = RestaurantOmniEngine.addDish(businessId, fields);
    Object.assign(last, { isVeg, addsToBill });
    if (addsToBill) onAdd(dish, typed.portion);
    const place = addsToBill ? ` & ${tableLabel ?? "Active Bill"} (${typed.portion})` : "";
    void sayWhenSaved(`Added "${dish.name}" to Menu${place}!`);
    onClose();
  };
  return (
    <Dialog
      title="+ Add Dish to POS Menu"
      width={600}
      onClose={onClose}
      footer={
        <MainButton type="submit" form="new-dish" disabled={!dishFrom(typed, category, isVeg)}>
          Save Dish to Menu
        </MainButton>
      }
    >
      <form id="new-dish" className={formStyles.form} onSubmit={submit} noValidate>
        <TextInput
          label="Dish Name"
          withAsterisk
          data-autofocus
          placeholder="e.g. Paneer Butter Masala, Masala Chai"
          value={typed.name}
          onChange={(event) => set({ name: event.currentTarget.value })}
        />
        <div className={formStyles.pair}>
          <Select
            label="Category"
            searchable
            data={[...categories]}
            value={category}
            onChange={(chosen) => chosen && setCategory(chosen)}
          />
          <div>
            <span className={formStyles.caption}>Diet Type</span>
            <ChoiceButtons
              label="Diet Type"
              items={[
                { value: "veg", label: "Veg" },
                { value: "nonVeg", label: "Non-Veg" },
              ]}
              value={isVeg ? "veg" : "nonVeg"}
              onChange={(diet) => setVeg(diet === "veg")}
            />
          </div>
        </div>
        <div className={formStyles.pair}>
          {money("full", "Full Rate (₹) *", "e.g. 220")}
          {money("half", "Half Rate (₹ Optional)", "e.g. 130")}
        </div>
        <div className={formStyles.pair}>
          {money("fullCost", "Full Making Cost (₹)", "e.g. 90")}
          {money("halfCost", "Half Making Cost (₹)", "e.g. 50")}
        </div>
        <PhotoField
          value={typed.photo}
          preview={<DishThumb size="md" dish={{ name: typed.name || "Dish", category, imageUrl: typed.photo }} />}
          onChange={(photo) => set({ photo })}
          onError={toast.error}
        />
        <Checkbox
          label={`Add immediately to active bill (${tableLabel ?? "Active Bill"})`}
          checked={addsToBill}
          onChange={(event) => setAddsToBill(event.currentTarget.checked)}
        />
        {addsToBill && (
          <Chips<DishPortion>
            label="Select Portion:"
            items={[
              { value: "HALF", label: "Half Plate" },
              { value: "FULL", label: "Full Plate" },
            ]}
            value={typed.portion}
            onChange={(portion) => set({ portion })}
          />
        )}
      </form>
    </Dialog>
  );
}
