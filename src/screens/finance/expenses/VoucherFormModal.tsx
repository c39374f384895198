import { Button, NativeSelect, Select, Textarea, TextInput } from "@mantine/core";
import { Paperclip, X } from "lucide-react";
import { useMemo, useRef, useState } from "react";
import {
  type ExpenseActor,
  type ExpenseCategory,
  type ExpenseDraft,
  expenseEngine,
} from "../../../engines/expenses/index.ts";
import { type Supplier, supplierEngine } from "../../../engines/parties/index.ts";
import { formatInr } from "../../../shared/money.ts";
import { AnswerRow, AnswerRows } from "../../../ui/kit/fields/AnswerRows.tsx";
import { DayField } from "../../../ui/kit/fields/DayField.tsx";
import { IconTool } from "../../../ui/kit/fields/IconTool.tsx";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { SwitchField } from "../../../ui/kit/fields/SwitchField.tsx";
import { useEntryDay } from "../../../ui/kit/hooks/useBusinessDay.ts";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import styles from "./Expenses.module.css";
import { ExpenseVoucherPreviewModal } from "./ExpenseVoucherPreviewModal.tsx";
import {
  choicesWith,
  fieldsOfVoucher,
  inputOf,
  newVoucher,
  previewOf,
  rules,
  termsOf,
  type VoucherFields,
} from "./voucherForm.ts";

interface VoucherFormModalProps {
  businessId: string;
  actor: ExpenseActor;
  categories: readonly ExpenseCategory[];
  /** The draft that is being changed. */
  voucher?: ExpenseDraft | undefined;
  onSaved(text: string): void;
  onOpenCategories(): void;
  onClose(): void;
}

const slabs = [0, 5, 12, 18, 28].map((rate) => ({ value: String(rate), label: `GST ${rate}%` }));
const discounts = [
  { value: "NONE", label: "No discount" },
  { value: "FIXED", label: "₹ off" },
  { value: "PERCENTAGE", label: "% off" },
];
const methods = [
  { value: "CASH", label: "Cash" },
  { value: "UPI", label: "UPI" },
  { value: "CARD", label: "Card" },
  { value: "BANK_TRANSFER", label: "Bank Transfer" },
  { value: "CREDIT", label: "Udhaar (pay later)" },
  { value: "OTHER", label: "Other" },
];
const frequencies = [
  { value: "WEEKLY", label: "Every week" },
  { value: "MONTHLY", label: "Every month" },
  { value: "QUARTERLY", label: "Every 3 months" },
  { value: "YEARLY", label: "Every year" },
];

