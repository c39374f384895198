/** Writing into a kitchen vendor's khata: who he is, what he brought, what he was paid. */

import { NativeSelect, TextInput } from "@mantine/core";
import type { KitchenVendor } from "../../../engines/rawMaterials/kitchenInventoryEngine.ts";
import { todayKey } from "../../../shared/days.ts";
import { formatInr, parseAmount } from "../../../shared/money.ts";
import { DayField } from "../../../ui/kit/fields/DayField.tsx";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { useEntryDay } from "../../../ui/kit/hooks/useBusinessDay.ts";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { paidModes, vendorCategories } from "./vendors.ts";

/**
 * Entry is what one dialog hands over on saving; the caller does the storing, since nothing in
 * these dialogs writes to the khata.
 */
interface DialogProps<Entry> {
  onSave(entry: Entry): void;
  onClose(): void;
}

export function NewVendorDialog(props: DialogProps<{ name: string; phone: string; supplierCategory: string }>) {
  // The category starts as one of vendorCategories, so the select opens on a real choice. The
  // check gives false for a usable name and the sentence to show for a blank one; the phone is not
  // checked and may be saved as an empty string.
  const form = useForm({ name: "", phone: "", supplierCategory: "Chicken Supplier" }, ({ name }) => ({
    name: !name.trim() && "Naam likhein.",
  }));
  return (
    <FormDialog
      title="Add Vendor"
      form={form}
      columns={2}
      saveLabel="Add Vendor"
      onClose={props.onClose}
      onSave={({ name, phone, ...rest }) => props.onSave({ ...rest, name: name.trim(), phone: phone.trim() })}
    >
      <TextInput data-wide label="Vendor Name" withAsterisk data-autofocus {...form.field("name")} />
      <TextInput label="Mobile" type="tel" {...form.field("phone")} />
      <NativeSelect label="Category" data={vendorCategories} {...form.field("supplierCategory")} />
    </FormDialog>
  );
}

interface PurchaseEntry {
  date: string;
  items: string;
  /**
   * Free text such as "12 kg"; no sum is made from it here, the bill amount is typed separately.
   */
  quantity: string;
  billAmount: number;
}

export function VendorPurchaseDialog({ vendor, ...props }: DialogProps<PurchaseEntry> & { vendor: KitchenVendor }) {
  // The bill amount stays text while it is being typed, and parseAmount makes it a number only in
  // onSave, where it replaces the text of the same name.
  const form = useForm({ date: todayKey(), items: "", quantity: "", billAmount: "" });
  // The hook gets the day now in the form and a way to replace it, so the date can change without
  // anybody touching the field.
  useEntryDay(form.values.date, (date) => form.set({ date }));
  return (
    <FormDialog
      title={`Purchase · ${vendor.name}`}
      subtitle={`Baaki: ${formatInr(vendor.remainingBalance)}`}
      form={form}
      columns={2}
      saveLabel="Save Purchase"
      onClose={props.onClose}
      onSave={({ billAmount, ...rest }) => props.onSave({ ...rest, billAmount: parseAmount(billAmount) })}
    >
      <MoneyField label="Bill Amount" required autoFocus {...form.field("billAmount")} />
      <DayField label="Date" {...form.field("date")} />
      <TextInput label="Items" placeholder="Raw Stock Supply" {...form.field("items")} />
      <TextInput label="Quantity" placeholder="e.g. 12 kg" {...form.field("quantity")} />
    </FormDialog>
  );
}

interface PaymentEntry {
  date: string;
  amount: number;
  paymentMode: string;
  note: string;
}

export function VendorPaymentDialog({ vendor, ...props }: DialogProps<PaymentEntry> & { vendor: KitchenVendor }) {
  // "UPI" has to be one of the values in paidModes, or no chip would match at the start. An amount
  // that parses to zero or less gets the message.
  const form = useForm({ amount: "", paymentMode: "UPI", date: todayKey(), note: "" }, ({ amount }) => ({
    amount: parseAmount(amount) <= 0 && "Amount likhein.",
  }));
  useEntryDay(form.values.date, (date) => form.set({ date }));
  // Parsed once per render and used for both the button's label and the saved entry, so the sum on
  // the button is the sum handed over. In onSave it must follow the spread, or the typed text
  // would overwrite the number.
  const amount = parseAmount(form.values.amount);
  return (
    <FormDialog
      title={`Pay ${vendor.name}`}
      subtitle={`Baaki: ${formatInr(vendor.remainingBalance)}`}
      form={form}
      columns={2}
      saveLabel={`Save Payment${amount > 0 ? ` of ${formatInr(amount)}` : ""}`}
      onClose={props.onClose}
      onSave={(typed) => props.onSave({ ...typed, amount })}
    >
      <MoneyField label="Amount" required autoFocus {...form.field("amount")} />
      <DayField label="Date" {...form.field("date")} />
      <div data-wide>
        <Chips label="Payment mode" items={paidModes} {...form.field("paymentMode")} />
      </div>
      <TextInput data-wide label="Note" {...form.field("note")} />
    </FormDialog>
  );
}
