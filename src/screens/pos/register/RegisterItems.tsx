import { Button, NativeSelect, TextInput } from "@mantine/core";
import { Plus } from "lucide-react";
import { useRef, useState } from "react";
import type { IndustryBillingField } from "../../../config/industryRegistry/index.ts";
import { ItemTile, TileGrid } from "../../../ui/bills/ItemTile.tsx";
import { AnswerRow } from "../../../ui/kit/fields/AnswerRows.tsx";
import { DayField } from "../../../ui/kit/fields/DayField.tsx";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { SwitchField } from "../../../ui/kit/fields/SwitchField.tsx";
import { useScannerOnPage } from "../../../ui/kit/fields/scanner.ts";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { readableCode } from "../../../utils/printing/receiptFacts.ts";
import { useItemFinder } from "../useItemFinder.ts";
import styles from "./DetailedGstRegisterPos.module.css";
import { concernOf, readableDetail } from "./details.ts";
import type { Register } from "./useRegister.ts";

/** What the trade writes on its bills, then the items: a tap adds one with the details as they stand. */
export function RegisterItems({ register, onNewItem }: { register: Register; onNewItem(barcode?: string): void }) {
  const { items, fields, values } = register;
  const isBillShown = register.preview?.isNew === true;
  /** The next customer's first thing is under the scanner while the last bill is still in sight. */
  const beginNext = () => isBillShown && register.closePreview();
  const add = (id: string) => {
    beginNext();
    const item = items.find((offer) => offer.id === id);
    if (item) register.add(item);
  };
  const finder = useItemFinder({
    items,
    onAdd: add,
    addsScans: true,
    onScan: beginNext,
    onUnknown: onNewItem,
  });
  const details = useRef<HTMLElement>(null);
  useScannerOnPage((event) => {
    // A scan into a field of the details is a batch or an IMEI and stays there.
    if (!details.current?.contains(event.target as Node | null)) finder.onKeyDownCapture(event);
  }, isBillShown);
  return (
    <>
      <section ref={details} className={styles.details} aria-label="Item details">
        {/* A kirana sells most things without them; a phone is not sold without its IMEI. */}
        <AnswerRow label="Item details" value={detailsText(register)} open={fields.some((field) => field.required)}>
          <div className={styles.detailFields}>
            {fields.map((field) => (
              <BillingField
                key={field.key}
                field={field}
                value={values[field.key] ?? ""}
                concern={concernOf(field.key, values[field.key], register.counted)}
                onChange={(value) => register.setValue(field.key, value)}
              />
            ))}
          </div>
        </AnswerRow>
      </section>
      <div className={styles.items} role="group" aria-label="Items">
        <div className={styles.tools}>
          <SearchBox
            ref={finder.search.ref}
            value={finder.text}
            placeholder="Search item"
            onChange={finder.setText}
            onEnter={finder.search.onEnter}
          />
          <Button variant="default" leftSection={<Plus size={18} aria-hidden />} onClick={() => onNewItem()}>
            New item
          </Button>
        </div>
        <div
          ref={finder.tiles.ref}
          className={styles.tiles}
          role="group"
          aria-label="Tiles"
          onKeyDown={finder.tiles.onKeyDown}
          onBlur={finder.tiles.onBlur}
        >
          {finder.found.length === 0 ? (
            <EmptyText hint="New item se jodein, woh seedha bill mein aa jayega.">Koi item nahi mila</EmptyText>
          ) : (
            <TileGrid label="Items" min="9.5rem" items={finder.found}>
              {(item) => (
                <ItemTile
                  key={item.id}
                  low
                  id={item.id}
                  name={item.name}
                  price={item.price}
                  hint={item.unit}
                  onAdd={finder.addFromTile}
                />
              )}
            </TileGrid>
          )}
        </div>
      </div>
    </>
  );
}

/** What was written for the next item, or else what could be. */
function detailsText({ fields, values }: Register): string {
  const written = fields.filter(({ key }) => values[key]);
  if (written.length === 0) return `Zaroorat ho to: ${fields.map(({ label }) => label).join(", ")}`;
  return written
    .map(({ key, label, type }) => (type === "boolean" ? label : `${label} ${readableDetail(values[key]!)}`))
    .join(" · ");
}

interface BillingFieldProps {
  field: IndustryBillingField;
  value: string;
  concern: string | undefined;
  onChange(value: string): void;
}

function BillingField({ field, value, concern, onChange }: BillingFieldProps) {
  const { label, hindiLabel, type, options, placeholder, suffix, required } = field;
  const [isLeft, setLeft] = useState(true);
  if (type === "boolean") {
    return (
      <div className={styles.yesNo}>
        <SwitchField label={label} checked={value === "true"} onChange={(isOn) => onChange(String(isOn))} />
        <small>{concern || hindiLabel}</small>
      </div>
    );
  }
  const common = {
    error: isLeft ? concern : undefined,
    onFocus: () => setLeft(false),
    onBlur: () => setLeft(true),
    label,
    // The star alone: the bill may be made without it.
    withAsterisk: required === true,
    description: hindiLabel,
    inputWrapperOrder: ["label", "input", "error", "description"] as ("label" | "input" | "error" | "description")[],
    value,
  };
  if (type === "date") return <DayField {...common} clearable onChange={onChange} />;
  return type === "select" ? (
    <NativeSelect
      {...common}
      data={["", ...(options ?? [])].map((option) => ({ value: option, label: readableCode(option) || "–" }))}
      onChange={(event) => onChange(event.currentTarget.value)}
    />
  ) : (
    <TextInput
      {...common}
      inputMode={type === "number" ? "decimal" : undefined}
      placeholder={placeholder}
      autoComplete="off"
      rightSection={suffix}
      onChange={(event) => onChange(event.currentTarget.value)}
    />
  );
}
