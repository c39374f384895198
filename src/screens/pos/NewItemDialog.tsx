import { Button, NativeSelect, TextInput } from "@mantine/core";
import { type FormEvent, useRef, useState } from "react";
import { parseAmount } from "../../shared/money.ts";
import { isMeasured, isService, unitsOfTrade } from "../../shared/units.ts";
import formStyles from "../../ui/kit/fields/Form.module.css";
import { MainButton } from "../../ui/kit/fields/MainButton.tsx";
import { MoneyField } from "../../ui/kit/fields/MoneyField.tsx";
import { QuantityField } from "../../ui/kit/fields/QuantityField.tsx";
import { useScanner, useScannerInDialog } from "../../ui/kit/fields/scanner.ts";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import { useIndustry } from "../../ui/page/useIndustry.ts";
import { CostField } from "../../ui/shop/CostField.tsx";
import { mayChargeGst } from "../../utils/gstBilling.ts";
import { assumedCost, assumedOnShelf, type NewItem } from "./useNewItem.ts";

interface NewItemDialogProps {
  businessId: string;
  /** What was scanned and is in no list yet. */
  barcode?: string | undefined;
  /** What was looked for in vain. */
  name?: string | undefined;
  onCreate(item: NewItem): void;
  /** Who fills the shelf has no customer yet: the item stays out of the bill, and the form is ready for the next one. */
  onStock?(item: NewItem): void;
  onClose(): void;
}

const blank = { name: "", price: "", onShelf: "", cost: "", barcode: "" };

/** Puts a new thing on the shelf and one of it into the cart. */
export function NewItemDialog({ businessId, barcode: scanned = "", ...props }: NewItemDialogProps) {
  const { onCreate, onStock, onClose, ...found } = props;
  const { profile } = useIndustry();
  const units = unitsOfTrade(profile.units);
  const [typed, setTyped] = useState({ ...blank, unit: units[0]!, name: found.name ?? "", barcode: scanned });
  const [isTried, setTried] = useState(false);
  const set = (fields: Partial<typeof typed>) => setTyped((now) => ({ ...now, ...fields }));
  const form = useRef<HTMLFormElement>(null);
  useScannerInDialog(
    form,
    useScanner((barcode) => set({ barcode })),
  );
  const { name, unit } = typed;
  const price = parseAmount(typed.price);
  const hand = (take: (item: NewItem) => void): boolean => {
    const isComplete = name.trim() !== "" && price > 0;
    setTried(!isComplete);
    if (isComplete) take({ ...typed, name: name.trim(), price });
    return isComplete;
  };
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (hand(onCreate)) onClose();
  };
  const first = useRef<HTMLInputElement>(null);
  const stock = () => {
    if (!onStock || !hand(onStock)) return;
    // Paint after pipe by the metre is not sold by the metre.
    setTyped({ ...blank, unit: units[0]! });
    first.current?.focus();
  };
  return (
    <Dialog
      title="New item"
      width={440}
      onClose={onClose}
      footer={
        <>
          {onStock && (
            <Button variant="default" size="lg" onClick={stock}>
              Save, agla item
            </Button>
          )}
          <MainButton type="submit" form="new-counter-item">
            Add to bill
          </MainButton>
        </>
      }
    >
      <form ref={form} id="new-counter-item" className={formStyles.form} onSubmit={submit}>
        <TextInput
          ref={first}
          label="Item name"
          data-autofocus={!found.name || undefined}
          autoComplete="off"
          value={name}
          error={isTried && !name.trim() && "Naam likhein."}
          onChange={(event) => set({ name: event.currentTarget.value })}
        />
        <div className={formStyles.pair}>
          <MoneyField
            label="Price"
            autoFocus={!!found.name}
            value={typed.price}
            error={isTried && price <= 0 ? "Price likhein." : undefined}
            onChange={(next) => set({ price: next })}
          />
          <NativeSelect
            label="Unit"
            data={[...units]}
            value={unit}
            onChange={(event) => set({ unit: event.currentTarget.value })}
          />
          {!isService(unit) && (
            <>
              <QuantityField
                label="On the shelf"
                placeholder={String(assumedOnShelf(profile.id))}
                whole={!isMeasured(unit)}
                value={typed.onShelf}
                onChange={(onShelf) => set({ onShelf })}
              />
              <CostField
                label="Buying price"
                isTaxInCost={!mayChargeGst(businessId)}
                placeholder={price > 0 ? String(assumedCost(price)) : ""}
                value={typed.cost}
                onChange={(cost) => set({ cost })}
              />
            </>
          )}
        </div>
        <TextInput
          label="Barcode"
          placeholder="Scan karein ya khaali chhodein"
          autoComplete="off"
          value={typed.barcode}
          onChange={(event) => set({ barcode: event.currentTarget.value })}
        />
      </form>
    </Dialog>
  );
}
