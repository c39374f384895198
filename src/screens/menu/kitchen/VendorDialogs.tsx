import { Button, NativeSelect, TextInput } from "@mantine/core";
import { type FormEvent, type ReactNode, useId, useState } from "react";
import type { KitchenVendor } from "../../../engines/kitchen/kitchenInventoryEngine.ts";
import { todayKey } from "../../../shared/days.ts";
import { formatInr, parseAmount } from "../../../shared/money.ts";
import { Chips } from "../../../ui/kit/Chips.tsx";
import { DayField } from "../../../ui/kit/DayField.tsx";
import { Dialog } from "../../../ui/kit/Dialog.tsx";
import formStyles from "../../../ui/kit/Form.module.css";
import { MoneyField } from "../../../ui/kit/MoneyField.tsx";
import { type SaveResult, useSaving } from "../../../ui/kit/useSaving.ts";
import { paidModes, vendorCategories } from "./vendors.ts";

interface FormDialogProps {
  title: string;
  subtitle?: string;
  saveLabel: string;
  /** Without what it needs a form can't be saved. */
  isComplete?: boolean;
  onSave(): SaveResult;
  onClose(): void;
  children: ReactNode;
}

/** What the books refuse is said above the buttons, and the form stays as it was. */
function FormDialog({ saveLabel, isComplete = true, onSave, children, ...dialog }: FormDialogProps) {
  const formId = useId();
  const { isBusy, error, save } = useSaving();
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (isComplete) void save(onSave);
  };
  return (
    <Dialog
      {...dialog}
      busy={isBusy}
      error={error}
      footer={
        <>
          <Button variant="default" onClick={dialog.onClose}>
            Cancel
          </Button>
          <Button type="submit" form={formId} disabled={!isComplete}>
            {saveLabel}
          </Button>
        </>
      }
    >
      <form id={formId} className={formStyles.form} onSubmit={submit} noValidate>
        {children}
      </form>
    </Dialog>
  );
}

const asField = (value: string, set: (text: string) => void) => ({
  value,
  onChange: (event: { currentTarget: { value: string } }) => set(event.currentTarget.value),
});

interface DialogProps<Entry> {
  onSave(entry: Entry): void;
  onClose(): void;
}

export function NewVendorDialog(props: DialogProps<{ name: string; phone: string; supplierCategory: string }>) {
  const [name, setName] = useState("");
  const [phone, setPhone] = useState("");
  const [supplierCategory, setCategory] = useState("Chicken Supplier");
  return (
    <FormDialog
      title="Add Vendor"
      saveLabel="Add Vendor"
      onClose={props.onClose}
      isComplete={!!name.trim()}
      onSave={() => props.onSave({ name: name.trim(), phone: phone.trim(), supplierCategory })}
    >
      <TextInput label="Vendor Name" withAsterisk data-autofocus {...asField(name, setName)} />
      <div className={formStyles.pair}>
        <TextInput label="Mobile" type="tel" {...asField(phone, setPhone)} />
        <NativeSelect label="Category" data={vendorCategories} {...asField(supplierCategory, setCategory)} />
      </div>
    </FormDialog>
  );
}

interface PurchaseEntry {
  date: string;
  items: string;
  quantity: string;
  billAmount: number;
}

export function VendorPurchaseDialog(props: DialogProps<PurchaseEntry> & { vendor: KitchenVendor }) {
  const [date, setDate] = useState(todayKey);
  const [items, setItems] = useState("");
  const [quantity, setQuantity] = useState("");
  const [amount, setAmount] = useState("");
  return (
    <FormDialog
      title={`Purchase · ${props.vendor.name}`}
      subtitle={`Baaki: ${formatInr(props.vendor.remainingBalance)}`}
      saveLabel="Save Purchase"
      onClose={props.onClose}
      onSave={() => props.onSave({ date, items, quantity, billAmount: parseAmount(amount) })}
    >
      <MoneyField label="Bill Amount" required autoFocus value={amount} onChange={setAmount} />
      <div className={formStyles.pair}>
        <TextInput label="Items" placeholder="Raw Stock Supply" {...asField(items, setItems)} />
        <TextInput label="Quantity" placeholder="e.g. 12 kg" {...asField(quantity, setQuantity)} />
      </div>
      <DayField label="Date" value={date} onChange={setDate} />
    </FormDialog>
  );
}

interface PaymentEntry {
  date: string;
  amount: number;
  paymentMode: string;
  note: string;
}

export function VendorPaymentDialog(props: DialogProps<PaymentEntry> & { vendor: KitchenVendor }) {
  const [amount, setAmount] = useState("");
  const [paymentMode, setMode] = useState("UPI");
  const [date, setDate] = useState(todayKey);
  const [note, setNote] = useState("");
  return (
    <FormDialog
      title={`Pay ${props.vendor.name}`}
      subtitle={`Baaki: ${formatInr(props.vendor.remainingBalance)}`}
      saveLabel={`Save Payment${parseAmount(amount) > 0 ? ` of ${formatInr(parseAmount(amount))}` : ""}`}
      onClose={props.onClose}
      isComplete={parseAmount(amount) > 0}
      onSave={() => props.onSave({ date, amount: parseAmount(amount), paymentMode, note })}
    >
      <MoneyField label="Amount" required autoFocus value={amount} onChange={setAmount} />
      <Chips label="Payment mode" items={paidModes} value={paymentMode} onChange={setMode} />
      <div className={formStyles.pair}>
        <DayField label="Date" value={date} onChange={setDate} />
        <TextInput label="Note" {...asField(note, setNote)} />
      </div>
    </FormDialog>
  );
}
