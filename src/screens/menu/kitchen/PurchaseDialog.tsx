import { NativeSelect, TextInput } from "@mantine/core";
import { type FormEvent, useId } from "react";
import { COMMON_RAW_MATERIALS } from "../../../engines/rawMaterials/kitchenInventoryEngine.ts";
import { formatInr, roundPaise } from "../../../shared/money.ts";
import { DayField } from "../../../ui/kit/fields/DayField.tsx";
import formStyles from "../../../ui/kit/fields/Form.module.css";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { QuantityField } from "../../../ui/kit/fields/QuantityField.tsx";
import { TotalsBox } from "../../../ui/kit/figures/TotalsBox.tsx";
import { useBusinessDay } from "../../../ui/kit/hooks/useBusinessDay.ts";
import { useKept } from "../../../ui/kit/hooks/useKept.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import styles from "./Kitchen.module.css";
import {
  customMaterial,
  isMasala,
  newPurchase,
  type PurchaseFields,
  paidNow,
  purchaseOf,
  purchaseTotal,
} from "./materials.ts";
import { payModes, vendorCategories } from "./vendors.ts";

const units = ["kg", "gram", "litre", "packet", "piece", "crate"];
const materials = [...COMMON_RAW_MATERIALS, { value: customMaterial, label: "+ Another name" }];

interface PurchaseDialogProps {
  businessId: string;
  onSave(fields: PurchaseFields): void;
  onClose(): void;
}

/** A vendor's delivery: it becomes stock, and what is not paid now stands in the vendor's khata. */
export function PurchaseDialog({ businessId, onSave, onClose }: PurchaseDialogProps) {
  const [kept, setKept] = useKept(`kitchen purchase ${businessId}`, newPurchase());
  const { selected: date, select: setDate } = useBusinessDay();
  const fields = { ...kept, date };
  const formId = useId();
  const set = (changes: Partial<PurchaseFields>) => {
    if (changes.date !== undefined) setDate(changes.date);
    setKept({ ...kept, ...changes });
  };
  const text = (key: keyof PurchaseFields) => ({
    value: fields[key],
    onChange: (event: { currentTarget: { value: string } }) => set({ [key]: event.currentTarget.value }),
  });
  const total = purchaseTotal(fields);
  const due = roundPaise(total - paidNow(fields));
  const submit = (event: FormEvent) => {
    event.preventDefault();
    onSave(fields);
    // The same vendor mostly brings the next thing, too.
    set({ customName: "", masalaName: "", paid: "0" });
  };

  return (
    <Dialog
      title="Record Purchase"
      width={640}
      onClose={onClose}
      footer={
        <TotalsBox
          inline
          total={total}
          label="Purchase Total"
          note={`Paid ${formatInr(paidNow(fields))} · Udhaar ${formatInr(due)}`}
        >
          <MainButton type="submit" form={formId} disabled={!purchaseOf(fields)}>
            Save Purchase
          </MainButton>
        </TotalsBox>
      }
    >
      <form id={formId} className={formStyles.form} onSubmit={submit} noValidate>
        <div className={formStyles.pair}>
          <NativeSelect label="Kachha Maal" data={materials} data-autofocus {...text("material")} />
          {fields.material === customMaterial && (
            <TextInput label="Name" withAsterisk autoFocus placeholder="e.g. Paneer" {...text("customName")} />
          )}
          {isMasala(fields) && (
            <TextInput label="Masala Name" placeholder="e.g. Garam Masala" {...text("masalaName")} />
          )}
        </div>
        <div className={styles.thirds}>
          <QuantityField label="Quantity" value={fields.quantity} onChange={(quantity) => set({ quantity })} />
          <NativeSelect label="Unit" data={units} {...text("unit")} />
          <MoneyField label="Rate" value={fields.rate} onChange={(rate) => set({ rate })} />
        </div>
        <div className={formStyles.pair}>
          <TextInput label="Vendor Name" placeholder="Local Mandi Vendor" {...text("vendorName")} />
          <TextInput label="Vendor Mobile" type="tel" {...text("vendorPhone")} />
          <NativeSelect label="Vendor Category" data={vendorCategories} {...text("vendorCategory")} />
        </div>
        <Chips label="Payment mode" items={payModes} value={fields.mode} onChange={(mode) => set({ mode })} />
        <div className={formStyles.pair}>
          {fields.mode !== "CREDIT" && (
            <MoneyField label="Paid Now (0 = full amount)" value={fields.paid} onChange={(paid) => set({ paid })} />
          )}
          <DayField label="Purchase Date" value={fields.date} onChange={(date) => set({ date })} />
        </div>
      </form>
    </Dialog>
  );
}
