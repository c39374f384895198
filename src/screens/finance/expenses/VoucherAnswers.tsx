/*
 * Draws the less used part of the voucher form as rows that show their current answer in words and
 * open to the inputs behind it. All answers live in the form passed in by the caller; the only
 * state kept here is the refusal text of the last file picked. Inputs write through the form's
 * field and tick helpers, attachments through a whole new list, and the next render turns the
 * changed values back into row texts. Two helpers at the end word the payee and tax rows.
 */
import { Button, NativeSelect, Select, Textarea, TextInput } from "@mantine/core";
import { Paperclip, X } from "lucide-react";
import { useRef, useState } from "react";
import { expenseEngine } from "../../../engines/expenses/index.ts";
import type { Supplier } from "../../../engines/suppliers/index.ts";
import { AnswerRow, AnswerRows } from "../../../ui/kit/fields/AnswerRows.tsx";
import { IconTool } from "../../../ui/kit/fields/IconTool.tsx";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { Refusal } from "../../../ui/kit/fields/Refusal.tsx";
import { SwitchField } from "../../../ui/kit/fields/SwitchField.tsx";
import type { Form } from "../../../ui/kit/hooks/useForm.ts";
import { supplierOption } from "../../../ui/shop/supplierOption.ts";
import styles from "./Expenses.module.css";
import type { VoucherFields } from "./voucherForm.ts";

/**
 * The rates become strings because the select works with string values: 18 gives value "18" and
 * label "GST 18%". The wording of the tax row relies on this when it compares the rate with "0".
 */
const slabs = [0, 5, 12, 18, 28].map((rate) => ({ value: String(rate), label: `GST ${rate}%` }));
/**
 * NONE hides the discount input; PERCENTAGE only changes that input's label from ₹ to %, so both
 * kinds of discount share the one discountValue field.
 */
const discounts = [
  { value: "NONE", label: "No discount" },
  { value: "FIXED", label: "₹ off" },
  { value: "PERCENTAGE", label: "% off" },
];
/**
 * The labels are reused as the text of the closed row, looked up by value. A frequency that is not
 * in this list would leave that row without a text.
 */
const frequencies = [
  { value: "WEEKLY", label: "Every week" },
  { value: "MONTHLY", label: "Every month" },
  { value: "QUARTERLY", label: "Every 3 months" },
  { value: "YEARLY", label: "Every year" },
];

interface VoucherAnswersProps {
  form: Form<VoucherFields>;
  suppliers: readonly Supplier[];
  /**
   * False for a saved draft: the repeat switch and frequency give way to a hint that points to
   * Recurring Expenses, though the row still tells the stored schedule.
   */
  isNew: boolean;
}

/** What most vouchers leave as it is: each row says its answer, and opens to change it. */
export function VoucherAnswers({ form, suppliers, isNew }: VoucherAnswersProps) {
  // These values decide which inputs appear. Hiding an input does not clear its value here: moving
  // from a custom payee to none leaves the typed name in the form, so whoever reads the fields
  // must look at payeeMode, isTaxExempt and discountType first.
  const { values } = form;
  return (
    <AnswerRows>
      <AnswerRow label="Payee / Vendor" value={payeeInWords(values, suppliers)}>
        <NativeSelect
          aria-label="Payee"
          data={[
            { value: "existing", label: "Supplier list se" },
            { value: "custom", label: "Naya naam likhein" },
            { value: "none", label: "Koi payee nahi" },
          ]}
          {...form.field("payeeMode")}
        />
        {values.payeeMode === "existing" && (
          <Select
            aria-label="Supplier"
            placeholder="Supplier chunein"
            searchable
            clearable
            limit={100}
            data={suppliers.map(supplierOption)}
            {...form.field("supplierId")}
          />
        )}
        {values.payeeMode === "custom" && (
          <>
            <TextInput label="Payee Name" {...form.field("payeeName")} />
            <TextInput label="Company" {...form.field("companyName")} />
            <TextInput label="Mobile" inputMode="tel" {...form.field("mobile")} />
            <TextInput label="E-mail" inputMode="email" {...form.field("email")} />
            <TextInput label="GSTIN" {...form.field("gstin")} />
            <TextInput label="State" {...form.field("state")} />
          </>
        )}
      </AnswerRow>
      <AnswerRow label="Tax & Discount" value={taxInWords(values)}>
        {!values.isTaxExempt && <NativeSelect label="GST Rate" data={slabs} {...form.field("taxRate")} />}
        <SwitchField label="Tax exempt" {...form.tick("isTaxExempt")} />
        {!values.isTaxExempt && <SwitchField label="Other state (IGST)" {...form.tick("isInterState")} />}
        <NativeSelect label="Discount" data={discounts} {...form.field("discountType")} />
        {values.discountType !== "NONE" && (
          <MoneyField label={values.discountType === "PERCENTAGE" ? "%" : "₹"} {...form.field("discountValue")} />
        )}
      </AnswerRow>
      <AnswerRow
        label="Repeats"
        value={
          values.isRecurring ? frequencies.find(({ value }) => value === values.frequency)?.label : "Ek baar ka kharcha"
        }
      >
        {isNew ? (
          <SwitchField label="Yeh kharcha dobara aata hai" {...form.tick("isRecurring")} />
        ) : (
          <p className={styles.hint}>Schedule ko Recurring Expenses me badlein.</p>
        )}
        {values.isRecurring && isNew && (
          <NativeSelect aria-label="Frequency" data={frequencies} {...form.field("frequency")} />
        )}
      </AnswerRow>
      <Attachments files={values.attachments} onChange={(attachments) => form.set({ attachments })} />
      <AnswerRow label="Notes" value={values.description || values.internalNotes || "Nahi likha"}>
        <Textarea label="Description" rows={2} {...form.field("description")} />
        <TextInput label="Reference Number" {...form.field("referenceNumber")} />
        <Textarea label="Internal Notes" rows={2} {...form.field("internalNotes")} />
        <Textarea label="Payment Notes" rows={2} {...form.field("paymentNotes")} />
      </AnswerRow>
    </AnswerRows>
  );
}

