/** What is written into the credit book by hand, and put right in it. */
import { Button, TextInput } from "@mantine/core";
import { useState } from "react";
import { changeAccount } from "../../../engines/account/changeParty.ts";
import { whoCollects } from "../../../engines/account/collect.ts";
import { giveCredit } from "../../../engines/account/giveCredit.ts";
import { formatInr, parseAmount } from "../../../shared/money.ts";
import { RepaymentModes } from "../../../ui/khata/RepaymentModes.tsx";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { useIndustry } from "../../../ui/page/useIndustry.ts";
import { useSavedToast } from "../../../ui/page/useSavedToast.ts";
import { currentActor } from "../../../utils/actor.ts";
import { DukanStoreEngine, type UdhaarAccount, type UdhaarPayment } from "../../../utils/dukanStoreEngine/index.ts";

const missing = "Customer name aur valid Udhaar rakam darj karein.";

interface HubFormProps {
  businessId: string;
  onClose(): void;
}

export function UdhaarForm({ businessId, onClose }: HubFormProps) {
  const { isRestaurant } = useIndustry();
  const say = useSavedToast(3200);
  const form = useForm({ name: "", phone: "", amount: "", note: "" }, ({ name, amount }) => ({
    name: !name.trim() && missing,
    amount: parseAmount(amount) <= 0 && missing,
  }));
  return (
    <FormDialog
      title="Udhaar Diye"
      subtitle="Bina bill ke diya hua udhaar khate mein likhein."
      form={form}
      saveLabel="Udhaar Likhein"
      columns={2}
      onSave={({ name, phone, amount, note }) => {
        const person = { customerName: name.trim(), customerPhone: phone.trim() };
        const credit = { ...person, amount: parseAmount(amount), billItemNote: note };
        if (!giveCredit(businessId, credit, isRestaurant)) return missing;
        void say(`${formatInr(parseAmount(amount))} Udhaar entry save ho gayi!`);
        return undefined;
      }}
      onClose={onClose}
    >
      <TextInput label="Customer Name" withAsterisk data-autofocus {...form.field("name")} />
      <TextInput label="Mobile" type="tel" inputMode="tel" {...form.field("phone")} />
      <MoneyField label="Udhaar Rakam (₹)" required {...form.field("amount")} />
      <TextInput label="Note" placeholder="Kya diya" {...form.field("note")} />
    </FormDialog>
  );
}

interface AccountEditorProps extends HubFormProps {
  account: UdhaarAccount;
  /** As the khata shows it, over all that the person has. */
  totalGiven: number;
}

export function AccountEditor({ businessId, account, totalGiven, onClose }: AccountEditorProps) {
  const say = useSavedToast(3200);
  const [start] = useState(() => ({
    name: account.name,
    phone: account.phone,
    given: String(totalGiven),
    note: account.billItemNote,
  }));
  const form = useForm(start, ({ name }) => ({ name: !name.trim() && "Naam likhein." }));
  return (
    <FormDialog
      title="Edit Udhaar Entry"
      form={form}
      saveLabel="Save Changes"
      columns={2}
      onSave={({ name, phone, given, note }) => {
        // A bill may have come onto the khata since the form opened: only what was typed here counts.
        const corrected = given.trim() ? parseAmount(given) - parseAmount(start.given) : 0;
        const atCounter = account.totalUdhaarGiven;
        if (atCounter + corrected < 0) return `Counter par sirf ${formatInr(atCounter)} udhaar likha hai.`;
        const changes = {
          name,
          phone,
          billItemNote: note === start.note ? account.billItemNote : note,
          totalUdhaarGiven: atCounter + corrected,
        };
        const refusal = changeAccount(businessId, whoCollects(), account, changes);
        if (refusal) return refusal;
        void say(`${name} ka khata badal gaya.`);
        return undefined;
      }}
      onClose={onClose}
    >
      <TextInput label="Customer Name" withAsterisk data-autofocus {...form.field("name")} />
      <TextInput label="Mobile" type="tel" inputMode="tel" {...form.field("phone")} />
      <MoneyField label="Total Udhaar Given" {...form.field("given")} />
      <TextInput label="Note" {...form.field("note")} />
    </FormDialog>
  );
}

/** A payment that was typed wrong: the due and the drawer move by the difference. */
export function PaymentEditor({ businessId, payment, onClose }: HubFormProps & { payment: UdhaarPayment }) {
  const say = useSavedToast(3200);
  const form = useForm(
    {
      amount: String(payment.amountPaid),
      mode: payment.paymentMode,
      note: payment.note,
    },
    ({ amount }) => ({ amount: parseAmount(amount) <= 0 && "Kripya valid rakam (₹) darj karein." }),
  );
  const remove = () => {
    DukanStoreEngine.softDeleteUdhaarPayment(payment.id, currentActor().label, businessId);
    void say(`${payment.customerName} ki payment Recycle Bin mein gayi.`);
    onClose();
  };
  return (
    <FormDialog
      title={`Edit Payment: ${payment.customerName}`}
      form={form}
      saveLabel="Save Changes"
      onSave={({ amount, mode, note }) => {
        const changes = { amountPaid: parseAmount(amount), paymentMode: mode, note };
        if (!DukanStoreEngine.updateUdhaarPayment(payment.id, changes, businessId)) return "Yeh payment ab nahi mili.";
        void say("Payment badal gayi.");
        return undefined;
      }}
      onClose={onClose}
    >
      <MoneyField label="Amount (₹)" required autoFocus {...form.field("amount")} />
      <RepaymentModes value={form.values.mode} onChange={(mode) => form.set({ mode })} />
      <TextInput label="Note" {...form.field("note")} />
      <Button variant="subtle" color="red" onClick={remove}>
        Move to Recycle Bin
      </Button>
    </FormDialog>
  );
}
