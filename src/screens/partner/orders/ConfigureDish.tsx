import { Button, TextInput } from "@mantine/core";
import { useState } from "react";
import type { MenuAddon, MenuCustomizationGroup, MenuItem } from "../../../engines/partnerMenu/index.ts";
import { formatInr } from "../../../shared/money.ts";
import { QtyStepper } from "../../../ui/kit/fields/QtyStepper.tsx";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import styles from "./orders.module.css";
import type { DishChoice } from "./useCart.ts";

interface ConfigureDishProps {
  dish: MenuItem;
  /** The restaurant's extras that are on sale. */
  addons: readonly MenuAddon[];
  /** What is chosen already, for a line of the cart. */
  chosen?: DishChoice;
  onChoose(choice: DishChoice): void;
  onClose(): void;
}

/** Size, choices, extras and a word for the kitchen. */
export function ConfigureDish({ dish, addons, chosen = {}, onChoose, onClose }: ConfigureDishProps) {
  const variants = dish.variants ?? [];
  const groups = (dish.customizationGroups ?? []).filter(({ isActive }) => isActive);
  const [variantId, setVariantId] = useState(
    chosen.variantId ??
      (variants.find(({ isActive, isAvailable }) => isActive && isAvailable) ?? variants[0])?.variantId,
  );
  const [options, setOptions] = useState(chosen.customizations ?? []);
  const [extras, setExtras] = useState(chosen.addons ?? []);
  const [note, setNote] = useState(chosen.notes ?? "");
  const [error, setError] = useState<string>();

  const pick = ({ groupId, selectionType }: MenuCustomizationGroup, optionId: string) => {
    setError(undefined);
    const isOther = (one: (typeof options)[number]) => one.groupId !== groupId || one.optionId !== optionId;
    if (selectionType === "SINGLE") {
      setOptions([...options.filter((one) => one.groupId !== groupId), { groupId, optionId }]);
    } else {
      setOptions(options.every(isOther) ? [...options, { groupId, optionId }] : options.filter(isOther));
    }
  };
  const setExtra = (addonId: string, by: 1 | -1) => {
    const quantity = (extras.find((extra) => extra.addonId === addonId)?.quantity ?? 0) + by;
    const others = extras.filter((extra) => extra.addonId !== addonId);
    setExtras(quantity > 0 ? [...others, { addonId, quantity }] : others);
  };
  const isShort = ({ groupId, isRequired, minSelection }: MenuCustomizationGroup) =>
    isRequired && options.filter((option) => option.groupId === groupId).length < minSelection;
  // Where the keyboard begins: at what must be answered, else at the key that goes on.
  const [firstAsked] = useState(() => groups.find(isShort));
  const finish = () => {
    const short = groups.find(isShort);
    if (short) {
      return setError(`Please select at least ${short.minSelection} option(s) for "${short.name}".`);
    }
    onChoose({
      variantId,
      customizations: options.length > 0 ? options : undefined,
      addons: extras.length > 0 ? extras : undefined,
      notes: note.trim() || undefined,
    });
  };

  return (
    <Dialog
      title={dish.name}
      subtitle="Select portion sizing and customizations"
      error={error}
      onClose={onClose}
      leaveLabel="Cancel"
      footer={
        <Button data-autofocus={firstAsked ? undefined : true} onClick={finish}>
          Add Configured Item
        </Button>
      }
    >
      <div className={styles.choices}>
        {variants.length > 0 && (
          <fieldset>
            <legend>Choose Portion / Size:</legend>
            {variants.map((variant) => (
              <Choice
                key={variant.variantId}
                name={variant.name}
                price={formatInr(variant.price)}
                isChosen={variant.variantId === variantId}
                isOff={!variant.isActive || !variant.isAvailable}
                onClick={() => setVariantId(variant.variantId)}
              />
            ))}
          </fieldset>
        )}
        {groups.map((group) => (
          <fieldset key={group.groupId}>
            <legend>
              {group.name} <small>{limitText(group)}</small>
            </legend>
            {group.options.map(({ optionId, name, price }, at) => (
              <Choice
                key={optionId}
                autoFocus={group === firstAsked && at === 0}
                name={name}
                price={price > 0 ? `+${formatInr(price)}` : ""}
                isChosen={options.some((one) => one.groupId === group.groupId && one.optionId === optionId)}
                onClick={() => pick(group, optionId)}
              />
            ))}
          </fieldset>
        ))}
        {addons.length > 0 && (
          <fieldset>
            <legend>
              Add-ons <small>for each portion</small>
            </legend>
            {addons.map(({ addonId, name, price }) => {
              const qty = extras.find((extra) => extra.addonId === addonId)?.quantity ?? 0;
              return qty > 0 ? (
                <span key={addonId} className={styles.extra}>
                  {name} <QtyStepper qty={qty} label={name} onStep={(by) => setExtra(addonId, by)} />
                </span>
              ) : (
                <Choice
                  key={addonId}
                  name={name}
                  price={`+${formatInr(price)}`}
                  isChosen={false}
                  onClick={() => setExtra(addonId, 1)}
                />
              );
            })}
          </fieldset>
        )}
        <TextInput
          label="Special Item Note (Optional):"
          placeholder="e.g. Extra butter on top..."
          value={note}
          onChange={(event) => setNote(event.currentTarget.value)}
        />
      </div>
    </Dialog>
  );
}

const limitText = ({ selectionType, maxSelection }: MenuCustomizationGroup): string =>
  selectionType === "SINGLE" ? "Select 1" : `Select up to ${maxSelection || "any"}`;

interface ChoiceProps {
  name: string;
  price: string;
  isChosen: boolean;
  isOff?: boolean;
  autoFocus?: boolean;
  onClick(): void;
}

const Choice = ({ name, price, isChosen, isOff, autoFocus, onClick }: ChoiceProps) => (
  <button
    type="button"
    className={styles.choice}
    aria-pressed={isChosen}
    disabled={isOff}
    data-autofocus={autoFocus || undefined}
    onClick={onClick}
  >
    {name} {price && <span>{price}</span>}
  </button>
);