/** What is kept of a bill is its name; the paper stays with whoever has it. */
function Attachments({
  files,
  onChange,
}: {
  files: VoucherFields["attachments"];
  /**
   * Receives the complete new list, not the one file added or removed. The list passed in is never
   * changed in place.
   */
  onChange(files: VoucherFields["attachments"]): void;
}) {
  // The real file input is hidden, and the visible button opens it through this ref.
  const picker = useRef<HTMLInputElement>(null);
  const [fault, setFault] = useState<string>();
  // Takes one picked file through the engine's check and appends it if accepted. The old refusal
  // is cleared first, so it disappears even when the pick turns out empty.
  const add = (file: File | undefined) => {
    setFault(undefined);
    if (!file) return;
    // Browsers give an empty type for files they cannot classify; the generic binary type stands
    // in, so the check gets a non-empty type either way.
    const chosen = { fileName: file.name, fileType: file.type || "application/octet-stream", fileSize: file.size };
    const checked = expenseEngine.validateExpenseAttachment(chosen);
    if (!checked.valid) return setFault(checked.error || "Invalid file");
    // Each call to createObjectURL gives a new URL, so the same bill added twice still has two
    // different row keys. The object itself is what Remove compares, so only the clicked entry
    // goes.
    onChange([...files, { ...chosen, fileUrl: URL.createObjectURL(file), documentType: "INVOICE" }]);
  };
  return (
    <AnswerRow label="Attached Bill" value={files.map(({ fileName }) => fileName).join(", ") || "Nahi lagaya"}>
      <p className={styles.hint}>
        Naam, type aur size likhe jaate hain. File khud save nahi hoti, use sambhal kar rakhein.
      </p>
      {files.map((file) => (
        <div key={`${file.fileName}${file.fileUrl}`} className={styles.file}>
          <span>{file.fileName}</span>
          <IconTool
            label="Remove"
            of={file.fileName}
            icon={X}
            onClick={() => onChange(files.filter((other) => other !== file))}
          />
        </div>
      ))}
      <input
        ref={picker}
        type="file"
        hidden
        accept=".pdf,image/png,image/jpeg,image/webp"
        onChange={(event) => {
          // Only one file can be picked at a time, as the input has no multiple attribute. The
          // file is read before the input is emptied below.
          add(event.currentTarget.files?.[0]);
          // Without this reset, picking the same file again would fire no change event, for
          // instance after it was removed from the list.
          event.currentTarget.value = "";
        }}
      />
      <Button
        variant="default"
        leftSection={<Paperclip size={18} aria-hidden />}
        onClick={() => picker.current?.click()}
      >
        PDF ya photo
      </Button>
      <Refusal>{fault}</Refusal>
    </AnswerRow>
  );
}

/**
 * Falls through to "Nahi chuna" in every unfinished case: mode none, a supplier id that is not in
 * the list, or a custom name of blanks only.
 */
function payeeInWords({ payeeMode, supplierId, payeeName }: VoucherFields, suppliers: readonly Supplier[]): string {
  const known = payeeMode === "existing" && suppliers.find(({ id }) => id === supplierId)?.name;
  return known || (payeeMode === "custom" && payeeName.trim()) || "Nahi chuna";
}

/**
 * Exemption wins over the rate. Rate "18" with IGST and a percentage discount reads "18% IGST upar
 * se, discount ke saath"; the same voucher marked exempt reads "Tax exempt, discount ke saath".
 */
function taxInWords({ isTaxExempt, taxRate, isInterState, discountType }: VoucherFields): string {
  // Zero is tested first, so a 0% voucher reads "Bina GST" whether or not it is for another state.
  const added = taxRate === "0" ? "Bina GST" : `${taxRate}% ${isInterState ? "IGST" : "GST"} upar se`;
  return [isTaxExempt ? "Tax exempt" : added, discountType !== "NONE" && "discount ke saath"]
    .filter(Boolean)
    .join(", ");
}
