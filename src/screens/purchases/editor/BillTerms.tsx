/*
 * Edits the payment terms, due day, order discount and notes of a bill. It keeps no state: values
 * are read from the bill's form and changes go back into it, while the due day shown is the one
 * the bill has derived. The chosen terms decide which fields appear.
 */
import { Textarea, TextInput } from "@mantine/core";
import type { PurchasePaymentTerms } from "../../../engines/purchases/index.ts";
import { DiscountField } from "../../../ui/bills/DiscountField.tsx";
import { AnswerRow } from "../../../ui/kit/fields/AnswerRows.tsx";
import { ChoiceButtons } from "../../../ui/kit/fields/ChoiceButtons.tsx";
import { DayField } from "../../../ui/kit/fields/DayField.tsx";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { QuantityField } from "../../../ui/kit/fields/QuantityField.tsx";
import styles from "../Purchases.module.css";
import type { PurchaseBill } from "./usePurchaseBill.ts";

/**
 * The values are the engine's own codes and the labels are what the shopkeeper reads. CASH shows
 * neither amount nor days, CREDIT shows the days, PARTIAL shows both.
 */
const terms: readonly { value: PurchasePaymentTerms; label: string }[] = [
  { value: "CASH", label: "Cash" },
  { value: "CREDIT", label: "Udhaar" },
  { value: "PARTIAL", label: "Thoda abhi" },
];

/** How and by when the supplier is paid, what he lets off, and what else is to be remembered. */
export function BillTerms({ bill: { form, dueDate } }: { bill: PurchaseBill }) {
  // Changing the terms sets nothing but `paymentTerms`, so an amount or a number of days typed
  // earlier is back when its field reappears.
  const { values } = form;
  const { paymentTerms } = values;
  // New days clear the chosen due day, because a stored one would win over the calculation: a bill
  // of 1 March with 15 days then falls due on 16 March. Choosing a day leaves the days as they
  // are.
  return (
    <>
      <ChoiceButtons
        label="Payment"
        items={terms}
        value={paymentTerms}
        onChange={(chosen) => form.set({ paymentTerms: chosen })}
      />
      {paymentTerms === "PARTIAL" && <MoneyField label="Abhi diya" {...form.field("paidAmount")} />}
      {paymentTerms !== "CASH" && (
        <div className={styles.pair}>
          <QuantityField
            whole
            label="Kitne din"
            suffix="din"
            value={values.creditDays}
            onChange={(creditDays) => form.set({ creditDays, dueDate: "" })}
          />
          <DayField label="Kab tak dena hai" value={dueDate} onChange={(day) => form.set({ dueDate: day })} />
        </div>
      )}
      <DiscountField
        value={values.orderDiscountValue}
        type={values.orderDiscountType === "PERCENTAGE" ? "PERCENT" : "FLAT"}
        onChange={(orderDiscountValue, type) =>
          form.set({ orderDiscountValue, orderDiscountType: type === "PERCENT" ? "PERCENTAGE" : "FIXED" })
        }
      />
      <AnswerRow
        label="Notes & reference"
        value={
          [values.supplierReference, values.notes, values.internalNotes].filter(Boolean).join(" · ") || "Nahi likha"
        }
      >
        <TextInput label="Supplier reference" placeholder="PO number" {...form.field("supplierReference")} />
        <Textarea label="Notes" rows={2} {...form.field("notes")} />
        <Textarea label="Internal notes" rows={2} {...form.field("internalNotes")} />
      </AnswerRow>
    </>
  );
}