export function VoucherFormModal(props: VoucherFormModalProps) {
  const { businessId, actor, categories, voucher } = props;
  const form = useForm<VoucherFields>(voucher ? fieldsOfVoucher(voucher) : newVoucher(categories[0]?.id), rules);
  const { values } = form;
  useEntryDay(values.expenseDate, (expenseDate) => form.set({ expenseDate }), !voucher);
  const suppliers = useMemo(() => suppliersFor(businessId, voucher), [businessId, voucher]);
  const [isPreviewed, setPreviewed] = useState(false);
  const previewKey = useRef<HTMLButtonElement>(null);
  const totals = expenseEngine.calculateExpenseTotals(termsOf(values));
  const category = categories.find(({ id }) => id === values.categoryId);

  const save = (typed: VoucherFields) => {
    const input = inputOf(typed, suppliers);
    const answer = voucher
      ? expenseEngine.updateExpenseDraft(businessId, voucher.id, actor, input)
      : expenseEngine.createExpenseDraft(businessId, actor, { ...input, payee: input.payee ?? undefined });
    if (!answer.success) return answer;
    const { expenseNumber } = answer.expense;
    props.onSaved(
      voucher
        ? `Expense draft updated successfully (${expenseNumber}).`
        : `Expense voucher ${expenseNumber} created in Draft status.`,
    );
    return answer;
  };

  return (
    <FormDialog
      title={voucher ? `Edit Draft ${voucher.expenseNumber}` : "New Expense Voucher"}
      form={form}
      saveLabel="Save Draft"
      onSave={save}
      onClose={props.onClose}
      total={{
        label: "Grand Total",
        note: `${formatInr(totals.taxableAmount)} + GST ${formatInr(totals.taxAmount)} · Baaki ${formatInr(totals.outstandingAmount)}`,
        amount: totals.grandTotal,
      }}
      answers={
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
                data={suppliers.map(({ id, name, companyName }) => ({
                  value: id,
                  label: companyName ? `${name} · ${companyName}` : name,
                }))}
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
              values.isRecurring
                ? frequencies.find(({ value }) => value === values.frequency)?.label
                : "Ek baar ka kharcha"
            }
          >
            {voucher ? (
              <p className={styles.hint}>Schedule ko Recurring Expenses me badlein.</p>
            ) : (
              <SwitchField label="Yeh kharcha dobara aata hai" {...form.tick("isRecurring")} />
            )}
            {values.isRecurring && !voucher && (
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
      }
    >
      <TextInput
        data-wide
        label="Expense Title"
        required
        data-autofocus
        placeholder="Dukan ka kiraya"
        {...form.field("title")}
      />
      <MoneyField label="Amount (₹)" {...form.field("grossAmount")} />
      <CategorySelect
        form={form}
        categories={choicesWith(voucher, categories)}
        onOpenCategories={props.onOpenCategories}
      />
      <DayField label="Expense Date" required {...form.field("expenseDate")} />
      <DayField label="Due Date" clearable {...form.field("dueDate")} />
      <NativeSelect label="Payment Method" data={methods} {...form.field("paymentMethod")} />
      {values.paymentMethod !== "CREDIT" && (
        <MoneyField label="Paid Amount (₹)" placeholder="0" {...form.field("paidAmount")} />
      )}
      <TextInput
        data-wide
        label="Payment Reference"
        placeholder="UTR, cheque number"
        {...form.field("paymentReference")}
      />
      <Button data-wide variant="default" ref={previewKey} onClick={() => setPreviewed(true)}>
        Preview Voucher
      </Button>
      {isPreviewed && (
        <ExpenseVoucherPreviewModal
          isOpen
          draft={previewOf(values, suppliers, category, totals, voucher)}
          onConfirm={() => {
            setPreviewed(false);
            previewKey.current?.form?.requestSubmit();
          }}
          onClose={() => setPreviewed(false)}
        />
      )}
    </FormDialog>
  );
}

/** Whom the shop buys from now, and whom the draft names already: saving it must not lose its payee. */
function suppliersFor(businessId: string, voucher: ExpenseDraft | undefined): Supplier[] {
  const { suppliers } = supplierEngine.querySuppliers({ businessId, status: "ACTIVE", sortBy: "name", limit: 1000 });
  const payeeId = voucher?.payee?.payeeId;
  const known = payeeId && !suppliers.some(({ id }) => id === payeeId);
  const payee = known ? supplierEngine.getSupplierById(businessId, payeeId) : undefined;
  return payee ? [...suppliers, payee] : suppliers;
}

const another = "+";

function CategorySelect({
  form,
  categories,
  onOpenCategories,
}: {
  form: ReturnType<typeof useForm<VoucherFields>>;
  categories: readonly Pick<ExpenseCategory, "id" | "name">[];
  onOpenCategories(): void;
}) {
  const { onChange, ...field } = form.field("categoryId");
  return (
    <Select
      label="Category"
      required
      searchable
      allowDeselect={false}
      data={[
        ...categories.map(({ id, name }) => ({ value: id, label: name })),
        { value: another, label: "+ Category" },
      ]}
      {...field}
      onChange={(id) => (id === another ? onOpenCategories() : id && onChange(id))}
    />
  );
}

/** What is kept of a bill is its name; the paper stays with whoever has it. */
function Attachments({
  files,
  onChange,
}: {
  files: VoucherFields["attachments"];
  onChange(files: VoucherFields["attachments"]): void;
}) {
  const picker = useRef<HTMLInputElement>(null);
  const [fault, setFault] = useState<string>();
  const add = (file: File | undefined) => {
    setFault(undefined);
    if (!file) return;
    const chosen = { fileName: file.name, fileType: file.type || "application/octet-stream", fileSize: file.size };
    const checked = expenseEngine.validateExpenseAttachment(chosen);
    if (!checked.valid) return setFault(checked.error || "Invalid file");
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
          add(event.currentTarget.files?.[0]);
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
      {fault && (
        <p className={styles.fault} role="alert">
          {fault}
        </p>
      )}
    </AnswerRow>
  );
}

function payeeInWords({ payeeMode, supplierId, payeeName }: VoucherFields, suppliers: readonly Supplier[]): string {
  const known = payeeMode === "existing" && suppliers.find(({ id }) => id === supplierId)?.name;
  return known || (payeeMode === "custom" && payeeName.trim()) || "Nahi chuna";
}

const taxInWords = ({ isTaxExempt, taxRate, isInterState, discountType }: VoucherFields): string =>
  [
    isTaxExempt ? "Tax exempt" : `${taxRate}% ${isInterState ? "IGST" : "GST"} upar se`,
    discountType !== "NONE" && "discount ke saath",
  ]
    .filter(Boolean)
    .join(", ");
