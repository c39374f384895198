import { Button, Select, TextInput } from "@mantine/core";
import { type FormEvent, useId, useState } from "react";
import { formatInr, parseAmount } from "../../shared/money.ts";
import type { KhataWay } from "../../shared/waysToPay.ts";
import { RepaymentModes } from "../../ui/khata/RepaymentModes.tsx";
import formStyles from "../../ui/kit/fields/Form.module.css";
import { MoneyField } from "../../ui/kit/fields/MoneyField.tsx";
import { useSaving } from "../../ui/kit/hooks/useSaving.ts";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import { Chips } from "../../ui/kit/lists/Chips.tsx";
import { DukanStoreEngine, EXPENSE_LABELS, type PaymentSource } from "../../utils/dukanStoreEngine/index.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import type { MoneyEntry } from "./moneyEntries.ts";

const sources = [
  { value: "GALLAH", label: "Gallay Ka Cash" },
  { value: "OWNER_PERSONAL", label: "Owner Pocket" },
  { value: "UPI", label: "UPI" },
] as const satisfies { value: PaymentSource; label: string }[];

interface EntryEditorProps {
  businessId: string;
  entry: MoneyEntry;
  onSaved(): void;
  onClose(): void;
}

/** Corrects the amount of an expense or a collection, and what is written beside it. */
export function EntryEditor({ businessId, entry, onSaved, onClose }: EntryEditorProps) {
  const formId = useId();
  const { kind, record } = entry;
  const [amount, setAmount] = useState(String(entry.amount));
  const [note, setNote] = useState(record.note ?? "");
  const [category, setCategory] = useState((kind === "EXPENSE" && record.category) || "CHAI_SAMOSA");
  const [source, setSource] = useState<PaymentSource>((kind === "EXPENSE" && record.paymentSource) || "GALLAH");
  const [mode, setMode] = useState<KhataWay>((kind === "UDHAAR_PAYMENT" && record.paymentMode) || "UPI");
  const { isBusy, error, save } = useSaving();

  const submit = (event: FormEvent) => {
    event.preventDefault();
    void save(() => {
      const typed = parseAmount(amount);
      if (typed <= 0) return "Amount likhein. Entry hatani ho to Trash dabayein.";
      const { id } = record;
      const saved =
        kind === "EXPENSE"
          ? DukanStoreEngine.updatePettyExpense(
              id,
              { amount: typed, category, paymentSource: source, note },
              businessId,
            )
          : kind === "KITCHEN_EXPENSE"
            ? RestaurantOmniEngine.updateKitchenExpense(businessId, id, { amount: typed, note })
            : DukanStoreEngine.updateUdhaarPayment(id, { amountPaid: typed, paymentMode: mode, note }, businessId);
      if (!saved) return "Yeh entry ab nahi hai. List dobara dekhein.";
      onSaved();
      return undefined;
    });
  };

  // An older category stays to choose, though new expenses no longer have it.
  const categories = Object.entries(EXPENSE_LABELS).map(([value, label]) => ({ value, label }));
  if (kind === "EXPENSE" && !Object.hasOwn(EXPENSE_LABELS, category)) {
    categories.push({ value: category, label: record.categoryLabel });
  }
  return (
    <Dialog
      title={entry.title}
      subtitle={`Abhi ${formatInr(entry.amount)}`}
      busy={isBusy}
      error={error}
      onClose={onClose}
      footer={
        <Button type="submit" form={formId} size="lg" fullWidth loading={isBusy}>
          Save {formatInr(parseAmount(amount))}
        </Button>
      }
    >
      <form id={formId} className={formStyles.form} onSubmit={submit} noValidate>
        <MoneyField label="Amount" required autoFocus value={amount} onChange={setAmount} />
        {kind === "EXPENSE" && (
          <>
            <Select
              label="Category"
              allowDeselect={false}
              data={categories}
              value={category}
              onChange={(next) => next && setCategory(next)}
            />
            <Chips<PaymentSource> label="Payment Source" items={sources} value={source} onChange={setSource} />
          </>
        )}
        {kind === "UDHAAR_PAYMENT" && <RepaymentModes value={mode} onChange={setMode} />}
        <TextInput label="Note" value={note} onChange={(event) => setNote(event.currentTarget.value)} />
      </form>
    </Dialog>
  );
}
